/** The ways out. */

import { abrirRuta, limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'

/** Nothing that waits for the cloud goes unnoticed. */
async function confirmarPendientes(): Promise<boolean> {
  await buscarOpcional('ColaOutbox')?.refrescarContadores()
  const pendientes = buscarOpcional('ColaOutbox')?.pendientes ?? 0
  // Also where the cloud has ended his session: then they wait the longer.
  if (!pendientes || !buscar('EstadoAcceso').cuentaLigada) return true
  return confirmar(
    `Hay ${pendientes} pendiente(s) sin subir`,
    'Se conservan en este equipo y se subirán cuando alguien vuelva a iniciar sesión con internet. Si vas a desinstalar o cambiar de equipo, primero sincroniza o exporta la cola en Sincronización.',
    { confirmar: 'Cerrar sesión', icono: 'cloud_upload_outlined' },
  )
}

/** Without an account or a PIN the device opens for anybody: leaving it would change nothing. */
export const haySalida = (): boolean =>
  Boolean(buscar('EstadoSesion').token) || buscar('EstadoAcceso').tieneClaveLocal

let saliendo: Promise<void> | undefined

/** Asked for again while it is on its way, it is the same way out: nobody answers one question twice. */
export function cerrarSesionOBloquear(): Promise<void> {
  saliendo ??= cerrarOBloquear().finally(() => {
    saliendo = undefined
  })
  return saliendo
}

/**
 * Who has a PIN leaves the till locked, with the open page kept for him; the session of an account without one ends.
 * Without either there is nothing to lock.
 */
async function cerrarOBloquear(): Promise<void> {
  const { usuarioActual } = buscar('EstadoSesion')
  const { tienePin: conPin } = buscar('ServicioSesion')
  if (!conPin && !usuarioActual.email)
    return mostrarAviso('Bloqueo', 'Este equipo no tiene PIN. Créalo en Perfil para poder bloquearlo.', {
      accion: { etiqueta: 'Ir a Perfil', alPresionar: () => void abrirRuta('/perfil') },
    })
  if (!conPin && !(await confirmarPendientes())) return
  await despedirse()
  if (conPin) buscar('EstadoBloqueo').dejarPagina(usuarioActual.idUsuario, navegador.rutaActual)
  buscarOpcional('ServicioPendientes')?.dejarEnSegundoPlano()
  irALaEntrada()
  if (conPin) buscar('ServicioSesion').bloquear()
  else await buscar('ServicioSesion').cerrarSesion()
}

/** Nobody waits longer at the door. */
const MS_DESPEDIDA = 1500

/** Who follows him on the map is told where he was last, and that he has left: afterwards no account is open for that. */
export const despedirse = () =>
  Promise.race([
    buscarOpcional('RastreadorGps')
      ?.despedirse()
      .catch(() => {}),
    new Promise(seguir => setTimeout(seguir, MS_DESPEDIDA)),
  ])

/** First the pages close, while what is half done on them still has an owner. */
const irALaEntrada = () => void limpiarYAbrirRuta('/auth-usuarios')

/** With the owner the account leaves this device; an employee leaves the till to the others. */
const AL_SALIR = {
  dueno: {
    mensaje: 'La cuenta se cierra en este equipo y deja de sincronizar con la nube.',
    detalles: [
      'Los datos de la cuenta se conservan en este equipo.',
      'Lo que trabajaste sin cuenta se vuelve a abrir.',
      'Si después entra otra cuenta, te avisaremos antes de borrar los datos locales de este negocio.',
    ],
  },
  empleado: {
    mensaje: 'Tu cuenta se cierra en este equipo.',
    detalles: [
      'Tu PIN deja de abrirlo: para volver, entra con tu correo y contraseña.',
      'Los datos de la tienda se quedan, y los demás siguen trabajando aquí.',
    ],
  },
}

/** He leaves the account on this device. Its data stay; work that was done without an account opens again. */
export async function salirDeLaCuenta(): Promise<void> {
  const delDueno = buscar('EstadoSesion').usuarioActual.rol === 'ADMINISTRADOR'
  const { mensaje, detalles } = delDueno ? AL_SALIR.dueno : AL_SALIR.empleado
  const si = await confirmar('Salir de la cuenta', mensaje, {
    confirmar: 'Salir de la cuenta',
    icono: 'logout',
    detalles,
  })
  if (!si || !(await confirmarPendientes())) return
  await despedirse()
  await buscar('EstadoBloqueo').olvidar()
  irALaEntrada()
  await buscar('ServicioSesion').salirDeLaCuenta()
}
