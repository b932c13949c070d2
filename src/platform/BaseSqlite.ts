import type { Oyente, Soltar } from './Sistema'

export type ValorSql = string | number | null | Uint8Array
export type FilaSql = Record<string, ValorSql>

export interface Sentencia {
  sql: string
  args?: readonly ValorSql[]
  /** Runs only when this query gives a row; the answer of a skipped statement is empty. */
  si?: { sql: string; args?: readonly ValorSql[] }
  /** Fails the transaction with this text when the statement changed no row. */
  exigirCambio?: string
}

/** A savepoint: when one of its statements fails, only these are undone and the transaction goes on. */
export interface Punto {
  punto: readonly Sentencia[]
}

export interface RespuestaSentencia {
  cambios: number
  ultimoId: number
  /** The rows of a statement that reads or has RETURNING. */
  filas: FilaSql[]
  /** Why a savepoint was undone. */
  error?: string
}

/**
 * How a file gets its tables. Creation, or all missing steps, run in one transaction with the version. The version alone opens
 * only a file that has it already.
 */
export interface EsquemaSqlite {
  version: number
  /** For a new file: everything, in order. */
  crear?: readonly Sentencia[]
  /** `pasos[k]` leads from version k - 1 to k. */
  pasos?: Readonly<Record<number, readonly Sentencia[]>>
  /** All that is in the file can be made again: nobody waits for the disk, and a power cut may take the last of it. */
  renovable?: true
}

/** How many rows of a long query are read at once: other questions, and sales, find their turn in between. */
export const FILAS_POR_LOTE = 5000

/** An open database file. Every confirmed write survives a crash of page, host or machine. */
export interface BaseAbierta {
  readonly archivo: string
  consultar<F = FilaSql>(sql: string, args?: readonly ValorSql[]): Promise<F[]>
  /** What a report reads through all years: nobody waits for it with a sale, where the machine can do two things at once. */
  resumir<F = FilaSql>(sql: string, args?: readonly ValorSql[]): Promise<F[]>
  /**
   * The rows of a long query a few at a time, so that neither the page nor a sale waits for all of them. `sql` gives
   * one column the name `clave`, asks for rows with `clave > ?`, `desde` at first, and orders by it. Rows in a damaged
   * part of the file are passed over.
   */
  recorrer<F = FilaSql>(sql: string, desde: ValorSql, args?: readonly ValorSql[]): AsyncIterable<F[]>
  ejecutar(sql: string, args?: readonly ValorSql[]): Promise<RespuestaSentencia>
  /** All or nothing; travels as one message, so nothing slips in between and nothing stays half open. */
  transaccion(pasos: readonly (Sentencia | Punto)[]): Promise<RespuestaSentencia[]>
  cerrar(): Promise<void>
}

/** A whole and checked copy of a file, one for each day. */
export interface CopiaBase {
  /** Local day, as in "2026-03-31". */
  dia: string
  creadaMs: number
  bytes: number
}

/** `alDia`: there is one of the last hours. `sinEspacio`: the disk is too full to keep another one. */
export type ResultadoCopia = 'hecha' | 'alDia' | 'danada' | 'sinEspacio'

export interface Recuperacion {
  /** Rows that could still be read in the damaged file … */
  leidas: number
  /** … and those that only the copy had. */
  deCopia: number
  /** Tables of which something couldn't be read. */
  incompletas: readonly string[]
  /** What was saved last is there, but not all of it can be relied on. */
  ultimoDudoso?: true
  copia?: CopiaBase
}

/** The database files of this program. Names are plain file names, never paths. */
export interface BaseSqlite {
  /**
   * Fails with `ErrorBaseNueva` when the file is newer than the schema, and leaves it untouched; with
   * `ErrorBaseDanada` when it can't be read, or is gone or empty where there was one; with `ErrorFaltanPasos` when it
   * lacks tables that the schema doesn't tell how to make.
   */
  abrir(archivo: string, esquema: EsquemaSqlite): Promise<BaseAbierta>
  /** The checked copies of that file, the newest first. */
  copias(archivo: string): Promise<CopiaBase[]>
  /** Makes the copy of today, also while the file is in use, and finds out whether the file is still whole. */
  copiar(archivo: string): Promise<ResultadoCopia>
  /**
   * Puts a whole file in the place of a damaged, empty or lost one: what can still be read, and the newest copy for
   * the rest. The damaged one is kept beside the copies. The file must be closed.
   */
  recuperar(archivo: string): Promise<Recuperacion>
  /** A whole copy under another name, also of a file in use. */
  duplicar(origen: string, destino: string): Promise<void>
  /** Puts the first file in the place of the second, in one step. The second is kept beside its copies. */
  reemplazar(origen: string, destino: string): Promise<void>
  /** Tells of an open file in which something couldn't be read and was passed over. */
  alEncontrarDano(oyente: Oyente<string>): Soltar
  listar(): Promise<{ archivo: string; bytes: number }[]>
  /** Takes what is still in the write-ahead log along. False when the target already holds data. */
  mover(origen: string, destino: string): Promise<boolean>
  borrar(archivo: string): Promise<void>
}

export class ErrorBaseNueva extends Error {
  override name = 'ErrorBaseNueva'
}

/** The file is new or of an older version, and only today's version was named. It stays as it is. */
export class ErrorFaltanPasos extends Error {
  override name = 'ErrorFaltanPasos'
}

export class ErrorBaseDanada extends Error {
  override name = 'ErrorBaseDanada'
}

/** The disk takes nothing: it is full, broken or not ours. The message says what the user can do. */
export class ErrorDisco extends Error {
  override name = 'ErrorDisco'
}
