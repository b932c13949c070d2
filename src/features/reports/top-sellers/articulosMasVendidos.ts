import type { Articulo } from '#business/article/Articulo'
import { esDeposito } from '#business/document/depositoCasco'
import { codigoDeLinea } from '#business/document/LineaDocumento'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { type DiasVendidos, obtenerLineasVendidas, type SumaVendida } from '#features/sales/LineasVendidas'
import { veTotalesDeTodos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { compararNombres } from '#ui/text/compararNombres'

/** What was sold of one product. */
export interface ProductoMasVendido extends SumaVendida {
  /** Nothing for what the catalogue doesn't know. */
  readonly articulo?: Articulo
}

/** Whose sales whoever works here may see: nobody's in particular, or only his own. */
export const deQuien = (): string | undefined => (veTotalesDeTodos() ? undefined : nombreUsuario())

/** Those of which most pieces went, without what the owner keeps out of the ranking. */
export function losMasVendidos(sumas: readonly SumaVendida[], tope: number): ProductoMasVendido[] {
  const catalogo = buscar('ListaArticulos')
  return sumas
    .filter(({ clave, nombre, cantidad }) => {
      const articulo = catalogo.porUuid(clave)
      return cantidad > 0 && (articulo ? !articulo.excluirMasVendidos : !esDeposito(nombre))
    })
    .sort((una, otra) => otra.cantidad - una.cantidad || compararNombres(una.nombre, otra.nombre))
    .slice(0, tope)
    .map(suma => {
      const articulo = catalogo.porUuid(suma.clave)
      // As it is called now.
      return {
        ...suma,
        articulo,
        nombre: articulo?.nombre ?? suma.nombre,
        sku: codigoDeLinea(articulo ?? suma),
      }
    })
}

/** What sold best in these days, of the sales that whoever works here may see. */
export async function articulosMasVendidos(dias: DiasVendidos, tope: number): Promise<ProductoMasVendido[]> {
  const catalogo = buscar('ListaArticulos')
  await catalogo.carga
  const excluidos = catalogo.todos.filter(uno => uno.excluirMasVendidos).length
  // Beside each part there may be the deposit for an old one.
  const primeros = { cuantos: 2 * tope + excluidos, de: 'cantidad' } as const
  const sumas = await obtenerLineasVendidas().sumarNeto(dias, 'articulo', { vendedor: deQuien(), primeros })
  return losMasVendidos(sumas, tope)
}
