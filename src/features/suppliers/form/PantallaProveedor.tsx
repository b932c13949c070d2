/*
 * Lets `PaginaRegistro` find the supplier in the list and draws the form for changing him once it
 * hands one over, with routes for adding one and for going back.
 */
import { buscar } from '#registry'
import { PaginaRegistro } from '#ui/pages/PaginaRegistro'
import { FormularioProveedor } from './FormularioProveedor'

export default function PantallaProveedor() {
  return (
    <PaginaRegistro
      titulo="Modificar proveedor"
      lista={buscar('ListaProveedores')}
      rutaNuevo="/agregar-proveedor"
      rutaAlterna="/listar-proveedores"
    >
      {proveedor => <FormularioProveedor proveedor={proveedor} />}
    </PaginaRegistro>
  )
}
