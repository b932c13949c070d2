/*
 * Opens the cart sheet and the quick quantity picker as dialogs, with the code of both sheets
 * behind dynamic imports. Each sheet gets its dialog's closing function, and the number the picker
 * closes with is awaited here and goes into the local cart.
 */
import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { navegador } from '#nav/routes/navegador'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { obtenerCarritoLocal } from '../CarritoLocal'

const HojaCarrito = vistaPerezosa(async () => (await import('./HojaCarrito')).HojaCarrito)
const HojaCantidadRapida = vistaPerezosa(
  async () => (await import('./HojaCantidadRapida')).HojaCantidadRapida,
)

/**
 * Given to the dialog and looked for on the navigator's stack; if the two differed, a second tap
 * would open a second cart.
 */
const NOMBRE = 'carrito'

/** Two quick taps, or one on a notice behind it, open it once. */
export async function abrirCarrito(): Promise<void> {
  if (navegador.pila.some(({ nombre }) => nombre === NOMBRE)) return
  await abrirDialogo<void>(cerrar => createElement(HojaCarrito, { cerrar }), NOMBRE)
}

/** "+1" to "+10" of a product into the cart. */
export async function elegirCantidadRapida(articulo: Articulo): Promise<void> {
  const unidades = await abrirDialogo<number>(cerrar =>
    createElement(HojaCantidadRapida, { articulo, cerrar }),
  )
  // Closing without a number, or with 0, adds nothing.
  if (unidades) obtenerCarritoLocal().agregar(articulo, unidades)
}
