import type { Articulo } from '#business/article/Articulo'
import { redondear3 } from '#data/database/valores'
import { buscar, buscarOpcional } from '#registry'
import { confirmar, elegirOpcion } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad } from '#ui/text/formato'
import type { EntradaPedido } from './PedidoProveedor'
import { seHacenPedidos } from './seHacenPedidos'

/** What a list of things to buy says of one that an open order waits for; nothing of any other. */
export function textoYaPedido({ idUuid }: Articulo): string {
  const servicio = seHacenPedidos() ? buscarOpcional('ServicioPedidosProveedor') : undefined
  const piezas = servicio?.cargados && servicio.porVenir.get(idUuid)
  return piezas ? `Ya pedido ${formatearCantidad(piezas)}` : ''
}

/**
 * Stock doesn't grow before goods come: what was ordered yesterday runs short today, too, and would be bought twice. The answer is what the
 * user wants of these suggestions; nothing where he went back.
 */
export async function sinRepetirPedido(
  entradas: readonly EntradaPedido[],
): Promise<readonly EntradaPedido[] | undefined> {
  const servicio = buscar('ServicioPedidosProveedor')
  await servicio.carga
  const porVenir = new Map(servicio.porVenir)
  let repetidos = 0
  const faltan = entradas.flatMap(entrada => {
    const { articulo, cantidad } = entrada
    const pedidas = Math.min(cantidad, porVenir.get(articulo.idUuid) ?? 0)
    if (!pedidas) return [entrada]
    repetidos++
    porVenir.set(articulo.idUuid, redondear3(porVenir.get(articulo.idUuid)! - pedidas))
    const resto = redondear3(cantidad - pedidas)
    return resto ? [{ ...entrada, cantidad: resto }] : []
  })
  if (!repetidos) return entradas
  if (!faltan.length) {
    const otraVez = await confirmar(
      '¿Pedir otra vez?',
      'Todo esto ya está en un pedido abierto, y todavía no llega.',
      { confirmar: 'Pedir otra vez', icono: 'shopping_cart_outlined' },
    )
    return otraVez ? entradas : undefined
  }
  const elegido = await elegirOpcion(
    '¿Pedir otra vez?',
    [
      { valor: 'resto', etiqueta: 'Solo lo que falta', icono: 'add_shopping_cart' },
      { valor: 'todo', etiqueta: 'Todo, también lo ya pedido', icono: 'playlist_add' },
    ],
    undefined,
    {
      mensaje: `${contar(repetidos, ['artículo ya está', 'artículos ya están'])} en un pedido abierto, y todavía no llega${repetidos > 1 ? 'n' : ''}.`,
    },
  )
  if (!elegido) return undefined
  return elegido === 'todo' ? entradas : faltan
}
