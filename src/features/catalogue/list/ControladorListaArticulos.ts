import { compareShallow, makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import type { Articulo, EtiquetaArticulo } from '#business/article/Articulo'
import { mismoVehiculoVenta, SIN_VEHICULO, type VehiculoVenta } from '#business/document/VehiculoVenta'
import { alCambiarPersona } from '#data/session/alCambiarPersona'
import { BusquedaVehiculo } from '#features/autoparts/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { buscar, buscarOpcional, obtener } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { obtenerCarritoLocal } from '../CarritoLocal'
import { type ClaveOrden, FILTROS_STOCK, type FiltroStock, ORDENES } from '../consultaLista'
import { abrirDetalleArticulo } from '../detail/abrirDetalleArticulo'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import type { PrecargaArticulo } from '../editor/DatosArticulo'
import { precargaDeTexto } from '../editor/precargaDeTexto'
import { avisarDesconocido } from '../picker/avisarDesconocido'
import { obtenerBusquedasRecientes } from '../search/BusquedasRecientes'
import { buscarEscrito, notaDeResultados } from '../search/buscarEscrito'
import { cargarCodigos } from '../search/codigoEntero'
import { pareceCodigo } from '../search/coincidencias'
import { obtenerIndiceBusqueda } from '../search/IndiceBusqueda'
import { leerCodigo, tocayoDe } from '../search/leerCodigo'
import { calcularSugerencias, SIN_SUGERENCIAS } from '../search/sugerencias'
import { normalizar } from '../taxonomy/ArbolTaxonomia'
import { etiquetaDeNodo } from '../taxonomy/clasificar'
import { numeroDeNodo, obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import { seccionesEtiquetas } from '../taxonomy/seccionesEtiquetas'
import {
  DEPARTAMENTO,
  eleccionesArticulos,
  filtrosPropios,
  filtrosRefacciones,
  filtrosStock,
} from './filtrosArticulos'

declare module '#registry' {
  interface Servicios {
    ControladorListaArticulos: ControladorListaArticulos
  }
}

/** A scanner types faster than this between two keys. */
const PAUSA_BUSQUEDA_MS = 40
const PAUSA_SUGERENCIAS_MS = 150

type OrdenElegible = Exclude<ClaveOrden, 'relevancia'>
const USUAL = 'recien_agregados'
const { relevancia, [USUAL]: recientes, ...ordenesElegibles } = ORDENES

/** What the catalogue list shows, and how. It outlives its page: whoever comes back finds it as it was. */
export class ControladorListaArticulos {
  private alTocarEdita = false
  /** The text in the search box; the list follows a moment later. */
  textoEscrito = ''
  incluirDescripcion = false
  /** Descriptions are being read for the first search in them. */
  preparando = false
  /** What was read with a whole code that nothing had, maybe a name, too. */
  private leidoSinArticulo = ''
  /** Just made here: the list brings it into view. */
  nuevo: Articulo | undefined
  /** Tags of which a product must have one. */
  etiquetas: ReadonlyMap<number, EtiquetaArticulo> = new Map()
  menuEtiquetasAbierto = false
  /** Module "precios_dia": only what is weighed, only what perishes. */
  soloBascula = false
  soloPerecedero = false
  /** Module "variantes". */
  talla = ''
  color = ''
  /** Module "compatibilidad": parts for this vehicle only. */
  vehiculo: VehiculoVenta = SIN_VEHICULO
  /** The open ticket from which it was taken: it is that customer's, and goes with him. */
  private ticketDelVehiculo = ''
  readonly paraVehiculo: BusquedaVehiculo = new BusquedaVehiculo({
    texto: () => this.textoEscrito,
    vehiculo: () => this.vehiculo,
    fijar: (vehiculo, queda) => {
      this.fijarVehiculo(vehiculo)
      if (queda !== undefined) this.buscarTexto(queda)
    },
    esCodigo: texto => buscarEscrito(texto).como === 'codigo',
  })
  sugerencias: readonly string[] = SIN_SUGERENCIAS
  readonly lista: ListaFiltrada<Articulo, OrdenElegible> = new ListaFiltrada({
    fuente: () => buscar('ListaArticulos'),
    clave: articulo => articulo.idUuid,
    texto: () => [],
    hallar: (todos, busqueda, orden) => this.hallar(todos, busqueda, orden),
    ordenes: {
      // Searched for, the best matches come first, until somebody chooses another order.
      recien_agregados: { etiqueta: () => this.ordenUsual },
      ...ordenesElegibles,
    },
    filtros: [...filtrosStock(() => this), ...filtrosRefacciones],
    elecciones: [...eleccionesArticulos],
    otros: () => filtrosPropios(this),
    alLimpiar: () => this.buscarTexto(''),
    marcasPorVez: 50,
  })
  private uuidElegido = ''
  #espera: ReturnType<typeof setTimeout>[] = []
  #soltar: (() => void)[]

  constructor() {
    makeAutoObservable(
      this,
      {
        lista: false,
        paraVehiculo: false,
        vehiculo: observableRef,
        etiquetas: observableRef,
        sugerencias: observableRef,
        nuevo: observableRef,
      },
      { autoBind: true },
    )
    // A product that was deleted is no way to go on.
    const sinBorrados = reaction(
      () => buscar('ListaArticulos').todos.length,
      () => this.sugerencias !== SIN_SUGERENCIAS && this.sugerir(),
    )
    const sinVehiculoAjeno = reaction(
      () => this.seFueElVehiculo,
      seFue => seFue && this.fijarVehiculo(SIN_VEHICULO),
    )
    const sinEtiquetasAjenas = reaction(
      () =>
        this.etiquetas.size ? ([this.nombreDepartamento, obtenerListaTaxonomia().arbol] as const) : undefined,
      (ahora, antes) => ahora && antes && this.dejarEtiquetasDe(ahora[0]),
      { equals: compareShallow },
    )
    // By its name nothing would be found any more.
    const conNombreNuevo = reaction(
      () => this.departamento,
      (ahora, antes) => {
        const sigue = antes && normalizar(antes.nombre) === normalizar(this.lista.valorElegido(DEPARTAMENTO))
        if (ahora || !sigue) return
        this.lista.elegir(DEPARTAMENTO, obtenerListaTaxonomia().porUuid(antes.idUuid)?.nombre ?? '')
      },
    )
    this.#soltar = [
      sinBorrados,
      sinVehiculoAjeno,
      conNombreNuevo,
      sinEtiquetasAjenas,
      alCambiarPersona(this.empezarDeNuevo),
    ]
  }

  /** Whoever comes next finds the list as if it had just been opened. */
  private empezarDeNuevo() {
    this.lista.empezarDeNuevo()
    this.lista.ordenar(USUAL)
    this.incluirDescripcion = false
  }

  get catalogo(): readonly Articulo[] {
    return buscar('ListaArticulos').todos
  }

  get hayFotos(): boolean {
    return this.catalogo.some(({ imagenUrl }) => imagenUrl)
  }

  private get departamento(): NodoTaxonomia | undefined {
    const elegido = this.lista.valorElegido(DEPARTAMENTO)
    return elegido ? obtenerListaTaxonomia().departamentoLlamado(elegido) : undefined
  }

  /** Of the only department that the list shows; empty where it shows what belongs to none. */
  get nombreDepartamento(): string | undefined {
    return this.lista.valorElegido(DEPARTAMENTO) ? (this.departamento?.nombre ?? '') : undefined
  }

  /** What the list was last searched for. */
  get consulta(): string {
    return this.lista.busqueda
  }

  /** The best matches of a search come first, unless the user has chosen an order. */
  private hallar(todos: readonly Articulo[], consulta: string, orden: OrdenElegible): readonly Articulo[] {
    const indice = obtenerIndiceBusqueda()
    const { comparar } = ORDENES[orden]
    if (!consulta.trim()) return indice.ordenados(todos, comparar)
    const { articulos, como } = buscarEscrito(consulta, this.opcionesBusqueda)
    const hallados = this.leidoEnVano ? [] : articulos
    if (orden === USUAL)
      return this.paraVehiculo.activa && como !== 'codigo'
        ? this.paraVehiculo.fit.ordenar(hallados)
        : hallados
    const suyos = new Set(hallados)
    return indice.ordenados(todos, comparar).filter(articulo => suyos.has(articulo))
  }

  private get opcionesBusqueda() {
    return { incluirDescripcion: this.incluirDescripcion, desempate: relevancia.comparar }
  }

  /** Until something has that code: what only looks like it isn't shown. */
  private get leidoEnVano(): string {
    const leido = this.leidoSinArticulo
    return leido && !leerCodigo(leido).exacto ? leido : ''
  }

  get mejorCoincidencia(): Articulo | undefined {
    if (!this.consulta.trim()) return undefined
    const { articulos, claro } = buscarEscrito(this.consulta, this.opcionesBusqueda)
    return claro ? articulos[0] : undefined
  }

  /** The product of the preview: the chosen one while the list has it, else the first. */
  get elegido(): Articulo | undefined {
    const { visibles } = this.lista
    const elegido = buscar('ListaArticulos').porUuid(this.uuidElegido)
    return elegido && visibles.includes(elegido) ? elegido : visibles[0]
  }

  /** How many products of the catalogue each stock filter would keep. */
  get conteosStock(): Record<FiltroStock, number> {
    const { catalogo } = this
    const contar = ([clave, { pasa }]: [string, (typeof FILTROS_STOCK)[FiltroStock]]) => [
      clave,
      catalogo.reduce((suma, articulo) => (pasa(articulo) ? suma + 1 : suma), 0),
    ]
    return Object.fromEntries(Object.entries(FILTROS_STOCK).map(contar))
  }

  /** At the foot of the list: what narrows it, and its order. */
  get resumen(): string {
    const { nombresDeFiltros, orden } = this.lista
    return `Filtro: ${nombresDeFiltros.join(', ') || FILTROS_STOCK.todos.etiqueta} · Orden: ${orden === USUAL ? this.ordenUsual : ORDENES[orden].etiqueta}`
  }

  private get ordenUsual(): string {
    return this.consulta.trim() ? relevancia.etiqueta : recientes.etiqueta
  }

  /** A tap on a product opens its form. Whoever takes the till over and may not change products sees them, as ever. */
  get editando(): boolean {
    return this.alTocarEdita && puedeEditarArticulos()
  }

  fijarEditando(editando: boolean) {
    this.alTocarEdita = editando
  }

  /** Every key in the search box: the list follows at once, completions when the typing pauses. */
  escribir(texto: string) {
    this.textoEscrito = texto
    // What was looked at before isn't what is asked for now: the best match goes into the cart.
    this.uuidElegido = ''
    this.olvidarEspera()
    this.sugerencias = SIN_SUGERENCIAS
    this.#espera = [
      setTimeout(() => this.fijarConsulta(texto), PAUSA_BUSQUEDA_MS),
      setTimeout(this.sugerir, PAUSA_SUGERENCIAS_MS),
    ]
  }

  /** Without the pause after the last key. */
  buscarYa() {
    if (this.#espera.length) this.fijarConsulta(this.textoEscrito)
  }

  /** Enter, a suggestion or a recent search: this is what was meant. */
  buscarTexto(texto: string) {
    this.olvidarEspera()
    this.sugerencias = SIN_SUGERENCIAS
    this.textoEscrito = texto
    this.fijarConsulta(texto)
    // A customer's plate is no search that anybody repeats.
    if (!this.paraVehiculo.identifica(texto)) obtenerBusquedasRecientes().agregar(texto)
  }

  /** Whoever scans a code, or types it and presses Enter, wants to see the one product that has it; or to mark it, where he marks. */
  async enviar(texto: string) {
    await cargarCodigos()
    const { codigo, exacto, articulos } = leerCodigo(texto)
    const [primero, otro] = articulos
    this.buscarTexto(codigo)
    // A name that only one has is as good as its code; a piece of a code is a guess.
    const unico = this.lista.visibles.length === 1 && !pareceCodigo(codigo)
    const tocayo = exacto ? undefined : tocayoDe(codigo, articulos)
    const articulo = tocayo ?? ((exacto || unico) && !otro ? primero : undefined)
    if (articulo) {
      this.elegir(articulo)
      // Scanned twice it is still meant.
      if (this.lista.marcando) return this.lista.estaMarcado(articulo) || this.lista.marcar(articulo)
      return this.editando ? abrirFormularioArticulo({ articulo }) : abrirDetalleArticulo(articulo)
    }
    const { tipo, sugeridos = [] } = this.paraVehiculo.intencion ?? {}
    if (tipo === 'vin') {
      const [vehiculo, ademas] = sugeridos
      if (vehiculo && !ademas) this.paraVehiculo.elegirVehiculoSugerido(vehiculo)
      return
    }
    if (primero || !pareceCodigo(codigo)) return
    runInAction(() => {
      this.leidoSinArticulo = texto
    })
    // The list itself offers to add it, should it be a code after all.
    if (tipo !== 'placa') avisarDesconocido(texto, abrirDetalleArticulo)
  }

  /** A new product out of what wasn't found. */
  get precarga(): PrecargaArticulo {
    return precargaDeTexto(this.leidoEnVano || this.consulta)
  }

  /** Where the list shows something else than what was asked for. */
  get nota(): string | undefined {
    const { consulta } = this
    if (!consulta.trim() || this.leidoEnVano || this.lista.visibles.length === 0) return undefined
    return notaDeResultados(consulta, buscarEscrito(consulta, this.opcionesBusqueda))
  }

  /** A new product: what was searched for in vain is how it begins. */
  async agregar(): Promise<void> {
    this.buscarYa()
    const falta = this.nota !== undefined || this.lista.visibles.length === 0
    const buscado = falta && this.consulta.trim() && this.paraVehiculo.intencion?.tipo !== 'vin'
    const nuevo = await abrirFormularioArticulo({ precarga: buscado ? this.precarga : undefined })
    if (!nuevo) return
    this.lista.descubrir(nuevo)
    // Where it looks for everything again, so does its field.
    if (!this.consulta) this.buscarTexto('')
    this.elegir(nuevo)
    runInAction(() => {
      this.nuevo = nuevo
    })
  }

  cerrarSugerencias() {
    this.sugerencias = SIN_SUGERENCIAS
  }

  async fijarIncluirDescripcion(incluir: boolean): Promise<void> {
    if (incluir) {
      this.preparando = true
      await obtenerIndiceBusqueda().preparar(this.catalogo, { incluirDescripcion: true })
    }
    runInAction(() => {
      this.preparando = false
      this.incluirDescripcion = incluir
    })
  }

  /** `de` is the product on which it was touched: with its own tag chosen, only an older search can keep it out of sight. */
  alternarEtiqueta(etiqueta: EtiquetaArticulo, de?: Articulo) {
    const etiquetas = new Map(this.etiquetas)
    const quitada = etiquetas.delete(etiqueta.idEtiqueta)
    if (!quitada) etiquetas.set(etiqueta.idEtiqueta, etiqueta)
    this.etiquetas = etiquetas
    if (quitada || !de || this.lista.visibles.some(({ idUuid }) => idUuid === de.idUuid)) return
    this.lista.limpiar()
    this.etiquetas = new Map([[etiqueta.idEtiqueta, etiqueta]])
  }

  /** Tags that another department doesn't have, or that were deleted or hidden since, would leave nothing in the list. */
  private dejarEtiquetasDe(departamento: string | undefined) {
    const { arbol } = obtenerListaTaxonomia()
    const suyas = new Map(
      seccionesEtiquetas(arbol, { departamento })
        .flatMap(({ etiquetas }) => etiquetas)
        .map(nodo => [numeroDeNodo(nodo), nodo]),
    )
    this.etiquetas = new Map(
      [...this.etiquetas.keys()].flatMap(numero => {
        const nodo = suyas.get(numero)
        // As it is called now.
        return nodo ? [[numero, etiquetaDeNodo(nodo, arbol)]] : []
      }),
    )
  }

  alternarMenuEtiquetas() {
    this.menuEtiquetasAbierto = !this.menuEtiquetasAbierto
  }

  fijarEtiquetas(etiquetas: ReadonlyMap<number, EtiquetaArticulo>) {
    this.etiquetas = etiquetas
  }

  quitarEtiquetas(estas: readonly EtiquetaArticulo[]) {
    const quedan = new Map(this.etiquetas)
    for (const { idEtiqueta } of estas) quedan.delete(idEtiqueta)
    this.etiquetas = quedan
  }

  fijarFiltroFrescos(soloBascula: boolean, soloPerecedero: boolean) {
    this.soloBascula = soloBascula
    this.soloPerecedero = soloPerecedero
  }

  fijarFiltroVariante(talla: string, color: string) {
    this.talla = talla
    this.color = color
  }

  /** That of the open ticket, where it is for another one than the list. */
  get vehiculoDelTicket(): VehiculoVenta | undefined {
    const { vehiculo = SIN_VEHICULO } = buscarOpcional('ControladorVenta')?.actual ?? {}
    return vehiculo.idVehiculo && !mismoVehiculoVenta(vehiculo, this.vehiculo) ? vehiculo : undefined
  }

  fijarVehiculo(vehiculo: VehiculoVenta, ticket = '') {
    this.vehiculo = vehiculo
    this.ticketDelVehiculo = ticket
  }

  private get seFueElVehiculo(): boolean {
    const ticket = this.ticketDelVehiculo && buscarOpcional('ControladorVenta')?.actual
    if (!ticket) return false
    return ticket.clave !== this.ticketDelVehiculo || !mismoVehiculoVenta(ticket.vehiculo, this.vehiculo)
  }

  tomarVehiculoDelTicket() {
    const { actual } = buscar('ControladorVenta')
    this.fijarVehiculo(actual.vehiculo, actual.clave)
  }

  elegir(articulo: Articulo) {
    this.uuidElegido = articulo.idUuid
  }

  /** Whoever does something with one of those that he found has typed what he meant, also without Enter. */
  tomar(articulo: Articulo): Articulo {
    this.elegir(articulo)
    obtenerBusquedasRecientes().agregar(this.consulta)
    return articulo
  }

  alternarVistaCompacta() {
    const preferencias = buscar('PreferenciasApp')
    void preferencias.cambiar({ vistaCompacta: !preferencias.vistaCompacta })
  }

  agregarAlCarrito(articulo: Articulo, unidades = 1) {
    obtenerBusquedasRecientes().agregar(this.consulta)
    obtenerCarritoLocal().agregar(articulo, unidades)
  }

  alCerrar() {
    for (const soltar of this.#soltar) soltar()
    this.olvidarEspera()
  }

  private fijarConsulta(texto: string) {
    this.leidoSinArticulo = ''
    const nueva = texto.trim()
    if (nueva === this.consulta.trim()) return
    // Whoever looks for something else doesn't mean the tags of before.
    if (nueva && this.etiquetas.size > 0) this.etiquetas = new Map()
    this.lista.buscar(texto)
  }

  private sugerir() {
    this.sugerencias = calcularSugerencias(obtenerIndiceBusqueda(), {
      texto: this.textoEscrito,
      articulos: this.catalogo,
      recientes: obtenerBusquedasRecientes().textos,
      incluirDescripcion: this.incluirDescripcion,
    })
  }

  private olvidarEspera() {
    for (const temporizador of this.#espera) clearTimeout(temporizador)
    this.#espera = []
  }
}

export const obtenerListaArticulos = (): ControladorListaArticulos =>
  obtener('ControladorListaArticulos', () => new ControladorListaArticulos())
