import { makeAutoObservable, runInAction, when } from 'mobx'
import { type Articulo, sePesa } from '#business/article/Articulo'
import type { Kit } from '#business/article/Kit'
import { nombreConVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { cobrarCodigo } from '#business/document/conVentas'
import { redondear6 } from '#data/database/valores'
import { hallarCodigoSinLista, hallarSinLista } from '#features/catalogue/hallarSinLista'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import {
  abrirFormularioArticulo,
  avisarDesconocido,
  avisarRepetidoEscaneado,
  buscarEscrito,
  cargarCodigos,
  leerCodigo,
  notaDeResultados,
  precargaDeTexto,
  separarCantidad,
  seRefiereA,
  tocayoDe,
} from '#features/catalogue/puertas'
import { conoceCodigo, empiezaAsi, esNombre, obtenerIndiceBusqueda } from '#features/catalogue/search/puertas'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { atenderPrimero, atenderUnRato } from '#platform/prisa'
import { buscar } from '#registry'
import { avisos, type Banner, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { formatearCantidad } from '#ui/text/formato'
import { conEntradas } from './existencias'
import type { ConjuntosVenta } from './lines/ConjuntosVenta'
import type { LineasVenta } from './lines/LineasVenta'
import type { PestanaVenta } from './PestanaVenta'
import type { PiezasVenta } from './parts/PiezasVenta'
import { elegirArticuloEscaneado } from './preguntas'

const VISIBLES = 6
/** Ten makers sell the brake pads of one car, and the customer asks what there is. */
const PIEZAS_VISIBLES = 12
/** A scanner types faster than this between two keys, and nobody reads what it would find halfway. */
const PAUSA_MS = 70
/** Within this time the next letter comes, or the answer is drawn. */
const ENTRE_LETRAS_MS = 400

const PARA_VENDER = { paraVender: true }

const respondeLaLista = () => {
  const lista = buscar('ListaArticulos')
  // It has something to fetch while the catalogue is being read.
  const indice = obtenerIndiceBusqueda()
  return lista.cargada && indice.respondeYa(lista.todos)
}

/** Where nobody said how many, what is sold by weight is weighed. */
const vecesDe = ({ cantidad, dada }: { cantidad: number; dada: boolean }) => (dada ? cantidad : undefined)

/** What the search finds: an article, or a kit. */
export type ResultadoBusquedaVenta =
  | { readonly articulo: Articulo; readonly kit?: undefined }
  | { readonly kit: Kit; readonly articulo?: undefined }

/** What a code stands for: also a size of an article, or so many kilos of it. */
type Hallado = ResultadoBusquedaVenta & {
  readonly variante?: VarianteProducto
  readonly kilos?: number
  /** By its name, which says less than a code. */
  readonly porNombre?: true
  /** What the user typed to find it. */
  readonly escrito?: string
  /** He has just written it down: nobody has counted it yet. */
  readonly nuevo?: true
}

/** What a notice of something unknown says and offers, what that was, and for whom it was looked for. */
type Desconocido = Pick<Banner, 'mensaje' | 'accion'> & { desconocido: string; documento: PestanaVenta }

/** Where a plate, a VIN or a car goes that was asked for with this document. */
const vehiculoDe = (documento: PestanaVenta) => ({
  vehiculo: () => documento.vehiculo,
  fijar: documento.fijarVehiculo,
})

/** The field into which everything is typed and scanned. */
export class BuscadorVenta {
  texto = ''
  /** What the results on screen were found for. */
  consulta = ''
  resaltado = 0
  /** How often a text came back by itself: whoever types then wants something else. */
  retomadas = 0
  /** What the database found while the catalogue is still being read. */
  private provisionales: readonly Articulo[] = []
  /** Of the page around it: hears of an article that was found without a quantity, and has it put into the document. */
  alVender?: (articulo: Articulo, agregar: () => Promise<number | undefined>) => Promise<number | undefined>
  /** Ends when everything scanned or chosen so far is in the document, or has been answered for. */
  enCurso: Promise<unknown> = Promise.resolve()
  #pendientes = 0
  #espera: ReturnType<typeof setTimeout> | undefined
  #seguirLeyendo = () => {}
  /** By their words: an older one comes back once a later one has gone. */
  readonly #desconocidos = new Map<string, Desconocido>()

  constructor(
    private readonly lineas: LineasVenta,
    private readonly conjuntos: ConjuntosVenta,
    private readonly piezas: PiezasVenta,
  ) {
    makeAutoObservable<this, 'lineas' | 'conjuntos' | 'piezas'>(
      this,
      { lineas: false, conjuntos: false, piezas: false, enCurso: false, enReposo: false, alVender: false },
      { autoBind: true },
    )
  }

  /**
   * Articles first, but for a kit whose whole name was typed, and where they are only like what a kit is; kits find a place however
   * many articles there are.
   */
  get resultados(): readonly ResultadoBusquedaVenta[] {
    if (!this.consulta) return []
    const hallado = this.conjuntos.buscarKits(this.consulta)
    const kits = hallado.kits.map(kit => ({ kit }))
    const escritos = respondeLaLista() ? buscarEscrito(this.consulta, PARA_VENDER) : undefined
    if (hallado.pedidos && escritos && escritos.como !== 'codigo' && escritos.como !== 'palabras')
      return kits.slice(0, VISIBLES)
    const hallados = escritos?.articulos ?? this.provisionales
    // Whoever types a code wants that part, whatever car it is for.
    const enOrden = escritos && escritos.como !== 'codigo' ? this.piezas.ordenar(hallados) : hallados
    const visibles = this.piezas.activas ? PIEZAS_VISIBLES : VISIBLES
    const articulos = enOrden.slice(0, visibles - Math.min(kits.length, 2))
    const llamado = this.conjuntos.kitLlamado(this.consulta)
    // An article of that very name is sold by Enter also before this list is drawn.
    const vaPrimero = llamado && !tocayoDe(this.consulta, hallados)
    const esLlamado = ({ kit }: { kit: Kit }) => vaPrimero && kit === llamado
    return [
      ...kits.filter(esLlamado),
      ...articulos.map(articulo => ({ articulo })),
      ...kits.filter(uno => !esLlamado(uno)),
    ].slice(0, visibles)
  }

  /** Where they aren't what was asked for. */
  get nota(): string | undefined {
    return this.consulta && respondeLaLista() && this.resultados.some(({ articulo }) => articulo)
      ? notaDeResultados(this.consulta, buscarEscrito(this.consulta, PARA_VENDER))
      : undefined
  }

  /** There may be more to come than what is found so far. */
  get leyendo(): boolean {
    return this.consulta !== '' && !respondeLaLista()
  }

  get sinCoincidencias(): boolean {
    return this.consulta !== '' && this.resultados.length === 0 && respondeLaLista()
  }

  /** What was asked for isn't among it: only something like it, or the same for other cars. */
  get falta(): boolean {
    const { nota, resultados, sinCoincidencias } = this
    const deOtro = ({ articulo }: ResultadoBusquedaVenta) =>
      articulo !== undefined && this.piezas.busqueda.fit.de(articulo).estado === 'ajena'
    return sinCoincidencias || nota !== undefined || (resultados.length > 0 && resultados.every(deOtro))
  }

  escribir(texto: string) {
    this.texto = texto
    this.resaltado = 0
    clearTimeout(this.#espera)
    // A scan is over with its last key.
    this.#seguirLeyendo()
    const { codigo } = separarCantidad(texto)
    if (!codigo) {
      this.consulta = ''
      return
    }
    this.#espera = setTimeout(() => this.consultar(codigo), PAUSA_MS)
    this.#seguirLeyendo = atenderUnRato(ENTRE_LETRAS_MS)
  }

  limpiar() {
    this.escribir('')
  }

  mover(paso: number) {
    const { length } = this.resultados
    if (length > 0) this.resaltado = (this.resaltado + paso + length) % length
  }

  /** Enter: a code goes straight into the sale; of a name the user has seen what it finds. */
  enviar(): Promise<void> {
    return this.seguir(this.leerCampo())
  }

  /** Whoever charges waits for it. */
  seguir<T>(trabajo: Promise<T>): Promise<T> {
    // Only that they ended is kept: a till runs all day.
    this.#pendientes++
    this.enCurso = Promise.allSettled([this.enCurso, trabajo]).then(() => void this.#pendientes--)
    return trabajo
  }

  /** All that was scanned or chosen is in its document. */
  get enReposo(): boolean {
    return this.#pendientes === 0
  }

  private async leerCampo(): Promise<void> {
    const { cantidad, codigo: escrito, dada } = separarCantidad(this.texto)
    // Of what was left in the field before a scan only the quantity counts.
    const leido = teclado.rafaga.sinSobras(this.texto)
    const codigo = leido === this.texto ? escrito : leido
    const vistos = this.consulta === codigo ? this.resultados : []
    const senalado = this.resaltado > 0 ? vistos[this.resaltado] : undefined
    if (!codigo) {
      const { elegida } = this.lineas
      this.limpiar()
      if (dada && elegida) this.lineas.cambiarCantidad(elegida, cantidad)
      return
    }
    // The field is free for the next scan before this one has found its article.
    this.limpiar()
    const veces = vecesDe({ cantidad, dada })
    if (senalado) await this.tomar({ ...senalado, escrito: codigo }, veces)
    else await this.procesarEscaneo(codigo, veces, vistos)
  }

  /** One of the results was touched. */
  elegir(resultado: Hallado) {
    const partes = separarCantidad(this.texto)
    this.limpiar()
    return this.seguir(this.tomar({ ...resultado, escrito: partes.codigo }, vecesDe(partes)))
  }

  /** Its "+": nothing more needs to be known of it. */
  agregarYa(resultado: ResultadoBusquedaVenta) {
    const partes = separarCantidad(this.texto)
    this.limpiar()
    return this.seguir(this.agregar({ ...resultado, escrito: partes.codigo }, vecesDe(partes)))
  }

  /** Of an auto part the cashier reads what else there is before it is sold. Who only had a look finds the others again. */
  private async tomar(resultado: Hallado, veces?: number, para?: PestanaVenta) {
    const { articulo, escrito } = resultado
    if (!articulo || !this.piezas.esPieza(articulo)) return this.agregar(resultado, veces, para)
    const abierta = await this.piezas.abrir(articulo, { cantidad: veces, para, escrito })
    if (abierta || !escrito || this.texto) return
    runInAction(() => {
      this.escribir(veces === undefined ? escrito : `${formatearCantidad(veces)}*${escrito}`)
      this.retomadas++
    })
  }

  private async agregar(hallado: Hallado, veces?: number, para = this.lineas.paraLoQueSigue()) {
    const { articulo, kit, variante, kilos, escrito, nuevo } = hallado
    if (!articulo) {
      await this.lineas.listas()
      return this.conjuntos.aplicarKit(kit, veces, para)
    }
    const dada = kilos ? redondear6((veces ?? 1) * kilos) : veces
    const poner = () => this.lineas.agregarArticulo(articulo, dada, { variante, escrito, para })
    const cantidad = await (dada === undefined && this.alVender ? this.alVender(articulo, poner) : poner())
    if (!cantidad) return
    if (!nuevo && (await this.seAcabo(articulo)))
      return this.avisarAgotada(articulo, this.lineas.abierto(para))
    const pesado = kilos || (dada === undefined && sePesa(articulo))
    const cuanto = pesado
      ? `${cantidad.toFixed(3)} kg de `
      : cantidad > 1
        ? `${formatearCantidad(cantidad)}x `
        : ''
    const { elegida } = this.lineas
    const deTalla = elegida?.idArticulo === articulo.idArticulo ? elegida : undefined
    const nombre = nombreConVariante(articulo.nombre, {
      talla: deTalla?.tallaVariante,
      color: deTalla?.colorVariante,
    })
    this.avisar('Artículo', `${cuanto}${nombre} agregado a la venta`)
  }

  /** A code that a scanner typed while the cursor was somewhere else. */
  escanear(texto: string) {
    const partes = separarCantidad(texto)
    return this.seguir(this.procesarEscaneo(partes.codigo, vecesDe(partes)))
  }

  /** `vistos` is what the user has had before his eyes for it: the first one is what a name stands for. */
  private async procesarEscaneo(
    texto: string,
    veces?: number,
    vistos: readonly ResultadoBusquedaVenta[] = [],
  ): Promise<void> {
    const cobro = cobrarCodigo(texto.trim())
    if (cobro) return cobro
    // Whoever scans and goes on to the next customer meant this one.
    const para = this.lineas.paraLoQueSigue()
    const agregar = (de: Hallado, suyo = para) => {
      const hallado = { ...de, escrito: texto }
      return this.seguir(
        hallado.porNombre ? this.tomar(hallado, veces, suyo) : this.agregar(hallado, veces, suyo),
      )
    }
    const { busqueda } = this.piezas
    const codigosLeidos = () => Promise.all([cargarCodigos(), obtenerListaKits().carga])
    const deQuien = this.lineas.paraQuien()
    if ((await busqueda.loIdentifica(texto, codigosLeidos)) && !conoceCodigo(texto)) {
      const documento = await deQuien()
      if (!documento) return
      // Nobody types seventeen characters again for one that is wrong.
      if (!(await busqueda.identificar(texto, vehiculoDe(documento))) && !this.texto) this.escribir(texto)
      return
    }
    const hallado = await this.hallar(texto.trim(), para, vistos, agregar)
    if (hallado) await agregar(hallado)
  }

  /** Nothing where the user has read why, or taken none of several. */
  private async hallar(
    codigo: string,
    para: PestanaVenta,
    vistos: readonly ResultadoBusquedaVenta[],
    agregar: (hallado: Hallado, para: PestanaVenta) => unknown,
  ): Promise<Hallado | undefined> {
    const lista = buscar('ListaArticulos')
    // A queue doesn't wait for a large catalogue: a plain code is found without it, anything else once it is there.
    if (!lista.cargada) {
      const [articulo, otro] = await atenderPrimero(hallarCodigoSinLista(codigo)).catch(() => [])
      if (articulo && !otro) return { articulo }
    }
    await cargarCodigos(codigo)
    if (lista.falla)
      return void mostrarBannerAviso({
        titulo: 'Artículos',
        mensaje: lista.falla,
        tono: 'aviso',
        segundos: 12,
      })
    if (!codigo) return
    const { exacto, articulos, variante, kilos } = leerCodigo(codigo)
    const [primero] = articulos
    if (exacto && articulos.length === 1) return { articulo: primero!, variante, kilos }
    const kit = exacto ? undefined : this.conjuntos.kitPorSku(codigo)
    if (kit) return { kit }
    const [visto] = vistos
    const pedido = visto?.kit
      ? empiezaAsi(codigo, visto.kit.nombreKit)
      : visto && seRefiereA(codigo, visto.articulo, vistos.length)
    if (!exacto && visto && pedido) return { ...visto, porNombre: true }
    // A name typed whole means that one, also where Enter came before the list was drawn; there one without a price comes last.
    const tocayo = exacto ? undefined : tocayoDe(codigo, articulos)
    if (tocayo && (tocayo.precioVenta > 0 || !articulos.some(({ precioVenta }) => precioVenta > 0)))
      return { articulo: tocayo, porNombre: true }
    const llamado = exacto ? undefined : this.conjuntos.kitLlamado(codigo)
    if (llamado) return { kit: llamado }

    if (!exacto && this.piezas.busqueda.nombrar(codigo, vehiculoDe(this.lineas.abierto(para)))) return
    // The only one whose words begin so is the one that Enter takes from the list, too.
    if (!exacto && articulos.length === 1 && esNombre(codigo) && seRefiereA(codigo, primero!, 1))
      return { articulo: primero!, porNombre: true }

    // What was only guessed, or is shared by several, is for the user to tell.
    const parecidos = exacto ? [] : vistos.flatMap(({ articulo }) => articulo ?? [])
    const posibles = [...new Set([...parecidos, ...articulos])]
    if (posibles.length === 0) {
      const documento = this.lineas.abierto(para)
      const crear = (articulo: Articulo) => {
        if (!this.lineas.sigue(documento)) return
        // With it the label of the scale can be read.
        const { articulos, kilos } = leerCodigo(codigo)
        const suyos = articulos[0]?.idUuid === articulo.idUuid ? kilos : undefined
        return agregar({ articulo, kilos: suyos, nuevo: true }, documento)
      }
      const dicho = avisarDesconocido(codigo, crear, {
        sinPermiso: '. Véndelo como producto libre.',
        mientras: () => this.lineas.seEdita(documento),
      })
      const aviso = { ...dicho, desconocido: codigo, documento }
      this.#desconocidos.set(aviso.mensaje, aviso)
      void when(() => this.lineas.abierto(documento) !== documento).then(() => this.olvidar(aviso))
      return
    }
    const articulo = await elegirArticuloEscaneado(posibles, this.lineas.pagaPor)
    if (articulo) avisarRepetidoEscaneado(articulo)
    return articulo && { articulo, porNombre: exacto ? undefined : true }
  }

  /**
   * Adds what was searched for in vain to the catalogue, and to the document: what the field holds, or else the code that
   * the notice on screen is about.
   */
  async crearArticulo() {
    const { codigo } = separarCantidad(this.texto)
    const aviso = codigo ? undefined : this.aviso
    if (aviso?.accion && this.esDeAqui(aviso)) return aviso.accion.alPresionar()
    this.lineas.paraLoQueSigue()
    const precarga = precargaDeTexto(aviso?.desconocido ?? codigo)
    const dicho = await this.lineas.preguntar(() => abrirFormularioArticulo({ precarga }))
    if (!dicho) return
    const { respuesta: articulo, para } = dicho
    if (aviso && this.esLoQueFaltaba(articulo, aviso)) this.olvidar(aviso)
    if (para === this.lineas.documento) await this.elegir({ articulo, nuevo: true })
    else await this.seguir(this.tomar({ articulo, nuevo: true }, undefined, para))
  }

  /** What somebody asks for by its name, and the catalogue lacks: it can still be sold. */
  get noHallado(): { concepto: string; cantidad: number } | undefined {
    const { codigo, cantidad } = separarCantidad(this.texto)
    const enVano = this.sinCoincidencias || this.nota ? codigo : ''
    const { aviso } = this
    const texto = codigo ? enVano : aviso && this.esDeAqui(aviso) ? aviso.desconocido : ''
    return esNombre(texto) ? { concepto: texto.toUpperCase(), cantidad } : undefined
  }

  /** Something else came into the document: what was found here would lie over it. */
  dejar() {
    this.limpiar()
    const { aviso } = this
    if (aviso && this.esDeAqui(aviso)) this.olvidar(aviso)
  }

  /** The notice on screen, where it is of something that wasn't found; that a product is saved covers the next one only for a moment. */
  private get aviso(): Desconocido | undefined {
    return this.#desconocidos.get(avisos.porAtender?.mensaje ?? '')
  }

  private esLoQueFaltaba({ idUuid }: Articulo, { desconocido }: Desconocido): boolean {
    return leerCodigo(desconocido).articulos.some(articulo => articulo.idUuid === idUuid)
  }

  /** It was looked for for the document on screen. */
  private esDeAqui({ documento }: Desconocido): boolean {
    return documento === this.lineas.documento
  }

  /** Dealt with, or nothing to whoever comes next; looked for again since, for another one, it stays. */
  private olvidar(aviso: Desconocido) {
    const { mensaje } = aviso
    if (this.#desconocidos.get(mensaje) !== aviso) return
    this.#desconocidos.delete(mensaje)
    avisos.retirar(mensaje)
  }

  alCerrar() {
    clearTimeout(this.#espera)
  }

  private consultar(codigo: string) {
    runInAction(() => {
      this.consulta = codigo
      this.provisionales = []
    })
    if (!respondeLaLista()) void this.hallarYa(codigo)
  }

  private async hallarYa(codigo: string) {
    const hallados = await atenderPrimero(hallarSinLista(codigo, VISIBLES)).catch(() => [])
    runInAction(() => {
      if (this.consulta === codigo) this.provisionales = hallados
    })
  }

  /** There was none left. Of what nobody has ever counted only another one that is there tells that. */
  private async seAcabo(articulo: Articulo): Promise<boolean> {
    if (!this.piezas.activas || !this.piezas.seAgoto(articulo)) return false
    return this.piezas.sustitutosDe(articulo).length > 0 || (await conEntradas([articulo.idUuid])).size > 0
  }

  /** Its whole number was typed, and nobody has read that the shelf is empty. */
  private avisarAgotada(articulo: Articulo, documento: PestanaVenta) {
    const sustitutos = this.piezas.sustitutosDe(articulo).length
    mostrarBannerAviso({
      titulo: 'Agotada',
      mensaje: `${articulo.nombre} está en la venta, y no hay en existencia`,
      tono: 'aviso',
      segundos: 8,
      accion: sustitutos
        ? {
            etiqueta: sustitutos > 1 ? `${sustitutos} sustitutos` : '1 sustituto',
            alPresionar: () => this.piezas.cambiarPorSustituto(articulo),
            mientras: () => this.lineas.seEdita(documento),
          }
        : undefined,
    })
  }

  private avisar(titulo: string, mensaje: string) {
    // The line shows that an article came in; that another one didn't must not go by unread.
    if (avisos.banner?.tono !== 'aviso') mostrarAviso(titulo, mensaje, { segundos: 2 })
  }
}
