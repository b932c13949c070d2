import type { Linea } from './Linea'

interface DispositivoLe {
  id: string
  nombre: string
}

/** Where a device says what it has to say. */
export interface CanalLe {
  /** UUID of the service. */
  servicio: string
  /** UUID of the characteristic that it speaks by; without it the device is only written to. */
  caracteristica?: string
  /** What is written at once must arrive at once: a frame that is cut in two means nothing to it. */
  entero?: true
}

/** Devices near by that no cable and no pairing connects. */
export interface BluetoothLe {
  /**
   * The browser asks the user which one it is, of those whose names begin so where that is known. Nothing when he went
   * back.
   */
  elegir(servicios: readonly string[], nombres?: readonly string[]): Promise<DispositivoLe | undefined>
  /** Needs the user's choice once more where the browser has forgotten it. */
  conectar(id: string, canal: CanalLe): Promise<Linea>
}

/** The browser no longer knows this device: the user has to choose it again. */
export class ErrorSinEleccion extends Error {
  override name = 'ErrorSinEleccion'
}

/** It speaks another language than the one that was asked for: mostly it is another kind of device. */
export class ErrorSinServicio extends Error {}
