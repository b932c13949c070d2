/*
 * Waits for the variant list to load, then opens a dialog with the product's variants and the
 * expected number of pieces; the counts it closes with settle the promise.
 */
import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { obtenerListaVariantes } from '../ListaVariantes'
import type { PiezasPorTalla } from './DialogoTallas'

/**
 * The only import of the dialog above is a type, so its module is loaded when it is first needed.
 */
const DialogoTallas = vistaPerezosa(async () => (await import('./DialogoTallas')).DialogoTallas)

/** How many pieces came of each size and colour; nothing where somebody went back. */
export async function contarTallas(
  articulo: Articulo,
  esperadas: number,
): Promise<PiezasPorTalla | undefined> {
  const lista = obtenerListaVariantes()
  await lista.carga
  const variantes = lista.deArticulo(articulo.idUuid)
  return abrirDialogo<PiezasPorTalla>(
    cerrar => createElement(DialogoTallas, { articulo, variantes, esperadas, cerrar }),
    'contar-tallas',
  )
}
