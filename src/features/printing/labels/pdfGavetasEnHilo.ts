/** Runs beside the page: a shop has thousands of drawers. */

import { atenderEnHilo } from '#business/paper/enHilo'
import type { AjustesEtiquetaGaveta } from './AjustesEtiquetaGaveta'
import type { EtiquetaGaveta } from './EtiquetaGaveta'
import { generarPdfEtiquetasGaveta } from './pdfGavetas'

export interface PedidoGavetas {
  etiquetas: readonly EtiquetaGaveta[]
  ajustes: AjustesEtiquetaGaveta
}

atenderEnHilo(({ etiquetas, ajustes }: PedidoGavetas) => generarPdfEtiquetasGaveta(etiquetas, ajustes))
