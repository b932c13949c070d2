/** What other features may ask for on labels. */

import { mensajeDeError } from '#data/cloud/errores'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { EtiquetaParaImprimir } from './EtiquetaParaImprimir'
import { etiquetaDeArticulo } from './etiquetaDeArticulo'

export type { EtiquetaParaImprimir }
export { etiquetaDeArticulo }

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
    const motivo = mensajeDeError(error, 'la impresora no respondió')
    mostrarAviso('Etiquetas', `No se pudieron imprimir: ${motivo}`, { error, segundos: 8 })
  }
}

export const PanelImpresionRapidaEtiquetas = vistaPerezosa(
  async () => (await import('./PanelImpresionRapidaEtiquetas')).PanelImpresionRapidaEtiquetas,
)
