import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { abrirCuenta } from '#ui/pages/caminoACuenta'

/** The work of this device goes on, but nothing of it reaches the cloud. A seller of this till has no account to change that. */
export const avisarCuentaCerrada = () =>
  buscar('EstadoSesion').usuarioActual.idUsuario < 0
    ? mostrarAviso('La cuenta se cerró', 'Sigue vendiendo: subirá a la nube cuando el dueño vuelva a entrar.')
    : mostrarAviso('Tu cuenta se cerró', 'Sigue vendiendo. Para subirlo a la nube, entra con tu correo.', {
        accion: { etiqueta: 'Entrar', alPresionar: () => void abrirCuenta() },
        segundos: 10,
      })
