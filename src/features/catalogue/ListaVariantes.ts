import { normalizarCodigo } from '#business/article/normalizarCodigo'
import { formaClave } from '#business/article/textosBusqueda'
import {
  detalleVariante,
  leerVariante,
  type VarianteProducto,
  varianteAFila,
} from '#business/article/VarianteProducto'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { buscar, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaVariantes: ListaVariantes
  }
}

/** The codes of a deleted product are free for another one. */
const seVende = ({ idProducto }: VarianteProducto) =>
  buscar('ListaArticulos').porUuid(idProducto) !== undefined

/** The sizes and colours of all products. */
export class ListaVariantes extends RegistrosNube<VarianteProducto> {
  constructor() {
    super({
      tabla: 'producto_variantes',
      tipo: 'variante',
      titulo: 'Talla o color',
      nombre: v => detalleVariante(v.talla, v.color),
      leer: leerVariante,
      escribir: varianteAFila,
      saldos: { stock: 'variante' },
      claves: {
        producto: v => [v.idProducto],
        codigo: v => (v.codigoBarras.trim() ? [normalizarCodigo(v.codigoBarras)] : []),
        clave: v => (v.sku.trim() ? [formaClave(v.sku)] : []),
      },
    })
  }

  /** The one that has this barcode of its own. */
  conBarras(codigo: string): VarianteProducto | undefined {
    return this.por('codigo', normalizarCodigo(codigo)).find(seVende)
  }

  conSku(sku: string): VarianteProducto | undefined {
    return this.por('clave', formaClave(sku)).find(seVende)
  }

  /** Those of one product. */
  deArticulo(idUuid: string): VarianteProducto[] {
    return this.por('producto', idUuid)
  }
}

export const obtenerListaVariantes = (): ListaVariantes =>
  obtener('ListaVariantes', () => new ListaVariantes())
