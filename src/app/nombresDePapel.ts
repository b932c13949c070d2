import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { cargarCampanas } from '#business/price/ListaCampanas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { buscar } from '#registry'

/** All lists that papers name somebody or something from. Once they have been read, asking costs nothing. */
export const leerNombresDePapel = (): Promise<unknown> =>
  Promise.allSettled([
    buscar('ListaClientes').carga,
    buscar('ListaArticulos').carga,
    obtenerListaVariantes().carga,
    buscar('ListaProveedores').carga,
    obtenerListaUsuarios().carga,
    obtenerListaSucursalesCliente().carga,
    cargarCampanas(),
  ])
