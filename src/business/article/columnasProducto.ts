import {
  leerDecimalOpcional,
  leerPositivoDecimal,
  leerSinBlancos,
  redondear2,
  textoONulo,
} from '#data/database/valores'
import type { Json } from '#data/records/Registros'
import type { ColumnaDeProducto } from '#data/sync/door/columnasNube'
import { normalizarTasaIva, precioSinRedondeo, type TasaIva } from '../price/precioConIva'

/** How a row of the cloud table "productos" has a field. */
export interface ColumnaProducto<V> {
  readonly columna: ColumnaDeProducto
  /** `propio` is what this device has: what a row can't carry stays as it is. `guardado` is all it has of the product. */
  readonly leer: (valor: unknown, propio: V | undefined, guardado?: Json) => V
  readonly escribir: (valor: V, articulo: Json) => unknown
  /** Left out where there is nothing to say; where there was something, it is emptied so. */
  readonly vacio?: null | false
}

/** As it is here, and nothing is null. */
export const talCual = <V>(columna: ColumnaDeProducto, leer: (valor: unknown) => V): ColumnaProducto<V> => ({
  columna,
  leer: valor => leer(valor),
  escribir: valor => (valor === '' ? null : (valor ?? null)),
})

export const nombreProducto: ColumnaProducto<string> = {
  columna: 'nombre',
  leer: leerSinBlancos,
  escribir: nombre => leerSinBlancos(nombre) || 'Sin nombre',
}

const validador = (patron: RegExp, preparar: (texto: string) => string) => (valor: unknown) => {
  const texto = preparar(leerSinBlancos(valor))
  return patron.test(texto) ? texto : undefined
}

/** A row has no place for what the cloud refuses: then what is kept here stays. */
const siCabe = <T extends string | undefined>(
  deFila: T,
  propio: T,
  validar: (valor: unknown) => string | undefined,
): T => (!deFila && propio?.trim() && !validar(propio) ? propio : deFila)

const igual = (texto: string) => texto
export const enMayusculas = (texto: string) => texto.toUpperCase()

/** A code of this form; others aren't sent. */
export function codigo(
  columna: ColumnaDeProducto,
  patron: RegExp,
  { preparar = igual, usual = '' } = {},
): ColumnaProducto<string> {
  const validar = validador(patron, preparar)
  return {
    columna,
    leer: (valor, propio = '') => siCabe(preparar(leerSinBlancos(valor)), propio, validar) || usual,
    escribir: validar,
    vacio: null,
  }
}

/** Only pictures of the cloud's own media store. */
const validarUrlImagen = validador(/^https?:\/\/\S+\/v1\/medios\/imagen\/[a-fA-F0-9]{64}$/, igual)
export const esFotoDeNube = (url: string): boolean => validarUrlImagen(url) !== undefined

export const foto = (columna: ColumnaDeProducto): ColumnaProducto<string | undefined> => ({
  columna,
  leer: (valor, propia) => siCabe(validarUrlImagen(valor), propia, validarUrlImagen),
  escribir: url => validarUrlImagen(url) ?? null,
})

/** A row has only the beginning of a long text, and no pictures in it: then all of it stays. */
const recortado = (
  columna: ColumnaDeProducto,
  paraFila: (texto?: string) => string | undefined,
): ColumnaProducto<string | undefined> => ({
  columna,
  leer: (valor, propio) => (paraFila(propio) === textoONulo(valor) ? propio : textoONulo(valor)),
  escribir: paraFila,
  vacio: null,
})

const UBICACION = 40
const DESCRIPCION = 2000

const lugar = recortado('ubicacion', texto => textoONulo(textoONulo(texto)?.slice(0, UBICACION)))
export const ubicacion: ColumnaProducto<string> = {
  ...lugar,
  leer: (valor, propia) => lugar.leer(valor, propia) ?? '',
}

/** Pictures inside the text would fill the row many times over, and those of this device nobody else has yet. */
export const sinImagenes = (texto?: string) =>
  textoONulo(texto)?.replace(/<img\b[^>]*\bsrc="(?!https?:)[^>]*>/gi, '')

export const descripcion = recortado('descripcion', texto => {
  const propio = sinImagenes(texto)
  const cabe = !propio || propio.length <= DESCRIPCION
  // A tag that is cut in two would show.
  return textoONulo(cabe ? propio : propio.slice(0, DESCRIPCION).replace(/<[^<>]*$/, ''))
})

const decimal = (valor: unknown) => leerDecimalOpcional(valor) ?? 0
const positivo = (valor: unknown) => Math.max(decimal(valor), 0)

export const cantidad = (columna: ColumnaDeProducto): ColumnaProducto<number> => ({
  columna,
  leer: decimal,
  escribir: positivo,
})

/** A row has whole cents: without the rest, the price with VAT would come back a cent off. */
export const costo: ColumnaProducto<number> = {
  columna: 'costo',
  leer: (valor, propio = 0) => (redondear2(propio) === decimal(valor) ? propio : decimal(valor)),
  escribir: monto => redondear2(positivo(monto)),
}

/** The same price at each till, also where the product is new or has another price now. */
const precioDeFila = (deFila: number, propio?: number) =>
  propio !== undefined && redondear2(propio) === deFila ? propio : precioSinRedondeo(deFila)

export const precio: ColumnaProducto<number> = {
  columna: 'precio',
  leer: (valor, propio) => precioDeFila(decimal(valor), propio),
  escribir: monto => redondear2(positivo(monto)),
}

/** A wholesale price and the quantity that it begins with are nothing without each other. */
const conMayoreo = ({ precioMayoreo, cantidadMinMayoreo }: Json) =>
  positivo(precioMayoreo) > 0 && positivo(cantidadMinMayoreo) > 0

export const precioMayoreo: ColumnaProducto<number | undefined> = {
  columna: 'precio_mayoreo',
  leer(valor, propio) {
    const deFila = leerPositivoDecimal(valor)
    return deFila && precioDeFila(deFila, propio)
  },
  escribir: (monto, articulo) => (conMayoreo(articulo) ? redondear2(positivo(monto)) : undefined),
  vacio: null,
}

export const cantidadMinMayoreo: ColumnaProducto<number | undefined> = {
  columna: 'cantidad_min_mayoreo',
  leer: leerPositivoDecimal,
  escribir: (desde, articulo) => (conMayoreo(articulo) ? desde : undefined),
  vacio: null,
}

export const siNo = (columna: ColumnaDeProducto): ColumnaProducto<boolean> =>
  talCual(columna, valor => valor === true)

/** The cloud has no place for the border's rate: it stands beside the row, and whoever doesn't look there charges the same. */
const tasaParaFila = (tasa: unknown) => (tasa === '8' ? '16' : tasa)
export const tasaIva: ColumnaProducto<TasaIva> = {
  columna: 'tasa_iva',
  leer(valor, propia) {
    const deFila = normalizarTasaIva(valor)
    return propia && tasaParaFila(propia) === deFila ? propia : deFila
  },
  escribir: tasaParaFila,
}

export const requiereSerie: ColumnaProducto<boolean> = {
  ...siNo('requiere_serie'),
  escribir: controla => controla || undefined,
  vacio: false,
}

/** Units of the cloud's rows, each with the record units that mean it; the first is what reading gives. */
const unidades: Readonly<Record<string, readonly [string, ...string[]]>> = {
  kg: ['KG', 'KILOGRAMO'],
  g: ['G', 'GRAMO'],
  l: ['LITRO', 'L'],
  ml: ['ML'],
  m: ['METRO', 'M'],
  cm: ['CM'],
  caja: ['CAJA'],
  rollo: ['ROLLO'],
  bulto: ['PAQUETE', 'BULTO'],
}
const PIEZA = 'pza'

const unidadDeFila = (valor: unknown) => textoONulo(valor)?.toLowerCase() ?? PIEZA
const unidadParaFila = (unidad: unknown) =>
  Object.keys(unidades).find(u => unidades[u]!.includes(leerSinBlancos(unidad).toUpperCase())) ?? PIEZA

/** Several units of ours are one of the cloud's: whoever has one of them keeps it. */
const siCambia = <V>(valor: unknown, propio: V | undefined, guardado: Json | undefined, nuevo: V): V =>
  propio !== undefined && unidadParaFila(guardado?.unidadMedida) === unidadDeFila(valor) ? propio : nuevo

export const unidad: ColumnaProducto<string> = {
  columna: 'unidad',
  leer(valor, propia, guardado) {
    const deFila = unidadDeFila(valor)
    const nuestra = Object.hasOwn(unidades, deFila) ? unidades[deFila]![0] : 'PIEZA'
    return siCambia(valor, propia, guardado, nuestra)
  },
  escribir: unidadParaFila,
}

/** It follows from the unit. */
export const permiteDecimales: ColumnaProducto<boolean> = {
  columna: 'unidad',
  leer: (valor, propio, guardado) => siCambia(valor, propio, guardado, unidadDeFila(valor) !== PIEZA),
  escribir: (_, { unidadMedida }) => unidadParaFila(unidadMedida),
}
