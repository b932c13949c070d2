import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { leerLista } from '#data/database/valores'
import { catalogoPermisos } from './catalogoPermisos'

export async function textoPermisos(idEmpleado: string, permisos: unknown): Promise<string> {
  const usuarios = obtenerListaUsuarios()
  await usuarios.carga
  const suyos = leerLista(permisos)
  const puede = catalogoPermisos.flatMap(({ entradas }) =>
    entradas.flatMap(({ clave, etiqueta }) => (suyos.includes(clave) ? [etiqueta] : [])),
  )
  const quien = usuarios.nombreDe(idDePersona({ usuario: '', idCuenta: idEmpleado }))
  return `${quien}: ${puede.join(', ') || 'solo lo que su puesto permite'}`
}
