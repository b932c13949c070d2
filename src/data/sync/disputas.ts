import { leerFechaFlexible } from '#data/database/valores'
import type { CambioFila } from './filasPendientes'

/**
 * A column that was changed here, and by somebody else. What the cloud took after ours was made holds: it knows when a change
 * came, not when it was made.
 */
export interface Disputa extends Record<string, unknown> {
  campo: string
  ganador: 'servidor' | 'dispositivo'
  valorServidor: unknown
  valorEquipo: unknown
}

/** What waits here for its upload, and when it was done by the cloud's clock. */
interface Nuestra {
  fila: CambioFila
  ms: number
}

const esNumero = (valor: unknown) =>
  typeof valor === 'number' || (valor !== '' && Number.isFinite(Number(valor)))

/** The cloud may write a value in another way than we did. */
const mismo = (a: unknown, b: unknown) => {
  const [una, otra] = [a ?? '', b ?? '']
  if (JSON.stringify(una) === JSON.stringify(otra)) return true
  return (
    typeof una !== 'boolean' && typeof otra !== 'boolean' && esNumero(una) && Number(una) === Number(otra)
  )
}

/** The cloud's row with our unsent changes on top, oldest first, and the columns that others changed as well. */
export function resolverFila({ campos: suyos }: CambioFila, nuestras: readonly Nuestra[]) {
  const campos = { ...suyos }
  const disputas: Disputa[] = []
  const cambioSuyo = leerFechaFlexible(suyos.actualizado_en)?.getTime() ?? Number.NEGATIVE_INFINITY
  for (const campo of new Set(nuestras.flatMap(({ fila }) => Object.keys(fila.campos)))) {
    const deCampo = nuestras.filter(({ fila }) => campo in fila.campos)
    const valorEquipo = deCampo.at(-1)!.fila.campos[campo]
    const valorServidor = suyos[campo]
    const previos = deCampo.map(({ fila }) => fila.antes)
    const disputado =
      campo in suyos &&
      previos.every(antes => antes && campo in antes && !mismo(antes[campo], valorServidor)) &&
      !mismo(valorEquipo, valorServidor)
    const ganador =
      disputado && cambioSuyo > Math.max(...deCampo.map(({ ms }) => ms)) ? 'servidor' : 'dispositivo'
    if (ganador === 'dispositivo') campos[campo] = valorEquipo
    if (disputado) disputas.push({ campo, ganador, valorServidor, valorEquipo })
  }
  return { campos, disputas }
}

/** Our change as it still has to be sent. */
export function trasDisputas(fila: CambioFila, disputas: readonly Disputa[]): CambioFila {
  const [campos, antes] = [{ ...fila.campos }, { ...fila.antes }]
  for (const { campo, ganador, valorServidor } of disputas) {
    if (ganador === 'servidor') delete campos[campo]
    if (campo in antes) antes[campo] = valorServidor
  }
  return { ...fila, campos, antes }
}
