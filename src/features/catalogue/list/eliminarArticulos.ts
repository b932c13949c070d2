import type { Articulo } from '#business/article/Articulo'
import { tienePermiso } from '#nav/access/permisos'
import { avisoAdvertencia, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { obtenerServicioArticulos } from '../ServicioArticulos'

/** Takes products out of the catalogue, once the user has said yes and may do so; true when they are gone. */
export async function eliminarArticulos(articulos: readonly Articulo[]): Promise<boolean> {
  if (articulos.length === 0) return false
  if (!tienePermiso('acc.articulos.eliminar')) {
    await avisoAdvertencia('No tienes permiso para eliminar artículos.', { titulo: 'Sin permiso' })
    return false
  }
  const s = articulos.length === 1 ? '' : 's'
  const acepta = await confirmar(
    'Eliminar artículos',
    `¿Eliminar ${articulos.length} artículo${s}?\n\nYa no aparecerán en el catálogo ni se podrán vender, pero las ` +
      'ventas, ingresos y reportes anteriores los siguen mostrando. Sus SKU y códigos de barras quedan libres.',
    { confirmar: 'Eliminar', destructiva: true },
  )
  if (!acepta) return false
  try {
    await obtenerServicioArticulos().ocultarArticulos(articulos)
    mostrarAviso('Artículos', s ? `${articulos.length} artículos eliminados` : 'Artículo eliminado')
    return true
  } catch (error) {
    await avisoError('No se pudieron eliminar los artículos', { error })
    return false
  }
}
