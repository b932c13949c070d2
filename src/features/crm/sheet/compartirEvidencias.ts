/*
 * Makes photos and signatures taken on this device known to the others. Photos go first; then each
 * signature that has a cloud token is written to its sheet through the columns in COLUMNAS_FIRMA.
 */
import { adjuntosDeTipo } from '#data/media/Adjuntos'
import { compartirAdjuntos, cuidarAdjuntos } from '#data/media/compartirAdjuntos'
import { obtenerEvidencias } from '../ListaEvidencias'
import { obtenerListaHojas } from '../ListaHojas'
import { COLUMNAS_FIRMA, DE_FIRMA, DE_FOTOS, type Firmante } from './evidenciasHoja'

export async function compartirEvidencias(): Promise<void> {
  await compartirAdjuntos(DE_FOTOS, obtenerEvidencias)
  const hojas = obtenerListaHojas()
  await hojas.carga
  for (const [quien, { imagen, ultima }] of Object.entries(COLUMNAS_FIRMA))
    for (const { idUuid, idRegistro, tokenNube } of await adjuntosDeTipo(DE_FIRMA[quien as Firmante])) {
      const hoja = hojas.porUuid(idRegistro)
      // Ids are compared as text, a greater one being the later signature. An older one is
      // skipped, and an unchanged one causes no write, so repeated runs are harmless.
      if (!hoja || !tokenNube) continue
      // Somebody may have signed again on another device since; the same may have gone to another cloud.
      if (idUuid > hoja[ultima] || (idUuid === hoja[ultima] && tokenNube !== hoja[imagen]))
        await hojas.anotar(hoja, { [imagen]: tokenNube, [ultima]: idUuid })
    }
}

export const cuidarEvidencias = (): void =>
  cuidarAdjuntos({
    fuente: 'Hojas de trabajo',
    compartir: compartirEvidencias,
    comunes: [obtenerEvidencias],
  })
