import { estaTimbrada, type ResumenVenta } from '#business/document/DocumentoVenta'
import { agregaIva } from '#business/invoice/ModoIva'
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
    titulo: 'Factura por timbrar',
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

  /** The sale itself may have brought the answer: then only VAT that was put on top is still to be booked. */
  de(venta: ResumenVenta): PedidoTimbrado | undefined {
    const pedido = this.lista.porUuid(venta.idUuid)?.pedido
    if (!venta.uuidCfdi.trim()) return pedido
    return pedido && estaTimbrada(venta) && agregaIva(pedido.modo_iva) ? pedido : undefined
  }

  async anotar({ idUuid }: Pick<ResumenVenta, 'idUuid'>, pedido: PedidoTimbrado): Promise<void> {
    await this.lista.guardar({ ...this.lista.nuevo({ idUuid }), pedido })
  }

  /** The answer is here. What it asks of the customer beyond the sale is booked next, and ends it. */
  conRespuesta({ idUuid }: ResumenVenta): ParteOperacion['enEquipo'] {
    const intento = this.lista.porUuid(idUuid)
    return intento && !agregaIva(intento.pedido.modo_iva) ? this.lista.baja([intento]).enEquipo : () => {}
  }

  /** Part of whatever ends it. */
  baja({ idUuid }: Pick<ResumenVenta, 'idUuid'>): ParteOperacion['enEquipo'] {
    const intento = this.lista.porUuid(idUuid)
    return intento ? this.lista.baja([intento]).enEquipo : () => {}
  }
}
