import { copiasValidas, type EtiquetaParaImprimir } from './EtiquetaParaImprimir'

/** Of one document. */
export const MAXIMO_PAGINAS = 2000

/** In their order; the copies of one article may go on in the next part. */
export function partirEnDocumentos(
  etiquetas: readonly EtiquetaParaImprimir[],
  maximo = MAXIMO_PAGINAS,
): EtiquetaParaImprimir[][] {
  const partes: EtiquetaParaImprimir[][] = [[]]
  let libres = maximo
  for (const etiqueta of etiquetas)
    for (let faltan = copiasValidas(etiqueta.copias); faltan > 0; ) {
      if (libres === 0) {
        partes.push([])
        libres = maximo
      }
      const copias = Math.min(faltan, libres)
      partes.at(-1)!.push({ ...etiqueta, copias })
      faltan -= copias
      libres -= copias
    }
  return partes
}
