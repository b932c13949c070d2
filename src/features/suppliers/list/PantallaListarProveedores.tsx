import { observer } from 'mobx-react-lite'
import { accionesReporte } from '#features/documents/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { MenuMasOpciones } from '#ui/dialogos/MenuMasOpciones'
import { FichaFiltro } from '#ui/listas/FichaFiltro'
import { FilaLista } from '#ui/listas/FilaLista'
import { PaginaLista } from '#ui/listas/PaginaLista'
import { formatearDinero } from '#ui/textos/formato'
import type { Proveedor } from '../Proveedor'
import { confirmarYEliminar, confirmarYOcultar, fijarOculto } from './accionesProveedor'
import { ControladorListaProveedores } from './ControladorListaProveedores'
import { reporteProveedores } from './reporteProveedores'

const modificar = ({ idUuid }: Proveedor) => abrirRuta('/actualizar-proveedor', { consulta: { id: idUuid } })
const verDeuda = ({ idUuid }: Proveedor) => abrirRuta('/deuda-proveedor', { consulta: { id: idUuid } })

const Fila = observer(({ proveedor }: { proveedor: Proveedor }) => {
  const { nombre, telefono, contacto, rfc, direccion, deuda, oculto } = proveedor
  return (
    <FilaLista
      icono={oculto ? 'visibility_off_outlined' : 'local_shipping_outlined'}
      titulo={nombre}
      datos={[oculto && 'Oculto', telefono || 'Sin teléfono', contacto, rfc && `RFC: ${rfc}`, direccion]}
      cifra={deuda > 0 && formatearDinero(deuda)}
      estado={deuda > 0 ? 'Deuda' : 'Sin deuda'}
      tono={deuda > 0 ? 'aviso' : 'normal'}
      final={
        <MenuMasOpciones
          etiqueta={`Acciones de ${nombre}`}
          opciones={[
            { icono: 'edit_outlined', etiqueta: 'Modificar', alPresionar: () => modificar(proveedor) },
            { icono: 'request_quote_outlined', etiqueta: 'Deuda', alPresionar: () => verDeuda(proveedor) },
            oculto
              ? {
                  icono: 'visibility',
                  etiqueta: 'Restaurar',
                  alPresionar: () => fijarOculto(proveedor, false),
                }
              : {
                  icono: 'visibility_off',
                  etiqueta: 'Ocultar',
                  alPresionar: () => confirmarYOcultar(proveedor),
                },
            {
              icono: 'delete_outline',
              etiqueta: 'Eliminar permanentemente',
              separadorAntes: true,
              alPresionar: () => confirmarYEliminar(proveedor),
            },
          ]}
        />
      }
    />
  )
})

export default observer(function PantallaListarProveedores() {
  const c = useControlador('ControladorListaProveedores', () => new ControladorListaProveedores())
  const nuevo = () => abrirRuta('/agregar-proveedor')
  return (
    <PaginaLista
      lista={c.lista}
      titulo="Proveedores"
      icono="local_shipping_outlined"
      registros={['proveedor', 'proveedores']}
      pista="Buscar por nombre, teléfono, contacto o RFC"
      acciones={[
        { icono: 'person_add_alt_1', etiqueta: 'Nuevo proveedor', estilo: 'principal', alPresionar: nuevo },
        ...accionesReporte(() => reporteProveedores(c.lista.visibles)),
      ]}
      atajos={[{ tecla: 'F4', accion: nuevo, etiqueta: 'Nuevo proveedor' }]}
      controles={
        <FichaFiltro
          etiqueta="Mostrar ocultos"
          icono="visibility_off"
          activo={c.verOcultos}
          alCambiar={c.fijarVerOcultos}
        />
      }
      nombre={({ nombre }) => nombre}
      dibujar={proveedor => <Fila proveedor={proveedor} />}
      alAbrir={modificar}
      pie={proveedores => {
        const total = proveedores.reduce((suma, { deuda }) => suma + Math.max(0, deuda), 0)
        return total > 0 && `Deuda ${formatearDinero(total)}`
      }}
      vacio={{
        icono: 'local_shipping_outlined',
        titulo: 'No hay proveedores',
        mensaje: 'Registra tu primer proveedor para usarlo en compras, pedidos y pagos.',
        textoBoton: 'Nuevo proveedor',
        alPulsar: nuevo,
      }}
    />
  )
})
