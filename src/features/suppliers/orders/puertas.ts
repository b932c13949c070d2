import type { Articulo } from '#business/article/Articulo'
import type { LineaAplicadaPrecarga, ResultadoRevisionPrecarga } from '#business/supplier/recepcion'
import { folioDeUuid } from '#data/database/ids'
import type { ParteOperacion } from '#data/records/Registros'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar, elegirOpcion, ingresarCantidad } from '#ui/dialogs/dialogos'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { formatearCantidad } from '#ui/text/formato'
import { contarProveedores } from './grupos'
import { type EntradaPedido, nombrePedido, type PedidoProveedor, porLlegar } from './PedidoProveedor'
import { pedirTitulo } from './pedirTitulo'
import { pedirPedido } from './permisoPedido'
import type { PiezasLlegadas } from './ServicioPedidosProveedor'
import { seHacenPedidos } from './seHacenPedidos'
import { sinRepetirPedido, textoYaPedido } from './yaPedido'

export { seHacenPedidos, sinRepetirPedido, textoYaPedido }

const NUEVO = 'nuevo'

/** Puts articles on one of the open orders, or on a new one; the answer is that order. */
async function agregarAPedido(
  entradas: readonly EntradaPedido[],
  pista?: string,
): Promise<PedidoProveedor | undefined> {
  const servicio = buscar('ServicioPedidosProveedor')
  await servicio.carga
  const { abiertos } = servicio
  const elegido = await elegirOpcion(
    'Agregar a pedido',
    [
      ...abiertos.map(pedido => {
        const lineas = servicio.lineasDe(pedido)
        return {
          valor: pedido.idUuid,
          etiqueta: nombrePedido(pedido),
          detalle: `${lineas.length} artículo(s) · ${contarProveedores(lineas)} proveedor(es)`,
          icono: 'shopping_cart_outlined',
        }
      }),
      { valor: NUEVO, etiqueta: 'Nuevo pedido…', icono: 'add' },
    ],
    undefined,
    { mensaje: abiertos.length ? 'Elige un pedido abierto' : 'No hay pedidos abiertos' },
  )
  const pedido = elegido && servicio.pedidos.porUuid(elegido)
  if (pedido) {
    const permiso = await pedirPedido(nombrePedido(pedido))
    if (permiso) await servicio.agregar(pedido, entradas, permiso)
    return permiso && pedido
  }
  if (elegido !== NUEVO) return undefined
  const dicho = await pedirTitulo(pista)
  const permiso = dicho && (await pedirPedido(dicho.titulo))
  if (!permiso) return undefined
  return servicio.crear(dicho.titulo, [...entradas, ...dicho.entradas], permiso)
}

/** One article, as many as are missing or as the user says. */
export async function agregarArticuloAPedido(articulo: Articulo): Promise<void> {
  const falta = articulo.esServicio ? 0 : articulo.stockMinimo - articulo.stock
  const cantidad = await ingresarCantidad({
    titulo: 'Cantidad a pedir',
    subtitulo: [articulo.nombre, articulo.sku && `SKU ${articulo.sku}`, textoYaPedido(articulo)]
      .filter(Boolean)
      .join(' · '),
    inicial: falta > 0 ? falta : 1,
    decimales: true,
  })
  const pedido = cantidad && (await agregarAPedido([{ articulo, cantidad }]))
  if (pedido) mostrarAviso('Pedido', `Se agregó ${formatearCantidad(cantidad)} a "${nombrePedido(pedido)}"`)
}

/** What a list suggests to buy, without what was ordered before. The answer is whether it is on an order now. */
export async function agregarSugeridosAPedido(sugeridos: readonly EntradaPedido[]): Promise<boolean> {
  const entradas = await sinRepetirPedido(sugeridos)
  return entradas !== undefined && agregarVariosAPedido(entradas)
}

/** The answer is whether they are on an order now; `pista` is an example of how a new one may be called. */
export async function agregarVariosAPedido(
  entradas: readonly EntradaPedido[],
  pista?: string,
): Promise<boolean> {
  if (!entradas.length) {
    mostrarAviso('Pedido', 'No hay artículos válidos en el carrito')
    return false
  }
  const pedido = await agregarAPedido(entradas, pista)
  if (pedido) mostrarAviso('Pedido', `${entradas.length} artículo(s) agregados a ${nombrePedido(pedido)}`)
  return pedido !== undefined
}

/**
 * What is still to come of an order: the page's address names it and, where it isn't all, the supplier (empty: none).
 */
export async function ingresoDePedido(
  idPedido: string,
  idProveedor?: string,
): Promise<ResultadoRevisionPrecarga | undefined> {
  const servicio = buscar('ServicioPedidosProveedor')
  await Promise.all([servicio.carga, buscar('ListaArticulos').carga])
  const pedido = servicio.pedidos.porUuid(idPedido)
  if (!pedido) return undefined
  const lineas = servicio
    .lineasDe(pedido)
    .filter(linea => idProveedor === undefined || linea.idProveedor === idProveedor)
    .flatMap(linea => {
      // It costs what it does today: since it was ordered it may have come at another cost.
      const { idArticulo, idVariante } = linea
      const articulo = buscar('ListaArticulos').porUuid(idArticulo)
      const piezas = articulo?.permiteDecimales ? porLlegar(linea) : Math.ceil(porLlegar(linea))
      const variante = idVariante || undefined
      return articulo && piezas > 0
        ? [{ idArticulo: articulo.idArticulo, variante, cantidad: piezas, nota: '' }]
        : []
    })
  return {
    idProveedor: idProveedor || undefined,
    referencia: `Pedido #${folioDeUuid(pedido.idUuid)}`,
    aCredito: false,
    lineas,
    vinculo: { idPedido, alias: [] },
  }
}

/**
 * Goods that come with an invoice are mostly entered by that, and the order would wait for them for ever. The answer is the open order that
 * still waits for all of these, where it is the only one and the user says so.
 */
export async function preguntarPedido(
  articulos: readonly Articulo[],
  idProveedor: string,
): Promise<string | undefined> {
  const servicio = buscarOpcional('ServicioPedidosProveedor')
  if (!servicio || !seHacenPedidos()) return undefined
  await servicio.carga
  const esperan = servicio.abiertos.filter(pedido => {
    const faltan = servicio
      .lineasDe(pedido)
      .filter(linea => porLlegar(linea) > 0 && [idProveedor, ''].includes(linea.idProveedor))
    const porVenir = new Set(faltan.map(({ idArticulo }) => idArticulo))
    return articulos.every(({ idUuid }) => porVenir.has(idUuid))
  })
  const [pedido, otro] = esperan
  if (!pedido || otro) return undefined
  const si = await confirmar(
    '¿Es lo que pediste?',
    `«${nombrePedido(pedido)}» todavía espera esta mercancía. Si es ésa, ahí queda anotado que llegó.`,
    { confirmar: 'Sí, es de ese pedido', cancelar: 'No', icono: 'shopping_cart_outlined' },
  )
  return si ? pedido.idUuid : undefined
}

async function pedidoDe(idPedido: string | undefined): Promise<PedidoProveedor | undefined> {
  if (!idPedido) return undefined
  const servicio = buscar('ServicioPedidosProveedor')
  await servicio.carga
  return servicio.pedidos.porUuid(idPedido)
}

/** What a receipt changes in the order that it belongs to: saved with it, or not at all. */
export async function recepcionDePedido(
  idPedido: string | undefined,
  idIngreso: string,
  lineas: readonly Pick<LineaAplicadaPrecarga, 'idArticulo' | 'cantidad' | 'variante'>[],
): Promise<ParteOperacion | undefined> {
  const pedido = await pedidoDe(idPedido)
  if (!pedido) return undefined
  const llegadas = lineas.map(({ idArticulo, variante, cantidad }) => ({
    idArticulo: buscar('ListaArticulos').porNumero(idArticulo)?.idUuid ?? '',
    idVariante: variante,
    cantidad,
  }))
  return buscar('ServicioPedidosProveedor').recepcion(pedido, idIngreso, llegadas)
}

/** The same where that receipt is cancelled; its lines name products by UUID. */
export async function recepcionCancelada(
  { idPedido, idUuid }: { readonly idPedido?: string; readonly idUuid: string },
  lineas: readonly PiezasLlegadas[],
): Promise<ParteOperacion | undefined> {
  const pedido = await pedidoDe(idPedido)
  return pedido && buscar('ServicioPedidosProveedor').recepcionCancelada(pedido, idUuid, lineas)
}

/** A new order with these articles, opened to be looked over; nothing where the user may not order. */
export async function pedirArticulos(titulo: string, entradas: readonly EntradaPedido[]): Promise<void> {
  const permiso = await pedirPedido(titulo)
  if (!permiso) return
  const pedido = await buscar('ServicioPedidosProveedor').crear(titulo, entradas, permiso)
  mostrarAviso('Pedido', 'Pedido borrador creado. Revísalo.')
  await abrirRegistro('/pedido-proveedor-detalle', pedido)
}
