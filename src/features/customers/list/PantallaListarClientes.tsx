import { observer } from 'mobx-react-lite'
import type { Cliente } from '#business/customer/Cliente'
import { nombreVisible } from '#business/customer/textosCliente'
import { exportarLista } from '#features/documents/puertas'
import { tieneAlguno } from '#nav/access/permisos'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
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

const expediente = (cliente: Cliente) => abrirRegistro('/crm-expediente', cliente)

/** Everybody who buys by name, and what is done with each. */
export default observer(function PantallaListarClientes() {
  const { lista, envases } = useControlador('ControladorListaClientes', () => new ControladorListaClientes())
  const ancha = usePantallaAncha()
  return (
    <PaginaLista
      lista={lista}
      titulo="Clientes Guardados"
      icono="groups_rounded"
      registros={['cliente', 'clientes']}
      pista="Buscar por nombre, alias, teléfono, RFC o id"
      alta={{ icono: 'person_add_outlined', etiqueta: 'Nuevo cliente', ruta: '/agregar-cliente' }}
      acciones={[
        {
          icono: 'table_view_outlined',
          etiqueta: 'Importar desde Excel',
          alPresionar: () => abrirRuta('/importar-clientes'),
        },
        ...(seLlevan() ? exportarLista(lista, exportacionClientes) : []),
      ]}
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
        const deuda = clientes.reduce((suma, { deudaCliente }) => suma + Math.max(0, deudaCliente), 0)
        return deuda > 0 && `Deben ${formatearDinero(deuda)}`
      }}
      vacio={{
        titulo: 'No hay clientes guardados aún',
        mensaje: 'Registra a quien le fías o le facturas, o trae tu lista desde Excel.',
        textoBoton: 'Agregar cliente',
      }}
    />
  )
})
