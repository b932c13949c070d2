import '#app/conVentas'
import { AsyncLocalStorage } from 'node:async_hooks'
import { afterAll, beforeAll, expect, vi } from 'vitest'
import type { CajaSimulada, RedSimulada } from './CajaSimulada'
import type { cuentasNube } from './cuentasNube'
import type { NubeInsegura } from './NubeInsegura'

/** The same numbers for the same seed. */
export function azar(semilla: number) {
  let n = semilla * 2654435761
  return (hasta: number) => {
    n = (Math.imul(n ^ (n >>> 15), 0x2c1b3c6d) + 0x9e3779b9) | 0
    return hasta > 0 ? ((n ^ (n >>> 13)) >>> 0) % hasta : 0
  }
}

export const HORA = 3_600_000
export const reloj = new AsyncLocalStorage<{ desfase: number }>()
const Real = Date
beforeAll(() => {
  // Each till lives by its own clock.
  globalThis.Date = class extends Real {
    constructor(...args: unknown[]) {
      if (args.length) super(...(args as [number]))
      else super(Real.now() + (reloj.getStore()?.desfase ?? 0))
    }
    static override now = () => Real.now() + (reloj.getStore()?.desfase ?? 0)
  } as DateConstructor
})
afterAll(() => {
  globalThis.Date = Real
})

export interface Puesto {
  caja: CajaSimulada
  linea: { sinRed: boolean }
  hora: { desfase: number }
}

/** What a till tells of some days is what plain sums say, wherever it tells it; `hay` is what there was when they ended. */
export function compararCuentas(
  {
    papeles: _,
    malSumados,
    existencias,
    iva,
    ganancia,
    ...cuentas
  }: Awaited<ReturnType<CajaSimulada['leerCuentas']>>,
  plano: ReturnType<typeof cuentasNube>,
  hay: ReadonlyMap<string, number>,
  donde = '',
) {
  expect(malSumados, donde).toEqual([])
  for (const [cifra, lugares] of Object.entries(cuentas))
    for (const [lugar, valor] of Object.entries(lugares))
      expect(valor, `${cifra}, ${lugar}, ${donde}`).toEqual(plano[cifra as keyof typeof plano])
  for (const lugares of [iva, ganancia])
    expect(new Set(Object.values(lugares)).size, `${JSON.stringify(lugares)} ${donde}`).toBe(1)
  for (const [lugar, piezas] of Object.entries(existencias))
    for (const [articulo, suyas] of hay)
      expect(piezas[articulo] ?? 0, `${articulo}, ${lugar}, ${donde}`).toBeCloseTo(suyas, 3)
}

interface Opciones {
  cuantos?: number
  /** Without internet they tell each other what they do; the first one is their server. */
  enRed?: boolean
  /** One clock for all of them. */
  hora?: Puesto['hora']
}

export async function abrirPuestos(
  n: ReturnType<typeof azar>,
  nube: NubeInsegura,
  { cuantos = 3, enRed = false, hora: comun }: Opciones = {},
) {
  const puestos: Puesto[] = []
  const pedir: RedSimulada['pedir'] = async peticion => {
    const [servidor] = puestos
    if (n(100) < nube.fallas) throw new Error('sin red')
    const contestado = await reloj.run(servidor!.hora, () => servidor!.caja.atender(peticion))
    if (n(100) < nube.fallas) throw new Error('la respuesta se perdió')
    return JSON.parse(JSON.stringify(contestado))
  }
  for (let i = 0; i < cuantos; i++) {
    // A till has modules of its own, as if it were another machine.
    vi.resetModules()
    const { CajaSimulada } = await import('./CajaSimulada')
    const linea = { sinRed: false }
    const hora = comun ?? { desfase: (n(49) - 24) * HORA }
    const modo = i ? 'estacionLan' : 'servidorLocal'
    const red = enRed ? ({ modo, pedir, conInternet: () => !linea.sinRed } as const) : undefined
    const caja = new CajaSimulada(nube.linea(linea), n, red)
    await reloj.run(hora, () => caja.abrir())
    puestos.push({ caja, linea, hora })
  }
  return puestos
}
