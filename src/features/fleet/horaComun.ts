import { buscarOpcional } from '#registry'

/** A clock that is off by less is right: an answer of the cloud takes its time, too. */
const TOLERANCIA_MS = 60_000

const desfase = () => {
  const ms = buscarOpcional('MonitorConexion')?.desfaseReloj ?? 0
  return Math.abs(ms) > TOLERANCIA_MS ? ms : 0
}

/** A time of this device's clock by the one that all devices share: the cloud's, once it is known. */
export const horaComun = (ms = Date.now()): number => ms + desfase()
