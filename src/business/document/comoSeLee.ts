import { redondear6 } from '#data/database/valores'
import type { ComponenteKit, LineaDocumento } from './LineaDocumento'

interface DeLote {
  readonly cantidad: number
  readonly idLote?: string
}

/** One for all that went out of several batches and looks the same; what else was rung up twice stays two. */
function unirLotes<L extends DeLote>(lineas: readonly L[], loQueSeVe: (linea: L) => unknown[]): readonly L[] {
  if (!lineas.some(({ idLote }) => idLote)) return lineas
  const vistas = lineas.map(linea => JSON.stringify(loQueSeVe(linea)))
  const deLotes = new Set(vistas.filter((_, i) => lineas[i]!.idLote))
  const partidas = new Map<string, L>()
  lineas.forEach((linea, i) => {
    const clave = deLotes.has(vistas[i]!) ? vistas[i]! : String(i)
    const otra = partidas.get(clave)
    partidas.set(clave, otra ? { ...otra, cantidad: redondear6(otra.cantidad + linea.cantidad) } : linea)
  })
  return [...partidas.values()]
}

/** What whoever reads the document sees of a line, but for how many there are. */
const deLinea = (linea: LineaDocumento) => [
  linea.idArticulo,
  linea.idVariante,
  linea.nombreArticulo,
  linea.sku,
  linea.precioUnitario,
  linea.tasaIva,
  linea.etiquetaPromo,
  linea.notasInternas,
  linea.cascoDe,
]
const deParte = ({ idArticulo, idVariante, nombre }: ComponenteKit) => [idArticulo, idVariante, nombre]

/**
 * Lines for their reader. What went out of several batches is kept as several; to the customer, "1" and "1" of what he bought two
 * of look as if he had been charged twice. The parts of a kit are told the same way.
 */
export const lineasComoSeLeen = (lineas: readonly LineaDocumento[]): readonly LineaDocumento[] =>
  unirLotes(lineas, deLinea).map(linea => {
    const { componentesKit } = linea
    return componentesKit ? { ...linea, componentesKit: unirLotes(componentesKit, deParte) } : linea
  })

/** The document for its reader, see `lineasComoSeLeen`. */
export const comoSeLee = <D extends { readonly items: readonly LineaDocumento[] }>(documento: D): D => ({
  ...documento,
  items: lineasComoSeLeen(documento.items),
})
