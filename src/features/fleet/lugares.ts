import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/flota', titulo: 'Flota', icono: 'local_shipping_outlined', abre: 'mod.flota pag.flota.unidades pag.flota.hoja_dia', modulo: 'flota', claves: 'mod.flota pag.flota.hoja_dia pag.flota.unidades', mosaico: { orden: 7 }, busqueda: { titulo: 'Flota y unidades', seccion: 'Operaciones', palabras: 'vehiculos camionetas choferes gasolina kilometraje' }, pagina: () => import('./PantallaFlota') },
  { ruta: '/crm-monitoreo', titulo: 'CRM monitoreo', icono: 'my_location_outlined', abre: 'mod.monitoreo pag.monitoreo.mapa', modulo: 'monitoreo', claves: 'mod.monitoreo', mosaico: { orden: 6, titulo: 'Monitoreo' }, busqueda: { titulo: 'Monitoreo en vivo (GPS)', seccion: 'Operaciones', palabras: 'mapa ubicacion vendedores empleados rastreo' }, pagina: () => import('./monitor/PantallaMonitoreo') },
  { ruta: '/gps-log', titulo: 'Consola GPS', icono: 'gps_fixed', ajustes: { orden: 20, titulo: 'Consola GPS', icono: 'gps_fixed', color: '#C62828' }, busqueda: { titulo: 'Consola GPS', seccion: 'Configuración', palabras: 'ubicacion registro rastreo satelite fallas' }, pagina: () => import('./gps-log/PantallaConsolaGps') },
]
