import { abrirRuta } from '#nav/routes/navegador'
import { mostrarAviso } from '#ui/dialogs/avisos'

/** The work of this device goes on, but nothing of it reaches the cloud. */
export const avisarCuentaCerrada = () =>
  mostrarAviso('Tu cuenta se cerró', 'Sigue vendiendo. Para subirlo a la nube, entra con tu correo.', {
    accion: { etiqueta: 'Entrar', alPresionar: () => void abrirRuta('/auth-usuarios') },
    segundos: 10,
  })
