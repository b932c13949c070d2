import { useEffect } from 'react'
import { useEntrada } from '#nav/routes/pagina'

/**
 * Shows the record to which a reminder or a link has led, once: the next reminder of the same one finds the page elsewhere by
 * then, and must lead there again.
 */
export function useDeAviso(mostrar: (id: string) => unknown): void {
  const entrada = useEntrada()
  const { id } = entrada.consulta
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another record is something new
  useEffect(() => {
    if (!id) return
    const { id: _, ...resto } = entrada.consulta
    entrada.fijarDestino(resto, entrada.argumentos)
    void mostrar(id)
  }, [id, entrada])
}
