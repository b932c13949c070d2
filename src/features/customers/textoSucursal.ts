import { MI_UBICACION } from '#ui/maps/lugar'
import type { SucursalCliente } from './ListaSucursalesCliente'

/**
 * A place of a customer in one line. An address that names it already isn't told twice, also where its beginning became the name;
 * and a point on the map is none.
 */
export function textoSucursal({
  nombreSucursal,
  direccionTexto,
}: Pick<SucursalCliente, 'nombreSucursal' | 'direccionTexto'>): string {
  const [nombre, direccion] = [nombreSucursal.trim(), direccionTexto.trim()]
  if (direccion.startsWith(MI_UBICACION)) return nombre
  if (direccion.toLowerCase().includes(nombre.replace(/…$/, '').toLowerCase())) return direccion
  return [nombre, direccion].filter(Boolean).join(' · ')
}
