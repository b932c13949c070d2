import type { Articulo } from '#business/article/Articulo'
import { leerObjeto, leerTexto, redondear3 } from '#data/database/valores'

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

interface CodigoBascula {
  /** As printed, with its leading zeros. */
  readonly pluTexto: string
  /** Kilos, or the price of the portion: one of the two. */
  readonly peso?: number
  readonly importe?: number
}

/** The check digit that follows the first twelve. */
export function digitoControlEan13(doce: string): number {
  const suma = [...doce].reduce((total, digito, i) => total + Number(digito) * (i % 2 === 0 ? 1 : 3), 0)
  return (10 - (suma % 10)) % 10
}

function leerCodigoBascula(config: ConfigEtiquetaBascula, texto: string): CodigoBascula | undefined {
  const codigo = texto.trim()
  if (!config.activa || !/^\d{13}$/.test(codigo) || !config.prefijos.includes(codigo.slice(0, 2)))
    return undefined
  if (digitoControlEan13(codigo.slice(0, 12)) !== Number(codigo[12])) return undefined
  const finPlu = 2 + config.digitosPlu
  const valor = Number(codigo.slice(finPlu, 12)) / 10 ** config.decimales
  const pluTexto = codigo.slice(2, finPlu)
  return config.modo === 'peso' ? { pluTexto, peso: valor } : { pluTexto, importe: valor }
}

const pluSinCeros = ({ pluTexto }: CodigoBascula) => pluTexto.replace(/^0+(?=\d)/, '')

/** By PLU; only where none has it, by the shop's or the supplier's key. */
function articulosPorPlu(codigo: CodigoBascula, articulos: readonly Articulo[]): Articulo[] {
  const plu = Number(codigo.pluTexto)
  const porPlu = articulos.filter(articulo => articulo.plu === plu)
  if (porPlu.length > 0) return porPlu
  const claves = [codigo.pluTexto, pluSinCeros(codigo)]
  return articulos.filter(({ sku, claveProveedor }) =>
    [sku, claveProveedor].some(clave => claves.includes(clave.trim())),
  )
}

/**
 * The article and the kilos that a weighed label stands for. A code that an article has as its own is no label. The
 * price on a label is what the customer pays.
 */
export function articuloDeCodigoBascula(
  config: ConfigEtiquetaBascula,
  texto: string,
  articulos: readonly Articulo[],
  conIva: (precio: number) => number,
): { articulo: Articulo; kilos: number } | undefined {
  const codigo = leerCodigoBascula(config, texto)
  if (!codigo || articulos.some(articulo => articulo.codigoBarras.trim() === texto.trim())) return undefined
  const [articulo, ...otros] = articulosPorPlu(codigo, articulos)
  if (!articulo || otros.length > 0) return undefined
  const { peso, importe = 0 } = codigo
  const precio = conIva(articulo.precioVenta)
  const kilos = peso ?? (precio > 0 ? redondear3(importe / precio) : 0)
  return kilos > 0 ? { articulo, kilos } : undefined
}
