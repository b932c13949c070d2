import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { precioPagado } from '#business/document/totales'
import { cargarCampanas, promocionesEnUso } from '#business/price/ListaCampanas'
import { precioDeVenta } from '#business/price/precioDeVenta'
import { precioHoy } from '#business/price/precioHoy'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { obtenerRefacciones } from './IndiceRefacciones'
import { tarifasGremio } from './tarifasGremio'

export type PrecioDe = (...de: Parameters<typeof precioHoy>) => number

/** What this customer (UUID) pays, by what has been read so far; where it is shown, it follows as soon as more is. */
export function preciosSabidos(uuid: string): PrecioDe {
  const perfil =
    uuid && moduloEnUso('niveles_precio_cliente')
      ? obtenerPerfilesTaller().deCliente({ idUuid: uuid })
      : undefined
  if (!perfil || (perfil.nivelPrecio === 'publico' && perfil.descuentoFijoPct <= 0))
    return (...de) => precioHoy(...de).pagado
  return (articulo, cantidad = 1, variante) => {
    const conocido = buscar('ListaArticulos').porUuid(articulo.idUuid)
    const { deLinea } = precioDeVenta(articulo, {
      cantidad,
      variante,
      cliente: perfil,
      promociones: promocionesEnUso(),
      tarifas: conocido && tarifasGremio(conocido),
    })
    return precioPagado(deLinea)
  }
}

/** What this customer (UUID) pays today, as the till would have it: a workshop has its own prices. */
export async function preciosDelCliente(uuid: string): Promise<PrecioDe> {
  // As at the till: what can't be read keeps nobody from selling.
  await cargarCampanas().catch(() => {})
  if (uuid && moduloEnUso('niveles_precio_cliente')) {
    const perfiles = obtenerPerfilesTaller()
    await perfiles.carga
    if (perfiles.deCliente({ idUuid: uuid }).nivelPrecio !== 'publico')
      await obtenerRefacciones().fichas.carga
  }
  return preciosSabidos(uuid)
}
