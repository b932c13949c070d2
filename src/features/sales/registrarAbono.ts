import { type AbonoCobrado, leerAbonoVenta, METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { asignarNumero, buscarLocalId, nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { redondear2, textoONulo } from '#data/database/valores'
import type { CambioFila } from '#data/sync/filasPendientes'
import { documentoLocal, registrarOperacion } from '#data/sync/operaciones'
import { aplicarSaldoFavor } from '#features/accounts/saldoFavor'
import { buscar, buscarOpcional } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { anotarAbono } from './cash/anotarEnCaja'
import { cargaAbono } from './filasAbono'

interface PagoVenta {
  /** Money that came in. */
  readonly monto: number
  /** What he needn't pay any more. */
  readonly descuento?: number
  /** "EFECTIVO", "TARJETA", "TRANSFERENCIA" … */
  readonly metodoPago: string
  readonly nota?: string
  /** Its identity: registered a second time, it is still one payment. */
  readonly uuid?: string
  readonly folioPagoTerminal?: string
  readonly last4Terminal?: string
}

/**
 * Books a payment on a sale, and a discount with it: document, customer's debt and what the cloud must learn, or nothing.
 * The answer is the payment.
 */
export async function registrarAbono(venta: ResumenVenta, pago: PagoVenta): Promise<AbonoCobrado> {
  const [monto, descuento] = [redondear2(pago.monto), redondear2(pago.descuento ?? 0)]
  if (!(monto >= 0 && descuento >= 0 && monto + descuento > 0))
    throw new Error('El monto del abono debe ser mayor a cero.')
  const uuid = pago.uuid ?? nuevoUuid()
  const yaEsta = buscar('ListaVentas')
    .abonosDe(venta)
    .find(a => a.idUuid === uuid)
  if (yaEsta) return yaEsta
  const actual = buscar('ListaVentas').porUuid(venta.idUuid) ?? venta
  if (monto + descuento > actual.saldoPendiente + 0.009)
    throw new Error(`${venta.folio} sólo debe ${formatearDinero(actual.saldoPendiente)}.`)

  const fecha = new Date()
  const usuario = buscarOpcional('EstadoSesion')?.usuarioActual
  const { idVenta, idUuid: uuidVenta, folio: folioVenta, idCliente, nombreCliente } = actual
  const liquida = descuento > 0 || monto >= actual.saldoPendiente - 0.009
  const movimiento = (idUuid: string, tipoMovimiento: string, campos: object): AbonoCobrado => ({
    ...{
      idUuid,
      uuidVenta,
      folioVenta,
      idCliente,
      nombreCliente,
      idUsuario: usuario?.idUsuario || undefined,
    },
    abono: {
      ...leerAbonoVenta({ ...pago, ...campos, idUuid, idVenta, tipoMovimiento }),
      idVentaAbono: asignarNumero('abono', idUuid),
      fechaAbono: fecha,
    },
  })
  // A discount brings no money, so it is a movement of its own; the cloud has one amount a row.
  const movimientos = [
    ...(monto ? [movimiento(uuid, liquida ? 'LIQUIDACION' : 'ABONO', { montoAbono: monto })] : []),
    ...(descuento
      ? [movimiento(monto ? nuevoUuid() : uuid, 'DESCUENTO', { montoDescuento: descuento })]
      : []),
  ]
  const deSaldo = pago.metodoPago === METODO_SALDO_FAVOR && monto > 0
  const aplicado = deSaldo ? [aplicarSaldoFavor(uuid, idCliente, { monto, nota: folioVenta })] : []
  const tipo = liquida ? 'venta.liquidar' : 'venta.abono'
  const descripcion = `${liquida ? 'Liquidación' : `Abono ${formatearDinero(monto)}`} · ${folioVenta}`
  await registrarOperacion({
    tipo,
    uuid,
    registro: uuid,
    descripcion,
    enEquipo: tx => {
      for (const una of movimientos) {
        tx.guardar('abono_local', documentoLocal(tipo, una.idUuid, descripcion, cargaAbono(una)))
        anotarAbono(tx, una)
      }
    },
    filas: movimientos
      .map(
        ({ idUuid, abono }): CambioFila => ({
          tabla: 'abonos',
          id: idUuid,
          campos: {
            id_sucursal: textoONulo(buscarOpcional('PreferenciasApp')?.sucursalOperativa),
            id_venta: uuidVenta,
            id_cliente: (idCliente && buscarLocalId('cliente', idCliente)) || null,
            folio_venta: folioVenta,
            nombre_cliente: nombreCliente,
            tipo: abono.tipoMovimiento.toLowerCase(),
            forma_pago: abono.metodoPago.toLowerCase(),
            monto: abono.montoAbono + abono.montoDescuento,
            nota: abono.nota,
            fecha_abono: isoUtc(fecha),
          },
        }),
      )
      .concat(aplicado),
  })
  return movimientos[0]!
}
