import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { exigirBase } from '#data/database/BaseLocal'
import { alCambiarCuentas } from '#data/ledger/alCambiarCuentas'
import { alCambiarTabla } from '#data/sync/Cambios'
import { avisoError } from '#ui/dialogs/avisos'

/** Every subgroup with what is owed in it, and by when. */
const GRUPOS = `SELECT l.de, trim(s.json ->> '$.grupo') grupo, max(substr(s.json ->> '$.fecha_pago', 1, 10)) vence, sum(l.cantidad) debe
    FROM sync_hecho s JOIN libro l ON l.id = s.id AND l.cuenta = 'proveedor' AND l.vale = 1
    WHERE s.tabla = 'movimientos_deuda' AND json_valid(s.json) GROUP BY 1, 2`

/** Of each holder the first payment date of a subgroup that is still owed. */
const FECHAS = `SELECT de, min(vence) vence FROM (${GRUPOS}) WHERE vence <> '' AND debe > 0.009 GROUP BY de`

/** What is to be paid on a day ("2026-03-05"), by whom it is owed to (UUID). */
export const deudasQueVencenEn = (dia: string): Promise<{ de: string; debe: number }[]> =>
  exigirBase().consultar(
    `SELECT de, sum(debe) debe FROM (${GRUPOS}) WHERE vence = ? AND debe > 0.009 GROUP BY de`,
    [dia],
  )

/** When debts are to be paid, by whose they are (UUID). */
export class VencimientosDeuda {
  fechas: ReadonlyMap<string, string> = new Map()
  private readonly soltar: (() => void)[]

  constructor() {
    makeAutoObservable<this, 'soltar'>(this, { fechas: observableRef, soltar: false }, { autoBind: true })
    this.soltar = [
      alCambiarCuentas('proveedor', this.leer),
      alCambiarTabla('sync_hecho', ({ guardadas }) => {
        if (guardadas.some(({ tabla }) => tabla === 'movimientos_deuda')) void this.leer()
      }),
    ]
    void this.leer()
  }

  private async leer(): Promise<void> {
    try {
      const filas = await exigirBase().consultar<{ de: string; vence: string }>(FECHAS)
      runInAction(() => {
        this.fechas = new Map(filas.map(({ de, vence }) => [de, vence]))
      })
    } catch (error) {
      void avisoError('No se pudieron leer las fechas de pago.', { titulo: 'Deudas', error })
    }
  }

  alCerrar() {
    for (const soltar of this.soltar) soltar()
  }
}
