import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { abrirEmergente } from '#nav/routes/navegador'
import { vistaPerezosa } from '#ui/vistaPerezosa'

const SelectorArticulo = vistaPerezosa(async () => (await import('./SelectorArticulo')).SelectorArticulo)

/**
 * The dialog in which the user picks one product that has stock; nothing when he leaves it. It begins with what is
 * already known to be searched for; `entra` tells which ones can be meant at all.
 */
export const elegirArticulo = (
  titulo: string,
  busqueda = '',
  entra?: (articulo: Articulo) => boolean,
): Promise<Articulo | undefined> =>
  abrirEmergente<Articulo>(cerrar => createElement(SelectorArticulo, { titulo, busqueda, entra, cerrar }), {
    tipo: 'dialogo',
    nombre: 'elegir-articulo',
  })
