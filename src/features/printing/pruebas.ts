import type { Bloque } from './escpos'

/** For tests: what a customer reads, neither commands (ESC and GS) nor what belongs to them. */
export function leerBloque(bloque: Bloque): string {
  let texto = ''
  for (let i = 0; i < bloque.length; i++) {
    const codigo = bloque[i]!
    if (codigo === 27 || codigo === 29) i += bloque[i + 1] === 64 ? 1 : 2
    else if (codigo !== 10) texto += String.fromCharCode(codigo)
  }
  return texto
}
