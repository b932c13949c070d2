/*
 * Registers the services of the business one step at a time, for `darPasos` to run in order. Each
 * service is built inside an arrow function, so importing this module builds none of them, and one
 * that looks up another while being built must stand below it. `receptores` is shared by the cloud
 * synchronization, the local server and the local link, so the three hand what they receive to the
 * same receivers. Some entries register a function instead of an object, such as
 * `leerNombresDePapel`, which whoever looks it up then calls himself.
 */
import { CopiasDiarias } from '#data/backup/CopiasDiarias'
import { AlmacenInstalacion } from '#data/cloud/AlmacenInstalacion'
import { RepositorioLocal } from '#data/database/RepositorioLocal'
import { EnlaceLan } from '#data/lan/EnlaceLan'
import { ServicioRedLocal } from '#data/lan/ServicioRedLocal'
import { ServidorLocalLan } from '#data/lan/ServidorLocalLan'
import { adjuntosPorSubir } from '#data/media/Adjuntos'
import { SincronizadorMedia } from '#data/media/SincronizadorMedia'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { ColaOutbox } from '#data/sync/ColaOutbox'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ServicioLegal } from '#features/access/legal/ServicioLegal'
import { fotosPerfilPorSubir } from '#features/access/profile/fotoPerfil'
import { VigiaSesion } from '#features/access/VigiaSesion'
import { CobrosAbiertos } from '#features/card-terminal/charge/CobrosAbiertos'
import { ServicioMercadoPago } from '#features/card-terminal/ServicioMercadoPago'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaVariantes } from '#features/catalogue/ListaVariantes'
import { publicarFichas } from '#features/catalogue/publicarFichas'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { conoceCodigo } from '#features/catalogue/search/codigoEntero'
import { fotosPorSubir } from '#features/catalogue/subirFotos'
import { ListaTaxonomia } from '#features/catalogue/taxonomy/ListaTaxonomia'
import { imagenesDeInformesPorSubir } from '#features/crm/sheet/imagenesInforme'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ServicioClientes } from '#features/customers/ServicioClientes'
import { EmisorFacturas } from '#features/invoicing/EmisorFacturas'
import { ClavesSat } from '#features/invoicing/keys/ClavesSat'
import { IntentosFactura } from '#features/invoicing/stamp/IntentosFactura'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaVentas } from '#features/sales/ListaVentas'
import { ServicioVentas } from '#features/sales/ServicioVentas'
import { ConfiguracionNegocio } from '#features/settings/ConfiguracionNegocio'
import { logoPorSubir } from '#features/settings/company/logoCompartido'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { ServicioPedidosProveedor } from '#features/suppliers/orders/ServicioPedidosProveedor'
import { RelojChecador } from '#features/time-clock/RelojChecador'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { buscar, type Servicios } from '#registry'
import './conVentas'
import { type PasoArranque, servicio } from './darPasos'
import { fuenteImagenes } from './fuenteImagenes'
import { leerNombresDePapel, nombresLeidos } from './nombresDePapel'
import { receptores } from './receptores'

/** The services of the business, in this order. Every page finds them all; what they do by themselves comes later, see `pasosFondo`. */
export const pasosNegocio: readonly PasoArranque[] = [
  servicio('ColaOutbox', () => new ColaOutbox()),
  servicio('RepositorioLocal', () => new RepositorioLocal()),
  // Where this till stands: stock follows from it.
  servicio('ListaSucursales', () => new ListaSucursales()),
  servicio('ServicioCaja', () => new ServicioCaja()),
  servicio('ListaTaxonomia', () => new ListaTaxonomia()),
  servicio('ListaArticulos', () => new ListaArticulos()),
  {
    nombre: 'códigos del lector',
    // The shared keyboard controller gets its knowledge of product codes by this assignment, after
    // `ListaArticulos` has been registered. The braces matter: without them the arrow would return
    // the function it assigns, and the step would have a result.
    hacer: () => {
      teclado.ganchos.conoceCodigo = conoceCodigo
    },
  },
  servicio('ListaVariantes', () => new ListaVariantes()),
  servicio('ListaClientes', () => new ListaClientes()),
  servicio('ListaVentas', () => new ListaVentas()),
  servicio('ServicioArticulos', () => new ServicioArticulos()),
  servicio('ServicioClientes', () => new ServicioClientes()),
  servicio('ServicioVentas', () => new ServicioVentas()),
  servicio('ServicioMercadoPago', () => new ServicioMercadoPago()),
  servicio('CobrosAbiertos', () => new CobrosAbiertos()),
  servicio('ListaProveedores', () => new ListaProveedores()),
  servicio('ServicioPedidosProveedor', () => new ServicioPedidosProveedor()),
  servicio('ConfiguracionNegocio', () => new ConfiguracionNegocio()),
  servicio('EmisorFacturas', () => new EmisorFacturas()),
  servicio('ClavesSat', () => new ClavesSat()),
  servicio('IntentosFactura', () => new IntentosFactura()),
  servicio('RelojChecador', () => new RelojChecador()),
  servicio('ServicioLegal', () => new ServicioLegal()),
  servicio('VigiaSesion', () => new VigiaSesion()),
  servicio('VisorPdf', () => abrirPdf),
  servicio('NombresDePapel', () => leerNombresDePapel),
  servicio('NombresLeidos', () => nombresLeidos),
  servicio('FuenteImagenes', () => fuenteImagenes),
  servicio(
    'SincronizadorMedia',
    () =>
      new SincronizadorMedia([
        logoPorSubir,
        fotosPerfilPorSubir,
        fotosPorSubir,
        imagenesDeInformesPorSubir,
        adjuntosPorSubir,
      ]),
  ),
  servicio('ServicioSincronizacion', () => new ServicioSincronizacion(receptores, undefined, prepararSubida)),
  servicio('ServicioRedLocal', () => new ServicioRedLocal()),
  // From the first sale on it must be known who else wants to hear of it.
  { nombre: 'papel en la red local', hacer: () => buscar('ServicioRedLocal').cargar() },
  servicio('ServidorLocalLan', () => new ServidorLocalLan(receptores)),
  servicio('EnlaceLan', () => new EnlaceLan(receptores)),
  servicio('AlmacenInstalacion', () => new AlmacenInstalacion()),
  servicio('CopiasDiarias', () => new CopiasDiarias()),
]

/**
 * The list above may name this `const` before its line has run because it does so inside an arrow
 * function that is called later; naming it there directly would throw while the module loads. The
 * code for documents is fetched on the first PDF, and later calls get the same module without
 * loading it again.
 */
const abrirPdf: Servicios['VisorPdf'] = async (bytes, nombre) =>
  (await import('#features/documents/puertas')).abrirPdfEnVisor(bytes, nombre)

/** Photos go beside the rows, which name them once the cloud has them. */
async function prepararSubida() {
  // `ServicioSincronizacion` receives this function as its third argument. Publishing is awaited,
  // so the photos don't start before it has ended; if it fails, they don't start at all and the
  // failure goes to the caller.
  await publicarFichas()
  // Not awaited, so whoever called does not wait for the photos. The service is looked up at each
  // call rather than when the steps are listed, when it has not been registered yet. A new kind of
  // file to upload joins the array given to `SincronizadorMedia` above and needs no change here.
  void buscar('SincronizadorMedia').subir()
}
