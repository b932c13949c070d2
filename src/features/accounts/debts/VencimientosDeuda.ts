import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { exigirBase } from '#data/database/BaseLocal'
import { alCambiarCuentas } from '#data/ledger/alCambiarCuentas'
import { alCambiarTabla } from '#data/sync/Cambios'
import { avisoError } from '#ui/dialogs/avisos'

/** The subgroup of debts that name none. */
export const GENERAL = 'General'

/**
 * What is to be paid by a day, purchases too: of each subgroup the newest charges that come to what is still owed in it and in all, as
 * the older ones are paid first. The tape reckons the same (`sinPagar`).
 */
const CON_FECHA = `SELECT de, vence, min(cantidad, debe - cargado + cantidad) debe FROM (
    SELECT de, vence, cantidad,
      min(SUM(cantidad) OVER (PARTITION BY de, grupo), SUM(cantidad) OVER (PARTITION BY de)) debe,
      SUM(max(cantidad, 0)) OVER (PARTITION BY de, grupo ORDER BY fecha DESC, orden DESC) cargado
    FROM (SELECT l.de, l.cantidad, l.fecha, l.rowid orden,
        coalesce(nullif(trim(s.json ->> '$.grupo'), ''), iif(l.tipo = 'CARGO', '${GENERAL}', l.tipo)) grupo,
        substr(s.json ->> '$.fecha_pago', 1, 10) vence
      FROM libro l LEFT JOIN sync_hecho s ON s.tabla IN ('movimientos_deuda', 'compras') AND s.id = l.id AND json_valid(s.json)
      WHERE l.cuenta = 'proveedor' AND l.vale = 1))
  WHERE vence <> '' AND cantidad > 0 AND debe - cargado + cantidad > 0.009`

/** What is to be paid on a day ("2026-03-05"), by whom it is owed to (UUID). */
export const deudasQueVencenEn = (dia: string): Promise<{ de: string; debe: number }[]> =>
  exigirBase().consultar(`SELECT de, sum(debe) debe FROM (${CON_FECHA}) WHERE vence = ? GROUP BY de`, [dia])

/** When debts are to be paid, by whose they are (UUID). */
export class VencimientosDeuda {
  fechas: ReadonlyMap<string, string> = new Map()
  readonly #soltar: (() => void)[]

  constructor() {
    makeAutoObservable(this, { fechas: observableRef }, { autoBind: true })
    this.#soltar = [
      alCambiarCuentas('proveedor', this.leer),
      alCambiarTabla('sync_hecho', ({ guardadas }) => {
        if (guardadas.some(({ tabla }) => tabla === 'movimientos_deuda' || tabla === 'compras'))
          void this.leer()
      }),
    ]
    void this.leer()
  }

  private async leer(): Promise<void> {
    try {
      const filas = await exigirBase().consultar<{ de: string; vence: string }>(
        `SELECT de, min(vence) vence FROM (${CON_FECHA}) GROUP BY de`,
      )
      runInAction(() => {
        this.fechas = new Map(filas.map(({ de, vence }) => [de, vence]))
      })
    } catch (error) {
      void avisoError('No se pudieron leer las fechas de pago.', { titulo: 'Deudas', error })
    }
  }

  alCerrar() {
    for (const soltar of this.#soltar) soltar()
  }
}
