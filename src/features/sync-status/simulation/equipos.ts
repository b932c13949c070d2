import { vi } from 'vitest'
import type { OpcionesEquipo } from './abrirEquipo'
import { NubeInsegura } from './NubeInsegura'

/** For tests: devices of one shop, each with modules and a database of its own, and the cloud between them. */
export function nuevaTienda() {
  const nube = new NubeInsegura(() => 0)
  nube.fallas = 0
  return {
    nube,
    /** `traer` imports what the test needs of this device besides. */
    async equipo<T extends object = object>({
      traer,
      ...opciones
    }: OpcionesEquipo & { traer?: () => Promise<T> } = {}) {
      vi.resetModules()
      const { abrirEquipo } = await import('./abrirEquipo')
      const abierto = await abrirEquipo(nube, opciones)
      return { ...abierto, ...((await traer?.()) as T) }
    },
  }
}

export type Equipo = Awaited<ReturnType<ReturnType<typeof nuevaTienda>['equipo']>>
