import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { textoSucursal } from '#features/customers/textoSucursal'

/** A place of a customer (UUID) in one line; empty where there is none. */
export function textoSitio(lugar: string): string {
  const sitio = obtenerListaSucursalesCliente().porUuid(lugar)
  return sitio ? textoSucursal(sitio) : ''
}
