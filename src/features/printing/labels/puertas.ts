/** What other features may ask for on labels. */

import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { avisarSinImprimir } from '../avisarImpresora'
import type { EtiquetaParaImprimir } from './EtiquetaParaImprimir'
import { etiquetaDeArticulo, etiquetasDeArticulo } from './etiquetaDeArticulo'

export type { EtiquetaParaImprimir }
export { etiquetaDeArticulo, etiquetasDeArticulo }

/** Whoever may open the page of labels is offered them wherever goods are. */
export const seOfrecenEtiquetas = (): boolean => seLeOfrece('/etiquetas')

/** To look at them first, and to print more or fewer. */
export const abrirEtiquetas = (etiquetas: readonly EtiquetaParaImprimir[]) =>
  abrirRuta('/etiquetas', { argumentos: { etiquetas } })

/** Prints at once. Never fails: what went wrong is a notice, and whatever they belong to is done already. */
export async function imprimirEtiquetas(
  etiquetas: readonly EtiquetaParaImprimir[],
  titulo: string,
): Promise<void> {
  if (!etiquetas.length) return
  try {
    await (await import('./imprimirEtiquetas')).imprimirEtiquetas(etiquetas, titulo)
  } catch (error) {
    avisarSinImprimir('Etiquetas', error)
  }
}

export const PanelImpresionRapidaEtiquetas = vistaPerezosa(
  async () => (await import('./PanelImpresionRapidaEtiquetas')).PanelImpresionRapidaEtiquetas,
)
