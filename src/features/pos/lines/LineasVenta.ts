import { compareStructural, makeAutoObservable, runInAction } from 'mobx'
import { type Articulo, sePesa } from '#business/article/Articulo'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import { nombreDeDeposito } from '#business/document/depositoCasco'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { calcularTotales } from '#business/document/totales'
import { tasaPropia } from '#business/price/precioConIva'
import { mismoMonto, redondear6 } from '#data/database/valores'
import { conFicha } from '#features/catalogue/ListaFichasKit'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { elegirVariante, repartirEnTallas } from '#features/catalogue/puertas'
import { pesarArticulo } from '#features/devices/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { entreEscaneos } from '#ui/dialogs/entreEscaneos'
import { CANTIDAD_MAXIMA, formatearCantidad } from '#ui/text/formato'
import { revisarExistencia } from '../existencias'
import { permitePrecio } from '../guardias'
import type { PestanaVenta } from '../PestanaVenta'
import { anotarPesado, avisarFaltante, avisarSinPesar } from '../preguntas'
import { acomodarLineas, cargarCondiciones } from './acomodarLineas'
import {
  abrirLinea,
  agregarLineaKit,
  cambiarLinea,
  cambiarPartida,
  cantidadDe,
  conCantidad,
  conDepositos,
  conPrecioTecleado,
  deVariante,
  ES_DEMASIADO,
  type LineaAbierta,
  lineaLibre,
  mismaPartida,
  moverLinea,
  sumarArticulo,
} from './lineas'
import { precioDeArticulo, precioDeLinea } from './precioDeLinea'

type Lineas = readonly LineaAbierta[]

export interface OpcionesAgregar {
  /** Without VAT; keeps customer level and promotions out. */
  precio?: number
  nombre?: string
  /** Known already, as by a barcode of its own. */
  variante?: VarianteProducto
  /** What was typed to find it: it may name the size. */
  escrito?: string
  /** The document for which it was asked: another one may be on screen by the time that it is found. */
  para?: PestanaVenta
  /** Somebody wants its price and not the thing: whether it is there is asked when it is charged. */
  paraCotizar?: boolean
}

interface Caja {
  readonly cobro: { readonly cuentaHecha: boolean }
  readonly actual: PestanaVenta
  readonly pestanas: readonly PestanaVenta[]
  readonly buscador: { escanear(codigo: string): unknown }
  lista(): Promise<void>
  ticketParaLoQueSigue(): PestanaVenta
  seEdita(pestana: PestanaVenta): boolean
}

/** What they are called on the invoice. */
const textosDeKits = (lineas: Lineas): string[] =>
  lineas.flatMap(({ idKit }) => {
    const kit = idKit === undefined ? undefined : obtenerListaKits().porNumero(idKit)
    return (kit && conFicha(kit).lineaFactura.trim()) || []
  })

/** Puts articles into the document on screen, and changes its lines. */
export class LineasVenta {
  /** The line that the keyboard acts on. */
  claveElegida: number | undefined

  constructor(private readonly caja: Caja) {
    makeAutoObservable<this, 'caja'>(this, { caja: false }, { autoBind: true })
  }

  get documento(): PestanaVenta {
    return this.caja.actual
  }

  get todas(): Lineas {
    return this.caja.actual.lineas
  }

  /** Ends when lines may come in: the document before may still be on its way to the disk. */
  listas(): Promise<void> {
    return this.caja.lista()
  }

  /** For which document it is what comes in now. */
  paraLoQueSigue(): PestanaVenta {
    return this.caja.ticketParaLoQueSigue()
  }

  /** That one while it is open, else the one on screen. */
  abierto(para: PestanaVenta | undefined): PestanaVenta {
    return para && this.caja.pestanas.includes(para) ? para : this.caja.actual
  }

  /** That one while it is open, else the one for what comes in now. */
  private destino(para: PestanaVenta | undefined): PestanaVenta {
    return para && this.caja.pestanas.includes(para) ? para : this.paraLoQueSigue()
  }

  /**
   * For whom something is asked now. A form may wait half done while others are served: what this answers once it is filled in is the
   * document that it was for; nothing where that is closed, and the user knows why.
   */
  paraQuien(): () => Promise<PestanaVenta | undefined> {
    const pedido = this.listas().then(() => this.documento)
    return async () => {
      const documento = await pedido
      // It may be on its way out just now.
      await this.listas()
      return this.sigue(documento) ? documento : undefined
    }
  }

  /** Asks for something that comes into the document; nothing where nobody said what, or it is closed. */
  async preguntar<R>(
    pedir: () => Promise<R | undefined>,
  ): Promise<{ respuesta: R; para: PestanaVenta } | undefined> {
    const paraQuien = this.paraQuien()
    const respuesta = await pedir()
    const para = respuesta && (await paraQuien())
    return para && { respuesta, para }
  }

  /** Whether it is still open. Where not, the user knows why nothing comes into it. */
  sigue(documento: PestanaVenta): boolean {
    const sigue = this.caja.pestanas.includes(documento)
    if (!sigue)
      mostrarBannerAviso({
        titulo: 'Ventas',
        mensaje: 'Era para un ticket que ya se cerró. Si también va en este, agrégalo aquí.',
        tono: 'aviso',
        segundos: 12,
      })
    return sigue
  }

  /** The next article, scanned while something was asked about this one. */
  escanear(codigo: string) {
    void this.caja.buscador.escanear(codigo)
  }

  /** Whether it can be changed just now. */
  seEdita(pestana: PestanaVenta): boolean {
    return this.caja.seEdita(pestana)
  }

  /** What the customer pays for something at that price; `linea` has a rate of its own. */
  conIva(precio: number, linea?: LineaDocumento): number {
    return this.caja.actual.conIva(precio, linea?.tasaIva)
  }

  /** What this customer pays for one piece of an article, when he takes so many more. */
  pagaPor(articulo: Articulo, mas = 1, pestana = this.caja.actual, variante?: VarianteProducto): number {
    const cantidad = pestana.cantidadDe(articulo.idArticulo) + mas
    const talla = variante && deVariante(articulo, variante)
    const { precioUnitario, tasaIva } = precioDeArticulo(articulo, cantidad, pestana, talla).deLinea
    return pestana.conIva(precioUnitario, tasaIva)
  }

  /** What a line costs by the catalogue, in this document. */
  establecido(linea: LineaDocumento) {
    return precioDeLinea(linea, this.caja.actual)
  }

  /** The one chosen, else the one that came last. */
  get elegida(): LineaAbierta | undefined {
    return this.todas.find(linea => linea.clave === this.claveElegida) ?? this.todas.at(-1)
  }

  elegir(clave: number | undefined) {
    this.claveElegida = clave
  }

  /** One line up or down. */
  elegirVecina(paso: number) {
    const { todas, elegida } = this
    const lugar = elegida ? todas.indexOf(elegida) + paso : 0
    this.claveElegida = todas[Math.min(Math.max(lugar, 0), todas.length - 1)]?.clave
  }

  /**
   * Sells an article: weighs it where nobody has said how much, checks the stock, and puts it into the document. Answers how
   * much went in; nothing when it stayed out, and the user knows why.
   */
  async agregarArticulo(
    articulo: Articulo,
    dada?: number,
    opciones: OpcionesAgregar = {},
  ): Promise<number | undefined> {
    const pedido = opciones.para ?? this.paraLoQueSigue()
    await this.caja.lista()
    if (dada === undefined && sePesa(articulo)) return this.pesar(articulo, this.destino(pedido), opciones)
    const cantidad = dada ?? 1
    return (await this.poner(articulo, cantidad, this.destino(pedido), opciones)) ? cantidad : undefined
  }

  private async pesar(
    articulo: Articulo,
    para: PestanaVenta,
    opciones: OpcionesAgregar,
  ): Promise<number | undefined> {
    const { precio } = opciones
    const prometido = precio === undefined ? undefined : para.conIva(precio, tasaPropia(articulo))
    const importe = (kilos: number) => kilos * (prometido ?? this.pagaPor(articulo, kilos, para))
    let pesado = false
    const { respuesta, siguiente } = await entreEscaneos(escaneo =>
      pesarArticulo({ titulo: articulo.nombre, importe, ...escaneo }, kilos => {
        pesado = true
        return this.poner(articulo, kilos, this.destino(para), opciones)
      }),
    )
    if (respuesta) anotarPesado(articulo.nombre)
    if (siguiente && !pesado)
      avisarSinPesar(articulo.nombre, {
        alPresionar: () => this.agregarArticulo(articulo, undefined, { ...opciones, para }),
        mientras: () => this.seEdita(para),
      })
    if (siguiente) this.escanear(siguiente)
    return respuesta
  }

  private async poner(
    articulo: Articulo,
    cantidad: number,
    para: PestanaVenta,
    opciones: OpcionesAgregar,
  ): Promise<boolean> {
    if (cantidad <= 0) return false
    if (!opciones.paraCotizar && !this.hayExistencia(articulo, cantidad, para)) return false
    let { variante } = opciones
    if (!variante && moduloEnUso('variantes')) {
      const eleccion = await elegirVariante(articulo, opciones.escrito, {
        pagaPor: talla => this.pagaPor(articulo, cantidad, para, talla),
      })
      if (eleccion === 'cancelada') return false
      variante = eleccion
    }
    await Promise.all([cargarCondiciones(), para.comprador.perfilListo])
    // The bill was made meanwhile: it would be missing there, and gone with the ticket.
    if (this.caja.cobro.cuentaHecha || this.abierto(para) !== para) {
      await this.caja.lista()
      return this.poner(articulo, cantidad, this.destino(para), { ...opciones, variante })
    }
    const { precio, nombre } = opciones
    const imagenUrl = imagenesArticulo(articulo)[0]
    const pieza = { articulo, cantidad, precio, variante, nombre, imagenUrl }
    return runInAction(() => {
      const habia = new Map(para.lineas.map(linea => [linea.clave, linea.cantidad]))
      if (!this.editar(lineas => sumarArticulo(lineas, pieza), para, articulo)) return false
      const linea = para.lineas.findLast(
        otra => otra.idArticulo === articulo.idArticulo && otra.cantidad !== habia.get(otra.clave),
      )
      this.claveElegida = linea?.clave
      if (linea && !linea.precioFijo && precioDeLinea(linea, para, articulo)?.pisoAplicado)
        mostrarBannerAviso({
          titulo: 'Tarifa protegida',
          mensaje: `Precio ajustado al piso de costo en ${articulo.nombre}.`,
          // That it came in, which is said next, shows by itself.
          tono: 'aviso',
          segundos: 5,
        })
      return true
    })
  }

  /** False when it stayed out, and the user knows why. */
  agregarLineaLibre(concepto: string, cantidad: number, precio: number, para = this.caja.actual): boolean {
    if (!concepto.trim()) return false
    const linea = abrirLinea(lineaLibre(concepto, cantidad, precio))
    if (!this.editar(lineas => [...lineas, linea], para)) return false
    this.claveElegida = linea.clave
    return true
  }

  /** The deposit for the used part that comes back for each new one. */
  agregarDepositoCasco({ idArticulo, nombre }: Articulo, importe: number, para = this.caja.actual) {
    const cantidad = para.cantidadDe(idArticulo)
    // One that was there has grown with its parts.
    if (cantidad <= 0 || importe <= 0 || para.lineas.some(({ cascoDe }) => cascoDe === idArticulo)) return
    const linea = lineaLibre(nombreDeDeposito(nombre), cantidad, importe)
    this.editar(lineas => [...lineas, abrirLinea({ ...linea, cascoDe: idArticulo })], para)
  }

  /** The same. */
  agregarKit(kit: LineaDocumento, para?: PestanaVenta): boolean {
    return this.editar(lineas => agregarLineaKit(lineas, kit), this.destino(para))
  }

  /** What stands on another ticket comes into that one; false when it stayed out, and the user knows why. */
  sumarLineas(nuevas: Lineas, para: PestanaVenta): boolean {
    const seJuntan = (una: LineaAbierta, otra: LineaAbierta) =>
      mismaPartida(una, otra) || (una.cascoDe !== undefined && una.cascoDe === otra.cascoDe)
    return this.editar(lineas => {
      const todas = [...lineas]
      for (const nueva of nuevas) {
        const lugar = todas.findIndex(otra => seJuntan(otra, nueva))
        const suya = todas[lugar]
        if (suya) todas[lugar] = conCantidad(suya, suya.cantidad + nueva.cantidad)
        else todas.push(nueva)
      }
      return todas
    }, para)
  }

  cambiarCantidad(linea: LineaAbierta, cantidad: number) {
    this.editar(lineas => cambiarLinea(lineas, linea, otra => conCantidad(otra, cantidad)))
    const ahora = this.todas.find(({ clave }) => clave === linea.clave)
    if (!ahora || mismoMonto(ahora.precioUnitario, linea.precioUnitario)) return
    if (this.establecido(ahora)?.mayoreo) {
      const minimo = formatearCantidad(articuloDeLinea(ahora)?.cantidadMinMayoreo ?? 0)
      mostrarAviso('Mayoreo', `Precio mayoreo aplicado (desde ${minimo})`)
    }
  }

  incrementar(linea: LineaAbierta) {
    const articulo = articuloDeLinea(linea)
    if (!articulo || this.hayExistencia(articulo, 1)) this.cambiarCantidad(linea, linea.cantidad + 1)
  }

  decrementar(linea: LineaAbierta) {
    this.dejarEn(linea, linea.cantidad > 1 ? linea.cantidad - 1 : 0)
  }

  /** With nothing left of it the line goes, without a word. */
  dejarEn(linea: LineaAbierta, cantidad: number) {
    if (cantidad > 0) this.cambiarCantidad(linea, cantidad)
    else this.editar(lineas => lineas.filter(otra => otra.clave !== linea.clave))
  }

  /** True when the line now has that price; below list price or cost somebody has to agree. */
  async cambiarPrecio(linea: LineaAbierta, precioUnitario: number): Promise<boolean> {
    if (precioUnitario < 0) {
      mostrarAviso('Validación', 'El precio no puede ser negativo')
      return false
    }
    if (Math.abs(precioUnitario - linea.precioUnitario) < 0.000001) return true
    const { actual } = this.caja
    if (!(await permitePrecio(conPrecioTecleado(linea, precioUnitario), actual))) return false
    const articulo = articuloDeLinea(linea)
    const deCatalogo = articulo && this.establecido(linea)?.deLinea.precioUnitario
    const sigueAlCatalogo = deCatalogo !== undefined && Math.abs(deCatalogo - precioUnitario) < 0.000001
    const cambio = (otra: LineaAbierta): LineaAbierta =>
      sigueAlCatalogo ? { ...otra, precioFijo: undefined } : conPrecioTecleado(otra, precioUnitario)
    return this.editar(lineas => cambiarPartida(lineas, linea, cambio), actual, articulo)
  }

  /** Another size or colour of what stands there, or of so many of them, for its own price. */
  async cambiarVariante(abierta: LineaAbierta): Promise<void> {
    const articulo = articuloDeLinea(abierta)
    if (!articulo) return
    const elegida = await repartirEnTallas(articulo, abierta.cantidad, {
      pagaPor: talla => this.pagaPor(articulo, 0, this.caja.actual, talla),
    })
    // One more of it may have been scanned before the question came.
    const linea = this.todas.find(({ clave }) => clave === abierta.clave)
    if (!elegida || !linea) return
    const { cantidad } = elegida
    const { variante } = elegida
    // A price that was typed for the other size isn't that of one which has its own.
    const precioFijo = variante.precio ? undefined : linea.precioFijo
    const nueva = { ...linea, ...deVariante(articulo, variante), cantidad, precioFijo }
    const resto = redondear6(linea.cantidad - cantidad)
    const partes = resto > 0 ? [nueva, { ...abrirLinea(linea), cantidad: resto }] : [nueva]
    this.editar(
      lineas => {
        const suya = lineas.find(otra => otra.clave !== linea.clave && mismaPartida(otra, nueva))
        return lineas.flatMap(otra => {
          // What stands there already of that size grows, as by a scan.
          if (otra === suya) return { ...suya, cantidad: redondear6(suya.cantidad + cantidad) }
          return otra.clave === linea.clave ? partes.filter(parte => !suya || parte !== nueva) : otra
        })
      },
      this.caja.actual,
      articulo,
    )
  }

  /** Text, picture, variant: what changes no amount by itself. */
  cambiar(linea: LineaAbierta, campos: Partial<LineaDocumento>) {
    const pestana = this.caja.actual
    pestana.fijarLineas(cambiarLinea(pestana.lineas, linea, otra => ({ ...otra, ...campos })))
  }

  mover(desde: number, hacia: number) {
    const pestana = this.caja.actual
    pestana.fijarLineas(moverLinea(pestana.lineas, desde, hacia))
  }

  eliminar(linea: LineaAbierta) {
    const pestana = this.caja.actual
    const lugar = this.todas.findIndex(otra => otra.clave === linea.clave)
    if (lugar < 0) return
    // With its last line a document forgets what was taken off and agreed for it, and which quote it ends.
    const { textoDescuento, autorizaciones, acuerdo, deCotizacion } = pestana
    const { lineas: antes, ivaFijo, tasaIva } = pestana
    const depositos = this.todas.filter(({ cascoDe }) => cascoDe && cascoDe === linea.idArticulo)
    this.editar(lineas => lineas.toSpliced(lugar, 1))
    this.claveElegida = this.todas[Math.min(lugar, this.todas.length - 1)]?.clave
    const nombre = textoVisibleLinea(linea) || 'Artículo'
    // She may take another dress instead; whoever comes next mustn't get what she has paid.
    const sigue =
      pestana.encargo && pestana.lineas.length === 0
        ? `. ${pestana.encargo.titulo} sigue en este ticket: para otro cliente usa «Limpiar»`
        : ''
    mostrarAviso('Carrito', `${nombre} eliminado${sigue}`, {
      accion: {
        etiqueta: 'Deshacer',
        mientras: () => this.seEdita(pestana),
        alPresionar: () => {
          runInAction(() => {
            const { lineas } = pestana
            if (lineas.length === 0)
              Object.assign(pestana, { textoDescuento, autorizaciones, acuerdo, deCotizacion })
            const faltan = depositos.filter(({ clave }) => !lineas.some(otra => otra.clave === clave))
            this.editar(otras => [...otras.toSpliced(lugar, 0, linea), ...faltan], pestana)
            // Joined documents that are whole again have their own VAT again.
            if (ivaFijo !== undefined && pestana.aplicaIva && compareStructural(pestana.lineas, antes))
              Object.assign(pestana, { ivaFijo, tasaIva })
            // A "+" right behind it is for this one.
            this.claveElegida = linea.clave
          })
          mostrarAviso('Carrito', `${nombre} restaurado`)
        },
      },
    })
  }

  /**
   * Every change of an amount ends the VAT of joined documents, and what there is more or less of is priced anew; `articulo`
   * is one that the catalogue may not have read yet. False when all stays as it was, and the user knows why.
   */
  private editar(
    cambio: (lineas: Lineas) => Lineas,
    pestana = this.caja.actual,
    articulo?: Articulo,
  ): boolean {
    pestana.restablecerIvaAlEditar()
    const { lineas } = pestana
    const nuevas = acomodarLineas(conDepositos(lineas, cambio(lineas)), pestana, { articulo })
    if (calcularTotales(nuevas, pestana).total >= CANTIDAD_MAXIMA) {
      mostrarAviso('Ventas', `${ES_DEMASIADO} Quedó como estaba.`)
      return false
    }
    pestana.fijarLineas(nuevas)
    pestana.pie.seguirKits(textosDeKits(lineas), textosDeKits(nuevas))
    return true
  }

  /** A quote promises nothing that must be on the shelf today. */
  private hayExistencia(articulo: Articulo, cantidad: number, pestana = this.caja.actual): boolean {
    if (pestana.esCotizacion) return true
    const { permitirStockNegativo } = buscar('PreferenciasApp')
    // What a credit sale had before has left the shelf already.
    const llevaba = pestana.notaCredito ? cantidadDe(pestana.documento?.items ?? [], articulo.idArticulo) : 0
    const pedida = pestana.cantidadDe(articulo.idArticulo) + cantidad - llevaba
    const { permitido, mensaje } = revisarExistencia({ ...articulo, cantidad: pedida }, permitirStockNegativo)
    if (!permitido) avisarFaltante(mensaje)
    return permitido
  }
}
