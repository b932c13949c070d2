import { baseLocalAbierta } from '#data/database/BaseLocal'
import { alCambiarTabla } from './Cambios'

/** What was made of a small table, kept until the table changes or another business comes in. */
export function recordarTabla<T>(tabla: string, leer: () => Promise<T>): () => Promise<T> {
  let recordado: { base: unknown; valor: Promise<T> } | undefined
  const olvidar = () => {
    recordado = undefined
  }
  alCambiarTabla(tabla, olvidar)
  return () => {
    const base = baseLocalAbierta()
    if (recordado?.base !== base || !recordado) {
      recordado = { base, valor: leer() }
      recordado.valor.catch(olvidar)
    }
    return recordado.valor
  }
}
