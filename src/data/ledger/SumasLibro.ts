import { tablaSumas } from '#data/database/tablaSumas'
import { leerTexto } from '#data/database/valores'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import type { CambiosTabla } from '../sync/Cambios'
import { deSucursal, repartoDeCuenta, soloDeSucursal } from './existencias'

/**
 * Stock or debts of one account, as a list keeps them beside its records. Stock is that of this till's branch: whoever reads it
 * has waited for `conSucursales`.
 */
export class SumasLibro {
  private sumas = new Map<string, number>()

  constructor(
    private cuenta: string,
    private redondear: (suma: number) => number,
  ) {}

  de = (uuid: string): number => this.sumas.get(uuid) ?? 0

  fijar(uuid: string, suma: number) {
    if (suma) this.sumas.set(uuid, this.redondear(suma))
    else this.sumas.delete(uuid)
  }

  /** All anew, as the database has them. The answer is whose sums are others than before. */
  async leer(base: BaseAbierta): Promise<string[]> {
    const filas = await this.consultar(base)
    const antes = this.sumas
    this.sumas = new Map()
    for (const { de, suma } of filas) this.fijar(leerTexto(de), Number(suma))
    const todos = new Set([...antes.keys(), ...this.sumas.keys()])
    return [...todos].filter(uuid => antes.get(uuid) !== this.sumas.get(uuid))
  }

  /** Those of records that aren't here yet, or not any more: they may come after what was done with them. */
  async leerSueltas(base: BaseAbierta, vivas: string): Promise<void> {
    const sueltas = await this.consultar(base, `AND s.de NOT IN (SELECT localId FROM ${vivas})`)
    for (const { de, suma } of sueltas) this.fijar(leerTexto(de), Number(suma))
  }

  private async consultar(base: BaseAbierta, cuales = ''): Promise<FilaSql[]> {
    const { sql, args } = soloDeSucursal(this.cuenta, 'SUM(s.suma)', 's.de')
    return base.consultar(
      `SELECT s.de, ${sql} suma FROM ${await tablaSumas(base)} s WHERE s.cuenta = ? ${cuales} GROUP BY s.de`,
      [...args, this.cuenta],
    )
  }

  /** Takes in what changed in `libro_sumas`, and tells whose sums those are. */
  anotar({ guardadas }: CambiosTabla): string[] {
    const reparto = repartoDeCuenta(this.cuenta)
    return guardadas.flatMap(fila => {
      if (fila.cuenta !== this.cuenta) return []
      const uuid = leerTexto(fila.de)
      this.fijar(uuid, deSucursal(fila, reparto))
      return uuid
    })
  }
}
