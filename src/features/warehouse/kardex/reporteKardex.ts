import type { MovimientoLibro } from '#data/ledger/leerLibro'
import type { Articulo } from '#features/catalogue/Articulo'
import type { DocumentoReporte } from '#features/documents/DocumentoReporte'
import { buscarOpcional } from '#registry'
import { fechaCorta, formatearCantidad } from '#ui/textos/formato'
import { motivoAjuste, tipoMovimiento } from '../motivos'
import { obtenerIngresos } from '../receipts/ServicioIngresos'

const suma = (cantidades: readonly number[]) => cantidades.reduce((total, cantidad) => total + cantidad, 0)

/** What came in and what went out. */
export function sumarMovimientos(movimientos: readonly MovimientoLibro[]) {
  const cantidades = movimientos.map(({ cantidad }) => cantidad)
  return {
    entradas: suma(cantidades.filter(cantidad => cantidad > 0)),
    salidas: -suma(cantidades.filter(cantidad => cantidad < 0)) + 0,
  }
}

/** "Merma · se cayó la caja", "V-000123": why, in words. */
export const detalleMovimiento = ({ tipo, motivo, nota, documento = '' }: MovimientoLibro) => {
  const papel = tipo.endsWith('_COMPRA')
    ? deIngreso(documento)
    : [documento && buscarOpcional('ListaVentas')?.porUuid(documento)?.folio]
  return [...papel, motivoAjuste(motivo), nota].filter(Boolean).join(' · ')
}

/** From whom it came, and by which paper. */
function deIngreso(documento: string) {
  const { idProveedor = '', referencia = '' } = obtenerIngresos().ingresos.porUuid(documento) ?? {}
  return [buscarOpcional('RepositorioProveedores')?.porUuid(idProveedor)?.nombre, referencia]
}

/** The kardex of a product on paper; `movimientos` oldest first. */
export function reporteKardex(
  { idArticulo, sku, nombre, stock }: Articulo,
  movimientos: readonly MovimientoLibro[],
  periodo: { desde: Date; hasta: Date } | undefined,
): DocumentoReporte {
  const [primero, ultimo] = [movimientos[0], movimientos.at(-1)]
  const { entradas, salidas } = sumarMovimientos(movimientos)
  const clave = sku.trim() || String(idArticulo)
  return {
    titulo: 'KARDEX',
    subtitulo: sku.trim() || `#${idArticulo}`,
    nombreArchivo: `kardex_${clave.replace(/[^\w-]/g, '_')}`,
    encabezados: [
      nombre,
      ...(periodo
        ? [`Del ${fechaCorta(periodo.desde)} al ${fechaCorta(new Date(periodo.hasta.getTime() - 1))}`]
        : []),
    ],
    resumen: [
      ['Saldo inicial', formatearCantidad(primero ? primero.saldo - primero.cantidad : stock)],
      ['Entradas', formatearCantidad(entradas)],
      ['Salidas', formatearCantidad(salidas)],
      ['Saldo final', formatearCantidad(ultimo?.saldo ?? stock)],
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
          tipo: tipoMovimiento(movimiento.tipo),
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
