/*
 * Lists the serial ports and opens one as a line to read, write and close, with the library's
 * errors turned into readable reasons. Arriving bytes go into a BytesRecibidos, from which the
 * reader takes them, and a close or an error of the port ends it. The port class comes from an
 * injected function, so the library is loaded on use and a test can pass its mock.
 */
import type { SerialPort, SerialPortMock } from 'serialport'
import { BytesRecibidos } from '../BytesRecibidos'
import type { Linea } from '../Linea'
import type { AjustesSerie, PuertoHallado, PuertoSerie } from '../PuertoSerie'

type Clase = typeof SerialPort | typeof SerialPortMock
type Abierto = SerialPort | SerialPortMock

const PARIDADES = { N: 'none', E: 'even', O: 'odd' } as const
/** A printer without paper takes nothing more. */
const MS_PARA_RECIBIR = 30_000

/** The serial ports of this machine. */
export class PuertoSerieNode implements PuertoSerie {
  /** Read when it is first needed: only few shops have such a device. */
  constructor(
    private traerClase: () => Promise<Clase> = async () => (await import('serialport')).SerialPort,
  ) {}

  async listar(): Promise<PuertoHallado[]> {
    // Loading the library is inside the try as well, so a machine where it can't load also has an
    // empty list.
    try {
      const puertos = await (await this.traerClase()).list()
      return puertos.map(puerto => {
        // The cast adds a field that the library's type lacks. Without it the name is put
        // together, as "COM3 · Torre", or is the path alone when no manufacturer is known.
        const { path, manufacturer, friendlyName } = puerto as typeof puerto & { friendlyName?: string }
        return { id: path, nombre: friendlyName ?? [path, manufacturer].filter(Boolean).join(' · ') }
      })
    } catch {
      return []
    }
  }

  async abrir(path: string, ajustes: AjustesSerie): Promise<Linea> {
    const { baudios, bitsDatos = 8, paridad = 'N', bitsParada = 1 } = ajustes
    const Puerto = await this.traerClase()
    // The port starts to open as it is constructed; its callback runs later, when `abierto` is
    // already assigned.
    const puerto: Abierto = await new Promise((cumplir, rechazar) => {
      const abierto: Abierto = new Puerto(
        {
          path,
          baudRate: baudios,
          dataBits: bitsDatos,
          parity: PARIDADES[paridad],
          stopBits: bitsParada,
          // Two programs at one port would each get half of what arrives.
          lock: true,
        },
        error => (error ? rechazar(noAbre(path, error)) : cumplir(abierto)),
      )
    })
    return lineaSerie(puerto)
  }
}

const MOTIVOS: [RegExp, string][] = [
  [/lock|busy|access denied/i, 'lo usa otro programa'],
  [/permission/i, 'este usuario del sistema no puede usarlo'],
  [/no such|not exist|not found/i, 'no existe. Revisa el cable'],
]

/**
 * The first pattern that matches decides: "Access denied" gives "lo usa otro programa". A message
 * that matches none is put down to the settings.
 */
function noAbre(puerto: string, { message }: Error) {
  const motivo = MOTIVOS.find(([texto]) => texto.test(message))?.[1]
  return new Error(`No se pudo abrir ${puerto}: ${motivo ?? 'no acepta esos ajustes'}.`)
}

function lineaSerie(puerto: Abierto): Linea {
  const recibidos = new BytesRecibidos()
  const perdido = () => new Error(`Se desconectó ${puerto.path}.`)
  // Copies the bytes, so what waits to be read doesn't depend on the library's buffer.
  puerto.on('data', (parte: Buffer) => recibidos.llegar(new Uint8Array(parte)))
  // With an error when the device went by itself.
  puerto.on('close', (error?: Error | null) => recibidos.terminar(error ? perdido() : undefined))
  puerto.on('error', () => recibidos.terminar(perdido()))
  return {
    recibir: () => recibidos.recibir(),
    escribir: bytes =>
      new Promise((cumplir, rechazar) => {
        if (!puerto.isOpen) return rechazar(perdido())
        // One clock covers both the write and the drain. After it has rejected, a late callback
        // changes nothing, because a promise settles only once.
        const reloj = setTimeout(
          () => rechazar(new Error(`${puerto.path} dejó de recibir datos.`)),
          MS_PARA_RECIBIR,
        )
        puerto.write(Buffer.from(bytes), error => {
          if (error) {
            clearTimeout(reloj)
            return rechazar(perdido())
          }
          // The write's callback alone doesn't mean that the bytes have left; drain waits until
          // they have been transmitted.
          puerto.drain(falla => {
            clearTimeout(reloj)
            if (falla) rechazar(perdido())
            else cumplir()
          })
        })
      }),
    cerrar: () =>
      new Promise(cumplir => {
        if (!puerto.isOpen) return cumplir()
        puerto.close(() => cumplir())
      }),
  }
}
