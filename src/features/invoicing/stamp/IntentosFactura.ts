import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { leerObjeto } from '#data/database/valores'
import type { ParteOperacion } from '#data/records/Registros'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import type { PedidoTimbrado } from '../ApiFacturacion'

declare module '#registry' {
  interface Servicios {
    IntentosFactura: IntentosFactura
  }
}

/** A request that was sent, and of which nobody knows yet what became. */
interface IntentoFactura {
  /** UUID of the sale. */
  readonly idUuid: string
  readonly numero: number
  readonly pedido: PedidoTimbrado
}

/**
 * Each request to stamp is written down before it goes out, and stays until there is an answer. Lost on the way, it is
 * sent again as it was: another one would make a second invoice. Until then the sale counts as invoiced.
 */
export class IntentosFactura {
  private readonly lista = new RegistrosEquipo<IntentoFactura>({
    tipo: 'intento_factura',
    nombre: () => 'Factura en curso',
    leer: (campos, numero) => ({
      idUuid: String(campos.id),
      numero,
      pedido: leerObjeto(campos.pedido) as unknown as PedidoTimbrado,
    }),
    escribir: ({ pedido }) => ({ pedido }),
  })

  get carga(): Promise<unknown> {
    return this.lista.carga
  }

  de({ idUuid }: Pick<ResumenVenta, 'idUuid'>): PedidoTimbrado | undefined {
    return this.lista.porUuid(idUuid)?.pedido
  }

  async anotar({ idUuid }: Pick<ResumenVenta, 'idUuid'>, pedido: PedidoTimbrado): Promise<void> {
    await this.lista.guardar({ ...this.lista.nuevo({ idUuid }), pedido })
  }

  /** Part of whatever ends it. */
  baja({ idUuid }: Pick<ResumenVenta, 'idUuid'>): ParteOperacion['enEquipo'] {
    const intento = this.lista.porUuid(idUuid)
    return intento ? this.lista.baja([intento]).enEquipo : () => {}
  }
}
