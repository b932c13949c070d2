import type { Articulo } from '#business/article/Articulo'
import { buscar } from '#registry'
import { obtenerListaKits } from './ListaKits'
import { obtenerListaVariantes } from './ListaVariantes'

/** The product that holds a code already, so that two never answer to one scan. */
export function articuloConCodigo(codigo: string, salvo?: Articulo): Articulo | undefined {
  const lista = buscar('ListaArticulos')
  const variantes = obtenerListaVariantes()
  const variante = variantes.conBarras(codigo) ?? variantes.conSku(codigo)
  const deVariante = lista.porUuid(variante?.idProducto ?? '')
  return [...lista.conCodigo(codigo), ...(deVariante ? [deVariante] : [])].find(
    a => a.idUuid !== salvo?.idUuid,
  )
}

/** "el artículo MAR-1 - Martillo": of the same name there may be several. */
export const elArticulo = ({ sku, nombre }: Pick<Articulo, 'sku' | 'nombre'>): string => {
  const textos = [sku.trim(), nombre.trim()].filter(Boolean)
  return textos.length ? `el artículo ${textos.join(' - ')}` : 'otro artículo'
}

/** Where a code is already, also in a kit: "el kit «Afinación»". */
export function quienTieneCodigo(codigo: string, salvo?: Articulo): string | undefined {
  const otro = articuloConCodigo(codigo, salvo)
  if (otro) return elArticulo(otro)
  const [kit] = obtenerListaKits().por('sku', codigo.trim().toUpperCase())
  return kit && `el kit «${kit.nombreKit}»`
}

export function articuloConSkuProveedor(codigo: string, salvo?: Articulo): Articulo | undefined {
  const buscado = codigo.trim().toUpperCase()
  return buscado
    ? buscar('ListaArticulos').todos.find(
        a => a.idUuid !== salvo?.idUuid && a.skuProveedor.trim().toUpperCase() === buscado,
      )
    : undefined
}
