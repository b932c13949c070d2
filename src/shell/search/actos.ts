/*
 * Collects the actions the palette offers beside plain pages, among them cash tasks, the theme
 * switch, a reprint, warehouse reports and guided tours. `actos` builds the list anew on each
 * call, so permissions, the last sale and the theme are read at that moment, while the work itself
 * waits in `accion`. No entry here carries a `ruta`; for that reason Sugerencias neither sends
 * them to the cloud nor drops them as duplicates of a proposal.
 */
import { estaCancelada, esVenta } from '#business/document/DocumentoVenta'
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { cambiarEmpresa, tieneOtraEmpresa } from '#features/access/cambiarNegocio'
import { cerrarSesionOBloquear } from '#features/access/salir'
import { abrirCajon, imprimirTicketVenta } from '#features/printing/puertas'
import { fichasReportes, seOfreceReporte } from '#features/reports/warehouse/catalogoReportes'
import {
  abrirVentasDelCorte,
  entregarDinero,
  ofreceCorte,
  realizarCorte,
  registrarGastoDialogo,
} from '#features/sales/cash/abrirCaja'
import { puedeVer, tienePermiso } from '#nav/access/permisos'
import { paginaLista, seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'
import { pestanaPermitida } from '#shell/EstadoPestanasVentas'
import { abrirGuia } from '#shell/keyboard/abrirGuia'
import { recorridosOfrecidos } from '#system/help/tours/CatalogoRecorridos'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { esEquipoOscuro } from '#ui/pantalla'
import { formatearDinero, formatearHora } from '#ui/text/formato'
import type { ComandoPaleta } from './comandosPaleta'

/**
 * `hay` is asked while listing, not when the entry runs, and an entry without it is offered to
 * everybody. Only the fixed table is filtered by it; the functions below decide for themselves
 * what they return.
 */
type Acto = ComandoPaleta & { readonly hay?: () => boolean }

/**
 * `pestanaPermitida` may answer with another tab than the one asked for, so only the same name
 * back counts as a yes.
 */
const hayMostrador = () => pestanaPermitida('crearVenta') === 'crearVenta' && paginaLista('/crear-venta')

/**
 * A failure ends here as a notice with a way to the printer page, instead of rejecting in whoever
 * ran the command.
 */
async function abrirCajonAhora(): Promise<void> {
  try {
    await abrirCajon({ forzar: true })
  } catch (error) {
    // Anything can be thrown in JavaScript; what isn't an Error has no dependable message and gets
    // the fixed text.
    mostrarAviso('Cajón', error instanceof Error ? error.message : 'No se pudo abrir el cajón.', {
      error,
      accion: { etiqueta: 'Impresoras', alPresionar: () => abrirRuta('/modulo-impresoras-bluetooth') },
    })
  }
}

async function cambiarPin(): Promise<void> {
  const { abrirPinPropio } = await import('#features/access/profile/DialogoPinPropio')
  // `tienePin` is read after the import, when the dialog is about to open, and not when the entry
  // was listed.
  await abrirPinPropio(buscar('ServicioSesion').tienePin)
}

async function seguirEnEspera(): Promise<void> {
  // Awaited first, so that the move to the counter page is done before its controller is asked for
  // and a held sale is continued.
  await abrirRuta('/crear-venta')
  // Neither module depends on the other's result, so they load side by side.
  const [{ obtenerControladorVenta }, { continuarEnEspera }] = await Promise.all([
    import('#features/pos/puertas'),
    import('#features/pos/enEspera'),
  ])
  await continuarEnEspera(obtenerControladorVenta())
}

/**
 * Takes the first entry that is a sale and not cancelled, which is the last sale only as long as
 * `recientes` has the newest in front. Without the permission or without the list the result is
 * undefined.
 */
const ultimaVenta = () =>
  puedeVer('ventas')
    ? buscarOpcional('ListaVentas')?.recientes.find(venta => esVenta(venta) && !estaCancelada(venta))
    : undefined

/** What it was tells whoever asks for its ticket whether that is the one. */
function ticketDeNuevo(): Acto[] {
  // An empty array instead of undefined lets `actos` spread the result without a check: no sale,
  // no entry.
  const ultima = ultimaVenta()
  if (!ultima) return []
  // These values make up the line under the title. An empty folio is filtered out together with
  // its separator, so the line never starts with a dot.
  const { idUuid, folio, total, fechaDocumento } = ultima
  return [
    {
      titulo: 'Reimprimir el último ticket',
      seccion: [folio, formatearDinero(total), formatearHora(fechaDocumento)].filter(Boolean).join(' · '),
      icono: 'print_outlined',
      palabrasClave: '',
      // The listed sale only lends its id. The sale is loaded again when the entry is chosen, so
      // the ticket shows its local state at that time; if it can't be found, nothing prints.
      accion: async () => {
        const venta = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
        if (venta) await imprimirTicketVenta(venta, { pedido: true })
      },
    },
  ]
}

function otroTema(): Acto {
  const preferencias = buscarOpcional('PreferenciasApp')
  const modo = preferencias?.modoTema
  // True when the look in force is dark. An explicit 'dark' or 'light' settles it, and the device
  // is asked only under 'system': a dark device then gives true, and the entry offers the light
  // look.
  const oscuro = modo === 'dark' || (modo === 'system' && esEquipoOscuro())
  return {
    titulo: oscuro ? 'Poner modo claro' : 'Poner modo oscuro',
    seccion: 'Configuración',
    icono: oscuro ? 'light_mode_outlined' : 'dark_mode_outlined',
    palabrasClave: '',
    // Writes an explicit look, so switching from 'system' also ends following the device. The
    // value was fixed along with the title, so the entry does what it says even if the device
    // changes meanwhile.
    accion: () => preferencias?.cambiar({ modoTema: oscuro ? 'light' : 'dark' }),
  }
}

// biome-ignore format: a table
const ACTOS: readonly Acto[] = [
  { titulo: 'Hacer corte de caja', seccion: 'Caja', icono: 'point_of_sale', palabrasClave: '', hay: ofreceCorte, accion: realizarCorte },
  { titulo: 'Dinero en caja ahora', seccion: 'Caja', icono: 'account_balance_wallet_outlined', palabrasClave: '', hay: ofreceCorte, accion: abrirVentasDelCorte },
  { titulo: 'Entregar dinero de la caja', seccion: 'Caja', icono: 'payments_outlined', palabrasClave: '', hay: puedeCobrar, accion: entregarDinero },
  { titulo: 'Gasto de caja', seccion: 'Caja', icono: 'money_off', palabrasClave: '', hay: puedeCobrar, accion: registrarGastoDialogo },
  { titulo: 'Abrir el cajón de dinero', seccion: 'Caja', icono: 'lock_open_rounded', palabrasClave: '', hay: puedeCobrar, accion: abrirCajonAhora },
  { titulo: 'Recibir un abono', seccion: 'Cobranza', icono: 'payments_outlined', palabrasClave: '', hay: () => seLeOfrece('/cobranza/abonar'), accion: () => abrirRuta('/cobranza/abonar') },
  { titulo: 'Continuar una venta en espera', seccion: 'Ventas', icono: 'pause', palabrasClave: '', hay: hayMostrador, accion: seguirEnEspera },
  { titulo: 'Inventario en PDF', seccion: 'Productos', icono: 'picture_as_pdf_outlined', palabrasClave: '', hay: () => tienePermiso('pag.articulos.listar'), accion: async () => (await import('#features/catalogue/list/exportarInventario')).inventarioEnPdf() },
  { titulo: 'Impresora de etiquetas', seccion: 'Configuración', icono: 'label_outlined', palabrasClave: '', hay: () => paginaLista('/etiquetas'), accion: () => abrirRuta('/modulo-impresoras-bluetooth', { consulta: { pestana: 'etiquetas' } }) },
  { titulo: 'Cambiar mi PIN', seccion: 'Cuenta', icono: 'password', palabrasClave: '', accion: cambiarPin },
  { titulo: 'Bloquear o cambiar de usuario', seccion: 'Usuarios', icono: 'lock_outlined', palabrasClave: '', accion: cerrarSesionOBloquear },
  { titulo: 'Novedades', seccion: 'Ayuda', icono: 'new_releases_outlined', palabrasClave: '', accion: async () => (await import('#system/help/news/mostrarNovedades')).mostrarNovedades() },
  { titulo: 'Cambiar empresa', seccion: 'Cuenta', icono: 'swap_horiz', palabrasClave: 'otro negocio otra tienda', hay: tieneOtraEmpresa, accion: cambiarEmpresa },
  { titulo: 'Teclas y atajos', seccion: 'Ayuda', icono: 'keyboard_outlined', atajo: 'F1', palabrasClave: '', accion: abrirGuia },
]

/**
 * Two gates: without access to the reports page there are none at all, and with it each report is
 * still asked for by itself. The description goes into the search words, so a report is also found
 * by what it tells.
 */
const reportes = (): readonly Acto[] =>
  seLeOfrece('/almacen/reportes')
    ? fichasReportes.filter(seOfreceReporte).map(({ clave, titulo, detalle }) => ({
        titulo,
        seccion: 'Reportes de almacén',
        icono: 'bar_chart',
        palabrasClave: detalle,
        // The reports share one page, and the `reporte` parameter says which of them to show.
        accion: () => abrirRuta('/almacen/reportes', { consulta: { reporte: clave } }),
      }))
    : []

/**
 * `recorridosOfrecidos` has already chosen which tours apply, so nothing is filtered here.
 */
const recorridos = (): readonly Acto[] =>
  recorridosOfrecidos().map(recorrido => ({
    titulo: recorrido.titulo,
    seccion: 'Recorrido paso a paso',
    icono: recorrido.icono,
    palabrasClave: '',
    // The module that runs a tour is imported on choosing one; the entry holds on to the whole
    // tour object until then.
    accion: async () => (await import('#system/help/tours/empezarRecorrido')).empezarRecorrido(recorrido),
  }))

/** What is done in a dialog or at once, and so has no place of its own. */
export const actos = (): readonly ComandoPaleta[] => [
  ...ACTOS.filter(({ hay = () => true }) => hay()),
  otroTema(),
  ...ticketDeNuevo(),
  ...reportes(),
  ...recorridos(),
]
