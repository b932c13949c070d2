import { buscar } from '#registry'
import type { PerfilUsuario } from './EstadoSesion'

declare module '#registry' {
  interface Servicios {
    ServicioSesion: ServicioSesion
  }
}

/** Every way into the program. Each opens its database before anybody counts as signed in. */
export class ServicioSesion {
  /** Who comes in when the program starts: the page to show first. */
  async arranqueSesion(): Promise<'/' | '/auth-usuarios'> {
    const acceso = buscar('EstadoAcceso')
    await acceso.cargar()
    if (acceso.configurado) {
      buscar('EstadoSesion').cerrar()
      return '/auth-usuarios'
    }
    await this.entrarComoUsuarioLocal()
    return '/'
  }

  /** Opens the work without an account, for a seller of this device or for its owner. */
  async entrarComoUsuarioLocal(usuario?: PerfilUsuario): Promise<void> {
    await buscar('BaseLocal').abrir()
    buscar('EstadoSesion').activarUsuarioLocal(usuario)
    buscar('RolActual').fijarRol(usuario?.rol ?? 'ADMINISTRADOR')
  }
}
