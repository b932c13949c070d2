import { makeAutoObservable, observableRef } from 'mobx'
import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '../dialogs/avisos'
import { hoy } from '../hoy'
import { compararNombres } from '../text/compararNombres'
import { type OrdenRecordado, ordenRecordado } from './OrdenRecordado'
import { type ClavePeriodo, rangoPeriodo } from './periodosLista'
import { llamadosPrimero, prepararBusqueda, textoBuscable } from './textoBuscable'

/** What holds the records: a list in memory, or just they. */
interface FuenteLista<T> {
  readonly todos: readonly T[]
  readonly cargada?: boolean
  /** In words, when they couldn't be read. */
  readonly falla?: string
  /** Reads them once more after that. */
  readonly reintentar?: () => unknown
  /** There are older ones that haven't been read: no count of all is true. */
  readonly hayMas?: boolean
  /** While the others are being read: all that this filter lets through. */
  readonly primeros?: { readonly filtro: string; readonly todos: readonly T[] }
}

/** A filter that is one tap away, with the number of records behind it. */
export interface FiltroLista<T> {
  clave: string
  etiqueta: string
  icono?: string
  /** Missing: the chip that lets its whole group through. It stands first; without one the group gets "Todos". */
  pasa?: (registro: T) => boolean
  /** Of a group one holds at a time. Without a group each is a switch of its own. */
  grupo?: string
  /** Pressed again it stays: the way back is the chip that lets its group through. */
  fijo?: true
  /** Of one that lets its group through: takes off all that others chose, too, but for whom and what is looked for. */
  deTodo?: true
  /** What it means that it lets nothing through: "Ya pagó todo". Of a group that is good news. */
  sinNada?: string
  /** Rarely wanted: behind "Más filtros" where the page has that, until it is chosen. */
  raro?: boolean
  visible?: () => boolean
}

/** A filter with more values than chips have room for. They are those that the records have. */
export interface EleccionLista<T> {
  clave: string
  /** "Departamento": what is chosen. */
  etiqueta: string
  /** "Todos los deptos". */
  todos: string
  /** Names the records without a value; where missing, nobody can choose them. */
  ninguno?: string
  valor: (registro: T) => string
  /** Whom it names (UUID), where two may have one name; empty where nothing but the name is known. */
  id?: (registro: T) => string
  /** In which order people go through them, as states follow each other; by name where missing. */
  enOrden?: readonly string[]
  /** Offered once this other one is chosen, with the values that are left then: the shelf of an aisle. */
  de?: string
  visible?: () => boolean
}

/** A filter that has a control of its own elsewhere, as a tag or a vehicle. Its chip takes it away again. */
export interface FiltroPropio<T> {
  etiqueta: string
  pasa: (registro: T) => boolean
  quitar: () => void
  /** Whom the list is about: "Todos" are all of his. */
  seQueda?: true
  /** Its own control shows it already, with the way out: it needs no chip. */
  seVe?: true
}

interface OrdenLista<T> {
  /** A function where it isn't always the same. */
  etiqueta: string | (() => string)
  /** What is compared; without it the records stay as they come. */
  por?: (registro: T) => unknown
  descendente?: boolean
}

interface MemoriaOrden<O> {
  leer(): unknown
  guardar(orden: O): unknown
}

type Clave<T> = (registro: T) => string | number

interface OpcionesLista<T, O extends string> {
  /** Asked again whenever something changes: `() => buscar('ListaClientes')`. */
  fuente: () => FuenteLista<T> | readonly T[]
  /** What tells one from another; records have their UUID. */
  clave?: Clave<T>
  /** All that a search may find it by; numbers are amounts. */
  texto: (registro: T) => readonly (string | number | undefined)[]
  /** What that text takes from elsewhere: once one of these is another one, all texts are read anew. */
  textoCon?: () => readonly unknown[]
  /** Found by something that isn't in that text. */
  ademas?: (registro: T) => boolean
  /** What belongs here at all: "only those in use". */
  entra?: (registro: T) => boolean
  /** Out of sight until somebody asks for "Mostrar ocultos". */
  oculto?: (registro: T) => boolean
  filtros?: readonly FiltroLista<T>[]
  elecciones?: readonly EleccionLista<T>[]
  /** Those in force now. */
  otros?: () => readonly FiltroPropio<T>[]
  /** The first is the usual one. */
  ordenes?: Readonly<Record<O, OrdenLista<T>>>
  /** With it the list has a period. */
  fecha?: (registro: T) => Date | undefined
  /** What has no date may be of any day: it is listed whatever the period. */
  sinFechaSiempre?: boolean
  /** The name under which this device keeps the chosen order, or what keeps it. */
  recuerda?: string | MemoriaOrden<O>
  /** So many are marked by one press of "Marcar todos", where somebody could do harm to all of them. */
  marcasPorVez?: number
  /** What several are marked for, on the button that leads to it; "Marcar varios" where missing. */
  paraMarcar?: string
  /** Why one can't be marked beside these, in words; not for a table. */
  fallaAlMarcar?: (registro: T, marcadas: readonly T[]) => string | undefined
  /** When search and filters are taken away together: what else belongs to the search. */
  alLimpiar?: () => void
  /** For a search of its own: the records found, in order. Then `texto` and the `por` of an order count for nothing. */
  hallar?: (todos: readonly T[], busqueda: string, orden: O) => readonly T[]
}

const SIN_VALOR = '\u0000'

/**
 * What a list shows: the records of a source that match search, period and filters, in order. Everything is derived:
 * whoever changes a record changes the list.
 */
export class ListaFiltrada<T extends object, O extends string = string> {
  busqueda = ''
  orden: O
  periodo: ClavePeriodo = 'todo'
  /** With the period "fechas". */
  fechas: { desde: Date; hasta: Date } | undefined
  /** The rows show boxes to mark them by. */
  marcando = false
  /** Hidden ones are listed too. */
  verOcultos = false
  /** The keys of the records that are marked. */
  marcados: ReadonlySet<string | number> = new Set()
  /** Filter in force, by group … */
  private puestos = new Map<string, string>()
  /** … and chosen value, with what it is called. */
  private elegidos = new Map<string, { valor: string; etiqueta: string }>()
  #textos = new WeakMap<T, string>()
  #textoCon: readonly unknown[] = []
  readonly #recordado: OrdenRecordado<T>
  readonly opciones: OpcionesLista<T, O>
  readonly clave: Clave<T>

  constructor(
    opciones: OpcionesLista<T, O> & (T extends { idUuid: string } ? unknown : { clave: Clave<T> }),
  ) {
    this.opciones = opciones
    this.#recordado = ordenRecordado(opciones.recuerda)
    this.clave = opciones.clave ?? (registro => (registro as T & { idUuid: string }).idUuid)
    const guardado = memoriaDe(opciones.recuerda)?.leer()
    const ordenes = Object.keys(opciones.ordenes ?? {}) as O[]
    this.orden = ordenes.find(orden => orden === guardado) ?? ordenes[0] ?? ('' as O)
    makeAutoObservable(
      this,
      { opciones: false, clave: false, fechas: observableRef, marcados: observableRef },
      { autoBind: true },
    )
  }

  private get fuente(): FuenteLista<T> {
    const fuente = this.opciones.fuente()
    return 'todos' in fuente ? fuente : { todos: fuente }
  }

  get falla(): string | undefined {
    return this.fuente.falla
  }

  get reintentar(): (() => unknown) | undefined {
    return this.fuente.reintentar
  }

  get cargando(): boolean {
    return this.fuente.cargada === false && !this.falla && !this.primeros
  }

  /** What there is to see already, where nobody has asked for anything else. */
  private get primeros(): readonly T[] | undefined {
    const { cargada, primeros } = this.fuente
    const basta = cargada === false && primeros?.todos.length && !this.busqueda.trim()
    return basta && this.tieneFiltro(primeros.filtro) ? primeros.todos : undefined
  }

  /** What a filter would show isn't known, or not yet. */
  get sinConteos(): boolean {
    return this.hayMas || this.fuente.cargada === false
  }

  /** Of all time there are more than these. */
  get hayMas(): boolean {
    return this.periodo === 'todo' && this.fuente.hayMas === true
  }

  /** All that belong here, whatever is searched. */
  get todos(): readonly T[] {
    const { entra, oculto } = this.opciones
    const todos = this.primeros ?? this.fuente.todos
    const suyos = entra ? todos.filter(entra) : todos
    return oculto && !this.verOcultos ? suyos.filter(registro => !oculto(registro)) : suyos
  }

  /** Whether "Mostrar ocultos" would show any, or does. */
  get conOcultos(): boolean {
    const { entra, oculto } = this.opciones
    return (
      this.verOcultos ||
      Boolean(oculto && this.fuente.todos.some(registro => oculto(registro) && (entra?.(registro) ?? true)))
    )
  }

  private get ordenados(): readonly T[] {
    const { por, descendente } = this.opciones.ordenes?.[this.orden] ?? {}
    return por ? this.#recordado.ordenar(this.orden, this.todos, por, descendente) : this.todos
  }

  private get buscados(): readonly T[] {
    const { hallar, ademas, fecha, ordenes = {}, textoCon } = this.opciones
    if (hallar) return hallar(this.todos, this.busqueda, this.orden)
    const coincide = prepararBusqueda(this.busqueda)
    if (!coincide) return this.ordenados
    const con = textoCon?.() ?? []
    if (con.some((uno, i) => uno !== this.#textoCon[i])) this.#textos = new WeakMap()
    this.#textoCon = con
    const hallados = this.ordenados.filter(registro => coincide(this.textoDe(registro)) || ademas?.(registro))
    // An order that somebody chose holds, and so do days.
    const eligeOrden = this.orden !== (Object.keys(ordenes)[0] ?? '')
    return eligeOrden || fecha ? hallados : llamadosPrimero(hallados, this.busqueda, this.textoDe)
  }

  /** The stretch of time that is asked for; nothing for all of it. */
  get rango(): { desde: Date; hasta: Date } | undefined {
    return this.periodo === 'todo' ? undefined : rangoPeriodo(this.periodo, hoy(), this.fechas)
  }

  /** What search and period find; the filters choose among these. */
  private get hallados(): readonly T[] {
    const { rango } = this
    const { fecha, sinFechaSiempre = false } = this.opciones
    if (!fecha || !rango) return this.buscados
    const [desde, hasta] = [+rango.desde, +rango.hasta]
    return this.buscados.filter(registro => {
      const momento = fecha(registro)?.getTime()
      return momento === undefined ? sinFechaSiempre : momento >= desde && momento < hasta
    })
  }

  /** The filters that this user gets to see, group by group. */
  get filtros(): readonly FiltroLista<T>[] {
    return conTodosPrimero(this.opciones.filtros?.filter(({ visible }) => visible?.() ?? true) ?? [])
  }

  get elecciones(): readonly EleccionLista<T>[] {
    const { elecciones = [] } = this.opciones
    return elecciones.filter(({ de, visible }) => (!de || this.elegidos.has(de)) && (visible?.() ?? true))
  }

  get otros(): readonly FiltroPropio<T>[] {
    return this.opciones.otros?.() ?? []
  }

  /** By group, what a record must be. */
  private get enVigor(): [grupo: string, pasa: (registro: T) => boolean][] {
    return [
      ...this.filtros
        .filter(filtro => filtro.pasa && this.tiene(filtro))
        .map(filtro => [grupoDe(filtro), filtro.pasa!] as [string, (registro: T) => boolean]),
      ...this.elecciones.flatMap((eleccion): [string, (registro: T) => boolean][] => {
        const elegido = this.valorElegido(eleccion)
        const buscado = elegido === SIN_VALOR ? '' : sinCaso(elegido)
        return elegido ? [[eleccion.clave, registro => sinCaso(valorDe(eleccion, registro)) === buscado]] : []
      }),
      ...this.otros.map(({ etiqueta, pasa }): [string, (registro: T) => boolean] => [etiqueta, pasa]),
    ]
  }

  get visibles(): readonly T[] {
    const { enVigor } = this
    return enVigor.length ? this.hallados.filter(r => enVigor.every(([, pasa]) => pasa(r))) : this.hallados
  }

  /** What would be seen without the filters of these groups, as that of the states. */
  filtradosSin(...grupos: readonly string[]): readonly T[] {
    const otros = this.enVigor.filter(([suyo]) => !grupos.includes(suyo))
    return this.hallados.filter(registro => otros.every(([, pasa]) => pasa(registro)))
  }

  /** How many records each filter would show, everything else as it is. */
  get conteos(): ReadonlyMap<string, number> {
    const { enVigor, filtros } = this
    const cuentas = new Map(filtros.map(({ clave }) => [clave, 0]))
    for (const registro of this.hallados) {
      let fuera: string | undefined
      let grupos = 0
      for (const [grupo, pasa] of enVigor)
        if (!pasa(registro)) {
          fuera = grupo
          grupos++
        }
      // Kept out by one group alone, it still counts for the other filters of that group.
      if (grupos > 1) continue
      for (const filtro of filtros)
        if ((grupos === 0 || fuera === grupoDe(filtro)) && (filtro.pasa?.(registro) ?? true))
          cuentas.set(filtro.clave, cuentas.get(filtro.clave)! + 1)
    }
    const suyos = this.otros.filter(({ seQueda }) => seQueda)
    for (const { clave, deTodo } of filtros)
      if (deTodo) cuentas.set(clave, this.buscados.filter(r => suyos.every(({ pasa }) => pasa(r))).length)
    return cuentas
  }

  /** Whether this filter is on. */
  tiene({ clave, grupo, pasa, deTodo }: FiltroLista<T>): boolean {
    if (deTodo)
      return this.periodo === 'todo' && !this.puestos.size && !this.elegidos.size && !this.pasajeros.length
    return grupo && !pasa ? !this.puestos.has(grupo) : this.puestos.get(grupo ?? clave) === clave
  }

  /** By its key: whether a filter is on. */
  tieneFiltro(clave: string): boolean {
    return this.filtros.some(filtro => filtro.clave === clave && this.tiene(filtro))
  }

  /** By its key, too: with which filter the list begins. */
  empezarCon(clave: string) {
    const filtro = this.opciones.filtros?.find(uno => uno.clave === clave)
    if (filtro && (filtro.visible?.() ?? true) && !this.tiene(filtro)) this.alternar(filtro)
  }

  private get pasajeros() {
    return this.otros.filter(({ seQueda }) => !seQueda)
  }

  alternar(filtro: FiltroLista<T>) {
    if (filtro.deTodo) return this.soltar(this.pasajeros)
    if (filtro.fijo && this.tiene(filtro)) return
    const grupo = grupoDe(filtro)
    if (!filtro.pasa || this.tiene(filtro)) this.puestos.delete(grupo)
    else this.puestos.set(grupo, filtro.clave)
  }

  private get repartos() {
    return new Map(this.elecciones.map(eleccion => [eleccion.clave, this.repartoDe(eleccion)]))
  }

  /** For each choice the values that the records have, by name. */
  get valores(): ReadonlyMap<string, readonly { valor: string; etiqueta: string }[]> {
    return new Map([...this.repartos].map(([clave, { valores }]) => [clave, valores]))
  }

  private repartoDe(eleccion: EleccionLista<T>) {
    const { ninguno, todos, de, enOrden = [] } = eleccion
    const valores = new Map<string, { valor: string; etiqueta: string }>()
    const dentro = this.enVigor.find(([grupo]) => grupo === de)?.[1]
    for (const registro of dentro ? this.todos.filter(dentro) : this.todos) {
      const valor = valorDe(eleccion, registro)
      const clave = sinCaso(valor)
      if (!valores.has(clave)) valores.set(clave, { valor, etiqueta: eleccion.valor(registro).trim() })
    }
    // What is chosen is named as long as it is in force, also when the last record that had it has another by now.
    const elegido = this.elegidos.get(eleccion.clave)
    const sinNinguno = elegido?.valor === SIN_VALOR
    if (elegido && !sinNinguno) valores.set(sinCaso(elegido.valor), elegido)
    const separa = valores.size > 1
    const sinValor = valores.delete('') || sinNinguno
    // One that nobody has foreseen comes after them.
    const lugar = ({ etiqueta }: { etiqueta: string }) => {
      const indice = enOrden.indexOf(etiqueta)
      return indice < 0 ? enOrden.length : indice
    }
    return {
      separa,
      valores: [
        { valor: '', etiqueta: todos },
        ...[...valores.values()].sort(
          (a, b) => lugar(a) - lugar(b) || compararNombres(a.etiqueta, b.etiqueta),
        ),
        ...(sinValor && ninguno ? [{ valor: SIN_VALOR, etiqueta: ninguno }] : []),
      ],
    }
  }

  valorElegido({ clave }: Pick<EleccionLista<T>, 'clave'>): string {
    return this.elegidos.get(clave)?.valor ?? ''
  }

  /** As people read it; empty where all are let through. */
  nombreElegido({ clave }: EleccionLista<T>): string {
    return this.elegidos.get(clave)?.etiqueta ?? ''
  }

  /** "" lets all through. */
  elegir({ clave }: Pick<EleccionLista<T>, 'clave'>, valor: string) {
    const etiqueta = valor && this.valores.get(clave)?.find(uno => uno.valor === valor)?.etiqueta
    if (valor) this.elegidos.set(clave, { valor, etiqueta: etiqueta || valor })
    else this.elegidos.delete(clave)
    for (const otra of this.opciones.elecciones ?? []) if (otra.de === clave) this.elegidos.delete(otra.clave)
  }

  fijarPeriodo(periodo: ClavePeriodo, fechas?: { desde: Date; hasta: Date }) {
    this.periodo = periodo
    this.fechas = fechas
  }

  fijarVerOcultos(ver: boolean) {
    this.verOcultos = ver
  }

  buscar(texto: string) {
    this.busqueda = texto
  }

  ordenar(orden: O) {
    this.orden = orden
    void memoriaDe(this.opciones.recuerda)?.guardar(orden)
  }

  /** Where all have the same value there is nothing to choose; where some have none, a single one is worth it. */
  get eleccionesUtiles() {
    return this.elecciones.filter(
      eleccion => this.valorElegido(eleccion) || this.repartos.get(eleccion.clave)?.separa,
    )
  }

  /** There is nothing to find, however one looks for it. */
  get sinNada(): boolean {
    return !this.fuente.todos.length && !this.fuente.hayMas && !this.primeros
  }

  /** Whether anything keeps records out of sight … */
  get filtrada(): boolean {
    return this.busqueda.trim() !== '' || this.conFiltros
  }

  /** … beside the search, which is emptied in its own field. */
  get conFiltros(): boolean {
    return this.periodo !== 'todo' || this.enVigor.length > 0
  }

  /** How many a search finds, and filters that somebody forgot keep out of sight. */
  get fueraDeFiltros(): number {
    return this.busqueda.trim() ? this.buscados.length - this.visibles.length : 0
  }

  /** What keeps records out of sight beside the search, as people read it: "Agotados", "Ferretería". */
  get nombresDeFiltros(): readonly string[] {
    return [
      ...this.filtros.flatMap(filtro => (filtro.pasa && this.tiene(filtro) ? filtro.etiqueta : [])),
      ...this.elecciones.flatMap(eleccion => this.nombreElegido(eleccion) || []),
      ...this.otros.map(({ etiqueta }) => etiqueta),
    ]
  }

  limpiar() {
    this.busqueda = ''
    this.quitarFiltros()
    this.opciones.alLimpiar?.()
  }

  /** For whoever comes next: what others had marked isn't his to delete. */
  empezarDeNuevo() {
    this.limpiar()
    this.fijarMarcando(false)
  }

  /** What is searched for stays. */
  quitarFiltros() {
    this.soltar(this.otros)
  }

  /** Takes away what keeps this record out of sight: whoever has just made it would think that it is lost. */
  descubrir(registro: T) {
    const clave = this.clave(registro)
    const esta = (todos: readonly T[]) => todos.some(uno => this.clave(uno) === clave)
    if (!esta(this.todos)) return
    if (!esta(this.buscados)) this.buscar('')
    if (!esta(this.visibles)) this.quitarFiltros()
  }

  private soltar(propios: readonly FiltroPropio<T>[]) {
    this.fijarPeriodo('todo')
    this.puestos.clear()
    this.elegidos.clear()
    for (const { quitar } of propios) quitar()
  }

  /** Another text for each other list: then the rows start from their top again. */
  get vuelta(): string {
    const { busqueda, orden, periodo, fechas, puestos, elegidos } = this
    const otros = this.otros.map(({ etiqueta }) => etiqueta)
    return JSON.stringify([busqueda.trim(), orden, periodo, fechas, [...puestos], [...elegidos], otros])
  }

  /** In the order in which they were marked. */
  get marcadas(): readonly T[] {
    const { marcados, clave } = this
    if (!marcados.size) return []
    const suyas = new Map(this.todos.filter(this.estaMarcado).map(registro => [clave(registro), registro]))
    return [...marcados].flatMap(uno => suyas.get(uno) ?? [])
  }

  estaMarcado(registro: T): boolean {
    return this.marcados.has(this.clave(registro))
  }

  fallaAlMarcar(registro: T): string | undefined {
    return this.estaMarcado(registro) ? undefined : this.opciones.fallaAlMarcar?.(registro, this.marcadas)
  }

  /** Marks or unmarks; with `hasta` marks all from the last one on. */
  marcar(registro: T, hasta = false) {
    const { clave } = this
    this.marcando = true
    const falla = this.fallaAlMarcar(registro)
    if (falla) return mostrarAviso('Marcar', falla)
    const marcados = new Set(this.marcados)
    const ultimo = hasta && [...marcados].at(-1)
    const desde = ultimo ? this.visibles.findIndex(otro => clave(otro) === ultimo) : -1
    if (desde >= 0) {
      const aqui = this.visibles.indexOf(registro)
      for (const otro of this.visibles.slice(Math.min(desde, aqui), Math.max(desde, aqui) + 1))
        if (!this.fallaAlMarcar(otro)) marcados.add(clave(otro))
    } else if (!marcados.delete(clave(registro))) marcados.add(clave(registro))
    this.marcados = marcados
  }

  get todosMarcados(): boolean {
    return this.visibles.some(this.estaMarcado) && this.sinMarcar.length === 0
  }

  private get sinMarcar(): readonly T[] {
    return this.visibles.filter(registro => !this.estaMarcado(registro) && !this.fallaAlMarcar(registro))
  }

  /** "Marcar todos", or only the next ones. */
  get rotuloMarcar(): string {
    const { marcasPorVez = Number.POSITIVE_INFINITY } = this.opciones
    return this.sinMarcar.length > marcasPorVez ? `Marcar los siguientes ${marcasPorVez}` : 'Marcar todos'
  }

  /** Marks or unmarks those in the list now; what was marked in another search stays. */
  marcarTodos(si: boolean) {
    const marcados = new Set(this.marcados)
    if (si) {
      const juntas = [...this.marcadas]
      for (const uno of this.sinMarcar.slice(0, this.opciones.marcasPorVez))
        if (!this.opciones.fallaAlMarcar?.(uno, juntas)) {
          juntas.push(uno)
          marcados.add(this.clave(uno))
        }
    } else for (const uno of this.visibles) marcados.delete(this.clave(uno))
    this.marcados = marcados
  }

  fijarMarcados(marcados: ReadonlySet<string | number>) {
    this.marcando ||= marcados.size > 0
    this.marcados = marcados
  }

  /** Shows the boxes, or puts them away with their marks. */
  fijarMarcando(marcando: boolean) {
    this.marcando = marcando
    this.marcados = new Set()
  }

  private textoDe(registro: T): string {
    let texto = this.#textos.get(registro)
    if (texto === undefined) {
      texto = textoBuscable(this.opciones.texto(registro))
      this.#textos.set(registro, texto)
    }
    return texto
  }
}

const sinCaso = (texto: string) => texto.trim().toLowerCase()
/** Who has no name any more, as a deleted place, can't be chosen by it. */
function valorDe<T>({ id, valor }: EleccionLista<T>, registro: T): string {
  const nombre = valor(registro).trim()
  return nombre && (id?.(registro).trim() || nombre)
}
const grupoDe = ({ clave, grupo }: { clave: string; grupo?: string }) => grupo ?? clave

/** In each group the chip that lets all through stands first; where an area names none, it is "Todos". */
function conTodosPrimero<T>(filtros: readonly FiltroLista<T>[]): readonly FiltroLista<T>[] {
  const grupos = [...new Set(filtros.map(grupoDe))]
  // A switch alone narrows whatever they let through.
  const solo = (grupo: string) => filtros.filter(uno => grupoDe(uno) === grupo).length === 1
  return grupos
    .toSorted((a, b) => Number(solo(a)) - Number(solo(b)))
    .flatMap(grupo => {
      const suyos = filtros.filter(uno => grupoDe(uno) === grupo)
      const todos = suyos.find(({ pasa }) => !pasa)
      if (todos) return [todos, ...suyos.filter(uno => uno !== todos)]
      return suyos.length > 1 ? [{ clave: `${grupo}.todos`, grupo, etiqueta: 'Todos' }, ...suyos] : suyos
    })
}

function memoriaDe<O extends string>(
  recuerda: string | MemoriaOrden<O> | undefined,
): MemoriaOrden<O> | undefined {
  if (typeof recuerda !== 'string') return recuerda
  const [clave, { preferencias }] = [`lista.${recuerda}.orden`, plataforma()]
  return { leer: () => preferencias.leer(clave), guardar: orden => preferencias.guardar(clave, orden) }
}
