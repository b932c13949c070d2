import { observer } from 'mobx-react-lite'
import { abrirFormularioArticulo } from '#features/catalogue/puertas'
import { EncabezadoPagina } from '#ui/EncabezadoPagina'
import { obtenerControladorVenta } from '../puertas'
import { VistaVenta } from './VistaVenta'

/** The page of the till; the shell's tab shows the same one. */
const PantallaVenta = observer(() => {
  const caja = obtenerControladorVenta()
  const { documento } = caja.actual
  const nuevoProducto = async () => {
    const articulo = await abrirFormularioArticulo({ precarga: { nombre: caja.buscador.texto } })
    if (articulo) await caja.buscador.elegir(articulo)
  }
  return (
    <>
      <EncabezadoPagina
        titulo={documento?.folio.trim() || 'Nueva venta'}
        icono="point_of_sale"
        acciones={[
          { icono: 'cleaning_services_outlined', etiqueta: 'Limpiar', alPresionar: caja.limpiarVenta },
          { icono: 'add', etiqueta: 'Nuevo producto', estilo: 'destacado', alPresionar: nuevoProducto },
        ]}
      />
      <VistaVenta caja={caja} />
    </>
  )
})

export default PantallaVenta
