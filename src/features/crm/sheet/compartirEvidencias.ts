import { adjuntosDeTipo } from '#data/media/Adjuntos'
import { alCambiarTabla } from '#data/sync/Cambios'
import { buscarOpcional } from '#registry'
import { obtenerEvidencias } from '../ListaEvidencias'
import { obtenerListaHojas } from '../ListaHojas'
import { COLUMNAS_FIRMA, DE_FIRMA, DE_FOTOS, type Firmante } from './evidenciasHoja'

/** The other stations learn of each photo at once, and see it as soon as the cloud has it. */
export async function compartirEvidencias(): Promise<void> {
  const [evidencias, hojas] = [obtenerEvidencias(), obtenerListaHojas()]
  await Promise.all([evidencias.carga, hojas.carga])
  for (const { idUuid, idRegistro, leyenda, tokenNube } of await adjuntosDeTipo(DE_FOTOS)) {
    const antes = evidencias.porUuid(idUuid)
    // While one that was drawn on is on its way, the old picture still shows.
    const imagen = tokenNube || antes?.imagen || ''
    if (antes?.leyenda === leyenda && antes.imagen === imagen) continue
    await evidencias.guardar({ ...evidencias.nuevo({ idUuid }), hoja: idRegistro, leyenda, imagen }, antes)
  }
  for (const [quien, { imagen, ultima }] of Object.entries(COLUMNAS_FIRMA))
    for (const { idUuid, idRegistro, tokenNube } of await adjuntosDeTipo(DE_FIRMA[quien as Firmante])) {
      const hoja = hojas.porUuid(idRegistro)
      // Somebody may have signed again on another device since.
      if (hoja && tokenNube && idUuid > hoja[ultima])
        await hojas.anotar(hoja, { [imagen]: tokenNube, [ultima]: idUuid })
    }
}

/** From now on, whenever a photo or a signature was added, described, uploaded or taken away. */
export function cuidarEvidencias(): void {
  let enCurso = Promise.resolve()
  const compartir = () => {
    enCurso = enCurso.then(compartirEvidencias).catch(traza =>
      buscarOpcional('ConsolaSistema')?.logError({
        fuente: 'Hojas de trabajo',
        mensaje: 'No se pudieron compartir las fotos',
        traza,
      }),
    )
  }
  alCambiarTabla('registros_locales', ({ guardadas, borradas }) => {
    const esAdjunto = ({ tipo }: { tipo?: unknown }) => tipo === 'adjunto'
    const quitadas = borradas
      .filter(esAdjunto)
      .flatMap(({ id }) => obtenerEvidencias().porUuid(String(id)) ?? [])
    if (quitadas.length) void obtenerEvidencias().borrar(quitadas)
    if (guardadas.some(esAdjunto)) compartir()
  })
  compartir()
}
