/*
 * Offers the engine's synchronous calls as the asynchronous database port. Opening a file gives an
 * id, and the object handed back passes that id along with each statement, so callers never see
 * it. Being `async`, those functions turn what the engine throws into a rejected promise.
 */
import type { BaseAbierta, BaseSqlite, EsquemaSqlite, FilaSql, ValorSql } from '#platform/BaseSqlite'
import type { Oyente, Soltar } from '#platform/Sistema'
import type { MotorSqlite } from './MotorSqlite'

/** The database port straight over the engine, in the same thread. */
export class BasesNode implements BaseSqlite {
  constructor(private motor: MotorSqlite) {}

  async abrir(archivo: string, esquema: EsquemaSqlite): Promise<BaseAbierta> {
    const { motor } = this
    const id = motor.abrir(archivo, esquema)
    const consultar = async <F = FilaSql>(sql: string, args?: readonly ValorSql[]) =>
      motor.consultar(id, sql, args) as F[]
    return {
      archivo,
      consultar,
      resumir: consultar,
      async *recorrer<F = FilaSql>(sql: string, desde: ValorSql, args: readonly ValorSql[] = []) {
        // Each batch goes on from the `clave` of the last row before it: after rows up to 40, the
        // next call gets 40. An empty batch has no last row, so the key becomes undefined and the
        // loop ends. Rows without a `clave` column would end it after the first batch.
        for (let clave: ValorSql | undefined = desde; clave !== undefined; ) {
          const filas: FilaSql[] = [...motor.lote(id, sql, clave, args)]
          if (filas.length) yield filas as F[]
          clave = filas.at(-1)?.clave
        }
      },
      ejecutar: async (sql, args) => motor.ejecutar(id, sql, args),
      transaccion: async pasos => motor.transaccion(id, pasos),
      cerrar: async () => motor.cerrar(id),
    }
  }

  async listar() {
    return this.motor.listar()
  }

  async mover(origen: string, destino: string) {
    return this.motor.mover(origen, destino)
  }

  async borrar(archivo: string) {
    this.motor.borrar(archivo)
  }

  async copias(archivo: string) {
    return this.motor.copias(archivo)
  }

  copiar(archivo: string) {
    return this.motor.copiar(archivo)
  }

  duplicar(origen: string, destino: string) {
    return this.motor.duplicar(origen, destino)
  }

  async reemplazar(origen: string, destino: string) {
    this.motor.reemplazar(origen, destino)
  }

  async recuperar(archivo: string) {
    return this.motor.recuperar(archivo)
  }

  alEncontrarDano(oyente: Oyente<string>): Soltar {
    this.motor.alDanarse = oyente
    return () => {
      this.motor.alDanarse = () => {}
    }
  }
}
