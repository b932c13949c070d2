import type { ComponenteKit } from '#business/document/LineaDocumento'
import { redondear6 } from '#data/database/valores'
import { abrirLinea, type LineaAbierta, mismaPartida } from './lineas'

type Lineas = readonly LineaAbierta[]
type Pieza = Pick<LineaAbierta, 'idArticulo' | 'idVariante'>
/** What is left of an article, or a size of it, that has batches, in the order in which it is sold. */
export type LotesDe = (pieza: Pieza) => readonly Porcion[]
type Vendidas = ReadonlyMap<string, readonly Porcion[]>

/** Each size has batches of its own. */
export const queEs = ({ idArticulo, idVariante = '' }: Pieza): string => `${idArticulo} ${idVariante}`

/** What goes out of one batch; what no batch has is sold without one. */
export interface Porcion {
  readonly cantidad: number
  readonly idLote?: string
  readonly costo?: number
}

const sumar = (partes: readonly { readonly cantidad: number }[]) =>
  partes.reduce((suma, { cantidad }) => suma + cantidad, 0)

/** Gives out what there is, the oldest first: nobody gets what another line has taken. */
class Reparto {
  private readonly quedan = new Map<string, readonly Porcion[]>()

  constructor(
    private readonly lotes: LotesDe,
    private readonly vendidas: Vendidas,
  ) {}

  tiene(pieza: Pieza): boolean {
    if (pieza.idArticulo === undefined) return false
    return (
      this.lotes(pieza).length > 0 || Boolean(this.vendidas.get(queEs(pieza))?.some(({ idLote }) => idLote))
    )
  }

  /** What was sold out of a batch before stays so. */
  private hay(pieza: Pieza): readonly Porcion[] {
    return [...(this.vendidas.get(queEs(pieza)) ?? []), ...this.lotes(pieza)]
  }

  tomar(pieza: Pieza, cantidad: number): Porcion[] {
    const tomadas = new Map<string | undefined, Porcion>()
    let falta = cantidad
    const tomar = (porcion: Porcion): Porcion => {
      const tomada = Math.min(falta, porcion.cantidad)
      const antes = tomadas.get(porcion.idLote)?.cantidad ?? 0
      if (tomada > 0) tomadas.set(porcion.idLote, { ...porcion, cantidad: redondear6(antes + tomada) })
      falta = redondear6(falta - tomada)
      return { ...porcion, cantidad: redondear6(porcion.cantidad - tomada) }
    }
    this.quedan.set(queEs(pieza), (this.quedan.get(queEs(pieza)) ?? this.hay(pieza)).map(tomar))
    tomar({ cantidad: falta })
    return [...tomadas.values()]
  }
}

/** The parts of a kit go out of batches, too. */
function repartirPartes(partes: readonly ComponenteKit[], reparto: Reparto): readonly ComponenteKit[] {
  if (!partes.some(parte => reparto.tiene(parte) || parte.idLote)) return partes
  const vistas = new Set<string>()
  return partes.flatMap(parte => {
    const sinLote = { ...parte, idLote: undefined, costo: undefined }
    if (!reparto.tiene(parte)) return sinLote
    // It was shared out before: all of it is looked at once.
    if (vistas.has(queEs(parte))) return []
    vistas.add(queEs(parte))
    const total = sumar(partes.filter(otra => queEs(otra) === queEs(parte)))
    return reparto.tomar(parte, total).map(porcion => ({ ...sinLote, ...porcion }))
  })
}

/**
 * Shares the batches of all articles out over the whole document, however its lines came about. `vendidas` has left the shelf
 * with it already.
 */
export function repartirLotes(lineas: Lineas, lotes: LotesDe, vendidas: Vendidas = new Map()): Lineas {
  const reparto = new Reparto(lotes, vendidas)
  const hechas = new Set<LineaAbierta>()
  return lineas.flatMap(linea => {
    if (hechas.has(linea)) return []
    const { componentesKit } = linea
    if (componentesKit) return { ...linea, componentesKit: repartirPartes(componentesKit, reparto) }
    if (!reparto.tiene(linea))
      return linea.idLote ? { ...linea, idLote: undefined, costoLote: undefined } : linea
    const partida = lineas.filter(otra => !hechas.has(otra) && mismaPartida(linea, otra))
    for (const otra of partida) hechas.add(otra)
    return reparto.tomar(linea, sumar(partida)).map(
      ({ cantidad, idLote, costo }, i): LineaAbierta => ({
        ...(partida[i] ?? abrirLinea(linea)),
        cantidad,
        idLote,
        costoLote: costo,
      }),
    )
  })
}
