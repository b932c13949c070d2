/*
 * Holds the one choice of days that the reports share, as a key and, for `fechas`, the two days
 * picked. `elegir` is for taps and may ask in a dialog first; it ends in `fijar`, which sets both
 * fields together. `dias` works out the actual days from them and from today, so a named period is
 * not stored as dates.
 */
import { makeAutoObservable, observableRef } from 'mobx'
import { inicioDelDia } from '#data/database/tiempo'
import { alCambiarPersona } from '#data/session/alCambiarPersona'
import { obtener } from '#registry'
import { elegirPeriodo } from '#ui/dialogs/dialogos'
import type { Periodo } from '#ui/dialogs/preguntas'
import { hoy } from '#ui/hoy'
import { rangoPeriodo } from '#ui/lists/periodosLista'

declare module '#registry' {
  interface Servicios {
    PeriodoReportes: PeriodoReportes
  }
}

export const PERIODOS_REPORTE = {
  hoy: 'Hoy',
  ayer: 'Ayer',
  semana: 'Esta semana',
  mes: 'Este mes',
  mesPasado: 'Mes pasado',
  fechas: 'Fechas…',
} as const
type Clave = keyof typeof PERIODOS_REPORTE

/** The days that all reports speak of: who goes from one to the next stays in them. */
export class PeriodoReportes {
  clave: Clave = 'mes'
  private fechas: Periodo | undefined
  /** Whoever comes next would take somebody else's week for his month. */
  readonly alCerrar = alCambiarPersona(() => this.fijar('mes'))

  constructor() {
    // The picked days are replaced whole, so only the reference is observed.
    makeAutoObservable<this, 'fechas'>(this, { fechas: observableRef, alCerrar: false }, { autoBind: true })
  }

  /** Both days are counted. */
  get dias(): Periodo {
    const ahora = hoy()
    const { clave, fechas } = this
    if (clave === 'fechas' && fechas) return fechas
    // Day 0 of a month is the last of the one before, and month -1 is December of the previous
    // year: on 15 March this gives 1 February to the last of February, in January all of December.
    if (clave === 'mesPasado')
      return {
        desde: new Date(ahora.getFullYear(), ahora.getMonth() - 1, 1),
        hasta: new Date(ahora.getFullYear(), ahora.getMonth(), 0),
      }
    // With `fechas` but no days picked it falls back to this month. The end of the range is the
    // first moment after it, so one millisecond less lies in its last day: on 10 March `ayer` ends
    // at 10 March 0:00 and gives 9 March, while `mes` would reach 31 March and is cut to the 10th.
    const { desde, hasta } = rangoPeriodo(clave === 'fechas' ? 'mes' : clave, ahora)!
    // What is still to come has no sales.
    const fin = Math.min(hasta.getTime() - 1, ahora.getTime())
    return { desde, hasta: inicioDelDia(new Date(fin)) }
  }

  async elegir(clave: Clave): Promise<void> {
    if (clave !== 'fechas') return this.fijar(clave)
    const fechas = await elegirPeriodo('Fechas del reporte', {
      inicial: this.dias,
      limites: { hasta: hoy() },
    })
    // Without an answer from the dialog the former choice stays.
    if (fechas) this.fijar('fechas', fechas)
  }

  /**
   * Called without days it also clears those picked earlier.
   */
  fijar(clave: Clave, fechas?: Periodo) {
    this.clave = clave
    this.fechas = fechas
  }
}

export const obtenerPeriodoReportes = (): PeriodoReportes =>
  obtener('PeriodoReportes', () => new PeriodoReportes())
