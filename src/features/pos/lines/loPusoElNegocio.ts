import { articuloDeLinea } from '#business/document/articuloDeLinea'
import { mismoMonto, redondear6 } from '#data/database/valores'
import { obtenerListaPrecargas } from '#features/catalogue/ListaPrecargas'
import { buscar } from '#registry'
import { lineasDePrecarga } from './conjuntos'
import { cantidadDe, type LineaAbierta, mismaPartida, nombreEmpaque, precioEnEmpaque } from './lineas'

interface Venta {
  readonly lineas: readonly LineaAbierta[]
}

const alcanza = (precio: number, pedido: number) => precio >= pedido - 0.009

/** Whole packages, for what the shop asks for them. */
function esDeEmpaque(linea: LineaAbierta, { lineas }: Venta): boolean {
  const articulo = articuloDeLinea(linea)
  const precio = articulo && linea.nombreArticulo === nombreEmpaque(articulo) && precioEnEmpaque(articulo)
  if (!precio || !alcanza(linea.precioUnitario, precio)) return false
  const kilos = lineas.reduce((suma, otra) => suma + (mismaPartida(otra, linea) ? otra.cantidad : 0), 0)
  return Number.isInteger(redondear6(kilos / articulo.kilosPorEmpaque!))
}

/** For what a template asks, together with all that it has beside it: one camera out of a set of four costs what it costs alone. */
function esDePrecarga({ clave, idArticulo, precioUnitario }: LineaAbierta, { lineas }: Venta): boolean {
  // More of it may stand there for its own price.
  const aEste = lineas.filter(otra => otra.clave === clave || mismoMonto(otra.precioUnitario, precioUnitario))
  const deCatalogo = (numero: number) => buscar('ListaArticulos').porNumero(numero)
  return obtenerListaPrecargas().todos.some(({ oculto, items }) => {
    if (oculto) return false
    const juntas = lineasDePrecarga(items, deCatalogo).lineas.map(({ articulo, cantidad, precio }) => {
      const esEsta = articulo.idArticulo === idArticulo
      const hay = cantidadDe(esEsta ? aEste : lineas, articulo.idArticulo)
      return { esEsta, precio, veces: redondear6(hay / cantidad) }
    })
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
export const loPusoElNegocio = (linea: LineaAbierta, venta: Venta): boolean =>
  esDeEmpaque(linea, venta) || esDePrecarga(linea, venta)
