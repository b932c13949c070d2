import { buscar } from '#registry'
import { avisoValidacion } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
import type { ConPrecio } from '../price/precioDeVenta'
import { precioHoy } from '../price/precioHoy'
import { puedeSinAutorizacion } from './facultades'
import { pedirPermiso } from './pedirPermiso'

/** Whether anybody but the owner may go below the established price at all; where not, he reads so, and what is below it. */
export function seBajanPrecios(lineas: readonly string[]): boolean {
  if (puedeSinAutorizacion() || buscar('PreferenciasApp').permitirPrecioMenorCatalogo) return true
  const quien =
    'No se permite vender bajo el precio establecido: solo el dueño puede. Se cambia en Configuración de ventas.'
  void avisoValidacion([...lineas, '', quien].join('\n'), { titulo: 'Precio' })
  return false
}

interface Acordado {
  /** UUID of the product; what the catalogue lacks costs what was typed. */
  readonly articulo?: string
  readonly cantidad: number
  /** What the customer pays for one. */
  readonly precio: number
}

const loDeHoy = (articulo: ConPrecio, cantidad: number) => precioHoy(articulo, cantidad).pagado

/** What is to cost less than it does today, in words. */
export const preciosBajos = (lineas: readonly Acordado[], deHoy = loDeHoy): string[] =>
  lineas.flatMap(({ articulo: uuid = '', cantidad, precio }) => {
    const articulo = buscar('ListaArticulos').porUuid(uuid)
    const hoy = articulo ? deHoy(articulo, cantidad) : 0
    return articulo && precio < hoy - 0.009
      ? `${articulo.nombre}: de ${formatearDinero(hoy)} a ${formatearDinero(precio)}`
      : []
  })

/**
 * For goods that are handed over later: less than they cost today is agreed to now, as the till won't ask any more. `deHoy` tells what
 * a customer with prices of his own pays.
 */
export async function acordarPrecios(lineas: readonly Acordado[], deHoy = loDeHoy): Promise<boolean> {
  const bajos = preciosBajos(lineas, deHoy)
  if (!bajos.length) return true
  return (
    seBajanPrecios(bajos) &&
    (await pedirPermiso('acc.ventas.precio_bajo_catalogo', { lineas: bajos })) !== undefined
  )
}
