import type { Adjuntos } from '#data/media/Adjuntos'
import { plataforma } from '#platform/Plataforma'
import { avisarHecho } from '../dialogs/avisos'
import { ejecutarConProgreso } from '../dialogs/dialogos'
import { prepararFoto } from './prepararFoto'

/** From the camera straight onto a record: nothing is asked of somebody who has one hand free. */
export async function tomarFoto(de: Adjuntos): Promise<void> {
  const [foto] = await plataforma().sistema.elegirArchivos({ tipos: ['image/*'], camara: true })
  if (!foto) return
  await ejecutarConProgreso('Guardando…', async () => de.agregar(await prepararFoto(foto)))
  avisarHecho('Foto agregada')
}
