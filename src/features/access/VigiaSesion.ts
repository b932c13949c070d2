import { compareShallow, reaction } from 'mobx'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { identidadDe } from '#data/session/EstadoBloqueo'
import type { MotivoCierre } from '#data/session/EstadoSesion'
import { personasConPin } from '#data/session/personasConPin'
import { hayConexion } from '#data/sync/MonitorConexion'
import { rutaPermitidaPorGuardas } from '#nav/routes/lugares'
import { cerrarPaginas, limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisos, mostrarAviso } from '#ui/dialogs/avisos'
import { avisarCuentaCerrada } from './avisarCuentaCerrada'
import { fotoDe, traerFoto } from './profile/fotoPerfil'
import { fotosPerfil } from './profile/ListaFotosPerfil'
import { permisosDeEmpleados } from './rights/PermisosEmpleado'

declare module '#registry' {
  interface Servicios {
    VigiaSesion: VigiaSesion
  }
}

const MOTIVOS: Record<MotivoCierre, string> = {
  terminada: 'La sesión de este equipo terminó. Vuelve a entrar.',
  cambioPin: 'Tu cuenta ya tiene otro PIN. Entra con el nuevo.',
}

const ENTRADAS = ['/auth-usuarios', '/arranque']
const enEntrada = () => ENTRADAS.includes(navegador.pagina?.nombre ?? '')

/** A right that was taken away closes its pages, also those to which a step back would lead. */
export function cerrarSinPermiso() {
  const abierta = navegador.pagina?.nombre
  if (!abierta || enEntrada()) return
  if (rutaPermitidaPorGuardas(abierta)) return cerrarPaginas(ruta => !rutaPermitidaPorGuardas(ruta))
  void limpiarYAbrirRuta('/')
  mostrarAviso('Permiso requerido', 'El dueño cambió tus permisos: esa pantalla se cerró.')
}

/** What follows from who is signed in, wherever that changes: by the user, by the owner elsewhere, or by the cloud. */
export class VigiaSesion {
  /** The last one whose data were open. */
  private negocio: string | undefined
  private readonly finales = [
    // Whoever was signed out sees nothing any more, whatever page was open.
    reaction(
      () => buscar('EstadoSesion').resuelta && !buscar('EstadoSesion').tieneSesion,
      fuera => {
        if (!fuera || enEntrada()) return
        void limpiarYAbrirRuta('/auth-usuarios')
      },
    ),
    reaction(
      () => buscar('EstadoSesion').tieneSesion,
      dentro => dentro || avisos.vaciar(),
    ),
    // Who wanted to leave isn't told that he did. Everybody else may be looking at a customer just then.
    reaction(
      () => buscar('EstadoSesion').motivoCierre,
      motivo => motivo && mostrarAviso('Sesión', MOTIVOS[motivo], { segundos: 20 }),
    ),
    reaction(
      () => buscar('EstadoSesion').token,
      // At the entrance he is just changing it for another one.
      token => !token && buscar('EstadoSesion').sinCuenta && !enEntrada() && avisarCuentaCerrada(),
    ),
    // What was to be told of one business is nothing to the next.
    reaction(
      () => buscar('BaseLocal').claveEmpresa,
      clave => {
        // Closed, it has no next one yet: whoever was just sent out reads why.
        if (!clave || clave === this.negocio) return
        if (this.negocio) avisos.vaciar()
        this.negocio = clave
      },
      { fireImmediately: true },
    ),
    reaction(
      () => permisosDeEmpleados().propios,
      () => void buscar('ServicioSesion').renovarPermisos(),
      { fireImmediately: true },
    ),
    reaction(() => buscar('RolActual').perfil, cerrarSinPermiso),
    reaction(
      () => buscar('EstadoSesion').cuentaPropia,
      conCuenta => {
        if (conCuenta)
          buscar('ServicioLegal')
            .revisarLegales()
            .catch(() => {})
        else buscar('ServicioLegal').reiniciarLegales()
      },
      { fireImmediately: true },
    ),
    reaction(
      () => buscar('EstadoSesion').tieneSesion && buscar('EstadoSesion').usuarioActual,
      quien => {
        if (!quien) return
        void buscar('EstadoBloqueo').recordar(identidadDe(quien))
        // At hand when he locks the till: the next one needn't wait for it.
        void personasConPin().then(buscar('EstadoBloqueo').fijarPersonas, () => {})
      },
      { fireImmediately: true },
    ),
    reaction(
      () => {
        const { cuentaPropia, usuarioActual } = buscar('EstadoSesion')
        const url = cuentaPropia ? fotosPerfil().urlDe(usuarioActual.idUsuario) : ''
        // Where the line broke just then, it comes once that is back.
        return [url, hayConexion()] as const
      },
      ([url]) => void traerFoto(buscar('EstadoSesion').usuarioActual.idUsuario, url),
      { fireImmediately: true, equals: compareShallow },
    ),
    reaction(rutaFoto, ruta => void mostrarFoto(ruta), { fireImmediately: true }),
  ]

  alCerrar() {
    for (const terminar of this.finales) terminar()
  }
}

/** Of whoever works here, or of whom the lock screen greets. */
function rutaFoto(): string | undefined {
  const { tieneSesion, usuarioActual } = buscar('EstadoSesion')
  const quien = tieneSesion ? usuarioActual : buscar('EstadoBloqueo').identidad
  const foto = quien && fotoDe(quien.idUsuario)
  return foto ? `${rutaMedia(foto)}?${foto.hash}` : undefined
}

async function mostrarFoto(ruta: string | undefined) {
  const bytes =
    ruta &&
    (await archivosNegocio()
      .leer(ruta.split('?')[0]!)
      .catch(() => undefined))
  if (ruta === rutaFoto()) buscar('EstadoBloqueo').fijarFoto(bytes || undefined)
}
