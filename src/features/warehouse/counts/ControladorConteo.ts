import { makeAutoObservable, observableRef, reaction, runInAction, when } from 'mobx'
import { apartadasDe } from '#business/goods/apartadas'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { pedirSeries } from '#business/goods/pedirSeries'
import { mensajeDeError } from '#data/cloud/errores'
import { MATRIZ } from '#data/database/matriz'
import { redondear3 } from '#data/database/valores'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { cargarCodigos, leerCodigo } from '#features/catalogue/puertas'
import { generarPdfYAbrir } from '#features/documents/puertas'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional } from '#registry'
import { avisarHecho, avisoError, avisoValidacion, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { confirmar, elegirOpcion, ingresarTexto } from '#ui/dialogs/dialogos'
import { entreEscaneos } from '#ui/dialogs/entreEscaneos'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { contar } from '#ui/lists/NombreRegistros'
import { ordenarFilas } from '#ui/lists/ordenarFilas'
import { formatearCantidad } from '#ui/text/formato'
import { leerCantidadArticulo } from '../cantidadArticulo'
import { articuloContado, type Conteo, diferenciaConteo, type LineaConteo } from './Conteo'
import { CONTEO_CERRADO, obtenerConteos, type SeriesHalladas } from './ListaConteos'
import { reporteHojaConteo } from './reportesConteo'

const contada = ({ stockContado }: LineaConteo) => stockContado !== undefined
const difiere = (linea: LineaConteo) => Boolean(diferenciaConteo(linea))

const SUMA_UNO = 'conteo.sumaUno'

const porNombre = (lineas: readonly LineaConteo[]) => ordenarFilas(lineas, linea => linea.nombreArticulo)
/** As one walks: aisle 2 before aisle 10, and what has no place at the end. */
const porUbicacion = (lineas: readonly LineaConteo[]) =>
  ordenarFilas(porNombre(lineas), ({ ubicacion }) => ubicacion.replace(/\d+/g, n => n.padStart(6, '0')))

/** Walks the shelves with one count: by scanner, by search, line by line. */
export class ControladorConteo {
  private lineas: readonly LineaConteo[] = []
  #lugares = new Map<string, number>()
  /** A product with sizes has several lines. */
  #porArticulo = new Map<string, number[]>()
  contadas = 0
  distintas = 0
  cargada = false
  cerrando = false
  falla: string | undefined
  /** A scan means one more piece; otherwise it asks how many there are. */
  sumaUno = plataforma().preferencias.leer(SUMA_UNO) === true
  /** Somebody counts another branch and knows it. */
  deOtraSucursal = false
  /** What is typed is copied from the printed sheet; unknown until the user has said so. */
  copiaHoja: boolean | undefined
  readonly lista = new ListaFiltrada<LineaConteo, 'ubicacion' | 'nombre'>({
    fuente: () => ({ todos: this.lineas, cargada: this.cargada, falla: this.falla }),
    clave: ({ idUuid }) => idUuid,
    texto: linea => [linea.nombreArticulo, linea.sku, linea.codigoBarras, linea.ubicacion],
    filtros: [
      { clave: 'todas', grupo: 'estado', etiqueta: 'Todos' },
      {
        clave: 'pendientes',
        grupo: 'estado',
        etiqueta: 'Sin contar',
        sinNada: 'Nada que mostrar',
        pasa: linea => !contada(linea),
      },
      {
        clave: 'diferencias',
        grupo: 'estado',
        etiqueta: 'Con diferencia',
        sinNada: 'Nada que mostrar',
        pasa: difiere,
      },
    ],
    // Names and places don't change while one counts: the lines are put in order once, and not after each scan.
    ordenes: { ubicacion: { etiqueta: 'Por ubicación' }, nombre: { etiqueta: 'Nombre A-Z' } },
    recuerda: 'conteo',
  })
  #anotando: Promise<unknown> = Promise.resolve()
  readonly #soltar: () => void

  constructor(readonly uuid: string) {
    makeAutoObservable<this, 'lineas'>(
      this,
      { lista: false, lineas: observableRef, uuid: false },
      { autoBind: true },
    )
    this.#soltar = reaction(
      () => this.lista.orden,
      () => this.fijarLineas(this.lineas),
    )
    void this.cargar()
  }

  alCerrar() {
    this.#soltar()
  }

  get conteo(): Conteo {
    return obtenerConteos().porUuid(this.uuid)!
  }

  get abierto(): boolean {
    return this.conteo.estado === 'ABIERTO'
  }

  get todas(): readonly LineaConteo[] {
    return this.lineas
  }

  /** What lies there for a customer: it belongs to the count, wherever the shop keeps it. */
  prometidas({ idUuid, articulo, tallas = [] }: LineaConteo) {
    const { idSucursal: sucursal } = this.conteo
    return articulo
      ? apartadasDe(articulo, { variante: idUuid, sucursal })
      : apartadasDe(idUuid, { sucursal }).filter(({ variante }) => !tallas.includes(variante))
  }

  async cargar() {
    try {
      const lineas = await obtenerConteos().leerLineas(this.conteo)
      runInAction(() => {
        this.fijarLineas(lineas)
        this.contadas = lineas.filter(contada).length
        this.distintas = lineas.filter(difiere).length
        this.cargada = true
      })
    } catch (error) {
      runInAction(() => {
        this.falla = `No se pudo cargar el conteo: ${mensajeDeError(error, 'inténtalo otra vez')}`
      })
    }
  }

  private fijarLineas(lineas: readonly LineaConteo[]) {
    this.lineas = this.lista.orden === 'nombre' ? porNombre(lineas) : porUbicacion(lineas)
    this.#lugares = new Map(this.lineas.map(({ idUuid }, lugar) => [idUuid, lugar]))
    this.#porArticulo.clear()
    for (const [lugar, linea] of this.lineas.entries()) {
      const suyas = this.#porArticulo.get(articuloContado(linea))
      if (suyas) suyas.push(lugar)
      else this.#porArticulo.set(articuloContado(linea), [lugar])
    }
  }

  private lineaDe(idUuid: string): LineaConteo | undefined {
    return this.lineas[this.#lugares.get(idUuid) ?? -1]
  }

  private lineasDeArticulo(idUuid: string): readonly LineaConteo[] {
    return (this.#porArticulo.get(idUuid) ?? []).map(lugar => this.lineas[lugar]!)
  }

  fijarSumaUno(suma: boolean) {
    this.sumaUno = suma
    void plataforma().preferencias.guardar(SUMA_UNO, suma)
  }

  fijarCopiaHoja(copia: boolean) {
    this.copiaHoja = copia
  }

  async escanear(texto: string) {
    // What is counted from then on corrects no stock.
    await when(() => !this.cerrando)
    if (!this.abierto) return avisoValidacion(CONTEO_CERRADO)
    await cargarCodigos()
    // Whoever scans as soon as the page is there is early for its lines, and would read that nothing is in it.
    await when(() => this.cargada || this.falla !== undefined)
    if (this.falla) return avisoValidacion(this.falla)
    const { codigo, exacto, articulos, variante, cantidad, cantidadDada } = leerCodigo(texto)
    const suyos = exacto ? articulos : []
    const deTalla = variante && this.lineaDe(variante.idUuid)
    const lineas = deTalla ? [deTalla] : suyos.flatMap(({ idUuid }) => this.lineasDeArticulo(idUuid))
    if (lineas.length === 0) return this.anotarDesconocido(codigo, suyos[0]?.nombre)
    const linea = lineas.length === 1 ? lineas[0] : await elegirLinea(codigo, lineas)
    if (!linea) return
    if (!this.sumaUno || !(linea.permiteDecimales || Number.isInteger(cantidad)))
      return this.preguntar(linea, cantidadDada ? cantidad : undefined)
    const total = await this.contar(linea, cantidad, { sonMas: true })
    if (total !== undefined) avisarHecho(linea.nombreArticulo, formatearCantidad(total))
  }

  /** It stays with the count until it is closed, or somebody has seen to it. */
  private anotarDesconocido(codigo: string, nombre = '') {
    mostrarBannerAviso({
      titulo: 'No encontrado',
      mensaje: `${nombre ? `${nombre}: el` : 'El'} código "${codigo}" no está en este conteo.`,
      tono: 'error',
      segundos: 6,
    })
    return this.cambiarDesconocidos(otros => {
      const { veces = 0 } = otros.find(otro => otro.codigo === codigo) ?? {}
      return [...otros.filter(otro => otro.codigo !== codigo), { codigo, nombre, veces: veces + 1 }]
    })
  }

  quitarDesconocido(codigo: string) {
    return this.cambiarDesconocidos(todos => todos.filter(otro => otro.codigo !== codigo))
  }

  /** One after the other: the next scan doesn't wait for the last one to be kept. */
  private cambiarDesconocidos(cambio: (todos: Conteo['desconocidos']) => Conteo['desconocidos']) {
    this.#anotando = this.#anotando.then(() => {
      const { conteo } = this
      return obtenerConteos().guardar({ ...conteo, desconocidos: cambio(conteo.desconocidos) }, conteo)
    })
    return this.#anotando
  }

  /** Asks how many there are. */
  async preguntar(linea: LineaConteo, leidos = linea.stockContado) {
    if (!this.abierto) return
    const deHoja = this.conteo.conHoja && (this.copiaHoja ?? (await preguntarHoja()))
    if (deHoja === undefined) return
    if (this.conteo.conHoja) this.fijarCopiaHoja(deHoja)
    const { sku, ubicacion, permiteDecimales, nombreArticulo } = linea
    const { respuesta: texto, siguiente } = await entreEscaneos(escaneo =>
      ingresarTexto({
        titulo: nombreArticulo,
        etiqueta: deHoja ? '¿Cuántos dice la hoja?' : '¿Cuántos hay?',
        pista: [sku, ubicacion && `Ubic. ${ubicacion}`].filter(Boolean).join(' · '),
        inicial: leidos === undefined ? '' : formatearCantidad(leidos),
        tipo: permiteDecimales ? 'decimal' : 'entero',
        validar: escrito =>
          leerCantidadArticulo(escrito, linea) === undefined
            ? 'Escribe cuántos hay; 0 si no hay.'
            : undefined,
        ...escaneo,
      }),
    )
    const cuantos = texto === undefined ? undefined : leerCantidadArticulo(texto, linea)
    // "24*" before its own scan was the answer; what was counted earlier isn't counted again.
    const dichos = cuantos ?? (siguiente && leidos !== linea.stockContado ? leidos : undefined)
    if (dichos !== undefined) await this.contar(linea, dichos, { deHoja })
    if (siguiente) await this.escanear(siguiente)
  }

  /** The shelves of another shop can't be counted from here: whoever carried the list there, or the till, says so. */
  private async esDeEstosAnaqueles(): Promise<boolean> {
    const { idSucursal } = this.conteo
    const sucursales = buscarOpcional('ListaSucursales')
    if (this.deOtraSucursal || !sucursales || sucursales.esDeAqui(idSucursal)) return true
    const [suya, esta] = [sucursales.nombreDe(idSucursal), sucursales.aqui.nombre]
    const sigue = await confirmar(
      `Este conteo es de ${suya}`,
      `Esta caja está en ${esta}. Lo que cuentes corrige el stock de ${suya}, no el de ${esta}.`,
      { confirmar: `Contar lo de ${suya}`, cancelar: 'No contar', icono: 'storefront_outlined' },
    )
    runInAction(() => {
      this.deOtraSucursal = sigue
    })
    return sigue
  }

  /** Shown at once, and taken back where it can't be kept. The answer is how many there are of it now; nothing where that isn't noted. */
  private async contar(
    { idUuid }: LineaConteo,
    piezas: number,
    { deHoja = false, sonMas = false } = {},
  ): Promise<number | undefined> {
    if (!(await this.esDeEstosAnaqueles())) return undefined
    const anterior = this.lineaDe(idUuid)!
    // Only now: right after the start several scans wait together for the catalogue.
    const cantidad = sonMas ? redondear3((anterior.stockContado ?? 0) + piezas) : piezas
    const { idSucursal } = this.conteo
    const deAqui = buscarOpcional('ListaSucursales')?.esDeAqui(idSucursal) ?? true
    const ahora = deAqui ? (hayAhora(anterior) ?? anterior.stockSistema) : anterior.stockSistema
    const stockSistema = deHoja ? anterior.stockInicial : ahora
    this.poner({ ...anterior, stockSistema, stockContado: cantidad })
    try {
      // The lists in memory know this branch alone. The next scan doesn't wait: it goes on from what is shown.
      if (!deHoja && !deAqui) {
        const enSuSucursal = await hayEn(anterior, idSucursal || MATRIZ)
        this.poner({ ...this.lineaDe(idUuid)!, stockSistema: enSuSucursal })
      }
      const cuentas = { contados: this.contadas, conDiferencia: this.distintas }
      await obtenerConteos().contar(this.conteo, anterior, cantidad, cuentas, { deHoja })
      return cantidad
    } catch (error) {
      this.poner(anterior)
      await avisoError(`No se pudo guardar: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error })
      return undefined
    }
  }

  private poner(linea: LineaConteo) {
    const lugar = this.#lugares.get(linea.idUuid)!
    const anterior = this.lineas[lugar]!
    this.contadas += Number(contada(linea)) - Number(contada(anterior))
    this.distintas += Number(difiere(linea)) - Number(difiere(anterior))
    this.lineas = this.lineas.with(lugar, linea)
  }

  async imprimirHoja() {
    await obtenerConteos().anotarHoja(this.conteo)
    await generarPdfYAbrir(reporteHojaConteo(this.conteo, porUbicacion(this.lineas)))
  }

  /** Which units are there, where there are more or fewer than the system knows by their numbers. */
  private async preguntarSeries(): Promise<SeriesHalladas | undefined> {
    const halladas = new Map<string, readonly string[]>()
    for (const uuid of new Set(this.lineas.filter(difiere).map(articuloContado))) {
      const articulo = buscar('ListaArticulos').porUuid(uuid)
      if (!articulo?.controlaSerie) continue
      await obtenerSeries().carga
      const escritas = obtenerSeries()
        .enSucursal(articulo, this.conteo.idSucursal || MATRIZ)
        .map(({ serie }) => serie)
      const hay = this.lineasDeArticulo(uuid).reduce(
        (suma, { stockContado, stockSistema }) => suma + (stockContado ?? stockSistema),
        0,
      )
      const series = hay > 0 ? await pedirSeries(articulo, hay, { escritas }) : []
      if (!series) return undefined
      halladas.set(uuid, series)
    }
    return halladas
  }

  async cerrar() {
    if (!this.abierto || this.cerrando) return
    const sinContar = this.lineas.length - this.contadas
    const { desconocidos } = this.conteo
    const seguro = await confirmar(
      'Cerrar conteo',
      [
        `Se ajustará el stock de ${this.distintas} artículo(s) con diferencia.`,
        sinContar > 0 && `${sinContar} artículo(s) sin contar se quedan como están.`,
        desconocidos.length > 0 &&
          `${contar(desconocidos.length, ['código que escaneaste no está', 'códigos que escaneaste no están'])} en este conteo.`,
        'Esto no se puede deshacer.',
      ]
        .filter(Boolean)
        .join('\n'),
      { confirmar: 'Cerrar y ajustar', icono: 'lock_outlined' },
    )
    const series = seguro && (await this.preguntarSeries())
    if (!series) return
    runInAction(() => {
      this.cerrando = true
    })
    try {
      const ajustados = await obtenerConteos().cerrar(this.conteo, series)
      avisarHecho(`Se ajustaron ${ajustados} artículo(s).`, 'Conteo cerrado')
    } catch (error) {
      await avisoError(`No se pudo cerrar: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error })
    } finally {
      runInAction(() => {
        this.cerrando = false
      })
    }
  }
}

/** The same in another branch. */
async function hayEn({ idUuid, articulo, tallas = [] }: LineaConteo, sucursal: string): Promise<number> {
  const [deLinea, deTalla] = await Promise.all([
    existenciasPorSucursal([idUuid], articulo ? 'variante' : 'articulo'),
    existenciasPorSucursal(tallas, 'variante'),
  ])
  return redondear3(
    tallas.reduce((quedan, talla) => quedan - deTalla(talla, sucursal), deLinea(idUuid, sucursal)),
  )
}

/** What the system knows of a line at this moment, here. */
function hayAhora({ idUuid, articulo, tallas = [] }: LineaConteo): number | undefined {
  const deTalla = (uuid: string) => obtenerListaVariantes().porUuid(uuid)?.stock
  if (articulo) return deTalla(idUuid)
  const stock = buscar('ListaArticulos').porUuid(idUuid)?.stock
  return stock === undefined
    ? undefined
    : redondear3(tallas.reduce((quedan, talla) => quedan - (deTalla(talla) ?? 0), stock))
}

/** Several products have this code, or it has several sizes. */
const elegirLinea = (codigo: string, lineas: readonly LineaConteo[]) =>
  elegirOpcion(
    codigo,
    lineas.map(linea => ({
      valor: linea,
      etiqueta: linea.nombreArticulo,
      detalle: [linea.sku, linea.ubicacion].filter(Boolean).join(' · '),
    })),
  )

/** The shop sold on since the sheet was printed: only the user knows when this was counted. */
const preguntarHoja = () =>
  elegirOpcion('¿Cuándo se contó?', [
    { valor: false, etiqueta: 'Ahora, en el anaquel', detalle: 'Se compara con el stock de este momento' },
    {
      valor: true,
      etiqueta: 'Antes: lo copio de la hoja',
      detalle: 'Se compara con el stock de cuando empezó el conteo',
    },
  ])
