/*
 * Boils the products down to short lines for a backup, merging those with the same key in a map
 * and cutting the result at the end.
 */
import { leerRealFlexible, leerTexto, redondear2, textoONulo } from '#data/database/valores'

const UNIDADES = ['pza', 'kg', 'g', 'l', 'm']
const MAYOR = 1_000_000

interface LineaMetricas {
  readonly nombre: string
  readonly unidad: string
  /** How many products share the line's code or name. */
  readonly frecuencia: number
  readonly codigo_barras?: string
  readonly sku?: string
  readonly costo_promedio?: number
}

/** What the light backup tells of the catalogue: one line a code, at most 500. Takes products in any stored form. */
export function lineasMetricasCatalogo(productos: Iterable<Record<string, unknown>>): LineaMetricas[] {
  const lineas = new Map<string, LineaMetricas>()
  for (const producto of productos) {
    const nombre = leerTexto(producto.nombre).trim()
    if (!nombre) continue
    const codigo = textoONulo(producto.codigoBarras ?? producto.codigo_barras)
    const sku = textoONulo(producto.sku)
    const unidad = leerTexto(producto.unidadMedida ?? producto.unidad)
      .trim()
      .toLowerCase()
    // The barcode goes before the sku, and the sku before the name. The prefixes keep a sku "123"
    // apart from a barcode "123".
    const clave = codigo ? `ean:${codigo}` : sku ? `sku:${sku}` : `nom:${nombre.toUpperCase()}`
    const costo = leerRealFlexible(producto.precioCompra ?? producto.costo ?? producto.costo_promedio)
    // Replaces the whole line and carries over only the count. A missing code or sku, or a cost
    // out of range, leaves its key out altogether.
    lineas.set(clave, {
      nombre: nombre.slice(0, 120),
      unidad: UNIDADES.includes(unidad) ? unidad : 'pza',
      frecuencia: Math.min((lineas.get(clave)?.frecuencia ?? 0) + 1, MAYOR),
      ...(codigo && { codigo_barras: codigo }),
      ...(sku && { sku: sku.slice(0, 64) }),
      ...(costo !== undefined && costo >= 0 && costo <= MAYOR && { costo_promedio: redondear2(costo) }),
    })
  }
  // Keeps the first 500 keys met, not the most frequent; later products still count towards them.
  return [...lineas.values()].slice(0, 500)
}
