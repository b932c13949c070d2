import { mismoMonto } from '#data/database/valores'
import type { Articulo } from '../article/Articulo'
import type { VarianteProducto } from '../article/VarianteProducto'
import type { LineaDocumento } from '../document/LineaDocumento'
import { mejorPromocion } from './campanas'
import type { Promocion } from './Promocion'
import { listaDeNeto, netoDeLista, tasaPropia } from './precioConIva'
import { type NivelCliente, precioPorCantidad, precioPorNivel, type TarifasGremio } from './reglasPrecio'

/** What has a price in the catalogue: an article, or a kit as `articuloDeKit` has it. */
export type ConPrecio = Pick<
  Articulo,
  | 'idUuid'
  | 'idDepartamento'
  | 'tasaIva'
  | 'precioVenta'
  | 'precioCompra'
  | 'precioMayoreo'
  | 'cantidadMinMayoreo'
>

export interface CondicionesVenta {
  /** Of the article in the whole document, on however many lines it stands. */
  readonly cantidad: number
  readonly cliente?: NivelCliente
  readonly tarifas?: TarifasGremio
  readonly variante?: Pick<VarianteProducto, 'precio' | 'costo'>
  /** Of the batch that it is taken from. */
  readonly costoLote?: number
  readonly promociones?: readonly Promocion[]
  readonly ahora?: Date
}

/** What a line keeps of its price. All of it is without VAT. */
export type PrecioDeLinea = Pick<
  LineaDocumento,
  'precioUnitario' | 'tasaIva' | 'precioLista' | 'idPromocion' | 'modoPromo' | 'valorPromo' | 'etiquetaPromo'
>

/** What a line says of an offer, where none made its price. */
export const SIN_OFERTA = {
  idPromocion: undefined,
  modoPromo: undefined,
  valorPromo: undefined,
  etiquetaPromo: undefined,
}

export interface PrecioDeVenta {
  readonly deLinea: PrecioDeLinea
  /** What one piece costs by the list, without VAT; where an offer made the price, `deLinea` tells what that was taken off. */
  readonly lista: number
  readonly costo: number
  /** There were enough of them for the wholesale price. */
  readonly mayoreo: boolean
  /** The customer's level would have gone below the cost. */
  readonly pisoAplicado: boolean
}

/** The prices of a size that has one of its own: wholesale and trade prices are made for the others. */
function preciosDe(
  articulo: ConPrecio,
  { variante, tarifas }: CondicionesVenta,
): { precios: ConPrecio; deGremio?: TarifasGremio } {
  const { precio = 0 } = variante ?? {}
  if (precio <= 0 || mismoMonto(precio, articulo.precioVenta)) return { precios: articulo, deGremio: tarifas }
  const precios = { ...articulo, precioVenta: precio, precioMayoreo: undefined }
  return { precios, deGremio: { descuentos: tarifas?.descuentos } }
}

/**
 * What one piece costs, whichever way it came into the document. Everybody gets the wholesale price and, off that one,
 * the best offer in force; a trade customer pays his own price where that is less.
 */
export function precioDeVenta(articulo: ConPrecio, condiciones: CondicionesVenta): PrecioDeVenta {
  const { cantidad, cliente, variante, costoLote, promociones = [], ahora } = condiciones
  const { precios, deGremio } = preciosDe(articulo, condiciones)
  const { precio: deCantidad, mayoreo } = precioPorCantidad(precios, cantidad)
  const oferta = mejorPromocion(articulo, promociones, deCantidad, ahora)

  const costo = costoLote ?? variante?.costo ?? articulo.precioCompra
  const nivel = precioPorNivel({ ...precios, precioCompra: listaDeNeto(costo, articulo) }, cliente, deGremio)
  const neto = (precio: number) => netoDeLista(precio, articulo)
  const lista = neto(Math.max(precios.precioVenta, 0))
  const deNivel = nivel.precio < Math.min(precios.precioVenta, oferta.precio) - 1e-6
  if (deNivel || !oferta.idPromocion)
    return {
      deLinea: {
        precioUnitario: neto(deNivel ? nivel.precio : deCantidad),
        tasaIva: tasaPropia(articulo),
        precioLista: lista,
        ...SIN_OFERTA,
      },
      lista,
      costo,
      mayoreo: mayoreo && !deNivel,
      pisoAplicado: deNivel && nivel.pisoAplicado,
    }
  return {
    deLinea: {
      precioUnitario: neto(oferta.precio),
      tasaIva: tasaPropia(articulo),
      precioLista: neto(oferta.precioLista),
      idPromocion: oferta.idPromocion,
      modoPromo: oferta.modo === 'precioFijo' ? 'precio_fijo' : 'porcentaje',
      valorPromo: oferta.valorPromo,
      etiquetaPromo: oferta.etiqueta || undefined,
    },
    lista,
    costo,
    mayoreo,
    pisoAplicado: false,
  }
}
