import { seVeCosto } from '#business/article/visibilidad'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import type { FiltroReporte, Preguntado } from './ParametrosReporte'
import {
  bajoStock,
  existenciasValorizadas,
  historialPrecios,
  hojaConteo,
  inventarioAFecha,
  inventarioGeneral,
  sinExistencia,
} from './reportesExistencias'
import { ingresos, masVendidos, rotacion, sinMovimiento, utilidad, ventasPorPeriodo } from './reportesVentas'

export interface TipoReporte {
  /** By it another page opens the report. */
  readonly clave: string
  readonly titulo: string
  readonly detalle: string
  readonly filtros: readonly FiltroReporte[]
  /** Only for whoever may know what goods cost. */
  readonly deCostos?: true
  readonly hacer: (de: Preguntado) => DocumentoReporte | Promise<DocumentoReporte>
}

// biome-ignore format: a table
const TIPOS: readonly TipoReporte[] = [
  { clave: 'inventario', titulo: 'Inventario general', detalle: 'Todos los artículos con stock, costo y precio', filtros: ['departamento', 'talla'], hacer: inventarioGeneral },
  { clave: 'valorizado', titulo: 'Existencias valorizadas', detalle: 'Valor del inventario a costo y a precio, por departamento', filtros: ['departamento', 'talla'], hacer: existenciasValorizadas },
  { clave: 'bajo_stock', titulo: 'Bajo stock', detalle: 'Artículos en o por debajo del mínimo y cuánto falta', filtros: ['departamento'], hacer: bajoStock },
  { clave: 'sin_existencia', titulo: 'Sin existencia / negativos', detalle: 'Artículos en cero o con stock negativo', filtros: ['departamento', 'talla'], hacer: sinExistencia },
  { clave: 'ventas', titulo: 'Ventas por periodo', detalle: 'Vendido por artículo, departamento o día', filtros: ['dias', 'departamento', 'agrupar'], hacer: ventasPorPeriodo },
  { clave: 'utilidad', titulo: 'Utilidad', detalle: 'Ganancia y margen por artículo o departamento', filtros: ['dias', 'departamento', 'agrupar'], deCostos: true, hacer: utilidad },
  { clave: 'mas_vendidos', titulo: 'Más vendidos', detalle: 'Ranking de artículos por piezas vendidas', filtros: ['dias', 'tope'], hacer: masVendidos },
  { clave: 'sin_movimiento', titulo: 'Sin movimiento', detalle: 'Con stock pero sin ventas en el periodo', filtros: ['dias'], hacer: sinMovimiento },
  { clave: 'ingresos', titulo: 'Ingresos de mercancía', detalle: 'Compras recibidas por periodo y proveedor', filtros: ['dias', 'proveedor', 'detalle'], hacer: ingresos },
  { clave: 'hoja_conteo', titulo: 'Hoja de conteo', detalle: 'Lista por ubicación con columnas para escribir lo contado', filtros: ['departamento', 'talla', 'ciego'], hacer: hojaConteo },
  { clave: 'a_fecha', titulo: 'Inventario a una fecha', detalle: 'Cuánto había al cierre de un día pasado', filtros: ['fecha', 'departamento'], hacer: inventarioAFecha },
  { clave: 'rotacion', titulo: 'Rotación de inventario', detalle: 'Veces que se vendió el inventario y días de cobertura', filtros: ['dias', 'departamento'], deCostos: true, hacer: rotacion },
  { clave: 'historial_precios', titulo: 'Historial de costos y precios', detalle: 'Cambios de costo (compras) y de precio de venta', filtros: ['dias'], hacer: historialPrecios },
]

export const tiposOfrecidos = (): readonly TipoReporte[] =>
  TIPOS.filter(({ deCostos }) => !deCostos || seVeCosto())
