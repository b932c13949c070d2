import { claveProveedor } from '#business/supplier/claveProveedor'
import { proveedoresDisponibles } from '#business/supplier/proveedoresDisponibles'
import { exigirBase } from '#data/database/BaseLocal'
import type { AnotarImportado } from '#data/records/DiarioImportacion'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { buscar } from '#registry'
import type { CambiosArticulo } from '../partesArticulo'
import { normalizar } from '../taxonomy/ArbolTaxonomia'
import { numeroDeNodo, obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { articulosEn, obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'
import type { FilaProducto } from './leerProductos'

export type LugarEnCatalogo = Pick<CambiosArticulo, 'idDepartamento' | 'nombreDepartamento'>

type Anotar = AnotarImportado<never>

/** Made for the file: an import that is taken back takes them along. */
const anotarNuevos = (anotar: Anotar, uuids: readonly string[]) =>
  uuids.length ? guardarEnEquipo(tx => anotar(tx, { creados: uuids, cambiados: [] })) : undefined

/** The names in a column, each once, as it was first written; `clave` tells which of them are one. */
function nombresEn(
  filas: readonly FilaProducto[],
  columna: 'departamento' | 'proveedor',
  clave: (nombre: string) => string,
) {
  const nombres = new Map<string, string>()
  for (const { [columna]: nombre = '' } of filas)
    if (clave(nombre) && !nombres.has(clave(nombre))) nombres.set(clave(nombre), nombre)
  return nombres
}

/** The departments that the rows name, those made that weren't there. */
export async function departamentosDe(filas: readonly FilaProducto[], anotar: Anotar) {
  const departamentos = new Map<string, LugarEnCatalogo>()
  const nuevos: string[] = []
  for (const [clave, nombre] of nombresEn(filas, 'departamento', normalizar)) {
    let nodo = obtenerListaTaxonomia().departamentoLlamado(nombre)
    if (!nodo) {
      nodo = await obtenerServicioTaxonomia().crear('departamento', { nombre })
      nuevos.push(nodo.idUuid)
    }
    departamentos.set(clave, { idDepartamento: numeroDeNodo(nodo), nombreDepartamento: nodo.nombre })
  }
  await anotarNuevos(anotar, nuevos)
  return departamentos
}

/** The same for suppliers, where the user may have to do with them. */
export async function proveedoresDe(filas: readonly FilaProducto[], anotar: Anotar) {
  const lista = buscar('ListaProveedores')
  const nombres = nombresEn(filas, 'proveedor', claveProveedor)
  const hay = new Set(lista.todos.map(({ nombre }) => claveProveedor(nombre)))
  const nuevos = proveedoresDisponibles()
    ? [...nombres]
        .filter(([clave]) => !hay.has(clave))
        .map(([, nombre]) => lista.nuevo({ nombre: nombre.toLocaleUpperCase('es-MX') }))
    : []
  await lista.guardarVarios(nuevos)
  await anotarNuevos(
    anotar,
    nuevos.map(({ idUuid }) => idUuid),
  )
  // Of two with one name it is the one that isn't hidden.
  return new Map(
    [...lista.todos.filter(({ oculto }) => oculto), ...lista.activos].map(proveedor => [
      claveProveedor(proveedor.nombre),
      { idProveedorPreferido: proveedor.idProveedor },
    ]),
  )
}

/** Departments and suppliers that came with the file go with it, unless they are in use by now. */
export async function quitarSinUso(creados: readonly string[]) {
  const { arbol } = obtenerListaTaxonomia()
  for (const nodo of creados.flatMap(uuid => arbol.nodo(uuid) ?? []))
    if (!articulosEn(nodo).length && !arbol.bajo(nodo).length) await obtenerServicioTaxonomia().eliminar(nodo)
  const lista = buscar('ListaProveedores')
  const proveedores = creados.flatMap(uuid => lista.porUuid(uuid) ?? [])
  if (!proveedores.length) return
  const deArticulos = new Set(buscar('ListaArticulos').todos.map(a => a.idProveedorPreferido))
  const compras = await exigirBase().consultar<{ id: string }>(
    `SELECT DISTINCT json ->> '$.id_proveedor' id FROM sync_hecho
     WHERE tabla IN ('compras', 'movimientos_deuda') AND json_valid(json)`,
  )
  const conCompras = new Set(compras.map(({ id }) => id))
  await lista.borrar(
    proveedores.filter(
      ({ idProveedor, idUuid, deuda }) => !deuda && !deArticulos.has(idProveedor) && !conCompras.has(idUuid),
    ),
  )
}
