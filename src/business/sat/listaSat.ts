export type OperacionFiscal = 'facturar' | 'ventaCredito' | 'ventaContado'

export interface AvisoListaSat {
  /** The operation must not go on. */
  readonly bloquea: boolean
  /** Empty: nothing to tell. */
  readonly mensaje: string
}

const BLOQUEADO: Record<OperacionFiscal, AvisoListaSat> = {
  facturar: {
    bloquea: true,
    mensaje:
      'No se puede emitir CFDI: el RFC está en lista EFOS/EDOS (Art. 69-B). Las facturas ya timbradas no se cancelan solas. Revise el caso.',
  },
  ventaCredito: {
    bloquea: true,
    mensaje: 'No venda a crédito: el RFC está en lista EFOS/EDOS (Art. 69-B). Revise el caso.',
  },
  ventaContado: {
    bloquea: false,
    mensaje:
      'RFC en lista EFOS/EDOS (Art. 69-B). No emita CFDI ni venda a crédito. Puede cobrar de contado. Revise el caso.',
  },
}
const ADVERTIDO = { bloquea: false, mensaje: 'Advertencia SAT (Art. 69). Revise el RFC antes de operar.' }

/** What may be done with a taxpayer of whom the tax authority's lists say `severidad`. */
export function politicaListaSat(operacion: OperacionFiscal, severidad: string): AvisoListaSat {
  const gravedad = severidad.trim().toLowerCase()
  if (gravedad === 'bloquea') return BLOQUEADO[operacion]
  return gravedad === 'advertencia' ? ADVERTIDO : { bloquea: false, mensaje: '' }
}
