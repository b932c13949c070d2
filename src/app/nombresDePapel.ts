import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { buscar } from '#registry'

/** All lists that pages and papers name somebody or something from. Campaigns come first: whoever tells a price must know them. */
const listas = () => [
  obtenerCampanas(),
  buscar('ListaArticulos'),
  buscar('ListaClientes'),
  obtenerListaVariantes(),
  buscar('ListaProveedores'),
  obtenerListaUsuarios(),
  obtenerListaSucursalesCliente(),
]

/** Once they have been read, asking costs nothing. */
export const leerNombresDePapel = (): Promise<unknown> =>
  Promise.allSettled(listas().map(({ carga }) => carga))

/** Before anybody asks, one after the other: what the next page would wait for. */
export async function precargarNombres(): Promise<void> {
  for (const lista of listas()) await lista.precargar()
}

/** Whether a page that opens now finds them all. Asking begins to read them; one that can't be read is no reason to keep a page shut. */
export const nombresLeidos = (): boolean =>
  !baseLocalAbierta() ||
  listas()
    .map(lista => lista.cargada || lista.falla !== undefined)
    .every(Boolean)
