import {
  cuentaComoVendida,
  estaCancelada,
  esVenta,
  type ResumenVenta,
} from '#business/document/DocumentoVenta'
import { vendidoPorDia } from '#business/document/vendidoPorDia'
import { redondear2 } from '#data/database/valores'
import { fechaIso, formatearDinero } from '#ui/text/formato'

const sumar = (montos: Iterable<number>) => redondear2([...montos].reduce((suma, monto) => suma + monto, 0))

/** What others were joined into is no sale more; it may have grown since. */
const esOtraVenta = ({ unionDe }: ResumenVenta) => !unionDe

/** How many sales there were, and for how much. Quotes, cancelled sales and joined notes are none. */
export function sumarVentas(ventas: readonly ResumenVenta[]) {
  const cuentan = ventas.filter(cuentaComoVendida)
  return {
    documentos: cuentan.filter(esOtraVenta).length,
    total: sumar(cuentan.flatMap(venta => [...vendidoPorDia(venta).values()])),
  }
}

/** The same of one day. `ampliadas` are older sales, to which something may have been added on that day. */
export function sumarDia(fecha: Date, ventas: readonly ResumenVenta[], ampliadas: readonly ResumenVenta[]) {
  const dia = fechaIso(fecha)
  const cuentan = ventas.filter(cuentaComoVendida)
  const otras = ampliadas.filter(venta => cuentaComoVendida(venta) && !ventas.includes(venta))
  return {
    documentos: cuentan.filter(esOtraVenta).length,
    total: sumar([...cuentan, ...otras].map(venta => vendidoPorDia(venta).get(dia) ?? 0)),
  }
}

/** What these come to: sales, or what was offered where they are nothing but quotes. */
export function textoTotal(documentos: readonly ResumenVenta[]): string {
  if (!documentos.length || documentos.some(esVenta))
    return `Total ${formatearDinero(sumarVentas(documentos).total)}`
  const ofrecido = documentos.filter(documento => !estaCancelada(documento)).map(({ total }) => total)
  return `Cotizado ${formatearDinero(sumar(ofrecido))}`
}
