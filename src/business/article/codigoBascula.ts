import type { Articulo } from '#business/article/Articulo'
import { precioConIva } from '#business/price/precioConIva'
import { leerObjeto, leerTexto, redondear6 } from '#data/database/valores'
import { digitoControl } from '#nav/keyboard/codigoBarras'

/** How the scale writes weight or price into the bar codes that it prints. */
export interface ConfigEtiquetaBascula {
  readonly activa: boolean
  /** The first two digits of such a code. */
  readonly prefijos: readonly string[]
  readonly modo: 'peso' | 'precio'
  readonly digitosPlu: 4 | 5
  readonly decimales: number
}

/** From the scale settings' "etiqueta"; what is odd there falls back on its default. */
export function leerConfigEtiqueta(valor: unknown): ConfigEtiquetaBascula {
  const json = leerObjeto(valor)
  const modo = json.modo === 'precio' ? 'precio' : 'peso'
  const lista = Array.isArray(json.prefijos) ? json.prefijos.map(p => leerTexto(p).trim()) : []
  const prefijos = [...new Set(lista.filter(p => /^2\d$/.test(p)))]
  const decimales = json.decimales
  const valido = Number.isInteger(decimales) && Number(decimales) >= 0 && Number(decimales) <= 3
  return {
    activa: json.activa !== false,
    prefijos: prefijos.length > 0 ? prefijos : ['20'],
    modo,
    digitosPlu: Number(json.digitos_plu) === 4 ? 4 : 5,
    decimales: valido ? Number(decimales) : modo === 'peso' ? 3 : 2,
  }
}

/** As it is stored. */
export const escribirConfigEtiqueta = ({ digitosPlu, ...config }: ConfigEtiquetaBascula) => ({
  ...config,
  digitos_plu: digitosPlu,
})

interface CodigoBascula {
  /** As printed, with its leading zeros. */
  readonly plu: string
  /** Kilos, or the price of the portion: one of the two. */
  readonly peso?: number
  readonly importe?: number
}

/** Nothing for a code that isn't from the scale. */
export function leerCodigoBascula(config: ConfigEtiquetaBascula, codigo: string): CodigoBascula | undefined {
  if (!config.activa || !/^\d{13}$/.test(codigo) || !config.prefijos.includes(codigo.slice(0, 2)))
    return undefined
  if (digitoControl(codigo.slice(0, 12)) !== Number(codigo[12])) return undefined
  const finPlu = 2 + config.digitosPlu
  const valor = Number(codigo.slice(finPlu, 12)) / 10 ** config.decimales
  const plu = codigo.slice(2, finPlu)
  return config.modo === 'peso' ? { plu, peso: valor } : { plu, importe: valor }
}

/**
 * How much a label says there is of an article; its price is what the customer pays. To the gram, $25.00 of a cheese at $289.00
 * would be charged as $25.14.
 */
export function kilosDe({ peso, importe = 0 }: CodigoBascula, { precioVenta }: Articulo): number {
  const precio = precioConIva(precioVenta)
  return peso ?? (precio > 0 ? redondear6(importe / precio) : 0)
}
