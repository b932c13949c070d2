import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/menu-reportes', pagina: () => import('./menu/PantallaMenuReportes'), titulo: 'Reportes', icono: 'bar_chart_rounded', abre: 'mod.reportes pag.reportes.menu', modulo: 'reportes', banderas: ['veReportes'], mosaico: { orden: 17, claves: 'mod.reportes pag.reportes.menu' }, busqueda: { titulo: 'Reportes y métricas', seccion: 'Reportes', palabras: 'ganancias utilidad graficas estadisticas cuanto vendi' } },
  { ruta: '/mas-vendidos', titulo: 'Más vendidos', icono: 'trending_up_rounded', abre: 'acc.reportes.mas_vendidos', modulo: 'reportes', pagina: () => import('#features/reports/top-sellers/PantallaMasVendidos'), busqueda: { titulo: 'Productos más vendidos', seccion: 'Reportes', palabras: 'top populares ranking estrella rotacion' } },
  { ruta: '/panel-saldos-negocio', pagina: () => import('./balances/PantallaSaldosNegocio'), titulo: 'Saldos del negocio', icono: 'account_balance_wallet_outlined', abre: 'acc.reportes.saldos', modulo: 'productos', busqueda: { titulo: 'Saldos / reinversión', seccion: 'Productos', palabras: 'inversion ganancia capital dinero recuperar compra' } },
  { ruta: '/estado-resultados', titulo: 'Estado de resultados', pagina: () => import('./income/PantallaEstadoResultados'), icono: 'account_balance_outlined', abre: 'acc.reportes.utilidad', modulo: 'reportes', busqueda: { titulo: 'Estado de resultados', seccion: 'Reportes', palabras: 'utilidad perdidas ganancias gastos contador' } },
]
