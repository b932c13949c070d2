/*
 * Checks the icon that `iconoPorTitulo` picks for a title.
 */
import { expect, it } from 'vitest'
import { iconoPorTitulo } from './iconoPorTitulo'

// 'Traspasos' alone gives the warehouse, 'Traspaso entre sucursales' the store: such rows pin
// which word wins.
it.each([
  ['Configuración de impresora', 'print_outlined'],
  ['Reportes de almacén', 'bar_chart_rounded'],
  ['Historial de cortes', 'receipt_long_outlined'],
  ['Traspaso entre sucursales', 'store_outlined'],
  ['Traspasos', 'warehouse_outlined'],
  ['CRM', 'folder_shared_outlined'],
  ['Expediente del cliente', 'people_outline_rounded'],
  ['  ', 'apps_rounded'],
])('%s: %s', (titulo, icono) => {
  expect(iconoPorTitulo(titulo)).toBe(icono)
})
