import { normalizarCodigo } from '#business/article/normalizarCodigo'
import {
  detalleVariante,
  leerVariante,
  type VarianteProducto,
  varianteAFila,
} from '#business/article/VarianteProducto'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'
import { formaClave } from './search/textosBusqueda'

declare module '#registry' {
  interface Servicios {
    ListaVariantes: ListaVariantes
  }
}

/** The sizes and colours of all products. */
export class ListaVariantes extends RegistrosNube<VarianteProducto> {
  constructor() {
    super({
      tabla: 'producto_variantes',
      tipo: 'variante',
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
    return this.por('codigo', normalizarCodigo(codigo))[0]
  }

  conSku(sku: string): VarianteProducto | undefined {
    return this.por('clave', formaClave(sku))[0]
  }

  /** Those of one product. */
  deArticulo(idUuid: string): VarianteProducto[] {
    return this.por('producto', idUuid)
  }
}

export const obtenerListaVariantes = (): ListaVariantes =>
  obtener('ListaVariantes', () => new ListaVariantes())
