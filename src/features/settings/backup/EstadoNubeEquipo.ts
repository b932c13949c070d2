/*
 * Holds what the cloud tells about this device's backups and runs the actions on them: back up,
 * restore, and ask to become the main device. refrescar asks for the level, the light backup and
 * the storage, and turns the answers into observable fields; the getters make texts and offers of
 * these. It runs at the start, whenever the line comes back and after actions that may change the
 * answers. As refreshes can overlap, each gets a number, and an answer older than one already
 * shown is dropped.
 */
import { makeAutoObservable, reaction, runInAction } from 'mobx'
import {
  type ContenidoRespaldo,
  cabecerasInstalacion,
  respaldarEnNube,
  restaurarDeNube,
} from '#data/backup/respaldoNube'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi, mensajeDeError } from '#data/cloud/errores'
import { type EstadosServicios, estadosServiciosNube } from '#data/cloud/estadosServiciosNube'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { leerEnteroFlexible, leerObjeto, leerTexto } from '#data/database/valores'
import { pedirConSesion } from '#data/session/pedirConSesion'
import { origenCliente } from '#data/session/SesionPresente'
import { hayConexion } from '#data/sync/MonitorConexion'
import { obtenerPrimerosPasos } from '#features/onboarding/PrimerosPasos'
import { cumple } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { avisoAdvertencia, avisoError, avisoExito, avisoValidacion, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearFechaHora } from '#ui/text/formato'
import { enviarMetricasCatalogo } from './enviarMetricasCatalogo'
import { hacerValerArticulos, hacerValerClientes } from './hacerValer'

type Nivel = 'completa' | 'ligera' | 'ninguna'
const titulo = 'Respaldo nube'

/**
 * Rounds to whole kilobytes: 1536 bytes give 2 KB, and anything below 512 gives 0 KB.
 */
const kb = (bytes: number) => `${Math.round(bytes / 1024)} KB`

/** The line about the last light backup. */
function textoUltimo(ultimo: Record<string, unknown>): string {
  const texto = leerTexto(ultimo.creado_en ?? ultimo.fecha).trim()
  // A date that formatearFechaHora gives nothing for is shown as it came rather than left out.
  const fecha = formatearFechaHora(texto) || texto
  const bytes = leerEnteroFlexible(ultimo.bytes) ?? 0
  // Sizes that are missing, unreadable or below 1 leave the size out. With a date and 2048 bytes
  // the line ends in ' · 2 KB'; without a date it reads 'Último · 2 KB'.
  const tamano = bytes >= 1 ? kb(bytes) : ''
  if (fecha) return `Último: ${fecha}${tamano && ` · ${tamano}`}`
  return tamano ? `Último · ${tamano}` : 'Hay un Respaldo Lite'
}

const PREPARANDO = 'Preparando el espacio de este equipo…'

/** `servicio`: what the cloud says of the business's storage; empty where it says nothing. */
function textoEspacio(conLlave: boolean, servicio: string): string {
  // Pending is looked at first, so a device that has no key yet isn't told to check its connection
  // while its space is still being set up.
  if (servicio.startsWith('pend')) return PREPARANDO
  // Without a key, or with a service in any state but 'activo', there is no room to count on. A
  // service that says nothing isn't held against the device: the key alone then makes it 'listo'.
  if (!conLlave || (servicio && servicio !== 'activo')) return 'Revisa tu conexión o vuelve a intentar'
  return servicio ? 'Activo en tu negocio' : 'Espacio de este equipo listo'
}

/** Older backups name no business, and more than one may have worked on this device. */
const preguntarSiEsSuyo = ({ articulos, clientes, nombres }: ContenidoRespaldo) =>
  confirmar(
    '¿Este respaldo es de tu negocio?',
    `Es de una versión anterior y no dice de quién es. Trae ${contar(articulos, ['artículo', 'artículos'])}${nombres.length ? ` (${nombres.join(', ')}…)` : ''} y ${contar(clientes, ['cliente', 'clientes'])}.`,
    { confirmar: 'Sí, restaurar', icono: 'cloud_download_outlined' },
  )

/** What the cloud keeps of this device, and what it may keep or give back now. */
export class EstadoNubeEquipo {
  nivel: Nivel = 'ninguna'
  /** The cloud has told how this device stands with it. */
  contesto = true
  /**
   * Taken for the main device until the cloud says otherwise, so nothing speaks of another device
   * before the first answer.
   */
  esPrincipal = true
  nombrePrincipal = ''
  puedeRespaldar = false
  puedeRestaurar = false
  estadoRespaldo = ''
  /** Whether there is room for backups of this device; empty where no service keeps any. */
  espacio = ''
  #api = new ClienteApi({ conexion: 8000, recepcion: 20_000 })
  /** The last one asked, and of what the answers told here were asked last. */
  #preguntas = 0
  /**
   * For each of the two topics, the number of the newest question whose answer was accepted. They
   * are kept apart because storage and level are answered independently.
   */
  #dicho = { espacio: 0, nivel: 0 }

  /**
   * Stops the reaction to the connection. Whoever creates the object has to call it when done, or
   * a line that comes back goes on causing refreshes.
   */
  readonly alCerrar: () => void

  constructor() {
    // autoBind lets the methods be passed on as handlers. An async method is inside its action
    // only until the first await, which is why later writes are wrapped in runInAction.
    makeAutoObservable(this, { alCerrar: false }, { autoBind: true })
    void this.refrescar()
    // What it says of a lost line holds no longer once there is one again.
    this.alCerrar = reaction(hayConexion, enLinea => enLinea && void this.refrescar())
  }

  /** An older catalogue takes the place of the shop's: that is for its owner, as with a backup in a file. */
  get ofreceRestaurar(): boolean {
    // A device that isn't the main one gets the offer too, though it has nothing to restore yet:
    // restaurar then leads to the request to become the main one.
    return cumple({ claves: '' }) && this.nivel === 'ligera' && (this.puedeRestaurar || !this.esPrincipal)
  }

  /**
   * The order matters: a refresh without an answer also sets the level to 'ninguna', so contesto
   * is checked before the text that says this device keeps no backup.
   */
  get etiqueta(): string {
    if (this.nivel === 'completa') return 'Nube completa: se guarda solo. Los ahorros quedan en este equipo'
    if (!this.contesto) return 'La nube no contesta. Revisa tu conexión o vuelve a intentar'
    if (this.nivel !== 'ligera') return 'Este equipo no guarda respaldo en la nube'
    return this.esPrincipal
      ? 'Nube Lite (Plancito)'
      : `Nube Lite en otro equipo (${this.nombrePrincipal || 'principal'})`
  }

  /** What was asked while there was no line may fail after it is back, and what was asked then is answered. */
  private esVieja(que: 'espacio' | 'nivel', pregunta: number): boolean {
    // Checks and records in one step, so it is to be called once for each answer, right before it
    // is shown. Example: question 1 is asked without a line, question 2 after it is back. If 2 is
    // answered first, the record is 2, and the late failure of 1 is dropped because 1 < 2.
    if (pregunta < this.#dicho[que]) return true
    this.#dicho[que] = pregunta
    return false
  }

  private async prepararEspacio(pregunta: number): Promise<void> {
    // Where the platform has no address for storage, espacio is never filled.
    if (!plataforma().nube.direcciones.storage) return
    runInAction(() => {
      this.espacio = PREPARANDO
    })
    // Either failure is turned into a value of its own, so Promise.all doesn't reject and one
    // missing answer doesn't hide the other. A failed key counts as no key, failed states as a
    // service that says nothing.
    const [llave, { storage = '' }] = await Promise.all([
      buscar('AlmacenInstalacion')
        .llave()
        .catch(() => ''),
      estadosServiciosNube().catch((): EstadosServicios => ({})),
    ])
    if (this.esVieja('espacio', pregunta)) return
    runInAction(() => {
      this.espacio = textoEspacio(llave !== '', storage.toLowerCase())
    })
  }

  async refrescar(): Promise<void> {
    // The number is taken before the first await, so it reflects the order of asking and not that
    // of answering.
    const pregunta = ++this.#preguntas
    // Not awaited: a slow storage service mustn't hold up the level and the last backup.
    void this.prepararEspacio(pregunta)
    const encabezados = await cabecerasInstalacion()
    // A failure becomes undefined, which is what sets contesto to false below, apart from an
    // answer that names no level.
    const leida = await this.#api.get('/v1/nube/nivel', encabezados).catch(() => undefined)
    const { nivel, equipo_nube_ligera: equipo } = leerObjeto(leida)
    const datos = equipo && typeof equipo === 'object' ? leerObjeto(equipo) : undefined
    // Without data on the device that keeps the light backup, this one counts as the main one.
    // With data, only a literal true will do.
    let esPrincipal = !datos || datos.soy_principal === true
    let respaldo: Record<string, unknown> = {}
    let sinRespuesta = false
    // The last backup is asked for only where it can matter: at the light level and on the main
    // device. Any failure other than 409 leaves respaldo empty and is remembered, so that it isn't
    // told as 'no backups yet'.
    if (nivel === 'ligera' && esPrincipal)
      try {
        respaldo = leerObjeto(await this.#api.get('/v1/respaldo-ligero', encabezados))
      } catch (error) {
        // The cloud takes another device for the main one.
        if (error instanceof ErrorApi && error.estado === 409) esPrincipal = false
        else sinRespuesta = true
      }
    const ultimo = leerObjeto(respaldo.ultimo)
    const hay = Object.keys(ultimo).length > 0
    const ligera = nivel === 'ligera'
    // Checked after the last await and before the first write, so the fields below always come
    // from one and the same refresh.
    if (this.esVieja('nivel', pregunta)) return
    runInAction(() => {
      this.contesto = leida !== undefined
      // Any level this code doesn't know is treated like 'ninguna'.
      this.nivel = ligera || nivel === 'completa' ? nivel : 'ninguna'
      this.esPrincipal = esPrincipal
      this.nombrePrincipal = leerTexto(datos?.nombre).trim()
      this.puedeRespaldar = ligera && esPrincipal && respaldo.puede === true
      this.puedeRestaurar = ligera && esPrincipal && hay
      // Goes from the strongest statement to the weakest. A 409 ends at 'Solo el equipo principal
      // puede respaldar', a 400 at 'No se pudo consultar el último respaldo', and an answer
      // without ultimo at 'Sin Respaldos Lite aún'.
      this.estadoRespaldo = !ligera
        ? ''
        : !esPrincipal
          ? 'Solo el equipo principal puede respaldar'
          : hay
            ? textoUltimo(ultimo)
            : sinRespuesta
              ? 'No se pudo consultar el último respaldo'
              : 'Sin Respaldos Lite aún'
    })
  }

  async respaldar(): Promise<void> {
    if (!this.puedeRespaldar) return
    try {
      const { id, filas, bytes, cifradoEnNube } = await respaldarEnNube()
      // Three outcomes without an exception: no id means it wasn't registered, cifradoEnNube that
      // it reached the cloud, and anything else that it stayed on this device.
      if (!id) void avisoError('No se pudo registrar', { titulo })
      else if (cifradoEnNube) {
        // The first step and the tour count as done only when the backup has reached the cloud.
        obtenerPrimerosPasos().marcar('respaldo')
        buscarOpcional('ControladorRecorridos')?.notificar('respaldo_completado')
        void avisoExito(`Listo (${filas} filas, ${kb(bytes)}, cifrado en Arcaweb)`, { titulo })
      } else
        void avisoAdvertencia(
          `El respaldo quedó solo en este equipo (${filas} filas, ${kb(bytes)}): no llegó a la nube. Revisa tu conexión e inténtalo otra vez.`,
          { titulo },
        )
      // Runs after all three outcomes, warnings included, as the state shown may have changed;
      // only an exception skips it.
      await Promise.all([this.refrescar(), enviarMetricasCatalogo()])
    } catch (error) {
      void avisoError(mensajeDeError(error), { titulo, error })
    }
  }

  async restaurar(): Promise<void> {
    // The same condition as in ofreceRestaurar, checked again here so that the action doesn't
    // depend on the button being hidden.
    if (!cumple({ claves: '' })) return avisoValidacion('Solo el administrador puede hacerlo', { titulo })
    // He may come from the mail that made it the main one.
    if (!this.esPrincipal) await this.refrescar()
    // Still not the main one after a fresh look. Accepting only sends the request: restoring
    // doesn't go on from here, and the user has to come back once the change is confirmed.
    if (!this.esPrincipal) {
      const si = await confirmar(
        'Este equipo no es el principal',
        'Para restaurar el respaldo cifrado hay que usar este equipo como principal (correo de confirmación). Después vuelve a «Restaurar desde la nube».',
        { confirmar: 'Enviar correo', icono: 'mail_outlined' },
      )
      return si ? this.solicitarPrincipal() : undefined
    }
    const si = await confirmar(
      'Restaurar desde la nube',
      'Se restaurará el catálogo y los clientes desde tu último respaldo Plancito. Lo que cambió en ellos desde entonces vuelve a como estaba, también en tus otros equipos. Las ventas, cortes y caja actuales NO se modifican.',
      { confirmar: 'Restaurar', icono: 'cloud_download_outlined' },
    )
    if (!si) return
    try {
      // The question is passed on for restaurarDeNube to ask when it needs to, together with one
      // function for each of the two tables that makes their rows count. A result that is falsy
      // ends the action without a notice.
      const restaurado = await restaurarDeNube(preguntarSiEsSuyo, {
        articulo_cache: hacerValerArticulos,
        cliente_cache: hacerValerClientes,
      })
      if (!restaurado) return
      const { filas, deNube } = restaurado
      void avisoExito(`Restaurado (${filas} filas${deNube ? ', desde la nube' : ''})`, { titulo })
      await this.refrescar()
    } catch (error) {
      void avisoError(mensajeDeError(error), { titulo, error })
    }
  }

  /** The owner confirms by mail that this device takes over. */
  async solicitarPrincipal(): Promise<void> {
    // The request goes out with the session of the user, so without a token it stops here with a
    // hint instead of a failed call.
    if (!buscar('EstadoSesion').token)
      return avisoValidacion('Inicia sesión para continuar', { titulo: 'Equipo' })
    try {
      const cuerpo = {
        id_instalacion: await idDispositivo(),
        nombre: origenCliente().origen_cliente.toLowerCase(),
      }
      const ruta = '/v1/nube-ligera/equipo/solicitar-cambio'
      const { resultado } = await pedirConSesion('POST', ruta, cuerpo)
      // After the mail nothing changes here yet, so no refresh follows. With 'ya_principal' the
      // cloud already has this device as the main one, and the refresh brings the fields in line
      // with that.
      if (resultado !== 'ya_principal')
        return mostrarAviso('Equipo', 'Te enviamos un correo para confirmar el cambio (válido 2 horas)')
      mostrarAviso('Equipo', 'Este equipo ya es el principal')
      await this.refrescar()
    } catch (error) {
      void avisoError(mensajeDeError(error), { titulo: 'Equipo', error })
    }
  }
}
