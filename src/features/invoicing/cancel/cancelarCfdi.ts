/*
 * Cancels the invoice of a sale, or the payment complement of one of its payments. Both ask for
 * the motive first, then for consent, and only then send the request under a key built from what
 * is being cancelled and why. For a sale, the answer is also written to this device and, once the
 * cancellation is accepted, the VAT added for the invoice is given back. Failures end in an error
 * dialog and aren't thrown to the caller.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import type { AbonoVenta } from '#business/document/AbonoVenta'
import { type DetalleVenta, esDeCinta, estaTimbrada, nombrarVenta } from '#business/document/DocumentoVenta'
import { ClaveIntento } from '#data/cloud/ClaveIntento'
import { complementoTimbrado } from '#features/sales/changes/puertas'
import { buscar } from '#registry'
import { avisarHecho, avisoAdvertencia, avisoError } from '#ui/dialogs/avisos'
import { ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { ApiFacturacion, type CancelacionCfdi } from '../ApiFacturacion'
import { mensajeFalla } from '../mensajeErrorFacturacion'
import { devolverIvaAgregado, textoIvaDevuelto } from '../stamp/cobrarIvaAgregado'
import { aplicarFactura } from '../stamp/timbrarVenta'
import { pedirMotivoCancelacion } from './DialogoCancelarCfdi'

/**
 * A fiscal folio of 36 characters shows as its first 8 and an ellipsis; 13 or fewer stay whole.
 */
const corto = (folioFiscal: string) => (folioFiscal.length > 13 ? `${folioFiscal.slice(0, 8)}…` : folioFiscal)

/** Who may cancel a sale may cancel its invoice; others need consent. */
const pedirConsentimiento = (documento: string, { motivo }: CancelacionCfdi, folioFiscal: string) =>
  pedirPermiso('acc.ventas.cancelar', {
    titulo: 'Cancelar CFDI',
    lineas: [`Cancelar CFDI ${documento}`, `Motivo ${motivo} · Folio ${corto(folioFiscal)}`],
  })

/**
 * Motive and replacing folio are part of what identifies the attempt, so the same folio with
 * another motive is a different one. The key travels as the idempotency key of the request.
 */
const intentoDe = (prefijo: string, folioFiscal: string, { motivo, folioSustitucion }: CancelacionCfdi) =>
  new ClaveIntento(prefijo, folioFiscal, motivo, folioSustitucion)

/**
 * Tells the user, before anything is sent, what becomes of the sale once its invoice is gone.
 */
function loQueQueda(venta: DetalleVenta): string {
  // Goes first: lines of a tape can be invoiced again, while the texts below say that a sale must
  // be cancelled and charged anew.
  if (esDeCinta(venta)) return 'Sus renglones siguen en la cinta: se pueden corregir y facturar otra vez.'
  const queda = venta.saldoPendiente > 0 ? 'La venta sigue a crédito' : 'La venta queda cobrada'
  return `${queda}, sin factura. Para facturarla otra vez habrá que cancelarla y cobrarla de nuevo.`
}

/** Cancels a sale's invoice before the tax authority. The sale itself stays. */
export async function cancelarCfdiVenta(venta: DetalleVenta): Promise<void> {
  const titulo = 'Factura'
  if (!estaTimbrada(venta))
    return avisoAdvertencia('Solo se puede cancelar un CFDI en estado timbrada.', { titulo })
  // The tax authority refuses it as well.
  if (venta.abonos.some(complementoTimbrado))
    return avisoAdvertencia(
      'Tiene pagos con complemento timbrado: cancélalos primero en «Abonos / Cobrar».',
      {
        titulo,
      },
    )
  const documento = nombrarVenta(venta)
  const folioFiscal = venta.uuidCfdi
  const cancelacion = await pedirMotivoCancelacion(nombrarVenta(venta), folioFiscal, loQueQueda(venta))
  // Consent comes after the motive because its text shows it. A closed dialog skips the question,
  // and either way out leaves `permiso` falsy.
  const permiso = cancelacion && (await pedirConsentimiento(documento, cancelacion, folioFiscal))
  if (!permiso) return
  try {
    // Whoever was to receive it may refuse: then it holds again, and can be cancelled once more.
    const intento = intentoDe('venta-factura-cancelar', folioFiscal, cancelacion)
    const hecha = await ejecutarConProgreso('Cancelando factura…', () =>
      intento.usar(clave => ApiFacturacion.cancelar(venta.idUuid, cancelacion, clave)),
    )
    // The new state is recorded whether or not the cancellation was accepted already, and before
    // any VAT is handled.
    await aplicarFactura(venta, hecha)
    // An answer without a state counts as accepted, since `ApiFacturacion.cancelar` fills in
    // "cancelada"; any other state means it is still waiting.
    const aceptada = hecha.estado.trim().toUpperCase() === 'CANCELADA'
    // Until then the invoice holds, and with it all that it asks of the customer.
    const iva = aceptada ? await devolverIvaAgregado(venta, permiso.constancia) : undefined
    // Without VAT handled, the notice says that acceptance is pending.
    const sigue = iva ? textoIvaDevuelto(iva) : 'Falta que el SAT la acepte'
    const partes = [`Motivo ${cancelacion.motivo}`, documento, sigue]
    avisarHecho(partes.filter(Boolean).join(' · '), 'Cancelación enviada')
  } catch (error) {
    await avisoError(mensajeFalla(error), { titulo, error })
  }
}

/** Cancels the complement of a payment. */
export async function cancelarComplementoPago(
  { idUuid, uuidCfdiPago }: AbonoVenta,
  folio: string,
): Promise<void> {
  const documento = `complemento de la venta ${folio}`
  const cancelacion = await pedirMotivoCancelacion(`Abono a ${folio}`, uuidCfdiPago)
  // Closing the dialog or being refused consent ends it before any request.
  if (!cancelacion || !(await pedirConsentimiento(documento, cancelacion, uuidCfdiPago))) return
  try {
    const intento = intentoDe('abono-cfdi-p-cancelar', uuidCfdiPago, cancelacion)
    await ejecutarConProgreso('Cancelando complemento…', () =>
      intento.usar(clave => ApiFacturacion.cancelarComplemento(idUuid, cancelacion, clave)),
    )
    // The answer brings no state to write down here, so a forced synchronisation is started. It
    // isn't awaited: the notice appears at once.
    void buscar('ServicioSincronizacion').sincronizar({ forzar: true })
    avisarHecho(`Motivo ${cancelacion.motivo}`, 'Cancelación enviada')
  } catch (error) {
    await avisoError(mensajeFalla(error), { titulo: 'Complemento de pago', error })
  }
}
