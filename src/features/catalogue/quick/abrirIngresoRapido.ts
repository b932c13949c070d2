/*
 * Opens quick receiving as a dialog for one product, once what its form reads is loaded; services
 * are turned away with a notice.
 */
import { createElement } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { abrirEmergente } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { prepararEditor } from '../editor/abrirFormularioArticulo'

const DialogoIngresoRapido = vistaPerezosa(
  async () => (await import('./DialogoIngresoRapido')).DialogoIngresoRapido,
)

/** More of one product, or another count of it. */
export async function abrirIngresoRapido(articulo: Articulo): Promise<void> {
  if (articulo.esServicio) return mostrarAviso('Ingreso rápido', 'Un servicio no lleva inventario.')
  // The form picks its mode from the active suppliers when it is built; with the list not loaded
  // yet it could begin with a count.
  await Promise.all([buscar('ListaProveedores').carga, prepararEditor()])
  await abrirEmergente<Articulo>(cerrar => createElement(DialogoIngresoRapido, { articulo, cerrar }), {
    tipo: 'dialogo',
    nombre: 'ingreso-rapido',
  })
}
