import { CopiasDiarias } from '#data/backup/CopiasDiarias'
import { AlmacenInstalacion } from '#data/cloud/AlmacenInstalacion'
import { EnlaceLan } from '#data/lan/EnlaceLan'
import { ServicioRedLocal } from '#data/lan/ServicioRedLocal'
import { limpiarDiario, ServidorLocalLan } from '#data/lan/ServidorLocalLan'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ServicioLegal } from '#features/access/legal/ServicioLegal'
import { VigiaSesion } from '#features/access/VigiaSesion'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaVariantes } from '#features/catalogue/ListaVariantes'
import { publicarFichas } from '#features/catalogue/publicarFichas'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { subirFotosPendientes } from '#features/catalogue/subirFotos'
import { Taxonomia } from '#features/catalogue/taxonomy/Taxonomia'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ServicioClientes } from '#features/customers/ServicioClientes'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaVentas } from '#features/sales/ListaVentas'
import { ServicioVentas } from '#features/sales/ServicioVentas'
import { ConfiguracionNegocio } from '#features/settings/ConfiguracionNegocio'
import { subirLogoPendiente } from '#features/settings/company/logoCompartido'
import { ServicioPedidosProveedor } from '#features/suppliers/orders/ServicioPedidosProveedor'
import { RepositorioProveedores } from '#features/suppliers/RepositorioProveedores'
import { buscar, type Servicios } from '#registry'
import { type PasoArranque, servicio } from './darPasos'
import { fuenteImagenes } from './fuenteImagenes'
import { receptores } from './receptores'
import { trasPrimeraPagina } from './trasPrimeraPagina'

/** The services of the business, in this order. They come while the start page shows; the next page finds them all. */
export const pasosNegocio: readonly PasoArranque[] = [
  servicio('Taxonomia', () => new Taxonomia()),
  servicio('ListaArticulos', () => new ListaArticulos()),
  servicio('ListaVariantes', () => new ListaVariantes()),
  { nombre: 'búsqueda de productos', hacer: prepararBusqueda },
  servicio('ListaClientes', () => new ListaClientes()),
  servicio('ListaVentas', () => new ListaVentas()),
  { nombre: 'hora del equipo', hacer: compararReloj },
  { nombre: 'búsqueda de ventas', hacer: prepararBusquedaVentas },
  servicio('ServicioArticulos', () => new ServicioArticulos()),
  servicio('ServicioClientes', () => new ServicioClientes()),
  servicio('ServicioVentas', () => new ServicioVentas()),
  servicio('ServicioCaja', () => new ServicioCaja()),
  servicio('RepositorioProveedores', () => new RepositorioProveedores()),
  servicio('ServicioPedidosProveedor', () => new ServicioPedidosProveedor()),
  servicio('ConfiguracionNegocio', () => new ConfiguracionNegocio()),
  servicio('ServicioLegal', () => new ServicioLegal()),
  servicio('VigiaSesion', () => new VigiaSesion()),
  servicio('VisorPdf', () => abrirPdf),
  servicio('FuenteImagenes', () => fuenteImagenes),
  servicio('ServicioSincronizacion', () => new ServicioSincronizacion(receptores, undefined, prepararSubida)),
  { nombre: 'sincronización', hacer: empezarSincronizacion },
  servicio('ServicioRedLocal', () => new ServicioRedLocal()),
  servicio('ServidorLocalLan', () => new ServidorLocalLan(receptores)),
  servicio('EnlaceLan', () => new EnlaceLan(receptores)),
  { nombre: 'red local', hacer: empezarRedLocal },
  servicio('AlmacenInstalacion', () => new AlmacenInstalacion()),
  servicio('CopiasDiarias', () => new CopiasDiarias()),
  { nombre: 'cuidado de los datos', hacer: cuidarDatos },
]

/** From the first sale on it must be known who else wants to hear of it. */
async function empezarRedLocal() {
  const red = buscar('ServicioRedLocal')
  await red.cargar()
  await trasPrimeraPagina()
  if (red.config.modo === 'servidorLocal') await buscar('ServidorLocalLan').iniciar()
  buscar('EnlaceLan').iniciar()
  await limpiarDiario()
}

const abrirPdf: Servicios['VisorPdf'] = async (bytes, nombre) =>
  (await import('#features/documents/puertas')).abrirPdfEnVisor(bytes, nombre)

/** Pictures go before the rows that name them. */
async function prepararSubida() {
  await publicarFichas()
  await subirLogoPendiente()
  await subirFotosPendientes()
}

/** The first page doesn't wait for what others did. */
async function empezarSincronizacion() {
  await trasPrimeraPagina()
  buscar('ServicioSincronizacion').iniciar()
  buscar('ConfiguracionNegocio').compartirPreferencias()
}

/** What happens to the data of this device is told to the user, whatever page he is on. */
async function cuidarDatos() {
  await trasPrimeraPagina()
  const { cuidarDatos } = await import('#features/settings/backup/cuidarDatos')
  cuidarDatos()
  // A copy reads the whole file; who is waiting for his lists comes first.
  await Promise.all(
    [buscar('ListaArticulos'), buscar('ListaClientes'), buscar('ListaVentas')].map(l => l.carga),
  )
  buscar('CopiasDiarias').iniciar()
}

async function prepararBusquedaVentas() {
  await trasPrimeraPagina()
  const { obtenerIndiceVentas } = await import('#features/sales/IndiceVentas')
  obtenerIndiceVentas()
}

/** Asked before the first customer comes, not when he pays. */
async function compararReloj() {
  await Promise.all([buscar('ListaArticulos').carga, trasPrimeraPagina()])
  await buscar('ListaVentas').carga
  const { revisarReloj } = await import('#features/pos/revisarReloj')
  void revisarReloj()
}

/** Its code is heavy, and the first page doesn't search in products: that one comes first. */
async function prepararBusqueda() {
  await Promise.all([buscar('ListaArticulos').carga, trasPrimeraPagina()])
  const { obtenerIndiceBusqueda } = await import('#features/catalogue/search/IndiceBusqueda')
  obtenerIndiceBusqueda()
}
