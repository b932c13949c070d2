import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/', pagina: () => import('#shell/PantallaShell') },
  { ruta: '/menu-principal-ventas', icono: 'point_of_sale_outlined', guardia: 'menuVentas', modulo: 'historial_ventas', tab: 'venta', claves: 'pag.ventas.historial pag.ventas.crear pag.ventas.cobranza', busqueda: { titulo: 'Menú principal de ventas', seccion: 'Historial de ventas', palabras: 'menu opciones caja mostrador' } },
]
