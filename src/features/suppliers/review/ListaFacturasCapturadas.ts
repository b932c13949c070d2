import { esPedido } from '#business/supplier/filasPedido'
import { leerFechaFlexible, leerTexto } from '#data/database/valores'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'
import type { DocumentoCompra } from './DocumentoCompra'

declare module '#registry' {
  interface Servicios {
    ListaFacturasCapturadas: ListaFacturasCapturadas
  }
}

/** A goods receipt that was made of a supplier's paper. */
interface FacturaCapturada {
  /** UUID of the receipt. */
  readonly idUuid: string
  readonly uuidCfdi: string
  readonly folio: string
  readonly idProveedor: string
  readonly fecha?: Date
}

const igualar = (texto = '') => texto.trim().toUpperCase()

/** Which papers are already in the stock, so that nobody enters one twice. */
class ListaFacturasCapturadas extends RegistrosNube<FacturaCapturada> {
  constructor() {
    super({
      tabla: 'compras',
      tipo: 'factura_capturada',
      titulo: 'Factura capturada',
      nombre: ({ folio }) => folio,
      es: fila => !esPedido(fila) && !/^cancel/i.test(leerTexto(fila.estado)),
      leer: fila => ({
        idUuid: leerTexto(fila.id),
        uuidCfdi: igualar(leerTexto(fila.uuid_cfdi)),
        // Where nothing was read, somebody typed it.
        folio: igualar(leerTexto(fila.folio_proveedor) || leerTexto(fila.folio)),
        idProveedor: leerTexto(fila.id_proveedor),
        fecha: leerFechaFlexible(fila.fecha_compra),
      }),
      escribir: () => ({}),
      claves: { uuid: ({ uuidCfdi }) => [uuidCfdi], folio: ({ folio }) => [folio] },
    })
  }

  /** The very same invoice, by its fiscal folio. */
  misma({ uuid }: Pick<DocumentoCompra, 'uuid'>): FacturaCapturada | undefined {
    return uuid ? this.por('uuid', igualar(uuid))[0] : undefined
  }

  /** One with the same number, of the same supplier: it may be another. */
  conFolio({ folio }: Pick<DocumentoCompra, 'folio'>, idProveedor: string): FacturaCapturada | undefined {
    return folio && idProveedor
      ? this.por('folio', igualar(folio)).find(otra => otra.idProveedor === idProveedor)
      : undefined
  }
}

export const facturasCapturadas = () =>
  obtener('ListaFacturasCapturadas', () => new ListaFacturasCapturadas())
