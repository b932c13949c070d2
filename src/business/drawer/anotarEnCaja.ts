/** What sales and payments do to the drawer of this till: written in the transaction that carries them out. */
import { type AbonoCobrado, type AbonoVenta, conLoQueDejo, dineroDe } from '#business/document/AbonoVenta'
import { cobradoEn, formaDeCobro } from '#business/document/cobros'
import { type DocumentoVenta, esCredito, fiado, type ResumenVenta } from '#business/document/DocumentoVenta'
import { anticipoDe } from '#business/document/EncargoVenta'
import { uuidDeNombre } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import { documentoLocal } from '#data/sync/operaciones'
import type { Sentencia } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import type { CategoriaCaja } from './categoriasGasto'
import type { CobradoTerminal, ImportesCaja, MovimientoCaja, TipoMovimiento } from './MovimientoCaja'
import { type PersonaCaja, personaActual } from './PersonaCaja'

interface Anotacion extends Partial<ImportesCaja & CobradoTerminal> {
  tipo: TipoMovimiento
  concepto: string
  documentos?: number
  /** The sale or payment, where the movement isn't its first. */
  documento?: string
  quien?: PersonaCaja
  /** Now, if none is given. */
  fecha?: Date
  si?: Sentencia['si']
}

/** Another device says that money goes back: only a drawer that has it can give it, and not one that was set up anew. */
export const siEntro = (uuid: string): Sentencia['si'] => ({
  sql: 'SELECT 1 FROM caja_mov_local WHERE uuid = ?',
  args: [uuid],
})

/** Under the same UUID it is written once, however often the operation is tried. */
function anotar(tx: Cambios, uuid: string, anotacion: Anotacion) {
  const { tipo, concepto, documento, quien = personaActual(), fecha, si, ...importes } = anotacion
  const distintos = Object.entries(importes).filter(([, importe]) => importe)
  if (!distintos.length) return
  const payload = { documento, ...Object.fromEntries(distintos), ...quien }
  tx.insertarSiFalta(
    'caja_mov_local',
    { ...documentoLocal(tipo, uuid, concepto, payload), ...(fecha && { createdAt: isoLocal(fecha) }) },
    si,
  )
}

const importesDe = (venta: ResumenVenta): ImportesCaja => ({
  efectivo: cobradoEn(venta, 'EFECTIVO'),
  tarjeta: cobradoEn(venta, 'TARJETA'),
  transferencia: cobradoEn(venta, 'TRANSFERENCIA'),
  credito: fiado(venta),
  saldoFavor: 0,
  anticipo: anticipoDe(venta),
})

const menos = (unos: ImportesCaja, otros: ImportesCaja): ImportesCaja => ({
  efectivo: redondear2(unos.efectivo - otros.efectivo),
  tarjeta: redondear2(unos.tarjeta - otros.tarjeta),
  transferencia: redondear2(unos.transferencia - otros.transferencia),
  credito: redondear2(unos.credito - otros.credito),
  saldoFavor: redondear2(unos.saldoFavor - otros.saldoFavor),
  anticipo: redondear2(unos.anticipo - otros.anticipo),
})
const NADA: ImportesCaja = {
  efectivo: 0,
  tarjeta: 0,
  transferencia: 0,
  credito: 0,
  saldoFavor: 0,
  anticipo: 0,
}

const CIFRA = { EFECTIVO: 'efectivo', TARJETA: 'tarjeta', TRANSFERENCIA: 'transferencia' } as const
const importesDeAbono = (abono: AbonoVenta): ImportesCaja => ({
  ...NADA,
  [CIFRA[formaDeCobro(abono.metodoPago)]]: dineroDe(abono),
})
/** What had been sold on credit was paid for already. */
const conSuSaldo = ({ montoAbono, montoDescuento }: AbonoVenta): ImportesCaja => ({
  ...NADA,
  credito: -montoAbono - montoDescuento,
  saldoFavor: montoAbono + montoDescuento,
})

/** What brought this money in, if that was here and no cut has counted it. */
const deEstePeriodo = (uuid: string): MovimientoCaja | undefined =>
  buscarOpcional('ServicioCaja')
    ?.delPeriodo(new Date())
    .find(movimiento => movimiento.idUuid === uuid)

const vendedor = (venta: ResumenVenta): PersonaCaja => ({
  idUsuario: venta.idUsuarioCreador ?? 0,
  usuario: venta.usuarioCreador,
  nombre: venta.nombreUsuarioCreador,
})

const porTerminal = (cobrado: number, comision = 0): CobradoTerminal => ({
  totalTerminalMp: cobrado,
  comisionTerminalMp: cobrado && comision,
})

export const anotarVenta = (
  tx: Cambios,
  venta: ResumenVenta & Pick<DocumentoVenta, 'comisionTerminal'>,
): void =>
  anotar(tx, venta.idUuid, {
    tipo: 'venta',
    concepto: venta.folio,
    documentos: 1,
    fecha: venta.fechaDocumento,
    ...importesDe(venta),
    ...porTerminal(venta.idPagoTerminal ? cobradoEn(venta, 'TARJETA') : 0, venta.comisionTerminal),
  })

/**
 * The sale is worth more or less, or was paid in another way. What it brought in here is still in the hands of who sold it;
 * what a cut has counted stays as it was.
 */
export const anotarCambio = (
  tx: Cambios,
  uuid: string,
  antes: ResumenVenta,
  ahora: ResumenVenta & Pick<DocumentoVenta, 'comisionTerminal'>,
): void =>
  anotar(tx, uuid, {
    tipo: 'venta',
    concepto: `Cambio en ${ahora.folio}`,
    documento: antes.idUuid,
    quien: antes.guardadaAqui ? vendedor(antes) : personaActual(),
    ...menos(importesDe(ahora), importesDe(antes)),
    ...(ahora.idPagoTerminal &&
      !antes.idPagoTerminal &&
      porTerminal(cobradoEn(ahora, 'TARJETA'), ahora.comisionTerminal)),
  })

/** What gives back what came in under that one: there is no second. */
export const uuidDevuelto = (uuid: string): string => uuidDeNombre(`caja:devuelto:${uuid}`)

/**
 * Takes it back. What came in here since the last cut is as if it had never been; any other money is given back out of this
 * drawer today, by whoever does it.
 */
function devolver(tx: Cambios, uuid: string, importes: ImportesCaja, concepto: string, si?: Sentencia['si']) {
  const original = deEstePeriodo(uuid)
  anotar(tx, uuidDevuelto(uuid), {
    ...menos(NADA, importes),
    ...(original
      ? {
          ...porTerminal(-original.totalTerminalMp, -original.comisionTerminalMp),
          tipo: original.tipo,
          quien: original.quien,
          documentos: -original.documentos,
        }
      : { tipo: 'devolucion' }),
    concepto,
    documento: uuid,
    si,
  })
}

export const anotarCancelacion = (tx: Cambios, venta: ResumenVenta): void =>
  devolver(tx, venta.idUuid, importesDe(venta), `Devolución de ${venta.folio}`)

/** A balance that pays a sale of this same period was no credit; what a cut has counted stays as it was. */
export function anotarAbono(tx: Cambios, { idUuid, abono, uuidVenta, folioVenta }: AbonoCobrado): void {
  const venta = conLoQueDejo(abono) ? deEstePeriodo(uuidVenta) : undefined
  anotar(tx, idUuid, {
    tipo: 'abono',
    concepto: folioVenta,
    ...(venta ? { ...conSuSaldo(abono), quien: venta.quien } : importesDeAbono(abono)),
    ...porTerminal(abono.folioPagoTerminal ? dineroDe(abono) : 0, abono.comisionTerminal),
  })
}

/** Whether the till of that sale has it as paid with a balance; of its own a device knows what it has noted. */
function conSaldoEnOtra({ idVenta }: AbonoVenta): boolean {
  const venta = buscarOpcional('ListaVentas')?.porNumero(idVenta)
  return venta !== undefined && !venta.guardadaAqui && !esCredito(venta)
}

export function anotarAbonoEliminado(
  tx: Cambios,
  abono: AbonoVenta,
  folio: string,
  { deOtroEquipo = false } = {},
): void {
  const deSaldo = conLoQueDejo(abono)
  const soloSiEntro = deOtroEquipo || (deSaldo && !conSaldoEnOtra(abono))
  devolver(
    tx,
    abono.idUuid,
    deSaldo ? conSuSaldo(abono) : importesDeAbono(abono),
    `Abono devuelto de ${folio}`,
    soloSiEntro ? siEntro(abono.idUuid) : undefined,
  )
}

/** What came in under this UUID by itself, as the VAT of an invoice, goes back; once. */
export const anotarEntradaDevuelta = (
  tx: Cambios,
  { uuid, monto, concepto }: { uuid: string; monto: number; concepto: string },
  { deOtroEquipo = false } = {},
): void =>
  tx.insertarSiFalta(
    'caja_mov_local',
    documentoLocal('entrada', uuidDevuelto(uuid), concepto, {
      monto: -monto,
      concepto,
      documento: uuid,
      ...personaActual(),
    }),
    deOtroEquipo ? siEntro(uuid) : undefined,
  )

/** Cash that came in without a sale or payment of its own. */
export const anotarEntrada = (
  tx: Cambios,
  uuid: string,
  monto: number,
  concepto: string,
  /** The one that this takes back, and what it was for where that is no income. */
  { documento, categoria }: { documento?: string; categoria?: CategoriaCaja } = {},
): void =>
  tx.insertarSiFalta(
    'caja_mov_local',
    documentoLocal('entrada', uuid, concepto, { monto, concepto, documento, categoria, ...personaActual() }),
  )
