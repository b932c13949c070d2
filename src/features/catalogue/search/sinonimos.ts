import { observable, runInAction } from 'mobx'
import { distanciaEdicion, raizDe } from '#business/article/textosBusqueda'
import { NOMBRES_DE_PIEZAS } from '#features/autoparts/textos'
import { terminosDeConsulta } from './leerPalabras'
import { CLASES, MISMA_COSA, TAMBIEN } from './nombresDeCosas'

const enLineas = (texto: string) => texto.trim().split('\n')

/** By its root, how a word of a name is written. */
const escritas = new Map<string, string>()

function anotarRaiz(palabra: string): string {
  const raiz = raizDe(palabra)
  escritas.set(raiz, palabra)
  return raiz
}

/** A root holds only how a word sounds. */
export const comoSeEscribe = (raiz: string): string => escritas.get(raiz) ?? raiz

const raices = (texto: string) => terminosDeConsulta(texto).map(({ clave }) => anotarRaiz(clave))

/** Of each thing its names, and of each name its words. */
const cosas = [...enLineas(MISMA_COSA).map(linea => linea.split(', ')), ...NOMBRES_DE_PIEZAS].map(nombres =>
  nombres.map(raices),
)

type Nombre = readonly string[]

/** Names that stand for one another. */
class Equivalentes {
  /** Single words, by their roots. */
  readonly deUnaPalabra = new Map<string, Set<string>>()
  /** By its first word, each name with what stands for it; word by word is known already. */
  readonly porPrimera = new Map<string, { nombre: Nombre; otros: readonly Nombre[] }[]>()

  constructor(lista: readonly (readonly Nombre[])[]) {
    for (const nombres of lista) {
      const cortos = nombres.flatMap(palabras => (palabras.length === 1 ? palabras : []))
      for (const corto of cortos) this.anotar(corto, cortos)
      for (const nombre of nombres) this.anotarNombre(nombre, nombres)
    }
  }

  anotar(raiz: string, otras: readonly string[]) {
    const conocidas = this.deUnaPalabra.get(raiz) ?? new Set()
    for (const otra of otras) if (otra !== raiz) conocidas.add(otra)
    this.deUnaPalabra.set(raiz, conocidas)
  }

  private anotarNombre(nombre: Nombre, nombres: readonly Nombre[]) {
    const otros = nombres.filter(otro => otro !== nombre && otro.length + nombre.length > 2)
    const [primera = ''] = nombre
    if (otros.length > 0)
      this.porPrimera.set(primera, [...(this.porPrimera.get(primera) ?? []), { nombre, otros }])
  }
}

const deSiempre = new Equivalentes(cosas)
for (const linea of enLineas(TAMBIEN + CLASES)) {
  const [palabra = '', escritasAparte = ''] = linea.split(': ')
  deSiempre.anotar(anotarRaiz(palabra), escritasAparte.split(' ').map(anotarRaiz))
}
for (const linea of enLineas(TAMBIEN)) {
  const [palabra = '', escritasAparte = ''] = linea.split(': ')
  // Who asks for a "cctv" wants the "cámara", too.
  for (const otra of escritasAparte.split(' ')) deSiempre.anotar(anotarRaiz(otra), [anotarRaiz(palabra)])
}

/** What this business calls its goods besides. */
const aprendidos = observable.box(new Equivalentes([]), { deep: false })

/** Changes whenever others are learnt: what was found before them holds no longer. */
export const sinonimosAprendidos = (): object => aprendidos.get()

/** Each line holds names of the same thing. */
export function aprenderSinonimos(lineas: readonly (readonly string[])[]): void {
  const leidas = lineas.map(nombres => nombres.map(raices).filter(nombre => nombre.length > 0))
  runInAction(() => aprendidos.set(new Equivalentes(leidas)))
}

/** Single words for the same, by their roots. */
export const sinonimosDe = (raiz: string): readonly string[] => [
  ...(deSiempre.deUnaPalabra.get(raiz) ?? []),
  ...(aprendidos.get().deUnaPalabra.get(raiz) ?? []),
]

/** The same but for a slip. */
function parecida(raiz: string, otra: string): boolean {
  const maximo = raiz.length >= 8 ? 2 : 1
  return Math.abs(otra.length - raiz.length) <= maximo && distanciaEdicion(raiz, otra) <= maximo
}

/** What a name that was typed with a slip stands for: "desarmdor" is a "destornillador", too. */
export const sinonimosDeParecidas = (raiz: string): readonly string[] =>
  [deSiempre, aprendidos.get()].flatMap(({ deUnaPalabra }) =>
    [...deUnaPalabra].flatMap(([otra, suyas]) => (otra !== raiz && parecida(raiz, otra) ? [...suyas] : [])),
  )

/** The same search in other words, where several stand for one or for several: "papel de baño", "papel higiénico". */
export function otrasFormas(terminos: readonly string[]): string[][] {
  const pedidas = terminos.map(raizDe)
  return pedidas.flatMap((pedida, i) =>
    [deSiempre, aprendidos.get()]
      .flatMap(({ porPrimera }) => porPrimera.get(pedida) ?? [])
      .filter(({ nombre }) => nombre.every((palabra, j) => palabra === pedidas[i + j]))
      .flatMap(({ nombre, otros }) => otros.map(otro => terminos.toSpliced(i, nombre.length, ...otro))),
  )
}

/** The same for a word with a slip: "indoro" is an "inodoro", and so a "taza de baño". */
export const formasDeParecidas = (terminos: readonly string[]): string[][] =>
  terminos.flatMap((termino, i) =>
    /^[a-z]{5,}$/.test(termino)
      ? [deSiempre, aprendidos.get()]
          .flatMap(({ porPrimera }) => [...porPrimera.values()].flat())
          .filter(({ nombre: [palabra = '', otra] }) => !otra && parecida(raizDe(termino), palabra))
          .flatMap(({ otros }) => otros.map(otro => terminos.toSpliced(i, 1, ...otro)))
      : [],
  )
