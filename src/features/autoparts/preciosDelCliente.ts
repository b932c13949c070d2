import { cargarPerfilTaller } from '#business/customer/ListaPerfilesTaller'
import { precioPagado } from '#business/document/totales'
import { promocionesEnUso } from '#business/price/ListaCampanas'
import { precioDeVenta } from '#business/price/precioDeVenta'
import { precioHoy } from '#business/price/precioHoy'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { obtenerRefacciones } from './IndiceRefacciones'
import { tarifasGremio } from './tarifasGremio'

export type PrecioDe = (...de: Parameters<typeof precioHoy>) => number

/** What this customer (UUID) pays today, as the till would have it: a workshop has its own prices. */
export async function preciosDelCliente(uuid: string): Promise<PrecioDe> {
  const cliente = buscar('ListaClientes').porUuid(uuid)
  const perfil =
    cliente && moduloEnUso('niveles_precio_cliente') ? await cargarPerfilTaller(cliente.idCliente) : undefined
  if (!perfil || (perfil.nivelPrecio === 'publico' && perfil.descuentoFijoPct <= 0))
    return (...de) => precioHoy(...de).pagado
  await obtenerRefacciones().fichas.carga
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
