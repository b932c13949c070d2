import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'

const COLUMNAS_PARTE = {
  /** UUID of the line that was ordered. */
  idLinea: columna.referencia(),
  /** Negative: it was counted before, and never came after all. */
  cantidad: columna.numero(),
}

const COLUMNAS_LLEGADA = {
  partes: columna.lista(COLUMNAS_PARTE),
  /** Whoever received it, or saw it come, knew that nothing was missing any more, and ended the order. */
  termina: columna.siNo(),
}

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

  /** All that came for a line of an order, without the receipt `salvo`. */
  llegaron(idLinea: string, salvo = ''): number {
    return this.por('linea', idLinea)
      .filter(({ idUuid }) => idUuid !== salvo)
      .flatMap(({ partes }) => partes)
      .reduce((suma, parte) => suma + (parte.idLinea === idLinea ? parte.cantidad : 0), 0)
  }

  /** The last receipt that brought something for these lines. */
  ultima(lineas: readonly { readonly idUuid: string }[]): LlegadaPedido | undefined {
    return lineas
      .flatMap(({ idUuid }) => this.por('linea', idUuid))
      .reduce<LlegadaPedido | undefined>(
        (ultima, una) => (ultima && ultima.idUuid >= una.idUuid ? ultima : una),
        undefined,
      )
  }
}
