import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/configuracion-ia', titulo: 'Configuración IA', icono: 'auto_awesome_outlined', guardia: 'configuracionIa', claves: '', banderas: ['esSuperAdmin'], ajustes: { orden: 13, titulo: 'Inteligencia artificial', icono: 'auto_awesome', color: '#8E24AA' }, busqueda: { titulo: 'Inteligencia artificial (IA)', seccion: 'Configuración', palabras: 'llaves api motores tickets facturas gemini claude openai' } },
]
