/** The lines of a customer's tape: what he owes or paid without a note, as it was typed. */

import type { Permiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { type AbonoVenta, leerAbonoVenta } from '#business/document/AbonoVenta'
import { anotarAbono, anotarAbonoEliminado } from '#business/drawer/anotarEnCaja'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { leerFechaFlexible, leerJson, leerObjeto, leerTexto, redondear2 } from '#data/database/valores'
import { abrirEnEspejo } from '#data/sync/espejo'
import { registrarOperacion } from '#data/sync/operaciones'
import { formatearDinero } from '#ui/text/formato'
import type { CargoCapturado } from './leerCargo'

/** Where a line belongs that names no other subgroup. */
export const OTROS = 'Otros'

export interface RenglonCinta {
  readonly id: string
  /** Above 0 he owes it, below 0 he paid it. */
  readonly monto: number
  readonly concepto: string
  /** As it was typed. */
  readonly captura: string
  readonly grupo: string
  /** How money came in; empty for a charge. */
  readonly metodoPago: string
  readonly fecha?: Date
  /** Nobody typed it: an automatic charge did. */
  readonly automatico: boolean
  /** The same money stands in his credit balance: without this line he would have it twice. */
  readonly enSaldo: boolean
}

/** In the order in which they were written. Only what counts in the ledger is there, so that the sums are one. */
export async function leerRenglones({ idUuid }: Pick<Cliente, 'idUuid'>): Promise<RenglonCinta[]> {
  const filas = await exigirBase().consultar<{ id: string; cantidad: number; json: string }>(
    `SELECT l.id, l.cantidad, s.json FROM libro l JOIN sync_hecho s ON s.tabla = 'abonos' AND s.id = l.id
     WHERE l.de = ? AND l.cuenta = 'cliente' AND l.vale = 1 AND s.borradoEn IS NULL
       AND coalesce(s.json ->> '$.id_venta', '') = ''
     ORDER BY s.json ->> '$.fecha_abono', l.rowid`,
    [idUuid],
  )
  return filas.map(({ id, cantidad, json }) => {
    const fila = leerObjeto(leerJson(json))
    const concepto = leerTexto(fila.nota).trim()
    return {
      id,
      monto: redondear2(cantidad),
      concepto,
      captura: leerTexto(fila.texto_captura) || `${redondear2(cantidad)} ${concepto}`.trim(),
      grupo: leerTexto(fila.grupo).trim() || OTROS,
      metodoPago: cantidad < 0 ? leerTexto(fila.forma_pago).toUpperCase() : '',
      fecha: leerFechaFlexible(fila.fecha_abono),
      automatico: leerTexto(fila.id_cargo_auto) !== '',
      enSaldo: leerTexto(fila.id_saldo_favor) !== '',
    }
  })
}

interface Nuevo extends CargoCapturado {
  readonly grupo: string
  /** Of a payment; "" for a discount, which brings no money. */
  readonly metodoPago?: string
  /** Its identity: written a second time, it is still one line. */
  readonly id?: string
  /** UUID of the automatic charge that writes it. */
  readonly cargoAuto?: string
}

/** A line that took something off the debt, as payments are shown and counted; a discount brought no money. */
export const abonoDeRenglon = ({
  id,
  monto,
  metodoPago,
  concepto,
  fecha,
}: Pick<RenglonCinta, 'id' | 'monto' | 'metodoPago' | 'concepto' | 'fecha'>): AbonoVenta => ({
  ...leerAbonoVenta({
    idUuid: id,
    [metodoPago ? 'montoAbono' : 'montoDescuento']: Math.abs(monto),
    metodoPago,
    tipoMovimiento: metodoPago ? 'ABONO' : 'DESCUENTO',
    nota: concepto,
  }),
  fechaAbono: fecha,
})

/**
 * Writes a line. A payment enters the drawer of this till; what takes a debt away without money needs somebody's consent.
 */
export async function agregarRenglon(
  cliente: Cliente,
  { id = nuevoUuid(), monto, concepto, texto, grupo, metodoPago = '', cargoAuto }: Nuevo,
  permiso?: Permiso<'acc.ventas.ajustar_saldo'>,
): Promise<void> {
  if (monto < 0 && !metodoPago && !permiso) throw new Error('Quitar deuda sin dinero necesita permiso.')
  const tipo = monto > 0 ? 'cargo' : metodoPago ? 'abono' : 'descuento'
  const fila = {
    tabla: 'abonos',
    id,
    campos: {
      id_cliente: cliente.idUuid,
      nombre_cliente: nombreVisible(cliente),
      tipo,
      ...(metodoPago && { forma_pago: metodoPago.toLowerCase() }),
      monto: Math.abs(redondear2(monto)),
      nota: concepto,
      texto_captura: texto,
      grupo,
      ...(permiso && { constancia: permiso.constancia }),
      ...(cargoAuto && { id_cargo_auto: cargoAuto }),
      fecha_abono: isoUtc(),
    },
  }
  await registrarOperacion({
    tipo: monto > 0 ? 'cliente.cargo' : 'venta.abono',
    uuid: id,
    registro: id,
    descripcion: `${monto > 0 ? 'Cargo' : 'Abono'} ${formatearDinero(Math.abs(monto))} · ${nombreVisible(cliente)}`,
    enEquipo(tx) {
      abrirEnEspejo(tx, [fila])
      if (metodoPago)
        anotarAbono(tx, {
          idUuid: id,
          abono: abonoDeRenglon({ id, monto, metodoPago, concepto, fecha: new Date() }),
          uuidVenta: '',
          folioVenta: `Cinta ${nombreVisible(cliente)}`,
          nombreCliente: nombreVisible(cliente),
        })
    },
    filas: [fila],
  })
}

const SALDO = 'Ese dinero ya está en su saldo a favor.'

/** Puts a charge right. Money that came in is taken back and typed anew instead. */
export async function corregirRenglon(
  { id, enSaldo }: Pick<RenglonCinta, 'id' | 'enSaldo'>,
  { monto, concepto, texto }: CargoCapturado,
  _permiso: Permiso<'acc.ventas.ajustar_saldo'> | 'no baja',
): Promise<void> {
  if (enSaldo) throw new Error(SALDO)
  if (!(monto > 0)) throw new Error('Un cargo no puede volverse abono: bórralo y captura el abono.')
  // The ledger reads from the kind of a row whether its amount is owed or paid.
  const campos = { tipo: 'cargo', monto: redondear2(monto), nota: concepto, texto_captura: texto }
  await registrarOperacion({
    tipo: 'cliente.cargo',
    registro: id,
    descripcion: `Corregir cargo ${formatearDinero(monto)}`,
    filas: [{ tabla: 'abonos', id, campos }],
  })
}

/** Takes a line away: a charge is no longer owed, a payment is owed again and its money given back. */
export async function quitarRenglon(
  renglon: RenglonCinta,
  _permiso: Permiso<'acc.ventas.ajustar_saldo'> | Permiso<'acc.ventas.eliminar_abono'>,
): Promise<void> {
  const { id, monto, metodoPago, enSaldo } = renglon
  if (enSaldo) throw new Error(SALDO)
  await registrarOperacion({
    tipo: monto > 0 ? 'cliente.cargo' : 'venta.abono',
    registro: id,
    descripcion: `Quitar renglón de ${formatearDinero(monto)}`,
    enEquipo(tx) {
      if (metodoPago) anotarAbonoEliminado(tx, abonoDeRenglon(renglon), 'la cinta')
    },
    filas: [{ tabla: 'abonos', id, campos: { borrado_en: isoUtc() } }],
  })
}
