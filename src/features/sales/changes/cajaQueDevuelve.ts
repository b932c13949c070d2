import { dineroDe } from '#business/document/AbonoVenta'
import { cobradoEn, formaDeCobro } from '#business/document/cobros'
import type { DetalleVenta, ResumenVenta } from '#business/document/DocumentoVenta'
import { anotarAbonoEliminado, anotarCancelacion, anotarEntradaDevuelta } from '#business/drawer/anotarEnCaja'
import { type CajaDeCobro, esEsteEquipo, otraCajaDe } from '#business/drawer/cajaDeCobro'
import { leerCantidad, leerObjeto, leerTexto, redondear2 } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { abonoDesdeFila } from '../filasAbono'
import type { IvaCobrado } from './ivaDeFactura'

/** Tells the till that was paid to give the money back: its own drawer hears of it when this row gets there. */
export const encargarDevolucion = ({ origenEquipoId: equipo }: CajaDeCobro) => ({ devuelve: { equipo } })

/** The cash that a sale and its invoice have brought in, drawer by drawer: payments may have been taken at any till. */
export function efectivoPorCaja(
  venta: DetalleVenta,
  iva?: IvaCobrado,
): { cobro: CajaDeCobro; efectivo: number }[] {
  const cajas = new Map<string, { cobro: CajaDeCobro; efectivo: number }>()
  const sumar = (cobro: CajaDeCobro, efectivo: number) => {
    const caja = otraCajaDe(cobro) && cobro.origenEquipoId!
    cajas.set(caja, { cobro, efectivo: redondear2((cajas.get(caja)?.efectivo ?? 0) + efectivo) })
  }
  sumar(venta, cobradoEn(venta, 'EFECTIVO'))
  for (const abono of venta.abonos)
    if (formaDeCobro(abono.metodoPago) === 'EFECTIVO') sumar(abono, dineroDe(abono))
  if (iva) sumar(iva, iva.monto)
  return [...cajas.values()].filter(({ efectivo }) => efectivo > 0.009)
}

/**
 * Another device has cancelled a sale, and this till gives the money back. Only where it still has the sale as its own: one that
 * was set up anew has none of that money.
 */
export function atenderDevolucion(tx: Cambios, { campos }: CambioFila, venta?: ResumenVenta): void {
  const iva = leerObjeto(campos.devuelve_iva)
  if (esEsteEquipo(iva.equipo)) {
    const devuelto = {
      uuid: leerTexto(iva.uuid),
      monto: leerCantidad(iva.monto),
      concepto: leerTexto(iva.concepto),
    }
    anotarEntradaDevuelta(tx, devuelto, { deOtroEquipo: true })
  }
  // Who is to give it back may be told before the sale itself says that it is cancelled, and how it was paid in the end.
  const cancelada = leerTexto(campos.estado).toLowerCase() === 'cancelada'
  if (cancelada && esEsteEquipo(leerObjeto(campos.devuelve).equipo) && venta?.guardadaAqui)
    anotarCancelacion(tx, venta)
}

/** The same for one payment, be it on a sale or on a tape. */
export function atenderAbonoDevuelto(tx: Cambios, { id, campos }: CambioFila): void {
  if (!esEsteEquipo(leerObjeto(campos.devuelve).equipo)) return
  const folio = leerTexto(campos.folio_venta).trim() || 'la cinta'
  anotarAbonoEliminado(tx, { ...abonoDesdeFila({ ...campos, id }), eliminado: 'N' }, folio, {
    deOtroEquipo: true,
  })
}
