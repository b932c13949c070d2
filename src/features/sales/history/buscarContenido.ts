import { baseLocalAbierta } from '#data/database/BaseLocal'
import { skusDePieza } from '#features/autoparts/skusDePieza'
import { obtenerIndiceVentas } from '../IndiceVentas'

/** The sales with which units went out that have this in their serial number. */
async function ventasDeSerie(serie: string): Promise<string[]> {
  const filas = await baseLocalAbierta()?.consultar<{ uuid: string }>(
    `SELECT DISTINCT json ->> '$.id_venta' uuid FROM sync_hecho WHERE tabla = 'series' AND borradoEn IS NULL
       AND json_valid(json) AND json ->> '$.id_venta' <> '' AND instr(upper(json ->> '$.serie'), ?) LIMIT 300`,
    [serie.trim().toUpperCase()],
  )
  return filas?.map(({ uuid }) => uuid) ?? []
}

/**
 * Sales by what is in them, however old they are; a part also by the codes that other makers have for it. With `todo` by
 * their notes and serial numbers too: the footers of quotes have half the words of a catalogue in them.
 */
export async function buscarContenido(busqueda: string, todo: boolean): Promise<string[]> {
  const indice = obtenerIndiceVentas()
  const textos = [busqueda, ...(await skusDePieza(busqueda))]
  const halladas = await Promise.all([
    ...textos.map(texto => indice.buscar(texto)),
    ...(todo ? [indice.buscar(busqueda, { enNotas: true }), ventasDeSerie(busqueda)] : []),
  ])
  return [...new Set(halladas.flat())]
}
