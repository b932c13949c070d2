/*
 * Finds and ranks parts by code, words and vehicle, and narrows a product list by the auto-parts
 * conditions. The filter runs the search first where there is a vehicle or a text to look up, then
 * tests what is left against sheet, location and stock, keeping the order of the search. Both read
 * sheets and codes from the index they are given, and neither changes the list passed in.
 */
import type { Articulo } from '#business/article/Articulo'
import type { FichaRefaccion } from '#business/article/FichaRefaccion'
import { anaquelDeArticulo, normalizarUbicacion, pasilloDeArticulo } from '#business/article/ubicacion'
import { SIN_VEHICULO, type VehiculoVenta } from '#business/document/VehiculoVenta'
import { admiteVehiculo, evaluarFitPieza } from './fit'
import type { IndiceRefacciones } from './IndiceRefacciones'
import { normalizarCodigo, normalizarTextoRefaccion, variantesPalabra } from './textos'

/** The auto-parts filter of the product list; an empty text or a flag that is off asks for nothing. */
export interface FiltroBusquedaArticulos {
  readonly vehiculo: VehiculoVenta
  readonly marca: string
  readonly gama: string
  readonly pasillo: string
  readonly anaquel: string
  readonly soloConStock: boolean
  readonly soloConCasco: boolean
  readonly soloElectricas: boolean
}

export const SIN_FILTRO: FiltroBusquedaArticulos = {
  vehiculo: SIN_VEHICULO,
  marca: '',
  gama: '',
  pasillo: '',
  anaquel: '',
  soloConStock: false,
  soloConCasco: false,
  soloElectricas: false,
}

const PUNTOS_FIT = { compatible: 60, revisarNotas: 40, universal: 20 } as const

/** How far the typed code is a code of the part: 120 for the whole one, 50 for a piece of it, 0 for none. */
function nivelCodigo(codigo: string, articulo: Articulo, indice: IndiceRefacciones): number {
  // This also keeps out a text of mere punctuation: its code would be empty, and so equal to any
  // number that a part lacks.
  if (codigo.length < 3) return 0
  const ficha = indice.fichas.get(articulo.idArticulo)
  // A part may have no sheet; its two numbers then go in as undefined. The cast is needed because
  // `map` forgets that there are four.
  const [parte, oem, sku, barras] = [
    ficha?.numero_parte,
    ficha?.oem_principal,
    articulo.sku,
    articulo.codigoBarras,
  ].map(normalizarCodigo) as [string, string, string, string]
  const otros = indice.codigosDe(articulo.idArticulo)
  if (codigo === parte || codigo === sku || codigo === barras) return 120
  // The maker's own number counts a little more than a cross reference.
  if (codigo === oem) return 115
  if (otros.has(codigo)) return 100
  // The bar code is left out, as it counts only when whole, and the SKU counts whole or from its
  // start. A beginning is worth 75, a piece further inside 50.
  const propios = [parte, oem, ...otros]
  if (sku.startsWith(codigo) || propios.some(otro => otro.startsWith(codigo))) return 75
  return propios.some(otro => otro.includes(codigo)) ? 50 : 0
}

/** Parts by code, by the words that customers use and by vehicle, the best first. */
export function buscarPorCodigo(
  articulos: readonly Articulo[],
  texto: string,
  indice: IndiceRefacciones,
  vehiculo: VehiculoVenta = SIN_VEHICULO,
): readonly Articulo[] {
  // The vehicle excludes, it doesn't just rank: a part that isn't admitted stays out even if its
  // exact code was typed.
  const admitidos = vehiculo.idVehiculo.trim()
    ? articulos.filter(({ idArticulo }) => admiteVehiculo(idArticulo, vehiculo, indice))
    : articulos
  // Without a text nothing is scored, and the parts keep the order they came in.
  if (!texto.trim()) return admitidos
  const codigo = normalizarCodigo(texto)
  const palabras = normalizarTextoRefaccion(texto)
    .split(/\s+/)
    .filter(Boolean)
    .map(palabra => [...variantesPalabra(palabra)])
  const hallados: { articulo: Articulo; puntos: number }[] = []
  for (const articulo of admitidos) {
    const nivel = nivelCodigo(codigo, articulo, indice)
    const buscable = indice.textoDe(articulo)
    // Each word must occur in the part's text, but any one of its variants will do: "pastillas"
    // also finds a "Balata".
    const nombrado = palabras.every(variantes => variantes.some(variante => buscable.includes(variante)))
    if (nivel === 0 && !nombrado) continue
    const fit = evaluarFitPieza(articulo.idArticulo, vehiculo, indice)
    // The sums compete, not the code alone: a part found by its words, compatible and in stock has
    // 40 + 60 + 5 = 105 and passes one whose code merely starts like the text, with 75.
    const puntos = nivel + (nombrado ? 40 : 0) + (fit ? PUNTOS_FIT[fit] : 0) + (articulo.stock > 0 ? 5 : 0)
    hallados.push({ articulo, puntos })
  }
  return hallados
    .sort((a, b) => b.puntos - a.puntos || (a.articulo.nombre < b.articulo.nombre ? -1 : 1))
    .map(({ articulo }) => articulo)
}

/** The list after the auto-parts filter; a search text is looked up among codes, too. */
export function aplicarFiltroRefaccion(
  articulos: readonly Articulo[],
  filtro: FiltroBusquedaArticulos,
  indice: IndiceRefacciones,
  texto = '',
): readonly Articulo[] {
  const { vehiculo, soloConStock, soloConCasco, soloElectricas } = filtro
  // With an empty index and no vehicle the text is not applied here at all, and the list goes on
  // to the other conditions whole.
  const buscar = vehiculo.idVehiculo.trim() !== '' || (texto.trim() !== '' && !indice.vacio)
  const lista = buscar ? buscarPorCodigo(articulos, texto, indice, vehiculo) : articulos
  const marca = filtro.marca.trim().toUpperCase()
  const gama = filtro.gama.trim().toLowerCase()
  const pasillo = normalizarUbicacion(filtro.pasillo, 'P')
  const anaquel = normalizarUbicacion(filtro.anaquel, 'A')
  // A part without a sheet fails the conditions on brand, quality, core and warranty once they are
  // set, but can still pass by aisle or shelf through its own location.
  const pasa = (articulo: Articulo, ficha?: FichaRefaccion) =>
    (!marca || ficha?.marca_pieza.trim().toUpperCase() === marca) &&
    (!gama || ficha?.origen_calidad?.trim().toLowerCase() === gama) &&
    (!pasillo || pasilloDeArticulo(articulo, ficha) === pasillo) &&
    (!anaquel || anaquelDeArticulo(articulo, ficha) === anaquel) &&
    (!soloConStock || articulo.stock > 0) &&
    (!soloConCasco || ficha?.requiere_casco === true) &&
    (!soloElectricas || ficha?.tipo_garantia === 'sin_garantia_electrica')
  return lista.filter(articulo => pasa(articulo, indice.fichas.get(articulo.idArticulo)))
}
