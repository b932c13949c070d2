import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/asistente-inicial', icono: 'rocket_launch_outlined', abre: '', claves: '', ajustes: { orden: 15, titulo: 'Asistente inicial', icono: 'rocket_launch', color: '#C2185B' }, pagina: () => import('#features/onboarding/wizard/PantallaAsistenteInicial'), busqueda: { titulo: 'Asistente inicial', seccion: 'Configuración', palabras: 'wizard onboarding bienvenida giro catalogo inicial' } },
]
