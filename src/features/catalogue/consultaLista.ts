import type { Articulo } from '#business/article/Articulo'
import { sinCosto } from '#business/article/Articulo'
import { nivelStock } from '#business/article/nivelStock'
import { precioConIva } from '#business/price/precioConIva'
import { type Comparador, compararTextos, porNombre } from './search/OrdenesLista'

/** Good enough for an invoice. */
export const claveSatValida = ({ claveProdServ, claveUnidad }: Articulo): boolean =>
  /^\d{8}$/.test(claveProdServ.trim()) && /^[A-Z0-9]{1,20}$/.test(claveUnidad.trim().toUpperCase())

interface Filtro {
  etiqueta: string
  pasa: (articulo: Articulo) => boolean
}

/** A service never runs out. */
const en = (nivel: ReturnType<typeof nivelStock>) => (articulo: Articulo) =>
  !articulo.esServicio && nivelStock(articulo) === nivel

export const FILTROS_STOCK = {
  todos: { etiqueta: 'Todos', pasa: () => true },
  agotados: { etiqueta: 'Agotados', pasa: en('agotado') },
  negativos: { etiqueta: 'Negativos', pasa: en('negativo') },
  bajos: { etiqueta: 'Bajo stock', pasa: en('bajo') },
  sat_error: { etiqueta: 'Error SAT', pasa: a => !claveSatValida(a) },
  sin_costo: { etiqueta: 'Sin costo', pasa: sinCosto },
} satisfies Record<string, Filtro>
export type FiltroStock = keyof typeof FILTROS_STOCK

/** By what stands on the shelf. Offers don't count: to look for them in 50,000 products would hold up the list. */
export function rangoPrecio({ precioVenta }: Articulo): string {
  const pagado = precioConIva(precioVenta)
  if (pagado <= 100) return '$0-100'
  return pagado <= 500 ? '$101-500' : '$501+'
}

/** A UUID begins with the moment of its birth; a product's number tells nothing. */
const masNuevo: Comparador = (a, b) => compararTextos(b.idUuid, a.idUuid)
const recientes: Comparador = (a, b) =>
  (b.fechaCreacion?.getTime() ?? -1) - (a.fechaCreacion?.getTime() ?? -1) || masNuevo(a, b)

/** The orders of the list; each function stands for its order wherever one is remembered. */
export const ORDENES = {
  recien_agregados: { etiqueta: 'Recién agregados', comparar: recientes },
  relevancia: { etiqueta: 'Relevancia', comparar: recientes },
  nombre_asc: { etiqueta: 'Nombre A-Z', comparar: porNombre },
  stock_asc: { etiqueta: 'Stock ↑', comparar: (a, b) => a.stock - b.stock || porNombre(a, b) },
  stock_desc: { etiqueta: 'Stock ↓', comparar: (a, b) => b.stock - a.stock || porNombre(a, b) },
  stock_precio: {
    etiqueta: 'Existencias y precio ↑',
    comparar: (a, b) => b.stock - a.stock || a.precioVenta - b.precioVenta || masNuevo(a, b),
  },
  precio_asc: { etiqueta: 'Precio ↑', comparar: (a, b) => a.precioVenta - b.precioVenta || masNuevo(a, b) },
  precio_desc: { etiqueta: 'Precio ↓', comparar: (a, b) => b.precioVenta - a.precioVenta || masNuevo(a, b) },
  default: { etiqueta: 'ID reciente', comparar: masNuevo },
} satisfies Record<string, { etiqueta: string; comparar: Comparador }>
export type ClaveOrden = keyof typeof ORDENES
