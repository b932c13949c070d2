/*
 * Draws the page on which customers are tidied up, over a filtered list of them that
 * `useControlador` holds. Each row has its own buttons and the marked rows share the same actions,
 * so both ways end in the functions of `accionesDepuracion`, which take lists. Confirmations,
 * permission and notices are left to those functions; the page only hands over customers.
 */
import { observer } from 'mobx-react-lite'
import { type Cliente, estaOculto } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { POR_SUS_DATOS } from '../list/ControladorListaClientes'
import { FilaCliente } from '../list/FilaCliente'
import { eliminarClientes, mostrarClientes, ocultarClientes } from './accionesDepuracion'

const nuevaLista = () =>
  new ListaFiltrada<Cliente>({
    // A function and not the list itself, so the registry is asked when the list needs its source
    // and not while this object is being built.
    fuente: () => buscar('ListaClientes'),
    ...POR_SUS_DATOS,
    oculto: estaOculto,
    ordenes: { nombre: { etiqueta: 'Nombre', por: nombreVisible } },
  })

/**
 * One button for visibility, chosen by the customer's present state, and one for deletion. A
 * hidden customer is offered showing again and a visible one hiding, never both.
 */
const botones = (cliente: Cliente) => [
  estaOculto(cliente)
    ? {
        icono: 'visibility',
        etiqueta: 'Volver a mostrar en listados',
        // The actions take lists, so a single row passes a list of one.
        alPresionar: () => mostrarClientes([cliente]),
      }
    : {
        icono: 'visibility_off',
        etiqueta: 'Ocultar',
        alPresionar: () => ocultarClientes([cliente]),
      },
  {
    icono: 'delete_forever',
    etiqueta: 'Eliminar permanentemente',
    destructiva: true,
    alPresionar: () => eliminarClientes([cliente]),
  },
]

/** For tidying up: hides, shows again and deletes, one by one or many at once. */
export default observer(function PantallaEliminarClientes() {
  const lista = useControlador('DepuracionClientes', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Eliminar / Ocultar clientes"
      icono="delete_sweep_outlined"
      registros={['cliente', 'clientes']}
      pista="Buscar por nombre, teléfono, RFC o id"
      nombre={nombreVisible}
      dibujar={cliente => <FilaCliente cliente={cliente} botones={botones(cliente)} botonesFijos />}
      accionesMarcados={[
        { icono: 'visibility_off', etiqueta: 'Ocultar', alPresionar: ocultarClientes },
        { icono: 'visibility', etiqueta: 'Mostrar', alPresionar: mostrarClientes },
        { icono: 'delete_forever', etiqueta: 'Eliminar', alPresionar: eliminarClientes },
      ]}
      vacio={{
        icono: 'groups_rounded',
        titulo: 'No hay clientes para mostrar',
        mensaje: 'Nada que depurar.',
      }}
    />
  )
})
