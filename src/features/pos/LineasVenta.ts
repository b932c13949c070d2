import { makeAutoObservable, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { asignarConsumoFifo, lotesPorArticulo } from '#business/article/lotes'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { cargarCampanas } from '#business/price/campanas'
import { precioPorCantidad, precioPorNivel, recalcularPrecioPorCantidad } from '#business/price/reglasPrecio'
import { mismoMonto, redondear3 } from '#data/database/valores'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { formatearCantidad } from '#ui/text/formato'
import { articuloDeLinea } from './articuloDeLinea'
import { revisarExistencia } from './existencias'
import { permitePrecio } from './guardias'
import {
  abrirLinea,
  agregarLineaKit,
  agregarPorcion,
  conCantidad,
  type LineaAbierta,
  lineaLibre,
  moverLinea,
  type PorcionLote,
  reemplazarLinea,
} from './lineas'
import type { PestanaVenta } from './PestanaVenta'
import { avisarFaltante, elegirVariante } from './preguntas'

export interface OpcionesAgregar {
  /** Keeps customer level and promotions out. */
  precio?: number
  nombre?: string
  /** Known already, as by a barcode of its own. */
  variante?: VarianteProducto
  /** The document for which it was asked: another one may be on screen by the time that it is found. */
  para?: PestanaVenta
}

interface Caja {
  readonly actual: PestanaVenta
  readonly pestanas: readonly PestanaVenta[]
  lista(): Promise<void>
}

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

  get todas(): readonly LineaAbierta[] {
    return this.caja.actual.lineas
  }

  /** That one while it is open, else the one on screen. */
  private abierto(para: PestanaVenta | undefined): PestanaVenta {
    return para && this.caja.pestanas.includes(para) ? para : this.caja.actual
  }

  /** What the customer pays for something at that price. */
  conIva(precio: number): number {
    return this.caja.actual.conIva(precio)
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
   * Sells an article: checks the stock and finds the customer's price. False when it stayed out of the document, and
   * the user has read why.
   */
  async agregarArticulo(articulo: Articulo, cantidad = 1, opciones: OpcionesAgregar = {}): Promise<boolean> {
    const pedido = opciones.para ?? this.caja.actual
    await this.caja.lista()
    const para = this.abierto(pedido)
    if (cantidad <= 0 || !this.hayExistencia(articulo, cantidad, para)) return false
    const precio = opciones.precio ?? this.precioDeCliente(articulo, para)
    return this.agregarLinea(para, articulo, cantidad, { ...opciones, precio })
  }

  /** The whole addition without those checks: batches, variant, line. */
  private async agregarLinea(
    pestana: PestanaVenta,
    articulo: Articulo,
    cantidad: number,
    opciones: OpcionesAgregar,
  ): Promise<boolean> {
    let { variante } = opciones
    if (!variante && moduloEnUso('variantes')) {
      const eleccion = await elegirVariante(articulo)
      if (eleccion === 'cancelada') return false
      variante = eleccion
    }
    const porciones = moduloEnUso('lotes') ? await repartir(articulo, cantidad) : [{ cantidad }]
    const promociones = moduloEnUso('promociones') ? await cargarCampanas().catch(() => []) : []
    runInAction(() => {
      pestana.restablecerIvaAlEditar()
      const lineas = porciones.reduce(
        (lineas, porcion) =>
          agregarPorcion(lineas, {
            articulo,
            porcion,
            variante,
            precio: opciones.precio ?? variante?.precio,
            nombre: opciones.nombre,
            imagenUrl: imagenesArticulo(articulo)[0],
            promociones,
          }),
        pestana.lineas,
      )
      pestana.fijarLineas(lineas)
      this.claveElegida = lineas.findLast(linea => linea.idArticulo === articulo.idArticulo)?.clave
    })
    return true
  }

  agregarLineaLibre(concepto: string, cantidad: number, precio: number) {
    if (!concepto.trim()) return
    const linea = abrirLinea(lineaLibre(concepto, cantidad, precio))
    this.editar(lineas => [...lineas, linea])
    this.claveElegida = linea.clave
  }

  agregarKit(kit: LineaDocumento, para?: PestanaVenta) {
    this.editar(lineas => agregarLineaKit(lineas, kit), this.abierto(para))
  }

  /** A line keeps its price unless that came from the catalogue. */
  cambiarCantidad(linea: LineaAbierta, cantidad: number) {
    const articulo = articuloDeLinea(linea)
    const precioUnitario = articulo
      ? recalcularPrecioPorCantidad(articulo, cantidad, linea.precioUnitario)
      : linea.precioUnitario
    this.reemplazar({ ...conCantidad(linea, cantidad), precioUnitario })
    if (!articulo || mismoMonto(precioUnitario, linea.precioUnitario)) return
    if (precioPorCantidad(articulo, cantidad).mayoreo) {
      const minimo = formatearCantidad(articulo.cantidadMinMayoreo ?? 0)
      mostrarAviso('Mayoreo', `Precio mayoreo aplicado (desde ${minimo})`)
    }
  }

  incrementar(linea: LineaAbierta) {
    const articulo = articuloDeLinea(linea)
    if (!articulo || this.hayExistencia(articulo, 1)) this.cambiarCantidad(linea, linea.cantidad + 1)
  }

  decrementar(linea: LineaAbierta) {
    if (linea.cantidad > 1) this.cambiarCantidad(linea, linea.cantidad - 1)
    else this.editar(lineas => lineas.filter(otra => otra.clave !== linea.clave))
  }

  /** True when the line now has that price; below list price or cost somebody has to agree. */
  async cambiarPrecio(linea: LineaAbierta, precioUnitario: number): Promise<boolean> {
    if (precioUnitario < 0) {
      mostrarAviso('Validación', 'El precio no puede ser negativo')
      return false
    }
    if (Math.abs(precioUnitario - linea.precioUnitario) < 0.000001) return true
    if (!(await permitePrecio({ ...linea, precioUnitario }))) return false
    this.reemplazar({ ...linea, precioUnitario })
    return true
  }

  /** Text, picture, variant: what changes no amount by itself. */
  cambiar(linea: LineaAbierta, campos: Partial<LineaDocumento>) {
    const pestana = this.caja.actual
    pestana.fijarLineas(reemplazarLinea(pestana.lineas, { ...linea, ...campos }))
  }

  mover(desde: number, hacia: number) {
    const pestana = this.caja.actual
    pestana.fijarLineas(moverLinea(pestana.lineas, desde, hacia))
  }

  eliminar(linea: LineaAbierta) {
    const pestana = this.caja.actual
    const lugar = this.todas.findIndex(otra => otra.clave === linea.clave)
    if (lugar < 0) return
    const { textoDescuento } = pestana
    this.editar(lineas => lineas.toSpliced(lugar, 1))
    this.claveElegida = this.todas[Math.min(lugar, this.todas.length - 1)]?.clave
    const nombre = linea.nombreArticulo.trim()
    mostrarAviso('Carrito', `${nombre || 'Artículo'} eliminado`, {
      accion: {
        etiqueta: 'Deshacer',
        alPresionar: () => {
          runInAction(() => {
            pestana.restablecerIvaAlEditar()
            if (pestana.lineas.length === 0) pestana.fijarDescuento(textoDescuento)
            pestana.fijarLineas(pestana.lineas.toSpliced(lugar, 0, linea))
          })
          mostrarAviso('Carrito', `${nombre} restaurado`)
        },
      },
    })
  }

  private reemplazar(linea: LineaAbierta) {
    this.editar(lineas => reemplazarLinea(lineas, linea))
  }

  /** Every change of an amount ends the VAT of joined documents. */
  private editar(
    cambio: (lineas: readonly LineaAbierta[]) => readonly LineaAbierta[],
    pestana = this.caja.actual,
  ) {
    pestana.restablecerIvaAlEditar()
    pestana.fijarLineas(cambio(pestana.lineas))
  }

  /** A quote promises nothing that must be on the shelf today. */
  private hayExistencia(articulo: Articulo, cantidad: number, pestana = this.caja.actual): boolean {
    if (pestana.esCotizacion) return true
    const { permitirStockNegativo } = buscar('PreferenciasApp')
    const pedida = pestana.cantidadDe(articulo.idArticulo) + cantidad
    const { permitido, mensaje } = revisarExistencia({ ...articulo, cantidad: pedida }, permitirStockNegativo)
    if (!permitido) avisarFaltante(mensaje)
    return permitido
  }

  private precioDeCliente(articulo: Articulo, { comprador }: PestanaVenta): number | undefined {
    const { perfil } = comprador
    if (!perfil || !moduloEnUso('niveles_precio_cliente')) return undefined
    const { precio, pisoAplicado } = precioPorNivel(articulo, perfil)
    if (mismoMonto(precio, articulo.precioVenta)) return undefined
    if (pisoAplicado) {
      mostrarAviso('Tarifa protegida', `Precio ajustado al piso de costo en ${articulo.nombre}.`)
    }
    return precio
  }
}

/** Out of the oldest batches; what they can't cover is sold without one. */
async function repartir(articulo: Articulo, cantidad: number): Promise<PorcionLote[]> {
  const lotes = await lotesPorArticulo().catch(() => undefined)
  const consumos = asignarConsumoFifo(lotes?.get(articulo.idArticulo) ?? [], cantidad)
  const resto = redondear3(cantidad - consumos.reduce((suma, consumo) => suma + consumo.cantidad, 0))
  const porciones: PorcionLote[] = consumos.map(({ idLote, cantidad, costoUnitario }) => ({
    idLote,
    cantidad,
    costo: costoUnitario,
  }))
  return resto > 0 ? [...porciones, { cantidad: resto }] : porciones
}
