import { action, makeAutoObservable, observableRef, reaction, runInAction, when } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { cargarCampanas } from '#business/price/ListaCampanas'
import { sumarDias } from '#data/database/tiempo'
import { cambiosDePrecio, cargarCodigos, escanearArticulo, leerCodigo } from '#features/catalogue/puertas'
import { navegador } from '#nav/routes/navegador'
import { mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { confirmar, elegirOpcion } from '#ui/dialogs/dialogos'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { compararNombres } from '#ui/text/compararNombres'
import { avisarSinImprimir } from '../avisarImpresora'
import { colaImpresion, type TrabajoImpresion } from '../ColaImpresion'
import { abrirImpresoraEtiquetas } from './abrirImpresoraEtiquetas'
import { type ConfigEtiquetas, cambiarConfigEtiquetas, configEtiquetas } from './ConfigEtiquetas'
import { contarRecibidas, guardarCuentas, leerCuentas, mismasCuentas } from './cuentas'
import {
  contarEtiquetas,
  copiasValidas,
  ETIQUETA_PRUEBA,
  type EtiquetaParaImprimir,
  leerEtiquetas,
} from './EtiquetaParaImprimir'
import { etiquetaDeArticulo } from './etiquetaDeArticulo'
import { type FilaEtiqueta, FilasEtiquetas } from './FilasEtiquetas'
import { impresoraEtiquetasLista, imprimirEtiquetas } from './imprimirEtiquetas'
import { ETIQUETAS } from './imprimirPorPartes'
import { verEtiquetas } from './verEtiquetas'

const TITULO = 'Etiquetas'

const etiquetaDe = (fila: FilaEtiqueta, copias: number) =>
  etiquetaDeArticulo(fila.deTalla?.articulo ?? fila, copias, fila.deTalla?.variante)

/** How many labels each article is to get. No stock moves, and what was counted waits here until it is printed. */
export class ControladorEtiquetas {
  readonly lista: ListaFiltrada<FilaEtiqueta>
  readonly #filas = new FilasEtiquetas()
  /** By UUID of the article or its size, from 1 to 500. */
  private cantidades: ReadonlyMap<string, number> = new Map()
  /** What this page was opened with. */
  private recibidas: readonly EtiquetaParaImprimir[]
  /** The counts that have been printed, as long as they are the same. */
  private impresas: ReadonlyMap<string, number> | undefined = undefined
  readonly #dejarDeRecordar: () => void
  /** The article that was scanned, or whose row was used last. */
  actual: FilaEtiqueta | undefined = undefined
  /** The row that is to come into view, and whether it was scanned. */
  destino: { uuid: string; leido: boolean } | undefined = undefined
  generando = false

  constructor(argumentos?: unknown) {
    void cargarCampanas().catch(() => {})
    this.recibidas = leerEtiquetas(argumentos)
    const deAqui = this.recibidas.length === 0
    this.cantidades = deAqui ? leerCuentas() : contarRecibidas(this.recibidas)
    const marcadas = {
      clave: 'marcadas',
      etiqueta: 'Marcadas',
      sinNada: 'Ningún artículo con etiquetas marcadas.',
      pasa: ({ idUuid }: FilaEtiqueta) => this.cantidades.has(idUuid),
    }
    this.lista = new ListaFiltrada<FilaEtiqueta>({
      fuente: () => this.#filas,
      entra: ({ esServicio }) => !esServicio,
      texto: ({ nombre, sku, skuProveedor, codigoBarras }) => [nombre, sku, skuProveedor, codigoBarras],
      filtros: [marcadas],
      ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre } },
    })
    if (this.recibidas.length) this.lista.alternar(marcadas)
    makeAutoObservable<this, 'cantidades' | 'recibidas' | 'impresas'>(
      this,
      {
        lista: false,
        cantidades: observableRef,
        recibidas: observableRef,
        impresas: observableRef,
        actual: observableRef,
        destino: observableRef,
      },
      { autoBind: true },
    )
    const { pagina } = navegador
    if (this.cantidades.size && deAqui)
      mostrarBannerAviso({
        titulo: 'Sigues donde te quedaste',
        mensaje: `${contar(this.cantidades.size, ['artículo marcado', 'artículos marcados'])} sin imprimir.`,
        segundos: 5,
        accion: {
          etiqueta: 'Empezar de nuevo',
          alPresionar: this.limpiar,
          mientras: () => navegador.pagina === pagina,
        },
      })
    // What another page sent can be had there again, and doesn't take the place of what was counted here.
    this.#dejarDeRecordar = deAqui ? reaction(() => this.porImprimir, guardarCuentas) : () => {}
  }

  alCerrar() {
    this.#dejarDeRecordar()
  }

  private get porImprimir(): ReadonlyMap<string, number> | undefined {
    return this.cantidades.size && this.cantidades !== this.impresas ? this.cantidades : undefined
  }

  get config(): ConfigEtiquetas {
    return configEtiquetas()
  }

  get hayImpresora(): boolean {
    return impresoraEtiquetasLista(this.config)
  }

  cantidadDe({ idUuid }: FilaEtiqueta): number {
    return this.cantidades.get(idUuid) ?? 0
  }

  /** Labels of what has no row: goods that left the catalogue. */
  get fueraDeCatalogo(): readonly EtiquetaParaImprimir[] {
    const filas = this.#filas
    return this.recibidas.filter(({ articulo }) => !articulo || (filas.cargada && !filas.porUuid(articulo)))
  }

  /** What has left the catalogue since it was counted gets none. */
  private get contados(): readonly FilaEtiqueta[] {
    const contados = [...this.cantidades.keys()].flatMap(uuid => this.#filas.porUuid(uuid) ?? [])
    return contados.filter(({ esServicio }) => !esServicio)
  }

  /** Those that are in sight: what a search hides isn't printed. */
  private get marcados(): readonly FilaEtiqueta[] {
    const { aLaVista } = this
    return aLaVista ? this.contados.filter(articulo => aLaVista.has(articulo)) : this.contados
  }

  /** Nothing where that is all: thousands needn't be looked at with each count. */
  private get aLaVista(): ReadonlySet<FilaEtiqueta> | undefined {
    return this.lista.filtrada ? new Set(this.lista.visibles) : undefined
  }

  get total(): number {
    const deTabla = this.marcados.reduce((suma, articulo) => suma + this.cantidadDe(articulo), 0)
    return deTabla + contarEtiquetas(this.fueraDeCatalogo)
  }

  private etiquetas(): EtiquetaParaImprimir[] {
    const enOrden = this.marcados.toSorted((a, b) => compararNombres(a.nombre, b.nombre))
    return [
      ...enOrden.map(articulo => etiquetaDe(articulo, this.cantidadDe(articulo))),
      ...this.fueraDeCatalogo,
    ]
  }

  /** A test label is of this one. */
  tomarComoActual(articulo: FilaEtiqueta) {
    this.actual = articulo
  }

  fijarCantidad(articulo: FilaEtiqueta, cantidad: number) {
    const copias = copiasValidas(cantidad)
    this.tomarComoActual(articulo)
    if (copias === this.cantidadDe(articulo)) return
    const cantidades = new Map(this.cantidades)
    if (copias) cantidades.set(articulo.idUuid, copias)
    else cantidades.delete(articulo.idUuid)
    this.cantidades = cantidades
  }

  sumar(articulo: FilaEtiqueta, cuantas: number) {
    this.fijarCantidad(articulo, this.cantidadDe(articulo) + cuantas)
  }

  /** What is sold for something else since then has the old price on its shelf: one label for each. */
  async marcarPreciosNuevos() {
    const dias = await elegirOpcion('¿Desde cuándo cambiaron de precio?', [
      { valor: 0, etiqueta: 'Hoy' },
      { valor: 6, etiqueta: 'En 7 días' },
      { valor: 29, etiqueta: 'En 30 días' },
    ])
    if (dias === undefined) return
    const hasta = new Date()
    const desde = sumarDias(hasta, -dias)
    const cambios = (await cambiosDePrecio({ dias: { desde, hasta } })).filter(
      ({ tipo }) => tipo === 'Precio venta',
    )
    await this.#filas.carga
    // What was changed and set back has the right price on its shelf. The newest changes come first.
    const [ahora, antes] = [cambios.toReversed(), cambios].map(
      unos => new Map(unos.map(cambio => [cambio.variante ?? cambio.articulo, cambio])),
    )
    const filas = [...ahora!].flatMap(([uuid, cambio]) => {
      if (cambio.ahora === antes!.get(uuid)!.antes) return []
      const suyas = cambio.variante ? [uuid] : this.#filas.conPrecioDe(uuid)
      return suyas.flatMap(suya => this.#filas.porUuid(suya) ?? []).filter(({ esServicio }) => !esServicio)
    })
    if (!filas.length) return mostrarAviso(TITULO, 'Ningún artículo cambió de precio en esos días')
    const nuevos = new Set(filas.map(({ idUuid, deTalla }) => deTalla?.articulo.idUuid ?? idUuid))
    runInAction(() => {
      this.cantidades = new Map([...filas.map(({ idUuid }) => [idUuid, 1] as const), ...this.cantidades])
    })
    this.lista.buscar('')
    if (!this.lista.tieneFiltro('marcadas')) this.lista.alternar(this.lista.filtros[0]!)
    const cuantos = `${contar(nuevos.size, ['artículo', 'artículos'])} con precio nuevo`
    if (this.config.incluirPrecio) return mostrarAviso(TITULO, cuantos)
    await cambiarConfigEtiquetas({ incluirPrecio: true })
    mostrarAviso(TITULO, `${cuantos}: las etiquetas llevan ahora el precio`)
  }

  /** Hundreds may have been counted: they can be had back for a moment. */
  limpiar() {
    const { cantidades, recibidas } = this
    if (!cantidades.size && !recibidas.length) return
    const devolver = action(() => {
      // What was counted since stays.
      this.cantidades = this.cantidades.size ? new Map([...cantidades, ...this.cantidades]) : cantidades
      this.recibidas = recibidas
    })
    this.cantidades = new Map()
    this.recibidas = []
    mostrarBannerAviso({
      titulo: 'Cantidades limpias',
      mensaje: 'Puedes empezar de nuevo.',
      segundos: 6,
      accion: { etiqueta: 'Deshacer', alPresionar: devolver },
    })
    if (this.lista.tieneFiltro('marcadas')) this.lista.alternar(this.lista.filtros[0]!)
  }

  quitarFuera() {
    const fuera = this.fueraDeCatalogo
    this.recibidas = this.recibidas.filter(etiqueta => !fuera.includes(etiqueta))
  }

  /** Enter in a row leads to the next one. */
  bajarDe(articulo: FilaEtiqueta) {
    const { visibles } = this.lista
    const siguiente = visibles[visibles.indexOf(articulo) + 1]
    if (siguiente) this.destino = { uuid: siguiente.idUuid, leido: false }
  }

  alLlegar() {
    this.destino = undefined
  }

  private agregarLectura(articulo: FilaEtiqueta) {
    this.sumar(articulo, 1)
    if (!this.lista.visibles.includes(articulo)) this.lista.buscar('')
    this.destino = { uuid: articulo.idUuid, leido: true }
  }

  /** The code of a size stands for that size. */
  private leer(articulo: Articulo, variante?: VarianteProducto) {
    this.agregarLectura((variante && this.#filas.porUuid(variante.idUuid)) ?? articulo)
  }

  /** One label more for whatever is scanned, wherever the cursor is. */
  async escanear(codigo: string) {
    await cargarCodigos()
    const { exacto, articulos, variante } = leerCodigo(codigo)
    if (exacto && variante && articulos[0]) return this.leer(articulos[0], variante)
    return escanearArticulo('Escanear para etiqueta', codigo, this.agregarLectura)
  }

  /** Enter in the search field: a whole code counts as scanned, all else has been searched already. */
  async enviar(texto: string) {
    if (!texto.trim()) return
    await cargarCodigos()
    const { exacto, articulos, variante } = leerCodigo(texto)
    const [articulo, otro] = articulos
    if (!exacto || !articulo || otro || articulo.esServicio) return
    this.lista.buscar('')
    this.leer(articulo, variante)
  }

  async imprimirTabla() {
    if (!this.total) return this.avisarSinMarcas()
    const { cantidades, marcados, contados } = this
    const sonTodos = this.#filas.cargada && marcados.length === contados.length
    const impresas = await this.imprimir(this.etiquetas(), 'etiquetas')
    if (!impresas || !sonTodos) return
    runInAction(() => {
      this.impresas = cantidades
    })
    if (this.config.tipo !== 'SISTEMA')
      void this.recuperarSiFalla(cantidades, colaImpresion().ultimasEtiquetas)
  }

  /**
   * The printer was off, or had another roll in it: what was counted still has to be printed, also when this page is closed by
   * then. Once that job comes out after all, it hasn't.
   */
  private async recuperarSiFalla(cantidades: ReadonlyMap<string, number>, trabajo?: TrabajoImpresion) {
    await when(() => !trabajo?.activo)
    if (!trabajo || trabajo.enviados > 0) return
    const fijar = action((impresas: typeof this.impresas) => {
      this.impresas = impresas
    })
    fijar(undefined)
    if (!leerCuentas().size) guardarCuentas(cantidades)
    await when(() => trabajo.enviados > 0)
    fijar(cantidades)
    if (mismasCuentas(leerCuentas(), cantidades)) guardarCuentas(undefined)
  }

  private avisarSinMarcas() {
    mostrarAviso(TITULO, 'Indica cuántas etiquetas en la columna Etiquetas (mayor a 0)')
  }

  imprimirArticulo(articulo: FilaEtiqueta) {
    this.actual = articulo
    const etiqueta = etiquetaDe(articulo, this.cantidadDe(articulo) || 1)
    return this.imprimir([etiqueta], `etiqueta ${articulo.sku || articulo.nombre}`)
  }

  /** A phone's card has no room for a button of its own. */
  async ofrecerArticulo(articulo: FilaEtiqueta) {
    const cuantas = contar(this.cantidadDe(articulo) || 1, ETIQUETAS)
    const pregunta = `¿Imprimir ahora solo ${cuantas} de este artículo?`
    if (await confirmar(articulo.nombre, pregunta, { confirmar: 'Imprimir esta', icono: 'print_outlined' }))
      await this.imprimirArticulo(articulo)
  }

  verTabla() {
    if (!this.total) return this.avisarSinMarcas()
    return verEtiquetas(this.etiquetas(), this.config, 'Vista previa')
  }

  async probar() {
    const muestra = this.actual ? etiquetaDe(this.actual, 1) : ETIQUETA_PRUEBA
    const como = await elegirOpcion('Prueba de etiqueta', [
      {
        valor: 'ver',
        etiqueta: 'Ver en pantalla',
        detalle: 'Vista aproximada; para ver la real usa Imprimir 1 de prueba',
        icono: 'visibility_outlined',
      },
      {
        valor: 'imprimir',
        etiqueta: 'Imprimir 1 de prueba',
        detalle: this.actual?.nombre ?? 'De muestra',
        icono: 'print_outlined',
      },
    ])
    if (como === 'ver') await verEtiquetas([muestra], this.config, 'Prueba de etiqueta')
    if (como === 'imprimir') await this.imprimir([muestra], 'la etiqueta de prueba')
  }

  /** Whether all of them are on their way. */
  private async imprimir(etiquetas: readonly EtiquetaParaImprimir[], titulo: string): Promise<boolean> {
    if (this.generando || colaImpresion().etiquetas) {
      mostrarAviso(TITULO, 'Espera a que salgan las que se están imprimiendo.')
      return false
    }
    if (!this.hayImpresora) {
      mostrarAviso(TITULO, 'Configura la impresora de etiquetas para imprimir')
      void abrirImpresoraEtiquetas()
      return false
    }
    this.generando = true
    try {
      return await imprimirEtiquetas(etiquetas, titulo)
    } catch (error) {
      avisarSinImprimir(TITULO, error)
      return false
    } finally {
      runInAction(() => {
        this.generando = false
      })
    }
  }
}
