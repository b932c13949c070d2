import { runInAction } from 'mobx'

/** So often the lists on the screen follow while very much is written. */
const CADA_MS = 2000

const trabajos = new Set<Promise<void>>()
let reloj: ReturnType<typeof setTimeout> | undefined
const porAvisar = new Set<() => void>()

function avisarPendientes() {
  clearTimeout(reloj)
  reloj = undefined
  const avisos = [...porAvisar]
  porAvisar.clear()
  runInAction(() => {
    for (const avisar of avisos) avisar()
  })
}

/**
 * Work that writes thousands of records, a few at a time, while somebody waits for its end. Each open page that filters and
 * orders them would do so after every portion, which takes longer than the writing.
 */
export async function enMasa<T>(trabajar: () => Promise<T>): Promise<T> {
  let terminar = () => {}
  const trabajo = new Promise<void>(seguir => {
    terminar = seguir
  })
  trabajos.add(trabajo)
  try {
    return await trabajar()
  } finally {
    trabajos.delete(trabajo)
    terminar()
    if (!trabajos.size) avisarPendientes()
  }
}

/** For what nobody waits for. */
export async function sinMasa(): Promise<void> {
  while (trabajos.size) await Promise.all(trabajos)
}

/** Tells of a change, at once or with the next ones; pass the same function each time. */
export function avisarCambio(avisar: () => void): void {
  if (trabajos.size) {
    porAvisar.add(avisar)
    reloj ??= setTimeout(avisarPendientes, CADA_MS)
  } else avisar()
}
