import { observable, reaction, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { buscarOpcional, obtener } from '#registry'
import { coincideMegapixeles, estaJunta, hayAsignacion, pareceCodigo, pareceModelo } from './coincidencias'
import { FormaArticulo, PIEZA_CODIGO, PIEZA_NOMBRE, TOKEN_CODIGO, TOKEN_NOMBRE } from './FormaArticulo'
import { esMarca, type NormalizadorBusqueda, obtenerNormalizadorBusqueda } from './NormalizadorBusqueda'
import { type Comparador, OrdenesLista, porNombre } from './OrdenesLista'
import { type Consulta, lugaresDe, puntuarArticulo, TerminoPuntuado } from './puntuacion'
import { POR_VER, PRESENTE, TAL_CUAL, TablaBusqueda } from './TablaBusqueda'
import { compactarCodigo, normalizarTexto, terminosDeConsulta } from './textosBusqueda'
import { TerminoBuscado, Vocabulario } from './Vocabulario'

declare module '#registry' {
  interface Servicios {
    IndiceBusqueda: IndiceBusqueda
  }
}

interface OpcionesBusqueda {
  incluirDescripcion?: boolean
  /** The order of equally good products; by name unless given. Pass the same function each time. */
  desempate?: Comparador
  /**
   * For somebody who types: a code that no product has may be half a code, one with a slip, or a size ("12mm") that
   * stands in the names. A scanned code is never guessed at.
   */
  aproximar?: boolean
}

const RECORDADOS = 60
/** So few are ready as soon as they are asked for. */
const POCOS = 3000
const TABLAS = 2

/** Decides which products match a search, and which match best. A list given to it never changes in its place. */
export class IndiceBusqueda {
  private vocabulario = new Vocabulario()
  private formas = new Map<number, FormaArticulo>()
  private formasConDescripcion = new Map<number, FormaArticulo>()
  private ordenes = new OrdenesLista()
  private tablas: TablaBusqueda[] = []
  private tablasConDescripcion: TablaBusqueda[] = []
  private buscados = new Map<string, TerminoBuscado>()
  private puntuados = new Map<string, TerminoPuntuado>()
  alCerrar: (() => void) | undefined
  /** The forms of the catalogue are made. Before that a first search would hold up whoever types it. */
  private readonly preparado = observable.box(false)
  private ultima: { clave: readonly unknown[]; hallados: readonly Articulo[] } | undefined

  constructor(private normalizador: NormalizadorBusqueda = obtenerNormalizadorBusqueda()) {}

  /** The products that match, in the order of the list. */
  filtrarArticulos(lista: readonly Articulo[], consulta: string, incluirDescripcion = false): Articulo[] {
    const tabla = this.tablaDe(lista, incluirDescripcion)
    return Array.from(this.filtrar(tabla, consulta), i => lista[i]!)
  }

  /** The products that match, the best first. */
  buscarYOrdenar(
    lista: readonly Articulo[],
    consulta: string,
    { incluirDescripcion = false, desempate = porNombre, aproximar = false }: OpcionesBusqueda = {},
  ): readonly Articulo[] {
    const tabla = this.tablaDe(lista, incluirDescripcion)
    const clave = [tabla, consulta, desempate, aproximar]
    // List, suggestions and best match ask for the same search one after the other.
    if (this.ultima?.clave.every((parte, i) => parte === clave[i])) return this.ultima.hallados
    let hallados = this.ordenar(tabla, this.filtrar(tabla, consulta), consulta, desempate)
    if (aproximar && hallados.length === 0 && pareceCodigo(consulta)) {
      const q = normalizarTexto(consulta)
      const [{ apariciones }, codigo] = [tabla, compactarCodigo(q)]
      // Half a code is still a code; anything else is guessed at only where no code begins so.
      const empezados = apariciones.conInicioDeCodigo(codigo)
      const porTexto = empezados.length
        ? []
        : this.ordenar(tabla, this.buscarTexto(tabla, q), consulta, desempate)
      const porCodigo = empezados.length ? empezados : apariciones.conCodigoParecido(codigo)
      hallados = [...new Set([...porTexto, ...porCodigo.map(i => lista[i]!)])]
    }
    this.ultima = { clave, hallados }
    return hallados
  }

  /** What somebody may mean who goes on with Enter: the words are there, or a code begins so. No slip is forgiven. */
  suponer(lista: readonly Articulo[], consulta: string): readonly Articulo[] {
    const hallados = this.buscarYOrdenar(lista, consulta)
    if (hallados.length > 0 || !pareceCodigo(consulta)) return hallados
    const { apariciones } = this.tablaDe(lista, false)
    return apariciones.conInicioDeCodigo(compactarCodigo(consulta)).map(i => lista[i]!)
  }

  private ordenar(
    tabla: TablaBusqueda,
    hallados: ArrayLike<number>,
    consulta: string,
    desempate: Comparador,
  ): Articulo[] {
    const lista = tabla.articulos
    const puntajes = hallados.length > 1 ? this.puntuar(tabla, hallados, consulta) : undefined
    if (!puntajes) return Array.from(hallados, i => lista[i]!)
    const { puestos, enOrden } = this.ordenes.de(lista, desempate)
    // Score and place in one number: numbers sort far faster than products.
    const claves = new Float64Array(hallados.length)
    const total = lista.length
    for (let j = 0; j < hallados.length; j++) claves[j] = puestos[hallados[j]!]! - puntajes[j]! * total
    claves.sort()
    const ordenados = new Array<Articulo>(claves.length)
    for (let j = 0; j < claves.length; j++) {
      const puesto = claves[j]! % total
      ordenados[j] = lista[enOrden[puesto < 0 ? puesto + total : puesto]!]!
    }
    return ordenados
  }

  /** The whole list in an order. */
  ordenados(lista: readonly Articulo[], comparador: Comparador): Articulo[] {
    return Array.from(this.ordenes.de(lista, comparador).enOrden, i => lista[i]!)
  }

  /** The one product that a search plainly means: it scores well, and clearly better than the next. */
  mejorCoincidencia(hallados: readonly Articulo[], consulta: string): Articulo | undefined {
    const [primero = 0, segundo = Number.NEGATIVE_INFINITY] = this.puntajes(hallados.slice(0, 2), consulta)
    return primero >= 120 && primero - segundo >= 35 ? hallados[0] : undefined
  }

  /**
   * The first products that have all terms in their name or codes; without any, those with the first term in their
   * name.
   */
  candidatos(lista: readonly Articulo[], terminos: readonly string[], maximo: number): readonly Articulo[] {
    const { formas, apariciones } = this.tablaDe(lista, false)
    const { presentes } = this.prepararConsulta(terminos.join(' '))
    const reunir = (buscados: readonly TerminoBuscado[], campos: number) => {
      const presencias = buscados.map(termino => apariciones.de(termino))
      const hallados: Articulo[] = []
      for (let i = 0; i < formas.length && hallados.length < maximo; i++) {
        const tiene = (termino: TerminoBuscado, t: number) =>
          (presencias[t]![i] !== 0 || termino.frases.length > 0) &&
          (lugaresDe(formas[i]!, termino) & campos) !== 0
        if (buscados.every(tiene)) hallados.push(lista[i]!)
      }
      return hallados
    }
    const enNombre = PIEZA_NOMBRE | TOKEN_NOMBRE
    const todos = reunir(presentes, enNombre | PIEZA_CODIGO | TOKEN_CODIGO)
    return todos.length > 0 ? todos : reunir(presentes.slice(0, 1), enNombre)
  }

  /** Whether one of a few products has every word of a search in its name or codes. */
  algunoTiene(pocos: readonly Articulo[], consulta: string): boolean {
    const preparada = this.prepararConsulta(normalizarTexto(consulta))
    return pocos.some(articulo => {
      const forma = this.formaDe(articulo, false)
      return (
        preparada.presentes.every(termino => lugaresDe(forma, termino) !== 0) &&
        coincideEntera(forma, preparada)
      )
    })
  }

  /** How well each product of a list matches a search: the more, the better. */
  puntajes(lista: readonly Articulo[], consulta: string): number[] {
    const preparada = this.prepararConsulta(normalizarTexto(consulta))
    if (preparada.terminos.length === 0) return []
    return lista.map(articulo => puntuarArticulo(articulo, this.formaDe(articulo, false), preparada))
  }

  /** Whether a search in this list is answered at once. */
  respondeYa(lista: readonly Articulo[]): boolean {
    return lista.length <= POCOS || this.preparado.get()
  }

  /** Makes the forms of a catalogue bit by bit, so that the first search doesn't have to. */
  async preparar(lista: readonly Articulo[], incluirDescripcion = false): Promise<void> {
    // Another business came in: what is left of the former one only takes room.
    if (this.formas.size > 2 * lista.length) this.formas.clear()
    for (let i = 0; i < lista.length; ) {
      const fin = performance.now() + 8
      while (i < lista.length && performance.now() < fin) this.formaDe(lista[i++]!, incluirDescripcion)
      await new Promise(resolver => setTimeout(resolver))
    }
    const tabla = this.tablaDe(lista, incluirDescripcion)
    this.ordenes.de(lista, porNombre)
    // Gathers the codes as well.
    buscarCodigo(tabla, 'a1b2')
    runInAction(() => this.preparado.set(true))
  }

  private formaDe(articulo: Articulo, incluirDescripcion: boolean): FormaArticulo {
    const formas = incluirDescripcion ? this.formasConDescripcion : this.formas
    const conocida = formas.get(articulo.idArticulo)
    if (conocida?.articulo === articulo) return conocida
    const forma = new FormaArticulo(articulo, this.vocabulario, incluirDescripcion)
    formas.set(articulo.idArticulo, forma)
    return forma
  }

  private tablaDe(articulos: readonly Articulo[], incluirDescripcion: boolean): TablaBusqueda {
    const tablas = incluirDescripcion ? this.tablasConDescripcion : this.tablas
    const conocida = tablas.find(tabla => tabla.articulos === articulos)
    if (conocida) return conocida
    const anterior = tablas.find(tabla => sonVersiones(tabla.articulos, articulos))
    const formas = articulos.map((articulo, i) =>
      anterior?.articulos[i] === articulo ? anterior.formas[i]! : this.formaDe(articulo, incluirDescripcion),
    )
    const tabla = new TablaBusqueda(articulos, formas, this.vocabulario.palabras.length, anterior)
    if (anterior) tablas.splice(tablas.indexOf(anterior), 1)
    tablas.unshift(tabla)
    tablas.length = Math.min(tablas.length, TABLAS)
    return tabla
  }

  private prepararConsulta(q: string): Consulta {
    const terminos = terminosDeConsulta(q)
    const distintos = new Set(terminos)
    return {
      q,
      terminos,
      presentes: terminos.map(termino => {
        const expansiones = this.normalizador.expandirTermino(termino)
        return this.buscado(
          termino,
          distintos.size > 1 ? expansiones.filter(e => e === termino || !distintos.has(e)) : expansiones,
        )
      }),
      puntuados: terminos.map(termino => this.puntuado(termino)),
    }
  }

  private buscado(termino: string, expansiones: readonly string[]): TerminoBuscado {
    return recordar(
      this.buscados,
      expansiones.join('|'),
      () => new TerminoBuscado(this.vocabulario, termino, expansiones, esMarca(termino)),
    ).actualizar()
  }

  private puntuado(termino: string): TerminoPuntuado {
    const expansiones = this.normalizador.expandirTermino(termino)
    const buscado = this.buscado(termino, expansiones)
    return recordar(
      this.puntuados,
      expansiones.join('|'),
      () => new TerminoPuntuado(buscado, expansiones, this.vocabulario.palabras),
    )
  }

  /** Places in the list of the products that match. */
  private filtrar(tabla: TablaBusqueda, consulta: string): ArrayLike<number> {
    const q = normalizarTexto(consulta)
    if (!q) return Int32Array.from(tabla.formas.keys())
    return pareceCodigo(consulta) ? buscarCodigo(tabla, q) : this.buscarTexto(tabla, q)
  }

  private buscarTexto({ formas, apariciones }: TablaBusqueda, q: string): ArrayLike<number> {
    const preparada = this.prepararConsulta(q)
    const { presentes } = preparada
    const presencias = presentes.map(termino => apariciones.de(termino))
    const estan = (i: number) => {
      for (let t = 0; t < presencias.length; t++) {
        const presencia = presencias[t]![i]!
        if (presencia & PRESENTE) continue
        const termino = presentes[t]!
        if (!(presencia & POR_VER) && termino.frases.length === 0) return false
        if (!estaEnTexto(formas[i]!, termino)) return false
      }
      return true
    }
    const [primera = new Uint8Array(formas.length)] = presencias
    const puedeFaltar = presentes.length === 0 || presentes[0]!.frases.length > 0
    const literal = presentes.length === 1 && presentes[0]!.texto === q ? TAL_CUAL : 0
    const hallados = new Int32Array(formas.length)
    let cuantos = 0
    for (let i = 0; i < formas.length; i++) {
      if (primera[i] === 0 && !puedeFaltar) continue
      if ((primera[i]! & literal) !== 0 || (estan(i) && coincideEntera(formas[i]!, preparada)))
        hallados[cuantos++] = i
    }
    const porClave = [...apariciones.conCodigo('sat', q), ...apariciones.conCodigo('plu', q)]
    if (cuantos === 0 && porClave.length === 0)
      cuantos = this.buscarJuntas(formas, presencias, preparada, hallados)
    if (porClave.length === 0) return hallados.subarray(0, cuantos)
    return Int32Array.from(new Set([...hallados.subarray(0, cuantos), ...porClave])).sort()
  }

  /** Nothing has the words as they were typed: "crv" may be "CR-V", and "1kg" stand as "1 kg". */
  private buscarJuntas(
    formas: readonly FormaArticulo[],
    presencias: readonly Uint8Array[],
    { terminos, presentes }: Consulta,
    hallados: Int32Array,
  ): number {
    let cuantos = 0
    for (let i = 0; i < formas.length; i++) {
      const forma = formas[i]!
      const faltan = terminos.filter((_, t) => {
        const presencia = presencias[t]![i]!
        const porVer = (presencia & POR_VER) !== 0 || presentes[t]!.frases.length > 0
        return !(presencia & PRESENTE) && !(porVer && estaEnTexto(forma, presentes[t]!))
      })
      if (faltan.length > 0 && faltan.every(termino => estaJunta(forma.completo, termino)))
        hallados[cuantos++] = i
    }
    return cuantos
  }

  private puntuar({ articulos, formas }: TablaBusqueda, hallados: ArrayLike<number>, consulta: string) {
    const preparada = this.prepararConsulta(normalizarTexto(consulta))
    if (preparada.terminos.length === 0) return undefined
    const puntajes = new Int32Array(hallados.length)
    for (let j = 0; j < hallados.length; j++) {
      const i = hallados[j]!
      puntajes[j] = puntuarArticulo(articulos[i]!, formas[i]!, preparada)
    }
    return puntajes
  }
}

/** The same catalogue before and after a change: it begins or ends with the same product. */
function sonVersiones(a: readonly Articulo[], b: readonly Articulo[]): boolean {
  return a[0]?.idArticulo === b[0]?.idArticulo || a.at(-1)?.idArticulo === b.at(-1)?.idArticulo
}

/** Looks up or makes; what wasn't used for longest is forgotten. */
function recordar<T>(mapa: Map<string, T>, clave: string, hacer: () => T): T {
  const valor = mapa.get(clave) ?? hacer()
  mapa.delete(clave)
  mapa.set(clave, valor)
  if (mapa.size > RECORDADOS) mapa.delete(mapa.keys().next().value!)
  return valor
}

/** Only codes count, whole and as they stand; a model number may also be part of the name. */
function buscarCodigo({ apariciones }: TablaBusqueda, q: string): number[] {
  const compacta = compactarCodigo(q)
  const hallados = new Set([
    ...(/^\d{8}$/.test(q) ? apariciones.conCodigo('sat', q) : []),
    ...apariciones.conCodigo('barras', q),
    ...apariciones.conCodigo('barras', q.replace(/\s+/g, '')),
    ...apariciones.conCodigo('codigo', compacta),
    ...apariciones.conCodigo('plu', q),
    ...(pareceModelo(q) ? apariciones.conNombreCompacto(compacta) : []),
  ])
  return [...hallados].sort((a, b) => a - b)
}

/** What no single word tells: "3/16", or a number and its megapixels apart. */
function estaEnTexto(forma: FormaArticulo, { texto, frases }: TerminoBuscado): boolean {
  const { nombre, sku, skuProveedor, claveProveedor, extra, completo } = forma
  return (
    frases.some(frase => completo.includes(frase)) ||
    [nombre, sku, skuProveedor, claveProveedor, extra, completo].some(campo =>
      coincideMegapixeles(texto, campo),
    )
  )
}

/** All terms are there: is it the text itself, or has each term a word of its own? */
function coincideEntera(forma: FormaArticulo, { q, terminos, puntuados }: Consulta): boolean {
  const { nombre, sku, skuProveedor, claveProveedor, ubicacion, descripcion, completo } = forma
  if (nombre.includes(q)) return true
  if (
    completo.includes(q) &&
    [sku, skuProveedor, claveProveedor, ubicacion, descripcion].some(c => c.includes(q))
  ) {
    return true
  }
  if (terminos.length === 0) return false
  const candidatas = puntuados.map(termino => {
    const lugares: number[] = []
    forma.campos.forEach((palabra, lugar) => {
      if (termino.esAfin(palabra)) lugares.push(lugar)
    })
    return lugares
  })
  if (candidatas.some(lugares => lugares.length === 0)) return false
  return hayAsignacion(candidatas) || terminos.every(termino => completo.includes(termino))
}

function crearIndice(): IndiceBusqueda {
  const indice = new IndiceBusqueda()
  const lista = buscarOpcional('ListaArticulos')
  if (lista) {
    indice.alCerrar = reaction(
      () => lista.cargada,
      cargada => {
        if (cargada) void indice.preparar(lista.todos)
      },
      { fireImmediately: true },
    )
  }
  return indice
}

/** The one index of the program; it gets ready as soon as the catalogue has been read. */
export const obtenerIndiceBusqueda = (): IndiceBusqueda => obtener('IndiceBusqueda', crearIndice)
