/*
 * Reads the Mercado Pago settings from JSON and decides from them what can be offered to the
 * cashier. The conditions build on each other: listoParaLink asks for a configured, active account
 * that needs no reconnection, and listoParaCobrar adds at least one active terminal to that. A
 * flag that is missing reads as false, so incomplete settings offer nothing.
 */
import { leerObjetos, leerTexto, textoONulo } from '#data/database/valores'

export interface TerminalPoint {
  readonly terminalId: string
  readonly alias: string
  /** "PDV" takes charges that the program sends. */
  readonly modoOperacion: string
  /**
   * Inactive terminals stay in the list and are filtered out by terminalesActivas.
   */
  readonly activo: boolean
}

/** How the business charges cards. Its keys never reach the program: only what is left of them when masked. */
export interface ConfigMercadoPago {
  readonly cifradoDisponible: boolean
  readonly configurado: boolean
  readonly activo: boolean
  readonly modoPrueba: boolean
  readonly secretosIlegibles: boolean
  readonly accessTokenEnmascarado: string
  readonly webhookSecretEnmascarado: string
  readonly terminales: readonly TerminalPoint[]
  /**
   * "manual" when the JSON names no origin; "oauth" is the value that conectadoPorOAuth looks for.
   */
  readonly origenCredencial: string
  /**
   * While true, it switches off links, terminals and conectadoPorOAuth alike, even if activo is
   * still set.
   */
  readonly requiereReconexion: boolean
  readonly oauthDisponible: boolean
  readonly webhookUrl?: string
}

type Json = Record<string, unknown>

/**
 * Takes an unknown value because the list comes straight from JSON; leerObjetos picks the objects
 * out of it.
 */
export const leerTerminales = (valor: unknown): TerminalPoint[] =>
  leerObjetos(valor).map(({ terminalId, alias, modoOperacion, activo }) => ({
    terminalId: leerTexto(terminalId),
    alias: leerTexto(alias),
    modoOperacion: leerTexto(modoOperacion),
    activo: activo === true,
  }))

export const leerConfigMp = (json: Json): ConfigMercadoPago => ({
  cifradoDisponible: json.cifradoDisponible === true,
  configurado: json.configurado === true,
  activo: json.activo === true,
  modoPrueba: json.modoPrueba === true,
  secretosIlegibles: json.secretosIlegibles === true,
  accessTokenEnmascarado: leerTexto(json.accessTokenEnmascarado),
  webhookSecretEnmascarado: leerTexto(json.webhookSecretEnmascarado),
  terminales: leerTerminales(json.terminales),
  origenCredencial: textoONulo(json.origenCredencial) ?? 'manual',
  requiereReconexion: json.requiereReconexion === true,
  oauthDisponible: json.oauthDisponible === true,
  webhookUrl: textoONulo(json.webhookUrl),
})

export const terminalesActivas = ({ terminales }: ConfigMercadoPago): TerminalPoint[] =>
  terminales.filter(({ activo }) => activo)

/** A link needs no terminal. */
export const listoParaLink = (config: ConfigMercadoPago): boolean =>
  config.configurado && config.activo && !config.requiereReconexion

/**
 * An account with two terminals, both inactive, can still charge by link but not by terminal.
 */
export const listoParaCobrar = (config: ConfigMercadoPago): boolean =>
  listoParaLink(config) && terminalesActivas(config).length > 0

/**
 * Does not look at activo: an account can be connected and yet be switched off for charging.
 */
export const conectadoPorOAuth = (config: ConfigMercadoPago): boolean =>
  config.configurado && config.origenCredencial === 'oauth' && !config.requiereReconexion

/**
 * An alias of nothing but spaces counts as none, and the terminal id is shown.
 */
export const nombreTerminal = ({ alias, terminalId }: TerminalPoint): string => alias.trim() || terminalId

export const esModoPdv = ({ modoOperacion }: TerminalPoint): boolean => modoOperacion.toUpperCase() === 'PDV'
