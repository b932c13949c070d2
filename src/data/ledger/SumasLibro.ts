import { tablaSumas } from '#data/database/tablaSumas'
import { leerTexto } from '#data/database/valores'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import type { CambiosTabla } from '../sync/Cambios'

/** Stock or debts of one account, as a list keeps them beside its records. */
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

  /** All anew, as the database has them. */
  async leer(base: BaseAbierta): Promise<void> {
    const filas = await this.consultar(base)
    this.sumas.clear()
    for (const { de, suma } of filas) this.fijar(leerTexto(de), Number(suma))
  }

  /** Those of records that aren't here yet, or not any more: they may come after what was done with them. */
  async leerSueltas(base: BaseAbierta, vivas: string): Promise<void> {
    const sueltas = await this.consultar(base, `AND de NOT IN (SELECT localId FROM ${vivas})`)
    for (const { de, suma } of sueltas) this.fijar(leerTexto(de), Number(suma))
  }

  private async consultar(base: BaseAbierta, cuales = ''): Promise<FilaSql[]> {
    const sql = `SELECT de, SUM(suma) suma FROM ${await tablaSumas(base)} WHERE cuenta = ? ${cuales} GROUP BY de`
    return base.consultar(sql, [this.cuenta])
  }

  /** Takes in what changed in `libro_sumas`, and tells whose sums those are. */
  anotar({ guardadas }: CambiosTabla): string[] {
    return guardadas.flatMap(({ cuenta, de, suma }) => {
      if (cuenta !== this.cuenta) return []
      const uuid = leerTexto(de)
      this.fijar(uuid, Number(suma))
      return uuid
    })
  }
}
