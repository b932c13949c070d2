import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import { preciosDesfasados } from '#business/price/preciosDesfasados'
import type { TarifasGremio } from '#business/price/reglasPrecio'
import { preciosGremio } from '#features/autoparts/tarifasGremio'
import { ceder } from '#platform/ceder'
import { contar } from '#ui/lists/NombreRegistros'
import type { CambiosArticulo } from '../partesArticulo'

interface ConPrecioNuevo {
  readonly visto?: Articulo
  readonly datos: CambiosArticulo
  /** Trade prices that the list brings itself. */
  readonly gremio?: TarifasGremio['precios']
}

/** A list mostly has one price: those for many, for a whole package or for workshops stay as they were. */
export async function avisoDePrecios(filas: Iterable<ConPrecioNuevo>): Promise<string> {
  const conCosto = seVeCosto()
  const desfasados: string[] = []
  for (const { visto, datos, gremio } of filas) {
    await ceder()
    if (!visto || (datos.precioVenta === undefined && datos.precioCompra === undefined)) continue
    const suyos = { ...preciosGremio(visto), ...gremio }
    const [falta] = preciosDesfasados({ ...visto, ...datos } as Articulo, { conCosto, gremio: suyos })
    if (falta) desfasados.push(`${visto.nombre}: ${falta}`)
  }
  const [primero] = desfasados
  return primero
    ? `${contar(desfasados.length, ['artículo tiene', 'artículos tienen'])} otro precio que ya no cuadra con el nuevo, como ${primero}. Corrígelo después de importar.`
    : ''
}
