/*
 * Turns the stored settings of drawer labels into a complete record, and writes changes back to
 * the preferences. Each read goes through the same parser, so callers get a size within the limits
 * and a plain yes or no for each part of the label, whatever was stored. A change is laid over the
 * record as it reads at that moment.
 */
import { leerRealFlexible } from '#data/database/valores'
import { buscar } from '#registry'

/** The labels of drawers, shelves and boxes: their size, and what stands on them. */
export interface AjustesEtiquetaGaveta {
  readonly anchoMm: number
  readonly altoMm: number
  readonly mostrarUbicacion: boolean
  /** And the vehicles that it fits. */
  readonly mostrarMedida: boolean
  readonly mostrarCodigoFabricante: boolean
  readonly mostrarPrecioPublico: boolean
  readonly mostrarQrReposicion: boolean
}

export const LIMITES_GAVETA = { ancho: [25, 120], alto: [15, 100] } as const

/**
 * Both limits are allowed. A value outside gives the usual one, not the nearest limit: a width of
 * 130 reads as 60, not 120.
 */
const entre = (valor: unknown, [minimo, maximo]: readonly [number, number], usual: number) => {
  const mm = leerRealFlexible(valor)
  return mm !== undefined && mm >= minimo && mm <= maximo ? mm : usual
}

/**
 * A missing or odd value shows the part, since only a stored `false` hides it. The public price is
 * the other way round: it needs a stored `true`.
 */
export const leerAjustesEtiquetaGaveta = (
  json: Readonly<Record<string, unknown>>,
): AjustesEtiquetaGaveta => ({
  anchoMm: entre(json.anchoMm, LIMITES_GAVETA.ancho, 60),
  altoMm: entre(json.altoMm, LIMITES_GAVETA.alto, 30),
  mostrarUbicacion: json.mostrarUbicacion !== false,
  mostrarMedida: json.mostrarMedida !== false,
  mostrarCodigoFabricante: json.mostrarCodigoFabricante !== false,
  mostrarPrecioPublico: json.mostrarPrecioPublico === true,
  mostrarQrReposicion: json.mostrarQrReposicion !== false,
})

export const ajustesGaveta = (): AjustesEtiquetaGaveta =>
  leerAjustesEtiquetaGaveta(buscar('PreferenciasApp').configGaveta)

export const cambiarAjustesGaveta = (cambios: Partial<AjustesEtiquetaGaveta>): Promise<void> =>
  buscar('PreferenciasApp').cambiar({ configGaveta: { ...ajustesGaveta(), ...cambios } })
