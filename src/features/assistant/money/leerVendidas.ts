import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { buscar } from '#registry'
import { ultimosDias } from '#ui/ultimosDias'
import { DIAS_VENDIDOS } from './proyectarReorden'

/** How many of each product went in the last days in this branch, by UUID. */
export async function leerVendidas(): Promise<ReadonlyMap<string, number>> {
  const sucursales = buscar('ListaSucursales')
  await Promise.all([buscar('ListaArticulos').carga, sucursales.carga])
  const vendidas = new Map<string, number>()
  for (const { articulo, sucursal, cantidad } of await obtenerLineasVendidas().porSucursal(
    ultimosDias(DIAS_VENDIDOS),
  ))
    if (sucursales.esDeAqui(sucursal)) vendidas.set(articulo, (vendidas.get(articulo) ?? 0) + cantidad)
  return vendidas
}
