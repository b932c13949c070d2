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

/** The same in words, also of a kit: "«Martillo»", "el kit «Afinación»". */
export function quienTieneCodigo(codigo: string, salvo?: Articulo): string | undefined {
  const otro = articuloConCodigo(codigo, salvo)
  if (otro) return `«${otro.nombre}»`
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
