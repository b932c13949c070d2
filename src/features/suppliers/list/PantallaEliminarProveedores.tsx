/*
 * Lists suppliers with the buttons for hiding and deleting right on the row, for going through
 * many at once. The list controller does the searching, and `depuradorProveedores` supplies the
 * buttons and what they do. The balance stands beside the name, so what is still owed shows before
 * anyone is removed.
 */
import { observer } from 'mobx-react-lite'
import { textoSaldo } from '#business/supplier/saldoProveedor'
import { useControlador } from '#nav/routes/pagina'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { depuradorProveedores } from './depuradorProveedores'
import { nuevaListaProveedores } from './nuevaListaProveedores'

/** For tidying up: hides and deletes without asking each time. */
export default observer(function PantallaEliminarProveedores() {
  // Kept under a name of its own, apart from the controller of the ordinary listing, and started
  // without a filter.
  const lista = useControlador('DepuracionProveedores', () => nuevaListaProveedores())
  return (
    <PaginaLista
      lista={lista}
      titulo="Eliminar / Ocultar Proveedores"
      icono="local_shipping_outlined"
      registros={['proveedor', 'proveedores']}
      pista="Buscar por nombre, teléfono, contacto o RFC"
      nombre={({ nombre }) => nombre}
      dibujar={proveedor => (
        <FilaLista
          icono={proveedor.oculto ? 'visibility_off_outlined' : 'local_shipping_outlined'}
          titulo={proveedor.nombre}
          datos={[proveedor.oculto && 'Oculto', textoSaldo(proveedor.deuda)]}
          botones={depuradorProveedores.botones(proveedor)}
          botonesFijos
        />
      )}
      vacio={{ titulo: 'No hay proveedores', mensaje: 'Nada que depurar.' }}
    />
  )
})
