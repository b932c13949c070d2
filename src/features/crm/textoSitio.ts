import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { MI_UBICACION } from '#ui/maps/lugar'

/** A place of a customer (UUID) in one line; an address that names it already isn't told twice, and a point on the map is none. */
export function textoSitio(lugar: string): string {
  const sitio = obtenerListaSucursalesCliente().porUuid(lugar)
  if (!sitio) return ''
  const [nombre, direccion] = [sitio.nombreSucursal.trim(), sitio.direccionTexto.trim()]
  if (direccion.startsWith(MI_UBICACION)) return nombre
  if (direccion.toLowerCase().includes(nombre.toLowerCase())) return direccion
  return [nombre, direccion].filter(Boolean).join(' · ')
}
