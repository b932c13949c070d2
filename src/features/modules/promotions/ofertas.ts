import type { Articulo } from '#business/article/Articulo'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { precioPagado } from '#business/document/totales'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import type { Promocion } from '#business/price/Promocion'
import { precioConIva } from '#business/price/precioConIva'
import { precioDeVenta } from '#business/price/precioDeVenta'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/text/formato'

type Regla = Promocion['reglas'][number]

/** What a product costs the customer today, and by that offer of a campaign; and what the shop loses by it. */
export function preciosOferta(articulo: Articulo, regla: Regla, campana: Promocion) {
  const promociones = [{ ...campana, reglas: [regla] }]
  const { deLinea, costo } = precioDeVenta(articulo, { cantidad: 1, promociones })
  return {
    lista: precioConIva(articulo.precioVenta),
    pagado: precioPagado(deLinea),
    pierde: Math.max(costo - deLinea.precioUnitario, 0),
  }
}

/** The till asks nobody for the price of an offer: one below its cost is agreed to before the campaign begins. */
export async function acordarOfertas(titulo: string, reglas: readonly Regla[]): Promise<boolean> {
  const campana = obtenerCampanas().nuevo()
  const bajoCosto = reglas.flatMap(regla => {
    const articulo = buscar('ListaArticulos').porUuid(regla.idProducto)
    const { pagado = 0, pierde = 0 } = articulo ? preciosOferta(articulo, regla, campana) : {}
    return articulo && pierde >= 0.005
      ? `${articulo.nombre} a ${formatearDinero(pagado)}, menos de lo que cuesta`
      : []
  })
  if (!bajoCosto.length) return true
  return Boolean(await pedirPermiso('acc.inventario.cambio_costo', { lineas: [titulo, ...bajoCosto] }))
}
