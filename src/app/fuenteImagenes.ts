/*
 * Tells the user interface where a product's picture can be fetched, which copy lies on this
 * machine, and whether there is a connection.
 */
import { llevaAdentro } from '#data/cloud/llevaAdentro'
import { urlImagenArticulo } from '#data/cloud/urls'
import { rutaMedia } from '#data/media/MediaLocalStore'
import { hayConexion } from '#data/sync/MonitorConexion'
import { buscarOpcional } from '#registry'
import type { FuenteImagenes } from '#ui/images/FuenteImagenes'

/** Pictures of the cloud; those that came from here need no line. */
export const fuenteImagenes: FuenteImagenes = {
  direccion(referencia) {
    const url = urlImagenArticulo(referencia)
    return llevaAdentro(url) ? '' : url
  },
  copiaLocal(referencia) {
    const url = urlImagenArticulo(referencia)
    const copia = buscarOpcional('MediaLocalStore')?.copiaDe(url)
    // The store of local media is asked before the picture copies; where neither is registered,
    // the answer is undefined.
    return copia ? rutaMedia(copia) : buscarOpcional('CopiasImagenes')?.copiaDe(url)
  },
  get enLinea() {
    return hayConexion()
  },
}
