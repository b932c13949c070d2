/*
 * Turns the person chosen in a list's filter into the starting values of a new sheet.
 */
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import type { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import type { Hoja } from '../ListaHojas'

/** Who looks at a colleague's sheets adds one for him. */
export function nuevaSegunFiltro(
  lista: Pick<ListaFiltrada<Hoja>, 'elecciones' | 'valorElegido'>,
): Partial<Hoja> {
  const eleccion = lista.elecciones.find(({ clave }) => clave === 'persona')
  const elegido = eleccion && lista.valorElegido(eleccion)
  // The label of one's own sheets is no idUuid and matches nobody; neither does undefined, where
  // the list has no person filter.
  const colega = obtenerListaUsuarios().colegas.find(({ idUuid }) => idUuid === elegido)
  return colega ? { persona: colega.idUuid } : {}
}
