/*
 * Compares the shop's own search with MiniSearch over the same articles: the time to prepare, and
 * the time per keystroke while whole queries are typed letter by letter. It also times the first
 * search after the list of articles has changed, once by a sale and once by a new product. The
 * changed lists are measured before the keystrokes, which go back to the original list.
 */
import MiniSearch from 'minisearch'
import type { Articulo } from '#business/article/Articulo'
import { IndiceBusqueda } from '#features/catalogue/search/IndiceBusqueda'
import { calcularSugerencias } from '#features/catalogue/search/sugerencias'
import { type Medida, ms } from '../Medida'

/**
 * The last two are codes: the start of a barcode, as all the generated ones begin with 750, and a
 * `sku`.
 */
const busquedas = [
  'perico 1/2',
  'balata tsuru 04',
  'tornilo hexagonal 3/8',
  'tubo pvc 1/2',
  'aceite 1 l',
  'rotula corolla',
  'termostato focus 12',
  'frijol negro 1 kg',
  'broca concreto 1/4',
  'lenteja caja',
  'papel de baño',
  'pastillas freno tsuru',
  'filtro aceite sentra 2012',
  '7501055300',
  'FER-00016',
]
/** What the shop hasn't got. */
const enVano = [
  'taladro inalambrico',
  'ventilador de techo',
  'leche deslactosada',
  '9998887776665',
  'xq-4477',
]

/** Over every key of these searches, as they are typed: "p", "pe", "per" … */
function porTecla(buscar: (texto: string) => unknown, textos = busquedas): string {
  // One untimed round to warm up. It also takes whatever it costs the index to change back to the
  // original list.
  for (const texto of textos) buscar(texto)
  const tiempos = textos
    .flatMap(texto => Array.from(texto, (_, i) => texto.slice(0, i + 1)))
    .map(texto => {
      // The result isn't awaited, so `buscar` has to do its work before it returns.
      const inicio = performance.now()
      buscar(texto)
      return performance.now() - inicio
    })
  tiempos.sort((a, b) => a - b)
  // `parte` must stay below 1. Of 200 sorted times, 0.9 picks index 180.
  const en = (parte: number) => ms(tiempos[Math.floor(tiempos.length * parte)]!)
  return `${en(0.5)}, 9 de 10 en ${en(0.9)}, 99 de 100 en ${en(0.99)}`
}

function crearMiniSearch(articulos: readonly Articulo[]) {
  // `prefix` finds words by their beginning, and AND asks for each word typed. `fuzzy` allows
  // changes of a fifth of the length: "tornilo" has 7 letters, 1.4 rounds to 1, and one letter
  // more gives "tornillo".
  const mini = new MiniSearch<Articulo>({
    idField: 'idUuid',
    fields: ['nombre', 'sku', 'skuProveedor', 'claveProveedor', 'ubicacion'],
    // Used for the articles and for the query alike, so that "rotula" finds "Rótula".
    processTerm: termino =>
      termino
        .normalize('NFD')
        .replace(/[\u0300-\u036f]/g, '')
        .toLowerCase(),
    searchOptions: { prefix: true, fuzzy: 0.2, combineWith: 'AND' },
  })
  mini.addAll(articulos)
  return mini
}

/** A keystroke in a search over the whole catalogue. */
export default (async ({ datos: { articulos } }) => {
  const indice = new IndiceBusqueda()
  const inicio = performance.now()
  await indice.preparar(articulos)
  const preparado = performance.now() - inicio
  const inicioMini = performance.now()
  const mini = crearMiniSearch(articulos)
  const preparadoMini = performance.now() - inicioMini
  // After a sale: another list, in which one product has less stock.
  const vendido = articulos.map((a, i) => (i === 9 ? { ...a, stock: a.stock - 1 } : a))
  const inicioVenta = performance.now()
  // The hits are of no interest, only what the new list costs the index.
  indice.buscar(vendido, 'taladro bosch')
  const trasVenta = performance.now() - inicioVenta
  // One entry more at the end, so here the list itself grows, while the sale changed an entry in
  // place.
  const conNuevo = [...vendido, { ...vendido[0]!, idArticulo: 1, idUuid: '', nombre: 'Algo nuevo' }]
  const inicioAlta = performance.now()
  indice.buscar(conNuevo, 'taladro bosch')
  const trasAlta = performance.now() - inicioAlta
  return [
    {
      nombre: `Una tecla en la búsqueda de ${articulos.length.toLocaleString('es-MX')} productos`,
      cifra: porTecla(texto => indice.buscar(articulos, texto)),
      alternativa: `MiniSearch ${porTecla(texto => mini.search(texto))}`,
    },
    {
      nombre: 'Una tecla por lo que la tienda no tiene',
      cifra: porTecla(texto => indice.buscar(articulos, texto), enVano),
    },
    {
      nombre: 'Sugerencias al pausar',
      cifra: porTecla(texto => calcularSugerencias(indice, { texto, articulos })),
    },
    { nombre: 'Primera búsqueda tras una venta', cifra: ms(trasVenta) },
    { nombre: 'Primera búsqueda tras un alta', cifra: ms(trasAlta) },
    {
      nombre: 'Preparar la búsqueda, en segundo plano',
      cifra: ms(preparado),
      alternativa: `MiniSearch ${ms(preparadoMini)}, sin pausas`,
    },
  ]
}) satisfies Medida
