import { reaction } from 'mobx'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { rutaPermitidaPorGuardas } from '#nav/routes/lugares'
import { limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { avisarCuentaCerrada } from './avisarCuentaCerrada'
import { permisosDeEmpleados } from './rights/PermisosEmpleado'

declare module '#registry' {
  interface Servicios {
    VigiaSesion: VigiaSesion
  }
}

const ENTRADAS = ['/auth-usuarios', '/arranque']
const enEntrada = () => ENTRADAS.includes(navegador.pagina?.nombre ?? '')

/** What follows from who is signed in, wherever that changes: by the user, by the owner elsewhere, or by the cloud. */
export class VigiaSesion {
  private readonly finales = [
    // Whoever was signed out sees nothing any more, whatever page was open.
    reaction(
      () => buscar('EstadoSesion').resuelta && !buscar('EstadoSesion').tieneSesion,
      fuera => {
        if (!fuera || enEntrada()) return
        void limpiarYAbrirRuta('/auth-usuarios')
        mostrarAviso('Sesión', 'La sesión de este equipo terminó. Vuelve a entrar.')
      },
    ),
    reaction(
      () => buscar('EstadoSesion').token,
      token => !token && buscar('EstadoSesion').sinCuenta && avisarCuentaCerrada(),
    ),
    reaction(
      () => permisosDeEmpleados().propios,
      claves => claves && void buscar('ServicioSesion').fijarPermisos(claves),
      { fireImmediately: true },
    ),
    // A right that was taken away closes its page.
    reaction(
      () => buscar('RolActual').perfil,
      () => {
        const abierta = navegador.pagina?.nombre
        if (!abierta || enEntrada() || rutaPermitidaPorGuardas(abierta)) return
        void limpiarYAbrirRuta('/')
        mostrarAviso('Permiso requerido', 'El dueño cambió tus permisos: esa pantalla se cerró.')
      },
    ),
    // New terms are asked about once the user is at work, not on the way in.
    reaction(
      () => Boolean(buscar('EstadoSesion').token && navegador.pagina) && !enEntrada(),
      trabajando => {
        if (trabajando)
          buscar('ServicioLegal')
            .revisarLegales()
            .catch(() => {})
        else buscar('ServicioLegal').reiniciarLegales()
      },
    ),
    reaction(
      () => fotoPropia(),
      ruta => void mostrarFoto(ruta),
      { fireImmediately: true },
    ),
  ]

  alCerrar() {
    for (const terminar of this.finales) terminar()
  }
}

/** Each user of this device has a picture of his own. */
export const nombreFotoPropia = () => `usuario${buscar('EstadoSesion').usuarioActual.idUsuario}`

function fotoPropia(): string | undefined {
  const { tieneSesion } = buscar('EstadoSesion')
  const foto = tieneSesion && buscar('MediaLocalStore').entrada('perfil', nombreFotoPropia())
  return foto ? `${rutaMedia(foto)}?${foto.hash}` : undefined
}

async function mostrarFoto(ruta: string | undefined) {
  const bytes =
    ruta &&
    (await plataforma()
      .archivos.leer(ruta.split('?')[0]!)
      .catch(() => undefined))
  if (buscar('EstadoSesion').tieneSesion)
    buscar('EstadoBloqueo').actualizar({ foto: bytes || new Uint8Array() })
}
