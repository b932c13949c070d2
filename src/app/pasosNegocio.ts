import { obtenerIndiceBusqueda } from '#features/catalogue/IndiceBusqueda'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ServicioClientes } from '#features/customers/ServicioClientes'
import { ListaVentas } from '#features/sales/ListaVentas'
import { ServicioCaja } from '#features/sales/ServicioCaja'
import { ServicioVentas } from '#features/sales/ServicioVentas'
import { type PasoArranque, servicio } from './darPasos'

/** The services of the business, in this order. They come while the start page shows; the next page finds them all. */
export const pasosNegocio: readonly PasoArranque[] = [
  servicio('ListaArticulos', () => new ListaArticulos()),
  { nombre: 'búsqueda de productos', hacer: obtenerIndiceBusqueda },
  servicio('ListaClientes', () => new ListaClientes()),
  servicio('ListaVentas', () => new ListaVentas()),
  servicio('ServicioArticulos', () => new ServicioArticulos()),
  servicio('ServicioClientes', () => new ServicioClientes()),
  servicio('ServicioVentas', () => new ServicioVentas()),
  servicio('ServicioCaja', () => new ServicioCaja()),
]
