import { leerTexto } from '#data/database/valores'
import type { Ajustes } from './ajustes'

/** Company data as documents print it; each text with the setting in which this device keeps it. */
export const ajusteDeEmpresa = {
  nombreEmpresa: 'empresaNombre',
  direccionEmpresa: 'empresaDireccion',
  telefonoEmpresa: 'empresaTelefono',
  emailEmpresa: 'empresaEmail',
  webEmpresa: 'empresaWeb',
  logoUrl: 'empresaLogoUrl',
  bancoNormal: 'empresaBancoNormal',
  titularNormal: 'empresaTitularNormal',
  clabeNormal: 'empresaClabeNormal',
  cuentaNormal: 'empresaCuentaNormal',
  rfcNormal: 'empresaRfcNormal',
  bancoFiscal: 'empresaBancoFiscal',
  titularFiscal: 'empresaTitularFiscal',
  clabeFiscal: 'empresaClabeFiscal',
  cuentaFiscal: 'empresaCuentaFiscal',
  rfcFiscal: 'empresaRfcFiscal',
} as const satisfies Record<string, keyof Ajustes>

export type TextosEmpresa = { readonly [T in keyof typeof ajusteDeEmpresa]: string }
const textos = Object.keys(ajusteDeEmpresa) as (keyof TextosEmpresa)[]

/** The columns of the row by which all devices of the business share them; the logo has a row of its own. */
const columnas: Readonly<Record<Exclude<keyof TextosEmpresa, 'logoUrl'>, string>> = {
  nombreEmpresa: 'nombre_comercial',
  direccionEmpresa: 'direccion',
  telefonoEmpresa: 'telefono',
  emailEmpresa: 'correo',
  webEmpresa: 'sitio_web',
  bancoNormal: 'banco_normal',
  titularNormal: 'titular_normal',
  clabeNormal: 'clabe_normal',
  cuentaNormal: 'cuenta_normal',
  rfcNormal: 'rfc_normal',
  bancoFiscal: 'banco_fiscal',
  titularFiscal: 'titular_fiscal',
  clabeFiscal: 'clabe_fiscal',
  cuentaFiscal: 'cuenta_fiscal',
  rfcFiscal: 'rfc_fiscal',
}
const pares = Object.entries(columnas) as [keyof TextosEmpresa, string][]

type Fila = Readonly<Record<string, unknown>>

/** What is missing isn't told. */
export const empresaAFila = (empresa: Partial<TextosEmpresa>): Fila =>
  Object.fromEntries(
    pares.flatMap(([t, columna]) => (empresa[t] === undefined ? [] : [[columna, empresa[t]]])),
  )

/** Only what the row tells. */
export const empresaDeFila = (fila: Fila): Partial<TextosEmpresa> =>
  Object.fromEntries(
    pares.flatMap(([t, columna]) => (fila[columna] == null ? [] : [[t, leerTexto(fila[columna]).trim()]])),
  )

/** The settings that keep these data; what is missing stays as it is. */
export const ajustesDeEmpresa = (empresa: Partial<TextosEmpresa>): Partial<Ajustes> =>
  Object.fromEntries(
    textos.filter(texto => empresa[texto] !== undefined).map(t => [ajusteDeEmpresa[t], empresa[t]]),
  )

/** As this device keeps them. */
export const empresaDeAjustes = (
  ajustes: Readonly<Pick<Ajustes, (typeof ajusteDeEmpresa)[keyof TextosEmpresa]>>,
): TextosEmpresa => Object.fromEntries(textos.map(t => [t, ajustes[ajusteDeEmpresa[t]]])) as TextosEmpresa
