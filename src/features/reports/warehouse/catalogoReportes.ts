/*
 * Describes the warehouse reports as plain data, so a menu can be drawn without loading the code
 * that computes them. Each entry pairs a key and its texts with the questions its report asks;
 * seOfreceReporte then decides by the role in use whether an entry is shown. `as const` keeps the
 * keys as literal types, while `satisfies` still checks the entries against FichaReporte.
 */
import { seVeUtilidad } from '#business/article/visibilidad'
import type { FiltroReporte } from './ParametrosReporte'

/** What there is to choose from, known before any report's code has come. */
export interface FichaReporte {
  /** By it another page opens the report. */
  readonly clave: string
  /**
   * Shown to people, so it may be reworded; the key is what other code refers to.
   */
  readonly titulo: string
  /**
   * One line on what the report contains, also for reading only: it has no effect on filters or
   * access.
   */
  readonly detalle: string
  /**
   * Which fields of the question apply to this report, not their values. An entry that needs no
   * department, such as `sin_movimiento`, just leaves it out, and a name that FiltroReporte lacks
   * fails to compile.
   */
  readonly filtros: readonly FiltroReporte[]
  /** Only for whoever may know what the shop earns. */
  readonly deUtilidad?: true
}

// biome-ignore format: a table
export const fichasReportes = [
  { clave: 'inventario', titulo: 'Inventario general', detalle: 'Todos los artículos con stock, costo y precio', filtros: ['departamento', 'talla'] },
  { clave: 'valorizado', titulo: 'Existencias valorizadas', detalle: 'Valor del inventario a costo y a precio, por departamento', filtros: ['departamento', 'talla'] },
  { clave: 'bajo_stock', titulo: 'Bajo stock', detalle: 'Artículos en o por debajo del mínimo y cuánto falta', filtros: ['departamento'] },
  { clave: 'sin_existencia', titulo: 'Sin existencia / negativos', detalle: 'Artículos en cero o con stock negativo', filtros: ['departamento', 'talla'] },
  { clave: 'ventas', titulo: 'Ventas por periodo', detalle: 'Vendido por artículo, departamento o día', filtros: ['dias', 'departamento', 'agrupar'] },
  { clave: 'utilidad', titulo: 'Utilidad', detalle: 'Ganancia y margen por artículo o departamento', filtros: ['dias', 'departamento', 'agrupar'], deUtilidad: true },
  { clave: 'mas_vendidos', titulo: 'Más vendidos', detalle: 'Ranking de artículos por piezas vendidas', filtros: ['dias', 'tope'] },
  { clave: 'sin_movimiento', titulo: 'Sin movimiento', detalle: 'Con stock pero sin ventas en el periodo', filtros: ['dias'] },
  { clave: 'ingresos', titulo: 'Ingresos de mercancía', detalle: 'Compras recibidas por periodo y proveedor', filtros: ['dias', 'proveedor', 'detalle'] },
  { clave: 'hoja_conteo', titulo: 'Hoja de conteo', detalle: 'Lista por ubicación con columnas para escribir lo contado', filtros: ['departamento', 'talla', 'ciego'] },
  { clave: 'a_fecha', titulo: 'Inventario a una fecha', detalle: 'Cuánto había al cierre de un día pasado', filtros: ['fecha', 'departamento'] },
  { clave: 'rotacion', titulo: 'Rotación de inventario', detalle: 'Veces que se vendió el inventario y días de cobertura', filtros: ['dias', 'departamento'], deUtilidad: true },
  { clave: 'historial_precios', titulo: 'Historial de costos y precios', detalle: 'Cambios de costo (compras) y de precio de venta', filtros: ['dias'] },
] as const satisfies readonly FichaReporte[]

/** Whether whoever works here may see it. */
export const seOfreceReporte = ({ deUtilidad }: FichaReporte): boolean => !deUtilidad || seVeUtilidad()
