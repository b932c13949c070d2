/*
 * Holds the list of open sessions and closes them, singly or all the idle ones. The list has two
 * sources, a request to the cloud and the presence channel, and both pass through `poner`, so
 * whichever comes last stands. Closing asks for confirmation first and reports the outcome in a
 * notice. `alCerrar` has to be called at the end to stop listening to the channel.
 */
import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { leerObjetos } from '#data/database/valores'
import { pedirConSesion } from '#data/session/pedirConSesion'
import { leerSesionPresente, type SesionPresente } from '#data/session/SesionPresente'
import { ErrorLogin } from '#platform/ErrorLogin'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { etiquetaOrigen } from './textosSesion'

/**
 * Sent as `dias` when idle sessions are closed; the cloud does the selecting.
 */
const DIAS = 7

/** Every open session of the business's account, on whatever device. */
export class ControladorDispositivos {
  todos: readonly SesionPresente[] = []
  cargada = false
  falla: string | undefined
  readonly alCerrar: () => void

  /**
   * An empty list from the channel, or no channel at all, is passed over, so it can't wipe what
   * `cargar` has fetched.
   */
  constructor() {
    makeAutoObservable(this, { todos: observableRef, alCerrar: false }, { autoBind: true })
    // The cloud tells by itself who comes and goes.
    this.alCerrar = reaction(
      () => buscarOpcional('CanalPresencia')?.sesiones ?? [],
      sesiones => sesiones.length && this.poner(sesiones),
      { fireImmediately: true },
    )
    void this.cargar()
  }

  /**
   * An action through `makeAutoObservable`, so it may be called after an `await` without
   * `runInAction`. It also clears an earlier failure.
   */
  private poner(sesiones: readonly SesionPresente[]) {
    this.todos = sesiones
    this.cargada = true
    this.falla = undefined
  }

  /** By this name lists know the way out of a failure. */
  get reintentar() {
    return this.cargar
  }

  async cargar() {
    // Without an account there is nothing to ask: the list counts as loaded and empty, not as
    // failed.
    if (!buscar('EstadoSesion').token) return this.poner([])
    try {
      const { sesiones } = await pedirConSesion('GET', '/v1/sesiones')
      this.poner(leerObjetos(sesiones).map(leerSesionPresente))
    } catch (error) {
      // Other kinds of error have no code here and end in the general message.
      const codigo = error instanceof ErrorLogin ? error.codigo : ''
      // The sessions read before are kept; only the message changes.
      runInAction(() => {
        this.falla =
          codigo === 'sin_permiso'
            ? 'Solo el dueño o el encargado pueden ver los equipos'
            : codigo === 'sin_sesion' || codigo === 'sin_url'
              ? 'Inicia sesión con cuenta en la nube'
              : 'No se pudieron cargar'
      })
    }
  }

  async cerrarSesion(sesion: SesionPresente) {
    // May be empty, and then the question leaves out the place. A session without a name is called
    // by its `familia`.
    const donde = etiquetaOrigen(sesion)
    const si = await confirmar(
      'Cerrar sesión',
      `¿Cerrar la sesión de ${sesion.nombre || sesion.familia}${donde && ` en ${donde}`}? El dispositivo tendrá que volver a iniciar sesión.`,
      { confirmar: 'Cerrar sesión', icono: 'logout' },
    )
    if (!si) return
    try {
      await pedirConSesion('DELETE', `/v1/sesiones/${encodeURIComponent(sesion.familia)}`)
      // Taken out here without another read, and only once the cloud has accepted it.
      this.poner(this.todos.filter(({ familia }) => familia !== sesion.familia))
      mostrarAviso('Sesiones', 'Sesión cerrada')
    } catch (error) {
      mostrarAviso('Sesiones', 'No se pudo cerrar', { error })
    }
  }

  async cerrarInactivas() {
    const si = await confirmar(
      'Cerrar sesiones inactivas',
      'Se cerrarán las sesiones sin actividad reciente (incluye las que nunca reportaron uso). Las que están en línea ahora se conservan.',
      { confirmar: 'Cerrar inactivas', icono: 'cleaning_services_outlined' },
    )
    if (!si) return
    try {
      const { cerradas } = await pedirConSesion('POST', '/v1/sesiones/cerrar-inactivas', { dias: DIAS })
      // Which sessions were closed isn't worked out here, so the list is read anew before the
      // count is told.
      await this.cargar()
      // A count that is missing or no number is told as 0.
      mostrarAviso('Sesiones', `Se cerraron ${Number(cerradas) || 0} sesión(es) inactiva(s)`)
    } catch (error) {
      mostrarAviso('Sesiones', 'No se pudieron limpiar', { error })
    }
  }
}
