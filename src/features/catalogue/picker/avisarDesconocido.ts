import type { Articulo } from '#business/article/Articulo'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { type Banner, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import { precargaDeTexto } from '../editor/precargaDeTexto'

/**
 * Names a code that no product has. It stays in view while the next ones are scanned, and offers to add the product;
 * `sinPermiso` is the way on for those who may not. Answers what it offers.
 */
export function avisarDesconocido(
  codigo: string,
  alCrear: (articulo: Articulo) => unknown,
  sinPermiso = '',
): Banner['accion'] {
  const crear = async () => {
    const articulo = await abrirFormularioArticulo({ precarga: precargaDeTexto(codigo) })
    if (articulo) await alCrear(articulo)
  }
  const edita = puedeEditarArticulos()
  const accion = edita ? { etiqueta: 'Dar de alta', alPresionar: crear } : undefined
  mostrarBannerAviso({
    titulo: 'Artículo no encontrado',
    mensaje: `No existe ningún artículo con el código: ${codigo}${edita ? '' : sinPermiso}`,
    tono: 'aviso',
    segundos: 60,
    insiste: true,
    accion,
  })
  return accion
}
