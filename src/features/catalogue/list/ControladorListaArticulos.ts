import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { buscarPorCodigo } from '#features/autoparts/buscarRefacciones'
import { SIN_REFACCIONES } from '#features/autoparts/IndiceRefacciones'
import { RepositorioRefacciones } from '#features/autoparts/RepositorioRefacciones'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional, obtener } from '#registry'
import type { Articulo, EtiquetaArticulo } from '../Articulo'
import { obtenerCarritoLocal } from '../CarritoLocal'
import {
  type ClaveOrden,
  departamentosDe,
  FILTROS_STOCK,
  type FiltroStock,
  filtroDepartamento,
  ORDENES,
  RANGOS_PRECIO,
  type RangoPrecio,
  SIN_DEPARTAMENTO,
  TAMANOS_PAGINA,
  TODOS_LOS_DEPTOS,
} from '../consultaLista'
import { listarVariantes } from '../listarVariantes'
import { obtenerBusquedasRecientes } from '../search/BusquedasRecientes'
import { obtenerIndiceBusqueda } from '../search/IndiceBusqueda'
import { calcularSugerencias, type ResultadoSugerencias, SIN_SUGERENCIAS } from '../search/sugerencias'
import { MarcasEliminar } from './MarcasEliminar'

declare module '#registry' {
  interface Servicios {
    ControladorListaArticulos: ControladorListaArticulos
  }
}

export type ModoLista = 'normal' | 'editar' | 'eliminar'

/** One filter in force, and how to take it away. */
interface FiltroActivo {
  etiqueta: string
  quitar: () => void
}

/** With one of these on, the list also knows the codes and vehicles of auto parts. */
const MODULOS_REFACCIONES = ['compatibilidad', 'ubicacion_gavetas', 'cascos_cambio']
const CLAVE_TAMANO = 'listar_articulos_por_pagina'
/** A scanner types faster than this between two keys. */
const PAUSA_BUSQUEDA_MS = 40
const PAUSA_SUGERENCIAS_MS = 150
const VUELTA_PRECIO = Object.keys(RANGOS_PRECIO) as RangoPrecio[]

const enMayusculas = (texto: string) => texto.trim().toUpperCase()

const leerTamano = () => {
  const guardado = plataforma().preferencias.leer(CLAVE_TAMANO)
  return TAMANOS_PAGINA.find(tamano => tamano === guardado) ?? TAMANOS_PAGINA[0]
}

/** What the catalogue list shows, and how. It outlives its page: whoever comes back finds it as it was. */
export class ControladorListaArticulos {
  modo: ModoLista = 'normal'
  /** The text in the search box … */
  textoEscrito = ''
  /** … and what the list was last searched for. */
  consulta = ''
  incluirDescripcion = false
  /** Descriptions are being read for the first search in them. */
  preparando = false
  filtroStock: FiltroStock = 'todos'
  rangoPrecio: RangoPrecio = 'todos'
  departamento = TODOS_LOS_DEPTOS
  orden: ClaveOrden = 'recien_agregados'
  /** Tags of which a product must have one. */
  etiquetas: ReadonlyMap<number, EtiquetaArticulo> = new Map()
  /** Module "precios_dia": only what is weighed, only what perishes. */
  soloBascula = false
  soloPerecedero = false
  /** Module "variantes". */
  talla = ''
  color = ''
  refacciones = SIN_REFACCIONES
  pagina = 1
  tamanoPagina: number = leerTamano()
  sugerencias: ResultadoSugerencias = SIN_SUGERENCIAS
  readonly marcas = new MarcasEliminar(this)
  private uuidElegido = ''
  private espera: ReturnType<typeof setTimeout>[] = []
  private soltar: () => void

  constructor() {
    makeAutoObservable<this, 'espera' | 'soltar'>(
      this,
      {
        etiquetas: observableRef,
        marcas: false,
        sugerencias: observableRef,
        refacciones: observableRef,
        espera: false,
        soltar: false,
      },
      { autoBind: true },
    )
    this.soltar = reaction(
      () => buscar('ListaArticulos').cargada && MODULOS_REFACCIONES.some(moduloEnUso),
      activo => void this.cargarRefacciones(activo),
      { fireImmediately: true },
    )
  }

  get catalogo(): readonly Articulo[] {
    return buscar('ListaArticulos').todos
  }

  get cargando(): boolean {
    const { cargada, falla } = buscar('ListaArticulos')
    return !cargada && !falla
  }

  /** Everything that passes search and filters, in order. */
  get visibles(): readonly Articulo[] {
    const filtros = [
      FILTROS_STOCK[this.filtroStock].pasa,
      RANGOS_PRECIO[this.rangoPrecio].pasa,
      filtroDepartamento(this.departamento),
      this.etiquetas.size > 0 && ((a: Articulo) => a.etiquetas.some(e => this.etiquetas.has(e.idEtiqueta))),
      moduloEnUso('precios_dia') && this.soloBascula && ((a: Articulo) => a.usaBascula),
      moduloEnUso('precios_dia') && this.soloPerecedero && ((a: Articulo) => a.perecedero),
      this.conVariante && ((a: Articulo) => this.conVariante!.has(a.idUuid)),
    ].filter(filtro => filtro && filtro !== FILTROS_STOCK.todos.pasa) as ((articulo: Articulo) => boolean)[]
    const ordenados = this.ordenados
    return filtros.length === 0 ? ordenados : ordenados.filter(a => filtros.every(pasa => pasa(a)))
  }

  /** The products that come in the size and colour asked for. */
  private get conVariante(): ReadonlySet<string> | undefined {
    const [talla, color] = [this.talla, this.color].map(enMayusculas)
    if (!moduloEnUso('variantes') || !(talla || color)) return undefined
    const variantes = listarVariantes().filter(
      v => (!talla || enMayusculas(v.talla) === talla) && (!color || enMayusculas(v.color) === color),
    )
    return new Set(variantes.map(v => v.idProducto))
  }

  /** A search puts the best matches first, whatever order the list otherwise has. */
  private get ordenados(): readonly Articulo[] {
    const { catalogo, consulta, refacciones } = this
    const indice = obtenerIndiceBusqueda()
    if (!consulta.trim()) return indice.ordenados(catalogo, ORDENES[this.orden].comparar)
    const opciones = { incluirDescripcion: this.incluirDescripcion, desempate: ORDENES.relevancia.comparar }
    if (!refacciones.vacio) {
      const porTexto = indice.buscarYOrdenar(catalogo, consulta, opciones)
      const hallados = new Set([...porTexto, ...buscarPorCodigo(catalogo, consulta, refacciones)])
      if (hallados.size > 0) return [...hallados]
    }
    return indice.buscarYOrdenar(catalogo, consulta, { ...opciones, aproximar: true })
  }

  get mejorCoincidencia(): Articulo | undefined {
    return this.consulta.trim()
      ? obtenerIndiceBusqueda().mejorCoincidencia(this.visibles, this.consulta)
      : undefined
  }

  get paginas(): number {
    return Math.max(1, Math.ceil(this.visibles.length / this.tamanoPagina))
  }

  get paginaActual(): number {
    return Math.min(this.pagina, this.paginas)
  }

  get enPagina(): readonly Articulo[] {
    const desde = (this.paginaActual - 1) * this.tamanoPagina
    return this.visibles.slice(desde, desde + this.tamanoPagina)
  }

  /** The product of the preview: the chosen one while the list has it, else the first. */
  get elegido(): Articulo | undefined {
    const elegido = buscar('ListaArticulos').porUuid(this.uuidElegido)
    return elegido && this.visibles.includes(elegido) ? elegido : this.enPagina[0]
  }

  get ordenEfectivo(): ClaveOrden {
    return this.consulta.trim() && this.orden === 'recien_agregados' ? 'relevancia' : this.orden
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

  get departamentos() {
    return departamentosDe(this.catalogo)
  }

  get filtrosActivos(): FiltroActivo[] {
    const filtros: (FiltroActivo | false)[] = [
      this.consulta.trim() !== '' && {
        etiqueta: `Búsqueda: ${this.consulta.trim()}`,
        quitar: () => this.buscarTexto(''),
      },
      this.filtroStock !== 'todos' && {
        etiqueta: FILTROS_STOCK[this.filtroStock].etiqueta,
        quitar: () => this.fijarFiltroStock('todos'),
      },
      this.rangoPrecio !== 'todos' && {
        etiqueta: `Precio: ${this.rangoPrecio}`,
        quitar: () => this.fijarRangoPrecio('todos'),
      },
      this.departamento !== TODOS_LOS_DEPTOS && {
        etiqueta: `Depto: ${this.departamento === SIN_DEPARTAMENTO ? 'Sin depto' : this.departamento}`,
        quitar: () => this.fijarDepartamento(TODOS_LOS_DEPTOS),
      },
      this.orden !== 'recien_agregados' && {
        etiqueta: `Orden: ${ORDENES[this.orden].etiqueta}`,
        quitar: () => this.fijarOrden('recien_agregados'),
      },
      ...[...this.etiquetas.values()].map(etiqueta => ({
        etiqueta: [etiqueta.nombreGrupo, etiqueta.nombreEtiqueta].filter(Boolean).join(': '),
        quitar: () => this.alternarEtiqueta(etiqueta),
      })),
    ]
    return filtros.filter(filtro => filtro !== false)
  }

  fijarModo(modo: ModoLista) {
    if (modo === this.modo) return
    this.modo = modo
    this.marcas.quitar()
  }

  /** Every key in the search box: the list follows at once, completions when the typing pauses. */
  escribir(texto: string) {
    this.textoEscrito = texto
    this.olvidarEspera()
    this.sugerencias = SIN_SUGERENCIAS
    this.espera = [
      setTimeout(() => this.fijarConsulta(texto), PAUSA_BUSQUEDA_MS),
      setTimeout(this.sugerir, PAUSA_SUGERENCIAS_MS),
    ]
  }

  /** Enter, a suggestion or a recent search: this is what was meant. */
  buscarTexto(texto: string) {
    this.olvidarEspera()
    this.sugerencias = SIN_SUGERENCIAS
    this.textoEscrito = texto
    this.fijarConsulta(texto)
    obtenerBusquedasRecientes().agregar(texto)
  }

  cerrarSugerencias() {
    this.sugerencias = SIN_SUGERENCIAS
  }

  async fijarIncluirDescripcion(incluir: boolean): Promise<void> {
    if (incluir) {
      this.preparando = true
      await obtenerIndiceBusqueda().preparar(this.catalogo, true)
    }
    runInAction(() => {
      this.preparando = false
      this.incluirDescripcion = incluir
      this.pagina = 1
    })
  }

  fijarFiltroStock(filtro: FiltroStock) {
    this.filtroStock = filtro
    this.pagina = 1
  }

  fijarRangoPrecio(rango: RangoPrecio) {
    this.rangoPrecio = rango
    this.pagina = 1
  }

  ciclarRangoPrecio() {
    const lugar = VUELTA_PRECIO.indexOf(this.rangoPrecio)
    this.fijarRangoPrecio(VUELTA_PRECIO[(lugar + 1) % VUELTA_PRECIO.length]!)
  }

  fijarDepartamento(departamento: string) {
    this.departamento = departamento
    this.pagina = 1
  }

  fijarOrden(orden: ClaveOrden) {
    this.orden = orden
    this.pagina = 1
  }

  alternarEtiqueta(etiqueta: EtiquetaArticulo) {
    const etiquetas = new Map(this.etiquetas)
    if (!etiquetas.delete(etiqueta.idEtiqueta)) etiquetas.set(etiqueta.idEtiqueta, etiqueta)
    this.etiquetas = etiquetas
    this.pagina = 1
  }

  quitarEtiquetas() {
    this.etiquetas = new Map()
  }

  fijarFiltroFrescos(soloBascula: boolean, soloPerecedero: boolean) {
    this.soloBascula = soloBascula
    this.soloPerecedero = soloPerecedero
    this.pagina = 1
  }

  fijarFiltroVariante(talla: string, color: string) {
    this.talla = talla
    this.color = color
    this.pagina = 1
  }

  limpiarFiltros() {
    this.buscarTexto('')
    this.filtroStock = 'todos'
    this.rangoPrecio = 'todos'
    this.departamento = TODOS_LOS_DEPTOS
    this.orden = 'recien_agregados'
    this.etiquetas = new Map()
    this.pagina = 1
  }

  irAPagina(pagina: number) {
    this.pagina = Math.min(Math.max(pagina, 1), this.paginas)
  }

  cambiarTamanoPagina(tamano: number) {
    if (!TAMANOS_PAGINA.some(t => t === tamano)) return
    this.tamanoPagina = tamano
    this.pagina = 1
    void plataforma().preferencias.guardar(CLAVE_TAMANO, tamano)
  }

  elegir(articulo: Articulo) {
    this.uuidElegido = articulo.idUuid
  }

  alternarVistaCompacta() {
    const preferencias = buscar('PreferenciasApp')
    void preferencias.cambiar({ vistaCompacta: !preferencias.vistaCompacta })
  }

  agregarAlCarrito(articulo: Articulo, unidades = 1) {
    obtenerCarritoLocal().agregar(articulo, unidades)
  }

  alCerrar() {
    this.soltar()
    this.olvidarEspera()
  }

  private async cargarRefacciones(activo: boolean) {
    try {
      const refacciones = activo ? await new RepositorioRefacciones().leerIndice() : SIN_REFACCIONES
      runInAction(() => {
        this.refacciones = refacciones
      })
    } catch (traza) {
      const mensaje = 'No se pudieron leer las refacciones: la búsqueda sigue sin sus códigos.'
      buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Artículos', mensaje, traza })
    }
  }

  private fijarConsulta(texto: string) {
    const nueva = texto.trim()
    if (nueva === this.consulta.trim()) return
    // Whoever looks for something else doesn't mean the tags of before.
    if (nueva) this.etiquetas = new Map()
    this.consulta = texto
    this.pagina = 1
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
    for (const temporizador of this.espera) clearTimeout(temporizador)
    this.espera = []
  }
}

export const obtenerListaArticulos = (): ControladorListaArticulos =>
  obtener('ControladorListaArticulos', () => new ControladorListaArticulos())
