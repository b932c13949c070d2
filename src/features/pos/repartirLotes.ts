import { asignarConsumoFifo, type LoteStock, sinConsumos } from '#business/article/lotes'
import type { ComponenteKit } from '#business/document/LineaDocumento'
import { redondear6 } from '#data/database/valores'
import { abrirLinea, type LineaAbierta, mismaPartida } from './lineas'

type Lineas = readonly LineaAbierta[]
export type LotesPorArticulo = ReadonlyMap<number, readonly LoteStock[]>

/** What goes out of one batch; what no batch has is sold without one. */
interface Porcion {
  readonly cantidad: number
  readonly idLote?: string
  readonly costo?: number
}

const sumar = (partes: readonly { readonly cantidad: number }[]) =>
  partes.reduce((suma, { cantidad }) => suma + cantidad, 0)

/** Gives out what there is, the oldest first: nobody gets what another line has taken. */
class Reparto {
  private readonly quedan = new Map<number, readonly LoteStock[]>()

  constructor(private readonly lotes: LotesPorArticulo) {}

  tiene(idArticulo: number | undefined): idArticulo is number {
    return idArticulo !== undefined && this.lotes.has(idArticulo)
  }

  tomar(idArticulo: number, cantidad: number): Porcion[] {
    const suyos = this.quedan.get(idArticulo) ?? this.lotes.get(idArticulo) ?? []
    const consumos = asignarConsumoFifo(suyos, cantidad)
    this.quedan.set(idArticulo, sinConsumos(suyos, consumos))
    const resto = redondear6(cantidad - sumar(consumos))
    const porciones = consumos.map(({ idLote, cantidad, costoUnitario: costo }) => ({
      idLote,
      cantidad,
      costo,
    }))
    return resto > 0 ? [...porciones, { cantidad: resto }] : porciones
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

/** Shares the batches of all articles out over the whole document, however its lines came about. */
export function repartirLotes(lineas: Lineas, lotes: LotesPorArticulo): Lineas {
  const reparto = new Reparto(lotes)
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
