import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { BotonIcono } from '#ui/campos/BotonIcono'
import { FichaFiltro } from '#ui/listas/FichaFiltro'
import { FilaLista } from '#ui/listas/FilaLista'
import { PaginaLista } from '#ui/listas/PaginaLista'
import { formatearDinero } from '#ui/textos/formato'
import { eliminarProveedor, fijarOculto } from './accionesProveedor'
import { ControladorListaProveedores } from './ControladorListaProveedores'

/** For tidying up: hides and deletes without asking each time. */
export default observer(function PantallaEliminarProveedores() {
  const c = useControlador('ControladorDepuracionProveedores', () => new ControladorListaProveedores())
  return (
    <PaginaLista
      lista={c.lista}
      titulo="Eliminar / Ocultar Proveedores"
      icono="local_shipping_outlined"
      registros={['proveedor', 'proveedores']}
      pista="Buscar por nombre, teléfono, contacto o RFC"
      controles={
        <FichaFiltro
          etiqueta="Mostrar ocultos"
          icono="visibility_off"
          activo={c.verOcultos}
          alCambiar={c.fijarVerOcultos}
        />
      }
      nombre={({ nombre }) => nombre}
      dibujar={proveedor => (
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
                alPresionar={() => eliminarProveedor(proveedor)}
              />
            </>
          }
        />
      )}
      vacio={{ icono: 'local_shipping_outlined', titulo: 'No hay proveedores', mensaje: 'Nada que depurar.' }}
    />
  )
})
