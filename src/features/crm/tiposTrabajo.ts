import { buscarOpcional } from '#registry'

/** What kinds of work a sheet may be about; the order is that of the form. */
// biome-ignore format: a table
export const TIPOS_TRABAJO = {
  SOFTWARE: { nombre: 'Software a la medida', etiqueta: 'SOFTWARE A LA MEDIDA', corta: 'Software', icono: 'memory', color: '#5c6bc0' },
  CAMARAS: { nombre: 'Cámaras CCTV', etiqueta: 'CAMARAS CCTV', corta: 'Camaras CCTV', icono: 'videocam_outlined', color: '#00838f' },
  COMPUTO: { nombre: 'Cómputo', etiqueta: 'COMPUTO', corta: 'Computo', icono: 'computer', color: '#1565c0' },
  COTIZACION: { nombre: 'Cotización', etiqueta: 'COTIZACION', corta: 'Cotizacion', icono: 'request_quote', color: '#6a1b9a' },
  SERVICIOS: { nombre: 'Servicios prestados', etiqueta: 'SERVICIOS PRESTADOS', corta: 'Servicios', icono: 'handyman', color: '#2e7d32' },
} as const

export type TipoTrabajo = keyof typeof TIPOS_TRABAJO

/** With which a new sheet begins: a grocery makes no software. */
export const tipoUsual = (): TipoTrabajo =>
  [undefined, '', 'informatica'].includes(buscarOpcional('ServicioModulos')?.giro) ? 'SOFTWARE' : 'SERVICIOS'

/** To be chosen from. */
export const OPCIONES_TRABAJO = Object.entries(TIPOS_TRABAJO).map(([valor, { etiqueta, icono }]) => ({
  valor: valor as TipoTrabajo,
  etiqueta,
  icono,
}))

/** What older rows say. */
const OTROS_NOMBRES: Readonly<Record<string, TipoTrabajo>> = {
  REPARACION_PC: 'COMPUTO',
  REPARACION_CAMARAS: 'CAMARAS',
  INSTALACION: 'CAMARAS',
  MANTENIMIENTO: 'CAMARAS',
  REPARACION: 'CAMARAS',
  SERVICIOS_PRESTADO: 'SERVICIOS',
  SERVICIOS_PRESTADOS: 'SERVICIOS',
}

export function normalizarTipoTrabajo(texto: string): TipoTrabajo {
  const clave = texto.trim().toUpperCase().replaceAll(' ', '_')
  if (Object.hasOwn(TIPOS_TRABAJO, clave)) return clave as TipoTrabajo
  return Object.hasOwn(OTROS_NOMBRES, clave) ? OTROS_NOMBRES[clave]! : 'COTIZACION'
}
