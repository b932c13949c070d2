import type { Articulo } from '#business/article/Articulo'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { articuloDeKit } from '#business/price/articuloDeKit'
import { promocionesEnUso } from '#business/price/ListaCampanas'
import { type PrecioDeVenta, precioDeVenta } from '#business/price/precioDeVenta'
import { tarifasGremio } from '#features/autoparts/tarifasGremio'
import { conFicha } from '#features/catalogue/ListaFichasKit'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import type { CompradorVenta } from '../CompradorVenta'
import { cantidadDe } from './lineas'

/** What the price of one line follows from, beside the catalogue. */
export interface EnVenta {
  readonly lineas: readonly LineaDocumento[]
  readonly comprador: Pick<CompradorVenta, 'perfil'>
}

/** What of a line decides on its price, beside its article. */
type Suya = Pick<LineaDocumento, 'idVariante' | 'costoVariante' | 'costoLote'>

const varianteDe = ({ idVariante, costoVariante }: Suya) =>
  idVariante === undefined
    ? undefined
    : { precio: obtenerListaVariantes().porUuid(idVariante)?.precio, costo: costoVariante }

/** What an article costs this customer; `linea` tells size and batch of a line that is there already. */
export const precioDeArticulo = (
  articulo: Articulo,
  cantidad: number,
  { comprador }: Pick<EnVenta, 'comprador'>,
  linea?: Suya,
): PrecioDeVenta => {
  const cliente = moduloEnUso('niveles_precio_cliente') ? comprador.perfil : undefined
  return precioDeVenta(articulo, {
    cantidad,
    cliente,
    tarifas: cliente && tarifasGremio(articulo),
    variante: linea && varianteDe(linea),
    costoLote: linea?.costoLote,
    promociones: promocionesEnUso(),
  })
}

/** A kit is sold for its own price, whoever buys it. */
function precioDeKit({ idKit, componentesKit = [], cantidad }: LineaDocumento): PrecioDeVenta {
  const kit = idKit === undefined ? undefined : obtenerListaKits().porNumero(idKit)
  const partes = componentesKit.map(parte => ({
    articulo: articuloDeLinea(parte),
    cantidad: parte.cantidad / cantidad,
    costo: parte.costo,
  }))
  return precioDeVenta(articuloDeKit(kit ? conFicha(kit) : { precioVenta: 0 }, partes), { cantidad })
}

/** What a line costs by the catalogue as it is now; nothing for what isn't in it. */
export function precioDeLinea(
  linea: LineaDocumento,
  venta: EnVenta,
  articulo = articuloDeLinea(linea),
): PrecioDeVenta | undefined {
  if (linea.componentesKit) return precioDeKit(linea)
  return articulo && precioDeArticulo(articulo, cantidadDe(venta.lineas, articulo.idArticulo), venta, linea)
}

/**
 * A line of a quote without VAT has none either where that was joined with one that has: here with what it would bear by itself. Of
 * an article that isn't there nobody knows whether it bears any.
 */
export function conSuIva<L extends LineaDocumento>(linea: L, venta: EnVenta): L {
  if (linea.tasaIva !== 0) return linea
  const precio = precioDeLinea(linea, venta)
  return precio || linea.idArticulo === undefined ? { ...linea, tasaIva: precio?.deLinea.tasaIva } : linea
}
