import { createElement } from 'react'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'

export interface PreguntaPeso {
  titulo: string
  /** What the main button says. */
  aceptar?: string
  /** What so many kilos cost. */
  importe?: (kilos: number) => number
}

const DialogoPesar = vistaPerezosa(async () => (await import('./DialogoPesar')).DialogoPesar)

/** The kilos that lie on the scale, or that were typed. Nothing when the user went back. */
export const pesarArticulo = (pregunta: PreguntaPeso): Promise<number | undefined> =>
  abrirDialogo<number>(cerrar => createElement(DialogoPesar, { ...pregunta, cerrar }), 'pesar')
