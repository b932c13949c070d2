import { redondear6 } from '#data/database/valores'
import { consignacionDe } from '../goods/costoConsignado'
import { obtenerLotes } from '../goods/ListaLotes'
import type { DetalleVenta } from './DocumentoVenta'
import type { LineaDocumento } from './LineaDocumento'
import { importesPagados } from './totales'

/** Of what customers pay, as a fraction; nothing where it is the shop's own. */
function parteDelProductor(idLote: string | undefined): number | undefined {
  const lote = idLote ? obtenerLotes().porUuid(idLote) : undefined
  const suya = lote && consignacionDe(lote)
  return suya && 1 - suya.comision / 100
}

/** What one piece of a batch costs the shop where its customer pays so much for it, without VAT; nothing where it is the shop's own. */
export function costoDelProductor(idLote: string | undefined, neto: number): number | undefined {
  const parte = parteDelProductor(idLote)
  return parte === undefined ? undefined : redondear6(neto * parte)
}

/** `neto` is what was paid for the whole line, without VAT. */
function costear(linea: LineaDocumento, neto: number): LineaDocumento {
  const { componentesKit, cantidad, idLote } = linea
  const costo = costoDelProductor(idLote, neto / cantidad)
  if (costo !== undefined) return { ...linea, costoUnitario: costo, costoLote: costo }
  if (!componentesKit?.some(pieza => parteDelProductor(pieza.idLote) !== undefined)) return linea
  const partes = componentesKit.map(pieza => {
    const suya = parteDelProductor(pieza.idLote)
    return suya === undefined || pieza.parteDelPrecio === undefined
      ? pieza
      : { ...pieza, costo: redondear6((neto * pieza.parteDelPrecio * suya) / pieza.cantidad) }
  })
  const deKit = partes.reduce((suma, pieza) => suma + pieza.cantidad * (pieza.costo ?? 0), 0)
  return { ...linea, componentesKit: partes, costoUnitario: redondear6(deKit / cantidad) }
}

/**
 * What a producer left costs the shop what he gets, and that is a part of what was really paid: on offer, with a discount or at a new
 * price the shop earns its commission all the same.
 */
export function conCostoDeProductor(venta: DetalleVenta): DetalleVenta {
  const { items, ivaPorcentaje } = venta
  if (!items.some(({ idLote, componentesKit }) => idLote || componentesKit?.some(pieza => pieza.idLote)))
    return venta
  const pagados = importesPagados(items, venta)
  return {
    ...venta,
    items: items.map((linea, i) => {
      const tasa = ivaPorcentaje > 0 ? (linea.tasaIva ?? ivaPorcentaje) : 0
      return linea.cantidad > 0 ? costear(linea, pagados[i]! / (1 + tasa / 100)) : linea
    }),
  }
}
