/*
 * Changes what is owed on a sale by adding an adjustment to it, with no payment taken. parteAjuste
 * checks the request and builds the operation: the local writes and the row to be sent. It doesn't
 * save anything itself, so a larger operation can include it. ajustarSaldo is the simple case: it
 * finds the current sale, stops if the adjustment is already there, and registers that one part.
 */
import type { Permiso } from '#business/consent/pedirPermiso'
import { leerAbonoVenta } from '#business/document/AbonoVenta'
import { estaCancelada, esVenta, nombreComprador, type ResumenVenta } from '#business/document/DocumentoVenta'
import { anotarAbono } from '#business/drawer/anotarEnCaja'
import { asignarNumero, buscarLocalId, nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import type { ParteOperacion } from '#data/records/Registros'
import { documentoLocal, registrarOperacion } from '#data/sync/operaciones'
import { buscar, buscarOpcional } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { cargaAbono } from '../filasAbono'
import { listasLeidas } from '../listasLeidas'

interface AjusteSaldo {
  /**
   * Given without a sign; sube says which way it goes.
   */
  readonly monto: number
  /** More is owed; else less. */
  readonly sube: boolean
  readonly motivo: string
  /** Nothing is earned or given away by it: a deposit that nobody paid, the VAT of an invoice. */
  readonly neutro?: true
  /** What pays it, where he has paid too much of something else. */
  readonly metodoPago?: string
  /** Its identity: made a second time, it is still one. */
  readonly uuid?: string
}

/** What puts right what is owed on a sale, for an operation that does more than that; `constancia` says who agreed. */
export function parteAjuste(
  actual: ResumenVenta,
  { monto, sube, motivo, neutro, metodoPago, uuid: idUuid }: AjusteSaldo & { uuid: string },
  constancia?: string,
): ParteOperacion & { descripcion: string } {
  const importe = redondear2(monto)
  // Tested after rounding, so 0.004 is refused as zero. Written as a negation, it also refuses
  // NaN.
  if (!(importe > 0)) throw new ErrorExplicado('El ajuste debe ser mayor a cero.')
  if (!motivo.trim()) throw new ErrorExplicado('Escribe el motivo del ajuste.')
  if (!esVenta(actual) || estaCancelada(actual))
    throw new ErrorExplicado('Esta venta ya no tiene saldo que ajustar.')
  // The margin forgives float noise but not a cent: on a balance of 10.00, lowering by 10.01 is
  // refused. An increase has no upper limit here.
  if (!sube && importe > actual.saldoPendiente + 0.009)
    throw new ErrorExplicado(`${actual.folio} sólo debe ${formatearDinero(actual.saldoPendiente)}.`)
  const { idVenta, idUuid: uuidVenta, folio: folioVenta, idCliente } = actual
  const nombreCliente = nombreComprador(actual)
  // An increase is stored as montoAbono and a decrease as montoDescuento, under the type AJUSTE,
  // which tells it from a payment.
  const abono = {
    ...leerAbonoVenta({
      idUuid,
      idVenta,
      tipoMovimiento: 'AJUSTE',
      motivoAjuste: motivo.trim(),
      constancia,
      neutro,
      metodoPago,
      ...(sube ? { montoAbono: importe } : { montoDescuento: importe }),
    }),
    idVentaAbono: asignarNumero('abono', idUuid),
    fechaAbono: new Date(),
  }
  // An id of 0 counts as no user, just like a missing session.
  const idUsuario = buscarOpcional('EstadoSesion')?.usuarioActual.idUsuario || undefined
  const ajuste = { idUuid, abono, uuidVenta, folioVenta, idCliente, nombreCliente, idUsuario }
  const descripcion = `Ajuste ${sube ? '+' : '-'}${formatearDinero(importe)} · ${folioVenta}`
  return {
    descripcion,
    // The document and the drawer note go through the same tx, under the same idUuid as the row
    // below.
    enEquipo: tx => {
      const carga = cargaAbono(ajuste)
      tx.guardar('abono_local', documentoLocal('venta.ajustar_saldo', idUuid, descripcion, carga))
      anotarAbono(tx, ajuste)
    },
    filas: [
      {
        tabla: 'abonos',
        id: idUuid,
        campos: {
          id_venta: uuidVenta,
          id_cliente: (idCliente && buscarLocalId('cliente', idCliente)) || null,
          folio_venta: folioVenta,
          nombre_cliente: nombreCliente,
          tipo: sube ? 'cargo' : 'ajuste',
          monto: importe,
          nota: motivo.trim(),
          ...(neutro && { neutro }),
          ...(metodoPago && { forma_pago: metodoPago.toLowerCase() }),
          ...(constancia && { constancia }),
          fecha_abono: isoUtc(abono.fechaAbono),
        },
      },
    ],
  }
}

/** Puts right what is owed on a sale, without any money changing hands. */
export const ajustarSaldo = deUnoEnUno(
  async (
    venta: ResumenVenta,
    { uuid = nuevoUuid(), ...ajuste }: AjusteSaldo,
    { constancia }: Permiso<'acc.ventas.ajustar_saldo'>,
  ): Promise<void> => {
    // Must come first: the search for the sale and for a repeated uuid both rely on the lists
    // having been read.
    await listasLeidas()
    const ventas = buscar('ListaVentas')
    // The caller's copy may be old, so the limit is checked against the listed sale if there is
    // one.
    const actual = ventas.porUuid(venta.idUuid) ?? venta
    // A repeat with the same uuid ends quietly. Without a uuid each call gets a new one and counts
    // as another adjustment.
    if (ventas.abonosDe(actual).some(abono => abono.idUuid === uuid)) return
    const parte = parteAjuste(actual, { ...ajuste, uuid }, constancia)
    await registrarOperacion({ tipo: 'venta.ajustar_saldo', uuid, ...parte })
  },
)
