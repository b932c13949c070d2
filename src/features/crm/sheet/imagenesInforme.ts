import { nuevoUuid } from '#data/database/ids'
import { type EntradaMedia, rutaMedia } from '#data/media/MediaLocalStore'
import { medioPorSubir } from '#data/media/medioPorSubir'
import type { MedioPorSubir } from '#data/media/SincronizadorMedia'
import { buscar } from '#registry'
import { type Hoja, obtenerListaHojas } from '../ListaHojas'

const EN_TEXTO = /(?<=<img\b[^>]*\ssrc=")[^"]+/gi
/** A UUID and what tells the pictures of one sheet apart. */
const LARGO_UUID = 36

/** Keeps a picture of a report on this device until the cloud has it; answers what the text names it by. */
export const guardarImagenDe =
  (hoja: string) =>
  async (bytes: Uint8Array): Promise<string> => {
    const medios = buscar('MediaLocalStore')
    const idRecurso = `${hoja}_${nuevoUuid()}`
    await medios.guardarMedioLocal('informes', idRecurso, 'jpg', bytes)
    return rutaMedia(medios.entrada('informes', idRecurso)!)
  }

/** Where the cloud has them since this program was started. */
const subidas = new Map<string, string>()

/** A report as all devices read it: its pictures under the addresses that the cloud has given them meanwhile. */
export const conDirecciones = (informe: string): string =>
  informe.replace(EN_TEXTO, nombre => {
    const id = /^media\/informes\/(.+)\.jpg$/.exec(nombre)?.[1]
    return (
      (id && (subidas.get(nombre) ?? buscar('MediaLocalStore').entrada('informes', id)?.urlNube)) || nombre
    )
  })

const laNombra = ({ informe }: Hoja, entrada: EntradaMedia) =>
  [rutaMedia(entrada), entrada.urlNube].some(nombre => nombre && informe.includes(`src="${nombre}"`))

/** Those of reports that were saved with them. */
export async function imagenesDeInformesPorSubir(): Promise<MedioPorSubir[]> {
  const pendientes = buscar('MediaLocalStore').pendientes('informes')
  if (!pendientes.length) return []
  const hojas = obtenerListaHojas()
  await hojas.carga
  const deHoja = (entrada: EntradaMedia) => hojas.porUuid(entrada.idRecurso.slice(0, LARGO_UUID))
  await hojas.completar(pendientes.flatMap(entrada => deHoja(entrada) ?? []))
  return pendientes.flatMap(entrada => {
    const hoja = deHoja(entrada)
    if (!hoja || !laNombra(hoja, entrada)) return []
    return medioPorSubir(entrada, {
      titulo: 'Foto de un informe',
      descripcion: hoja.titulo,
      async alSubir(url) {
        const ruta = rutaMedia(entrada)
        const actual = deHoja(entrada)
        subidas.set(ruta, url)
        // Sending takes its time: somebody may have written on meanwhile.
        const informe = actual?.informe.replace(EN_TEXTO, nombre =>
          nombre === ruta || nombre === entrada.urlNube ? url : nombre,
        )
        if (actual && informe !== undefined) await hojas.anotar(actual, { informe })
      },
    })
  })
}
