import type { Articulo } from '#business/article/Articulo'
import { normalizarCodigo } from '#business/article/normalizarCodigo'
import { formaClave } from '#business/article/textosBusqueda'
import {
  detalleVariante,
  esDelArticulo,
  leerVariante,
  type VarianteProducto,
  varianteAFila,
} from '#business/article/VarianteProducto'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { abrirEnEspejo } from '#data/sync/espejo'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar, buscarOpcional, obtener } from '#registry'
import { filasHistorialPrecios } from './filasHistorialPrecios'

declare module '#registry' {
  interface Servicios {
    ListaVariantes: ListaVariantes
  }
}

/** The codes of a deleted product are free for another one. */
const seVende = ({ idProducto }: VarianteProducto) =>
  buscar('ListaArticulos').porUuid(idProducto) !== undefined

/** What it is sold for; its cost is told with that of the product. */
const preciosDe = ({ idProducto, precio }: VarianteProducto) => ({
  idUuid: idProducto,
  precioVenta: precio ?? buscar('ListaArticulos').porUuid(idProducto)?.precioVenta ?? 0,
  precioCompra: 0,
})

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

  /** Sold for something else from now on, it needs another label, as any product does. */
  override cambio(variante: VarianteProducto, visto?: VarianteProducto): ParteOperacion | undefined {
    const cambio = super.cambio(variante, visto)
    const antes = visto ?? this.porUuid(variante.idUuid)
    if (!cambio || !antes) return cambio
    const historial = filasHistorialPrecios(preciosDe(antes), preciosDe(variante), variante.idUuid)
    return historial.length
      ? unirPartes([cambio, { enEquipo: tx => abrirEnEspejo(tx, historial), filas: historial }])
      : cambio
  }

  /** Without those of deleted products: nothing is found by them. */
  get vendibles(): VarianteProducto[] {
    return this.todos.filter(seVende)
  }

  /** The one that has this barcode of its own. */
  conBarras(codigo: string): VarianteProducto | undefined {
    return this.por('codigo', normalizarCodigo(codigo)).find(seVende)
  }

  conSku(sku: string): VarianteProducto | undefined {
    return this.por('clave', formaClave(sku)).find(seVende)
  }

  /** Those of one product. A service has none: nobody is asked for the size of what was goods once. */
  deArticulo(idUuid: string): VarianteProducto[] {
    return buscarOpcional('ListaArticulos')?.porUuid(idUuid)?.esServicio ? [] : this.guardadas(idUuid)
  }

  /** Also those that a service had while it was goods: they are there again should it become goods once more. */
  guardadas(idProducto: string): VarianteProducto[] {
    return this.por('producto', idProducto)
  }

  /** What a size costs by itself; nothing where it goes by its product. */
  costoPropio(idUuid = ''): number | undefined {
    const { idProducto = '', costo } = this.porUuid(idUuid) ?? {}
    const articulo = costo ? buscar('ListaArticulos').porUuid(idProducto) : undefined
    if (!articulo || esDelArticulo(this.deArticulo(idProducto), 'costo', articulo.precioCompra))
      return undefined
    return costo
  }
}

/** For who changes the price of the product: these go on at theirs. */
export const textoPrecioPropio = (
  tallas: readonly VarianteProducto[],
  { esServicio, precioVenta }: Pick<Articulo, 'esServicio' | 'precioVenta'>,
): string =>
  moduloEnUso('variantes') && !esServicio && !esDelArticulo(tallas, 'precio', precioVenta)
    ? 'Hay tallas con precio propio'
    : ''

export const obtenerListaVariantes = (): ListaVariantes =>
  obtener('ListaVariantes', () => new ListaVariantes())
