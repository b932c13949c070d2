/*
 * Puts the form for a payment on one sale beside that sale's payment history. useRegistro yields
 * the sale, nothing, or a string: nothing redirects to /cobranza/abonar, keeping the `cliente` of
 * the query as `id`, and a string becomes the state of a page without a record. Both columns and
 * the header actions are built from the same sale, and its uuid as key mounts them afresh for
 * another one.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { reemplazarRuta } from '#nav/routes/navegador'
import { useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { useRegistro } from '#ui/pages/useRegistro'
import { accionesPago, HistorialPagos, RegistrarPago } from './PagoDeVenta'

const TITULO = { titulo: 'Abonos de venta', icono: 'payments_outlined' }

/** Whoever comes without a sale chooses one among those of a customer. */
function ElegirVenta() {
  const { cliente } = useRuta().consulta
  useEffect(() => {
    void reemplazarRuta('/cobranza/abonar', { consulta: cliente ? { id: cliente } : {} })
  }, [cliente])
  return null
}

/** What was paid on one sale, and what comes in now. */
export default observer(function PantallaAbonosVenta() {
  const venta = useRegistro(buscar('ListaVentas'))
  const uuid = typeof venta === 'object' ? venta.idUuid : ''
  useEffect(() => {
    // Fetches the receipt's PDF module ahead of its use, once there is a sale.
    if (uuid) void import('#features/documents/pdfComprobanteAbono')
  }, [uuid])
  if (!venta) return <ElegirVenta />
  if (typeof venta === 'string')
    return <PaginaSinRegistro {...TITULO} estado={venta} rutaAlterna="/cobranza" />
  return (
    <PaginaColumnas
      key={uuid}
      {...TITULO}
      acciones={accionesPago(venta)}
      columna1={<RegistrarPago venta={venta} />}
      columna2={<HistorialPagos venta={venta} />}
    />
  )
})
