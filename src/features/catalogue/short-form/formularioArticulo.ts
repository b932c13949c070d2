/*
 * Builds the short product form: its first texts, its check and its way of saving, handed to a
 * generic Formulario that holds the state. revisar and escribir get the texts and the product as
 * arguments, so the same functions serve a new product and an existing one. Texts become numbers
 * only when they are checked or written.
 */
import { redondear3 } from '#data/database/valores'
import { type Falla, Formulario } from '#ui/campos/Formulario'
import { fallaDeNumero } from '#ui/campos/textoCampo'
import { mostrarBannerAviso } from '#ui/dialogos/avisos'
import { formatearCantidad, leerDinero } from '#ui/textos/formato'
import type { Articulo } from '../Articulo'
import { precioConIva, precioSinIva } from '../precios'
import type { PrecargaArticulo } from '../puertas'
import { articuloConCodigo, type CambiosArticulo, obtenerServicioArticulos } from '../ServicioArticulos'

/** The fields that a product can't do without at the counter; everything else keeps what it has. */
export interface DatosFormularioArticulo {
  nombre: string
  codigoBarras: string
  sku: string
  precio: string
  existencia: string
}

export type FormularioCorto = Formulario<DatosFormularioArticulo, Articulo>

export const tituloFormulario = (articulo?: Articulo) => (articulo ? 'Editar artículo' : 'Nuevo artículo')

export function nuevoFormularioArticulo(
  articulo?: Articulo,
  precarga: PrecargaArticulo = {},
): FormularioCorto {
  // The ?? goes by null and undefined, so a text that the product has wins over precarga; price
  // and stock never come from precarga.
  const inicial = {
    nombre: articulo?.nombre ?? precarga.nombre ?? '',
    codigoBarras: articulo?.codigoBarras ?? precarga.codigoBarras ?? '',
    sku: articulo?.sku ?? precarga.sku ?? '',
    precio: articulo ? precioConIva(articulo.precioVenta).toFixed(2) : '',
    existencia: articulo ? formatearCantidad(articulo.stock) : '',
  }
  return new Formulario(inicial, {
    revisar: datos => revisar(datos, articulo),
    alFallar: 'No se pudo guardar el artículo. Tus datos siguen en el formulario.',
    async guardar(datos) {
      // A failed write leaves by its rejection here, before the banner can say that it was saved.
      const guardado = await escribir(datos, articulo)
      mostrarBannerAviso({
        titulo: 'Guardado',
        mensaje: articulo
          ? `Cambios guardados: ${guardado.nombre}`
          : `El producto ${guardado.nombre} ya está en el inventario.`,
        tono: 'exito',
        segundos: 3,
        abajo: true,
      })
      return guardado
    },
  })
}

function revisar(
  datos: DatosFormularioArticulo,
  articulo?: Articulo,
): Falla<DatosFormularioArticulo> | undefined {
  const precio = leerDinero(datos.precio)
  const existencia = leerDinero(datos.existencia)
  const dueno = (codigo: string) => {
    const otro = articuloConCodigo(codigo, articulo)
    return otro && `Ya lo usa «${otro.nombre}»`
  }
  // Order counts, because only the first fault is answered. What fallaDeNumero finds goes before
  // the other checks of that number, and a price of 0 is accepted.
  const fallas: [keyof DatosFormularioArticulo, string | undefined | false][] = [
    ['nombre', !datos.nombre.trim() && 'El nombre del artículo es obligatorio'],
    ['codigoBarras', dueno(datos.codigoBarras)],
    ['sku', dueno(datos.sku)],
    [
      'precio',
      fallaDeNumero(datos.precio) ??
        ((precio === undefined || precio < 0) && 'Escribe el precio que paga el cliente'),
    ],
    [
      'existencia',
      fallaDeNumero(datos.existencia, { negativos: true }) ??
        // A stock that already is below zero may stay so.
        ((existencia ?? 0) < 0 &&
          datos.existencia !== formatearCantidad(articulo?.stock ?? 0) &&
          'No puede ser negativa'),
    ],
  ]
  const falla = fallas.find(([, mensaje]) => mensaje)
  return falla && { campo: falla[0], mensaje: String(falla[1]) }
}

function escribir(textos: DatosFormularioArticulo, articulo?: Articulo): Promise<Articulo> {
  const servicio = obtenerServicioArticulos()
  const existencia = leerDinero(textos.existencia) ?? 0
  // The ! rests on revisar, which refuses a price that can't be read; escribir mustn't run on
  // unchecked texts.
  const precio = leerDinero(textos.precio)!
  const datos = {
    nombre: textos.nombre.trim(),
    codigoBarras: textos.codigoBarras.trim().toUpperCase(),
    sku: textos.sku.trim().toUpperCase(),
  }
  // Without a product the typed stock is the whole delta, and a fraction in it, such as 0.75, is
  // what turns permiteDecimales on.
  if (!articulo) {
    return servicio.crearArticuloLocal(
      { ...datos, precioVenta: precioSinIva(precio), permiteDecimales: !Number.isInteger(existencia) },
      { deltaStock: existencia },
    )
  }
  // A price that wasn't touched stays to the last decimal.
  const mismoPrecio = precio === precioConIva(articulo.precioVenta)
  const cambios: CambiosArticulo = { ...datos, precioVenta: mismoPrecio ? undefined : precioSinIva(precio) }
  // Measured from the stock as it was shown. Going from 0.1 to 0.3 gives 0.19999999999999998 as a
  // float, hence redondear3; a service sends a delta of 0 whatever the text says.
  const deltaStock = articulo.esServicio
    ? 0
    : redondear3(existencia - Number(formatearCantidad(articulo.stock)))
  return servicio.actualizarArticuloSinConexion(articulo, cambios, { deltaStock })
}
