import type { Ajustes } from '#data/settings/ajustes'
import type { FamiliaCabeza } from './escpos'

/** How a printer writes plain text. */
export interface PerfilDriver {
  readonly codigo: string
  readonly titulo: string
  readonly descripcion: string
}

export const PERFILES: readonly [PerfilDriver, ...PerfilDriver[]] = [
  {
    codigo: 'GENERIC_ESC_POS',
    titulo: 'Genérico ESC/POS',
    descripcion: 'Perfil recomendado para la mayoría de impresoras Bluetooth',
  },
  {
    codigo: 'EPSON_TM_M30',
    titulo: 'Epson TM-m30',
    descripcion: 'Ajuste de texto optimizado para línea TM-m30',
  },
  {
    codigo: 'EPSON_TM_P20',
    titulo: 'Epson TM-P20',
    descripcion: 'Ajuste compacto para impresoras portátiles TM-P20',
  },
  {
    codigo: 'XPRINTER_GENERIC',
    titulo: 'XPrinter genérico',
    descripcion: 'Compatibilidad para equipos XPrinter ESC/POS',
  },
]

export const perfilDriver = (codigo: string): PerfilDriver =>
  PERFILES.find(perfil => perfil.codigo === codigo.trim().toUpperCase()) ?? PERFILES[0]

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
