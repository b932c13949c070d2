/*
 * Keeps secrets in IndexedDB, encrypted with AES-GCM under one key taken from `LlavesEquipo`.
 * Reads, writes and deletions all pass through the same `enOrden`, and the key is looked up when
 * first needed.
 */
import type { AlmacenSecretos, LlavesEquipo } from '../AlmacenSecretos'
import { crearTurno } from '../crearTurno'
import { unaVez } from '../unaVez'
import { conAlmacenes } from './almacenes'

const LLAVE = 'secretos'

interface Sellado {
  iv: Uint8Array<ArrayBuffer>
  datos: ArrayBuffer
}

/** Each secret sealed under a key that can't be read out: a copy of the browser's files opens none of them. */
export class SecretosNavegador implements AlmacenSecretos {
  private enOrden = crearTurno()
  /**
   * A stored key must be preferred to a new one: what was sealed under the old key would no longer
   * open.
   */
  private llave = unaVez(async () => (await this.llaves.leer(LLAVE)) ?? this.llaves.nueva(LLAVE))

  constructor(private llaves: LlavesEquipo) {}

  leer(nombre: string) {
    return this.enOrden(async () => {
      const sellado = await conAlmacenes<Sellado>('readonly', ({ secretos }) => secretos.get(nombre))
      if (!sellado) return undefined
      const llave = await this.llave()
      try {
        const claro = await crypto.subtle.decrypt(parametros(nombre, sellado.iv), llave, sellado.datos)
        return new TextDecoder().decode(claro)
      } catch {
        // A wrong key, another name and altered bytes all end in this one error, while a secret
        // that was never stored gives `undefined`.
        throw new Error('BAD_DECRYPT')
      }
    })
  }

  guardar(nombre: string, valor: string) {
    return this.enOrden(async () => {
      // AES-GCM must not use an iv twice under one key, so each write draws a new one and stores
      // it beside the data for reading.
      const iv = crypto.getRandomValues(new Uint8Array(12))
      const texto = new TextEncoder().encode(valor)
      const datos = await crypto.subtle.encrypt(parametros(nombre, iv), await this.llave(), texto)
      // Encrypting comes before the transaction, since IndexedDB closes one that is left idle
      // during another wait.
      await conAlmacenes('readwrite', ({ secretos }) => void secretos.put({ iv, datos }, nombre))
    })
  }

  borrar(nombre: string) {
    return this.enOrden(async () => {
      await conAlmacenes('readwrite', ({ secretos }) => void secretos.delete(nombre))
    })
  }
}

/** The name is sealed along: a value put under another name doesn't open. */
const parametros = (nombre: string, iv: Uint8Array<ArrayBuffer>) => ({
  name: 'AES-GCM',
  iv,
  additionalData: new TextEncoder().encode(nombre),
})
