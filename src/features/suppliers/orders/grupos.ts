/*
 * Splits an order's lines by supplier, counts and prices them, and names the text file made from
 * them. All of it is computed from the arguments without changing the lines given.
 */
import type { Proveedor } from '#business/supplier/Proveedor'
import type { LineaPedido } from './PedidoProveedor'

/** The lines of one supplier. */
export interface GrupoProveedorPedido {
  /** Empty for lines without a supplier. */
  readonly idProveedor: string
  readonly nombre: string
  /**
   * Empty when the supplier is unknown or has no number.
   */
  readonly telefono: string
  readonly lineas: readonly LineaPedido[]
}

/** By the suppliers' names; what has none comes last. */
export function agruparPorProveedor(
  lineas: readonly LineaPedido[],
  proveedor: (uuid: string) => Proveedor | undefined,
): GrupoProveedorPedido[] {
  const grupos = new Map<string, LineaPedido[]>()
  for (const linea of lineas) {
    const suyas = grupos.get(linea.idProveedor)
    if (suyas) suyas.push(linea)
    else grupos.set(linea.idProveedor, [linea])
  }
  return [...grupos]
    .map(([idProveedor, suyas]) => {
      // The supplier's present name wins over the one kept on the line, which serves when the
      // supplier can't be found. A group starts with a line, so the first always exists.
      const { nombre = suyas[0]!.nombreProveedor, telefono = '' } = proveedor(idProveedor) ?? {}
      return {
        idProveedor,
        nombre: idProveedor ? nombre || 'Proveedor eliminado' : 'Sin proveedor',
        telefono,
        lineas: suyas,
      }
    })
    .sort((a, b) => Number(!a.idProveedor) - Number(!b.idProveedor) || a.nombre.localeCompare(b.nombre, 'es'))
}

export const contarProveedores = (lineas: readonly LineaPedido[]) =>
  new Set(lineas.map(({ idProveedor }) => idProveedor).filter(Boolean)).size

export const contarMarcadas = (lineas: readonly LineaPedido[]) => lineas.filter(l => l.marcado).length

/**
 * A line without a known cost counts as zero: 2 pieces at 10 and 3 without a cost give 20.
 */
export const costoEstimado = (lineas: readonly LineaPedido[]) =>
  lineas.reduce((suma, { cantidad, costoUnitario = 0 }) => suma + cantidad * costoUnitario, 0)

/** "pedido_ferreteria_lopez.txt" */
export function nombreArchivoTxt(titulo: string, grupo?: GrupoProveedorPedido): string {
  // NFD parts a letter from its accent, so "López" becomes "lopez"; otherwise the accented letter
  // would turn into an underscore.
  const limpio = `${titulo} ${grupo?.nombre ?? 'completo'}`
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
  // A title and group name without any Latin letter or digit leave nothing, hence the fallback.
  return `pedido_${limpio.slice(0, 60) || 'grupo'}.txt`
}
