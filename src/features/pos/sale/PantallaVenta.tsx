/*
 * Sets the header with its actions above the sale view, both working on one controller. Clearing
 * the sale is offered without condition; expense, customer screen and new product each depend on a
 * check made while the page is drawn.
 */
import { observer } from 'mobx-react-lite'
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { abrirPantallaCliente, haySegundaPantalla } from '#features/devices/puertas'
import { registrarGasto } from '#features/sales/puertas'
import { SinConexion } from '#features/sync-status/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { obtenerControladorVenta } from '../puertas'
import { VistaVenta } from './VistaVenta'

/** The page of the till; the shell's tab shows the same one. */
const PantallaVenta = observer(() => {
  // Its limpiarVenta is handed to the header without its object, so that method must stay bound to
  // the controller.
  const caja = obtenerControladorVenta()
  // A ticket may have no document, and a document a folio of spaces. In either case the title
  // reads "Nueva venta".
  const { documento } = caja.actual
  return (
    <>
      <EncabezadoPagina
        titulo={documento?.folio.trim() || 'Nueva venta'}
        icono="point_of_sale"
        aviso={<SinConexion />}
        acciones={[
          { icono: 'cleaning_services_outlined', etiqueta: 'Limpiar', alPresionar: caja.limpiarVenta },
          puedeCobrar() && { icono: 'money_off', etiqueta: 'Gasto', alPresionar: registrarGasto },
          haySegundaPantalla() && {
            icono: 'tv',
            etiqueta: 'Pantalla del cliente',
            alPresionar: abrirPantallaCliente,
          },
          puedeEditarArticulos() && {
            icono: 'add',
            etiqueta: 'Nuevo producto',
            estilo: 'destacado' as const,
            // The arrow keeps buscador as the owner of the call and passes on no argument of the
            // press.
            alPresionar: () => caja.buscador.crearArticulo(),
          },
        ]}
      />
      <VistaVenta caja={caja} />
    </>
  )
})

export default PantallaVenta
