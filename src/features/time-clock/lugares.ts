import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/registro-jornada', titulo: 'Registro de jornada', icono: 'how_to_reg_outlined', modulo: 'registro_jornada', mosaico: { orden: 34, color: '#388e3c' }, busqueda: { seccion: 'Registro de jornada', palabras: 'jornada checar entrada salida llego tarde retardo falto pin kiosco zuzored empleado' }, pagina: () => import('./PantallaJornada') },
  { ruta: '/horas-trabajadas', titulo: 'Horas trabajadas', icono: 'schedule', modulo: 'registro_jornada', abre: 'mod.usuarios acc.usuarios.admin', claves: 'mod.usuarios acc.usuarios.admin', busqueda: { seccion: 'Registro de jornada', palabras: 'nomina sueldo pagar quincena semana turnos asistencia empleados' }, pagina: () => import('./hours/PantallaHoras') },
]
