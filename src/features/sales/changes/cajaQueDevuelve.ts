import { leerAbonoVenta } from '#business/document/AbonoVenta'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { anotarAbonoEliminado, anotarCancelacion, anotarEntradaDevuelta } from '#business/drawer/anotarEnCaja'
import { esEsteEquipo } from '#business/drawer/cajaDeCobro'
import { leerCantidad, leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { buscarOpcional } from '#registry'
import { abonoDesdeFila } from '../filasAbono'

/** Tells the till that was paid to give the money back: its own drawer hears of it when this row gets there. */
export const encargarDevolucion = ({
  origenEquipoId: equipo,
  abonos,
}: Pick<DetalleVenta, 'origenEquipoId' | 'abonos'>) => ({
  devuelve: {
    equipo,
    abonos: abonos.map(({ idUuid, metodoPago, montoAbono, tipoMovimiento }) => ({
      ...{ idUuid, metodoPago, montoAbono, tipoMovimiento },
    })),
  },
})

/**
 * Another device has cancelled a sale, and this till gives the money back. Only where it still has the sale as its own: one that
 * was set up anew has none of that money.
 */
export function atenderDevolucion(tx: Cambios, { id, campos }: CambioFila): void {
  const iva = leerObjeto(campos.devuelve_iva)
  if (esEsteEquipo(iva.equipo)) {
    const devuelto = {
      uuid: leerTexto(iva.uuid),
      monto: leerCantidad(iva.monto),
      concepto: leerTexto(iva.concepto),
    }
    anotarEntradaDevuelta(tx, devuelto, { deOtroEquipo: true })
  }
  const { equipo, abonos } = leerObjeto(campos.devuelve)
  if (!esEsteEquipo(equipo)) return
  const venta = buscarOpcional('ListaVentas')?.porUuid(id)
  if (!venta?.guardadaAqui) return
  anotarCancelacion(tx, venta)
  for (const abono of leerObjetos(abonos)) anotarAbonoEliminado(tx, leerAbonoVenta(abono), venta.folio)
}

/** The same for one payment, be it on a sale or on a tape. */
export function atenderAbonoDevuelto(tx: Cambios, { id, campos }: CambioFila): void {
  if (!esEsteEquipo(leerObjeto(campos.devuelve).equipo)) return
  const folio = leerTexto(campos.folio_venta).trim() || 'la cinta'
  anotarAbonoEliminado(tx, { ...abonoDesdeFila({ ...campos, id }), eliminado: 'N' }, folio, {
    deOtroEquipo: true,
  })
}
