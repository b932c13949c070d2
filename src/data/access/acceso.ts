import type { Acceso } from '#platform/Acceso'
import { type Plataforma, plataforma } from '#platform/Plataforma'
import { unaVez } from '#platform/unaVez'
import { llaveSoporte } from './llaveSoporte'

const propias = new WeakMap<Plataforma, Acceso>()

/** Its code comes with the first call: most pages have a host that keeps the door. */
function porteriaPropia(puertos: Plataforma): Acceso {
  const abrir = unaVez(async () => {
    const { Porteria } = await import('./Porteria')
    return new Porteria(puertos, { llaveSoporte })
  })
  return new Proxy({} as Acceso, {
    get:
      (_, metodo: keyof Acceso) =>
      async (...datos: unknown[]) => {
        const porteria = await abrir()
        return Reflect.apply(porteria[metodo], porteria, datos)
      },
  })
}

/** Whoever keeps the door of this device: the host; where there is none, this page itself. */
export function acceso(): Acceso {
  const puertos = plataforma()
  const abierto = puertos.acceso ?? propias.get(puertos) ?? porteriaPropia(puertos)
  propias.set(puertos, abierto)
  return abierto
}
