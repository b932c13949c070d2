import { uuidDeNombre } from '#data/database/ids'
import { obtenerCampanas } from './ListaCampanas'
import type { Promocion } from './Promocion'

/** Off everything, unless `datos` say more; under the same title it is the same campaign again. */
export function guardarCampana(titulo: string, datos: Partial<Promocion>): Promise<Promocion> {
  const lista = obtenerCampanas()
  return lista.guardar(lista.nuevo({ idUuid: uuidDeNombre(titulo), titulo, alcance: 'todos', ...datos }))
}
