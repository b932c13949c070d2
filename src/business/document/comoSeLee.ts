import { redondear6 } from '#data/database/valores'
import type { LineaDocumento } from './LineaDocumento'

/** What whoever reads the document sees of a line, but for how many there are. */
const loQueSeVe = (linea: LineaDocumento): string =>
  JSON.stringify([
    linea.idArticulo,
    linea.idVariante,
    linea.nombreArticulo,
    linea.sku,
    linea.precioUnitario,
    linea.tasaIva,
    linea.etiquetaPromo,
    linea.notasInternas,
    linea.cascoDe,
  ])

/**
 * The document for its reader. What went out of several batches is kept as several lines; to the customer, "1" and "1" of what
 * he bought two of look as if he had been charged twice.
 */
export function comoSeLee<D extends { readonly items: readonly LineaDocumento[] }>(documento: D): D {
  const deLotes = new Set(documento.items.flatMap(linea => (linea.idLote ? loQueSeVe(linea) : [])))
  if (!deLotes.size) return documento
  const partidas = new Map<string, LineaDocumento>()
  documento.items.forEach((linea, i) => {
    const visto = loQueSeVe(linea)
    const clave = deLotes.has(visto) ? visto : String(i)
    const otra = partidas.get(clave)
    partidas.set(clave, otra ? { ...otra, cantidad: redondear6(otra.cantidad + linea.cantidad) } : linea)
  })
  return { ...documento, items: [...partidas.values()] }
}
