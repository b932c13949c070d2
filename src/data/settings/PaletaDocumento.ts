/** Colours of printed documents, 0xAARRGGBB. */
export interface PaletaDocumento {
  readonly clave: string
  readonly nombre: string
  readonly colorPrincipal: number
  readonly colorAcento: number
}

/**
 * All palettes have the same main colour, so they differ only in key, name and accent.
 */
const paleta = (clave: string, nombre: string, colorAcento: number): PaletaDocumento => ({
  clave,
  nombre,
  colorPrincipal: 0xff0b1f3a,
  colorAcento,
})

const naranja = paleta('naranja', 'Naranja', 0xfff15a24)

export const paletas: readonly PaletaDocumento[] = [
  naranja,
  paleta('verde', 'Verde', 0xff2e7d32),
  paleta('azul', 'Azul', 0xff1565c0),
  paleta('rojo', 'Rojo', 0xffc62828),
  paleta('teal', 'Teal', 0xff00897b),
  paleta('morado', 'Morado', 0xff6a1b9a),
  paleta('ambar', 'Ámbar', 0xfff9a825),
  paleta('gris', 'Gris corporativo', 0xff546e7a),
]

/**
 * Each value must be the key of an entry in `paletas`. The type is a plain string, so a misspelt
 * one would quietly give orange.
 */
const paletaPorGiro: Record<string, string> = {
  farmacia: 'verde',
  estetica: 'verde',
  informatica: 'azul',
  papeleria: 'azul',
  estacionamiento: 'azul',
  ferreteria: 'rojo',
  refaccionaria: 'rojo',
  central_abasto: 'teal',
  ropa: 'morado',
  muebleria: 'morado',
}

/**
 * Takes any type, and what isn't text finds no palette.
 */
const limpiar = (texto: unknown) => (typeof texto === 'string' ? texto.trim().toLowerCase() : '')

export const paletaPorClave = (clave: unknown) => paletas.find(p => p.clave === limpiar(clave))

/**
 * Two lookups: ' ROPA ' becomes 'ropa', which gives 'morado' and then that palette. If either
 * finds nothing, orange is used, so callers always get a palette.
 */
export const paletaAutomatica = (giro?: string): PaletaDocumento =>
  paletaPorClave(paletaPorGiro[limpiar(giro)]) ?? naranja

/** The key of a palette; empty for the automatic one. */
export const normalizarTemaPdf = (tema: unknown): string => paletaPorClave(tema)?.clave ?? ''
