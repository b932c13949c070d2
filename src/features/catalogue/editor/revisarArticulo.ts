import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import { netoDeLista } from '#business/price/precioConIva'
import { redondear3 } from '#data/database/valores'
import { revisarFicha } from '#features/autoparts/revisarFicha'
import { buscar } from '#registry'
import { fallaDeNumero } from '#ui/fields/textoCampo'
import type { Falla } from '#ui/forms/Formulario'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import { articuloConSkuProveedor, elArticulo, quienTieneCodigo } from '../articuloConCodigo'
import { leerCosto, leerPrecio } from './cambiosArticulo'
import type { DatosArticulo } from './DatosArticulo'
import { fallaDeEtiqueta } from './fallaDeEtiqueta'
import { limpiarUrlWeb } from './limpiarUrlWeb'

type Revision = (datos: DatosArticulo, articulo?: Articulo) => string | false | undefined
type Campo = keyof DatosArticulo & string

const dueno = (codigo: string, articulo: Articulo | undefined) => {
  const quien = quienTieneCodigo(codigo, articulo)
  return quien && `Ya está en ${quien}`
}
const duenoProveedor = (codigo: string, articulo?: Articulo) => {
  const otro = articuloConSkuProveedor(codigo, articulo)
  return otro && `El SKU proveedor ya existe en «${otro.nombre}», usa uno diferente`
}

/** Of two with one number the scale's labels would name neither. */
const duenoPlu = (plu: string, articulo?: Articulo) => {
  const otro = buscar('ListaArticulos')
    .conPlu(leerDinero(plu) ?? 0)
    .find(({ idUuid }) => idUuid !== articulo?.idUuid)
  return otro && `Ya está en ${elArticulo(otro)}`
}

const DUENOS = { codigoBarras: dueno, sku: dueno, skuProveedor: duenoProveedor, plu: duenoPlu }
export type CampoConDueno = keyof typeof DUENOS

/** Whose that code is already, for whoever is typing it. */
export const duenoDe = (campo: CampoConDueno, datos: DatosArticulo, articulo?: Articulo) =>
  DUENOS[campo](datos[campo], articulo)

const TITULO_GANANCIA = 'Reinversión'
const SIN_MARGEN = 'Separar ganancia está activo pero el margen es ≤ 0. Ajusta precios o desactiva la opción.'

/** Only the wholesale price and its quantity together mean something. A list that was imported may have told one of them. */
function mayoreo(campo: 'precioMayoreo' | 'cantidadMinMayoreo', datos: DatosArticulo, deAntes?: Articulo) {
  const sola = deAntes && !deAntes.precioMayoreo && !datos.precioMayoreo.trim()
  if (sola && leerDinero(datos.cantidadMinMayoreo) === deAntes.cantidadMinMayoreo) return false
  const otro = campo === 'precioMayoreo' ? 'cantidadMinMayoreo' : 'precioMayoreo'
  if (!datos[campo].trim())
    return datos[otro].trim() !== '' && 'Para mayoreo captura precio mayoreo y cantidad mínima juntos'
  const cual = campo === 'precioMayoreo' ? 'El precio mayoreo' : 'La cantidad mínima de mayoreo'
  return (leerDinero(datos[campo]) ?? 0) <= 0 && `${cual} debe ser mayor a 0`
}

/** Whoever isn't told what it costs can do nothing about it, and would learn it by trying prices. */
function fallaDeGanancia(campo: 'costo' | 'precio', datos: DatosArticulo): string | undefined {
  if (!seVeCosto() || !gananciaEnRiesgo(datos)) return undefined
  if (margenDe(datos).costo) return campo === 'precio' ? SIN_MARGEN : undefined
  return campo === 'costo' ? 'Para separar su ganancia, escribe cuánto te cuesta' : undefined
}

/** What goods cost that have come, whoever writes it: it must be a number, and leave the profit that is put aside. */
export function revisarCosto(datos: DatosArticulo): Falla<DatosArticulo> | undefined {
  const deCosto = fallaDeNumero(datos.costo) ?? fallaDeGanancia('costo', datos)
  if (deCosto) return { campo: 'costo', mensaje: deCosto }
  const dePrecio = fallaDeGanancia('precio', datos)
  return dePrecio ? { campo: 'precio', mensaje: dePrecio, titulo: TITULO_GANANCIA } : undefined
}

/** In the order in which they are told. */
const REVISIONES: [Campo, Revision][] = [
  ['nombre', d => !d.nombre.trim() && 'El nombre del artículo es obligatorio'],
  ['codigoBarras', (d, a) => !d.esServicio && (fallaDeEtiqueta(d.codigoBarras) ?? dueno(d.codigoBarras, a))],
  // One that a list brought may be odd: who changes the price leaves it as it is.
  ['sku', (d, a) => (d.sku !== a?.sku && fallaDeEtiqueta(d.sku, 'SKU')) || dueno(d.sku, a)],
  ['skuProveedor', (d, a) => !d.esServicio && duenoProveedor(d.skuProveedor, a)],
  [
    'precio',
    d =>
      fallaDeNumero(d.precio) ??
      (leerDinero(d.precio) === undefined && 'Escribe el precio que paga el cliente'),
  ],
  ['costo', d => fallaDeNumero(d.costo)],
  ['precioMayoreo', (d, a) => fallaDeNumero(d.precioMayoreo) ?? mayoreo('precioMayoreo', d, a)],
  [
    'cantidadMinMayoreo',
    (d, a) => fallaDeNumero(d.cantidadMinMayoreo) ?? mayoreo('cantidadMinMayoreo', d, a),
  ],
  [
    'precioMayoreo',
    d =>
      (leerDinero(d.precioMayoreo) ?? 0) > (leerDinero(d.precio) ?? 0) &&
      'El precio mayoreo no puede ser mayor al precio de venta',
  ],
  ['costo', d => fallaDeGanancia('costo', d)],
  ['precio', d => fallaDeGanancia('precio', d)],
  [
    'existencia',
    (d, a) =>
      !d.esServicio &&
      (fallaDeNumero(d.existencia, { negativos: true }) ??
        // A stock that already is below zero may stay so.
        ((leerDinero(d.existencia) ?? 0) < 0 &&
          d.existencia !== formatearCantidad(a?.stock ?? 0) &&
          'No puede ser negativa')),
  ],
  [
    'existencia',
    d => {
      const enTallas = redondear3(d.variantes.reduce((suma, { stock }) => suma + stock, 0))
      return (
        !d.esServicio &&
        (leerDinero(d.existencia) ?? 0) < enTallas &&
        `Sus tallas y colores suman ${formatearCantidad(enTallas)}: corrige ahí las que faltan`
      )
    },
  ],
  ['stockMinimo', d => fallaDeNumero(d.stockMinimo)],
  ['vidaUtilDias', d => fallaDeNumero(d.vidaUtilDias, { entero: true })],
  ['plu', d => fallaDeNumero(d.plu, { entero: true })],
  ['kilosPorEmpaque', d => fallaDeNumero(d.kilosPorEmpaque)],
  ['precioEmpaque', d => fallaDeNumero(d.precioEmpaque)],
  [
    'margenObjetivo',
    // Whoever wants to double his cost and writes 100 would be suggested a price ten thousand times as high.
    d =>
      fallaDeNumero(d.margenObjetivo) ??
      ((leerDinero(d.margenObjetivo) ?? 0) >= 100 && 'Es una parte del precio: menos de 100'),
  ],
  [
    'claveProdServ',
    d =>
      !/^(\d{8})?$/.test(d.claveProdServ.trim()) && 'La clave SAT del producto tiene 8 dígitos, o va vacía',
  ],
  [
    'urlWeb',
    d =>
      d.urlWeb.trim() !== '' &&
      !limpiarUrlWeb(d.urlWeb) &&
      'El link web no es válido. Ejemplo: https://tienda.mx/producto',
  ],
]

/** What one of them is depends on the others. */
const DE_PRECIO: readonly string[] = [
  'precio',
  'conIva',
  'costo',
  'costoConIva',
  'precioMayoreo',
  'cantidadMinMayoreo',
  'separarGananciaInventario',
]

/**
 * The first thing that keeps a product from being saved. With `tocados` only these fields matter: whoever corrects another
 * one has nothing to do with what was wrong before.
 */
export function revisarArticulo(
  datos: DatosArticulo,
  articulo?: Articulo,
  tocados?: readonly string[],
): Falla<DatosArticulo> | undefined {
  const conPrecios = tocados?.some(campo => DE_PRECIO.includes(campo))
  const importa = (campo: string) =>
    !tocados || tocados.includes(campo) || (conPrecios && DE_PRECIO.includes(campo))
  for (const [campo, revisar] of REVISIONES) {
    if (!importa(campo)) continue
    const mensaje = revisar(datos, articulo)
    if (mensaje) return { campo, mensaje, titulo: mensaje === SIN_MARGEN ? TITULO_GANANCIA : undefined }
  }
  return revisarFicha(datos, articulo, importa)
}

interface Margen {
  costo?: number
  venta?: number
  /** Nothing while one of the two is missing. */
  ganancia?: number
}

/** Without VAT, as it is earned. */
export function margenDe(datos: DatosArticulo): Margen {
  const costo = datos.esServicio ? undefined : leerCosto(datos.costo, datos)
  const precio = leerPrecio(datos.precio, datos)
  const venta = precio === undefined ? undefined : netoDeLista(precio, datos)
  if (!costo || costo <= 0 || venta === undefined) return { costo, venta }
  return { costo, venta, ganancia: venta - costo }
}

/** Profit is to be put aside, and there is none. */
export const gananciaEnRiesgo = (datos: DatosArticulo): boolean =>
  !datos.esServicio && datos.separarGananciaInventario && !((margenDe(datos).ganancia ?? 0) > 0)
