/*
 * Opens the supplier form on the record that `useRegistro` finds. A missing record or a string,
 * which stands for a state and not for a supplier, goes to the page without a record instead.
 */
import { observer } from 'mobx-react-lite'
import { buscar } from '#registry'
import { PaginaSinRegistro } from '#ui/paginas/PaginaSinRegistro'
import { useRegistro } from '#ui/paginas/useRegistro'
import { FormularioProveedor } from './FormularioProveedor'

export default observer(function PantallaActualizarProveedor() {
  const proveedor = useRegistro(buscar('RepositorioProveedores'))
  if (!proveedor || typeof proveedor === 'string')
    return (
      <PaginaSinRegistro titulo="Modificar proveedor" estado={proveedor} rutaAlterna="/listar-proveedores" />
    )
  return <FormularioProveedor proveedor={proveedor} />
})
