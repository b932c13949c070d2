import { esUuid, fechaDeUuid, uuidONulo } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import {
  leerBandera,
  leerFechaFlexible,
  leerNumero,
  leerRealFlexible,
  leerTexto,
  textoONulo,
} from '#data/database/valores'
import type { CambioFila } from '../sync/filasPendientes'
import { PARTES_ARTICULO } from './cuentasDeArticulo'
import { debidoDeCompra } from './debidoDeCompra'
import { asientosDePrimeras } from './primerasExistencias'

type Campos = Readonly<Record<string, unknown>>

/** Why and where, for kardex and account statement. */
interface DetalleAsiento {
  /** As "SALIDA_VENTA", "AJUSTE_MAS", "ABONO". */
  tipo?: string
  /** UUID of the sale, purchase … */
  documento?: string
  motivo?: string
  nota?: string
  usuario?: string
  /** In UTC. */
  fecha?: string
  /** What one piece cost the shop at that time, without VAT. */
  costo?: number
  /** UUID of the branch where it happened. */
  sucursal?: string
}

/**
 * By how much one row changes the stock of a product or what somebody owes. Members left out stay as they are in the
 * ledger: a changed row may hold only some columns.
 */
export interface Asiento extends DetalleAsiento {
  /** UUID of the row that counts. */
  id: string
  /** "articulo", "cliente" … */
  cuenta: string
  /** UUID of the product or customer; empty when the row names none. */
  de?: string
  cantidad?: number
  /** False once the row counts no longer. */
  vale?: boolean
  /** The table of the document whose state decides whether this line counts. */
  lineaDe?: string
  /** Of a line that its document has no longer: since when. */
  quitada?: string
  /** Of a line that joined its document later: it has a date of its own. */
  agregada?: boolean
}

/**
 * What `linea` says of a row: it counts as its document does, and on its date. One that joined it later has a date of its own, and
 * one that was taken out was there until then, whatever becomes of the document.
 */
export const [LINEA, AGREGADA, QUITADA] = [1, 2, 4] as const

/** Whether the lines of a document count. */
export interface EstadoDocumento {
  tabla: string
  documento: string
  vale: boolean
  fecha?: string
  cancelado: boolean
  canceladoEn?: string
}

const sinBorrar = ({ borrado_en }: Campos) => leerTexto(borrado_en).trim() === ''
const esCargo = ({ tipo }: Campos) => leerTexto(tipo).toLowerCase().includes('cargo')
const importe = ({ monto, importe, cantidad }: Campos) => leerNumero(monto ?? importe ?? cantidad)

/** Documents, the states in which their lines count, and the column of their date. */
export const documentos: Record<string, { estados: readonly string[]; fecha: string }> = {
  ventas: { estados: ['cerrada', 'cerrado', 'confirmada'], fecha: 'fecha_venta' },
  compras: { estados: ['recibida', 'recibido', 'cerrada'], fecha: 'fecha_compra' },
}

interface Regla {
  cuenta: string | ((campos: Campos) => string)
  /** The column that names the product or customer … */
  columnaTitular: string
  /** … and those of which one has the amount. */
  monto: readonly string[]
  cantidad: (campos: Campos) => number
  tipo: (campos: Campos) => string
  documento?: string | ((campos: Campos) => unknown)
  lineaDe?: string
  fecha?: string
  /** Of rows that mostly count for nothing, those that do. */
  cuando?: (campos: Campos) => boolean
  /** Also when it is deleted: the cloud counts it on, and what takes it back is a row of its own. */
  aunBorrada?: true
}

const deArticulo = { cuenta: 'articulo', columnaTitular: 'id_producto', monto: ['cantidad'] }
const deCliente = { cuenta: 'cliente', columnaTitular: 'id_cliente' }
/** What the shop owes. */
const deProveedor = { cuenta: 'proveedor' }

/** The account of the ledger that holds the money kept for customers. */
export const SALDO_FAVOR = 'saldo_favor'
/** The "tipo_titular" of a row of "movimientos_deuda" that moves it: what the shop owes to somebody who buys. */
export const TITULAR_CLIENTE = 'CLIENTE'
const entra = ({ cantidad }: Campos) => leerNumero(cantidad)
const sale = ({ cantidad }: Campos) => -leerNumero(cantidad)

/** The tables of the cloud whose rows count. */
const reglas: Record<string, Regla> = {
  movimientos_inventario: {
    ...deArticulo,
    cantidad: entra,
    tipo: campos => (entra(campos) >= 0 ? 'AJUSTE_MAS' : 'AJUSTE_MENOS'),
    documento: 'id_documento',
    fecha: 'fecha_movimiento',
    aunBorrada: true,
  },
  venta_detalle: {
    ...deArticulo,
    cantidad: sale,
    tipo: () => 'SALIDA_VENTA',
    documento: 'id_venta',
    lineaDe: 'ventas',
  },
  devoluciones: {
    ...deArticulo,
    cantidad: entra,
    tipo: () => 'CANCELACION_VENTA',
    documento: 'id_venta',
    fecha: 'fecha_devolucion',
  },
  compra_detalle: {
    ...deArticulo,
    cantidad: entra,
    tipo: () => 'INGRESO_COMPRA',
    documento: 'id_compra',
    lineaDe: 'compras',
  },
  devoluciones_proveedor: {
    ...deArticulo,
    cantidad: sale,
    tipo: () => 'DEVOLUCION_PROVEEDOR',
    documento: 'id_devolucion',
    fecha: 'fecha_devolucion',
  },
  ventas: {
    ...deCliente,
    monto: ['pago_credito'],
    cantidad: campos => leerNumero(campos.pago_credito),
    tipo: () => 'VENTA',
    documento: 'id',
    fecha: 'fecha_venta',
    // What only invoices a tape is owed there.
    cuando: ({ de_cinta }) => !leerBandera(de_cinta),
  },
  // What there was of a batch before all stations counted it: what has come since counts with its receipt.
  lotes: {
    cuenta: 'lote',
    columnaTitular: 'id',
    monto: ['existencia_inicial'],
    cantidad: ({ existencia_inicial }) => leerNumero(existencia_inicial),
    tipo: () => 'INICIAL',
    documento: 'id_compra',
    lineaDe: 'compras',
    fecha: 'fecha_entrada',
    cuando: ({ existencia_inicial }) => existencia_inicial != null,
  },
  compras: {
    ...deProveedor,
    columnaTitular: 'id_proveedor',
    monto: ['monto_credito', 'saldo', 'a_credito', 'total'],
    cantidad: debidoDeCompra,
    tipo: () => 'COMPRA',
    documento: 'id',
    fecha: 'fecha_compra',
  },
  movimientos_deuda: {
    cuenta: ({ tipo_titular }) => (tipo_titular === TITULAR_CLIENTE ? SALDO_FAVOR : deProveedor.cuenta),
    columnaTitular: 'id_titular',
    monto: ['monto'],
    cantidad: campos =>
      /^(abono|pago)$/i.test(leerTexto(campos.tipo)) ? -leerNumero(campos.monto) : leerNumero(campos.monto),
    tipo: campos => leerTexto(campos.tipo).toUpperCase() || 'CARGO',
    fecha: 'fecha_movimiento',
  },
  abonos: {
    ...deCliente,
    monto: ['monto', 'importe', 'cantidad'],
    cantidad: campos => (esCargo(campos) ? importe(campos) : -importe(campos)),
    tipo: campos => (esCargo(campos) ? 'CARGO' : 'ABONO'),
    // A line of a tape has a subgroup; it may name the invoice that it pays, and is the tape's all the same.
    documento: ({ grupo, id_venta }) => (grupo ? undefined : id_venta),
    fecha: 'fecha_abono',
  },
}

/** Whether rows of this table change stock or debts. Entries of the configuration tell which products were joined. */
export const cuentaEnLibro = (tabla: string) =>
  Object.hasOwn(reglas, tabla) || Object.hasOwn(documentos, tabla) || tabla === 'configuracion'

const buscarEn = <T>(tablas: Record<string, T>, tabla: string) =>
  Object.hasOwn(tablas, tabla) ? tablas[tabla] : undefined

const fechaUtc = (valor: unknown) => {
  const fecha = valor ? leerFechaFlexible(valor) : undefined
  return fecha && isoUtc(fecha)
}

/** Whether a row counts at all, and in which version. */
const VIGENCIA = ['estado', 'cancelada_en', 'borrado_en', 'edicion']

/** Columns by whose change rows of this table count for more, for less, or for nothing. */
export const columnasQueCuentan = (tabla: string): readonly string[] => [
  ...VIGENCIA,
  ...(buscarEn(reglas, tabla)?.monto ?? ['monto']),
]

/** What a row, or the changed columns of one, tell of the document's lines. */
export function estadoDocumento(tabla: string, id: string, campos: Campos): EstadoDocumento | undefined {
  const documento = buscarEn(documentos, tabla)
  if (!documento || !('estado' in campos || 'borrado_en' in campos)) return undefined
  const cerrado =
    !('estado' in campos) || documento.estados.includes(leerTexto(campos.estado).trim().toLowerCase())
  return {
    tabla,
    documento: id,
    vale: cerrado && sinBorrar(campos),
    fecha: fechaUtc(campos[documento.fecha]),
    cancelado: /^\s*cancel/i.test(leerTexto(campos.estado)),
    canceladoEn: fechaUtc(campos.cancelada_en),
  }
}

/** Versions are named when they are made. */
const momentoDeEdicion = (edicion: unknown) => {
  const uuid = uuidONulo(edicion)
  return uuid && fechaDeUuid(uuid)
}

/** Whether its rows count on when they are deleted: whoever tells another cloud or till of the others tells of these, too. */
export const cuentaAunBorrada = (tabla: string): boolean => reglas[tabla]?.aunBorrada === true

/** What a row, or the changed columns of one, change; nothing when rows of that table don't count. */
export function asientosDeFila(tabla: string, id: string, campos: Campos): Asiento[] {
  if (tabla === 'configuracion') return asientosDePrimeras(campos)
  const regla = buscarEn(reglas, tabla)
  const asiento = regla && (regla.cuando?.(campos) ?? true) && asientoSegun(regla, { tabla, id, campos })
  if (!asiento) return []
  if (tabla === 'movimientos_deuda' && 'tipo_titular' in campos) {
    // Whose it is may be told after the row itself, which counted as a debt until then.
    const otra = asiento.cuenta === SALDO_FAVOR ? deProveedor.cuenta : SALDO_FAVOR
    return [asiento, { id, cuenta: otra, de: '' }]
  }
  if (asiento.cuenta !== 'articulo') return [asiento]
  const partes = Object.entries(PARTES_ARTICULO).flatMap(([cuenta, columna]) => {
    const de = uuidONulo(campos[columna])
    // Changed columns don't tell what the row says of the others: its entry, if there is one, changes with them.
    return de || asiento.de === undefined ? { ...asiento, cuenta, de } : []
  })
  return [asiento, ...partes]
}

function asientoSegun(regla: Regla, { tabla, id, campos }: CambioFila): Asiento {
  const conMonto = regla.monto.some(columna => columna in campos)
  const conBorrado = 'borrado_en' in campos
  const borrado = conBorrado && !regla.aunBorrada && !sinBorrar(campos)
  const cantidad = conMonto ? regla.cantidad(campos) : undefined
  const titular = regla.columnaTitular === 'id' ? id : campos[regla.columnaTitular]
  const { documento: de = '' } = regla
  const documento = de === 'id' ? id : uuidONulo(typeof de === 'string' ? campos[de] : de(campos))
  // A batch that came by no receipt counts by itself.
  const lineaDe = tabla === 'lotes' && !documento ? undefined : regla.lineaDe
  return {
    id,
    cuenta: typeof regla.cuenta === 'string' ? regla.cuenta : regla.cuenta(campos),
    de:
      regla.columnaTitular === 'id' || regla.columnaTitular in campos
        ? (uuidONulo(titular) ?? leerTexto(titular).trim())
        : undefined,
    cantidad,
    // Whether a line counts is its document's affair, as long as it is in it.
    vale:
      estadoDocumento(tabla, id, campos)?.vale ??
      (conBorrado && (borrado || !lineaDe) ? !borrado : undefined),
    lineaDe,
    ...(lineaDe && {
      quitada: fechaUtc(campos.borrado_en),
      agregada: esUuid(campos.edicion),
    }),
    tipo: conMonto ? regla.tipo(campos) : undefined,
    documento,
    // What is wasted by cutting is waste.
    motivo: textoONulo(campos.motivo)?.replace(/^merma(_corte)?$/i, 'MERMA'),
    nota: textoONulo(campos.nota),
    usuario: textoONulo(campos.nombre_usuario),
    // Other lines for an old note go out when it gets them: yesterday's kardex stays as it was printed.
    fecha: fechaUtc(lineaDe ? momentoDeEdicion(campos.edicion) : campos[regla.fecha ?? '']),
    costo: leerRealFlexible(campos.costo_unitario),
    sucursal: uuidONulo(campos.id_sucursal),
  }
}
