import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { abrirEmergente } from '#nav/routes/navegador'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { OpcionesSelector } from './SelectorArticulo'

const SelectorArticulo = vistaPerezosa(async () => (await import('./SelectorArticulo')).SelectorArticulo)

/**
 * The dialog in which the user picks one product; nothing when he leaves it. It begins with what is already known to be searched
 * for.
 */
export const elegirArticulo = (
  titulo: string,
  busqueda = '',
  opciones?: OpcionesSelector,
): Promise<Articulo | undefined> =>
  abrirEmergente<Articulo>(
    cerrar => createElement(SelectorArticulo, { titulo, busqueda, ...opciones, cerrar }),
    { tipo: 'dialogo', nombre: 'elegir-articulo' },
  )
