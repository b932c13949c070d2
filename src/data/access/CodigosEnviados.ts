import { codigoAlAzar } from './codigoAlAzar'

const INTENTOS = 5
const A_LA_VEZ = 20

/** Codes that somebody gets as a message and passes on. They can only be tried here, and not often. */
export class CodigosEnviados {
  private readonly codigos = new Map<string, { codigo: string; intentos: number }>()

  /** `oculto`: what stands for the code doesn't tell it. */
  nuevo(oculto: boolean): string {
    const codigo = String(codigoAlAzar(1000, 9999))
    const vale = oculto ? `codigo-${crypto.randomUUID()}` : codigo
    this.codigos.set(vale, { codigo, intentos: INTENTOS })
    for (const viejo of [...this.codigos.keys()].slice(0, -A_LA_VEZ)) this.codigos.delete(viejo)
    return vale
  }

  codigoDe(vale: string): string | undefined {
    return this.codigos.get(vale)?.codigo
  }

  /** Nobody gets there by trying: after a few wrong ones it is good for nothing. */
  probar(vale: string, texto: string): 'bien' | 'mal' | 'agotado' {
    const guardado = this.codigos.get(vale)
    if (!guardado || guardado.intentos <= 0) return 'agotado'
    if (texto.trim() === guardado.codigo) return 'bien'
    return --guardado.intentos > 0 ? 'mal' : 'agotado'
  }
}
