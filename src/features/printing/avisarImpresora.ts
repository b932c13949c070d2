import { mensajeDeError } from '#data/cloud/errores'
import { buscarOpcional } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'

export const motivoImpresora = (error: unknown) => mensajeDeError(error, 'la impresora no respondió')

/** Tells what a printer didn't do. No dialog: the next customer may be waiting. */
export function avisarImpresora(titulo: string, mensaje: string, error: unknown) {
  buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Impresión', mensaje, traza: error })
  mostrarBannerAviso({ titulo, mensaje, tono: 'error', segundos: 8 })
}

export const avisarSinImprimir = (titulo: string, error: unknown) =>
  avisarImpresora(titulo, `No se pudo imprimir: ${motivoImpresora(error)}`, error)
