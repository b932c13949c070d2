import type { Articulo } from '#business/article/Articulo'
import { esDelArticulo, type VarianteProducto } from '#business/article/VarianteProducto'
import type { TasaIva } from '#business/price/precioConIva'
import { costoConIva, netoDeLista, precioConIva } from '#business/price/precioConIva'
import { buscarLocalId } from '#data/database/ids'
import { type DatosFicha, datosDeFicha } from '#features/autoparts/DatosFicha'
import type { RelacionArticulo } from '#features/autoparts/ListaRelaciones'
import { formatearCantidad } from '#ui/text/formato'
import { relacionesDe } from '../relations/relaciones'
import { TIPO_TAXONOMIA } from '../taxonomy/ListaTaxonomia'

export interface FotoArticulo {
  /** Address in the cloud, or path on this device. */
  readonly url: string
  readonly idRecurso?: number
}

/** A size and colour as somebody types it. */
export interface VarianteEscrita {
  readonly talla: string
  readonly color: string
  readonly existencia: string
  readonly codigoBarras: string
  readonly costo: string
  readonly precio: string
  /** UUID of the one that is put right. */
  readonly corregida?: string
}

/** What a new product starts with. */
export interface PrecargaArticulo {
  codigoBarras?: string
  sku?: string
  nombre?: string
  /** The label of the scale out of which its PLU was read. */
  deBolsa?: string
  /** What else is known of it. */
  datos?: Partial<DatosArticulo>
  /** The document in hand counts its pieces: a stock typed here would be counted twice. */
  deRenglon?: boolean
}

/** A product as its form has it: texts as they are typed, records of the taxonomy by UUID, '' for none. */
export interface DatosArticulo extends DatosFicha {
  nombre: string
  codigoBarras: string
  sku: string
  precio: string
  /** The price was typed as the customer pays it; so were the wholesale price … */
  conIva: boolean
  existencia: string
  esServicio: boolean
  descripcion: string
  notasInternas: string
  urlWeb: string
  fotos: readonly FotoArticulo[]
  /** Whom it is mostly bought from. */
  proveedor: string
  skuProveedor: string
  claveProveedor: string
  claveProdServ: string
  claveUnidad: string
  objetoImp: string
  costo: string
  /** … and the cost only where this says so. */
  costoConIva: boolean
  precioMayoreo: string
  cantidadMinMayoreo: string
  stockMinimo: string
  unidadMedida: string
  permiteDecimales: boolean
  ubicacion: string
  controlaSerie: boolean
  separarGananciaInventario: boolean
  excluirMasVendidos: boolean
  usaBascula: boolean
  perecedero: boolean
  vidaUtilDias: string
  plu: string
  kilosPorEmpaque: string
  precioEmpaque: string
  margenObjetivo: string
  calidad: string
  tasaIva: TasaIva
  departamento: string
  categoria: string
  etiquetas: readonly string[]
  variantes: readonly VarianteProducto[]
  /** The next one, or one that is put right, while it is typed. */
  varianteEscrita: VarianteEscrita | null
  /** What goes with it. */
  relacionados: readonly RelacionArticulo[]
  /** All sizes and colours cost, or are sold for, what the product is. */
  mismoCosto: boolean
  mismoPrecio: boolean
}

const cantidad = (valor: number | undefined) => (valor ? formatearCantidad(valor) : '')

type ConTasa = Pick<Articulo, 'tasaIva'>

/** In cents; what has more of them shows those, too. */
export const textoPrecio = (precio: number | undefined, conIva: boolean, de: ConTasa): string => {
  if (!precio) return precio === 0 ? '0.00' : ''
  return conIva ? precioConIva(precio).toFixed(2) : textoNeto(netoDeLista(precio, de))
}
export const textoCosto = (precioCompra: number, conIva: boolean, { tasaIva }: ConTasa): string =>
  conIva ? costoConIva({ precioCompra, tasaIva }).toFixed(2) : textoNeto(precioCompra)
/** Prices are stored with six decimals: one more or less in the last of them, beside a whole cent, is rounding. */
const textoNeto = (neto: number) =>
  Math.abs(Number(neto.toFixed(2)) - neto) < 2e-6 ? neto.toFixed(2) : String(Number(neto.toFixed(6)))

const nodo = (numero: number | undefined) =>
  numero === undefined ? '' : (buscarLocalId(TIPO_TAXONOMIA, numero) ?? '')

const sinRepetir = (fotos: readonly { url?: string; idRecurso?: number }[]): FotoArticulo[] =>
  fotos.flatMap(({ url = '', idRecurso }) => (url.trim() ? [{ url: url.trim(), idRecurso }] : []))

export const datosDeArticulo = (a: Articulo, variantes: readonly VarianteProducto[] = []): DatosArticulo => ({
  ...datosDeFicha(a),
  nombre: a.nombre,
  codigoBarras: a.codigoBarras,
  sku: a.sku,
  precio: textoPrecio(a.precioVenta, true, a),
  conIva: true,
  existencia: formatearCantidad(a.stock),
  esServicio: a.esServicio,
  descripcion: a.descripcion ?? '',
  notasInternas: a.notasInternas ?? '',
  urlWeb: a.urlWeb ?? '',
  fotos: sinRepetir([
    { url: a.imagenUrl, idRecurso: a.idRecursoImagen },
    { url: a.imagenUrl2, idRecurso: a.idRecursoImagen2 },
    { url: a.imagenUrl3, idRecurso: a.idRecursoImagen3 },
    ...a.imagenesExtra,
  ]),
  proveedor: buscarLocalId('proveedor', a.idProveedorPreferido ?? 0) ?? '',
  skuProveedor: a.skuProveedor,
  claveProveedor: a.claveProveedor,
  claveProdServ: a.claveProdServ,
  claveUnidad: a.claveUnidad,
  objetoImp: a.objetoImp,
  costo: a.precioCompra ? textoCosto(a.precioCompra, false, a) : '',
  costoConIva: false,
  precioMayoreo: a.precioMayoreo ? textoPrecio(a.precioMayoreo, true, a) : '',
  cantidadMinMayoreo: cantidad(a.cantidadMinMayoreo),
  stockMinimo: formatearCantidad(a.stockMinimo),
  unidadMedida: a.unidadMedida,
  permiteDecimales: a.permiteDecimales,
  ubicacion: a.ubicacion,
  controlaSerie: a.controlaSerie,
  separarGananciaInventario: a.separarGananciaInventario,
  excluirMasVendidos: a.excluirMasVendidos,
  usaBascula: a.usaBascula,
  perecedero: a.perecedero,
  vidaUtilDias: cantidad(a.vidaUtilDias),
  plu: cantidad(a.plu),
  kilosPorEmpaque: cantidad(a.kilosPorEmpaque),
  precioEmpaque: a.precioEmpaque ? textoNeto(a.precioEmpaque) : '',
  margenObjetivo: cantidad(a.margenObjetivo),
  calidad: a.calidad,
  tasaIva: a.tasaIva,
  departamento: nodo(a.idDepartamento),
  categoria: nodo(a.idCategoriaArticulo),
  etiquetas: a.etiquetas.map(e => nodo(e.idEtiqueta)),
  variantes,
  varianteEscrita: null,
  relacionados: relacionesDe(a),
  mismoCosto: esDelArticulo(variantes, 'costo', a.precioCompra),
  mismoPrecio: esDelArticulo(variantes, 'precio', a.precioVenta),
})

/** What goes over the scale. */
export const QUE_SE_PESA = {
  unidadMedida: 'KG',
  claveUnidad: 'KGM',
  permiteDecimales: true,
  usaBascula: true,
} as const

/** `deAntes`: whoever enters one after the other mostly stays in one department. */
export const datosNuevos = (
  vacio: Articulo,
  { nombre = '', codigoBarras = '', sku = '', datos }: PrecargaArticulo = {},
  { porPeso = false, deAntes }: { porPeso?: boolean; deAntes?: DatosArticulo } = {},
): DatosArticulo => ({
  ...datosDeArticulo(vacio),
  nombre,
  codigoBarras,
  sku,
  precio: '',
  existencia: '',
  stockMinimo: '',
  departamento: deAntes?.departamento ?? '',
  categoria: deAntes?.categoria ?? '',
  conIva: deAntes?.conIva ?? true,
  // Shops that sell by the day's prices weigh what they sell.
  ...(porPeso && { ...QUE_SE_PESA, perecedero: true, tasaIva: '0' as const }),
  ...datos,
})
