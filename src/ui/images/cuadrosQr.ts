import qrcode from 'qrcode-generator'

/** Its rows, each with the dark stretches: where one begins and how long it is. */
interface CuadrosQr {
  readonly lado: number
  readonly tramos: readonly { readonly x: number; readonly y: number; readonly largo: number }[]
}

/** The squares of a QR, in the letters that label printers write, too. */
export function cuadrosQr(texto: string, nivel: 'L' | 'M' | 'Q' | 'H'): CuadrosQr {
  const qr = qrcode(0, nivel)
  qr.addData(texto.replace(/[^\0-\xff]/gu, '?'))
  qr.make()
  const lado = qr.getModuleCount()
  const tramos: { x: number; y: number; largo: number }[] = []
  for (let y = 0; y < lado; y++)
    for (let x = 0; x < lado; x++) {
      const desde = x
      while (x < lado && qr.isDark(y, x)) x++
      if (x > desde) tramos.push({ x: desde, y, largo: x - desde })
    }
  return { lado, tramos }
}
