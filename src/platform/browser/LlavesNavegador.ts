import type { LlavesEquipo } from '../AlmacenSecretos'
import { conAlmacenes } from './almacenes'

/** Keys that this browser uses and shows to nobody, the program included. */
export const llavesNavegador: LlavesEquipo = {
  leer: nombre => conAlmacenes<CryptoKey>('readonly', ({ llaves }) => llaves.get(nombre)),
  async nueva(nombre) {
    const llave = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ])
    await conAlmacenes('readwrite', ({ llaves }) => void llaves.put(llave, nombre))
    return llave
  },
}
