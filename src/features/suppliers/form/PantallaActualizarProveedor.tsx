import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { reemplazarRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { PaginaSinRegistro } from '#ui/paginas/PaginaSinRegistro'
import { useRegistro } from '#ui/paginas/useRegistro'
import { FormularioProveedor } from './FormularioProveedor'

export default observer(function PantallaActualizarProveedor() {
  const proveedor = useRegistro(buscar('RepositorioProveedores'))
  const sinNombrar = !proveedor
  // Asked for without saying whom: he is picked in the list.
  useEffect(() => {
    if (sinNombrar) void reemplazarRuta('/listar-proveedores')
  }, [sinNombrar])
  if (!proveedor) return null
  if (typeof proveedor === 'string')
    return <PaginaSinRegistro titulo="Modificar proveedor" estado={proveedor} />
  return <FormularioProveedor proveedor={proveedor} />
})
