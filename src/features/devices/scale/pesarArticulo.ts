import { createElement } from 'react'
import { buscarOpcional } from '#registry'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import type { SiguienteEscaneo } from '#ui/dialogs/entreEscaneos'
import { vistaPerezosa } from '#ui/vistaPerezosa'

export interface PreguntaPeso extends SiguienteEscaneo {
  titulo: string
  /** What the main button says. */
  aceptar?: string
  /** What so many kilos cost. */
  importe?: (kilos: number) => number
  /** There aren't more kilos than these to take. */
  hasta?: number
}

const DialogoPesar = vistaPerezosa(async () => (await import('./DialogoPesar')).DialogoPesar)

export interface Pesado {
  kilos: number
  /** Typed, whatever lies on the scale. */
  escrito: boolean
}

/**
 * Asks for the kilos, which lie on the scale or are typed, and does with them what they are for. Answers them; nothing when
 * the user went back, or when they couldn't be used: then the same load can be weighed again.
 */
export async function pesarArticulo(
  pregunta: PreguntaPeso,
  usar: (kilos: number) => Promise<boolean>,
): Promise<number | undefined> {
  const pesado = await abrirDialogo<Pesado>(
    cerrar => createElement(DialogoPesar, { ...pregunta, cerrar }),
    'pesar',
  )
  if (!pesado) return undefined
  if (await usar(pesado.kilos)) return pesado.kilos
  if (!pesado.escrito) buscarOpcional('ServicioBascula')?.devolverCarga()
  return undefined
}
