/*
 * Keeps serial ports in memory, so that a test can speak as the device, pull the cable and look at
 * what was written. Opening a port stores a buffer and a release function under its name, and
 * closing and disconnecting both run that function. A line counts as open only while the map still
 * holds its own buffer.
 */
import { BytesRecibidos } from '../BytesRecibidos'
import type { AjustesSerie, PuertoHallado, PuertoSerie } from '../PuertoSerie'

/** Serial ports whose devices a test plays. */
export class SerieDePrueba implements PuertoSerie {
  conectados: PuertoHallado[] = []
  /** How each port was opened that is open now. */
  abiertos = new Map<string, AjustesSerie>()
  /** All that was written, as text. */
  escrito = ''
  private lineas = new Map<string, BytesRecibidos>()

  async listar() {
    return this.conectados
  }

  async abrir(puerto: string, ajustes: AjustesSerie) {
    // Both refusals are worded as the real port class words them.
    if (!this.conectados.some(({ id }) => id === puerto))
      throw new Error(`No se pudo abrir ${puerto}: no existe. Revisa el cable.`)
    if (this.abiertos.has(puerto)) throw new Error(`No se pudo abrir ${puerto}: lo usa otro programa.`)
    const recibidos = new BytesRecibidos()
    const soltar = (error?: Error) => {
      // Compares the buffer itself and not just the name: when a port was closed and opened again,
      // a late close of the old line must not end the new one. It also makes a second close do
      // nothing.
      if (this.lineas.get(puerto) !== recibidos) return
      this.lineas.delete(puerto)
      this.abiertos.delete(puerto)
      recibidos.terminar(error)
    }
    this.lineas.set(puerto, recibidos)
    this.abiertos.set(puerto, ajustes)
    this.soltar.set(puerto, soltar)
    return {
      recibir: () => recibidos.recibir(),
      escribir: async (bytes: Uint8Array) => {
        if (this.lineas.get(puerto) !== recibidos) throw new Error(`Se desconectó ${puerto}.`)
        this.escrito += new TextDecoder('latin1').decode(bytes)
      },
      cerrar: async () => soltar(),
    }
  }

  private soltar = new Map<string, (error?: Error) => void>()

  /** The device speaks. */
  mandar(puerto: string, texto: string) {
    // Text for a port that isn't open is dropped.
    this.lineas.get(puerto)?.llegar(new TextEncoder().encode(texto))
  }

  /** Somebody pulls the cable. */
  desconectar(puerto: string) {
    // Off the list, the port can't be opened again. An open line then ends with an error, where a
    // plain close ends it without one.
    this.conectados = this.conectados.filter(({ id }) => id !== puerto)
    this.soltar.get(puerto)?.(new Error(`Se desconectó ${puerto}.`))
  }
}
