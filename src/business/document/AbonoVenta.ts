import { uuidONulo } from '#data/database/ids'
import {
  leerCantidad,
  leerFechaFlexible,
  leerIdEntero,
  leerPositivoDecimal,
  leerTexto,
  textoONulo,
} from '#data/database/valores'

/** A payment or another movement on a sale. */
export interface AbonoVenta {
  readonly idVentaAbono: number
  readonly idUuid: string
  readonly idVenta: number
  readonly montoAbono: number
  readonly metodoPago: string
  readonly nota: string
  /** "ABONO", "LIQUIDACION", "DESCUENTO" or "AJUSTE". */
  readonly tipoMovimiento: string
  readonly montoDescuento: number
  readonly motivoAjuste: string
  /** Who agreed to an adjustment. */
  readonly constancia?: string
  /** An adjustment by which nothing was given away or earned. */
  readonly neutro?: true
  /** "S" once it was annulled. */
  readonly eliminado: string
  /** When that was, and who agreed. */
  readonly anulacion?: string
  readonly fechaAbono?: Date
  /** The stamped complement (CFDI type P) that covers it. */
  readonly uuidCfdiPago: string
  readonly estadoFacturaPago: string
  readonly folioPagoTerminal?: string
  readonly last4Terminal?: string
  /** What that charge cost the shop. */
  readonly comisionTerminal?: number
  /** The till that took it, where the cloud told of it. */
  readonly origenEquipoId?: string
  readonly origenNombre?: string
}

/** A payment with its sale, for cash and lists. */
export interface AbonoCobrado {
  /** The payment's own. */
  readonly idUuid: string
  readonly abono: AbonoVenta
  readonly uuidVenta: string
  /** Of a payment on a tape: the document (UUID) by which what it pays was invoiced. */
  readonly factura?: string
  readonly folioVenta: string
  readonly idCliente?: number
  readonly nombreCliente: string
  /** Who collected it. */
  readonly idUsuario?: number
  /** Known from the cloud alone: another station has the money. */
  readonly deNube?: true
}

export function leerAbonoVenta(json: Record<string, unknown>): AbonoVenta {
  return {
    idVentaAbono: leerIdEntero(json.idVentaAbono),
    idUuid:
      uuidONulo(json.idUuid ?? json.id_uuid ?? json.id) ?? leerTexto(json.idUuid ?? json.id_uuid ?? json.id),
    idVenta: leerIdEntero(json.idVenta),
    montoAbono: leerCantidad(json.montoAbono),
    metodoPago: leerTexto(json.metodoPago),
    nota: leerTexto(json.nota),
    tipoMovimiento: leerTexto(json.tipoMovimiento ?? 'ABONO'),
    montoDescuento: leerCantidad(json.montoDescuento),
    motivoAjuste: leerTexto(json.motivoAjuste),
    constancia: textoONulo(json.constancia),
    ...(json.neutro === true && { neutro: true }),
    eliminado: leerTexto(json.eliminado ?? 'N'),
    anulacion: textoONulo(json.anulacion),
    fechaAbono: leerFechaFlexible(json.fechaAbono),
    uuidCfdiPago: leerTexto(json.uuidCfdiPago),
    estadoFacturaPago: leerTexto(json.estadoFacturaPago),
    folioPagoTerminal: textoONulo(json.folioPagoTerminal),
    last4Terminal: textoONulo(json.last4Terminal),
    comisionTerminal: leerPositivoDecimal(json.comisionTerminal),
  }
}

/** As they were paid: what other tills took comes later than what was noted here. */
export const abonosEnOrden = (abonos: readonly AbonoVenta[]): AbonoVenta[] =>
  abonos.toSorted((a, b) => Number(a.fechaAbono ?? 0) - Number(b.fechaAbono ?? 0))

export const estaAnulado = (abono: AbonoVenta) => abono.eliminado.trim().toUpperCase() === 'S'

const COBROS = ['', 'ABONO', 'LIQUIDACION']

/** Paid with money that the shop already kept for the customer. */
export const METODO_SALDO_FAVOR = 'SALDO_FAVOR'
export const deSaldoFavor = ({ metodoPago, montoAbono }: AbonoVenta): boolean =>
  metodoPago === METODO_SALDO_FAVOR && montoAbono > 0
/** The same, or with what he had paid too much of something else: that adjustment only moves what he owes, see `pasarACinta`. */
export const conLoQueDejo = ({ metodoPago }: AbonoVenta): boolean => metodoPago === METODO_SALDO_FAVOR

const esCobro = ({ tipoMovimiento }: AbonoVenta) => COBROS.includes(tipoMovimiento.trim().toUpperCase())

/** How it was paid; a discount or an adjustment wasn't. */
export function textoMetodoPago(abono: AbonoVenta): string {
  if (!esCobro(abono)) return ''
  return abono.metodoPago === METODO_SALDO_FAVOR ? 'SALDO A FAVOR' : abono.metodoPago
}

/** The money that it brought in. An adjustment brings none, even where it raised the debt. */
export const dineroDe = (abono: AbonoVenta): number =>
  esCobro(abono) && !estaAnulado(abono) && !deSaldoFavor(abono) ? abono.montoAbono : 0

/** By how much a movement changes what is owed. An adjustment may also raise it. */
export function efectoEnSaldo(abono: AbonoVenta): number {
  if (estaAnulado(abono)) return 0
  const { montoAbono, montoDescuento } = abono
  if (abono.tipoMovimiento.trim().toUpperCase() !== 'AJUSTE') return -(montoAbono + montoDescuento)
  if (montoDescuento > 0) return -montoDescuento
  return montoAbono
}

/** How a customer may pay what he owes. */
export const METODOS = [
  { valor: 'EFECTIVO', etiqueta: 'Efectivo' },
  { valor: 'TRANSFERENCIA', etiqueta: 'Transferencia' },
  { valor: 'TARJETA', etiqueta: 'Tarjeta' },
]
