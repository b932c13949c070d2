/*
 * Turns a product's tags, its stock by branch and its supplier codes into one-line texts. The
 * three functions don't call one another, and each gives an empty string when nothing is left to
 * show.
 */
import type { Articulo, EtiquetaArticulo } from '#business/article/Articulo'
import { formatearCantidad } from '#ui/text/formato'

/** "Acabado (mate) · Ferretería (tornillo, clavo)" */
export function resumenGruposEtiquetas(etiquetas: readonly EtiquetaArticulo[]): string {
  const grupos = new Map<string, string[]>()
  for (const { nombreGrupo = '', nombreEtiqueta, oculta } of etiquetas) {
    if (oculta) continue
    const [grupo, nombre] = [nombreGrupo.trim(), nombreEtiqueta.trim()]
    // Labels keep their input order, and a repeated one shows twice.
    if (grupo && nombre) grupos.set(grupo, [...(grupos.get(grupo) ?? []), nombre])
  }
  // The Map keeps groups as first seen, hence the sort. Case is ignored only for the order:
  // "Acabado" and "acabado" stay two groups.
  return [...grupos]
    .sort(([a], [b]) => a.toLowerCase().localeCompare(b.toLowerCase(), 'es'))
    .map(([grupo, nombres]) => `${grupo} (${nombres.join(', ')})`)
    .join(' · ')
}

/** Stock of a product in a branch. */
export interface ExistenciaSucursal {
  readonly nombre: string
  readonly existencia: number
}

/** "Centro 3 · Norte 0" */
export const textoExistencias = (existencias: readonly ExistenciaSucursal[]): string =>
  existencias.map(({ nombre, existencia }) => `${nombre} ${formatearCantidad(existencia)}`).join(' · ')

export const codigosProveedor = ({ skuProveedor, claveProveedor }: Articulo): string =>
  [
    skuProveedor.trim() && `SKU prov.: ${skuProveedor}`,
    claveProveedor.trim() && `Clave prov.: ${claveProveedor}`,
  ]
    .filter(Boolean)
    .join(' · ')
