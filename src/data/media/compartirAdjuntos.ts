import { alCambiarTabla } from '#data/sync/Cambios'
import { buscarOpcional } from '#registry'
import type { AdjuntosComunes } from './AdjuntoComun'
import { adjuntosDeTipo, anotarLeyenda, borrarAdjunto, esImagen, tieneAdjunto } from './Adjuntos'

/** The other devices learn of each at once, and see it as soon as the cloud has it. */
export async function compartirAdjuntos(de: string, comunes: () => AdjuntosComunes): Promise<void> {
  const propios = await adjuntosDeTipo(de)
  if (!propios.length) return
  const lista = comunes()
  await lista.carga
  const quitados = await lista.retirados(propios.map(({ idUuid }) => idUuid))
  for (const adjunto of propios) {
    const { idUuid, idRegistro: registro, leyenda, leyendaDicha, clase, tokenNube, nombre } = adjunto
    const antes = lista.porUuid(idUuid)
    if (antes && antes.leyenda !== leyendaDicha && leyenda === leyendaDicha) {
      await anotarLeyenda(adjunto, {
        leyenda: antes.leyenda,
        leyendaDicha: antes.leyenda,
        clase: antes.clase,
      })
      continue
    }
    if (!antes && quitados.has(idUuid)) {
      await borrarAdjunto(adjunto)
      continue
    }
    // While one that was drawn on is on its way, the old picture still shows.
    const imagen = tokenNube || antes?.imagen || ''
    if (antes?.leyenda === leyenda && antes.imagen === imagen && antes.clase === clase) continue
    const papel = esImagen(adjunto) ? '' : nombre
    await lista.guardar({ ...lista.nuevo({ idUuid }), registro, leyenda, clase, imagen, papel }, antes)
    if (leyenda !== leyendaDicha) await anotarLeyenda(adjunto, { leyenda, leyendaDicha: leyenda })
  }
}

interface Cuidado {
  /** Whose they are, for the console. */
  fuente: string
  compartir: () => Promise<void>
  comunes: readonly (() => AdjuntosComunes)[]
}

/** From now on, whenever a photo or a paper was added, described, uploaded or taken away. */
export function cuidarAdjuntos({ fuente, compartir, comunes }: Cuidado): void {
  let enCurso = Promise.resolve()
  const enTurno = (hacer: () => Promise<void>) => {
    enCurso = enCurso.then(hacer).catch(traza =>
      buscarOpcional('ConsolaSistema')?.logError({
        fuente,
        mensaje: 'No se pudieron compartir las fotos',
        traza,
      }),
    )
  }
  /** After its turn: what was taken away at once may only now be told of. */
  const retirar = async (ids: readonly string[]) => {
    for (const lista of comunes) {
      await lista().carga
      const suyos = ids.flatMap(id => lista().porUuid(id) ?? [])
      if (suyos.length) await lista().borrar(suyos)
    }
  }
  alCambiarTabla('registros_locales', ({ guardadas, borradas }) => {
    const esAdjunto = ({ tipo }: { tipo?: unknown }) => tipo === 'adjunto'
    const quitados = borradas.filter(esAdjunto).map(({ id }) => String(id))
    if (quitados.length) enTurno(() => retirar(quitados))
    if (guardadas.some(esAdjunto)) enTurno(compartir)
  })
  // Somebody else has described one, or taken it away.
  alCambiarTabla('sync_hecho', ({ guardadas }) => {
    if (guardadas.some(({ id }) => tieneAdjunto(String(id)))) enTurno(compartir)
  })
  enTurno(compartir)
}
