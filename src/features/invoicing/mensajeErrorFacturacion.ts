import { ErrorApi, estaRechazado, mensajeDeError, mensajeErrorApi } from '#data/cloud/errores'
import { leerObjeto, leerTexto } from '#data/database/valores'

const MENSAJES: Readonly<Record<string, string>> = {
  sat_validation: 'Validación SAT rechazó el comprobante',
  efos_blocked: 'RFC en lista negra EFOS/EDOS (Art. 69-B). No se permite facturar.',
  folio_sin_saldo: 'Sin folios disponibles para timbrar',
  csd_missing: 'Falta certificado CSD en facturación',
  csd_expired: 'El CSD está vencido en facturación',
  csd_password_invalid: 'Contraseña del CSD incorrecta en facturación',
  csd_rfc_mismatch: 'El CSD no corresponde al RFC emisor',
  stamp_queue_full: 'Cola de timbrado llena; intente más tarde',
  stamp_queue_timeout: 'Tiempo de espera en cola de timbrado',
  rate_limited: 'Demasiadas solicitudes; espere e intente de nuevo',
  pac_error: 'Error del PAC al timbrar',
  pac_unavailable: 'PAC no disponible',
  cancel_pac_mismatch: 'No se puede cancelar: PAC distinto',
  idempotency_key_required: 'Falta identificador de la operación',
  idempotency_key_invalid: 'Identificador de la operación inválido',
  idempotency_in_progress: 'Timbrado en curso; espere e intente de nuevo',
  idempotency_conflict: 'La misma operación se envió con datos distintos',
}

/** Why no invoice was made, with what the tax authority itself said. */
export function mensajeErrorFacturacion(error: ErrorApi): string {
  const { codigo } = error
  if (!codigo || error.causa || error.falla) return mensajeErrorApi(error)
  const general = Object.hasOwn(MENSAJES, codigo)
    ? MENSAJES[codigo]!
    : 'No se pudo completar la operación de facturación'
  const dicho = leerTexto(leerObjeto(error.cuerpo).mensaje).trim()
  if (!dicho) return general
  return codigo === 'sat_validation' ? `${general}: ${dicho}` : dicho
}

/** Whether the receiver stands on the tax authority's list of false invoices. */
export const esBloqueoEfos = (error: ErrorApi): boolean =>
  error.codigo === 'efos_blocked' || mensajeErrorFacturacion(error).includes('69-B')

/** With these nothing was stamped, whatever status they come with. */
const SIN_TIMBRAR =
  /^(csd_|sat_validation|efos_blocked|folio_sin_saldo|stamp_queue_full|rate_limited|idempotency_key_)/

/** Certainly no invoice was made of it. After any other failure there may be one. */
export const quedoSinTimbrar = (error: unknown): boolean =>
  estaRechazado(error) || (error instanceof ErrorApi && SIN_TIMBRAR.test(error.codigo))

/** The same of any failure on the way. */
export const mensajeFalla = (error: unknown): string =>
  error instanceof ErrorApi ? mensajeErrorFacturacion(error) : mensajeDeError(error)
