import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/historial-ventas', titulo: 'Historial ventas', icono: 'history_rounded', modulo: 'historial_ventas', tab: 'venta', claves: 'pag.ventas.historial pag.ventas.crear pag.ventas.cobranza', pagina: () => import('./history/SeccionVentas'), atajo: { tecla: 'F5', etiqueta: 'Historial' }, mosaico: { orden: 9, titulo: 'Historial de ventas' }, busqueda: { titulo: 'Historial de ventas', seccion: 'Ventas', palabras: 'anteriores cortes tickets notas remision remisiones facturas devolucion cancelar reimprimir' } },
  { ruta: '/historial-cortes', pagina: () => import('./cash/PantallaHistorialCortes'), titulo: 'Historial cortes', icono: 'point_of_sale_outlined', abre: 'acc.ventas.ver_todas acc.reportes.historial_cortes', modulo: 'historial_cortes', mosaico: { orden: 10, titulo: 'Historial de cortes', claves: 'acc.ventas.ver_todas' }, busqueda: { titulo: 'Historial de cortes de caja', seccion: 'Ventas', palabras: 'corte cortes caja dinero arqueo entrega entregar cierre turno cuanto vendi fondo morralla meter' } },
  { ruta: '/abonos-venta', titulo: 'Abonos', icono: 'payments_outlined', abre: 'mod.cobranza pag.ventas.cobranza acc.ventas.cobrar', modulo: 'cobranza', banderas: ['cobra'], pagina: () => import('#features/sales/payments/PantallaAbonosVenta') },
]
