import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/reportes-dinero', pagina: () => import('./money/PantallaDineroIa'), titulo: 'Dinero e IA', icono: 'insights_outlined', abre: 'acc.reportes.nl acc.reportes.proyecciones acc.reportes.anomalias', modulo: 'reportes', busqueda: { titulo: 'Reportes de dinero (Asistente IA)', seccion: 'Reportes', palabras: 'preguntar cuanto vendi proyeccion anomalias inteligencia' } },
  { ruta: '/configuracion-ia', pagina: () => import('./settings/PantallaConfigIa'), titulo: 'Configuración IA', icono: 'auto_awesome_outlined', guardia: 'configuracionIa', claves: '', banderas: ['esSuperAdmin'], ajustes: { orden: 13, titulo: 'Inteligencia artificial', icono: 'auto_awesome', color: '#8E24AA' }, busqueda: { titulo: 'Inteligencia artificial (IA)', seccion: 'Configuración', palabras: 'llaves api motores tickets facturas gemini claude openai' } },
  { ruta: '/demanda-sucursal', pagina: () => import('./demand/PantallaDemandaSucursal'), titulo: 'Demanda por sucursal', icono: 'trending_up_outlined', abre: 'mod.articulos pag.articulos.listar', claves: 'mod.articulos pag.articulos.listar', busqueda: { seccion: 'Productos', palabras: 'que se vende en cada tienda mover mercancia surtir sucursales' } },
]
