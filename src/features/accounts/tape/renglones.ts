/** The lines of a customer's tape: what he owes or paid without a note, as it was typed. */

import type { Permiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { type AbonoVenta, leerAbonoVenta } from '#business/document/AbonoVenta'
import { anotarAbono, anotarAbonoEliminado } from '#business/drawer/anotarEnCaja'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import {
  leerFechaFlexible,
  leerJson,
  leerObjeto,
  leerRealFlexible,
  leerTexto,
  redondear2,
} from '#data/database/valores'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { abrirEnEspejo } from '#data/sync/espejo'
import { registrarOperacion } from '#data/sync/operaciones'
import { formatearDinero } from '#ui/text/formato'
import { devolverArticulo } from './articuloDeRenglon'
import { exigirLibres } from './candado'
import type { CargoCapturado } from './leerCargo'

/** Where a line belongs that names no other subgroup. */
export const OTROS = 'Otros'

/** Goods that a line stands for. */
export interface ArticuloRenglon {
  /** UUID */
  readonly articulo: string
  readonly variante: string
  readonly piezas: number
  /** UUID of the movement that took them out of the stock. */
  readonly salida: string
}

export interface RenglonCinta {
  readonly id: string
  /** Above 0 he owes it, below 0 he paid it. */
  readonly monto: number
  /** How much of that is VAT on top of what was typed. */
  readonly iva: number
  readonly concepto: string
  /** As it was typed. */
  readonly captura: string
  readonly grupo: string
  /** How money came in; empty for a charge. */
  readonly metodoPago: string
  readonly fecha?: Date
  /** UUID of the automatic charge that made it; empty where somebody typed it. */
  readonly cargoAuto: string
  /** The note whose debt was moved here, by its folio. */
  readonly deNota: string
  readonly articulo?: ArticuloRenglon
  /** UUID of the document on which it was last invoiced; empty for most. See `candadoDe`. */
  readonly factura: string
  /** Lines stand in this order. */
  readonly orden: number
  /** It is paid and was put away, with others that come to nothing together. */
  readonly guardado: boolean
  /** The same money stands in his credit balance: without this line he would have it twice. */
  readonly enSaldo: boolean
}

const UN_CENTAVO = 0.009

/**
 * Lines that were put away together are out of sight as long as they come to nothing: where one of them is taken back, all of
 * them are there again.
 */
function guardados(renglones: readonly { archivo: string; monto: number }[]): ReadonlySet<string> {
  const sumas = new Map<string, number>()
  for (const { archivo, monto } of renglones)
    if (archivo) sumas.set(archivo, (sumas.get(archivo) ?? 0) + monto)
  return new Set([...sumas].flatMap(([archivo, suma]) => (Math.abs(suma) < UN_CENTAVO ? archivo : [])))
}

/**
 * In their order. Only what counts in the ledger is there, so that the sums are one. The join begins with his part of it, and
 * not with everybody's payments.
 */
export async function leerRenglones({ idUuid }: Pick<Cliente, 'idUuid'>): Promise<RenglonCinta[]> {
  const filas = await exigirBase().consultar<{ id: string; cantidad: number; json: string }>(
    `SELECT l.id, l.cantidad, s.json FROM libro l CROSS JOIN sync_hecho s ON s.tabla = 'abonos' AND s.id = l.id
     WHERE l.de = ? AND l.cuenta = 'cliente' AND l.vale = 1 AND s.borradoEn IS NULL
       AND coalesce(s.json ->> '$.id_venta', '') = ''
     ORDER BY s.json ->> '$.fecha_abono', l.rowid`,
    [idUuid],
  )
  const leidos = filas.map(leerRenglon)
  const fuera = guardados(leidos)
  return leidos
    .map(({ archivo, ...renglon }) => ({ ...renglon, guardado: fuera.has(archivo) }))
    .sort((uno, otro) => uno.orden - otro.orden)
}

function leerRenglon({ id, cantidad, json }: { id: string; cantidad: number; json: string }) {
  const fila = leerObjeto(leerJson(json))
  const texto = (columna: string) => leerTexto(fila[columna]).trim()
  const concepto = texto('nota')
  const fecha = leerFechaFlexible(fila.fecha_abono)
  const salida = texto('id_salida')
  return {
    id,
    monto: redondear2(cantidad),
    iva: leerRealFlexible(fila.iva) ?? 0,
    concepto,
    captura: leerTexto(fila.texto_captura) || `${redondear2(cantidad)} ${concepto}`.trim(),
    grupo: texto('grupo') || OTROS,
    metodoPago: cantidad < 0 ? texto('forma_pago').toUpperCase() : '',
    fecha,
    cargoAuto: texto('id_cargo_auto'),
    enSaldo: texto('id_saldo_favor') !== '',
    deNota: texto('folio_origen'),
    factura: texto('id_factura'),
    archivo: texto('archivo'),
    orden: leerRealFlexible(fila.orden) ?? Number(fecha ?? 0),
    articulo: salida
      ? {
          salida,
          articulo: texto('id_producto'),
          variante: texto('id_variante'),
          piezas: leerRealFlexible(fila.piezas) ?? 0,
        }
      : undefined,
  }
}

const IVA = 0.16

/** VAT on top of what was typed, to the cent of each line: then all of them come to what is owed. */
export const ivaDe = (neto: number): number => redondear2(neto * IVA)

/** What of a line can bear VAT: what was typed. A shelf price and a note have theirs already, and money has none. */
export const llevaIva = ({ monto, articulo, deNota }: Pick<RenglonCinta, 'monto' | 'articulo' | 'deNota'>) =>
  monto > 0 && !articulo && !deNota

/** Whether VAT comes on top of what is typed next: as in the lines that are there, or as was chosen while there were none. */
export function seSumaIva(renglones: readonly RenglonCinta[], elegido = false): boolean {
  const escritos = renglones.filter(uno => !uno.guardado && llevaIva(uno))
  return escritos.length ? escritos.some(({ iva }) => iva > 0) : elegido
}

interface Nuevo extends CargoCapturado {
  readonly grupo: string
  /** Of a payment; "" for a discount, which brings no money. */
  readonly metodoPago?: string
  /** Its identity: written a second time, it is still one line. */
  readonly id?: string
  /** UUID of the automatic charge that writes it. */
  readonly cargoAuto?: string
  /** It was written before, and taken back to be written again some day. */
  readonly deNuevo?: boolean
  /** VAT comes on top of the amount. */
  readonly conIva?: boolean
  readonly deNota?: string
  /** When that note fell due: its debt is as old as before. */
  readonly debidaDesde?: Date
  readonly articulo?: ArticuloRenglon
  readonly orden?: number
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

const camposDeArticulo = ({ articulo, variante, piezas, salida }: ArticuloRenglon) => ({
  id_producto: articulo,
  id_variante: variante || null,
  piezas,
  id_salida: salida,
})

/** What writes a line, for an operation that does more than that. */
export function parteRenglon(
  cliente: Cliente,
  nuevo: Nuevo & { id: string },
  permiso?: Permiso<'acc.ventas.ajustar_saldo'>,
): ParteOperacion {
  const { id, monto, concepto, texto, grupo, metodoPago = '', cargoAuto, deNota, articulo, orden } = nuevo
  if (monto < 0 && !metodoPago && !permiso)
    throw new ErrorExplicado('Quitar deuda sin dinero necesita permiso.')
  const tipo = monto > 0 ? 'cargo' : metodoPago ? 'abono' : 'descuento'
  const iva = nuevo.conIva && monto > 0 ? ivaDe(monto) : 0
  const fila = {
    tabla: 'abonos',
    id,
    campos: {
      id_cliente: cliente.idUuid,
      nombre_cliente: nombreVisible(cliente),
      tipo,
      ...(metodoPago && { forma_pago: metodoPago.toLowerCase() }),
      monto: redondear2(Math.abs(monto) + iva),
      // Charged anew, it may have had some.
      ...((iva || nuevo.deNuevo) && { iva }),
      nota: concepto,
      texto_captura: texto,
      grupo,
      ...(permiso && { constancia: permiso.constancia }),
      ...(cargoAuto && { id_cargo_auto: cargoAuto }),
      ...(nuevo.deNuevo && { borrado_en: null, deshecho: null }),
      ...(deNota && { folio_origen: deNota }),
      ...(nuevo.debidaDesde && { debida_desde: isoUtc(nuevo.debidaDesde) }),
      ...(articulo && camposDeArticulo(articulo)),
      ...(orden !== undefined && { orden }),
      fecha_abono: isoUtc(),
    },
  }
  return {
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
  }
}

/**
 * Writes a line. A payment enters the drawer of this till; what takes a debt away without money needs somebody's consent.
 * `ademas` belongs to it, as the goods that leave the stock.
 */
export async function agregarRenglon(
  cliente: Cliente,
  { id = nuevoUuid(), ...nuevo }: Nuevo,
  permiso?: Permiso<'acc.ventas.ajustar_saldo'>,
  ademas: readonly ParteOperacion[] = [],
): Promise<void> {
  const { monto } = nuevo
  await registrarOperacion({
    tipo: monto > 0 ? 'cliente.cargo' : 'venta.abono',
    uuid: id,
    registro: id,
    descripcion: `${monto > 0 ? 'Cargo' : 'Abono'} ${formatearDinero(Math.abs(monto))} · ${nombreVisible(cliente)}`,
    ...unirPartes([parteRenglon(cliente, { ...nuevo, id }, permiso), ...ademas]),
  })
}

const SALDO = 'Ese dinero ya está en su saldo a favor.'

/** Puts a charge right. Money that came in is taken back and typed anew instead. */
export async function corregirRenglon(
  { id, enSaldo, iva, factura }: Pick<RenglonCinta, 'id' | 'enSaldo' | 'iva' | 'factura'>,
  { monto, concepto, texto }: CargoCapturado,
  _permiso: Permiso<'acc.ventas.ajustar_saldo'> | 'no baja',
): Promise<void> {
  if (enSaldo) throw new ErrorExplicado(SALDO)
  await exigirLibres([{ factura }])
  if (!(monto > 0)) throw new ErrorExplicado('Un cargo no puede volverse abono: bórralo y captura el abono.')
  // The ledger reads from the kind of a row whether its amount is owed or paid.
  const ivaNuevo = iva ? ivaDe(monto) : 0
  const campos = {
    tipo: 'cargo',
    monto: redondear2(monto + ivaNuevo),
    iva: ivaNuevo,
    nota: concepto,
    texto_captura: texto,
  }
  await registrarOperacion({
    tipo: 'cliente.cargo',
    registro: id,
    descripcion: `Corregir cargo ${formatearDinero(monto)}`,
    filas: [{ tabla: 'abonos', id, campos }],
  })
}

/** Takes a line away: a charge is no longer owed, a payment is owed again and its money given back, goods are in stock again. */
export async function quitarRenglon(
  renglon: RenglonCinta,
  _permiso: Permiso<'acc.ventas.ajustar_saldo'> | Permiso<'acc.ventas.eliminar_abono'>,
): Promise<void> {
  const { id, monto, metodoPago, enSaldo } = renglon
  if (enSaldo) throw new ErrorExplicado(SALDO)
  await exigirLibres([renglon])
  await registrarOperacion({
    tipo: monto > 0 ? 'cliente.cargo' : 'venta.abono',
    registro: id,
    descripcion: `Quitar renglón de ${formatearDinero(monto)}`,
    ...unirPartes([
      {
        enEquipo(tx) {
          if (metodoPago) anotarAbonoEliminado(tx, abonoDeRenglon(renglon), 'la cinta')
        },
        filas: [{ tabla: 'abonos', id, campos: { borrado_en: isoUtc() } }],
      },
      ...devolverArticulo(renglon),
    ]),
  })
}
