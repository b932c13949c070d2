import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { cargarProveedoresUsuales } from '../proveedorUsual'
import type { ControladorPedidoProveedor } from './ControladorPedidoProveedor'
import { elegirFaltantes } from './elegirFaltantes'

/** Puts on the order what runs short, as far as the user wants it. */
export async function agregarFaltantes(pedido: ControladorPedidoProveedor): Promise<void> {
  const articulos = buscar('ListaArticulos')
  if (!articulos.cargada) await ejecutarConProgreso('Leyendo el catálogo…', () => articulos.carga)
  await cargarProveedoresUsuales()
  const lista = pedido.faltantes
  if (!lista.length) {
    const conMinimo = articulos.todos.some(({ stockMinimo }) => stockMinimo > 0)
    const comoSeguir = conMinimo ? '' : '. Todavía ninguno tiene mínimo: se pone al editarlo, en «Más datos».'
    return mostrarAviso('Faltantes', `No hay artículos por debajo de su stock mínimo${comoSeguir}`)
  }
  const elegidos = await elegirFaltantes(lista)
  if (elegidos) await pedido.agregarVarios(elegidos)
}
