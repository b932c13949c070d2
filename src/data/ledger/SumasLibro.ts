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
    const sql = `SELECT de, SUM(suma) suma FROM ${await tablaSumas(base)} WHERE cuenta = ? GROUP BY de`
    const filas = await base.consultar<FilaSql>(sql, [this.cuenta])
    this.sumas.clear()
    for (const { de, suma } of filas) this.fijar(leerTexto(de), Number(suma))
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
