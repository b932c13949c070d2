import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'

const COLUMNAS_PARTE = {
  /** UUID of the line that was ordered. */
  idLinea: columna.referencia(),
  /** Negative: it was counted before, and never came after all. */
  cantidad: columna.numero(),
}

const COLUMNAS_LLEGADA = { partes: columna.lista(COLUMNAS_PARTE) }

/** What a receipt brought of an order; it has the receipt's UUID. */
export type LlegadaPedido = RegistroDe<typeof COLUMNAS_LLEGADA>

/**
 * Each receipt tells by itself what it brought: two tills that receive parts of one order before they know of each other
 * both count.
 */
export class ListaLlegadas extends RegistrosConfiguracion<LlegadaPedido> {
  constructor() {
    super({
      entrada: 'pedido.llegada',
      tipo: 'pedido_llegada',
      titulo: 'Llegada de un pedido',
      nombre: () => 'Llegada de un pedido',
      sinNumero: true,
      claves: { linea: ({ partes }) => partes.map(({ idLinea }) => idLinea) },
      ...describir(COLUMNAS_LLEGADA),
    })
  }

  /** All that came for a line of an order. */
  llegaron(idLinea: string): number {
    return this.por('linea', idLinea)
      .flatMap(({ partes }) => partes)
      .reduce((suma, parte) => suma + (parte.idLinea === idLinea ? parte.cantidad : 0), 0)
  }
}
