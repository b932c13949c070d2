/*
 * Hides, restores or deletes one supplier, either at once or after asking. The two functions that
 * ask build a message, wait for `confirmar` and hand the supplier on after a yes. Each notice
 * comes after the awaited write, so a write that fails shows no success and its error reaches the
 * caller.
 */
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogos/avisos'
import { confirmar } from '#ui/dialogos/dialogos'
import { formatearDinero } from '#ui/textos/formato'
import type { Proveedor } from '../Proveedor'

export async function fijarOculto(proveedor: Proveedor, oculto: boolean) {
  // The changed copy goes first, the supplier as he was second; the object passed in stays
  // unaltered.
  await buscar('RepositorioProveedores').guardar({ ...proveedor, oculto }, proveedor)
  mostrarAviso('Proveedor', oculto ? 'Proveedor ocultado' : 'Proveedor restaurado')
}

export async function eliminar(proveedor: Proveedor) {
  await buscar('RepositorioProveedores').borrar([proveedor])
  mostrarAviso('Proveedor', 'Proveedor eliminado')
}

export async function confirmarYOcultar(proveedor: Proveedor) {
  const mensaje = `Se ocultará "${proveedor.nombre}" del listado principal. Podrás volver a mostrarlo activando "Mostrar ocultos".`
  if (await confirmar('Ocultar proveedor', mensaje, { confirmar: 'Ocultar' }))
    await fijarOculto(proveedor, true)
}

export async function confirmarYEliminar(proveedor: Proveedor) {
  const { nombre, deuda } = proveedor
  // Only a balance above zero adds this sentence; 0 or a negative one leaves it empty.
  const saldo = deuda > 0 ? `\n\nEste proveedor tiene un saldo pendiente de ${formatearDinero(deuda)}.` : ''
  const mensaje = `Se eliminará permanentemente "${nombre}". Esta acción no se puede deshacer.${saldo}`
  if (await confirmar('Eliminar proveedor', mensaje, { confirmar: 'Eliminar', destructiva: true }))
    await eliminar(proveedor)
}
