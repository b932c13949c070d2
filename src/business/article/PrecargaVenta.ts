/*
 * Turns rows of saved article lists into objects for the till and back again. Reading swaps the
 * UUIDs of list and articles for local numbers, and writing looks the UUID of each article up from
 * its number. Odd amounts are read as 0 instead of failing.
 */
import { asignarNumero, buscarLocalId } from '#data/database/ids'
import { diceNo, leerObjetos, leerRealFlexible, leerTexto } from '#data/database/valores'

export interface LineaPrecargaVenta {
  readonly idArticulo: number
  readonly cantidad: number
  readonly precioUnitario: number
  readonly nombreLinea: string
}

/** A named list of articles that are often sold together. */
export interface PrecargaVenta {
  readonly idPrecarga: number
  readonly nombrePrecarga: string
  readonly notas: string
  /** Not offered at the till. */
  readonly oculto: boolean
  /**
   * In the order of the stored array: the `orden` that is written with each line isn't read back.
   */
  readonly items: readonly LineaPrecargaVenta[]
}

/** From a row of the cloud table "plantillas_venta". */
export const leerPrecargaFila = (fila: Readonly<Record<string, unknown>>): PrecargaVenta => ({
  idPrecarga: asignarNumero('precarga', leerTexto(fila.id)),
  nombrePrecarga: leerTexto(fila.nombre).trim(),
  notas: leerTexto(fila.notas).trim(),
  oculto: diceNo(fila.activo) || fila.borrado_en != null,
  items: leerObjetos(fila.renglones).map(renglon => ({
    idArticulo: asignarNumero('articulo', leerTexto(renglon.id_producto)),
    cantidad: leerRealFlexible(renglon.cantidad) ?? 0,
    precioUnitario: leerRealFlexible(renglon.precio) ?? 0,
    nombreLinea: leerTexto(renglon.nombre).trim(),
  })),
})

/**
 * The list's own number isn't part of the result, so the caller must know which row this belongs
 * to. An article whose number has no UUID is written with a null `id_producto`, but keeps its
 * name, quantity and price.
 */
export const precargaAFila = ({ nombrePrecarga, notas, oculto, items }: PrecargaVenta) => ({
  nombre: nombrePrecarga,
  notas,
  activo: !oculto,
  renglones: items.map(({ idArticulo, cantidad, precioUnitario, nombreLinea }, lugar) => ({
    orden: lugar + 1,
    id_producto: buscarLocalId('articulo', idArticulo) ?? null,
    cantidad,
    precio: precioUnitario,
    nombre: nombreLinea,
  })),
})
