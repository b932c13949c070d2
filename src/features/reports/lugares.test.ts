/*
 * Checks that each route listed opens for a profile with every known right and closes once the
 * rights beside it are taken away. The bare import of the places comes first because it is there
 * for its side effect alone.
 */
import '#app/lugares'
import { expect, it } from 'vitest'
import { clavesConocidas } from '#features/access/rights/catalogoPermisos'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { rutaPermitidaPorGuardas } from '#nav/routes/lugares'

it.each([
  ['/panel-saldos-negocio', ['acc.reportes.saldos']],
  ['/mas-vendidos', ['acc.reportes.mas_vendidos']],
  ['/estado-resultados', ['acc.reportes.utilidad']],
  ['/almacen/reportes', ['acc.almacen.reportes']],
  ['/almacen/utilidad-por-lote', ['acc.reportes.utilidad', 'campo.articulos.precio_compra']],
  ['/reportes-dinero', ['acc.reportes.nl', 'acc.reportes.proyecciones', 'acc.reportes.anomalias']],
])('%s is shut to whoever lacks no more than its rights', (ruta, suyos) => {
  const con = (permisos: readonly string[]) => perfilDeJson({ rol: 'VENDEDOR', permisos })
  expect(rutaPermitidaPorGuardas(ruta, con(clavesConocidas))).toBe(true)
  // All of a route's rights go at once, so a row with three of them doesn't tell whether one alone
  // would still open it.
  const quitados = clavesConocidas.filter(clave => !suyos.includes(clave))
  expect(rutaPermitidaPorGuardas(ruta, con(quitados))).toBe(false)
})
