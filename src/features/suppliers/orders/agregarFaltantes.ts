/*
 * Puts together the articles that run short or have run out, lets the user choose among them and
 * hands the choice to the order's controller. The catalogue and the usual suppliers are loaded
 * first, because the choice dialog looks up each article's supplier synchronously as it opens.
 */
import { exigirBase } from '#data/database/BaseLocal'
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
  const lista = [...pedido.faltantes, ...pedido.agotados(await conMovimientos())]
  if (!lista.length) {
    // The hint about setting a minimum is added only when no article has one above zero.
    const conMinimo = articulos.todos.some(({ stockMinimo }) => stockMinimo > 0)
    const comoSeguir = conMinimo ? '' : '. Todavía ninguno tiene mínimo: se pone al editarlo, en «Más datos».'
    return mostrarAviso(
      'Faltantes',
      `No hay artículos agotados ni por debajo de su stock mínimo${comoSeguir}`,
    )
  }
  const elegidos = await elegirFaltantes(lista)
  // A dialog closed without a choice gives undefined, and the order stays untouched.
  if (elegidos) await pedido.agregarVarios(elegidos)
}

/** The products that have ever come or gone. */
async function conMovimientos(): Promise<ReadonlySet<string>> {
  const filas = await exigirBase().consultar<{ de: string }>(
    "SELECT de FROM libro_sumas WHERE cuenta = 'articulo'",
  )
  return new Set(filas.map(({ de }) => de))
}
