/*
 * Replays searches letter by letter against the program's own palette search and against a
 * MiniSearch index of the same entries, and reports the median time of a keystroke for each.
 */
import MiniSearch from 'minisearch'
import { buscarEnPaleta } from '#shell/search/buscarEnPaleta'
import '#app/lugares'
import { entradasPaleta } from '#shell/search/entradasPaleta'
import { normalizarBusqueda } from '#shell/search/palabras'
import { type Medida, mediana, ms } from '../Medida'

const busquedas = [
  'vender',
  'corte de caja',
  'fiado',
  'impresora',
  'cuanto vendi',
  'clietnes',
  'agregar proveedor',
]
/** As they are typed: "v", "ve", "ven" … */
const teclas = busquedas.flatMap(texto => Array.from(texto, (_, i) => texto.slice(0, i + 1)))

/** A keystroke in the search for any place of the program. */
export default (async () => {
  // Terms go through the program's own normalisation. A fuzzy value of 0.2 allows edits by word
  // length: "clietnes" has 8 letters, 1.6 rounds to 2, enough to reach "clientes".
  const mini = new MiniSearch({
    idField: 'lugar',
    fields: ['titulo', 'seccion', 'palabrasClave'],
    processTerm: normalizarBusqueda,
    searchOptions: { prefix: true, fuzzy: 0.2, boost: { titulo: 2 } },
  })
  const entradas = entradasPaleta()
  mini.addAll(entradas.map((entrada, lugar) => ({ ...entrada, lugar })))
  // The 70 prefixes make 350 rounds. Math.abs keeps the index valid for a negative round, as -1 %
  // 70 is -1 in JavaScript.
  const porTecla = async (buscar: (texto: string) => unknown) =>
    ms(await mediana(teclas.length * 5, vuelta => buscar(teclas[Math.abs(vuelta) % teclas.length]!)))
  return [
    {
      nombre: `Una tecla en la búsqueda de ${entradas.length} opciones`,
      cifra: await porTecla(texto => buscarEnPaleta(entradas, texto, 12)),
      alternativa: `MiniSearch ${await porTecla(texto => mini.search(texto))}`,
    },
  ]
}) satisfies Medida
