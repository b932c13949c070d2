/*
 * Asks the cloud about a sale's invoice and shows the answer, or has a lost invoice file
 * recovered. A query does more than display: a changed state is applied to the sale, and a
 * cancelled invoice also sets off the return of its added VAT. Both entry points run under a
 * progress dialog and report failures in an error dialog.
 */
import { type DetalleVenta, folioCfdiTexto } from '#business/document/DocumentoVenta'
import { quedoAMedias } from '#business/invoice/tieneFactura'
import { buscar } from '#registry'
import { avisarHecho, avisoError, mostrarDialogoAviso } from '#ui/dialogs/avisos'
import { ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { ApiFacturacion } from './ApiFacturacion'
import { mensajeFalla } from './mensajeErrorFacturacion'
import { devolverIvaAgregado, textoIvaDevuelto } from './stamp/cobrarIvaAgregado'
import { aplicarFactura, hallarFactura } from './stamp/timbrarVenta'
import { refrescarXmlFactura } from './xmlFactura'

const ESTADOS: Readonly<Record<string, string>> = {
  PENDIENTE: 'CFDI pendiente',
  TIMBRADA: 'CFDI timbrada',
  CANCELADA: 'CFDI cancelada',
  ERROR: 'CFDI error',
}

/**
 * A state that isn't in the table shows in capitals as it came; an empty one stays empty, and the
 * dialog then says "sin factura".
 */
const etiquetaEstadoCfdi = (estado: string): string =>
  ESTADOS[estado.trim().toUpperCase()] ?? estado.trim().toUpperCase()

/** What the cloud says of a sale's invoice now; this device then knows it, too. */
export async function verEstadoCfdi(venta: DetalleVenta): Promise<void> {
  try {
    // The fiscal folio this device already has; empty where it knows of no invoice.
    const conocida = venta.uuidCfdi.trim()
    const factura = await ejecutarConProgreso('Consultando factura…', async () => {
      const dicha = await ApiFacturacion.consultar(venta.idUuid)
      // Only a sale without a folio here goes through `hallarFactura`. Where that finds nothing,
      // the cloud's own answer is used.
      return (!conocida && (await hallarFactura(venta, dicha))) || dicha
    })
    // An answer that doesn't say how it stands takes nothing from a stamped invoice.
    if (
      conocida &&
      factura.uuid &&
      factura.estado.trim() &&
      factura.estado.toUpperCase() !== venta.estadoFactura.toUpperCase()
    )
      await aplicarFactura(venta, factura)
    // Without a fiscal folio there is no invoice whose VAT could go back, whatever the state says.
    const cancelada = factura.uuid && factura.estado.toUpperCase() === 'CANCELADA'
    // The folio is taken from the answer because the sale in hand may not have it yet.
    const iva = cancelada ? await devolverIvaAgregado({ ...venta, uuidCfdi: factura.uuid }) : undefined
    // For the same reason an invoice unknown until now is named by the series and folio of the
    // answer.
    const folio = folioCfdiTexto(
      conocida ? venta : { ...venta, serieFactura: factura.serie, folioCfdi: factura.folio },
    )
    // Empty parts drop out, so the dialog has between two and six lines. The sale is read again
    // from the list for the last one, since `venta` is still as it was before the steps above.
    await mostrarDialogoAviso(
      `Venta ${venta.folio}`,
      [
        folio && `Factura ${folio}`,
        `UUID: ${factura.uuid || '(sin UUID — aún no timbrada)'}`,
        `Estado: ${etiquetaEstadoCfdi(factura.estado) || 'sin factura'}`,
        factura.detalle && `SAT: ${factura.detalle}`,
        iva && textoIvaDevuelto(iva),
        quedoAMedias(buscar('ListaVentas').porUuid(venta.idUuid) ?? venta) &&
          'Falta terminarla: elige "Facturar" en esta venta.',
      ]
        .filter(Boolean)
        .join('\n'),
    )
  } catch (error) {
    await avisoError(mensajeFalla(error), { titulo: 'Factura', error })
  }
}

/** Brings back an invoice whose file was lost. */
export async function recuperarCfdiVenta(venta: DetalleVenta): Promise<void> {
  const titulo = 'Factura SAT'
  try {
    const { mensaje, uuid } = await ejecutarConProgreso('Recuperando CFDI…', async () => {
      const hecha = await ApiFacturacion.recuperar(venta.idUuid)
      // Part of the same progress step, so success is announced only after the file was refreshed
      // too.
      await refrescarXmlFactura(venta, hecha.uuid)
      return hecha
    })
    // The cloud's own message goes first; without it the folio is shown, from the answer or else
    // from the sale.
    avisarHecho(mensaje || `CFDI recuperado (${uuid || venta.uuidCfdi})`, titulo)
  } catch (error) {
    await avisoError(mensajeFalla(error), { titulo, error })
  }
}
