import type { Browser } from '@playwright/test'
import type { Tienda } from '../e2e/Tienda'
import type { TiendaGenerada } from './generarTienda'

/** One line of the table that `npm run bench` prints. */
export interface Cifra {
  nombre: string
  cifra: string
  /** The plain way to do the same, or the limit that holds. */
  alternativa?: string
}

/** What a measurement finds ready. */
export interface Banco {
  /** The shop as plain data. */
  datos: TiendaGenerada
  /** A copy of the data folder that holds the shop, to read and write as you like. */
  carpeta(): string
  /** The real host on such a copy, or on an empty folder. */
  host(opciones?: { vacio: boolean }): Promise<Tienda>
  navegador: Browser
  /** The file that starts it. */
  chromium: string
}

/** A file `bench/medidas/<name>.ts` has one of these as its default export. */
export type Medida = (banco: Banco) => Promise<Cifra[]>

/** The median time of one call, after a few to warm up. */
export async function mediana(veces: number, hacer: (vuelta: number) => unknown): Promise<number> {
  const tiempos: number[] = []
  for (let vuelta = -3; vuelta < veces; vuelta++) {
    const inicio = performance.now()
    await hacer(vuelta)
    if (vuelta >= 0) tiempos.push(performance.now() - inicio)
  }
  return tiempos.sort((a, b) => a - b)[Math.floor(veces / 2)]!
}

export const ms = (tiempo: number) => `${tiempo < 10 ? tiempo.toFixed(2) : Math.round(tiempo)} ms`
export const kb = (bytes: number) => `${Math.round(bytes / 1024)} KB`
