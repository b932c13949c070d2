/*
 * Turns the sales of the asked days into answers: best and least sold, profit, totals, sellers,
 * best days and sales below cost. Most of the figures come from obtenerLineasVendidas, summed by
 * article, seller or day. Answers about named products share vendidos, whose undefined means an
 * unknown name and whose empty list means that nothing was sold. A question to ventas that names
 * something goes on to vendidas, which tries the name as a seller's if no product fits.
 */
import type { Articulo } from '#business/article/Articulo'
import { normalizarTexto } from '#business/article/textosBusqueda'
import { seVeCosto } from '#business/article/visibilidad'
import { leerFechaFlexible, redondear2 } from '#data/database/valores'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { deQuien, losMasVendidos } from '#features/reports/puertas'
import { obtenerLineasVendidas, type SumaVendida, utilidadDe } from '#features/sales/LineasVendidas'
import { piezasAparte } from '#features/sales/vendidoAparte'
import { veTodasLasVentas } from '#nav/access/permisos'
import { buscar } from '#registry'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaConDia, formatearCantidad, formatearDinero } from '#ui/text/formato'
import type { PreguntaEntendida } from './entenderPregunta'
import { articulosDe, enumerar, MUESTRA, NO_SE_VE, quien, sinNombre, textoDias, tieneTodas } from './redactar'

/** What people call several products at one price, whatever its own name is. */
const ES_KIT = /^(kit|combo|paquete)s?$/

/** The names and keys of those that the shop has. */
async function kitsDe(de: string): Promise<ReadonlySet<string>> {
  // Only the bare word counts, in lower case: "combos" passes, "combo escolar" doesn't and is then
  // looked up by name like any product. The empty set matches nothing.
  if (!ES_KIT.test(de)) return new Set()
  const kits = obtenerListaKits()
  await kits.carga
  // Names and keys share one set, as either can identify a sold kit. Blank ones are taken out, or
  // a sale without a key would match a kit without one.
  return new Set(
    kits.todos.flatMap(({ nombreKit, sku }) => [normalizarTexto(nombreKit), sku.trim()]).filter(Boolean),
  )
}

/** Of the products that are meant, all that were sold; nothing where the shop has none that is called so. */
export async function vendidos({ dias, de }: PreguntaEntendida): Promise<readonly SumaVendida[] | undefined> {
  // Without a name the sums go back as they are, narrowed to the seller that deQuien gives.
  const sumas = await obtenerLineasVendidas().sumarNeto(dias, 'articulo', { vendedor: deQuien() })
  if (!de) return sumas
  const kits = await kitsDe(de)
  const suyos = new Set(articulosDe(de).map(({ idUuid }) => idUuid))
  // A sale counts if its article is among those meant, if it is a kit by key or by name, or if the
  // name in the sum itself holds the words asked for. The last finds sales whose article the
  // catalogue no longer has under that name.
  const halladas = sumas.filter(
    ({ clave, nombre, sku }) =>
      suyos.has(clave) || kits.has(sku) || kits.has(normalizarTexto(nombre)) || tieneTodas(nombre, de),
  )
  // Callers rely on the difference: an empty list says that the product or kit is known but didn't
  // sell, undefined that nothing is called so.
  return suyos.size || kits.size || halladas.length ? halladas : undefined
}

/**
 * Rounded once, after adding, so that the small errors of decimal sums don't show: 0.1 + 0.2 gives
 * 0.3. An empty list gives 0.
 */
export const total = <T>(sumas: readonly T[], cifra: (una: T) => number) =>
  redondear2(sumas.reduce((suma, una) => suma + cifra(una), 0))

export async function masVendido(pregunta: PreguntaEntendida): Promise<string> {
  const sumas = await vendidos(pregunta)
  if (!sumas) return sinNombre(pregunta.de)
  const primeros = losMasVendidos(sumas, MUESTRA)
  if (!primeros.length) return `Nada se vendió ${textoDias(pregunta.dias)}.`
  return `Lo más vendido ${textoDias(pregunta.dias)}:\n${enumerar(
    primeros,
    ({ nombre, cantidad, pagado }) =>
      `${nombre}: ${formatearCantidad(cantidad)} · ${formatearDinero(pagado)}`,
  )}`
}

/** What lies on the shelves and went least; what was never sold comes first, the dearest stock before the others. */
export async function menosVendido(pregunta: PreguntaEntendida): Promise<string> {
  const { de, dias } = pregunta
  // It starts from the catalogue and not from the sales, because an article that never sold has no
  // sum to be found by.
  const articulos = de ? articulosDe(de) : buscar('ListaArticulos').todos
  if (!articulos.length) return de ? sinNombre(de) : 'Aún no hay productos.'
  const sumas = await obtenerLineasVendidas().sumarNeto(dias, 'articulo', { vendedor: deQuien() })
  const piezas = new Map(sumas.map(({ clave, cantidad }) => [clave, cantidad]))
  // Pieces that are counted apart are added to those of the sums; an article missing from both has
  // sold 0. With 2 sold and 5 returned the -3 becomes 0, level with the unsold.
  const aparte = await piezasAparte(dias)
  // More may have come back in these days than went: that is no slow seller.
  const vendidas = ({ idUuid }: Articulo) =>
    Math.max(0, (piezas.get(idUuid) ?? 0) + (aparte.get(idUuid) ?? 0))
  // The worth of the stock at its sale price, which decides between equals: of two unsold
  // articles, 2 pieces at 100 (200) come before 10 pieces at 5 (50).
  const parado = ({ stock, precioVenta }: Articulo) => stock * precioVenta
  const enAnaquel = articulos.filter(({ stock, esServicio }) => stock > 0 && !esServicio)
  if (!enAnaquel.length) return 'Ningún producto tiene existencia.'
  const ultimos = enAnaquel.toSorted(
    (uno, otro) => vendidas(uno) - vendidas(otro) || parado(otro) - parado(uno),
  )
  return `Lo menos vendido ${textoDias(dias)}, de lo que tienes en existencia:\n${enumerar(
    ultimos.slice(0, MUESTRA),
    uno => `${uno.nombre}: ${formatearCantidad(vendidas(uno))} · stock ${formatearCantidad(uno.stock)}`,
  )}`
}

export async function masGanancia(pregunta: PreguntaEntendida): Promise<string> {
  const sumas = await vendidos(pregunta)
  if (!sumas) return sinNombre(pregunta.de)
  // The catalogue gives the article's present name; the name in the sum serves where the key isn't
  // found there.
  const catalogo = buscar('ListaArticulos')
  // What nobody knows the cost of only looks like profit.
  const primeros = sumas
    .filter(suma => suma.sinCosto === 0 && utilidadDe(suma) > 0)
    .sort((una, otra) => utilidadDe(otra) - utilidadDe(una))
    .slice(0, MUESTRA)
  if (!primeros.length) return `Nada dejó ganancia ${textoDias(pregunta.dias)}.`
  return `Lo que más ganancia dejó ${textoDias(pregunta.dias)}:\n${enumerar(
    primeros,
    suma => `${catalogo.porUuid(suma.clave)?.nombre ?? suma.nombre}: ${formatearDinero(utilidadDe(suma))}`,
  )}`
}

export async function ventas(pregunta: PreguntaEntendida): Promise<string> {
  const { de, dias } = pregunta
  // With a name the question is about those products or that seller, not about the sales as a
  // whole.
  if (de) return vendidas(pregunta)
  const { pagado, ventas: cuantas } = await obtenerLineasVendidas().total(dias, deQuien())
  return `${quien('Ventas', 'Tus ventas')} ${textoDias(dias)}: ${formatearDinero(pagado)} en ${contar(cuantas, ['venta', 'ventas'])}.`
}

/** It may be somebody who works here. */
async function deVendedor({ de, dias }: PreguntaEntendida): Promise<string | undefined> {
  // Whoever may not see all the sales gets undefined, the same as for an unknown name, so the
  // answer doesn't give away that such a seller exists.
  if (!veTodasLasVentas()) return undefined
  const suyas = (await obtenerLineasVendidas().sumar(dias, 'vendedor')).filter(({ clave }) =>
    tieneTodas(clave, de),
  )
  return suyas.length
    ? enumerar(suyas, ({ clave, pagado }) => `${clave} vendió ${formatearDinero(pagado)} ${textoDias(dias)}`)
    : undefined
}

export async function quienVendio({ dias }: PreguntaEntendida): Promise<string> {
  if (!veTodasLasVentas()) return NO_SE_VE
  const porVendedor = await obtenerLineasVendidas().sumar(dias, 'vendedor')
  if (!porVendedor.length) return `Nada se vendió ${textoDias(dias)}.`
  // Sorted on a copy, the highest amount first. Sales with a blank seller are kept under "Sin
  // vendedor", so the amounts still add up to all that was summed.
  return `Quién vendió más ${textoDias(dias)}:\n${enumerar(
    porVendedor.toSorted((uno, otro) => otro.pagado - uno.pagado),
    ({ clave, pagado, ventas: cuantas }) =>
      `${clave || 'Sin vendedor'}: ${formatearDinero(pagado)} en ${contar(cuantas, ['venta', 'ventas'])}`,
  )}`
}

export async function vendidas(pregunta: PreguntaEntendida): Promise<string> {
  const { de, dias } = pregunta
  const sumas = await vendidos(pregunta)
  // Only undefined leads to the sellers. A known product that didn't sell has an empty list and is
  // answered with 0 pieces and a zero amount.
  if (!sumas) return (await deVendedor(pregunta)) ?? sinNombre(de)
  const piezas = formatearCantidad(total(sumas, ({ cantidad }) => cantidad))
  const importe = formatearDinero(total(sumas, ({ pagado }) => pagado))
  return `${quien('Se vendieron', 'Vendiste')} ${piezas}${de && ` de «${de}»`} ${textoDias(dias)}: ${importe}.`
}

export async function mejorDia({ dias }: PreguntaEntendida): Promise<string> {
  const porDia = await obtenerLineasVendidas().sumar(dias, 'dia', { vendedor: deQuien() })
  if (!porDia.length) return `Nada se vendió ${textoDias(dias)}.`
  // The key of each sum is a day written as text. It has to be one that leerFechaFlexible can
  // read, since the exclamation mark takes the result as a date without a check.
  return `${quien('Los días de más venta', 'Tus días de más venta')} ${textoDias(dias)}:\n${enumerar(
    porDia,
    ({ clave, pagado, ventas: cuantas }) =>
      `${fechaConDia(leerFechaFlexible(clave)!)}: ${formatearDinero(pagado)} en ${contar(cuantas, ['venta', 'ventas'])}`,
  )}`
}

export async function bajoCosto({ dias }: PreguntaEntendida): Promise<string> {
  if (!seVeCosto()) return NO_SE_VE
  // Inside this function the name vendidos is the list of losses and hides the exported function
  // above.
  const vendidos = await obtenerLineasVendidas().bajoCosto(dias)
  if (!vendidos.length) return `Nada se vendió por menos de lo que costó ${textoDias(dias)}.`
  return `Se vendió por menos de lo que costó ${textoDias(dias)}:\n${enumerar(
    vendidos,
    ({ nombre, perdido }) => `${nombre}: perdiste ${formatearDinero(perdido)}`,
  )}`
}
