/** Runs beside the page: two thousand labels take many seconds, and the till goes on meanwhile. */

import { atenderEnHilo } from '#business/paper/enHilo'
import type { ConfigEtiquetas } from './ConfigEtiquetas'
import type { EtiquetaParaImprimir } from './EtiquetaParaImprimir'
import { documentoPdfEtiquetas } from './pdfEtiquetas'

export interface PedidoEtiquetas {
  etiquetas: readonly EtiquetaParaImprimir[]
  config: ConfigEtiquetas
}

atenderEnHilo(({ etiquetas, config }: PedidoEtiquetas) => documentoPdfEtiquetas(etiquetas, config))
