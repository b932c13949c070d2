import decires from './decires.txt?raw'
import { normalizarBusqueda, partir, raizPalabra, sonido } from './palabras'
import parientes from './parientes.txt?raw'

const renglones = (texto: string) => texto.split('\n').filter(Boolean)

/** Words that say nothing of what is sought, unless the text has no others. */
export const palabrasVacias: ReadonlySet<string> = new Set(
  'a al algo alguien como con cual cuales cuando de del desde donde e el ella en entre es esta estan este esto estos fue ha hacia hay la las le les lo los mas me mi mis muy necesita necesito nos o para pero por porque puede puedo que quien quiere quiero se ser si sin sobre son su sus te tengo tiene u un una unas uno unos voy y ya yo'
    .split(' ')
    .map(sonido),
)

const familias = new Map<string, Set<string>>()
/** The sounds of all words that have relatives, and their roots. */
export const raicesConocidas = new Map<string, string>()
for (const renglon of renglones(parientes)) {
  const palabras = partir(renglon)
  const raices = new Set(palabras.map(raizPalabra))
  for (const palabra of palabras) raicesConocidas.set(sonido(palabra), raizPalabra(palabra))
  for (const raiz of raices) familias.set(raiz, new Set([...(familias.get(raiz) ?? []), ...raices]))
}
const NINGUNO: readonly string[] = []
const listas = new Map([...familias].map(([raiz, suyas]) => [raiz, [...suyas].filter(otra => otra !== raiz)]))

/** The roots of words that are said for the same. */
export const parientesDe = (raiz: string): readonly string[] => listas.get(raiz) ?? NINGUNO

const dichos = new Map(
  renglones(decires).map(renglon => {
    const [titulo = '', frases = ''] = renglon.split(': ')
    return [normalizarBusqueda(titulo), frases.split('; ')]
  }),
)

/** How people ask for what has this title. */
export const dichosDe = (titulo: string): readonly string[] =>
  dichos.get(normalizarBusqueda(titulo)) ?? NINGUNO
