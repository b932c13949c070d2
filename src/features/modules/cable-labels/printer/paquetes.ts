import { unirBytes } from '#platform/unirBytes'

/** One message, in either direction: 55 55, code, length, data, check byte, AA AA. */
export interface Paquete {
  readonly codigo: number
  readonly datos: readonly number[]
}

const CABEZA = 0x55
const COLA = 0xaa
/** All that stands around the data. */
const MARCO = 7

const verificador = (codigo: number, datos: Iterable<number>, cuantos: number): number => {
  let suma = codigo ^ cuantos
  for (const dato of datos) suma ^= dato
  return suma & 0xff
}

export function escribirPaquete({ codigo, datos }: Paquete): Uint8Array {
  const n = datos.length
  if (n > 255) throw new Error(`Paquete Niimbot demasiado largo (${n})`)
  return Uint8Array.of(CABEZA, CABEZA, codigo, n, ...datos, verificador(codigo, datos, n), COLA, COLA)
}

/** Bytes come in halves, late, or with others between them: what isn't a whole packet is skipped. */
export class LectorPaquetes {
  private bytes = new Uint8Array()

  leer(llegados: Uint8Array): Paquete[] {
    this.bytes = unirBytes([this.bytes, llegados])
    const paquetes: Paquete[] = []
    for (;;) {
      const { bytes } = this
      const inicio = bytes.findIndex((byte, i) => byte === CABEZA && bytes[i + 1] === CABEZA)
      if (inicio < 0) {
        // A header may be cut in two.
        this.bytes = bytes.slice(-1)
        return paquetes
      }
      this.bytes = bytes.slice(inicio)
      const n = this.bytes[3]
      if (n === undefined || this.bytes.length < n + MARCO) return paquetes
      const paquete = leerPaquete(this.bytes, n)
      if (paquete) paquetes.push(paquete)
      this.bytes = this.bytes.slice(paquete ? n + MARCO : 2)
    }
  }
}

function leerPaquete(bytes: Uint8Array, n: number): Paquete | undefined {
  const codigo = bytes[2]!
  const datos = bytes.slice(4, 4 + n)
  const bien =
    bytes[4 + n] === verificador(codigo, datos, n) && bytes[5 + n] === COLA && bytes[6 + n] === COLA
  return bien ? { codigo, datos: [...datos] } : undefined
}

/** High byte first. */
export const dosBytes = (numero: number): [number, number] => [(numero >> 8) & 0xff, numero & 0xff]
export const deDosBytes = (alto = 0, bajo = 0): number => alto * 256 + bajo
