import {
  leerCantidad,
  leerEnteroFlexible,
  leerFechaFlexible,
  leerJson,
  leerObjeto,
  leerTexto,
  textoONulo,
} from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'
import { claseDeDinero, esGasto } from './categoriasGasto'
import type { PersonaCaja } from './PersonaCaja'

type Json = Record<string, unknown>

/**
 * What moved the money: a sale or a payment; what was given back for one that an earlier cut had counted, or that another
 * till had taken; cash that came in or was spent without a sale; cash that was handed over.
 */
export type TipoMovimiento = 'venta' | 'abono' | 'devolucion' | 'entrada' | 'salida' | 'entrega'

/** What it did to the money, by form. Below zero it went out, or was less than had been noted. */
export interface ImportesCaja {
  readonly efectivo: number
  readonly tarjeta: number
  readonly transferencia: number
  /** Sold without being paid. */
  readonly credito: number
  /** Sold, and paid with money that the shop kept for the customer: none comes in. */
  readonly saldoFavor: number
  /** Sold, and paid with a deposit: that came in when it was left. */
  readonly anticipo: number
}

/** How much of it was charged by terminal or link, and what that costs. */
export interface CobradoTerminal {
  readonly totalTerminalMp: number
  readonly comisionTerminalMp: number
}

/**
 * One thing that moved money at this till. Each is written together with what moved it and never changed: a sale that is
 * cancelled, or paid in another way, is a movement more.
 */
export interface MovimientoCaja extends ImportesCaja, CobradoTerminal {
  readonly idUuid: string
  /** The sale or payment (UUID) that it belongs to; of what takes an expense or a delivery back, that one. */
  readonly documento: string
  readonly tipo: TipoMovimiento
  readonly quien: PersonaCaja
  readonly fecha?: Date
  /** How many sales it adds; −1 takes one back. */
  readonly documentos: number
  /** With what was handed over: how much stays in the drawer for expenses. Below zero so much of that went out, too. */
  readonly reserva: number
  readonly concepto: string
  readonly categoria: string
}

export const movimientosEnOrden = (movimientos: readonly MovimientoCaja[]): MovimientoCaja[] =>
  [...movimientos].sort((a, b) => Number(a.fecha ?? 0) - Number(b.fecha ?? 0))

const SIN_VENTA: readonly TipoMovimiento[] = ['entrada', 'salida', 'entrega']

/** The movements (UUID) that another one takes back: neither counts any more. */
export const anulados = (movimientos: readonly MovimientoCaja[]): ReadonlySet<string> =>
  new Set(
    movimientos.flatMap(({ tipo, idUuid, documento }) =>
      SIN_VENTA.includes(tipo) && documento !== idUuid ? documento : [],
    ),
  )

/** Whether it can be taken back in the drawer. What has also paid a debt, or filled a savings pot, would stay paid there. */
export const seAnula = ({ tipo, categoria }: MovimientoCaja): boolean =>
  tipo === 'entrega' || (tipo === 'salida' && esGasto(categoria))

/** The document of a local row. An unreadable one reads as nothing: the row stays for whoever looks into it. */
export const leerPayload = (fila: FilaSql): Json => leerObjeto(leerJson(fila.payloadJson))

export const leerPersona = (json: Json): PersonaCaja => ({
  idUsuario: leerEnteroFlexible(json.idUsuario) ?? 0,
  usuario: leerTexto(json.usuario),
  nombre: leerTexto(json.nombre),
  ...(json.dueno === true && { dueno: true }),
})

const TIPOS = ['venta', 'abono', 'devolucion', 'entrada'] as const

/** From a row of `caja_mov_local`. Who writes only an amount means cash. */
export function movimientoDesdeFila(fila: FilaSql): MovimientoCaja {
  const documento = leerPayload(fila)
  const categoria = leerTexto(documento.categoria)
  const anotado = TIPOS.find(tipo => tipo === fila.tipo) ?? 'salida'
  const tipo = anotado === 'salida' && claseDeDinero(categoria) === 'devuelto' ? 'devolucion' : anotado
  const monto = leerCantidad(documento.monto)
  return {
    idUuid: leerTexto(fila.uuid),
    documento: textoONulo(documento.documento) ?? leerTexto(fila.uuid),
    tipo,
    quien: leerPersona(documento),
    fecha: leerFechaFlexible(fila.createdAt),
    efectivo: leerCantidad(documento.efectivo) + (anotado === 'salida' ? -monto : monto),
    tarjeta: leerCantidad(documento.tarjeta),
    transferencia: leerCantidad(documento.transferencia),
    credito: leerCantidad(documento.credito),
    saldoFavor: leerCantidad(documento.saldoFavor),
    anticipo: leerCantidad(documento.anticipo),
    totalTerminalMp: leerCantidad(documento.totalTerminalMp),
    comisionTerminalMp: leerCantidad(documento.comisionTerminalMp),
    documentos: leerCantidad(documento.documentos),
    reserva: 0,
    concepto: textoONulo(documento.concepto) ?? leerTexto(fila.descripcion),
    categoria,
  }
}

/** From a row of `entrega_local`. */
export function entregaDesdeFila(fila: FilaSql): MovimientoCaja {
  const documento = leerPayload(fila)
  const cuerpo = 'body' in documento ? leerObjeto(documento.body) : documento
  return {
    idUuid: leerTexto(fila.uuid),
    documento: textoONulo(documento.documento) ?? leerTexto(fila.uuid),
    tipo: 'entrega',
    quien: leerPersona(documento),
    fecha: leerFechaFlexible(fila.createdAt),
    efectivo: -leerCantidad(cuerpo.montoEntregado),
    tarjeta: 0,
    transferencia: 0,
    credito: 0,
    saldoFavor: 0,
    anticipo: 0,
    totalTerminalMp: 0,
    comisionTerminalMp: 0,
    documentos: 0,
    reserva: leerCantidad(cuerpo.montoReserva) - leerCantidad(cuerpo.deReserva),
    concepto: [cuerpo.detalleReserva, cuerpo.observaciones].flatMap(t => textoONulo(t) ?? []).join(' · '),
    categoria: '',
  }
}
