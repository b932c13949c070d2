import type { Cliente } from '#business/customer/Cliente'
import { type AbonoVenta, leerAbonoVenta } from '#business/document/AbonoVenta'
import type { CajaDeCobro } from '#business/drawer/cajaDeCobro'
import { exigirBase } from '#data/database/BaseLocal'
import { asignarNumero } from '#data/database/ids'
import {
  leerFechaFlexible,
  leerJson,
  leerObjeto,
  leerRealFlexible,
  leerTexto,
  redondear2,
} from '#data/database/valores'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { buscar } from '#registry'
import { type SubgrupoPropio, seElimino } from '../ListaSubgrupos'

/** Where a line belongs that names no other subgroup. */
export const OTROS = 'Otros'

/** What he owed before the books began has no line: what he pays of it stands by itself, and lowers nothing else. */
export const SALDO_ANTERIOR = 'Saldo anterior'

/** Goods that a line stands for. */
export interface ArticuloRenglon {
  /** UUID */
  readonly articulo: string
  readonly variante: string
  readonly piezas: number
  /** UUID of what took them out of the stock: a movement and, where they went out of several batches, their document. */
  readonly salida: string
  /** False of a service, and of goods that had left it before. */
  readonly descontado: boolean
}

/** As the line's row keeps them. */
export const camposDeArticulo = ({ articulo, variante, piezas, salida, descontado }: ArticuloRenglon) => ({
  id_producto: articulo,
  id_variante: variante || null,
  piezas,
  id_salida: salida,
  sin_inventario: descontado ? null : true,
})

/** What a customer owes or paid without a note, as it was typed. */
export interface RenglonCinta extends CajaDeCobro {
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
  /** The note whose debt was moved here, by its folio and by its UUID. */
  readonly deNota: string
  readonly uuidNota: string
  readonly articulo?: ArticuloRenglon
  /** UUID of the document on which it was last invoiced; empty for most. See `candadoDe`. */
  readonly factura: string
  /** Of a payment: UUID of the invoiced document that it pays, where one waits for its money (PPD). */
  readonly paga: string
  /** Lines stand in this order. */
  readonly orden: number
  /** It is paid and was put away, with others that come to nothing together. */
  readonly guardado: boolean
  /** Its subgroup was deleted after that. */
  readonly sinGrupo: boolean
  /** The same money stands in his credit balance: without this line he would have it twice. */
  readonly enSaldo: boolean
}

/** The note whose debt was moved here, as far as this device has it. */
export const notaDe = ({ uuidNota }: Pick<RenglonCinta, 'uuidNota'>) =>
  uuidNota ? buscar('ListaVentas').porUuid(uuidNota) : undefined

/** When he bought it, whenever it was moved here. */
export const diaDe = (renglon: Pick<RenglonCinta, 'uuidNota' | 'fecha'>) =>
  notaDe(renglon)?.fechaDocumento ?? renglon.fecha

const UN_CENTAVO = 0.009

/**
 * Lines that were put away together are out of sight as long as they come to nothing: where one of them is taken back, all of
 * them are there again.
 */
export function guardados(renglones: readonly { archivo: string; monto: number }[]): ReadonlySet<string> {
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
       AND (coalesce(s.json ->> '$.id_venta', '') = '' OR coalesce(s.json ->> '$.grupo', '') <> '')
     ORDER BY s.json ->> '$.fecha_abono', l.rowid`,
    [idUuid],
  )
  const leidos = filas.map(leerRenglon)
  const fuera = guardados(leidos)
  return leidos
    .map(({ archivo, ...renglon }) => ({ ...renglon, guardado: fuera.has(archivo) }))
    .sort((uno, otro) => uno.orden - otro.orden)
}

/**
 * A line as it stands now. Fails where that isn't what was shown: another till may have taken it away, and given back what was paid.
 */
export async function exigirRenglon(
  visto: Pick<RenglonCinta, 'id' | 'monto' | 'articulo'>,
): Promise<Omit<RenglonCinta, 'guardado'>> {
  const [fila] = await exigirBase().consultar<{ id: string; cantidad: number; json: string }>(
    `SELECT l.id, l.cantidad, s.json FROM libro l CROSS JOIN sync_hecho s ON s.tabla = 'abonos' AND s.id = l.id
     WHERE l.id = ? AND l.cuenta = 'cliente' AND l.vale = 1 AND s.borradoEn IS NULL`,
    [visto.id],
  )
  const actual = fila && leerRenglon(fila)
  if (actual?.monto !== visto.monto || actual.articulo?.salida !== visto.articulo?.salida)
    throw new ErrorExplicado('Ese renglón cambió mientras tanto. Revísalo otra vez.')
  return actual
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
    iva: ivaDentro(cantidad, leerRealFlexible(fila.iva)),
    concepto,
    captura: leerTexto(fila.texto_captura) || `${redondear2(cantidad)} ${concepto}`.trim(),
    grupo: texto('grupo') || OTROS,
    metodoPago: cantidad < 0 ? texto('forma_pago').toUpperCase() : '',
    fecha,
    cargoAuto: texto('id_cargo_auto'),
    enSaldo: texto('id_saldo_favor') !== '',
    deNota: texto('folio_origen'),
    uuidNota: texto('id_origen'),
    factura: texto('id_factura'),
    paga: texto('id_venta'),
    origenEquipoId: texto('origen_equipo_id'),
    origenNombre: texto('origen_nombre'),
    archivo: texto('archivo'),
    sinGrupo: fila.subgrupo_eliminado === true,
    orden: leerRealFlexible(fila.orden) ?? Number(fecha ?? 0),
    articulo: salida
      ? {
          salida,
          articulo: texto('id_producto'),
          variante: texto('id_variante'),
          piezas: leerRealFlexible(fila.piezas) ?? 0,
          descontado: fila.sin_inventario !== true,
        }
      : undefined,
  }
}

const IVA = 0.16

/** VAT on top of what was typed, to the cent of each line: then all of them come to what is owed. */
export const ivaDe = (neto: number): number => redondear2(neto * IVA)

/** Two tills may have put a line right at once, and the VAT that is told of it be that of another amount: then it has none. */
const ivaDentro = (monto: number, iva = 0): number => (Math.abs(ivaDe(monto - iva) - iva) < 0.015 ? iva : 0)

/** What of a line can bear VAT: what was typed. A shelf price and a note have theirs already, and money has none. */
export const llevaIva = ({
  monto,
  articulo,
  deNota,
  enSaldo,
}: Pick<RenglonCinta, 'monto' | 'articulo' | 'deNota' | 'enSaldo'>) =>
  monto > 0 && !articulo && !deNota && !enSaldo

/**
 * Whether VAT comes on top of what is typed next into a subgroup: as in its lines that are there. Once all are paid and put away, the
 * last of them tells, or what was chosen since.
 */
export function seSumaIva(
  renglones: readonly RenglonCinta[],
  elegido?: Pick<SubgrupoPropio, 'conIva' | 'ivaDesde'>,
): boolean {
  const escritos = renglones.filter(llevaIva)
  const vivos = escritos.filter(({ guardado }) => !guardado)
  if (vivos.length) return vivos.some(({ iva }) => iva > 0)
  const ultimo = escritos.at(-1)
  const deAntes = !elegido?.ivaDesde || (ultimo?.fecha && ultimo.fecha > new Date(elegido.ivaDesde))
  return ultimo && deAntes ? ultimo.iva > 0 : (elegido?.conIva ?? false)
}

/** Subgroups that lines name. One whose lines are all paid and put away is still there, on every till, until somebody deletes it. */
export const gruposDe = (renglones: readonly RenglonCinta[]): string[] =>
  [...new Map(renglones.map(uno => [uno.grupo, uno]))].flatMap(([grupo, ultimo]) =>
    grupo === SALDO_ANTERIOR || seElimino(ultimo) ? [] : grupo,
  )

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
    idVentaAbono: asignarNumero('abono', id),
    [metodoPago ? 'montoAbono' : 'montoDescuento']: Math.abs(monto),
    metodoPago,
    tipoMovimiento: metodoPago ? 'ABONO' : 'DESCUENTO',
    nota: concepto,
  }),
  fechaAbono: fecha,
})

export const sumarRenglones = (renglones: readonly Pick<RenglonCinta, 'monto'>[]): number =>
  redondear2(renglones.reduce((suma, { monto }) => suma + monto, 0))
