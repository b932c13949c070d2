import { MI_UBICACION } from '#ui/maps/lugar'
import type { SucursalCliente } from './ListaSucursalesCliente'

type Escrito = Pick<SucursalCliente, 'nombreSucursal' | 'direccionTexto'>

/** Its address, where that is told beside its name; a point on the map is none. */
export const direccionAparte = ({ nombreSucursal, direccionTexto }: Escrito): string =>
  direccionTexto === nombreSucursal || direccionTexto.startsWith(MI_UBICACION) ? '' : direccionTexto

/**
 * A place of a customer in one line. An address that names it already isn't told twice, also where its beginning became the name.
 */
export function textoSucursal(sucursal: Escrito): string {
  const [nombre, direccion] = [sucursal.nombreSucursal.trim(), direccionAparte(sucursal).trim()]
  const laNombra = direccion.toLowerCase().includes(nombre.replace(/…$/, '').toLowerCase())
  return (laNombra ? [direccion] : [nombre, direccion]).filter(Boolean).join(' · ')
}
