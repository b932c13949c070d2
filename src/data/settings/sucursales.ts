/*
 * Lists the branches from the rows of the cloud that this device keeps in `sync_hecho`, so no
 * network is needed. `leerSucursal` turns each row into a branch or an empty array, which
 * `flatMap` drops. With no database open the list is empty.
 */
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { uuidONulo } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { leerTexto } from '#data/database/valores'

/** A branch of the business. */
export interface Sucursal {
  readonly id: string
  readonly nombre: string
  readonly activa: boolean
}

/** Those that this device knows, by name. Rows that can't be read are left out. */
export async function listarSucursales(): Promise<Sucursal[]> {
  const filas = await baseLocalAbierta()?.consultar<{ id: string; json: string }>(
    "SELECT id, json FROM sync_hecho WHERE tabla = 'sucursales' AND borradoEn IS NULL",
  )
  return (filas ?? []).flatMap(leerSucursal).sort((a, b) => a.nombre.localeCompare(b.nombre, 'es'))
}

function leerSucursal({ id, json }: { id: string; json: string }): Sucursal | [] {
  const uuid = uuidONulo(id)
  const sucursal = uuid && leerDocumento('sync_hecho', id, json)
  // A deletion can also stand inside the document, where the query doesn't look.
  if (!sucursal || sucursal.borrado_en != null) return []
  // Only an explicit false closes a branch; one without the field counts as open.
  return { id: uuid, nombre: leerTexto(sucursal.nombre).trim(), activa: sucursal.activa !== false }
}
