/** The language of ticket printers. A job is a list of byte blocks, sent one by one. */
export type Bloque = Uint8Array<ArrayBuffer>

const bloque = (...bytes: number[]): Bloque => Uint8Array.from(bytes)

export const iniciar = bloque(27, 64)
const avanzar = (lineas: number) => bloque(27, 100, Math.min(255, Math.max(0, lineas)))
/** The whole job that opens the cash drawer. */
export const pulsoCajon = bloque(27, 112, 0, 25, 250)

/** After the last line: out of the printer and, where it can, cut off. */
export const cierreTicket = (cortar: boolean): Bloque =>
  cortar ? bloque(27, 100, 3, 29, 86, 66, 0) : avanzar(4)

/** What a printer needs when a job stops in the middle: usual spacing, paper out, cut. */
export const secuenciaCancelacion = bloque(27, 50, 27, 100, 4, 29, 86, 66, 0)

export type FamiliaCabeza = 'GENERAL' | 'EPSON' | 'POS80' | 'TERMICA'

interface AjusteCabeza {
  familia: FamiliaCabeza
  /** 0 normal, 1 high, 2 highest. */
  densidad: number
  /** 1 is slow. */
  velocidad: number
}

/** How hot and how fast the head works, in the words of its maker. */
export function comandosCabeza({ familia, densidad, velocidad }: AjusteCabeza): Bloque {
  const segun = (niveles: readonly [number, number, number]) => niveles[densidad] ?? niveles[1]
  const lenta = velocidad === 1
  if (familia === 'EPSON')
    return bloque(29, 40, 75, 2, 0, 49, segun([0, 3, 6]), ...(lenta ? [29, 40, 75, 2, 0, 50, 3] : []))
  if (familia === 'POS80') return bloque(18, 35, segun([8, 12, 15]))
  if (familia === 'TERMICA') return bloque(27, 55, lenta ? 3 : 7, segun([80, 120, 160]), lenta ? 20 : 2)
  return bloque()
}

/** A picture: red, green, blue and alpha of each point. */
export interface MapaBits {
  readonly ancho: number
  readonly alto: number
  readonly rgba: Uint8ClampedArray
}

/** Up to which brightness a point prints. */
export const umbralIntensidad = (nivel: number) => (nivel === 0 ? 160 : nivel === 2 ? 230 : 200)

export const puntosPorLinea = (anchoMm: number) => (anchoMm === 80 ? 576 : 384)

/** One byte a point: 1 where the printer burns. `engrosar` widens each stroke by one point. */
function enNegro({ ancho, alto, rgba }: MapaBits, umbral: number, engrosar: boolean): Uint8Array {
  const negro = new Uint8Array(ancho * alto)
  for (let i = 0, p = 0; i < negro.length; i++, p += 4) {
    const luz = Math.trunc((299 * rgba[p]! + 587 * rgba[p + 1]! + 114 * rgba[p + 2]!) / 1000)
    if (rgba[p + 3]! >= 128 && luz < umbral) negro[i] = 1
  }
  // From the right, so that a widened stroke isn't widened again.
  if (engrosar) for (let i = negro.length - 1; i > 0; i--) if (i % ancho && negro[i - 1]) negro[i] = 1
  return negro
}

interface OpcionesImagen {
  umbral?: number
  engrosar?: boolean
  /** Points left white before each line. */
  margen?: number
}

/** A picture as bands of 24 lines, which every such printer understands. */
export function bandasImagen(
  imagen: MapaBits,
  { umbral = 160, engrosar = false, margen = 0 }: OpcionesImagen = {},
): Bloque[] {
  const { ancho, alto, rgba } = imagen
  if (ancho < 1 || alto < 1 || rgba.length < ancho * alto * 4)
    throw new Error(`Imagen RGBA inválida (${ancho} x ${alto})`)
  const negro = enNegro(imagen, umbral, engrosar)
  const puntos = margen + ancho
  const bandas: Bloque[] = []
  for (let arriba = 0; arriba < alto; arriba += 24) {
    const banda = new Uint8Array(5 + puntos * 3 + 1)
    banda.set([27, 42, 33, puntos % 256, Math.trunc(puntos / 256) % 256])
    for (let fila = 0; fila < 24 && arriba + fila < alto; fila++) {
      const bit = 0x80 >> (fila % 8)
      const desde = 5 + margen * 3 + (fila >> 3)
      const linea = (arriba + fila) * ancho
      for (let x = 0; x < ancho; x++) if (negro[linea + x]) banda[desde + x * 3]! |= bit
    }
    banda[banda.length - 1] = 10
    bandas.push(banda)
  }
  return [bloque(27, 51, 24), ...bandas, bloque(27, 50)]
}
