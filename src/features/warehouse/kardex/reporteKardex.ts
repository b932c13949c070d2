/*
 * Turns the ledger movements of one product into a printable kardex: a heading, a summary of what
 * came in and went out, and a table with one row per movement. The balances at both ends are taken
 * from the movements themselves, so these must come oldest first. The Detalle column is put
 * together from the product's size, the paper behind the movement, its reason and its note. Sizes
 * and papers are looked up in lists that other parts of the program hold, so a name or folio that
 * isn't found there is simply left out of the text.
 */
import type { Articulo } from '#business/article/Articulo'
import { detalleVariante } from '#business/article/VarianteProducto'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { proveedorDe } from '#business/supplier/proveedorDe'
import { folioDeUuid } from '#data/database/ids'
import { redondear3 } from '#data/database/valores'
import type { MovimientoLibro } from '#data/ledger/leerLibro'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { nombreConClave } from '#features/autoparts/nombreConClave'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { buscarOpcional } from '#registry'
import { fechaCorta, formatearCantidad } from '#ui/text/formato'
import { motivoMovimiento, tipoMovimiento } from '../motivos'
import { obtenerIngresos } from '../receipts/ServicioIngresos'
import { obtenerDevoluciones } from '../returns/ServicioDevoluciones'

/**
 * Starts from 0, so that an empty list adds up to 0 instead of making reduce throw.
 */
const suma = (cantidades: readonly number[]) => cantidades.reduce((total, cantidad) => total + cantidad, 0)

/** What came in and what went out. */
export function sumarMovimientos(movimientos: readonly MovimientoLibro[]) {
  // Signed quantities: above zero is an entry, below zero an exit. 5, -2 and -1 give entradas 5
  // and salidas 3.
  const cantidades = movimientos.map(({ cantidad }) => cantidad)
  // With no exits the negated sum is -0, and adding 0 turns it into a plain 0, which can neither
  // print as "-0" nor fail an Object.is comparison.
  return {
    entradas: suma(cantidades.filter(cantidad => cantidad > 0)),
    salidas: -suma(cantidades.filter(cantidad => cantidad < 0)) + 0,
  }
}

/** "Merma · se cayó la caja", "M · Rojo · V-000123": of which size, and why, in words. */
export const detalleMovimiento = (movimiento: MovimientoLibro) =>
  [tallaDe(movimiento), ...papelDe(movimiento), motivoMovimiento(movimiento), movimiento.nota]
    .filter(Boolean)
    .join(' · ')

/** Where that is looked up: each is read once somebody asks, and old sales one by one. */
export const fuentesDeDetalle = () => [
  obtenerIngresos().ingresos.todos,
  obtenerDevoluciones().lineas.todos,
  obtenerListaVariantes().todos,
  buscarOpcional('ListaVentas')?.todos,
]

function tallaDe({ variante }: MovimientoLibro) {
  // A movement without a variant, or whose variant isn't in the list, falls back to an empty
  // object, so both values are undefined rather than the destructuring throwing.
  const { talla, color } = (variante && obtenerListaVariantes().porUuid(variante)) || {}
  return detalleVariante(talla, color)
}

/** From whom or to whom, and by which paper. */
function papelDe({ id, tipo, documento = '' }: MovimientoLibro) {
  // Every type with this ending is looked up as a receipt by the movement's document.
  if (tipo.endsWith('_COMPRA')) {
    const ingreso = obtenerIngresos().ingresos.porUuid(documento)
    return ingreso ? [proveedorDe(ingreso), ingreso.referencia] : []
  }
  // Here the movement's own id finds the line of the return, not its document; the folio then
  // comes from the return to which that line belongs.
  if (tipo === 'DEVOLUCION_PROVEEDOR') {
    const linea = obtenerDevoluciones().lineas.porUuid(id)
    return linea ? [proveedorDe(linea), `#${folioDeUuid(linea.idDevolucion)}`] : []
  }
  // Anything else may be a sale. Where no sales list is registered, or the sale isn't in it, this
  // yields an empty value that detalleMovimiento filters out.
  return [documento && buscarOpcional('ListaVentas')?.porUuid(documento)?.folio]
}

/** The kardex of a product in a branch on paper; `movimientos` oldest first. */
export function reporteKardex(
  articulo: Articulo,
  movimientos: readonly MovimientoLibro[],
  periodo: { desde: Date; hasta: Date } | undefined,
  idSucursal?: string,
): DocumentoReporte {
  // The stock of the product serves only where there are no movements: both balances are then the
  // stock as it stands.
  const { idArticulo, sku, stock } = articulo
  const sucursal = lugarDe(idSucursal)
  const [primero, ultimo] = [movimientos[0], movimientos.at(-1)]
  const { entradas, salidas } = sumarMovimientos(movimientos)
  // Each saldo is the balance after its movement, so the opening one is found by undoing the
  // first: a first movement of +5 that left 12 began at 7.
  const [inicial, final] = [primero ? primero.saldo - primero.cantidad : stock, ultimo?.saldo ?? stock]
  // Whoever looks only at what was lost, or searched for a word, would read sums that don't add up.
  const todos = redondear3(inicial + entradas - salidas) === redondear3(final)
  // Whoever chose no days has all of them; what came with a backup has no day.
  const desde = periodo?.desde ?? movimientos.find(({ fecha }) => fecha)?.fecha
  // The end of the period is exclusive. One millisecond less keeps a period that ends at midnight
  // from printing the following day as its last.
  const hasta = periodo ? new Date(periodo.hasta.getTime() - 1) : new Date()
  // A blank sku gives way to the number of the product. In the file name, whatever isn't an
  // unaccented letter, digit, underscore or hyphen becomes an underscore: "AB/12 X" gives
  // kardex_AB_12_X.
  const clave = sku.trim() || String(idArticulo)
  return {
    titulo: 'KARDEX',
    subtitulo: sku.trim() || `#${idArticulo}`,
    nombreArchivo: `kardex_${clave.replace(/[^\w-]/g, '_')}`,
    encabezados: [
      nombreConClave(articulo),
      ...(sucursal ? [`Sucursal: ${sucursal}`] : []),
      ...(desde ? [`Del ${fechaCorta(desde)} al ${fechaCorta(hasta)}`] : []),
    ],
    resumen: [
      ...(todos ? [['Saldo inicial', formatearCantidad(inicial)] as const] : []),
      ['Entradas', formatearCantidad(entradas)],
      ['Salidas', formatearCantidad(salidas)],
      ...(todos ? [['Saldo final', formatearCantidad(final)] as const] : []),
    ],
    secciones: [
      {
        columnas: [
          { etiqueta: 'Fecha', clave: 'fecha', formato: 'fechaHora', ancho: 1.2 },
          { etiqueta: 'Movimiento', clave: 'tipo', formato: 'texto', ancho: 1.4 },
          { etiqueta: 'Detalle', clave: 'detalle', formato: 'texto', ancho: 2.4 },
          { etiqueta: 'Entrada', clave: 'entrada', formato: 'cantidad', ancho: 0.7 },
          { etiqueta: 'Salida', clave: 'salida', formato: 'cantidad', ancho: 0.7 },
          { etiqueta: 'Saldo', clave: 'saldo', formato: 'cantidad', ancho: 0.7 },
          { etiqueta: 'Usuario', clave: 'usuario', formato: 'texto', ancho: 1.1 },
        ],
        filas: movimientos.map(movimiento => ({
          fecha: movimiento.fecha,
          tipo: tipoMovimiento(movimiento),
          detalle: detalleMovimiento(movimiento),
          entrada: movimiento.cantidad > 0 ? movimiento.cantidad : undefined,
          salida: movimiento.cantidad < 0 ? -movimiento.cantidad : undefined,
          saldo: movimiento.saldo,
          usuario: movimiento.usuario,
        })),
      },
    ],
  }
}
