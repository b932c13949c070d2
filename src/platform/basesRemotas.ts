/*
 * Turns databases known by a number into the objects that `BaseSqlite` promises. Calls about files
 * go straight on to `remotas`. Opening one waits for its number, and the object handed back keeps
 * that number and sends it along with each query, write and close. Answers that come in blocks are
 * gathered into one array for a query, but handed on block by block for a walk.
 */
import type {
  BaseAbierta,
  BaseSqlite,
  EsquemaSqlite,
  FilaSql,
  Punto,
  RespuestaSentencia,
  Sentencia,
  ValorSql,
} from './BaseSqlite'
import { sinPrisa } from './prisa'
import type { Oyente } from './Sistema'

/** Databases in another process or thread, each open one known by a number. */
export interface BasesRemotas extends Omit<BaseSqlite, 'abrir' | 'alEncontrarDano'> {
  abrir(archivo: string, esquema: EsquemaSqlite): Promise<number>
  /** Many rows come one block after the other. `aparte`: beside whatever else is asked. */
  consultar(
    base: number,
    sql: string,
    args?: readonly ValorSql[],
    aparte?: boolean,
  ): Promise<FilaSql[] | AsyncIterable<FilaSql[]>>
  recorrer(base: number, sql: string, desde: ValorSql, args?: readonly ValorSql[]): AsyncIterable<FilaSql[]>
  ejecutar(base: number, sql: string, args?: readonly ValorSql[]): Promise<RespuestaSentencia>
  transaccion(base: number, pasos: readonly (Sentencia | Punto)[]): Promise<RespuestaSentencia[]>
  cerrar(base: number): Promise<void>
}

/** `danos` hear of a file in which something couldn't be read. */
export function basesRemotas(remotas: BasesRemotas, danos: Set<Oyente<string>>): BaseSqlite {
  return {
    listar: () => remotas.listar(),
    mover: (origen, destino) => remotas.mover(origen, destino),
    borrar: archivo => remotas.borrar(archivo),
    copias: archivo => remotas.copias(archivo),
    copiar: archivo => remotas.copiar(archivo),
    duplicar: (origen, destino) => remotas.duplicar(origen, destino),
    reemplazar: (origen, destino) => remotas.reemplazar(origen, destino),
    recuperar: archivo => remotas.recuperar(archivo),
    // Nothing in here calls the listener: it only joins the set that the caller passed in. A set
    // holds the same function once, so one release ends it.
    alEncontrarDano(oyente) {
      danos.add(oyente)
      return () => danos.delete(oyente)
    },
    async abrir(archivo, esquema): Promise<BaseAbierta> {
      const base = await remotas.abrir(archivo, esquema)
      const consultar =
        (aparte: boolean) =>
        async <F = FilaSql>(sql: string, args?: readonly ValorSql[]) => {
          const respuesta = await remotas.consultar(base, sql, args, aparte)
          // An array goes back as it came; blocks are joined in the order they arrive. Rows are
          // pushed singly, since spreading a huge block into `push` could overflow the stack.
          if (Array.isArray(respuesta)) return respuesta as F[]
          const filas: FilaSql[] = []
          for await (const bloque of respuesta) for (const fila of bloque) filas.push(fila)
          return filas as F[]
        }
      return {
        archivo,
        consultar: consultar(false),
        resumir: consultar(true),
        async *recorrer<F = FilaSql>(sql: string, desde: ValorSql, args?: readonly ValorSql[]) {
          // The next block isn't asked for until the reader wants more, and a reader that stops
          // early ends this loop too.
          for await (const filas of remotas.recorrer(base, sql, desde, args)) {
            await sinPrisa()
            yield filas as F[]
          }
        },
        ejecutar: (sql, args) => remotas.ejecutar(base, sql, args),
        transaccion: pasos => remotas.transaccion(base, pasos),
        cerrar: () => remotas.cerrar(base),
      }
    },
  }
}
