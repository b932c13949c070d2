import { compareStructural, makeAutoObservable, observableRef, reaction } from 'mobx'
import { type Articulo, articuloACacheJson, leerArticuloJson } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { calcularTotales, IVA_GENERAL } from '#business/document/totales'
import { cargarCampanas, promocionesEnUso } from '#business/price/ListaCampanas'
import { netoDeLista, precioSinIva } from '#business/price/precioConIva'
import { precioDeVenta } from '#business/price/precioDeVenta'
import { CLAVE_SIN_CUENTA } from '#data/database/archivosBase'
import {
  leerJson,
  leerLista,
  leerObjeto,
  leerRealFlexible,
  leerTexto,
  redondear3,
} from '#data/database/valores'
import { esAdministrador, perfilActual } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    CarritoLocal: CarritoLocal
  }
}

/** A cart has two baskets: units meant for a sale and units meant for a quote. */
export type DestinoCarrito = 'venta' | 'cotizacion'

interface Ajuste {
  /** Without VAT. */
  readonly precioUnitario?: number
  readonly texto?: string
}

/** One product of the cart. */
export interface LineaCarrito extends Ajuste {
  readonly articulo: Articulo
  readonly cantidadVenta: number
  readonly cantidadCotizacion: number
  /** It was deleted since: the cart shows it, and nobody sells it. */
  readonly yaNoEsta?: true
}

/** A product of the cart as a line of the document that it is meant for. */
export function comoLinea({ articulo, precioUnitario, cantidadVenta, cantidadCotizacion }: LineaCarrito) {
  const cantidad = cantidadVenta + cantidadCotizacion
  const { deLinea } = precioDeVenta(articulo, { cantidad, promociones: promocionesEnUso() })
  return { ...deLinea, cantidad, precioUnitario: precioUnitario ?? deLinea.precioUnitario }
}

interface Guardado {
  readonly articulo: Articulo
  readonly venta: number
  readonly cotizacion: number
  readonly ajuste: Ajuste
}

export const claveCarritoLocal = (idUsuario: number) => `app.articulos.carrito_local.${idUsuario}`

/** What the cart remembers of a product, for when the catalogue no longer has it. */
const articuloAJson = (a: Articulo) => ({ ...articuloACacheJson(a), stock: a.stock })

function leerCarrito(texto: unknown): Map<number, Guardado> {
  const lineas = new Map<number, Guardado>()
  const json = leerObjeto(leerJson(texto))
  const [venta, cotizacion, config] = [json.venta, json.cotizacion, json.config].map(leerObjeto)
  const unidades = (cesta: Record<string, unknown> | undefined, id: number) =>
    Math.max(leerRealFlexible(cesta?.[id]) ?? 0, 0)
  const articulos = leerObjeto(json.articulos)
  // By themselves its numbers would come by size, not as they were put in.
  for (const clave of new Set([...leerLista(json.orden).map(String), ...Object.keys(articulos)])) {
    const articulo = leerArticuloJson(leerObjeto(articulos[clave]))
    const id = articulo.idArticulo
    const { precioUnitario, texto: textoLinea } = leerObjeto(config?.[id])
    const linea = {
      articulo,
      venta: unidades(venta, id),
      cotizacion: unidades(cotizacion, id),
      ajuste: {
        precioUnitario: leerRealFlexible(precioUnitario),
        texto: leerTexto(textoLinea).trim() || undefined,
      },
    }
    if (id !== 0 && linea.venta + linea.cotizacion > 0) lineas.set(id, linea)
  }
  return lineas
}

/** Products gathered while browsing, on their way into a sale or a quote. Kept for each user and business. */
export class CarritoLocal {
  private guardadas: ReadonlyMap<number, Guardado> = new Map()
  #clave = ''
  #soltar: (() => void)[]

  constructor() {
    makeAutoObservable<this, 'guardadas'>(this, { guardadas: observableRef }, { autoBind: true })
    this.#soltar = [
      reaction(
        () =>
          [
            buscarOpcional('EstadoSesion')?.usuarioActual.idUsuario ?? 0,
            buscarOpcional('BaseLocal')?.claveEmpresa,
            perfilActual().rol,
          ] as const,
        ([usuario]) => this.cargar(claveCarritoLocal(usuario)),
        { fireImmediately: true, equals: compareStructural },
      ),
      reaction(
        () => this.unidos,
        unidos => unidos.size && this.seguir(unidos),
        { fireImmediately: true },
      ),
    ]
    void cargarCampanas().catch(() => {})
  }

  /** With the products as they are today: a price that changed since is the price that counts. */
  get lineas(): LineaCarrito[] {
    const lista = buscarOpcional('ListaArticulos')
    return [...this.guardadas.values()].map(({ articulo, venta, cotizacion, ajuste }) => {
      const deHoy = lista?.porNumero(articulo.idArticulo)
      return {
        articulo: deHoy ?? articulo,
        cantidadVenta: venta,
        cantidadCotizacion: cotizacion,
        ...ajuste,
        ...(!deHoy && lista?.cargada && { yaNoEsta: true }),
      }
    })
  }

  /** By the number of each product that was joined to another one since: that one. */
  private get unidos(): ReadonlyMap<number, Articulo> {
    const lista = buscarOpcional('ListaArticulos')
    if (!lista?.cargada) return new Map()
    return new Map(
      [...this.guardadas].flatMap(([numero, { articulo }]) => {
        const queda = !lista.porNumero(numero) && lista.porUuid(obtenerUniones().quedaDe(articulo.idUuid))
        return queda ? [[numero, queda] as const] : []
      }),
    )
  }

  /** In its place stands the one that stayed, with what there was of both. */
  private seguir(unidos: ReadonlyMap<number, Articulo>) {
    this.cambiar(lineas => {
      const antes = [...lineas.values()]
      lineas.clear()
      for (const linea of antes) {
        const articulo = unidos.get(linea.articulo.idArticulo) ?? linea.articulo
        const ya = lineas.get(articulo.idArticulo)
        lineas.set(articulo.idArticulo, {
          articulo,
          venta: redondear3(linea.venta + (ya?.venta ?? 0)),
          cotizacion: redondear3(linea.cotizacion + (ya?.cotizacion ?? 0)),
          ajuste: { ...linea.ajuste, ...ya?.ajuste },
        })
      }
    })
  }

  /** Those that can be sold. */
  get vendibles(): LineaCarrito[] {
    return this.lineas.filter(linea => !linea.yaNoEsta)
  }

  /** Of both baskets. */
  get unidades() {
    const unidades = [...this.guardadas.values()].map(({ venta, cotizacion }) => venta + cotizacion)
    return redondear3(unidades.reduce((suma, uno) => suma + uno, 0))
  }

  /** What anybody would pay for it, with VAT. */
  get total() {
    return calcularTotales(this.vendibles.map(comoLinea), { aplicaIva: true, tasaIva: IVA_GENERAL }).total
  }

  unidadesDe(idArticulo: number): number {
    const linea = this.guardadas.get(idArticulo)
    return linea ? redondear3(linea.venta + linea.cotizacion) : 0
  }

  agregar(articulo: Articulo, unidades = 1, destino: DestinoCarrito = 'venta'): void {
    const linea = this.guardadas.get(articulo.idArticulo) ?? { articulo, venta: 0, cotizacion: 0, ajuste: {} }
    this.poner({ ...linea, articulo, [destino]: redondear3(linea[destino] + unidades) })
  }

  /** A product without units in either basket leaves the cart. */
  fijarCantidad(idArticulo: number, unidades: number, destino: DestinoCarrito): void {
    const linea = this.guardadas.get(idArticulo)
    if (linea) this.poner({ ...linea, [destino]: Math.max(unidades, 0) })
  }

  /** Price or text that the document takes instead of the product's own. */
  ajustar(idArticulo: number, ajuste: Ajuste): void {
    const linea = this.guardadas.get(idArticulo)
    if (linea) this.poner({ ...linea, ajuste: { ...linea.ajuste, ...ajuste } })
  }

  /** What the customer pays for a piece of it; without an amount what the till would charge. */
  fijarPrecio(articulo: Articulo, pagado?: number): void {
    this.ajustar(articulo.idArticulo, {
      precioUnitario: pagado === undefined ? undefined : netoDeLista(precioSinIva(pagado), articulo),
    })
  }

  quitar(idArticulo: number): void {
    this.cambiar(lineas => void lineas.delete(idArticulo))
  }

  /** Answers how to take that back. */
  vaciar(): () => void {
    const [clave, antes] = [this.#clave, this.guardadas]
    this.cambiar(lineas => lineas.clear())
    return () => {
      if (clave !== this.#clave) return
      this.cambiar(lineas => {
        for (const [id, linea] of antes) if (!lineas.has(id)) lineas.set(id, linea)
      })
    }
  }

  alCerrar() {
    for (const soltar of this.#soltar) soltar()
  }

  private poner(linea: Guardado) {
    const id = linea.articulo.idArticulo
    this.cambiar(lineas => {
      if (linea.venta + linea.cotizacion > 0) lineas.set(id, linea)
      else lineas.delete(id)
    })
  }

  private cargar(clave: string) {
    this.#clave = clave
    const { preferencias } = plataforma()
    const deNadie = claveCarritoLocal(0)
    const negocio = buscarOpcional('BaseLocal')?.claveEmpresa
    const conCuenta = Boolean(negocio) && negocio !== CLAVE_SIN_CUENTA
    const suyo = preferencias.leer(clave)
    const deAntes = preferencias.leer(deNadie)
    // What the owner had gathered before he had an account is his.
    const hereda = !suyo && deAntes && clave !== deNadie && conCuenta && esAdministrador()
    if (hereda) {
      void preferencias.guardar(clave, deAntes)
      void preferencias.quitar(deNadie)
    }
    this.guardadas = leerCarrito(hereda ? deAntes : suyo)
  }

  private cambiar(cambio: (lineas: Map<number, Guardado>) => void) {
    const lineas = new Map(this.guardadas)
    cambio(lineas)
    this.guardadas = lineas
    const porId = <V>(valor: (linea: Guardado) => V | undefined) =>
      Object.fromEntries([...lineas].map(([id, linea]) => [id, valor(linea)]))
    const json = {
      venta: porId(linea => linea.venta || undefined),
      cotizacion: porId(linea => linea.cotizacion || undefined),
      config: porId(linea => linea.ajuste),
      articulos: porId(linea => articuloAJson(linea.articulo)),
      orden: [...lineas.keys()],
    }
    void plataforma().preferencias.guardar(this.#clave, JSON.stringify(json))
  }
}

export const obtenerCarritoLocal = (): CarritoLocal => obtener('CarritoLocal', () => new CarritoLocal())
