/*
 * Puts into one line who an employee is and what a list of permission keys would let him do. The
 * keys are matched with the catalogue first, then made into a policy whose granted faculties are
 * named by their titles, and what neither of them knows is only counted. The three lists are
 * joined in that order behind his name.
 */
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { leerLista } from '#data/database/valores'
import {
  esClaveDeFacultad,
  politicaDesdeClaves,
  tiposAutorizacion,
} from '#data/session/PoliticaAutorizaciones'
import { contar } from '#ui/lists/NombreRegistros'
import { catalogoPermisos, clavesConocidas } from './catalogoPermisos'
import { FACULTADES } from './facultades'

/** All that somebody is to be allowed: whoever confirms it reads each right, also one that this version has no name for. */
export async function textoPermisos(idEmpleado: string, permisos: unknown): Promise<string> {
  const usuarios = obtenerListaUsuarios()
  await usuarios.carga
  // Keys that come twice count once, here and in the number of unknown ones.
  const suyos = new Set(leerLista(permisos).map(String))
  const puede = catalogoPermisos.flatMap(({ entradas }) =>
    entradas.flatMap(({ clave, etiqueta }) => (suyos.has(clave) ? [etiqueta] : [])),
  )
  const politica = politicaDesdeClaves(suyos)
  const facultades = tiposAutorizacion.flatMap(tipo =>
    politica[tipo].puede ? [FACULTADES[tipo].titulo] : [],
  )
  // A key must be foreign to both sources to land here, so that no right is told twice.
  const otros = [...suyos].filter(clave => !clavesConocidas.includes(clave) && !esClaveDeFacultad(clave))
  const sinNombre = otros.length
    ? [`${contar(otros.length, ['permiso', 'permisos'])} que esta versión no conoce`]
    : []
  const quien = usuarios.nombreDe(idDePersona({ usuario: '', idCuenta: idEmpleado }))
  const todo = [...puede, ...facultades, ...sinNombre]
  return `${quien}: ${todo.join(', ') || 'solo lo que su puesto permite'}`
}
