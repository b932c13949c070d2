import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import { precioConIva } from '#business/price/precioConIva'
import { preciosDesfasados } from '#business/price/preciosDesfasados'
import type { TarifasGremio } from '#business/price/reglasPrecio'
import { preciosGremio } from '#features/autoparts/tarifasGremio'
import { ceder } from '#platform/ceder'
import { contar } from '#ui/lists/NombreRegistros'
import { obtenerListaVariantes, textoPrecioPropio } from '../ListaVariantes'
import type { CambiosArticulo } from '../partesArticulo'
import type { FilaProducto } from './leerProductos'

interface ConPrecioNuevo {
  readonly visto?: Articulo
  readonly datos: CambiosArticulo
  /** Trade prices that the list brings itself. */
  readonly gremio?: TarifasGremio['precios']
  /** It may name each size, with its price. */
  readonly fila?: Pick<FilaProducto, 'tallas'>
}

/** A new price for all of it doesn't reach the sizes that have their own. */
function faltaEnTallas({ visto, datos: { precioVenta }, fila }: ConPrecioNuevo): string[] {
  if (!visto || precioVenta == null || fila?.tallas) return []
  if (precioConIva(precioVenta) === precioConIva(visto.precioVenta)) return []
  const texto = textoPrecioPropio(obtenerListaVariantes().deArticulo(visto.idUuid), visto)
  return texto ? [texto.toLowerCase()] : []
}

/** A list mostly has one price: those for many, for a whole package or for workshops stay as they were. */
export async function avisoDePrecios(filas: Iterable<ConPrecioNuevo>): Promise<string> {
  const conCosto = seVeCosto()
  const desfasados: string[] = []
  for (const conPrecio of filas) {
    const { visto, datos, gremio } = conPrecio
    await ceder()
    if (!visto || (datos.precioVenta === undefined && datos.precioCompra === undefined)) continue
    const suyos = { ...preciosGremio(visto), ...gremio }
    const [falta] = [
      ...preciosDesfasados({ ...visto, ...datos } as Articulo, { conCosto, gremio: suyos }),
      ...faltaEnTallas(conPrecio),
    ]
    if (falta) desfasados.push(`${visto.nombre}: ${falta}`)
  }
  const [primero] = desfasados
  return primero
    ? `${contar(desfasados.length, ['artículo tiene', 'artículos tienen'])} otro precio que ya no cuadra con el nuevo, como ${primero}. Corrígelo después de importar.`
    : ''
}
