/*
 * Holds the work that begins after the first page is shown, as a list of steps for `darPasos`,
 * with the functions behind the longer ones. The steps above 'entrada' can do without a signed-in
 * user; `esperarEntrada` waits for a session and an open database, on which those below rely.
 * Feature code is mostly fetched by `import()` inside a step, which keeps it out of the first
 * load, while services taken with `buscar` must have been registered by then. The reactions and
 * listeners set up here are not disposed of, so they last as long as the page.
 */
import { reaction, when } from 'mobx'
import { hayUrlLogin } from '#data/cloud/urls'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { limpiarDiario } from '#data/lan/ServidorLocalLan'
import { anotarPresencia } from '#data/sync/hayAlguien'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { equipoSeMueve } from '#platform/equipoSeMueve'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { precargarVistas } from '#ui/vistaPerezosa'
import type { PasoArranque } from './darPasos'
import { precargarNombres } from './nombresDePapel'

/**
 * What the program does by itself once the first page stands, the soonest wanted first. One thing at a time: on a slow
 * machine they would hold up each other, and whoever works meanwhile.
 */
export const pasosFondo: readonly PasoArranque[] = [
  { nombre: 'versiones nuevas', hacer: cuidarVersion },
  { nombre: 'red local', hacer: empezarRedLocal },
  { nombre: 'sincronización', hacer: empezarSincronizacion },
  { nombre: 'entrada', hacer: esperarEntrada, esperar: true },
  {
    nombre: 'restauración interrumpida',
    // What `reponerEmpresa` returns becomes the result of the step, so a promise would belong to
    // it, and so would its failure. Steps written with `void` drop what their function returns.
    hacer: async () => (await import('#data/backup/empresaRespaldada')).reponerEmpresa(),
  },
  { nombre: 'campañas, productos y clientes', hacer: precargarNombres, esperar: true },
  { nombre: 'búsqueda de productos', hacer: prepararBusqueda, esperar: true },
  {
    nombre: 'sinónimos de productos',
    hacer: async () =>
      void (await import('#features/catalogue/search/ServicioSinonimosBusqueda')).obtenerSinonimosBusqueda(),
  },
  { nombre: 'diálogos', hacer: precargarVistas, esperar: true },
  { nombre: 'ventas', hacer: () => buscar('ListaVentas').precargar(), esperar: true },
  {
    nombre: 'sucursal',
    hacer: async () => void (await import('#features/settings/branches/vigilarSucursal')).vigilarSucursal(),
  },
  {
    nombre: 'caja nueva',
    hacer: async () => void (await import('#features/sales/cash/avisarCajaNueva')).avisarCajaNueva(),
  },
  {
    nombre: 'caja tras una copia',
    hacer: async () => void (await import('#features/sales/cash/avisarCajaDeCopia')).avisarCajaDeCopia(),
  },
  // What is weighed first has settled by the time that somebody asks for it.
  { nombre: 'báscula', hacer: escucharBascula },
  // Asked before the first customer comes, not when he pays.
  {
    nombre: 'hora del equipo',
    hacer: async () => void (await import('#features/pos/revisarReloj')).revisarReloj(),
  },
  { nombre: 'cobros con terminal', hacer: async () => seguirCobros() },
  { nombre: 'telemetría', hacer: empezarTelemetria },
  { nombre: 'personas', hacer: anotarPersonas },
  { nombre: 'ubicación', hacer: seguirUbicacion },
  {
    nombre: 'ubicación de otros',
    hacer: async () => void (await import('#features/fleet/traerUbicaciones')).cuidarUbicaciones(),
  },
  {
    nombre: 'señal del equipo',
    hacer: async () =>
      void (await import('#features/fleet/monitor/VigiaSenal')).obtenerVigiaSenal().iniciar(),
  },
  { nombre: 'recordatorios', hacer: empezarRecordatorios },
  {
    nombre: 'cargos automáticos',
    hacer: async () => (await import('#features/accounts/charges/cobrarCadaDia')).cobrarCadaDia(),
  },
  {
    nombre: 'tareas recurrentes',
    hacer: async () => (await import('#features/crm/tasks/repetirCadaDia')).repetirCadaDia(),
  },
  {
    nombre: 'comprobantes de pagos',
    hacer: async () => (await import('#features/accounts/comprobantes')).cuidarComprobantes(),
  },
  {
    nombre: 'fotos de hojas de trabajo',
    hacer: async () => (await import('#features/crm/sheet/compartirEvidencias')).cuidarEvidencias(),
  },
  {
    nombre: 'fotos y papeles de la flota',
    hacer: async () => (await import('#features/fleet/papeles')).cuidarPapeles(),
  },
  {
    nombre: 'papeles de ingresos',
    hacer: async () => (await import('#features/warehouse/receipts/papelesIngreso')).cuidarPapelesIngreso(),
  },
  {
    nombre: 'papeles sin ingreso',
    hacer: async () => (await import('#features/suppliers/review/puertas')).borrarPapelesSueltos(),
  },
  {
    nombre: 'perfiles de antes',
    hacer: async () => (await import('#business/customer/tomarPerfilesDeAntes')).tomarPerfilesDeAntes(),
  },
  {
    nombre: 'cotizaciones de antes',
    hacer: async () => (await import('#features/sales/changes/compartirDeAntes')).compartirDeAntes(),
  },
  {
    nombre: 'campañas de antes',
    hacer: async () =>
      (await import('#features/modules/promotions/tomarCampanasDeAntes')).tomarCampanasDeAntes(),
  },
  {
    nombre: 'apartados de antes',
    hacer: async () =>
      (await import('#features/modules/layaway/tomarApartadosDeAntes')).tomarApartadosDeAntes(),
  },
  {
    nombre: 'facturas canceladas',
    hacer: async () => (await import('#features/invoicing/cancel/cuidarCanceladas')).cuidarCanceladas(),
  },
  {
    nombre: 'búsqueda de ventas',
    hacer: async () => (await import('#features/sales/IndiceVentas')).obtenerIndiceVentas(),
  },
  { nombre: 'mapas', hacer: traerMapas },
  { nombre: 'fotos importadas', hacer: traerFotosImportadas },
  {
    nombre: 'fotos de otros equipos',
    hacer: async () => (await import('#features/catalogue/copiarFotos')).cuidarFotos(),
  },
  // In a large shop the first time takes long: nobody should wait for it with a report open.
  {
    nombre: 'líneas vendidas',
    hacer: async () => (await import('#features/sales/LineasVendidas')).obtenerLineasVendidas(),
  },
  {
    nombre: 'destinos de avisos',
    hacer: async () => (await import('#features/notifications/channels/preguntarCanales')).preguntarCanales(),
  },
  // A copy reads the whole file; who is waiting for his lists comes first.
  { nombre: 'cuidado de los datos', hacer: cuidarDatos },
  {
    nombre: 'largo de la cola',
    hacer: async () => void (await import('#data/sync/empacarCola')).cuidarLargoDeCola(),
  },
]

async function empezarSincronizacion() {
  // The `true` asks for the capture phase: the window hears the key or the touch before the
  // handlers of elements do, and one of those that stops the event can't hide that somebody is
  // there.
  for (const suceso of ['keydown', 'pointerdown']) addEventListener(suceso, anotarPresencia, true)
  buscar('ServicioSincronizacion').iniciar()
  buscar('ConfiguracionNegocio').compartirPreferencias()
  ;(await import('#features/sync-status/avisarPerdidas')).avisarPerdidas()
  ;(await import('#features/sync-status/avisarAjustes')).avisarAjustes()
  // The check from the exchanges module is loaded here and passed on as an argument, so this step
  // is where it and the sales notices are joined.
  const { devueltoEnDosCajas } = await import('#features/modules/exchanges/devueltoEnDosCajas')
  ;(await import('#features/sales/avisarCoincidencias')).avisarCoincidencias([devueltoEnDosCajas])
  ;(await import('#features/catalogue/duplicates/avisarRepetidos')).avisarRepetidos()
  ;(await import('#features/sync-status/network/servidorCompartido')).compartirServidor()
}

/** Who charges by terminal finds it in the first payment window already. */
function seguirCobros() {
  buscar('CobrosAbiertos').vigilar()
  // Runs once right away and again at each change of `enLinea`, in either direction, because the
  // effect does not look at the value.
  reaction(
    () => buscar('MonitorConexion').enLinea,
    () => void buscar('ServicioMercadoPago').refrescarConfig(),
    { fireImmediately: true },
  )
}

async function cuidarVersion() {
  const { actualizaciones } = plataforma()
  // A platform that offers no updates leaves here, before the service is loaded or registered.
  if (!actualizaciones) return
  const { ServicioActualizaciones } = await import('#system/updates/ServicioActualizaciones')
  registrar('ServicioActualizaciones', new ServicioActualizaciones(actualizaciones)).iniciarControlador()
}

async function empezarRedLocal() {
  if (plataforma().sinRedLocal) return
  const [red, servidor] = [buscar('ServicioRedLocal'), buscar('ServidorLocalLan')]
  // The reading was begun by the step 'papel en la red local' in `pasosNegocio`. The mode below
  // must not be looked at before it has ended.
  await when(() => red.cargada)
  // It stands in a back room, where nobody types a PIN after a power cut.
  if (red.config.modo === 'servidorLocal' && !baseLocalAbierta())
    await buscar('BaseLocal')
      .abrir(buscar('EstadoAcceso').cuentaLigada)
      .catch(() => {})
  // This is reached even if the database could not be opened: that failure is swallowed above, so
  // the settings are still followed and the link still starts.
  servidor.seguirAjustes()
  buscar('EnlaceLan').iniciar()
  await limpiarDiario()
}

/** Behind the lock screen there is nothing yet to read, to ask about or to copy. */
async function esperarEntrada() {
  // Both are needed, as a session may exist while the database is still closed. `when` evaluates
  // this again as the observables it reads change.
  const entro = () => buscar('EstadoSesion').tieneSesion && baseLocalAbierta() !== undefined
  // While somebody is still at the entrance, the time goes into loading the views. If he is
  // already in, they wait for their own step further down, behind the lists of names.
  if (!entro()) void precargarVistas()
  await when(entro)
  // The steps below then start with the till already read.
  await buscar('ServicioCaja').lectura
}

const TAMANO_BASE = 'SELECT page_count * page_size AS bytes FROM pragma_page_count(), pragma_page_size()'

/** Without a cloud there is nobody to tell. */
async function empezarTelemetria() {
  if (!hayUrlLogin()) return
  const [{ ColaTelemetria }, { clasificarFuenteError }, { piezaAbierta }] = await Promise.all([
    import('#system/telemetry/ColaTelemetria'),
    import('#system/console/reporteErrores'),
    import('#system/telemetry/piezaAbierta'),
  ])
  const cola = registrar('ColaTelemetria', new ColaTelemetria())
  // Set before anything is measured, so that a fault in the lines below already reaches the queue.
  buscar('ConsolaSistema').reportar = fallo => clasificarFuenteError(cola, fallo)
  const [primera] = performance.getEntriesByName('first-contentful-paint')
  // `startTime` counts milliseconds from the start of the navigation. Where the engine has
  // recorded no such paint the list is empty and nothing is noted.
  if (primera) cola.registrarRendimiento('arranque_frio', primera.startTime)
  // With no database open the query is skipped and the empty array leaves `tamano` undefined, so
  // no size is recorded.
  const [tamano] = (await baseLocalAbierta()?.consultar<{ bytes: number }>(TAMANO_BASE)) ?? []
  if (tamano) cola.registrarRendimiento('base_local_tamano', 0, { bytes: tamano.bytes })
  // `fireImmediately` also counts what is open at this moment; an empty value is passed over.
  reaction(piezaAbierta, pieza => pieza && cola.registrarAperturaPieza(pieza), { fireImmediately: true })
}

/** Whoever comes in is known to the others from then on. */
async function anotarPersonas() {
  const { obtenerListaUsuarios } = await import('#business/person/ListaUsuarios')
  // Each run catches its own failure, so one that could not be noted leaves the reaction in place
  // for the next user.
  reaction(
    () => buscar('EstadoSesion').usuarioActual,
    () => void obtenerListaUsuarios().anotarme().catch(anotarFalla),
    { fireImmediately: true },
  )
}

/**
 * A `const` can't be read before its line has run. Its use further up is fine because
 * `anotarPersonas` is called after the whole module has been evaluated.
 */
const anotarFalla = (traza: unknown) =>
  buscar('ConsolaSistema').logError({ fuente: 'Personas', mensaje: 'No se pudo anotar quién entró', traza })

/** A till on the counter goes nowhere. */
async function seguirUbicacion() {
  if (!equipoSeMueve()) return
  // Awaited before the tracker starts, so that it does not begin ahead of this reading.
  await (await import('#features/fleet/tracking/gpsApagado')).leerGpsApagado()
  ;(await import('#features/fleet/tracking/RastreadorGps')).obtenerRastreadorGps().iniciar()
}

/** Streets for those who will need them on the road: at the start, for whoever signs in later, and once there is Wi-Fi. */
async function traerMapas() {
  // Gives the user only if he is signed in and at least one of the two modules is on. With 'flota'
  // on for 'ana' it gives 'ana'; switching 'monitoreo' on as well changes nothing, so the reaction
  // stays quiet; with both off it gives undefined.
  const quien = () => {
    const { tieneSesion, usuarioActual } = buscar('EstadoSesion')
    return tieneSesion && ['monitoreo', 'flota'].some(moduloEnUso) ? usuarioActual.usuario : undefined
  }
  const traer = async () => {
    // Asked again here because a change of network may come at any time, also with nobody signed
    // in, and the reaction fires on leaving too.
    if (quien() !== undefined) await (await import('#data/maps/zonaMapas')).descargarZonaSola()
  }
  plataforma().red.alCambiar(traer)
  reaction(quien, traer, { fireImmediately: true })
}

/** Whenever there is a line again, too. */
async function traerFotosImportadas() {
  const { traerFotos } = await import('#features/catalogue/import/traerFotos')
  // Subscribed before the first run, so a change of network during that run is noticed as well.
  plataforma().red.alCambiar(traerFotos)
  void traerFotos()
}

async function escucharBascula() {
  // With no type of scale set, neither the module nor the service is brought in.
  if (!buscar('PreferenciasApp').configBascula.tipo) return
  ;(await import('#features/devices/scale/ServicioBascula')).obtenerServicioBascula()
}

async function prepararBusqueda() {
  const { obtenerIndiceBusqueda } = await import('#features/catalogue/search/IndiceBusqueda')
  const [indice, lista] = [obtenerIndiceBusqueda(), buscar('ListaArticulos')]
  await when(() => indice.respondeYa(lista.todos))
}

async function empezarRecordatorios() {
  // The modules are loaded one after the other, unlike those of the telemetry, and nothing is
  // registered until the last one is there.
  const { Recordatorios } = await import('#features/notifications/reminders/Recordatorios')
  const { recordatoriosDeCuentas } = await import('#features/accounts/recordatorios')
  const { recordatorioCorte } = await import('#features/sales/cash/recordatorioCorte')
  const { recordatorioCitas } = await import('#features/crm/agenda/recordatoriosCitas')
  const { recordatorioTareas } = await import('#features/crm/tasks/recordatorioTareas')
  const { recordatorioSinCobrar } = await import('#features/crm/sheets/recordatorioSinCobrar')
  const { recordatorioFallos } = await import('#features/fleet/recordatorioFallos')
  // `recordatoriosDeCuentas` is a list and is spread; the other five are single reminders.
  registrar(
    'Recordatorios',
    new Recordatorios([
      ...recordatoriosDeCuentas,
      recordatorioCorte,
      recordatorioCitas,
      recordatorioTareas,
      recordatorioSinCobrar,
      recordatorioFallos,
    ]),
  )
}

/** What happens to the data of this device is told to the user, whatever page he is on. */
async function cuidarDatos() {
  // The imported function hides the outer one of the same name. Without this local name the next
  // line would call this very function again without end.
  const { cuidarDatos } = await import('#features/settings/backup/cuidarDatos')
  cuidarDatos()
  buscar('CopiasDiarias').iniciar()
}
