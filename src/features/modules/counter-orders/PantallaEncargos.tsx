/*
 * Lists the orders of customers, with search, filters by state and a menu of what can be done
 * next. The table in estados is the centre: filters, the look of a row and its actions are drawn
 * from it, so a row offers what its present state allows. The list itself is made by nuevaLista
 * and starts with the orders in progress. A row shows the short data of datosDe, and opening it
 * adds the total, the VIN and the telephone.
 */
import { observer } from 'mobx-react-lite'
import { todosSusNombres } from '#business/customer/textosCliente'
import { siEstaLejos } from '#data/settings/sucursalParaOperar'
import { tienePermiso } from '#nav/access/permisos'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { conCantidad, fechaDiaMes, formatearDinero } from '#ui/text/formato'
import { type Encargo, encargos, folioDe, obtenerEncargos, restaDe, totalDe } from './ListaEncargos'
import { avisarLlegada, pasarA } from './moverEncargo'

/**
 * A function, not a value, so the permission is read when a menu or the page is drawn and not once
 * when the module loads.
 */
const puedeMover = () => tienePermiso('acc.encargos_mostrador.mutar')
/**
 * True for 'solicitado', 'pedido_proveedor' and 'recibido'. It decides the first filter, and
 * whether a row speaks of what is left to pay or of when the order ended.
 */
const enCurso = ({ estado }: Encargo) => estado !== 'entregado' && estado !== 'cancelado'

const SIN_NADA = 'Sin encargos registrados en este filtro.'

/**
 * Each action names in `en` the states it belongs to. An order goes from requested to ordered to
 * arrived, or straight from requested to arrived; it can be cancelled until it is handed over, and
 * charged only once it has arrived.
 */
const estados = new EstadosRegistro<Encargo, Encargo['estado']>({
  de: ({ estado }) => estado,
  titulo: 'Encargos',
  sinNada: SIN_NADA,
  estados: {
    solicitado: { filtro: 'Solicitados', etiqueta: 'Solicitado', icono: 'pending_actions', tono: 'aviso' },
    pedido_proveedor: {
      filtro: 'Pedidos a mayorista',
      etiqueta: 'Pedido a mayorista',
      icono: 'local_shipping_outlined',
    },
    recibido: {
      filtro: 'Listos p/entregar',
      etiqueta: 'Listo para entregar',
      icono: 'inventory_2_outlined',
      tono: 'exito',
    },
    entregado: { filtro: 'Entregados', etiqueta: 'Entregado', icono: 'check' },
    cancelado: { etiqueta: 'Cancelado', icono: 'close', anulada: true },
  },
  acciones: [
    {
      // The amount is the total less the deposit, never below 0: 800 with 300 paid shows 500.
      etiqueta: encargo => `Liquidar (${formatearDinero(restaDe(encargo))})`,
      icono: 'point_of_sale',
      en: ['recibido'],
      visible: puedeMover,
      hacer: encargos.cobrar,
    },
    { etiqueta: 'Avisar "¡Ya llegó!"', icono: 'chat_outlined', en: ['recibido'], hacer: avisarLlegada },
    {
      etiqueta: 'Marcar pedido a proveedor',
      icono: 'local_shipping_outlined',
      en: ['solicitado'],
      visible: puedeMover,
      hacer: pasarA('pedido_proveedor'),
    },
    {
      etiqueta: 'Ya llegó a mostrador',
      icono: 'inventory_2_outlined',
      en: ['solicitado', 'pedido_proveedor'],
      visible: puedeMover,
      hacer: pasarA('recibido'),
    },
    {
      etiqueta: 'Cancelar encargo',
      icono: 'cancel_outlined',
      en: ['solicitado', 'pedido_proveedor', 'recibido'],
      visible: puedeMover,
      hacer: encargos.cancelar,
      separadorAntes: true,
    },
  ],
})

function nuevaLista() {
  const lista = new ListaFiltrada<Encargo>({
    fuente: obtenerEncargos,
    // The folio is worked out from the id and the customer's names come from another list, so both
    // are put into the searched text here.
    texto: encargo => [
      ...[folioDe(encargo), encargo.pieza, encargo.numeroParte, encargo.nombreCliente, encargo.vehiculo],
      ...[encargo.vin, encargo.mayorista, encargo.telefono, todosSusNombres(encargo.cliente)],
    ],
    // The text contains names from the customer list, which the order doesn't hold. That list is
    // named here as something else the text depends on.
    textoCon: () => [buscar('ListaClientes').todos],
    filtros: [
      { clave: 'activos', grupo: 'estado', etiqueta: 'En curso', pasa: enCurso, sinNada: SIN_NADA },
      ...estados.filtros,
    ],
    ordenes: {
      // Whatever has just come, or was handed over, is on top.
      fecha: { etiqueta: 'Más reciente', por: ({ movido, fecha }) => movido ?? fecha, descendente: true },
    },
  })
  // Must be the clave of one of the filters above.
  lista.empezarCon('activos')
  return lista
}

/**
 * An entry whose condition fails is left false or empty instead of being filtered out here. An
 * order in progress gives what remains and the promised day; one handed over or cancelled gives
 * its state and the day it was moved, if that is known.
 */
const datosDe = (encargo: Encargo) => {
  const { nombreCliente, numeroParte, vehiculo, mayorista, anticipo, promesa, movido } = encargo
  return [
    // Until it comes it lies nowhere.
    encargo.estado === 'recibido' && encargo.sucursal && siEstaLejos(encargo.sucursal),
    enCurso(encargo) && `Resta ${formatearDinero(restaDe(encargo))}`,
    nombreCliente,
    `Anticipo ${formatearDinero(anticipo)}`,
    enCurso(encargo) && promesa && `Para el ${fechaDiaMes(promesa)}`,
    !enCurso(encargo) && movido && `${estados.fila(encargo).estado} el ${fechaDiaMes(movido)}`,
    folioDe(encargo),
    numeroParte && `NP: ${numeroParte}`,
    vehiculo,
    mayorista && `Mayorista: ${mayorista}`,
  ]
}

/** Whoever orders it from a wholesaler reads him the VIN. */
const todoDe = (encargo: Encargo) => [
  `Total ${formatearDinero(totalDe(encargo))}`,
  ...datosDe(encargo),
  encargo.vin && `VIN / Serie: ${encargo.vin}`,
  encargo.telefono && `WhatsApp: ${encargo.telefono}`,
]

/**
 * The state supplies the look of the row through the spread, and the menu is made anew for each
 * order drawn.
 */
const dibujar = (encargo: Encargo) => {
  const { pieza, cantidad } = encargo
  return (
    <FilaLista
      {...estados.fila(encargo)}
      titulo={conCantidad(cantidad, pieza)}
      datos={datosDe(encargo)}
      cifra={formatearDinero(totalDe(encargo))}
      menu={estados.acciones(encargo)}
    />
  )
}

/** Parts that customers have ordered: which are on their way, which are there, and what is left to pay. */
export default observer(function PantallaEncargos() {
  // nuevaLista is handed over uncalled, so the controller decides when the list is made.
  const lista = useControlador('EncargosMostrador', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Encargos sobre pedido"
      icono="add_shopping_cart_rounded"
      registros={['encargo', 'encargos']}
      pista="Buscar pieza, cliente, vehículo o folio"
      alta={puedeMover() ? { etiqueta: 'Nuevo encargo', ruta: '/encargos-mostrador/nuevo' } : undefined}
      nombre={({ pieza }) => pieza}
      completas
      dibujar={dibujar}
      alAbrir={encargo => void estados.elegirAccion(encargo.pieza, encargo, todoDe(encargo))}
      vacio={{
        titulo: 'Nada encargado',
        mensaje: 'Seguimiento de piezas encargadas, anticipos y avisos al cliente.',
      }}
    />
  )
})
