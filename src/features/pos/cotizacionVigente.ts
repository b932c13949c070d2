import { runInAction } from 'mobx'
import { esVenta, sigueAbierta } from '#business/document/DocumentoVenta'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import type { PestanaVenta } from './PestanaVenta'
import { pestanaDe } from './pestanaDe'

/**
 * Other devices may have gone on with a quote since it came on screen here. Answers whether this document can be saved or charged
 * as it is; `cambiar` puts the other version in its place.
 */
export async function cotizacionVigente(
  pestana: PestanaVenta,
  cambiar: (otra: PestanaVenta) => void,
): Promise<boolean> {
  if (!pestana.edicion) return true
  const { uuid, totales } = pestana
  const guardada = await buscar('ServicioVentas').cargarVentaLocal(uuid)
  const folio = guardada?.folio ?? pestana.documento?.folio ?? ''
  if (guardada && esVenta(guardada)) {
    mostrarAviso(
      'Ventas',
      `La cotización ${folio} ya se cobró${guardada.guardadaAqui ? '' : ' en otro equipo'}.`,
    )
    return false
  }
  if (!guardada || !sigueAbierta(guardada)) {
    runInAction(() => pestana.soltarCotizacion())
    const mensaje = `La cotización ${folio} ya no está abierta: se canceló, o sus artículos se vendieron aparte. Si el cliente los quiere, cóbralos como venta nueva.`
    mostrarAviso('Ventas', mensaje)
    return false
  }
  if (guardada.edicion === pestana.edicion) return true
  const cual = await elegirOpcion(`La cotización ${folio} cambió en otro equipo`, [
    {
      valor: 'otra',
      etiqueta: `Usar la nueva: ${formatearDinero(guardada.total)}`,
      detalle: [guardada.nombreUsuarioCreador, guardada.origenNombre].filter(Boolean).join(' · '),
      icono: 'sync_alt',
    },
    {
      valor: 'esta',
      etiqueta: `Seguir con la que está aquí: ${formatearDinero(totales.total)}`,
      icono: 'request_quote_outlined',
    },
  ])
  if (cual === 'otra') {
    cambiar(pestanaDe(guardada, 'continuar'))
  }
  return cual === 'esta'
}
