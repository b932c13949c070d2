import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { tienePermiso } from '#nav/access/permisos'

/** The right to see that of the others, and to change it. */
type Trabajo = 'pag.crm.agenda.equipo' | 'pag.crm.hojas.equipo' | 'pag.tareas.equipo'

/** Whether whoever works here may see and change what is somebody else's. */
export const veEquipo = (trabajo: Trabajo): boolean => tienePermiso(trabajo)

/** What names nobody is everybody's. */
export const esParaMi = (persona: string): boolean => !persona || obtenerListaUsuarios().esMio(persona)

/** Whose it is, as a list says it. */
export const nombreEncargado = (persona: string): string =>
  persona ? obtenerListaUsuarios().nombreDe(persona) : 'Todos'

interface Encargada {
  readonly persona: string
  readonly creador: string
}

/** Whose it is, who gave it to him, and who runs the team. */
export const puedeCambiar = ({ persona, creador }: Encargada, trabajo: Trabajo): boolean =>
  esParaMi(persona) || (creador !== '' && obtenerListaUsuarios().esMio(creador)) || veEquipo(trabajo)

/** Asked where something is written: its page can be reached by many roads. */
export function exigirSuyo(persona: string, trabajo: Trabajo): void {
  if (esParaMi(persona) || veEquipo(trabajo)) return
  throw new ErrorExplicado(`Es de ${obtenerListaUsuarios().nombreDe(persona)}: pídele a él el cambio.`)
}
