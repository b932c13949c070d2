import { makeAutoObservable, runInAction } from 'mobx'
import type { Linea } from '#platform/Linea'
import { obtener } from '#registry'
import type { Bloque } from './escpos'
import { abrirPuerto, medirConexion } from './puertosImpresora'

declare module '#registry' {
  interface Servicios {
    ServicioImpresoraBluetooth: ServicioImpresoraBluetooth
  }
}

/**
 * The line to the ticket printer that the system knows by Bluetooth or cable. It stays open from one ticket to the next: to
 * find such a printer takes longer than to print.
 */
export class ServicioImpresoraBluetooth {
  estado: 'desconectada' | 'conectando' | 'conectada' = 'desconectada'
  #puerto = ''
  #linea?: Linea
  #enCurso: Promise<unknown> = Promise.resolve()

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  /** Ends when the line is open; true where it had to be opened for it. */
  conectar(puerto: string): Promise<boolean> {
    return this.enTurno(async () => {
      if (this.#linea && this.#puerto === puerto) return false
      await this.soltar()
      this.fijar('conectando')
      try {
        const linea = await medirConexion('bluetooth', () => abrirPuerto(puerto))
        this.#linea = linea
        this.#puerto = puerto
        void this.vigilar(linea)
        this.fijar('conectada')
        return true
      } catch (error) {
        this.fijar('desconectada')
        throw error
      }
    })
  }

  async escribir(bloque: Bloque): Promise<void> {
    const linea = this.#linea
    if (!linea) throw new Error('La impresora se desconectó.')
    try {
      await linea.escribir(bloque)
    } catch (error) {
      this.perder(linea)
      throw error
    }
  }

  desconectar(): Promise<void> {
    return this.enTurno(() => this.soltar())
  }

  alCerrar() {
    void this.desconectar()
  }

  /** Opening and closing wait for each other: a port has one owner. */
  private enTurno<T>(accion: () => Promise<T>): Promise<T> {
    const turno = this.#enCurso.then(accion)
    this.#enCurso = turno.catch(() => {})
    return turno
  }

  private async soltar() {
    const linea = this.#linea
    if (!linea) return
    this.perder(linea)
    await linea.cerrar()
  }

  /** Whatever the printer says isn't read, but its end is: switched off, it is opened anew for the next ticket. */
  private async vigilar(linea: Linea) {
    try {
      while (await linea.recibir());
    } catch {}
    this.perder(linea)
    await linea.cerrar().catch(() => {})
  }

  private perder(linea: Linea) {
    if (this.#linea !== linea) return
    this.#linea = undefined
    this.fijar('desconectada')
  }

  private fijar(estado: ServicioImpresoraBluetooth['estado']) {
    runInAction(() => {
      this.estado = estado
    })
  }
}

export const impresoraBluetooth = (): ServicioImpresoraBluetooth =>
  obtener('ServicioImpresoraBluetooth', () => new ServicioImpresoraBluetooth())
