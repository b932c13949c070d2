/*
 * Shows the layaways as a filtered list that starts with the open ones. `nuevaLista` sets up
 * source, search text, filters and order, and the page gets that list through `useControlador`.
 * The table in `estados` supplies the filters, the look of a row and the actions, so a new state
 * has to be described there first. Rows and the dialog of actions share `datosDe`, and the footer
 * adds up what is still owed.
 */
import { observer } from 'mobx-react-lite'
import { todosSusNombres } from '#business/customer/textosCliente'
import { siEstaLejos } from '#data/settings/sucursalParaOperar'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { conCantidad, fechaDiaMes, formatearDinero } from '#ui/text/formato'
import { type Apartado, apartados, articulosDe, clienteDe, fechaDe, obtenerApartados } from './ListaApartados'

/**
 * Both actions are tied to `abierto`: once a layaway is handed over or cancelled, neither is
 * offered for it here.
 */
const estados = new EstadosRegistro<Apartado, Apartado['estado']>({
  de: ({ estado }) => estado,
  titulo: 'Apartados',
  estados: {
    abierto: {
      filtro: 'Abiertos',
      sinNada: 'Nada apartado',
      etiqueta: 'Abierto',
      icono: 'bookmark_border',
      tono: 'aviso',
    },
    entregado: { filtro: 'Entregados', etiqueta: 'Entregado', icono: 'check', tono: 'exito' },
    cancelado: { filtro: 'Cancelados', etiqueta: 'Cancelado', icono: 'close', anulada: true },
  },
  acciones: [
    { etiqueta: 'Entregar', icono: 'point_of_sale', en: ['abierto'], hacer: apartados.cobrar },
    { etiqueta: 'Cancelar', icono: 'cancel_outlined', en: ['abierto'], hacer: apartados.cancelar },
  ],
})

const textoArticulos = (apartado: Apartado) =>
  articulosDe(apartado)
    .map(({ nombre, cantidad }) => conCantidad(cantidad, nombre))
    .join(', ')

/** When it was handed over or cancelled; until then, since when it lies there. */
const cuando = (apartado: Apartado) => {
  // An ended layaway without `movido` has no day to name, so it falls back to its own date, as an
  // open one does.
  const { estado, movido } = apartado
  return estado !== 'abierto' && movido
    ? `${estados.fila(apartado).estado} el ${fechaDiaMes(movido)}`
    : fechaDiaMes(fechaDe(apartado))
}

/**
 * With a total of 1000 and a deposit of 200 an open one reads a rest of 800. Ended ones leave
 * `false` in the first two places, because nothing is owed on them any more.
 */
const datosDe = (apartado: Apartado) => [
  apartado.estado === 'abierto' && siEstaLejos(apartado.sucursal),
  apartado.estado === 'abierto' && `Resta ${formatearDinero(apartado.total - apartado.anticipo)}`,
  `Anticipo ${formatearDinero(apartado.anticipo)}`,
  cuando(apartado),
  textoArticulos(apartado),
  apartado.notas,
]

function nuevaLista() {
  const lista = new ListaFiltrada<Apartado>({
    fuente: obtenerApartados,
    texto: apartado => [
      clienteDe(apartado),
      todosSusNombres(apartado.cliente),
      textoArticulos(apartado),
      apartado.notas,
      apartado.total,
    ],
    // The search text takes names from the customer list, so it depends on more than the layaways
    // themselves.
    textoCon: () => [buscar('ListaClientes').todos],
    filtros: estados.filtros,
    ordenes: {
      // Whatever was just handed over is on top.
      fecha: {
        etiqueta: 'Más reciente',
        // One put aside on Monday and handed over on Friday sorts as Friday's.
        por: apartado => apartado.movido ?? fechaDe(apartado),
        descendente: true,
      },
    },
  })
  lista.empezarCon('abierto')
  return lista
}

/**
 * Ended ones count as 0: an open one of 1000 with 200 paid and a delivered one of 500 give 800.
 */
const porPagar = (apartados: readonly Apartado[]) =>
  apartados.reduce(
    (suma, { estado, total, anticipo }) => suma + (estado === 'abierto' ? total - anticipo : 0),
    0,
  )

/** What is put aside for customers, and what they still have to pay for it. */
export default observer(function PantallaApartados() {
  const lista = useControlador('Apartados', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Apartados"
      icono="bookmark_border"
      registros={['apartado', 'apartados']}
      pista="Buscar cliente o artículo"
      alta={{ etiqueta: 'Nuevo apartado', ruta: '/apartados/nuevo' }}
      nombre={clienteDe}
      completas
      dibujar={apartado => (
        <FilaLista
          {...estados.fila(apartado)}
          titulo={clienteDe(apartado)}
          datos={datosDe(apartado)}
          cifra={formatearDinero(apartado.total)}
          menu={estados.acciones(apartado)}
        />
      )}
      alAbrir={apartado => void estados.elegirAccion(clienteDe(apartado), apartado, datosDe(apartado))}
      pie={apartados => `Por pagar ${formatearDinero(porPagar(apartados))}`}
      vacio={{ titulo: 'Nada apartado', mensaje: 'Apartados de ropa: anticipo mínimo 20 % del total.' }}
    />
  )
})
