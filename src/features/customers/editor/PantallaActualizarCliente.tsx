/*
 * Opens the customer editor on the record that `useRegistro` finds in `ListaClientes`, or a page
 * that says there is none.
 */
import { observer } from 'mobx-react-lite'
import { buscar } from '#registry'
import { PaginaSinRegistro } from '#ui/paginas/PaginaSinRegistro'
import { useRegistro } from '#ui/paginas/useRegistro'
import { EditorCliente } from './EditorCliente'

export default observer(function PantallaActualizarCliente() {
  const cliente = useRegistro(buscar('ListaClientes'))
  // A string is a state, not a customer; past this check `cliente` is a record.
  if (!cliente || typeof cliente === 'string')
    return <PaginaSinRegistro titulo="Actualizar cliente" estado={cliente} rutaAlterna="/listar-clientes" />
  return <EditorCliente cliente={cliente} />
})
