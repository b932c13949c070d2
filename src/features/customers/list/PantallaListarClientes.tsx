import { observer } from 'mobx-react-lite'
import { accionesReporte } from '#features/documents/puertas'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { BotonIcono } from '#ui/campos/BotonIcono'
import { MenuMasOpciones } from '#ui/dialogos/MenuMasOpciones'
import { PaginaLista } from '#ui/listas/PaginaLista'
import { usePantallaAncha } from '#ui/pantalla'
import { formatearDinero } from '#ui/textos/formato'
import type { Cliente } from '../Cliente'
import { nombreVisible } from '../textosCliente'
import { accionesCliente, actualizarCliente } from './accionesCliente'
import { ControladorListaClientes } from './ControladorListaClientes'
import { FilaCliente } from './FilaCliente'
import { reporteClientes } from './reporteClientes'

const Acciones = ({ cliente }: { cliente: Cliente }) => {
  const ancha = usePantallaAncha()
  const acciones = accionesCliente(cliente)
  if (!ancha)
    return <MenuMasOpciones etiqueta={`Acciones de ${nombreVisible(cliente)}`} opciones={acciones} />
  return acciones.map(accion => <BotonIcono key={accion.etiqueta} {...accion} tamano={20} />)
}

const expediente = ({ idUuid }: Cliente) => abrirRuta('/crm-expediente', { consulta: { id: idUuid } })

/** Everybody who buys by name, and what is done with each. */
export default observer(function PantallaListarClientes() {
  const { lista, envases } = useControlador('ControladorListaClientes', () => new ControladorListaClientes())
  const nuevo = () => abrirRuta('/agregar-cliente')
  return (
    <PaginaLista
      lista={lista}
      titulo="Clientes Guardados"
      icono="groups_rounded"
      registros={['cliente', 'clientes']}
      pista="Buscar por nombre, alias, teléfono, RFC o id"
      acciones={[
        { icono: 'person_add_outlined', etiqueta: 'Nuevo cliente', estilo: 'principal', alPresionar: nuevo },
        {
          icono: 'table_view_outlined',
          etiqueta: 'Importar desde Excel',
          alPresionar: () => abrirRuta('/importar-clientes'),
        },
        ...accionesReporte(() => reporteClientes(lista.visibles)),
      ]}
      atajos={[
        { tecla: 'F4', accion: nuevo, etiqueta: 'Nuevo cliente' },
        { tecla: 'n', ctrl: true, accion: nuevo, etiqueta: 'Nuevo cliente', enBarra: false },
      ]}
      nombre={nombreVisible}
      dibujar={cliente => (
        <FilaCliente
          cliente={cliente}
          envases={envases.get(cliente.idUuid)}
          final={<Acciones cliente={cliente} />}
        />
      )}
      alAbrir={paginaLista('/crm-expediente') ? expediente : actualizarCliente}
      pie={clientes => {
        const deuda = clientes.reduce((suma, { deudaCliente }) => suma + Math.max(0, deudaCliente), 0)
        return deuda > 0 && `Deben ${formatearDinero(deuda)}`
      }}
      vacio={{
        icono: 'groups_rounded',
        titulo: 'No hay clientes guardados aún',
        mensaje: 'Registra a quien le fías o le facturas, o trae tu lista desde Excel.',
        textoBoton: 'Agregar cliente',
        alPulsar: nuevo,
      }}
    />
  )
})
