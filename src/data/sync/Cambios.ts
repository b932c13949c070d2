import type { FilaSql, RespuestaSentencia, Sentencia, ValorSql } from '#platform/BaseSqlite'

/** Column values by name. `undefined` leaves the column out; true and false are stored as 1 and 0. */
export type FilaLocal = Record<string, ValorSql | boolean | undefined>

/** What one transaction writes. Nothing is written before it is whole. */
export interface Cambios {
  /** Nobody is told what changed: lists are read anew later. */
  readonly callado: boolean
  /** Inserts the row, or replaces the one with its key. */
  guardar(tabla: string, fila: FilaLocal): void
  /** Fails when the key is taken. */
  insertar(tabla: string, fila: FilaLocal): void
  /** Saving the same row a second time changes nothing. */
  insertarSiFalta(tabla: string, fila: FilaLocal, si?: Sentencia['si']): void
  /** The rows that have all values of `donde`. */
  actualizar(tabla: string, campos: FilaLocal, donde: FilaLocal): void
  borrar(tabla: string, donde: FilaLocal): void
  /** An UPDATE of that table which `actualizar` can't put into words. Who follows it gets `ademas` with each row. */
  actualizarCon(tabla: string, sql: string, args: ValorSql[], ademas?: string): void
  /** The same for a DELETE. */
  borrarCon(tabla: string, sql: string, args: ValorSql[]): void
  sql(sentencia: Sentencia): void
}

export interface CambiosTabla {
  /** Rows as they stand in the table now. */
  guardadas: FilaSql[]
  borradas: FilaSql[]
}

type Oyente = (cambios: CambiosTabla) => void
const oyentes = new Map<string, Set<Oyente>>()

/**
 * Tells of the rows of a table that a committed transaction wrote, before anybody else learns that it is done.
 * Statements given as SQL text are not seen. The answer ends it.
 */
export function alCambiarTabla(tabla: string, oyente: Oyente): () => void {
  const deTabla = oyentes.get(tabla) ?? new Set()
  oyentes.set(tabla, deTabla.add(oyente))
  return () => deTabla.delete(oyente)
}

const relectores = new Set<(tablas: ReadonlySet<string>) => void>()

/** Told of tables in which so much was written that they are better read anew. The answer ends it. */
export function alReleerTablas(relector: (tablas: ReadonlySet<string>) => void): () => void {
  relectores.add(relector)
  return () => relectores.delete(relector)
}

export function releerTablas(tablas: ReadonlySet<string>): void {
  for (const relector of relectores) relector(tablas)
}

/** Names come from code, never from data; a wrong one is a fault and must not reach SQL. */
function nombre(texto: string): string {
  if (!/^[A-Za-z_]\w*$/.test(texto)) throw new Error(`Nombre no permitido en SQL: ${texto}`)
  return texto
}

const valorSql = (valor: ValorSql | boolean): ValorSql => (typeof valor === 'boolean' ? Number(valor) : valor)

function partes(fila: FilaLocal) {
  const presentes = Object.entries(fila).filter(([, valor]) => valor !== undefined)
  return {
    columnas: presentes.map(([columna]) => nombre(columna)),
    valores: presentes.map(([, valor]) => valorSql(valor!)),
  }
}

function condicion(donde: FilaLocal) {
  const { columnas, valores } = partes(donde)
  if (!columnas.length) throw new Error('Falta decir qué filas')
  return { sql: columnas.map(c => `${c} IS ?`).join(' AND '), valores }
}

/** What tells rows apart in the tables that somebody follows. */
const cualEs = ({ tabla, localId, uuid, id }: FilaSql): string => `${tabla ?? ''} ${localId ?? uuid ?? id}`

/** Collects the statements, and sorts out afterwards which rows they changed. */
export class CambiosEnTransaccion implements Cambios {
  readonly sentencias: Sentencia[] = []
  private observadas: { paso: number; tabla: string; borrada: boolean }[] = []

  constructor(readonly callado = false) {}

  guardar(tabla: string, fila: FilaLocal) {
    this.poner('INSERT OR REPLACE', tabla, fila)
  }

  insertar(tabla: string, fila: FilaLocal) {
    this.poner('INSERT', tabla, fila)
  }

  actualizar(tabla: string, campos: FilaLocal, donde: FilaLocal) {
    const { columnas, valores } = partes(campos)
    if (!columnas.length) return
    const filtro = condicion(donde)
    const cambios = columnas.map(c => `${c} = ?`).join(', ')
    this.agregar(tabla, `UPDATE ${nombre(tabla)} SET ${cambios} WHERE ${filtro.sql}`, [
      ...valores,
      ...filtro.valores,
    ])
  }

  borrar(tabla: string, donde: FilaLocal) {
    const filtro = condicion(donde)
    this.agregar(tabla, `DELETE FROM ${nombre(tabla)} WHERE ${filtro.sql}`, filtro.valores, { borrada: true })
  }

  sql(sentencia: Sentencia) {
    this.sentencias.push(sentencia)
  }

  /** Saving the same row a second time changes nothing; neither does it when `si` gives no row. */
  insertarSiFalta(tabla: string, fila: FilaLocal, si?: Sentencia['si']) {
    this.poner('INSERT OR IGNORE', tabla, fila)
    if (si) this.sentencias.at(-1)!.si = si
  }

  /** An update that the other methods can't put into words; those who follow the table see it too. */
  actualizarCon(tabla: string, sql: string, args: ValorSql[], ademas?: string) {
    this.agregar(tabla, sql, args, { ademas })
  }

  borrarCon(tabla: string, sql: string, args: ValorSql[]) {
    this.agregar(tabla, sql, args, { borrada: true })
  }

  /** Call after the commit, with the answers of `sentencias`. */
  avisar(respuestas: readonly RespuestaSentencia[], alFallar: (error: unknown) => void) {
    const porTabla = new Map<string, CambiosTabla>()
    for (const { paso, tabla, borrada } of this.observadas) {
      const cambios = porTabla.get(tabla) ?? { guardadas: [], borradas: [] }
      porTabla.set(tabla, cambios)
      const filas = respuestas[paso]?.filas ?? []
      if (borrada && filas.length) {
        // Written first and then deleted: whoever heard of both would put it back.
        const fuera = new Set(filas.map(cualEs))
        cambios.guardadas = cambios.guardadas.filter(fila => !fuera.has(cualEs(fila)))
      }
      ;(borrada ? cambios.borradas : cambios.guardadas).push(...filas)
    }
    for (const [tabla, cambios] of porTabla)
      for (const oyente of oyentes.get(tabla) ?? []) {
        try {
          oyente(cambios)
        } catch (error) {
          alFallar(error)
        }
      }
  }

  private poner(verbo: string, tabla: string, fila: FilaLocal) {
    const { columnas, valores } = partes(fila)
    const huecos = columnas.map(() => '?').join(', ')
    this.agregar(tabla, `${verbo} INTO ${nombre(tabla)} (${columnas.join(', ')}) VALUES (${huecos})`, valores)
  }

  private agregar(
    tabla: string,
    sql: string,
    args: ValorSql[],
    { borrada = false, ademas = '' }: { borrada?: boolean; ademas?: string } = {},
  ) {
    const observada = !this.callado && oyentes.get(tabla)?.size
    if (observada) this.observadas.push({ paso: this.sentencias.length, tabla, borrada })
    const columnas = ['*', ademas].filter(Boolean).join(', ')
    this.sentencias.push({ sql: observada ? `${sql} RETURNING ${columnas}` : sql, args })
  }
}
