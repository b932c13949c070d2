import type { Acceso } from '#platform/Acceso'
import { type Plataforma, plataforma } from '#platform/Plataforma'
import { llaveSoporte } from './llaveSoporte'
import { Porteria } from './Porteria'

const propias = new WeakMap<Plataforma, Acceso>()

/** Whoever keeps the door of this device: the host; where there is none, this page itself. */
export function acceso(): Acceso {
  const puertos = plataforma()
  const abierto = puertos.acceso ?? propias.get(puertos) ?? new Porteria(puertos, { llaveSoporte })
  propias.set(puertos, abierto)
  return abierto
}
