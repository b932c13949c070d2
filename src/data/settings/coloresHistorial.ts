/** Card colours as 0xAARRGGBB. What is too pale to stand out, or a default of an older palette, gives way to today's. */

/** Hue in degrees, saturation and lightness from 0 to 1. */
function hsl(argb: number): { h: number; s: number; l: number } {
  const [r, g, b] = [16, 8, 0].map(bits => ((argb >>> bits) & 0xff) / 255) as [number, number, number]
  const [max, min] = [Math.max(r, g, b), Math.min(r, g, b)]
  const [l, d] = [(max + min) / 2, max - min]
  if (d === 0) return { h: 0, s: 0, l }
  const h = max === r ? ((g - b) / d + 6) % 6 : max === g ? (b - r) / d + 2 : (r - g) / d + 4
  return { h: h * 60, s: d / (1 - Math.abs(2 * l - 1)), l }
}

const guardia =
  (porDefecto: number, anteriores: number[], palido: (c: ReturnType<typeof hsl>) => boolean) =>
  (argb: number | undefined): number =>
    argb === undefined || anteriores.includes(argb) || palido(hsl(argb)) ? porDefecto : argb

export const colorTarjetaCancelada = guardia(
  0xffe53935,
  [0xffe8eaf6, 0xffede7f6, 0xffffebee, 0xffffcdd2, 0xffef9a9a],
  ({ h, s, l }) =>
    (l >= 0.82 && s >= 0.08 && h >= 230 && h <= 290) || (l >= 0.78 && s >= 0.25 && (h <= 20 || h >= 340)),
)

export const colorTarjetaCredito = guardia(
  0xfff8bbd0,
  [0xffffe0b2, 0xffffecb3, 0xfff3e5f5],
  ({ h, s, l }) => l >= 0.78 && s >= 0.25 && h >= 25 && h <= 55,
)

export const colorTarjetaCotizacion = guardia(
  0xffe0e0e0,
  [0xffe3f2fd, 0xffe1f5fe, 0xffe0f7fa, 0xffbbdefb, 0xffb3e5fc, 0xff90caf9, 0xffeceff1],
  ({ h, s, l }) => l >= 0.82 && s >= 0.12 && h >= 170 && h <= 250,
)
