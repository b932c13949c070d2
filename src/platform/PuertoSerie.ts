import type { Linea } from './Linea'

/** How a device wants to be spoken to over its cable; whoever made it says so in its manual. */
export interface AjustesSerie {
  baudios: number
  bitsDatos?: 7 | 8
  /** None, even or odd. */
  paridad?: 'N' | 'E' | 'O'
  bitsParada?: 1 | 2
}

export interface PuertoHallado {
  /** What `abrir` takes, as "COM3" or "/dev/ttyUSB0". */
  id: string
  nombre: string
}

/** Serial ports: cables, USB adapters, and the Bluetooth devices that the system is paired with. */
export interface PuertoSerie {
  /** None where the system can't tell: the name of a port can still be typed. */
  listar(): Promise<PuertoHallado[]>
  /** The port is this program's alone until the line is closed. */
  abrir(puerto: string, ajustes: AjustesSerie): Promise<Linea>
}
