import type { Articulo } from '#business/article/Articulo'
import { exigirBase } from '#data/database/BaseLocal'
import { isoUtc } from '#data/database/tiempo'
import { type DiarioImportacion, huellaDeDatos } from '#data/records/DiarioImportacion'
import { buscar } from '#registry'
import { obtenerListaKits } from '../ListaKits'

type ParteImportada = Awaited<ReturnType<DiarioImportacion<unknown>['leerUltima']>>[number]

const CORREGIBLES = [
  ...(['nombre', 'descripcion', 'notasInternas', 'urlWeb', 'sku', 'skuProveedor', 'claveProveedor'] as const),
  ...(['codigoBarras', 'precioVenta', 'precioCompra', 'precioMayoreo', 'cantidadMinMayoreo'] as const),
  ...(['margenObjetivo', 'precioEmpaque', 'stockMinimo', 'unidadMedida', 'ubicacion', 'tasaIva'] as const),
  ...(['claveProdServ', 'calidad', 'vidaUtilDias', 'plu', 'esServicio', 'perecedero'] as const),
  ...(['controlaSerie', 'usaBascula', 'idProveedorPreferido', 'idDepartamento'] as const),
]

/** What people put right of a product once it is there, as a figure. Its photo comes later than the rest of a list. */
export const huellaDe = (articulo: Articulo): number =>
  huellaDeDatos([
    ...CORREGIBLES.map(campo => articulo[campo]),
    ...[articulo.etiquetas.length, Boolean(articulo.imagenUrl), Boolean(articulo.imagenUrl2)],
  ])

/**
 * With which of these new products the shop has worked: more than their first stock has moved, somebody has changed them, or a kit
 * holds them.
 */
export async function usados({
  creados,
  huellas = {},
  cuando,
}: Pick<ParteImportada, 'creados' | 'huellas' | 'cuando'>): Promise<ReadonlySet<string>> {
  const kits = obtenerListaKits()
  const [movidos] = await Promise.all([
    exigirBase().consultar<{ de: string }>(
      `SELECT DISTINCT de FROM libro WHERE cuenta = 'articulo'
       AND (documento IS NOT NULL OR motivo IN ('CONTEO', 'MERMA') OR fecha > ?)
       AND de IN (SELECT value FROM json_each(?))`,
      [isoUtc(cuando), JSON.stringify(creados)],
    ),
    kits.carga,
  ])
  const enKits = new Set(kits.todos.flatMap(({ items }) => items.map(({ idArticulo }) => idArticulo)))
  const lista = buscar('ListaArticulos')
  const tocados = creados.filter(uuid => {
    const articulo = lista.porUuid(uuid)
    if (!articulo) return false
    return enKits.has(articulo.idArticulo) || (uuid in huellas && huellas[uuid] !== huellaDe(articulo))
  })
  return new Set([...movidos.map(({ de }) => de), ...tocados])
}

/** Of these products, those whose stock somebody has counted or typed since: he knew better than the file. */
export async function contadosDesde(cuando: Date, uuids: readonly string[]): Promise<ReadonlySet<string>> {
  const filas = await exigirBase().consultar<{ de: string }>(
    `SELECT DISTINCT de FROM libro WHERE cuenta = 'articulo' AND motivo IN ('CONTEO', 'CORRECCION') AND fecha > ?
     AND de IN (SELECT value FROM json_each(?))`,
    [isoUtc(cuando), JSON.stringify(uuids)],
  )
  return new Set(filas.map(({ de }) => de))
}
