/*
 * Keeps sale templates as records of the cloud table `plantillas_venta`, with `leerPrecargaFila`
 * and `precargaAFila` as the two ways between row and template.
 */
import { leerPrecargaFila, type PrecargaVenta, precargaAFila } from '#business/article/PrecargaVenta'
import { leerTexto } from '#data/database/valores'
import { RegistrosNube } from '#data/records/RegistrosNube'
import type { Registro } from '#data/sync/Coleccion'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaPrecargas: ListaPrecargas
  }
}

/** The sale templates of the business. */
export class ListaPrecargas extends RegistrosNube<PrecargaVenta & Registro> {
  constructor() {
    // `idUuid` stands after the spread, so the row's own `id` wins over anything of that name read
    // before it. No `claves`: templates have no lookup by code.
    super({
      tabla: 'plantillas_venta',
      tipo: 'precarga',
      titulo: 'Plantilla de venta',
      nombre: precarga => precarga.nombrePrecarga,
      leer: fila => ({ ...leerPrecargaFila(fila), idUuid: leerTexto(fila.id) }),
      escribir: precargaAFila,
    })
  }
}

export const obtenerListaPrecargas = (): ListaPrecargas =>
  obtener('ListaPrecargas', () => new ListaPrecargas())
