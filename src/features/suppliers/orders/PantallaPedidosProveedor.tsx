/*
 * Lists the supplier orders with search, state filters and progress, and starts, opens or hides
 * them. The list controller reads orders and lines from the order service, and each row works out
 * its own counts and cost from the lines of its order. Creating and hiding both ask the user first
 * and then for a permission, which the service takes as an argument; without it nothing is
 * written.
 */
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { confirmar } from '#ui/dialogs/dialogos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { estadosPedido } from './estadosPedido'
import { contarMarcadas, contarProveedores, costoEstimado } from './grupos'
import { nombrePedido, type PedidoProveedor } from './PedidoProveedor'
import { pedirTitulo } from './pedirTitulo'
import { pedirPedido } from './permisoPedido'

/**
 * `fuente` is a function so that the orders, their loading state and any failure are read from the
 * service whenever it is called, not once when the list is built.
 */
function nuevaLista() {
  const servicio = buscar('ServicioPedidosProveedor')
  const lista = new ListaFiltrada<PedidoProveedor>({
    fuente: () => ({
      todos: servicio.pedidos.todos,
      cargada: servicio.cargados,
      falla: servicio.pedidos.falla,
    }),
    // Product names are part of the searched text, so typing one finds the orders that contain it.
    // They come from the lines and not from the order record, which is why `textoCon` names the
    // lines as well.
    texto: pedido => [nombrePedido(pedido), pedido.notas, ...servicio.lineasDe(pedido).map(l => l.nombre)],
    textoCon: () => [servicio.lineas.todos],
    ordenes: { fecha: { etiqueta: 'Más recientes', por: ({ creadoEn }) => creadoEn, descendente: true } },
    filtros: estadosPedido.filtros,
  })
  // Mostly somebody goes on with one.
  lista.empezarCon('ABIERTO')
  return lista
}

const abrir = (pedido: PedidoProveedor) => abrirRegistro('/pedido-proveedor-detalle', pedido)

/**
 * Gives back the new order, or undefined when the title or the permission is refused.
 */
async function nuevo() {
  const dicho = await pedirTitulo()
  // Skipped when the title dialog was cancelled. An empty title still goes on, because `dicho` is
  // then an object and so truthy.
  const permiso = dicho && (await pedirPedido(dicho.titulo))
  if (!permiso) return
  // `entradas` holds what the title dialog understood as products, such as a barcode typed in
  // place of a title, so the order may begin with a line.
  const pedido = await buscar('ServicioPedidosProveedor').crear(dicho.titulo, dicho.entradas, permiso)
  await abrir(pedido)
  return pedido
}

/**
 * Hiding goes through the service's `borrar`, which takes the order and its lines out of the
 * service's lists. The question comes before the permission, so nobody is asked to authorise
 * something that is then called off.
 */
async function ocultar(pedido: PedidoProveedor) {
  const nombre = nombrePedido(pedido)
  if (!(await confirmar('Ocultar pedido', `¿Ocultar "${nombre}"?`, { confirmar: 'Ocultar' }))) return
  const permiso = await pedirPedido(nombre)
  if (permiso) await buscar('ServicioPedidosProveedor').borrar(pedido, permiso)
}

/**
 * With 3 of 5 lines ticked the row shows `3/5` and a part of 0.6. An order without lines divides
 * by 1 instead of 0, giving 0 and not NaN.
 */
const Fila = observer(({ pedido }: { pedido: PedidoProveedor }) => {
  const lineas = buscar('ServicioPedidosProveedor').lineasDe(pedido)
  return (
    <FilaLista
      icono="shopping_cart_checkout"
      titulo={nombrePedido(pedido)}
      datos={[
        fechaCorta(pedido.creadoEn),
        `${contarProveedores(lineas)} proveedor(es)`,
        `${lineas.length} artículo(s)`,
        seVeCosto() && `Est. ${formatearDinero(costoEstimado(lineas))} sin IVA`,
      ]}
      cifra={`${contarMarcadas(lineas)}/${lineas.length}`}
      parte={contarMarcadas(lineas) / (lineas.length || 1)}
      {...estadosPedido.fila(pedido)}
      menu={[
        ...estadosPedido.acciones(pedido),
        {
          icono: 'visibility_off',
          etiqueta: 'Ocultar',
          separadorAntes: true,
          alPresionar: () => ocultar(pedido),
        },
      ]}
    />
  )
})

/** What is to be bought, list by list. */
export default observer(function PantallaPedidosProveedor() {
  // The function itself is passed, not its result, so building the list is left to
  // `useControlador`.
  const lista = useControlador('ListaPedidosProveedor', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Pedidos a proveedores"
      icono="shopping_cart_checkout"
      registros={['pedido', 'pedidos']}
      pista="Buscar pedido o artículo"
      alta={{ icono: 'add_shopping_cart', etiqueta: 'Nuevo pedido', alPresionar: nuevo }}
      acciones={[accionActualizar('Pedidos')]}
      nombre={nombrePedido}
      completas
      dibujar={pedido => <Fila pedido={pedido} />}
      alAbrir={abrir}
      vacio={{
        titulo: 'No hay pedidos',
        mensaje:
          'Arma listas de artículos agrupadas por proveedor, palomea lo que ya pediste o recibiste y exporta el TXT de cada proveedor.',
      }}
    />
  )
})
