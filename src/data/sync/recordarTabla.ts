import { createAtom } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { alCambiarTabla, alReleerTablas } from './Cambios'

interface TablaRecordada<T> {
  (): Promise<T>
  /** The same without waiting: nothing before it was first read. Whoever looks at it sees it change. */
  ahora(): T | undefined
}

/** What was made of a small table, kept until the table changes or another business comes in. */
export function recordarTabla<T>(tabla: string, leer: () => Promise<T>): TablaRecordada<T> {
  const aviso = createAtom(tabla)
  let recordado: { base: unknown; valor: Promise<T> } | undefined
  let leido: { base: unknown; valor: T } | undefined

  const recordar = () => {
    const base = baseLocalAbierta()
    if (recordado?.base !== base || !recordado) {
      const valor = leer()
      recordado = { base, valor }
      valor.then(
        tabla => {
          if (recordado?.valor !== valor) return
          leido = { base, valor: tabla }
          aviso.reportChanged()
        },
        () => {
          recordado = undefined
        },
      )
    }
    return recordado.valor
  }
  const olvidar = () => {
    recordado = undefined
    if (leido) recordar().catch(() => {})
  }
  alCambiarTabla(tabla, olvidar)
  alReleerTablas(tablas => tablas.has(tabla) && olvidar())

  return Object.assign(recordar, {
    ahora: () => {
      aviso.reportObserved()
      return leido?.base === baseLocalAbierta() ? leido?.valor : undefined
    },
  })
}
