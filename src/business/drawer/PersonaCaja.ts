import { USUARIO_DUENO } from '#data/session/EstadoSesion'
import { esCuentaDelDueno } from '#data/session/esCuentaDelDueno'
import { buscarOpcional } from '#registry'

/** Who took money, spent it or handed it over, as rows keep him. */
export interface PersonaCaja {
  /** 0 where he has none; the sellers of this device alone have numbers below it. */
  readonly idUsuario: number
  readonly usuario: string
  readonly nombre: string
  /** The shop's owner: he may have worked here before he had an account. */
  readonly dueno?: true
}

/** Whose money: a seller's own. */
export type DeQuien = Pick<PersonaCaja, 'idUsuario' | 'usuario'>

/** Whoever works at this till now. */
export function personaActual(): PersonaCaja {
  const sesion = buscarOpcional('EstadoSesion')
  const { idUsuario = 0, usuario = '', nombreCompleto = '' } = sesion?.usuarioActual ?? {}
  // A seller's sales may go to the cloud through the owner's session.
  return { idUsuario, usuario, nombre: nombreCompleto, ...(esCuentaDelDueno() && { dueno: true }) }
}

const DUENO = 'dueño'

/**
 * Tells people apart by their numbers; where a row has none, by the name he signs in with, and without one it is the owner,
 * whatever he was called when he did it.
 */
export function clavesDePersonas(personas: readonly PersonaCaja[]): (quien: DeQuien) => string | number {
  const duenos = new Set<number>()
  const numeros = new Map<string, number>()
  for (const { idUsuario, usuario, dueno } of personas) {
    if (idUsuario && dueno) duenos.add(idUsuario)
    if (idUsuario && usuario) numeros.set(usuario, idUsuario)
  }
  return ({ idUsuario, usuario }) => {
    const numero = idUsuario || numeros.get(usuario) || 0
    if (duenos.has(numero) || (!numero && (!usuario || usuario === USUARIO_DUENO))) return DUENO
    return numero || usuario
  }
}

/** What he is called in lists and on paper. */
export const nombreDePersona = ({ nombre, usuario }: Pick<PersonaCaja, 'nombre' | 'usuario'>): string =>
  nombre.trim() || usuario.trim() || 'Usuario'
