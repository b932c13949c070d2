import type { BaseAbierta, BaseSqlite, EsquemaSqlite, FilaSql } from '../BaseSqlite'
import type { MotorSqlite } from './MotorSqlite'

/** The database port straight over the engine, in the same thread. */
export class BasesNode implements BaseSqlite {
  constructor(private motor: MotorSqlite) {}

  async abrir(archivo: string, esquema: EsquemaSqlite): Promise<BaseAbierta> {
    const { motor } = this
    const id = motor.abrir(archivo, esquema)
    return {
      archivo,
      consultar: async <F = FilaSql>(sql: string, args?: readonly (string | number | null | Uint8Array)[]) =>
        motor.consultar(id, sql, args) as F[],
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
}
