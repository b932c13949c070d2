/*
 * Keeps kits as records of the cloud table `kits`, with `leerKitFila` and `kitAFila` as the two
 * ways between row and kit.
 */
import { type Kit, kitAFila, leerKitFila } from '#business/article/Kit'
import { leerTexto } from '#data/database/valores'
import { RegistrosNube } from '#data/records/RegistrosNube'
import type { Registro } from '#data/sync/Coleccion'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaKits: ListaKits
  }
}

/** The kits of the business. */
export class ListaKits extends RegistrosNube<Kit & Registro> {
  constructor() {
    // The `sku` key is trimmed and in capitals: ' ab-1 ' is filed under 'AB-1'. A blank SKU gives
    // no key, so kits without one don't meet under ''.
    super({
      tabla: 'kits',
      tipo: 'kit',
      titulo: 'Kit',
      nombre: kit => kit.nombreKit,
      leer: fila => ({ ...leerKitFila(fila), idUuid: leerTexto(fila.id) }),
      escribir: kitAFila,
      claves: { sku: kit => [kit.sku.trim().toUpperCase()].filter(Boolean) },
    })
  }
}

export const obtenerListaKits = (): ListaKits => obtener('ListaKits', () => new ListaKits())
