/*
 * Pairs each report of the catalogue with the function that builds its document, so that a caller
 * can show the entry and run its `hacer` from one object. The pairs are made once on load.
 */
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { type FichaReporte, fichasReportes, seOfreceReporte } from './catalogoReportes'
import type { Preguntado } from './ParametrosReporte'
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

type Hacer = (de: Preguntado) => DocumentoReporte | Promise<DocumentoReporte>

export interface TipoReporte extends FichaReporte {
  readonly hacer: Hacer
}

/**
 * Keyed by the catalogue's own `clave` values, the same ones that look up a function below.
 */
const HACER: Readonly<Record<(typeof fichasReportes)[number]['clave'], Hacer>> = {
  inventario: inventarioGeneral,
  valorizado: existenciasValorizadas,
  bajo_stock: bajoStock,
  sin_existencia: sinExistencia,
  ventas: ventasPorPeriodo,
  utilidad,
  mas_vendidos: masVendidos,
  sin_movimiento: sinMovimiento,
  ingresos,
  hoja_conteo: hojaConteo,
  a_fecha: inventarioAFecha,
  rotacion,
  historial_precios: historialPrecios,
}

/**
 * Keeps the catalogue's order.
 */
const TIPOS: readonly TipoReporte[] = fichasReportes.map(ficha => ({ ...ficha, hacer: HACER[ficha.clave] }))

/**
 * Filters anew at each call, so a changed answer of `seOfreceReporte` shows without a reload.
 */
export const tiposOfrecidos = (): readonly TipoReporte[] => TIPOS.filter(seOfreceReporte)
