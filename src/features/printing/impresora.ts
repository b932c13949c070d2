import type { Ajustes } from '#data/settings/ajustes'
import type { FamiliaCabeza } from './escpos'

export const FAMILIAS: readonly { valor: FamiliaCabeza; etiqueta: string }[] = [
  { valor: 'GENERAL', etiqueta: 'General (sin comandos)' },
  { valor: 'EPSON', etiqueta: 'Epson y compatibles' },
  { valor: 'POS80', etiqueta: 'POS-80 / Xprinter / ELEGATE' },
  { valor: 'TERMICA', etiqueta: 'Térmica genérica (calentamiento)' },
]

export const caracteresPorLinea = (anchoMm: number, perfil: string): number =>
  anchoMm === 80 ? 48 : perfil.trim().toUpperCase() === 'EPSON_TM_P20' ? 28 : 32

/** An IPv4 address, or the name of a device of the network. */
export function esHostValido(texto: string): boolean {
  const host = texto.trim()
  const numeros = /^(\d{1,3})\.(\d{1,3})\.(\d{1,3})\.(\d{1,3})$/.exec(host)
  if (numeros) return numeros.slice(1).every(numero => Number(numero) < 256)
  return /^[a-z\d]([a-z\d\-.]*[a-z\d])?$/i.test(host)
}

/** The system's printer gets our own bytes, as a thermal one wants them, and not a page. */
export const esSistemaDirecto = (p: Ajustes) =>
  p.impresoraTipo === 'SISTEMA' && p.impresoraWindowsDirecto && p.impresoraSistemaTicketNombre !== ''

/** Until somebody chooses, whatever we drive ourselves cuts its paper. */
export const autocorteEfectivo = (p: Ajustes): boolean =>
  p.impresoraAutocorte ?? (p.impresoraTipo !== 'SISTEMA' || esSistemaDirecto(p))

/** Nobody has chosen a printer on this device yet. */
export const faltaImpresora = (p: Ajustes): boolean =>
  p.impresoraTipo === 'BLUETOOTH' ? !p.impresoraDireccion : p.impresoraTipo === 'RED' && !p.impresoraIp
