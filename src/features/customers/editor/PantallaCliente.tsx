/*
 * Shows the customer editor inside `PaginaRegistro`, which gets the list and the routes and hands
 * a record to the child function.
 */
import { buscar } from '#registry'
import { PaginaRegistro } from '#ui/pages/PaginaRegistro'
import { EditorCliente } from './EditorCliente'

export default function PantallaCliente() {
  return (
    <PaginaRegistro
      titulo="Actualizar cliente"
      lista={buscar('ListaClientes')}
      rutaNuevo="/agregar-cliente"
      rutaAlterna="/listar-clientes"
    >
      {cliente => <EditorCliente cliente={cliente} />}
    </PaginaRegistro>
  )
}
