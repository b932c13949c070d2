/** Colours are kept as 0xAARRGGBB; people type and read them as eight hexadecimal digits. */
export const colorComoHex = (argb: number): string => (argb >>> 0).toString(16).toUpperCase().padStart(8, '0')

/** Six digits are a colour without transparency. Nothing when the text is no colour. */
export function leerColorArgb(texto: string): number | undefined {
  const digitos = texto.replace(/[#\s]/g, '')
  return /^([\da-f]{2})?[\da-f]{6}$/i.test(digitos)
    ? Number.parseInt(digitos.padStart(8, 'F'), 16)
    : undefined
}

/** As style sheets write it. */
export const colorCss = (argb: number): string => `#${colorComoHex(argb).replace(/^(..)(.{6})$/, '$2$1')}`
