/*
 * Plays a label printer in memory, behind the same Bluetooth interfaces the app uses. What is
 * written to the line goes through a packet reader, is recorded and is answered at once into a
 * queue, which `recibir` empties piece by piece. Labels come out only when the status is asked
 * for, one for each question, so a job moves on without a clock.
 */
import type { BluetoothLe } from '#platform/BluetoothLe'
import type { Linea } from '#platform/Linea'
import { deDosBytes, dosBytes, escribirPaquete, LectorPaquetes, type Paquete } from './printer/paquetes'

interface Manias {
  /** It knows only the longer way to begin a job. */
  soloLargo?: boolean
  /** After so many labels it says nothing any more. */
  callaTras?: number
  /** The code on the chip of its roll. */
  codigo?: string
}

/**
 * The length counts characters and not bytes, so the word has to be plain ASCII.
 */
const texto = (palabra: string) => [palabra.length, ...new TextEncoder().encode(palabra)]

/** A label printer as the real one answers: in halves, and with a stray byte before each message. */
export class ImpresoraDePrueba {
  readonly recibidos: Paquete[] = []
  impresas = 0
  usadas = 3
  private readonly lector = new LectorPaquetes()
  private porMandar: Uint8Array[] = []
  /**
   * Wakes the `recibir` that is waiting. There is room for one waiter: a second would take the
   * place of the first.
   */
  private despertar = () => {}
  private abierta = true
  private pedidas = 1

  constructor(public manias: Manias = {}) {}

  readonly ble: BluetoothLe = {
    elegir: async () => ({ id: 'aa:bb', nombre: 'D110-1234' }),
    conectar: async () => this.linea,
  }

  private readonly linea: Linea = {
    // What is queued is still handed out after the printer went off; only then comes undefined.
    // The loop looks again after each waking, as it may have been woken without a message.
    recibir: async () => {
      while (!this.porMandar.length && this.abierta)
        await new Promise<void>(seguir => {
          this.despertar = seguir
        })
      return this.porMandar.shift()
    },
    escribir: async bytes => {
      if (!this.abierta) throw new Error('No se pudo enviar a D110-1234.')
      for (const paquete of this.lector.leer(bytes)) this.contestar(paquete)
    },
    cerrar: async () => this.apagar(),
  }

  apagar() {
    this.abierta = false
    this.despertar()
  }

  /**
   * The cut falls after the first data byte, so neither piece is a whole packet.
   */
  private decir(codigo: number, datos: readonly number[]) {
    const bytes = escribirPaquete({ codigo, datos })
    this.porMandar.push(Uint8Array.of(0, ...bytes.slice(0, 5)), bytes.slice(5))
    this.despertar()
  }

  private contestar(paquete: Paquete) {
    this.recibidos.push(paquete)
    const { codigo, datos } = paquete
    const { soloLargo, callaTras = Number.POSITIVE_INFINITY, codigo: delRollo } = this.manias
    if (codigo === 0x40) return this.decir(0x40 + datos[0]!, datos[0] === 10 ? [3] : [1, 0x2c])
    if (codigo === 0x1a) {
      const chip = delRollo
        ? [
            ...Array(8).fill(7),
            ...texto(delRollo),
            ...texto('S1'),
            ...dosBytes(65),
            ...dosBytes(this.usadas),
            1,
          ]
        : [0]
      return this.decir(0x1b, chip)
    }
    // A 0 sends `empezar` on to the longer form, which has seven data bytes.
    if (codigo === 0x01 && soloLargo && datos.length === 1) return this.decir(0x02, [0])
    // The copies come alone in 0x15, or as the last two of six bytes in the longer 0x13.
    if (codigo === 0x15 || (codigo === 0x13 && datos.length > 4))
      this.pedidas = deDosBytes(...datos.slice(-2))
    if (codigo === 0xe3) this.impresas = 0
    if (codigo === 0xa3) {
      if (this.impresas >= callaTras) return
      if (this.impresas < this.pedidas) {
        this.impresas++
        this.usadas++
      }
      // Four bytes, because `esperarCopias` passes over shorter answers.
      return this.decir(0xb3, [...dosBytes(this.impresas), 0, 0])
    }
    // The rows of a picture are taken without a word.
    if (codigo === 0x84 || codigo === 0x85) return
    this.decir({ 33: 0x31, 35: 0x33 }[codigo] ?? codigo + 1, [1])
  }
}
