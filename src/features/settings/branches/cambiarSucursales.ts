import { exigirBase } from '#data/database/BaseLocal'
import { MATRIZ } from '#data/database/matriz'
import { soloDeSucursal } from '#data/ledger/existencias'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import type { Sucursal } from '#data/settings/ListaSucursales'
import { esAdministrador } from '#nav/access/permisos'
import { buscar } from '#registry'

/** Why a branch stays as it is, in words for the user. */
export class ErrorSucursal extends ErrorExplicado {
  override name = 'ErrorSucursal'
}

/** What the cloud calls its refusals, and what they mean. This device gives them, too, before anything is sent. */
export const MOTIVOS = {
  sin_permiso: 'Solo el dueño puede cambiar sucursales',
  ultima_sucursal: 'No puedes eliminar la única sucursal del negocio',
  con_existencia: 'Hay mercancía en esa sucursal; traspásala antes de eliminar',
} as const

export function exigirDueno() {
  if (!esAdministrador()) throw new ErrorSucursal(MOTIVOS.sin_permiso)
}

/** Somewhere the tills have to stand. */
export async function exigirOtraActiva({ idUuid }: Sucursal): Promise<void> {
  exigirDueno()
  const lista = buscar('ListaSucursales')
  await lista.carga
  if (!lista.activas.some(otra => otra.idUuid !== idUuid))
    throw new ErrorSucursal('Es la única sucursal activa')
}

const limpio = (nombre: string) => nombre.trim().replace(/\s+/g, ' ')

/** Why a branch can't be called that; nothing where it can. */
export const fallaNombre = (nombre: string, de?: Sucursal): string | undefined => {
  const igual = (otra: Sucursal) =>
    otra.idUuid !== de?.idUuid &&
    otra.nombre.localeCompare(limpio(nombre), 'es', { sensitivity: 'base' }) === 0
  if (!limpio(nombre)) return 'Escribe el nombre'
  return buscar('ListaSucursales').sucursales.some(igual) ? 'Ya hay una sucursal con ese nombre' : undefined
}

export async function crearSucursal(nombre: string): Promise<Sucursal> {
  exigirDueno()
  const lista = buscar('ListaSucursales')
  await lista.carga
  // Whoever opens another branch stands in the one that there was.
  const sucursalOperativa = lista.todos.length ? lista.aqui.idUuid : MATRIZ
  await buscar('PreferenciasApp').cambiar({ sucursalOperativa })
  return lista.guardar({ ...lista.nuevo({ nombre: limpio(nombre) }), activa: true })
}

export async function renombrarSucursal(sucursal: Sucursal, nombre: string): Promise<void> {
  exigirDueno()
  await buscar('ListaSucursales').guardar({ ...sucursal, nombre: limpio(nombre) }, sucursal)
}

export async function activarSucursal(sucursal: Sucursal, activa: boolean): Promise<void> {
  exigirDueno()
  const lista = buscar('ListaSucursales')
  await lista.carga
  if (!activa) await exigirOtraActiva(sucursal)
  await lista.guardar({ ...sucursal, activa }, sucursal)
}

/** Fails with the reason where a branch has to stay. */
export async function exigirQuePuedeIrse(sucursal: Sucursal): Promise<void> {
  exigirDueno()
  const lista = buscar('ListaSucursales')
  await lista.carga
  if (lista.todos.length < 2) throw new ErrorSucursal(MOTIVOS.ultima_sucursal)
  await exigirOtraActiva(sucursal)
  if (await tieneMercancia(sucursal)) throw new ErrorSucursal(MOTIVOS.con_existencia)
  // What was sold there without being there would be missing in another branch.
  if (await tieneMercancia(sucursal, '<'))
    throw new ErrorSucursal('Hay existencias bajo cero en esa sucursal; ajústalas antes de eliminar')
}

/** Its sales and papers stay. */
export async function eliminarSucursal(sucursal: Sucursal): Promise<void> {
  await exigirQuePuedeIrse(sucursal)
  await buscar('ListaSucursales').borrar([sucursal])
}

export async function tieneMercancia({ idUuid }: Sucursal, signo: '>' | '<' = '>'): Promise<boolean> {
  const hay = soloDeSucursal('articulo', 's.suma', 's.de', buscar('ListaSucursales').repartoDe(idUuid))
  const filas = await exigirBase().consultar(
    `SELECT 1 FROM libro_sumas s JOIN articulo_cache a ON a.localId = s.de AND a.pendingDelete = 0
     WHERE s.cuenta = 'articulo' AND ${hay.sql} ${signo} 0 LIMIT 1`,
    hay.args,
  )
  return filas.length > 0
}
