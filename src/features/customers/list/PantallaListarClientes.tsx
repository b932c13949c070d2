/*
 * Shows the customer list with its search, actions, rows and a footer of debts.
 * ControladorListaClientes holds the filtered list and the containers of each customer; this page
 * joins them row by row through idUuid. The width of the screen decides whether a customer's
 * actions are buttons or a menu, and opening a row leads to his file where that page is available,
 * otherwise to the editor.
 */
import { observer } from 'mobx-react-lite'
import { type Cliente, estaOculto } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { exportarLista } from '#features/documents/puertas'
import { tieneAlguno } from '#nav/access/permisos'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { usePantallaAncha } from '#ui/pantalla'
import { formatearDinero } from '#ui/text/formato'
import { accionesCliente, actualizarCliente } from './accionesCliente'
import { ControladorListaClientes } from './ControladorListaClientes'
import { exportacionClientes } from './exportacionClientes'
import { FilaCliente } from './FilaCliente'

/** Who finds a customer at the till needn't take all of them home. */
const seLlevan = () => tieneAlguno(['mod.clientes', 'pag.clientes.listar'])

const sumarDeudas = (clientes: readonly Cliente[]) =>
  clientes.reduce((suma, { deudaCliente }) => suma + deudaCliente, 0)

const expediente = (cliente: Cliente) => abrirRegistro('/crm-expediente', cliente)

/**
 * Used twice: among the actions of the page and as the second way out when the list is empty.
 */
const importar = {
  icono: 'table_view_outlined',
  etiqueta: 'Importar desde Excel',
  alPresionar: () => abrirRuta('/importar-clientes'),
}

/** Everybody who buys by name, and what is done with each. */
export default observer(function PantallaListarClientes() {
  // Comes from the route, as when the notice of blocked RFCs opens this page with "efos". It is
  // only the filter that the list starts with.
  const { filtro } = useRuta().consulta
  const { lista, envases } = useControlador(
    'ControladorListaClientes',
    () => new ControladorListaClientes(filtro),
  )
  const ancha = usePantallaAncha()
  return (
    <PaginaLista
      lista={lista}
      titulo="Clientes Guardados"
      icono="groups_rounded"
      registros={['cliente', 'clientes']}
      pista="Buscar por nombre, alias, teléfono, RFC o id"
      alta={{ icono: 'person_add_outlined', etiqueta: 'Nuevo cliente', ruta: '/agregar-cliente' }}
      acciones={[importar, ...(seLlevan() ? exportarLista(lista, exportacionClientes) : [])]}
      nombre={nombreVisible}
      dibujar={cliente => (
        <FilaCliente
          cliente={cliente}
          envases={envases.get(cliente.idUuid)}
          botones={ancha ? accionesCliente(cliente) : []}
          menu={ancha ? [] : accionesCliente(cliente)}
        />
      )}
      alAbrir={paginaLista('/crm-expediente') ? expediente : actualizarCliente}
      pie={clientes => {
        // Hidden customers are added apart only when the list is whole and they aren't in it: with
        // verOcultos they would be counted twice, and beside a filtered list their debt would
        // answer another question.
        const deuda = sumarDeudas(clientes)
        // Out of sight, they owe all the same: with them it is what "Cobranza" shows.
        const ocultos =
          lista.verOcultos || lista.filtrada
            ? 0
            : sumarDeudas(buscar('ListaClientes').todos.filter(estaOculto))
        // Shown also when only hidden customers owe. With 300 in sight and 120 hidden it gives
        // both amounts; with no debt at all there is no footer.
        return (
          deuda + ocultos > 0 &&
          `Deben ${formatearDinero(deuda)}${ocultos > 0 ? ` · los ocultos, ${formatearDinero(ocultos)}` : ''}`
        )
      }}
      vacio={{
        titulo: 'No hay clientes guardados aún',
        mensaje: 'Registra a quien le fías o le facturas, o trae tu lista desde Excel.',
        textoBoton: 'Agregar cliente',
        otra: importar,
      }}
    />
  )
})
