import { articuloDeLinea } from '#business/document/articuloDeLinea'
import { redondear6 } from '#data/database/valores'
import { obtenerListaPrecargas } from '#features/catalogue/ListaPrecargas'
import { buscar } from '#registry'
import type { PestanaVenta } from '../PestanaVenta'
import { lineasDePrecarga } from './conjuntos'
import { cantidadDe, type LineaAbierta, mismaPartida, nombreEmpaque, precioEnEmpaque } from './lineas'

const alcanza = (precio: number, pedido: number) => precio >= pedido - 0.009

/** Whole packages, for what the shop asks for them. */
function esDeEmpaque(linea: LineaAbierta, { lineas }: PestanaVenta): boolean {
  const articulo = articuloDeLinea(linea)
  const precio = articulo && linea.nombreArticulo === nombreEmpaque(articulo) && precioEnEmpaque(articulo)
  if (!precio || !alcanza(linea.precioUnitario, precio)) return false
  const kilos = lineas.reduce((suma, otra) => suma + (mismaPartida(otra, linea) ? otra.cantidad : 0), 0)
  return Number.isInteger(redondear6(kilos / articulo.kilosPorEmpaque!))
}

/** For what a template asks, together with all that it has beside it: one camera out of a set of four costs what it costs alone. */
function esDePrecarga({ idArticulo, precioUnitario }: LineaAbierta, { lineas }: PestanaVenta): boolean {
  const deCatalogo = (numero: number) => buscar('ListaArticulos').porNumero(numero)
  return obtenerListaPrecargas().todos.some(({ oculto, items }) => {
    if (oculto) return false
    const juntas = lineasDePrecarga(items, deCatalogo).lineas.map(({ articulo, cantidad, precio }) => ({
      esEsta: articulo.idArticulo === idArticulo,
      precio,
      veces: redondear6(cantidadDe(lineas, articulo.idArticulo) / cantidad),
    }))
    const suya = juntas.find(({ esEsta }) => esEsta)
    return (
      suya !== undefined &&
      suya.precio > 0 &&
      alcanza(precioUnitario, suya.precio) &&
      Number.isInteger(suya.veces) &&
      juntas.every(({ veces }) => veces >= suya.veces)
    )
  })
}

/** Whether a price that isn't the product's own is one that the shop itself has set: selling for it gives nothing away. */
export const loPusoElNegocio = (linea: LineaAbierta, venta: PestanaVenta): boolean =>
  esDeEmpaque(linea, venta) || esDePrecarga(linea, venta)
