import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/ayuda', icono: 'help_outline', ajustes: { orden: 16, titulo: 'Ayuda', icono: 'help', color: '#0097A7' }, busqueda: { titulo: 'Ayuda y recorridos', seccion: 'Ayuda', palabras: 'tutorial soporte manual guia como se usa preguntas novedades recorrido teclas atajos teclado' }, pagina: () => import('./help/PantallaAyuda') },
  { ruta: '/consola-sistema', icono: 'terminal_outlined', ajustes: { orden: 19, titulo: 'Consola del sistema', icono: 'terminal', color: '#37474F' }, busqueda: { titulo: 'Consola del sistema', seccion: 'Configuración', palabras: 'errores registro soporte fallas diagnostico' }, pagina: () => import('./console/PantallaConsola') },
]
