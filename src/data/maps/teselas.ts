import { plataforma } from '#platform/Plataforma'

/** One square of the world: zoom, column from the west, row from the north. */
export interface Tesela {
  z: number
  x: number
  y: number
}

export interface Limites {
  norte: number
  sur: number
  este: number
  oeste: number
}

/** Beyond it the world has no squares. */
const LATITUD_MAXIMA = 85.05112878

const encajar = (numero: number, z: number) => Math.min(Math.max(numero, 0), 2 ** z - 1)

export const columnaTesela = (z: number, longitud: number): number =>
  encajar(Math.floor(((longitud + 180) / 360) * 2 ** z), z)

export function filaTesela(z: number, latitud: number): number {
  const angulo = (Math.min(Math.max(latitud, -LATITUD_MAXIMA), LATITUD_MAXIMA) * Math.PI) / 180
  return encajar(Math.floor(((1 - Math.asinh(Math.tan(angulo)) / Math.PI) / 2) * 2 ** z), z)
}

/** All squares that show something of this. `borde`: so many more on each side. */
export function teselasDe({ norte, sur, este, oeste }: Limites, z: number, borde = 0): Tesela[] {
  const teselas: Tesela[] = []
  for (let x = columnaTesela(z, oeste) - borde; x <= columnaTesela(z, este) + borde; x++)
    for (let y = filaTesela(z, norte) - borde; y <= filaTesela(z, sur) + borde; y++)
      if (encajar(x, z) === x && encajar(y, z) === y) teselas.push({ z, x, y })
  return teselas
}

/** Where its picture is; empty where no service draws the streets. */
export const urlTesela = (tesela: Tesela): string =>
  plataforma().nube.direcciones.mapa.replace(/\{([zxy])\}/g, (_, eje: keyof Tesela) => String(tesela[eje]))
