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

/** Which of them is still missing. */
export function faltaParaTransferir(datos: Textos, tipo: TipoCuenta): string | undefined {
  const hay = new Set(filasDatosBancarios(datos, tipo).map(([etiqueta]) => etiqueta))
  const faltan = ['Banco', 'Titular', 'CLABE'].filter(etiqueta => !hay.has(etiqueta))
  if (!faltan.length) return undefined
  const nombre = TEXTO_CUENTA[tipo].nombre.toLowerCase()
  return `Faltan datos de la ${nombre}: ${faltan.join(', ')}. Escríbelos aquí y guarda.`
}
