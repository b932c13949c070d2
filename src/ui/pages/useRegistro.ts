import { useEffect, useState } from 'react'
import { useEntrada, useRuta } from '#nav/routes/pagina'
import { olvidarFormulario } from '../forms/borradores'

/** What every list of records answers. */
export interface ListaRegistros<T> {
  readonly cargada: boolean
  readonly falla?: string
  porUuid(uuid: string): T | undefined
  porNumero(numero: number): T | undefined
  /** Where not all of them are kept in memory: reads these too. */
  traer?(uuids: readonly string[]): Promise<unknown>
}

/** Why there is no record to show: still being read, gone, or the list couldn't be read. */
export type SinRegistro = 'cargando' | 'perdido' | 'ilegible'

/** Of a page that waits for these: where one of them couldn't be read, it would wait for ever. */
export const mientrasSeLeen = (...listas: readonly { readonly falla?: string }[]): SinRegistro =>
  listas.some(({ falla }) => falla) ? 'ilegible' : 'cargando'

/**
 * The record that the address of this page names (`abrirRegistro('/actualizar-cliente', cliente)`), as it is now; `undefined`
 * where it names none. Inside an `observer` it follows the list.
 */
export function useRegistro<T extends object>(
  lista: ListaRegistros<T>,
  parametro = 'id',
): T | SinRegistro | undefined {
  const id = useRuta().consulta[parametro]?.trim()
  /** Which one was asked for beyond what the list held. */
  const [traido, setTraido] = useState<string>()
  const registro = id && (/^\d+$/.test(id) ? lista.porNumero(Number(id)) : lista.porUuid(id))
  const leida = lista.cargada || lista.falla !== undefined
  const porTraer = id && !registro && leida && lista.traer && traido !== id ? id : undefined
  useEffect(() => {
    if (!porTraer) return
    const terminar = () => setTraido(porTraer)
    void lista.traer?.([porTraer]).then(terminar, terminar)
  }, [lista, porTraer])
  const { ruta } = useEntrada()
  const borrado = Boolean(id) && !registro && lista.cargada && !porTraer
  useEffect(() => {
    if (borrado) olvidarFormulario(ruta)
  }, [borrado, ruta])
  if (!id) return undefined
  if (registro) return registro
  if (!leida || porTraer) return 'cargando'
  return lista.falla ? 'ilegible' : 'perdido'
}
