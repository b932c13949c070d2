import { leerFechaFlexible, leerRealFlexible, leerTexto } from '#data/database/valores'

export type EstadoSerie = 'EN_STOCK' | 'VENDIDA' | 'DEVUELTA_PROVEEDOR' | 'BAJA'

/** One unit of a product that is known by its number. */
export interface Serie {
  readonly idUuid: string
  /** UUID of the product. */
  readonly idArticulo: string
  readonly serie: string
  readonly estado: EstadoSerie
  /** UUID and folio of the sale. */
  readonly idVenta: string
  readonly folioVenta: string
  readonly fechaVenta?: Date
  /** UUID of the receipt with which it came … */
  readonly idIngreso: string
  /** … and of the return with which it went back to the supplier. */
  readonly idDevolucion: string
  /** UUID of the branch where it is, or from which it left. */
  readonly idSucursal: string
  /** UUID of the document that moved it last. */
  readonly idMovimiento: string
  readonly mesesGarantia: number
  readonly nota: string
}

type Fila = Readonly<Record<string, unknown>>

const DE_FILA: Record<string, EstadoSerie> = {
  vendida: 'VENDIDA',
  devuelta: 'DEVUELTA_PROVEEDOR',
  devuelta_proveedor: 'DEVUELTA_PROVEEDOR',
  baja: 'BAJA',
}

export const serieDesdeFila = (fila: Fila): Serie => ({
  idUuid: leerTexto(fila.id),
  idArticulo: leerTexto(fila.id_producto),
  serie: leerTexto(fila.serie),
  estado: DE_FILA[leerTexto(fila.estado).trim().toLowerCase()] ?? 'EN_STOCK',
  idVenta: leerTexto(fila.id_venta),
  folioVenta: leerTexto(fila.folio_venta),
  fechaVenta: leerFechaFlexible(fila.fecha_venta),
  idIngreso: leerTexto(fila.id_compra),
  idDevolucion: leerTexto(fila.id_devolucion),
  idSucursal: leerTexto(fila.id_sucursal),
  idMovimiento: leerTexto(fila.id_movimiento),
  mesesGarantia: Math.trunc(leerRealFlexible(fila.meses_garantia) ?? 0),
  nota: leerTexto(fila.nota),
})

export const serieAFila = (serie: Serie) => ({
  id_producto: serie.idArticulo,
  serie: serie.serie,
  estado: serie.estado.toLowerCase(),
  id_venta: serie.idVenta || null,
  folio_venta: serie.folioVenta,
  fecha_venta: serie.fechaVenta?.toISOString() ?? null,
  id_compra: serie.idIngreso || null,
  id_devolucion: serie.idDevolucion || null,
  id_sucursal: serie.idSucursal || null,
  id_movimiento: serie.idMovimiento || null,
  meses_garantia: serie.mesesGarantia,
  nota: serie.nota,
})

/** The last day of the warranty; nothing before the unit is sold, or without one. */
export function garantiaVence({ fechaVenta, mesesGarantia }: Serie): Date | undefined {
  if (!fechaVenta || mesesGarantia <= 0) return undefined
  const [anio, mes] = [fechaVenta.getFullYear(), fechaVenta.getMonth() + mesesGarantia]
  // The 31st of a month may have none in the last one.
  return new Date(anio, mes, Math.min(fechaVenta.getDate(), new Date(anio, mes + 1, 0).getDate()))
}
