/*
 * Opens the compatible products of an article in a dialog and, if the user picks one, goes on to
 * its detail page. Adding to the cart from the panel does not close the dialog by itself.
 */
import type { Articulo } from '#business/article/Articulo'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { agregarConAviso } from '../cart/agregarConAviso'
import { abrirDetalleArticulo } from '../detail/abrirDetalleArticulo'
import { PanelCompatibles } from './PanelCompatibles'

/** What goes with a product of a list, without leaving the list. */
export async function abrirCompatibles(articulo: Articulo): Promise<void> {
  // The panel closes the dialog with the product it opens, while the frame closes it with nothing,
  // so elegido is set only after a pick.
  const elegido = await abrirDialogo<Articulo>(
    cerrar => (
      <MarcoDialogo
        titulo="Compatibles"
        subtitulo={articulo.nombre}
        icono="hub_outlined"
        ancho={520}
        cerrar={() => cerrar()}
      >
        <PanelCompatibles articulo={articulo} alAgregar={agregarConAviso} alAbrir={cerrar} />
      </MarcoDialogo>
    ),
    'compatibles',
  )
  if (elegido) await abrirDetalleArticulo(elegido)
}
