/*
 * Holds the few product fields of the counter form as editable texts, checks them and saves them.
 * Input goes in through cambiar; guardar runs revisar first and writes only when that finds
 * nothing, so escribir can count on a readable price. The product given at construction decides
 * the path: with one, its changes are sent; without one, a new product is made. A message stays in
 * errores until its field changes or the next check replaces it.
 */
import { makeAutoObservable } from 'mobx'
import { redondear3 } from '#data/database/valores'
import { fallaDeNumero } from '#ui/campos/textoCampo'
import { avisoError, mostrarBannerAviso } from '#ui/dialogos/avisos'
import { formatearCantidad, leerDinero } from '#ui/textos/formato'
import type { Articulo } from '../Articulo'
import { precioConIva, precioSinIva } from '../precios'
import type { PrecargaArticulo } from '../puertas'
import { articuloConCodigo, type CambiosArticulo, obtenerServicioArticulos } from '../ServicioArticulos'

export type CampoFormulario = 'nombre' | 'codigoBarras' | 'sku' | 'precio' | 'existencia'

/** The fields that a product can't do without at the counter; everything else keeps what it has. */
export class ControladorFormularioArticulo {
  nombre: string
  codigoBarras: string
  sku: string
  precio: string
  existencia: string
  errores: Partial<Record<CampoFormulario, string>> = {}

  constructor(
    readonly articulo?: Articulo,
    precarga: PrecargaArticulo = {},
  ) {
    // What the product has goes before precarga; price and stock are taken from the product alone.
    this.nombre = articulo?.nombre ?? precarga.nombre ?? ''
    this.codigoBarras = articulo?.codigoBarras ?? precarga.codigoBarras ?? ''
    this.sku = articulo?.sku ?? precarga.sku ?? ''
    this.precio = articulo ? precioConIva(articulo.precioVenta).toFixed(2) : ''
    this.existencia = articulo ? formatearCantidad(articulo.stock) : ''
    // The product itself isn't made observable; autoBind lets the methods be handed over as bare
    // callbacks.
    makeAutoObservable(this, { articulo: false }, { autoBind: true })
  }

  get titulo() {
    return this.articulo ? 'Editar artículo' : 'Nuevo artículo'
  }

  /**
   * A new product carries stock too, because only an existing service says otherwise.
   */
  get llevaExistencia() {
    return !this.articulo?.esServicio
  }

  cambiar(campo: CampoFormulario, valor: string) {
    this[campo] = valor
    delete this.errores[campo]
  }

  /** Says what is wrong with each field; the answer is the first of them. */
  revisar(): CampoFormulario | undefined {
    const { articulo } = this
    const precio = leerDinero(this.precio)
    const existencia = leerDinero(this.existencia)
    const dueno = (codigo: string) => {
      const otro = articuloConCodigo(codigo, articulo)
      return otro && `Ya lo usa «${otro.nombre}»`
    }
    // The order here is the order in which faults are answered. The ?? lets the second check speak
    // only when fallaDeNumero has found nothing, and a price of 0 passes.
    const errores: [CampoFormulario, string | undefined | false][] = [
      ['nombre', !this.nombre.trim() && 'El nombre del artículo es obligatorio'],
      ['codigoBarras', dueno(this.codigoBarras)],
      ['sku', dueno(this.sku)],
      [
        'precio',
        fallaDeNumero(this.precio) ??
          ((precio === undefined || precio < 0) && 'Escribe el precio que paga el cliente'),
      ],
      [
        'existencia',
        fallaDeNumero(this.existencia, { negativos: true }) ??
          // A stock that already is below zero may stay so.
          ((existencia ?? 0) < 0 &&
            this.existencia !== formatearCantidad(articulo?.stock ?? 0) &&
            'No puede ser negativa'),
      ],
    ]
    // Checks that pass leave false or undefined, which drop out here; errores is replaced whole,
    // so old messages go.
    const fallas = errores.filter((par): par is [CampoFormulario, string] => Boolean(par[1]))
    this.errores = Object.fromEntries(fallas)
    return fallas[0]?.[0]
  }

  /** Answers the saved product; nothing when it isn't. */
  async guardar(): Promise<Articulo | undefined> {
    if (this.revisar()) return undefined
    try {
      const guardado = await this.escribir()
      mostrarBannerAviso({
        titulo: 'Guardado',
        mensaje: this.articulo
          ? `Cambios guardados: ${guardado.nombre}`
          : `El producto ${guardado.nombre} ya está en el inventario.`,
        tono: 'exito',
        segundos: 3,
        abajo: true,
      })
      return guardado
    } catch (error) {
      await avisoError('No se pudo guardar el artículo. Tus datos siguen en el formulario.', { error })
      return undefined
    }
  }

  private escribir(): Promise<Articulo> {
    const { articulo } = this
    const servicio = obtenerServicioArticulos()
    // A stock that leerDinero can't read as a number counts as 0.
    const existencia = leerDinero(this.existencia) ?? 0
    const precio = leerDinero(this.precio)!
    const datos = {
      nombre: this.nombre.trim(),
      codigoBarras: this.codigoBarras.trim().toUpperCase(),
      sku: this.sku.trim().toUpperCase(),
    }
    // The first stock of a new product is its whole delta: 2.5 gives a deltaStock of 2.5 and
    // allows decimals, 3 gives 3 and doesn't.
    if (!articulo) {
      return servicio.crearArticuloLocal(
        { ...datos, precioVenta: precioSinIva(precio), permiteDecimales: !Number.isInteger(existencia) },
        { deltaStock: existencia },
      )
    }
    // A price that wasn't touched stays to the last decimal.
    const mismoPrecio = precio === precioConIva(articulo.precioVenta)
    const cambios: CambiosArticulo = { ...datos, precioVenta: mismoPrecio ? undefined : precioSinIva(precio) }
    // The typed stock becomes a difference from the stock as the form showed it, so a change from
    // 5 to 8 sends 3 and an untouched text sends 0.
    const deltaStock = this.llevaExistencia
      ? redondear3(existencia - Number(formatearCantidad(articulo.stock)))
      : 0
    return servicio.actualizarArticuloSinConexion(articulo, cambios, { deltaStock })
  }
}
