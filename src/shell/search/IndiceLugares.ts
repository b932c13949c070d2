import { distanciaEdicion } from '#business/article/textosBusqueda'
import { normalizarBusqueda, partir, raizPalabra, sonido } from './palabras'
import { dichosDe, palabrasVacias, parientesDe, raicesConocidas } from './vocabulario'

/** What the search reads of an entry. */
export interface TextosPaleta {
  titulo: string
  seccion: string
  palabrasClave: string
  /** Only a setting: whoever types "vender" wants to sell. */
  ajuste?: string
}

/** How well a word that was typed fits one of an entry. */
const IGUAL = 1
const MISMA_RAIZ = 0.95
const EMPIEZA = 0.85
const PARIENTE = 0.6
const UN_ERROR = 0.75
const DOS_ERRORES = 0.6

/** What says little of what is sought weighs so little; what no entry has may be a product or somebody's name. */
const PESO_VACIA = 0.6
const PESO_DESCONOCIDA = 1.6
/** A saying may be longer than the text, and the text longer than a saying. */
const LARGO_DICHO = 0.6
const LARGO_TEXTO = 0.5
/** What a second saying that is close, too, adds to the closest one. */
const SEGUNDO = 0.5

const VACIA = '·'

/** Words that say little have roots of their own: "son" isn't the one of "sonido". */
function raizDicha(palabra: string): string {
  const suena = sonido(palabra)
  return palabrasVacias.has(suena) ? suena + VACIA : raizPalabra(palabra)
}

interface Frase {
  readonly lugar: number
  readonly peso: number
}

/** The entries by what people say for them: the one whose sayings are closest to a text comes first. */
export class IndiceLugares {
  /** Each sound that there is, and its root. */
  private readonly sonidos = new Map<string, string>()
  /** The same by its letters: "lic" doesn't sound yet like the beginning of "licencia". */
  private readonly escritas = new Map<string, string>()
  private readonly enFrases = new Map<string, number[]>()
  private readonly enLugares = new Map<string, Set<number>>()
  private readonly frases: Frase[] = []
  private readonly titulos: string[]

  constructor(
    private readonly entradas: readonly TextosPaleta[],
    dichos = dichosDe,
  ) {
    this.titulos = entradas.map(({ titulo }) => normalizarBusqueda(titulo))
    const leidas = entradas.flatMap(({ titulo, seccion, palabrasClave }, lugar) => {
      for (const palabra of partir(`${titulo} ${seccion} ${palabrasClave}`)) this.anotar(palabra, lugar)
      return [titulo, ...dichos(titulo)].map(frase => {
        const palabras = partir(frase)
        for (const palabra of palabras) this.anotar(palabra, lugar)
        return { lugar, raices: new Set(palabras.map(raizDicha)) }
      })
    })
    for (const { lugar, raices } of leidas) {
      let peso = 0
      for (const raiz of raices) {
        peso += this.pesoDe(raiz)
        const suyas = this.enFrases.get(raiz)
        if (suyas) suyas.push(this.frases.length)
        else this.enFrases.set(raiz, [this.frases.length])
      }
      this.frases.push({ lugar, peso })
    }
    for (const [suena, raiz] of raicesConocidas) if (!this.sonidos.has(suena)) this.sonidos.set(suena, raiz)
  }

  private anotar(palabra: string, lugar: number) {
    const raiz = raizDicha(palabra)
    this.sonidos.set(sonido(palabra), raiz)
    this.escritas.set(palabra, raiz)
    const lugares = this.enLugares.get(raiz)
    if (lugares) lugares.add(lugar)
    else this.enLugares.set(raiz, new Set([lugar]))
  }

  /** The fewer entries have a word, the more it tells. */
  private pesoDe(raiz: string): number {
    if (raiz.endsWith(VACIA)) return PESO_VACIA
    const cuantos = this.enLugares.get(raiz)?.size
    return cuantos ? Math.log(1 + this.entradas.length / cuantos) : PESO_DESCONOCIDA
  }

  /** The roots that a typed word may stand for. */
  private raicesDe(palabra: string, enCurso: boolean): Map<string, number> {
    const halladas = new Map<string, number>()
    const poner = (raiz: string, cuanto: number) => {
      if ((halladas.get(raiz) ?? 0) < cuanto) halladas.set(raiz, cuanto)
    }
    const suena = sonido(palabra)
    const raiz = raizPalabra(palabra)
    if (this.sonidos.has(suena)) poner(raiz, IGUAL)
    else if (this.enLugares.has(raiz) || parientesDe(raiz).length > 0) poner(raiz, MISMA_RAIZ)
    if (enCurso || (halladas.size === 0 && palabra.length >= 3))
      for (const [otra, suya] of this.escritas) if (otra.startsWith(palabra)) poner(suya, EMPIEZA)
    if (halladas.size === 0 && suena.length >= 3)
      for (const [otro, suya] of this.sonidos) if (otro.startsWith(suena)) poner(suya, EMPIEZA)
    if (halladas.size === 0 && suena.length >= 4)
      for (const [otro, suya] of this.sonidos) {
        if (otro.length < 4 || Math.abs(otro.length - suena.length) > 2) continue
        const errores = distanciaEdicion(suena, otro)
        if (errores === 1) poner(suya, UN_ERROR)
        else if (errores === 2 && suena.length >= 7) poner(suya, DOS_ERRORES)
      }
    for (const [suya, cuanto] of [...halladas])
      for (const pariente of parientesDe(suya)) poner(pariente, cuanto * PARIENTE)
    return halladas
  }

  /** How close each entry is to the text, by its position; 1 is what it is called itself. */
  puntuar(texto: string): Float64Array {
    const consulta = normalizarBusqueda(texto)
    const palabras = partir(texto)
    const cercania = new Float64Array(this.frases.length)
    const cobertura = new Float64Array(this.entradas.length)
    let pesoConsulta = 0
    const vistas = new Set<string>()
    for (const [i, palabra] of palabras.entries()) {
      const raiz = raizDicha(palabra)
      if (vistas.has(raiz)) continue
      vistas.add(raiz)
      const vacia = raiz.endsWith(VACIA)
      const raices = vacia ? new Map([[raiz, IGUAL]]) : this.raicesDe(palabra, i === palabras.length - 1)
      // Of a word on its way all that it may become.
      const peso = vacia ? PESO_VACIA : Math.max(PESO_DESCONOCIDA, this.pesoDe(mejorDe(raices) ?? raiz))
      pesoConsulta += peso
      const enFrase = new Map<number, number>()
      const enLugar = new Map<number, number>()
      for (const [suya, cuanto] of raices) {
        for (const frase of this.enFrases.get(suya) ?? [])
          if ((enFrase.get(frase) ?? 0) < cuanto) enFrase.set(frase, cuanto)
        for (const lugar of this.enLugares.get(suya) ?? [])
          if ((enLugar.get(lugar) ?? 0) < cuanto) enLugar.set(lugar, cuanto)
      }
      for (const [frase, cuanto] of enFrase) cercania[frase]! += peso * cuanto
      for (const [lugar, cuanto] of enLugar) cobertura[lugar]! += peso * cuanto
    }
    const puntos = new Float64Array(this.entradas.length)
    const segundos = new Float64Array(this.entradas.length)
    for (const [i, { lugar, peso }] of this.frases.entries()) {
      if (!cercania[i]) continue
      const cerca = cercania[i]! / (pesoConsulta ** LARGO_TEXTO * peso ** LARGO_DICHO)
      const mejor = puntos[lugar]!
      puntos[lugar] = Math.max(mejor, cerca)
      segundos[lugar] = Math.max(segundos[lugar]!, Math.min(mejor, cerca))
    }
    for (const [lugar, { ajuste }] of this.entradas.entries()) {
      if (!cobertura[lugar]) continue
      const titulo = this.titulos[lugar]!
      const dicho = puntos[lugar]! + SEGUNDO * segundos[lugar]!
      puntos[lugar] = (dicho + cobertura[lugar]! / pesoConsulta) / 2
      if (titulo === consulta) puntos[lugar]! += 0.5
      else if (!ajuste) puntos[lugar]! += extraDelTitulo(titulo, consulta)
      if (ajuste) puntos[lugar]! -= 0.03
    }
    return puntos
  }
}

/** With its first letters somebody is on the way to a name; whole words are weighed by what is said. */
function extraDelTitulo(titulo: string, consulta: string): number {
  const pocas = consulta.length <= 3
  if (titulo.startsWith(consulta)) return pocas ? 0.25 : 0.05
  if (pocas) return titulo.includes(` ${consulta}`) ? 0.15 : 0
  // "venta" is one, and "ventas" are those that were made.
  return ` ${titulo} `.includes(` ${consulta} `) ? 0.03 : 0
}

function mejorDe(raices: ReadonlyMap<string, number>): string | undefined {
  let mejor: string | undefined
  for (const [raiz, cuanto] of raices) if (!mejor || cuanto > raices.get(mejor)!) mejor = raiz
  return mejor
}
