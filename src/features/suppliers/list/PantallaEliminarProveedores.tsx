import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { BotonIcono } from '#ui/campos/BotonIcono'
import { FilaLista } from '#ui/listas/FilaLista'
import { PaginaLista } from '#ui/listas/PaginaLista'
import { formatearDinero } from '#ui/textos/formato'
import type { Proveedor } from '../Proveedor'
import { eliminar, fijarOculto } from './accionesProveedor'
import { nuevaListaProveedores } from './nuevaListaProveedores'

const dibujar = (proveedor: Proveedor) => (
  <FilaLista
    icono={proveedor.oculto ? 'visibility_off_outlined' : 'local_shipping_outlined'}
    titulo={proveedor.nombre}
    datos={[proveedor.oculto && 'Oculto', `Deuda: ${formatearDinero(proveedor.deuda)}`]}
    final={
      <>
        <BotonIcono
          icono="visibility_off"
          etiqueta="Ocultar"
          deshabilitado={proveedor.oculto}
          alPresionar={() => fijarOculto(proveedor, true)}
        />
        <BotonIcono
          icono="delete_forever"
          etiqueta="Eliminar permanente"
          alPresionar={() => eliminar(proveedor)}
        />
      </>
    }
  />
)

/** For tidying up: hides and deletes without asking each time. */
export default observer(function PantallaEliminarProveedores() {
  const lista = useControlador('DepuracionProveedores', nuevaListaProveedores)
  return (
    <PaginaLista
      lista={lista}
      titulo="Eliminar / Ocultar Proveedores"
      icono="local_shipping_outlined"
      registros={['proveedor', 'proveedores']}
      pista="Buscar por nombre, teléfono, contacto o RFC"
      nombre={({ nombre }) => nombre}
      dibujar={dibujar}
      vacio={{ titulo: 'No hay proveedores', mensaje: 'Nada que depurar.' }}
    />
  )
})
