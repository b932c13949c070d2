import { normalizarTasaIva, type TasaIva } from '#business/price/precioConIva'
import { leerTexto, textoONulo } from '#data/database/valores'
import type { CambiosArticulo } from '#features/catalogue/partesArticulo'
import { plataforma } from '#platform/Plataforma'
import { BASICOS, buscarGiro } from './giros'

/** Holds the names of the products with which the business began. */
export const CATALOGO_CARGADO = 'onboarding.catalogo_cargado'

export const nombresDeInicio = (): ReadonlySet<string> =>
  new Set(leerTexto(plataforma().preferencias.leer(CATALOGO_CARGADO)).split('\n'))

/** A product that the wizard offers to begin with. It has no price: that is the shop's own. */
export interface ArticuloSugerido {
  readonly nombre: string
  readonly codigoBarras?: string
  /** "pza", "kg" … */
  readonly unidad: string
  readonly tasaIva: TasaIva
  readonly esServicio?: boolean
}

/** From the list of the cloud. */
export const leerArticuloSugerido = (json: Record<string, unknown>): ArticuloSugerido => ({
  nombre: leerTexto(json.nombre).trim(),
  codigoBarras: textoONulo(json.codigo_barras),
  unidad: textoONulo(json.unidad) ?? 'pza',
  tasaIva: normalizarTasaIva(json.tasa_iva),
})

/** Tells one product from the other: by its barcode, else by its name. */
export function claveArticuloSugerido({ codigoBarras, nombre }: ArticuloSugerido): string {
  const codigo = codigoBarras?.trim().toUpperCase()
  return codigo ? `ean:${codigo}` : `nom:${nombre.trim().toUpperCase()}`
}

/** What the program itself knows to suggest, also without internet. */
export function articulosIniciales(giro: string): readonly ArticuloSugerido[] {
  const { servicios = [], articulos = [], porKilo } = buscarGiro(giro)
  const unidad = porKilo ? 'kg' : 'pza'
  const tasaDe = (nombre: string) => (porKilo || BASICOS.includes(nombre) ? '0' : '16')
  return [
    ...servicios.map(nombre => ({ nombre, unidad, tasaIva: tasaDe(nombre), esServicio: true }) as const),
    ...articulos.map(nombre => ({ nombre, unidad, tasaIva: tasaDe(nombre) }) as const),
  ]
}

const CLAVES_SAT: Record<string, string> = {
  'TOMATE SALADETTE': '50406500',
  'CEBOLLA BLANCA': '50405300',
  'CHILE SERRANO': '50405600',
  'PAPA ALFA': '50405700',
  LIMÓN: '50304100',
  LIMON: '50304100',
  'AGUACATE HASS': '50401700',
  'PLÁTANO MACHO': '50301700',
  'PLATANO MACHO': '50301700',
  ZANAHORIA: '50402500',
}

/** The product that the catalogue gets. */
export function articuloDeSugerido(sugerido: ArticuloSugerido): CambiosArticulo & { nombre: string } {
  const nombre = sugerido.nombre.trim().toLocaleUpperCase('es-MX')
  const porKilo = sugerido.unidad.trim().toLowerCase() === 'kg'
  return {
    nombre,
    codigoBarras: sugerido.codigoBarras?.trim().toUpperCase() ?? '',
    claveProdServ: CLAVES_SAT[nombre] ?? '',
    claveUnidad: porKilo ? 'KGM' : 'H87',
    unidadMedida: porKilo ? 'KG' : 'PIEZA',
    permiteDecimales: porKilo,
    usaBascula: porKilo,
    perecedero: porKilo,
    esServicio: sugerido.esServicio ?? false,
    tasaIva: sugerido.tasaIva,
  }
}
