/*
 * Holds the questions that stand between signing in and opening an account's database on this
 * device. The owner's PIN is asked in a loop until it has an outcome, and the two about work done
 * without an account are single confirmations. Leaving another business takes longest: what the
 * cloud lacks is counted, upload or backup is offered, and the old session is taken leave of only
 * after a yes.
 */
import { ADMINISTRADOR } from '#data/access/reglasVendedor'
import type { NegocioAnterior, PreguntasCuenta } from '#data/database/cuenta'
import { probarPin, textoPinRechazado } from '#data/session/probarPin'
import { guardarRespaldo } from '#features/settings/puertas'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { pedirPinEquipo } from '#ui/dialogs/questions/DialogoPin'
import { preguntarSinSubir } from './DialogoSinSubir'
import { despedirse } from './salir'
import { nombrarSoloEnEquipo, queSeBorra } from './soloEnEquipo'

/** Until it is right, locked or given up. */
async function pedirPinDueno(): Promise<boolean> {
  // Cancelling gives false and the right PIN gives true. A wrong one is asked again while `espera`
  // is 0; once it brings a wait, the answer is false after the notice.
  for (;;) {
    const pin = await pedirPinEquipo({
      titulo: 'PIN de este equipo',
      mensaje:
        'El trabajo que hay en este equipo está protegido. Para llevarlo a esta cuenta o borrarlo, escribe el PIN del dueño.',
      existente: true,
      cancelar: 'Cancelar',
    })
    if (!pin) return false
    // The PIN is tried as ADMINISTRADOR's, whoever is signed in at that moment.
    const prueba = await probarPin(ADMINISTRADOR, pin)
    if (prueba.bien) return true
    await avisoError(textoPinRechazado(prueba.espera, 'El PIN no coincide.'))
    if (prueba.espera > 0) return false
  }
}

/** Another business comes in, and this one's data go. */
async function dejarNegocio(anterior: NegocioAnterior): Promise<boolean> {
  // Read once, before the loop, and shown both in the question and in the last confirmation.
  const avisos = await anterior.abierto(queSeBorra)
  let intentado = false
  let respaldado = false
  // What goes can't be sent again: the cloud itself says whether it has the last documents.
  if ((await anterior.contar()).porConfirmar) await buscar('ServicioSesion').subirLoPendiente()
  for (;;) {
    // Counted anew on each turn, because an upload may have changed it. With 3 changes left,
    // "subir" sends them and, if the next count is 0, the loop ends; a backup alone leads back to
    // this count with `respaldado` set.
    const faltan = await anterior.contar()
    const soloAqui = await anterior.abierto(nombrarSoloEnEquipo)
    if (!faltan.cambios && !faltan.medios && !soloAqui) break
    const respuesta = await preguntarSinSubir({ faltan, soloAqui, avisos, intentado, respaldado })
    // Closing the question gives false. "borrar" gives true at once, without the confirmation
    // below.
    if (!respuesta || respuesta === 'borrar') return respuesta === 'borrar'
    if (respuesta === 'subir') {
      await buscar('ServicioSesion').subirLoPendiente()
      intentado = true
    } else respaldado = await anterior.abierto(guardarRespaldo)
  }
  // Whoever chose to upload has already answered the question about leaving, so he isn't asked
  // twice.
  if (intentado) return true
  return confirmar(
    'Otra cuenta en este equipo',
    'Los datos locales del negocio anterior en este equipo se borrarán. En la nube queda todo.',
    {
      tituloDetalle: 'Vas a entrar con un negocio distinto',
      detalles: [
        'Todo lo que se hizo aquí ya está en la nube',
        'Lo que trabajaste sin cuenta se conserva',
        ...avisos,
        'Esta acción no se puede deshacer en el equipo',
      ],
      confirmar: 'Continuar y borrar',
      destructiva: true,
      icono: 'swap_horiz',
    },
  )
}

/** What the user is asked before an account opens its database on this device. */
export const preguntasCuenta: PreguntasCuenta = {
  pinDelEquipo: pedirPinDueno,
  pasarTrabajo: () =>
    confirmar(
      'Pasar tu trabajo a la cuenta',
      'Lo que capturaste sin cuenta pasa a este negocio y se sube a la nube.',
      {
        tituloDetalle: 'Tu trabajo local se une a esta cuenta nueva',
        detalles: [
          'Artículos, clientes y ventas locales viajan con la cuenta',
          'Se inicia la subida a la nube al confirmar',
          'Puedes cancelar y seguir sin cuenta',
        ],
        confirmar: 'Continuar y subir',
        icono: 'cloud_upload',
      },
    ),
  guardarTrabajoAparte: () =>
    confirmar(
      'Guardar tu trabajo sin cuenta',
      'No se mezcla con esta cuenta. Puedes volver a él con «Seguir sin cuenta» o al salir de la cuenta.',
      {
        tituloDetalle: 'Tu trabajo local queda guardado aparte',
        detalles: [
          'Se conserva en este equipo, aparte',
          'Esta cuenta empieza con sus propios datos',
          'Nada se pierde al continuar',
        ],
        confirmar: 'Continuar',
        icono: 'folder',
      },
    ),
  async otroNegocio(anterior) {
    const si = await dejarNegocio(anterior)
    // Comes after the yes, so a refusal leaves the session as it was, and before the return, so
    // the caller goes on once the farewell is done.
    if (si) await despedirse()
    return si
  },
}
