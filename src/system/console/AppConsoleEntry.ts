/*
 * Turns log entries into text for people and into flat rows for storage, and reads such rows back.
 * A bad field gets a default instead of making the read fail, and `leerEntradas` then keeps only
 * warnings and errors.
 */
import { isoLocal } from '#data/database/tiempo'
import { leerJson, leerObjetos } from '#data/database/valores'

export type AppConsoleLevel = 'info' | 'warning' | 'error'

export interface AppConsoleEntry {
  readonly id: number
  readonly ts: Date
  readonly level: AppConsoleLevel
  readonly src: string
  readonly msg: string
  /** Trace or other detail. */
  readonly st?: string
}

const ETIQUETAS: Record<AppConsoleLevel, string> = { info: 'INFO', warning: 'WARN', error: 'ERROR' }

/**
 * Characters 11 to 18 of `YYYY-MM-DDTHH:MM:SS` are the time of day.
 */
const formatHeader = ({ ts, level, src, msg }: AppConsoleEntry) =>
  `[${isoLocal(ts).slice(11, 19)}] [${ETIQUETAS[level]}] [${src}] ${msg}`

/** The header and, indented below it, the lines of the trace that say something. */
export function formatEntry(entrada: AppConsoleEntry): string {
  const traza = (entrada.st ?? '')
    .split('\n')
    .map(linea => linea.trimEnd())
    .filter(Boolean)
    .map(linea => `    ${linea}`)
  return [formatHeader(entrada), ...traza].join('\n').trimEnd()
}

export const entradaAJson = ({ id, ts, level, src, msg, st }: AppConsoleEntry) => ({
  id,
  ts: isoLocal(ts),
  lv: level,
  src,
  msg,
  st,
})

/**
 * An id of "12" reads as 12, but "1.5" as 0, and an unreadable time becomes now. An unknown level
 * becomes `info`, so `leerEntradas` drops that row.
 */
function leerEntrada(fila: Record<string, unknown>): AppConsoleEntry {
  const ts = new Date(String(fila.ts))
  return {
    id: /^\s*[-+]?\d+\s*$/.test(String(fila.id)) ? Number(fila.id) : 0,
    ts: Number.isNaN(ts.getTime()) ? new Date() : ts,
    level: fila.lv === 'warning' || fila.lv === 'error' ? fila.lv : 'info',
    src: String(fila.src ?? 'App'),
    msg: String(fila.msg ?? ''),
    st: fila.st == null ? undefined : String(fila.st),
  }
}

/** The stored warnings and errors; whatever isn't one is skipped. */
export const leerEntradas = (json: unknown): AppConsoleEntry[] =>
  leerObjetos(leerJson(json))
    .map(leerEntrada)
    .filter(({ level }) => level !== 'info')
