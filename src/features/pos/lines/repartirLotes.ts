import type { ComponenteKit } from '#business/document/LineaDocumento'
import { redondear6 } from '#data/database/valores'
import { abrirLinea, type LineaAbierta, mismaPartida } from './lineas'

type Lineas = readonly LineaAbierta[]
/** What is left of an article that has batches, in the order in which it is sold. */
export type LotesDe = (idArticulo: number) => readonly Porcion[]
type Vendidas = ReadonlyMap<number, readonly Porcion[]>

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
  private readonly quedan = new Map<number, readonly Porcion[]>()

  constructor(
    private readonly lotes: LotesDe,
    private readonly vendidas: Vendidas,
  ) {}

  tiene(idArticulo: number | undefined): idArticulo is number {
    if (idArticulo === undefined) return false
    return (
      this.lotes(idArticulo).length > 0 ||
      Boolean(this.vendidas.get(idArticulo)?.some(({ idLote }) => idLote))
    )
  }

  /** What was sold out of a batch before stays so. */
  private hay(idArticulo: number): readonly Porcion[] {
    return [...(this.vendidas.get(idArticulo) ?? []), ...this.lotes(idArticulo)]
  }

  tomar(idArticulo: number, cantidad: number): Porcion[] {
    const tomadas = new Map<string | undefined, Porcion>()
    let falta = cantidad
    const tomar = (porcion: Porcion): Porcion => {
      const tomada = Math.min(falta, porcion.cantidad)
      const antes = tomadas.get(porcion.idLote)?.cantidad ?? 0
      if (tomada > 0) tomadas.set(porcion.idLote, { ...porcion, cantidad: redondear6(antes + tomada) })
      falta = redondear6(falta - tomada)
      return { ...porcion, cantidad: redondear6(porcion.cantidad - tomada) }
    }
    this.quedan.set(idArticulo, (this.quedan.get(idArticulo) ?? this.hay(idArticulo)).map(tomar))
    tomar({ cantidad: falta })
    return [...tomadas.values()]
  }
}

/** The parts of a kit go out of batches, too. */
function repartirPartes(partes: readonly ComponenteKit[], reparto: Reparto): readonly ComponenteKit[] {
  if (!partes.some(({ idArticulo, idLote }) => reparto.tiene(idArticulo) || idLote)) return partes
  const vistos = new Set<number>()
  return partes.flatMap(parte => {
    const { idArticulo } = parte
    const sinLote = { ...parte, idLote: undefined, costo: undefined }
    if (!reparto.tiene(idArticulo)) return sinLote
    // It was shared out before: all of it is looked at once.
    if (vistos.has(idArticulo)) return []
    vistos.add(idArticulo)
    const total = sumar(partes.filter(otra => otra.idArticulo === idArticulo))
    return reparto.tomar(idArticulo, total).map(porcion => ({ ...sinLote, ...porcion }))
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
    const { idArticulo, componentesKit } = linea
    if (componentesKit) return { ...linea, componentesKit: repartirPartes(componentesKit, reparto) }
    if (!reparto.tiene(idArticulo))
      return linea.idLote ? { ...linea, idLote: undefined, costoLote: undefined } : linea
    const partida = lineas.filter(otra => !hechas.has(otra) && mismaPartida(linea, otra))
    for (const otra of partida) hechas.add(otra)
    return reparto.tomar(idArticulo, sumar(partida)).map(
      ({ cantidad, idLote, costo }, i): LineaAbierta => ({
        ...(partida[i] ?? abrirLinea(linea)),
        cantidad,
        idLote,
        costoLote: costo,
      }),
    )
  })
}
