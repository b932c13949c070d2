import type { Linea } from '#platform/Linea'
import { escribirPaquete, LectorPaquetes, type Paquete } from './paquetes'

const MS_RESPUESTA = 3000

/** What answers a command, where it isn't the next code. */
const RESPUESTAS: Record<number, number> = { 33: 0x31, 35: 0x33, 163: 0xb3 }

interface Espera {
  cumplir(paquete: Paquete): void
  fallar(error: Error): void
}

/** Speaks with one label printer over an open line: a question, its answer, and one conversation at a time. */
export class EnlaceNiimbot {
  readonly #linea: Linea
  readonly #esperas = new Map<number, Espera>()
  #turno: Promise<unknown> = Promise.resolve()
  /** Ends when the printer is gone. */
  readonly fin: Promise<void>

  constructor(linea: Linea) {
    this.#linea = linea
    this.fin = this.#escuchar()
  }

  async #escuchar() {
    const lector = new LectorPaquetes()
    try {
      for (let bytes = await this.#linea.recibir(); bytes; bytes = await this.#linea.recibir())
        for (const paquete of lector.leer(bytes)) this.#tomar(paquete.codigo)?.cumplir(paquete)
    } catch {
      // That it is lost says enough.
    }
    const esperas = [...this.#esperas.values()]
    this.#esperas.clear()
    for (const espera of esperas) espera.fallar(new Error('Se perdió la conexión con la impresora.'))
  }

  /** One answer ends one question: a second one, or one that comes late, is nobody's. */
  #tomar(codigo: number) {
    const espera = this.#esperas.get(codigo)
    this.#esperas.delete(codigo)
    return espera
  }

  enviar(codigo: number, datos: readonly number[]): Promise<void> {
    return this.#linea.escribir(escribirPaquete({ codigo, datos }))
  }

  /** Sends and waits; the answer's data. */
  async preguntar(
    codigo: number,
    datos: readonly number[] = [1],
    { respuesta = RESPUESTAS[codigo] ?? codigo + 1, ms = MS_RESPUESTA } = {},
  ): Promise<readonly number[]> {
    let reloj: ReturnType<typeof setTimeout> | undefined
    const contestada = new Promise<Paquete>((cumplir, fallar) => {
      this.#esperas.set(respuesta, { cumplir, fallar })
      reloj = setTimeout(() => fallar(new Error(`La impresora no respondió (0x${codigo.toString(16)}).`)), ms)
    })
    // It may be refused before anybody waits for it.
    contestada.catch(() => {})
    try {
      await this.enviar(codigo, datos)
      return (await contestada).datos
    } finally {
      clearTimeout(reloj)
      this.#esperas.delete(respuesta)
    }
  }

  /** After whatever is being said now, however that ends. */
  enTurno<T>(accion: () => Promise<T>): Promise<T> {
    const turno = this.#turno.then(accion)
    this.#turno = turno.catch(() => {})
    return turno
  }

  cerrar(): Promise<void> {
    return this.#linea.cerrar()
  }
}
