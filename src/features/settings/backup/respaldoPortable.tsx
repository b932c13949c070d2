/*
 * Writes the data of this device to a password-encrypted .tdra file, and puts such a file back
 * over them, with the dialogs and notices on the way. Saving asks for a password, encrypts and
 * hands the bytes to the platform. Restoring picks a file, decrypts it, explains what its manifest
 * holds and replaces the local data only after explicit consent. The two complete flows pass
 * sePuede first, while guardarRespaldo runs without that check. Giving up at any question ends the
 * flow without an error notice.
 */
import { mediosPorRespaldar } from '#data/backup/mediosRespaldados'
import { abrirRespaldoLocal, aplicarRespaldoLocal, cifrarRespaldoLocal } from '#data/backup/respaldoLocal'
import { ErrorRespaldoCifrado } from '#data/backup/sobreCifrado'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { obtenerPrimerosPasos } from '#features/onboarding/PrimerosPasos'
import { cumple } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { avisoAdvertencia, avisoError, avisoExito, avisoValidacion } from '#ui/dialogs/avisos'
import { abrirDialogo, ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaIso } from '#ui/text/formato'
import { DialogoContrasenaRespaldo } from './DialogoContrasenaRespaldo'
import { enviarMetricasCatalogo } from './enviarMetricasCatalogo'
import { explicarRestauracion } from './explicarRestauracion'

const titulo = 'Respaldo'

/**
 * crear tells choosing the password of a new file (true) from typing that of an existing one
 * (false). Both callers take an empty or missing answer as giving up.
 */
const pedirContrasenaRespaldo = (crear: boolean) =>
  abrirDialogo<string>(cerrar => <DialogoContrasenaRespaldo crear={crear} cerrar={cerrar} />)

/**
 * Only the destructive button answers true. Cancelar closes without a value, which the caller
 * reads as a refusal.
 */
const aceptaSobrescribir = (explicacion: string) =>
  abrirDialogo<boolean>(cerrar => (
    <MarcoDialogo
      titulo="Sobrescribir datos locales"
      icono="settings_backup_restore"
      ancho={560}
      sinSalida
      cerrar={() => cerrar()}
      // Enter takes nothing away.
      principal={{ etiqueta: 'Cancelar', alPresionar: () => cerrar() }}
      otras={[{ etiqueta: 'Sobrescribir y restaurar', destructiva: true, alPresionar: () => cerrar(true) }]}
    >
      <div style={{ whiteSpace: 'pre-line' }}>{explicacion}</div>
    </MarcoDialogo>
  ))

/** All data of the shop are for its owner to take along, or to replace. */
async function sePuede(): Promise<boolean> {
  // Permission comes first, so whoever lacks it hears that and nothing about the database. With
  // both conditions met the expression ends as false, so falta is either a message or false.
  const falta = !cumple({ claves: '' })
    ? 'Solo el administrador puede hacerlo'
    : !baseLocalAbierta() && 'Los datos de este equipo aún no se han abierto'
  if (falta) await avisoValidacion(falta, { titulo })
  return !falta
}

/** Everything of this device in a file that only its password opens. */
export async function crearRespaldoPortable(): Promise<void> {
  // The chain stops at the first refusal, so the step is marked and the tour notified only once a
  // file was really saved.
  if (!(await sePuede()) || !(await guardarRespaldo())) return
  obtenerPrimerosPasos().marcar('respaldo')
  buscarOpcional('ControladorRecorridos')?.notificar('respaldo_completado')
  void enviarMetricasCatalogo()
}

/** Whether the user has the file now. Who may have it has been settled. */
export async function guardarRespaldo(): Promise<boolean> {
  const contrasena = await pedirContrasenaRespaldo(true)
  if (!contrasena) return false
  try {
    const archivo = await ejecutarConProgreso('Preparando el respaldo…', progreso =>
      cifrarRespaldoLocal(contrasena, progreso.avanzar),
    )
    const nombre = `tiendorapv-${fechaIso(new Date())}.tdra`
    // A false here counts as no file, and ends without a success or an error notice.
    if (!(await plataforma().sistema.guardarArchivo(nombre, archivo, 'application/octet-stream')))
      return false
    // Photos that found no room don't undo the backup: their number is added to the success
    // notice, and with 0 nothing is added.
    const { sinLugar } = await mediosPorRespaldar()
    const faltan = sinLugar ? ` No cupieron ${contar(sinLugar, ['foto', 'fotos'])}.` : ''
    await avisoExito(`Archivo cifrado guardado. Conserva la contraseña.${faltan}`, { titulo })
    return true
  } catch (error) {
    await avisoError('No se pudo crear el respaldo', { titulo, error })
    return false
  }
}

/**
 * Without a registered ServicioRedLocal the mode counts as nubeDirecto, so the answer is false.
 */
const estaEnRed = () => (buscarOpcional('ServicioRedLocal')?.config.modo ?? 'nubeDirecto') !== 'nubeDirecto'

/** Asks until it is the right one: who mistypes it needn't look for the file again. */
async function abrirConContrasena(bytes: Uint8Array<ArrayBuffer>) {
  for (;;) {
    const contrasena = await pedirContrasenaRespaldo(false)
    if (!contrasena) return undefined
    try {
      return await ejecutarConProgreso('Abriendo el respaldo…', progreso =>
        abrirRespaldoLocal(bytes, contrasena, progreso.avanzar),
      )
    } catch (error) {
      // Only a wrong password goes round again. Any other failure leaves the loop and ends in the
      // catch of restaurarRespaldoPortable.
      if (!(error instanceof ErrorRespaldoCifrado) || error.falla !== 'contrasena') throw error
      await avisoError(error.message, { titulo })
    }
  }
}

export async function restaurarRespaldoPortable(): Promise<void> {
  if (!(await sePuede())) return
  const [archivo] = await plataforma().sistema.elegirArchivos({ tipos: ['.tdra'] })
  if (!archivo) return
  if (!archivo.bytes.length) return avisoValidacion('No se pudo leer el archivo', { titulo })
  try {
    const respaldo = await abrirConContrasena(archivo.bytes as Uint8Array<ArrayBuffer>)
    if (!respaldo || !(await aceptaSobrescribir(explicarRestauracion(respaldo.manifiesto)))) return
    // Read before the data are replaced, because applying the backup can take this device off the
    // local network. The comparison afterwards needs the earlier state.
    const enRed = estaEnRed()
    const fallidas = await ejecutarConProgreso('Restaurando los datos…', progreso =>
      aplicarRespaldoLocal(respaldo, progreso.avanzar),
    )
    if (enRed && !estaEnRed())
      await avisoAdvertencia(
        'El respaldo es de otra tienda: este equipo dejó la red local, para que no se mezclen.',
        { titulo },
      )
    // What is named in fallidas came back incomplete while the rest was applied, hence a warning
    // and not an error.
    if (fallidas.length)
      await avisoAdvertencia(`Datos restaurados, menos una parte de: ${fallidas.join(', ')}.`, { titulo })
    else await avisoExito('Datos restaurados. Reinicia la app si no ves los cambios.', { titulo })
  } catch (error) {
    const motivo = error instanceof ErrorRespaldoCifrado ? error.message : 'No se pudo importar el respaldo'
    await avisoError(motivo, { titulo, error })
  }
}
