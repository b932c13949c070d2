import { leerEnteroFlexible, leerRealFlexible, leerTexto } from '#data/database/valores'
import type { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { buscar } from '#registry'

type TipoImpresoraEtiquetas = 'BLUETOOTH' | 'RED' | 'SISTEMA'
export type NivelQr = 'L' | 'M' | 'Q' | 'H'

/** Where this device prints labels, and how they look. */
export interface ConfigEtiquetas {
  readonly tipo: TipoImpresoraEtiquetas
  readonly nombreBluetooth: string
  /** The port through which the system reaches it; empty where none is chosen. */
  readonly direccionBluetooth: string
  readonly ip: string
  readonly puerto: number
  /** Of `TAMANOS`, or `PERSONALIZADO`. */
  readonly claveTamano: string
  readonly anchoMm: number
  readonly altoMm: number
  /** Between two labels of the roll. */
  readonly gapMm: number
  readonly densidad: number
  readonly velocidad: number
  /** The most points that one square of the QR may have. */
  readonly celdaQr: number
  readonly nivelEccQr: NivelQr
  readonly incluirPrecio: boolean
  readonly incluirCodigoBarras: boolean
}

export const PERSONALIZADO = 'personalizado'
export const TAMANOS = [
  { claveTamano: '50x25', anchoMm: 50, altoMm: 25 },
  { claveTamano: '40x25', anchoMm: 40, altoMm: 25 },
  { claveTamano: '30x20', anchoMm: 30, altoMm: 20 },
] as const

function normalizarTipoImpresora(valor: unknown): TipoImpresoraEtiquetas {
  const tipo = leerTexto(valor).trim().toUpperCase()
  return tipo === 'RED' || tipo === 'SISTEMA' ? tipo : 'BLUETOOTH'
}

/** What lies outside is no slip of a finger but another setting: the usual value counts, not the border. */
const entre = (valor: number | undefined, minimo: number, maximo: number, usual: number) =>
  valor !== undefined && valor >= minimo && valor <= maximo ? valor : usual

export const LIMITES_ETIQUETA = { ancho: [10, 200], alto: [5, 200] } as const

/** From what is stored; each odd value gives its own default. */
export function leerConfigEtiquetas(json: Readonly<Record<string, unknown>>): ConfigEtiquetas {
  const entero = (clave: string, minimo: number, maximo: number, usual: number) =>
    entre(leerEnteroFlexible(json[clave]), minimo, maximo, usual)
  const nivel = leerTexto(json.nivelEccQr).toUpperCase()
  return {
    tipo: normalizarTipoImpresora(json.tipo ?? 'SISTEMA'),
    nombreBluetooth: leerTexto(json.nombreBluetooth),
    direccionBluetooth: leerTexto(json.direccionBluetooth),
    ip: leerTexto(json.ip),
    puerto: typeof json.puerto === 'number' ? entero('puerto', 1, 65535, 9100) : 9100,
    claveTamano: leerTexto(json.claveTamano ?? '50x25'),
    anchoMm: entre(leerRealFlexible(json.anchoMm), ...LIMITES_ETIQUETA.ancho, 50),
    altoMm: entre(leerRealFlexible(json.altoMm), ...LIMITES_ETIQUETA.alto, 25),
    gapMm: entre(leerRealFlexible(json.gapMm), 0, 20, 2),
    densidad: entero('densidad', 0, 15, 8),
    velocidad: entero('velocidad', 1, 10, 4),
    celdaQr: entero('celdaQr', 1, 10, 5),
    nivelEccQr: nivel === 'L' || nivel === 'Q' || nivel === 'H' ? nivel : 'M',
    incluirPrecio: json.incluirPrecio === true,
    incluirCodigoBarras: json.incluirCodigoBarras === true,
  }
}

export const configEtiquetas = (p: PreferenciasApp = buscar('PreferenciasApp')): ConfigEtiquetas =>
  leerConfigEtiquetas(p.configEtiquetas)

/** The whole record is stored again, with these fields changed. */
export const cambiarConfigEtiquetas = (cambios: Partial<ConfigEtiquetas>): Promise<void> =>
  buscar('PreferenciasApp').cambiar({ configEtiquetas: { ...configEtiquetas(), ...cambios } })

/** "50", "62.5" */
export const formatearMm = (mm: number): string => (Number.isInteger(mm) ? String(mm) : mm.toFixed(1))

export const medidasEtiqueta = ({ anchoMm, altoMm }: Pick<ConfigEtiquetas, 'anchoMm' | 'altoMm'>): string =>
  `${formatearMm(anchoMm)} x ${formatearMm(altoMm)} mm`
