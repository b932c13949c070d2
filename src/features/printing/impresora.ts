import type { Ajustes } from '#data/settings/ajustes'
import type { FamiliaCabeza } from './escpos'

export const FAMILIAS: readonly { valor: FamiliaCabeza; etiqueta: string }[] = [
  { valor: 'GENERAL', etiqueta: 'General (sin comandos)' },
  { valor: 'EPSON', etiqueta: 'Epson y compatibles' },
  { valor: 'POS80', etiqueta: 'POS-80 / Xprinter / ELEGATE' },
  { valor: 'TERMICA', etiqueta: 'Térmica genérica (calentamiento)' },
]

interface PerfilTexto {
  readonly valor: string
  readonly etiqueta: string
  readonly detalle: string
  /** In a line of the narrow paper. */
  readonly letras: 28 | 32
  /** Lines of paper that come out after the last one. */
  readonly avance: number
}

const PERFIL_GENERAL: PerfilTexto = {
  valor: 'GENERIC_ESC_POS',
  etiqueta: 'Genérico ESC/POS',
  detalle: 'Perfil recomendado para la mayoría de impresoras Bluetooth',
  letras: 32,
  avance: 3,
}

/** How printers differ in their own letters. */
export const PERFILES_TEXTO: readonly PerfilTexto[] = [
  PERFIL_GENERAL,
  {
    valor: 'EPSON_TM_M30',
    etiqueta: 'Epson TM-m30',
    detalle: 'Ajuste de texto optimizado para línea TM-m30',
    letras: 32,
    avance: 4,
  },
  {
    valor: 'EPSON_TM_P20',
    etiqueta: 'Epson TM-P20',
    detalle: 'Ajuste compacto para impresoras portátiles TM-P20',
    letras: 28,
    avance: 2,
  },
  {
    valor: 'XPRINTER_GENERIC',
    etiqueta: 'XPrinter genérico',
    detalle: 'Compatibilidad para equipos XPrinter ESC/POS',
    letras: 32,
    avance: 4,
  },
]

export const perfilTexto = ({ impresoraDriverPerfil }: Ajustes): PerfilTexto =>
  PERFILES_TEXTO.find(({ valor }) => valor === impresoraDriverPerfil.trim().toUpperCase()) ?? PERFIL_GENERAL

export const caracteresPorLinea = (p: Ajustes): number =>
  p.impresoraAnchoMm === 80 ? 48 : perfilTexto(p).letras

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

/** Nobody has chosen a printer on this device yet, or not which one. */
export const faltaImpresora = (p: Ajustes): boolean =>
  p.impresoraTipo === '' ||
  (p.impresoraTipo === 'BLUETOOTH' && !p.impresoraDireccion) ||
  (p.impresoraTipo === 'RED' && !p.impresoraIp)
