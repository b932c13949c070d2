import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/sincronizacion', titulo: 'Sincronización', icono: 'cloud_sync_outlined', ajustes: { orden: 17, icono: 'cloud_sync', color: '#1565C0' }, busqueda: { titulo: 'Sincronización manual', seccion: 'Configuración', palabras: 'nube subir bajar respaldo actualizar datos' }, pagina: () => import('./PantallaSincronizacion') },
  { ruta: '/configuracion-red-local', titulo: 'Red local / Servidor', abre: 'mod.empresa pag.empresa.datos', icono: 'dns_outlined', enRedLocal: true, pagina: () => import('#features/sync-status/network/PantallaRedLocal'), ajustes: { orden: 10, icono: 'dns', color: '#00838F' }, busqueda: { titulo: 'Red local y Servidor LAN', seccion: 'Configuración', palabras: 'red local servidor lan ip estacion cajas sin internet conectar celular wifi respaldo' } },
]
