import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { reemplazarRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogos/avisos'
import { PaginaSinRegistro } from '#ui/paginas/PaginaSinRegistro'
import { useRegistro } from '#ui/paginas/useRegistro'
import { EditorCliente } from './EditorCliente'

export default observer(function PantallaActualizarCliente() {
  const cliente = useRegistro(buscar('ListaClientes'))
  const sinNombrar = !cliente
  useEffect(() => {
    if (!sinNombrar) return
    mostrarAviso('Actualizar cliente', 'Primero elige un cliente en el listado.')
    void reemplazarRuta('/listar-clientes')
  }, [sinNombrar])
  if (!cliente) return null
  if (typeof cliente === 'string')
    return <PaginaSinRegistro titulo="Actualizar cliente" estado={cliente} rutaAlterna="/listar-clientes" />
  return <EditorCliente cliente={cliente} />
})
