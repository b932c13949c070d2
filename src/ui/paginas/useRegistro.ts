import { useRuta } from '#nav/routes/pagina'

/** What every list of records answers. */
export interface ListaRegistros<T> {
  readonly cargada: boolean
  readonly falla?: string
  porUuid(uuid: string): T | undefined
  porNumero(numero: number): T | undefined
}

/**
 * The record that the address of this page names (`abrirRegistro('/actualizar-cliente', cliente)`), as it is now; `undefined`
 * where it names none. Inside an `observer` it follows the list.
 */
export function useRegistro<T extends object>(
  lista: ListaRegistros<T>,
  parametro = 'id',
): T | 'cargando' | 'perdido' | undefined {
  const id = useRuta().consulta[parametro]?.trim()
  if (!id) return undefined
  const registro = /^\d+$/.test(id) ? lista.porNumero(Number(id)) : lista.porUuid(id)
  return registro ?? (lista.cargada || lista.falla ? 'perdido' : 'cargando')
}
