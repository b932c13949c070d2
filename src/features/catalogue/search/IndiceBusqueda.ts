import { observable, reaction, runInAction, when } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { compactarCodigo, normalizarTexto } from '#business/article/textosBusqueda'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import type { Registro } from '#data/sync/Coleccion'
import { type IndiceRefacciones, obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { atenderPrimero } from '#platform/prisa'
import { buscarOpcional, obtener } from '#registry'
import { type ListaVariantes, obtenerListaVariantes } from '../ListaVariantes'
import { palabraDeParte } from './abreviaturas'
import { pareceCodigo } from './coincidencias'
import { FormaArticulo, type PiezaBuscada } from './FormaArticulo'
import { enlaceEmpezado, terminosDeConsulta } from './leerPalabras'
import { lugaresDeAntes } from './lugaresDeAntes'
import { type Comparador, OrdenesLista, porNombre } from './OrdenesLista'
import { PalabrasSabidas } from './PalabrasSabidas'
import { palabrasTalla } from './palabrasTalla'
import { formasDeParecidas, otrasFormas, sinonimosAprendidos } from './sinonimos'
import { IGUAL, type ListasPiezas, PRIMERA, TablaBusqueda } from './TablaBusqueda'
import { VehiculosBuscados } from './VehiculosBuscados'
import { TerminoBuscado, Vocabulario } from './Vocabulario'

declare module '#registry' {
  interface Servicios {
    IndiceBusqueda: IndiceBusqueda
  }
}

export interface OpcionesBusqueda {
  incluirDescripcion?: boolean
  /** The order of equally good products; by name unless given. Pass the same function each time. */
  desempate?: Comparador
  /** A product without a price doesn't come first for being called just so, where others have theirs. */
  paraVender?: boolean
}

interface OpcionesPreparar {
  incluirDescripcion?: boolean
  sabidas?: PalabrasSabidas
}

export interface ResultadoBusqueda {
  /** The best first. */
  readonly articulos: readonly Articulo[]
  /**
   * "codigo": their codes begin so. "contiene": they have it inside a code. "palabras": they have every word. "parecido": all but for a slip, or pieces of words.
   * "cerca": nothing has every word, these have most.
   */
  readonly como: 'codigo' | 'contiene' | 'palabras' | 'parecido' | 'cerca'
  /** The first one is plainly better than the next. */
  readonly claro: boolean
}

/** Only those that have all that was asked for. */
export const losPedidos = ({ articulos, como }: ResultadoBusqueda): readonly Articulo[] =>
  como === 'cerca' ? [] : articulos

const RECORDADOS = 80
const CALENTAMIENTO = 20
/** So few are ready as soon as they are asked for. */
const POCOS = 3000
const TABLAS = 2
/** The few whose words weren't known are read again with the next start. */
const CASI_TODOS = 0.95

const NOMBRE_ENTERO = 40
/** The product is called otherwise than it was asked for. */
const CON_OTRO_NOMBRE = 45
const CLARO = 20

/** Decides which products match a search, and which match best. A list given to it never changes in its place. */
export class IndiceBusqueda {
  private vocabulario = new Vocabulario()
  private formas = new Map<number, FormaArticulo>()
  private formasConDescripcion = new Map<number, FormaArticulo>()
  /** While the forms of a catalogue are made. */
  private sabidas: PalabrasSabidas | undefined
  private ordenes = new OrdenesLista()
  private tablas: TablaBusqueda[] = []
  private tablasConDescripcion: TablaBusqueda[] = []
  private terminos = new Map<string, TerminoBuscado>()
  /** Those that the terms were judged by. */
  private sinonimos: object | undefined
  alCerrar: (() => void) | undefined
  /** The forms of the catalogue are made. Before that a first search would hold up whoever types it. */
  private readonly preparado = observable.box(false)
  private ultima: { clave: readonly unknown[]; resultado: ResultadoBusqueda } | undefined
  /** Of the search under way. */
  private paraVender = false
  private vehiculos: { clave: readonly unknown[]; buscados: VehiculosBuscados } | undefined

  /** With `refacciones` it also knows other codes of a part and the vehicles that it fits. */
  constructor(
    private readonly refacciones: () => IndiceRefacciones | undefined = () => undefined,
    private readonly variantes: () => ListaVariantes | undefined = () => undefined,
  ) {}

  /** What somebody who typed this may mean. */
  buscar(
    lista: readonly Articulo[],
    consulta: string,
    { incluirDescripcion = false, desempate = porNombre, paraVender = false }: OpcionesBusqueda = {},
  ): ResultadoBusqueda {
    const tabla = this.tablaDe(lista, incluirDescripcion)
    const vehiculos = this.vehiculosDe(tabla)
    const clave = [tabla, vehiculos, consulta, desempate, paraVender, sinonimosAprendidos()]
    // List, suggestions and best match ask for the same search one after the other.
    if (this.ultima && mismos(this.ultima.clave, clave)) return this.ultima.resultado
    this.paraVender = paraVender
    const resultado = this.hallar(tabla, consulta, desempate)
    this.ultima = { clave, resultado }
    return resultado
  }

  private hallar(tabla: TablaBusqueda, consulta: string, desempate: Comparador): ResultadoBusqueda {
    const { articulos, apariciones } = tabla
    if (!normalizarTexto(consulta)) return { articulos, como: 'palabras', claro: false }
    const porCodigo = (lugares: readonly number[], como: ResultadoBusqueda['como']) => ({
      articulos: lugares.map(i => articulos[i]!),
      como,
      claro: lugares.length === 1,
    })
    const codigo = pareceCodigo(consulta) ? compactarCodigo(consulta) : ''
    const empezados = apariciones.conInicioDeCodigo(codigo)
    if (empezados.length > 0) {
      // A worn part rarely shows its first letters.
      const gastados =
        codigo.length >= 4 && moduloEnUso('compatibilidad') ? apariciones.conCodigoDentro(codigo) : []
      return {
        ...porCodigo([...new Set([...empezados, ...gastados])], 'codigo'),
        claro: empezados.length === 1,
      }
    }

    const leidos = terminosDeConsulta(consulta)
    const terminos = leidos.map(({ clave }) => clave)
    const piezas = leidos.flatMap(({ clave, partes }) => (partes.length > 0 ? partes : clave))
    // "codo 4 pulgadas" for the "CODO 4".
    const sinUnidades = leidos.map(({ clave, partes: [numero] }) =>
      /^#|^\d{3,4}p$/.test(clave) && numero ? numero : clave,
    )
    const formas = [terminos, ...otrasFormas(terminos)]
    // A long number is a code and nothing else.
    const soloCodigo = /^\d{9,}$/.test(codigo)
    if (!soloCodigo && this.sumarEscrito(tabla, formas)) return this.ordenar(tabla, 'palabras', desempate)
    // "bp 1234" for BP-1234.
    const conEspacios = codigo ? '' : compactarCodigo(consulta)
    const separados = /\d{2}/.test(conEspacios) ? apariciones.conInicioDeCodigo(conEspacios) : []
    if (separados.length > 0) return porCodigo(separados, 'codigo')
    const contienen = codigo ? apariciones.conCodigoDentro(codigo) : []
    if (contienen.length > 0) return porCodigo(contienen, 'contiene')
    const parecidos = codigo ? apariciones.conCodigoParecido(codigo) : []
    if (parecidos.length > 0 || soloCodigo) return porCodigo(parecidos, 'parecido')
    const todas = [...formas, piezas, sinUnidades, ...formasDeParecidas(terminos)]
    if (this.sumar(tabla, todas, true) || (terminos.length > 1 && this.sumar(tabla, todas, true, true)))
      return this.ordenar(tabla, 'parecido', desempate)
    if (!this.sumarLosMas(tabla, terminos)) this.sumarSinVehiculo(tabla, terminos)
    return this.ordenar(tabla, 'cerca', desempate)
  }

  /** How well each product has all words of one of these searches. Answers whether any has. */
  private sumar(
    tabla: TablaBusqueda,
    busquedas: readonly (readonly string[])[],
    perdona: boolean,
    adivina = false,
  ): boolean {
    const { ventajas, apariciones, puntajes } = tabla
    const { largos } = apariciones
    puntajes.fill(0)
    let hallados = 0
    for (const claves of busquedas) {
      const terminos = claves.map(clave => this.termino(clave, perdona, adivina))
      const puntos = terminos.map(termino => apariciones.puntosDe(termino))
      const menos = claves === busquedas[0] ? 0 : CON_OTRO_NOMBRE
      const anotar = (i: number, suma: number) => {
        const total = suma + Math.max(0, 8 - largos[i]!) + ventajas[i]! - menos
        puntajes[i] = Math.max(1, total, puntajes[i]!)
        hallados++
      }
      for (let i = 0; i < ventajas.length; i++) {
        let suma = 0
        for (let t = 0; t < puntos.length; t++) {
          const suyos = puntos[t]![i]!
          if (suyos === 0) {
            suma = 0
            break
          }
          suma += suyos
        }
        if (suma === 0) continue
        const largo = largos[i]!
        // Every word of the name was asked for, as it stands.
        if (
          (ventajas[i]! > 0 || !this.paraVender) &&
          largo === terminos.length &&
          suma >= largo * IGUAL + PRIMERA
        )
          suma += NOMBRE_ENTERO
        anotar(i, suma)
      }
      this.vehiculosDe(tabla)?.sumar(terminos, puntos, anotar)
    }
    return hallados > 0
  }

  /** What has all words. "jabón d" may be on its way to "jabón de": what is called so doesn't vanish for the one letter. */
  private sumarEscrito(tabla: TablaBusqueda, formas: readonly (readonly string[])[]): boolean {
    const hallados = this.sumar(tabla, formas, false)
    const [terminos = []] = formas
    const enlace = enlaceEmpezado(terminos)
    if (!enlace) return hallados
    const { articulos, puntajes } = tabla
    const conTodo = puntajes.slice()
    this.sumar(tabla, [terminos.slice(0, -1)], false)
    const loLleva = new RegExp(`\\s${enlace}`, 'i')
    let alguno = hallados
    for (let i = 0; i < puntajes.length; i++) {
      if (conTodo[i]! > 0) puntajes[i] = conTodo[i]!
      else if (puntajes[i]! > 0 && loLleva.test(articulos[i]!.nombre)) alguno = true
      else puntajes[i] = 0
    }
    return alguno
  }

  /** Nothing has every word: what has most of them. The first one mostly says what it is, and a rare one tells more. Answers whether any has. */
  private sumarLosMas(
    { ventajas, apariciones, puntajes }: TablaBusqueda,
    terminos: readonly string[],
  ): boolean {
    puntajes.fill(0)
    const tienen = new Uint8Array(ventajas.length)
    let mas = Math.max(1, Math.ceil(terminos.length / 2))
    terminos.forEach((termino, t) => {
      const puntos = apariciones.puntosDe(this.termino(termino, false))
      let cuantos = 0
      for (let i = 0; i < puntos.length; i++) if (puntos[i]! > 0) cuantos++
      const peso = (t === 0 ? 6 : 1) + Math.log2(ventajas.length / cuantos)
      for (let i = 0; i < puntos.length; i++) {
        if (puntos[i] === 0) continue
        puntajes[i]! += puntos[i]! * peso
        mas = Math.max(mas, ++tienen[i]!)
      }
    })
    for (let i = 0; i < ventajas.length; i++) if (tienen[i]! < mas) puntajes[i] = 0
    return tienen.some(cuantas => cuantas >= mas)
  }

  /** "balata tsuru 2004", and of no such part it is known: those may fit of which nobody has noted any car. */
  private sumarSinVehiculo(tabla: TablaBusqueda, terminos: readonly string[]) {
    const deVehiculo = this.vehiculosDe(tabla)?.nombrados(terminos.map(clave => this.termino(clave, false)))
    if (!deVehiculo?.size) return
    const pieza = terminos.filter(clave => !deVehiculo.has(clave))
    if (pieza.length === 0 || !this.sumar(tabla, [pieza], false)) return
    const { articulos, puntajes } = tabla
    for (let i = 0; i < puntajes.length; i++)
      if (puntajes[i]! > 0 && this.refacciones()?.aplicacionesDe(articulos[i]!).length) puntajes[i] = 0
  }

  /** By score, and equal ones in the order of the list: as there are few scores, nothing has to be compared. */
  private ordenar(
    { articulos, puntajes }: TablaBusqueda,
    como: ResultadoBusqueda['como'],
    desempate: Comparador,
  ): ResultadoBusqueda {
    const enOrden = this.ordenes.de(articulos, desempate)
    let [mejor, segundo] = [0, 0]
    for (let i = 0; i < puntajes.length; i++) {
      const puntaje = puntajes[i]!
      if (puntaje > mejor) [mejor, segundo] = [puntaje, mejor]
      else if (puntaje > segundo) segundo = puntaje
    }
    // For each score, how many have more: there the first one with it stands.
    const lugares = new Int32Array(mejor + 2)
    for (let i = 0; i < puntajes.length; i++) if (puntajes[i]! > 0) lugares[puntajes[i]! - 1]!++
    for (let puntaje = mejor; puntaje >= 0; puntaje--) lugares[puntaje]! += lugares[puntaje + 1]!
    const ordenados = new Array<Articulo>(lugares[0]!)
    for (let k = 0; k < enOrden.length; k++) {
      const puntaje = puntajes[enOrden[k]!]!
      if (puntaje > 0) ordenados[lugares[puntaje]!++] = articulos[enOrden[k]!]!
    }
    return { articulos: ordenados, como, claro: mejor - segundo >= CLARO }
  }

  /** The whole list in an order. */
  ordenados(lista: readonly Articulo[], comparador: Comparador): Articulo[] {
    return Array.from(this.ordenes.de(lista, comparador), i => lista[i]!)
  }

  /** Whether a search in this list is answered at once. */
  respondeYa(lista: readonly Articulo[]): boolean {
    return lista.length <= POCOS || this.preparado.get()
  }

  /**
   * Makes the forms of a catalogue bit by bit, so that the first search doesn't have to. `sabidas` are the words that its texts had
   * with the last start.
   */
  async preparar(
    lista: readonly Articulo[],
    { incluirDescripcion = false, sabidas }: OpcionesPreparar = {},
  ): Promise<void> {
    // Another business came in: what is left of the former one only takes room.
    if (this.formas.size > 2 * lista.length) this.formas.clear()
    this.sabidas = sabidas
    for (let i = 0; i < lista.length; ) {
      const fin = performance.now() + 8
      while (i < lista.length && performance.now() < fin) this.formaDe(lista[i++]!, incluirDescripcion)
      await ceder()
    }
    this.sabidas = undefined
    // Gathers names and codes as well, and lets the browser see which code is used much.
    for (const { nombre } of lista.slice(0, CALENTAMIENTO)) {
      for (const consulta of [nombre.slice(0, 1), `${nombre.slice(0, 6)}q`, `${nombre.slice(0, 9)} xq9z`]) {
        this.buscar(lista, consulta, { incluirDescripcion })
        // From here on each search is only a little faster: whoever has typed something needn't wait for that.
        this.estaListo()
        await new Promise(resolver => setTimeout(resolver))
      }
    }
    this.estaListo()
    if (sabidas && lista.length > POCOS && sabidas.sabidos < lista.length * CASI_TODOS)
      await sabidas.guardar([...this.formas.values()], this.vocabulario).catch(anotar)
  }

  private estaListo() {
    runInAction(() => this.preparado.set(true))
  }

  private formaDe(articulo: Articulo, incluirDescripcion: boolean): FormaArticulo {
    const formas = incluirDescripcion ? this.formasConDescripcion : this.formas
    const conocida = formas.get(articulo.idArticulo)
    const pieza = this.piezaDe(articulo)
    const deTallas = palabrasTalla(this.variantes()?.deArticulo(articulo.idUuid) ?? [])
    const deParte = this.refacciones() ? palabraDeParte(articulo.nombre) : ''
    const tallas = deParte ? `${deTallas} ${deParte}` : deTallas
    if (
      conocida?.tallas === tallas &&
      mismoTexto(conocida.articulo, articulo) &&
      mismaPieza(conocida.pieza, pieza)
    )
      return conocida
    const forma = new FormaArticulo(
      articulo,
      this.vocabulario,
      incluirDescripcion,
      pieza,
      tallas,
      this.sabidas,
    )
    formas.set(articulo.idArticulo, forma)
    return forma
  }

  private piezaDe(articulo: Articulo): PiezaBuscada | undefined {
    const refacciones = this.refacciones()
    if (!refacciones) return undefined
    const ficha = refacciones.fichaDe(articulo)
    const equivalentes = refacciones.equivalentesDe(articulo)
    return ficha || equivalentes.length > 0 ? { ficha, equivalentes } : undefined
  }

  /** Another one each time that a vehicle, a part of one, or the list has changed. */
  private vehiculosDe(tabla: TablaBusqueda): VehiculosBuscados | undefined {
    const refacciones = this.refacciones()
    if (!refacciones) return undefined
    const clave = [tabla.apariciones, refacciones.vehiculos.todos, refacciones.aplicaciones.todos]
    if (!this.vehiculos || !mismos(this.vehiculos.clave, clave))
      this.vehiculos = { clave, buscados: new VehiculosBuscados(refacciones, tabla, this.vocabulario) }
    return this.vehiculos.buscados
  }

  private tablaDe(articulos: readonly Articulo[], incluirDescripcion: boolean): TablaBusqueda {
    const tablas = incluirDescripcion ? this.tablasConDescripcion : this.tablas
    const [refacciones, variantes] = [this.refacciones(), this.variantes()]
    const piezas = (refacciones || variantes) && {
      fichas: refacciones?.fichas.todos ?? SIN_PIEZAS.fichas,
      equivalentes: refacciones?.equivalentes.todos ?? SIN_PIEZAS.equivalentes,
      variantes: variantes?.todos ?? SIN_PIEZAS.variantes,
    }
    const conocida = tablas.find(tabla => tabla.articulos === articulos && mismasListas(tabla.piezas, piezas))
    if (conocida) return conocida
    const anterior = tablas.find(tabla => sonVersiones(tabla.articulos, articulos))
    const cambiadas = piezasCambiadas(anterior?.piezas, piezas)
    const deAntes = anterior && lugaresDeAntes(anterior.articulos, articulos, idDe)
    const formas = articulos.map((articulo, i) => {
      const lugar = deAntes?.[i] ?? -1
      return anterior?.articulos[lugar] === articulo && !cambiadas.has(articulo.idUuid)
        ? anterior.formas[lugar]!
        : this.formaDe(articulo, incluirDescripcion)
    })
    const tabla = new TablaBusqueda(articulos, formas, this.vocabulario.palabras.length, anterior, piezas)
    if (anterior) tablas.splice(tablas.indexOf(anterior), 1)
    tablas.unshift(tabla)
    tablas.length = Math.min(tablas.length, TABLAS)
    return tabla
  }

  /** Looks up or makes; what wasn't used for longest is forgotten. */
  private termino(clave: string, perdona: boolean, adivina = false): TerminoBuscado {
    const sinonimos = sinonimosAprendidos()
    if (this.sinonimos !== sinonimos) this.terminos.clear()
    this.sinonimos = sinonimos
    const nombre = `${clave}${perdona ? '~' : ''}${adivina ? '~' : ''}`
    const antes = perdona ? this.termino(clave, adivina) : undefined
    const termino = this.terminos.get(nombre) ?? new TerminoBuscado(this.vocabulario, clave, antes)
    this.terminos.delete(nombre)
    this.terminos.set(nombre, termino)
    if (this.terminos.size > RECORDADOS) this.terminos.delete(this.terminos.keys().next().value!)
    return termino.actualizar()
  }
}

const idDe = ({ idArticulo }: Articulo) => idArticulo

const SIN_PIEZAS: ListasPiezas = { fichas: [], equivalentes: [], variantes: [] }

const mismos = (unos: readonly unknown[], otros: readonly unknown[]) =>
  unos.length === otros.length && unos.every((uno, i) => uno === otros[i])

const mismasListas = (unas?: ListasPiezas, otras?: ListasPiezas) =>
  unas?.fichas === otras?.fichas &&
  unas?.equivalentes === otras?.equivalentes &&
  unas?.variantes === otras?.variantes

/** Of which products, by UUID, something is known that wasn't before, or the other way round. */
function piezasCambiadas(antes: ListasPiezas = SIN_PIEZAS, ahora: ListasPiezas = SIN_PIEZAS): Set<string> {
  return new Set([
    ...distintos(antes.fichas, ahora.fichas).map(({ id_producto }) => id_producto),
    ...distintos(antes.equivalentes, ahora.equivalentes).map(({ idProducto }) => idProducto),
    ...distintos(antes.variantes, ahora.variantes).map(({ idProducto }) => idProducto),
  ])
}

/** Records that only one of two versions of a list has. Both keep their order. */
function distintos<T extends Registro>(antes: readonly T[], ahora: readonly T[]): T[] {
  const hallados: T[] = []
  let j = 0
  for (const registro of antes) {
    const actual = ahora[j]
    if (actual === registro) j++
    else {
      hallados.push(registro)
      if (actual?.idUuid === registro.idUuid) {
        hallados.push(actual)
        j++
      }
    }
  }
  return hallados.concat(ahora.slice(j))
}

const TEXTOS = [
  ...(['nombre', 'codigoBarras', 'sku', 'skuProveedor', 'claveProveedor'] as const),
  ...(['claveProdServ', 'plu', 'ubicacion', 'descripcion'] as const),
]

/** Prices and stock change, for all at once in another branch: nobody searches for those. */
const mismoTexto = (uno: Articulo, otro: Articulo) =>
  uno === otro || (TEXTOS.every(campo => uno[campo] === otro[campo]) && mismasEtiquetas(uno, otro))

const mismasEtiquetas = ({ etiquetas: unas }: Articulo, { etiquetas: otras }: Articulo) =>
  unas === otras ||
  (unas.length === otras.length &&
    unas.every(({ nombreEtiqueta }, i) => nombreEtiqueta === otras[i]!.nombreEtiqueta))

const mismaPieza = (una?: PiezaBuscada, otra?: PiezaBuscada) =>
  una?.ficha === otra?.ficha && mismos(una?.equivalentes ?? [], otra?.equivalentes ?? [])

/** The same catalogue before and after a change: it begins or ends with the same product. */
function sonVersiones(a: readonly Articulo[], b: readonly Articulo[]): boolean {
  return a[0]?.idArticulo === b[0]?.idArticulo || a.at(-1)?.idArticulo === b.at(-1)?.idArticulo
}

/** With one of these on, a search also knows the codes and vehicles of parts. */
const MODULOS_REFACCIONES = ['compatibilidad', 'ubicacion_gavetas', 'cascos_cambio']
const refaccionesEnUso = () => (MODULOS_REFACCIONES.some(moduloEnUso) ? obtenerRefacciones() : undefined)
const variantesEnUso = () => (moduloEnUso('variantes') ? obtenerListaVariantes() : undefined)

/** Also where they can't be read: the catalogue is searched without them. */
function piezasLeidas(): boolean {
  const { fichas, equivalentes } = refaccionesEnUso() ?? {}
  return [fichas, equivalentes, variantesEnUso()].every(
    lista => !lista || lista.cargada || Boolean(lista.falla),
  )
}

const anotar = (traza: unknown) =>
  buscarOpcional('ConsolaSistema')?.logWarn({
    fuente: 'Búsqueda',
    mensaje: 'No se pudo usar lo que ya se sabía del catálogo: se lee de nuevo',
    traza,
  })

async function recordar(base: BaseAbierta): Promise<PalabrasSabidas> {
  const sabidas = new PalabrasSabidas(base)
  await sabidas.leer().catch(anotar)
  return sabidas
}

function crearIndice(): IndiceBusqueda {
  const indice = new IndiceBusqueda(refaccionesEnUso, variantesEnUso)
  const lista = buscarOpcional('ListaArticulos')
  if (lista) {
    // They come while the catalogue is being read, and are of use only once.
    let sabidas: Promise<PalabrasSabidas> | undefined
    const preparar = async () => {
      const suyas = await sabidas
      sabidas = undefined
      if (!lista.cargada) return
      const trabajo = indice.preparar(lista.todos, { sabidas: suyas })
      // Whoever has typed something waits for this, and nobody yet for the customers of twenty years.
      void atenderPrimero(Promise.race([trabajo, when(() => indice.respondeYa(lista.todos))]))
      await trabajo
    }
    const soltar = [
      reaction(
        () => baseLocalAbierta(),
        base => {
          sabidas = base && recordar(base)
        },
        { fireImmediately: true },
      ),
      reaction(
        () => lista.cargada && piezasLeidas(),
        cargada => {
          if (cargada) void preparar()
        },
        { fireImmediately: true },
      ),
    ]
    indice.alCerrar = () => {
      for (const dejar of soltar) dejar()
    }
  }
  return indice
}

/** The one index of the program; it gets ready as soon as the catalogue has been read. */
export const obtenerIndiceBusqueda = (): IndiceBusqueda => obtener('IndiceBusqueda', crearIndice)
