import type { BaseAbierta } from '#platform/BaseSqlite'
import type { Cambios } from './Cambios'
import { guardarEspejo, leerEspejo } from './espejo'
import { type CambioFila, claveDeFila } from './filasPendientes'

/** Takes in rows of a table that this device also keeps in one of its own. `preparar` runs before the first ones come. */
export interface Receptor {
  preparar?(): Promise<unknown>
  recibir(tx: Cambios, filas: readonly CambioFila[]): void
  /** The whole row as the cloud would have it, for who brings only a part of it. */
  fila?(id: string): CambioFila['campos'] | undefined
  /** Runs when all that came together is here; `releer` asks once more what the cloud has in this table. */
  terminar?(releer: () => Promise<unknown>): Promise<unknown>
  /** The table that lists follow. */
  tabla: string
}

/** Several areas that take in rows of one table. */
export const juntarReceptores = (...receptores: readonly [Receptor, ...Receptor[]]): Receptor => ({
  tabla: receptores[0].tabla,
  preparar: () => Promise.all(receptores.map(receptor => receptor.preparar?.())),
  recibir(tx, filas) {
    for (const receptor of receptores) receptor.recibir(tx, filas)
  },
})

export type Receptores = Readonly<Record<string, Receptor>>

export const receptorDe = (receptores: Receptores, tabla: string): Receptor | undefined =>
  Object.hasOwn(receptores, tabla) ? receptores[tabla] : undefined

export async function terminarRecepcion(
  receptores: Receptores,
  releer: (tabla: string) => Promise<unknown> = async () => {},
): Promise<void> {
  for (const [tabla, receptor] of Object.entries(receptores)) await receptor.terminar?.(() => releer(tabla))
}

/** Rows of any tables, each to where this device keeps it. */
export function escribirFilas(tx: Cambios, filas: readonly CambioFila[], receptores: Receptores): void {
  const porTabla = new Map<string, CambioFila[]>()
  for (const fila of filas) porTabla.set(fila.tabla, [...(porTabla.get(fila.tabla) ?? []), fila])
  for (const [tabla, suyas] of porTabla) {
    const receptor = receptorDe(receptores, tabla)
    if (receptor) receptor.recibir(tx, suyas)
    else guardarEspejo(tx, suyas)
  }
}

/** To be awaited before `enTurno`: a list that is being read anew needs a turn itself, and both would wait for ever. */
export async function prepararReceptores(receptores: Receptores, tablas: Iterable<string>): Promise<void> {
  for (const tabla of new Set(tablas)) await receptorDe(receptores, tabla)?.preparar?.()
}

/** What this device knows of these rows. */
export async function leerDeAqui(
  base: BaseAbierta,
  filas: readonly CambioFila[],
  receptores: Receptores,
): Promise<(CambioFila['campos'] | undefined)[]> {
  await prepararReceptores(
    receptores,
    filas.map(({ tabla }) => tabla),
  )
  return leerPreparadas(base, filas, receptores)
}

/** The same within a turn, where `prepararReceptores` came before. */
export async function leerPreparadas(
  base: BaseAbierta,
  filas: readonly CambioFila[],
  receptores: Receptores,
): Promise<(CambioFila['campos'] | undefined)[]> {
  const enEspejo = await leerEspejo(base, filas)
  return filas.map(
    fila => receptorDe(receptores, fila.tabla)?.fila?.(fila.id) ?? enEspejo.get(claveDeFila(fila)),
  )
}
