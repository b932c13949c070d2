/*
 * Shows the lost sales as a list to search, filter and act on, one by one or several marked
 * together. One table of states supplies the filters, the look of each row and the actions of a
 * single sale, and the list controller takes its filters from it. What an action does to the
 * records is left to the functions of ventasPerdidas, which take arrays, so a single sale goes in
 * as an array of one. Supplier orders are offered only where seHacenPedidos says so.
 */
import { observer } from 'mobx-react-lite'
import { seHacenPedidos } from '#features/suppliers/orders/puertas'
import { useControlador } from '#nav/routes/pagina'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { fechaDiaMes, formatearDinero } from '#ui/text/formato'
import { obtenerVentasPerdidas, type VentaPerdida } from '../ListaVentasPerdidas'
import { vendeParaAutos } from '../vendeParaAutos'
import {
  articuloDe,
  copiarPendientesParaPedido,
  eliminarVentas,
  marcarVentas,
  pedirVentas,
  piezaDe,
} from './ventasPerdidas'

/**
 * Each marking action lists in `en` the two states other than its own target, so a sale is not
 * offered the state that it already has.
 */
const estados = new EstadosRegistro<VentaPerdida, VentaPerdida['estado']>({
  de: ({ estado }) => estado,
  titulo: 'Ventas perdidas',
  estados: {
    perdida: { filtro: 'Pendientes', etiqueta: 'Pendiente', tono: 'aviso', icono: 'playlist_remove' },
    perdida_pedida: { filtro: 'Pedidas', etiqueta: 'Pedida', icono: 'local_shipping_outlined' },
    perdida_resuelta: { filtro: 'Resueltas', etiqueta: 'Resuelta', tono: 'exito', icono: 'check' },
  },
  acciones: [
    {
      etiqueta: 'Marcar pendiente',
      icono: 'undo',
      en: ['perdida_pedida', 'perdida_resuelta'],
      hacer: venta => marcarVentas([venta], 'perdida'),
    },
    {
      etiqueta: 'Marcar pedido',
      icono: 'local_shipping_outlined',
      en: ['perdida', 'perdida_resuelta'],
      hacer: venta => marcarVentas([venta], 'perdida_pedida'),
    },
    {
      etiqueta: 'Marcar resuelto',
      icono: 'check',
      en: ['perdida', 'perdida_pedida'],
      hacer: venta => marcarVentas([venta], 'perdida_resuelta'),
    },
    {
      etiqueta: 'Agregar a pedido…',
      icono: 'add_shopping_cart',
      en: ['perdida'],
      // Without an article in the catalogue pedirVentas would have nothing to put on the order and
      // would only show a notice, so the action stays away from such a sale.
      visible: venta => seHacenPedidos() && articuloDe(venta) !== undefined,
      hacer: venta => pedirVentas([venta]),
    },
    {
      etiqueta: 'Eliminar',
      icono: 'delete_outline',
      separadorAntes: true,
      hacer: venta => eliminarVentas([venta]),
    },
  ],
})

/**
 * A function and not a list made here, so that nothing is built when the module loads;
 * useControlador gets it together with a key.
 */
const nuevaLista = () =>
  new ListaFiltrada<VentaPerdida>({
    fuente: obtenerVentasPerdidas,
    // piezaDe lets a sale be found by its catalogue name too, where that differs from what the
    // customer said. With the same name it gives an empty text.
    texto: v => [v.consulta, piezaDe(v), v.vehiculoResumen, v.numeroParte, v.nombreCliente, v.notas],
    filtros: [{ clave: 'todas', grupo: 'estado', etiqueta: 'Todas' }, ...estados.filtros],
    ordenes: { fecha: { etiqueta: 'Más reciente', por: ({ fecha }) => fecha, descendente: true } },
  })

/**
 * Serves both the row and the dialog of actions, so the two tell the same. What a sale lacks stays
 * in the array as an empty or false entry. The price is compared with 0 because a bare 0 before &&
 * would remain as a number.
 */
const datosDe = (venta: VentaPerdida) => {
  const { fecha, vehiculoResumen, numeroParte, precioReferencia, nombreCliente, notas } = venta
  return [
    piezaDe(venta),
    fecha && fechaDiaMes(fecha),
    vehiculoResumen && `Vehículo: ${vehiculoResumen}`,
    numeroParte && `#${numeroParte}`,
    precioReferencia > 0 && `Ref: ${formatearDinero(precioReferencia)}`,
    nombreCliente && `Cliente: ${nombreCliente}`,
    notas,
  ]
}

/**
 * The look by state is spread first, so the title, data and menu given after it win over any of
 * the same name.
 */
const dibujar = (venta: VentaPerdida) => {
  const { consulta } = venta
  return (
    <FilaLista
      {...estados.fila(venta)}
      titulo={consulta}
      datos={datosDe(venta)}
      menu={estados.acciones(venta)}
    />
  )
}

const QUE_ES = 'Demanda no surtida'
const PARA_QUE = 'Piezas buscadas en mostrador o sin reemplazo para surtir en la próxima compra.'

/** What customers asked for in vain, for whoever buys next. */
export default observer(function PantallaVentasPerdidas() {
  const lista = useControlador('TableroVentasPerdidas', nuevaLista)
  const conPedidos = seHacenPedidos()
  return (
    <PaginaLista
      lista={lista}
      titulo="Tablero de ventas perdidas"
      icono="playlist_remove"
      registros={['venta perdida', 'ventas perdidas']}
      pista={
        vendeParaAutos()
          ? 'Buscar pieza, vehículo, número de parte o cliente'
          : 'Buscar lo que pidieron o cliente'
      }
      bajoBuscador={
        !lista.sinNada && (
          <small>
            {QUE_ES}. {PARA_QUE}
          </small>
        )
      }
      acciones={[
        {
          icono: 'copy_all',
          etiqueta: 'Copiar pendientes para pedido',
          alPresionar: copiarPendientesParaPedido,
        },
        conPedidos && {
          icono: 'add_shopping_cart',
          etiqueta: 'Agregar pendientes a pedido',
          // Called with no argument, which makes pedirVentas take all that is pending. Handed over
          // directly, it would take whatever the button passes for the chosen sales, as the action
          // for marked rows does on purpose.
          alPresionar: () => pedirVentas(),
        },
      ]}
      nombre={({ consulta }) => consulta}
      dibujar={dibujar}
      alAbrir={venta => void estados.elegirAccion(venta.consulta, venta, datosDe(venta))}
      accionesMarcados={[
        conPedidos && { icono: 'add_shopping_cart', etiqueta: 'Agregar a pedido', alPresionar: pedirVentas },
        {
          icono: 'check',
          etiqueta: 'Marcar resuelto',
          alPresionar: ventas => marcarVentas(ventas, 'perdida_resuelta'),
        },
        { icono: 'delete_outline', etiqueta: 'Eliminar', destructiva: true, alPresionar: eliminarVentas },
      ]}
      vacio={{
        titulo: QUE_ES,
        mensaje: PARA_QUE,
      }}
    />
  )
})
