import { makeAutoObservable } from 'mobx'
import { obtener } from '#registry'
import { hoy } from '#ui/hoy'
import { diaLocal, moverDia } from '../diaLocal'

declare module '#registry' {
  interface Servicios {
    RecorridosElegidos: RecorridosElegidos
  }
}

/** Of more days nobody reads each one, and all of them are added up while he waits. */
export const MAXIMO_DIAS = 92

/** Whose trips were looked at last, and of which days: whoever comes back finds them again. */
class RecorridosElegidos {
  /** UUID of the vehicle. */
  unidad = ''
  private primero = ''
  private ultimo = ''

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  /** The last week, until somebody chooses other days. */
  get desde(): string {
    return this.primero || moverDia(diaLocal(+hoy()), -6)
  }

  get hasta(): string {
    return this.ultimo || diaLocal(+hoy())
  }

  /** The latest first. */
  get dias(): string[] {
    const dias: string[] = []
    for (let dia = this.hasta; dia >= this.desde && dias.length < MAXIMO_DIAS; dia = moverDia(dia, -1))
      dias.push(dia)
    return dias
  }

  /** Whether there are more of them than it tells of. */
  get faltanDias(): boolean {
    return moverDia(this.hasta, 1 - MAXIMO_DIAS) > this.desde
  }

  elegirUnidad(unidad: string) {
    this.unidad = unidad
  }

  elegirDesde(dia: string) {
    this.primero = dia
  }

  /** Today stays today, tomorrow too. */
  elegirHasta(dia: string) {
    this.ultimo = dia === diaLocal() ? '' : dia
  }
}

export const obtenerRecorridosElegidos = () => obtener('RecorridosElegidos', () => new RecorridosElegidos())
