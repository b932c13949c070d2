import { NOMBRE_NEGOCIO } from '#data/settings/ajustes'
import type { TextosEmpresa } from '#data/settings/Empresa'

/** One of the two accounts at which customers send their money. */
export type TipoCuenta = 'Normal' | 'Fiscal'

type Textos = Omit<TextosEmpresa, 'logoUrl'>

export const TEXTO_CUENTA: Readonly<Record<TipoCuenta, { nombre: string; detalle: string }>> = {
  Normal: { nombre: 'Cuenta personal', detalle: 'Datos para transferencias sin factura fiscal.' },
  Fiscal: { nombre: 'Cuenta fiscal', detalle: 'Datos para transferencias con factura / razón social.' },
}

/** What a customer needs to send money there; what is empty is left out. */
export const filasDatosBancarios = (
  datos: Textos,
  tipo: TipoCuenta,
): (readonly [etiqueta: string, valor: string])[] =>
  (
    [
      ['Banco', datos[`banco${tipo}`]],
      ['Titular', datos[`titular${tipo}`]],
      ['CLABE', datos[`clabe${tipo}`]],
      ['Cuenta', datos[`cuenta${tipo}`]],
      ['RFC', datos[`rfc${tipo}`]],
    ] as const
  )
    .map(([etiqueta, valor]) => [etiqueta, valor.trim()] as const)
    .filter(([, valor]) => valor)

export const LARGO_CLABE = 18

/** The last digit tells whether the others are right: one typed wrong sends a customer's money to nobody knows whom. */
export function fallaClabe(clabe: string): string | undefined {
  const cifras = [...clabe.trim()].map(Number)
  if (!cifras.length) return undefined
  if (cifras.length < LARGO_CLABE) return `Lleva 18 dígitos; van ${cifras.length}.`
  const suma = cifras.reduce((suma, cifra, i) => suma + ((cifra * [3, 7, 1][i % 3]!) % 10), 0)
  return suma % 10 ? 'Un dígito no es correcto: compárala con la de tu banco.' : undefined
}

/** Who asks for the money, on the sheet and beside it; nobody, where the shop has given itself no name. */
export const nombreParaTransferir = ({ nombreEmpresa }: Textos): string => {
  const nombre = nombreEmpresa.trim()
  return nombre === NOMBRE_NEGOCIO ? '' : nombre
}

/** What the customer reads beside the sheet. */
export const mensajeTransferencia = (datos: Textos, tipo: TipoCuenta): string => {
  const deQuien = [nombreParaTransferir(datos), TEXTO_CUENTA[tipo].nombre].filter(Boolean).join(' — ')
  return `${deQuien}. Adjunto los datos para transferencia.`
}

/** What keeps a customer from paying into that account. */
export function faltaParaTransferir(datos: Textos, tipo: TipoCuenta): string | undefined {
  const hay = new Set(filasDatosBancarios(datos, tipo).map(([etiqueta]) => etiqueta))
  const faltan = ['Banco', 'Titular', 'CLABE'].filter(etiqueta => !hay.has(etiqueta))
  const nombre = TEXTO_CUENTA[tipo].nombre.toLowerCase()
  const falla = fallaClabe(datos[`clabe${tipo}`])
  if (!faltan.length) return falla && `Revisa la CLABE de la ${nombre}. ${falla}`
  return `Faltan datos de la ${nombre}: ${faltan.join(', ')}. Escríbelos aquí y guarda.`
}
