/*
 * Turns what was typed in the article form into the fields to be saved. For each touched field
 * cambiosDeDatos asks a table of writers, which read the form and, for prices and cost, compare it
 * with the saved article; the partial results are then merged in order. A writer may fill several
 * saved fields or none. Stock isn't part of that result: deltaExistencia gives it apart, as a
 * difference.
 */
import type { Articulo, EtiquetaArticulo } from '#business/article/Articulo'
import { juntarGrupos } from '#business/article/normalizarCodigo'
import { ivaDeCompra, listaDeNeto, precioSinIva } from '#business/price/precioConIva'
import { asignarNumero } from '#data/database/ids'
import { redondear3, textoONulo } from '#data/database/valores'
import { leerDinero } from '#ui/text/formato'
import type { CambiosArticulo } from '../partesArticulo'
import { conFotosEnviadas, fotoEnviada } from '../subirFotos'
import { etiquetaDeNodo } from '../taxonomy/clasificar'
import { numeroDeNodo, obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import { type DatosArticulo, type FotoArticulo, textoCosto, textoPrecio } from './DatosArticulo'
import { limpiarUrlWeb } from './limpiarUrlWeb'

/**
 * Rounds to six decimals, so that dividing by the tax doesn't leave a long tail: 10 / 1.16 =
 * 8.62068965… becomes 8.62069.
 */
const enSeis = (valor: number) => Math.round(valor * 1e6) / 1e6

/** What the catalogue keeps of a typed price. */
export function leerPrecio(
  texto: string,
  datos: Pick<DatosArticulo, 'conIva' | 'tasaIva'>,
): number | undefined {
  const valor = leerDinero(texto)
  if (valor === undefined) return undefined
  // With conIva the typed amount includes the tax, which precioSinIva takes out; otherwise it is a
  // net price, and listaDeNeto needs the form's data to convert it.
  return datos.conIva ? precioSinIva(valor) : enSeis(listaDeNeto(valor, datos))
}

/** What it keeps of a typed cost: without the VAT that the supplier put on it. */
export function leerCosto(
  texto: string,
  datos: Pick<DatosArticulo, 'costoConIva' | 'tasaIva'>,
): number | undefined {
  const valor = leerDinero(texto)
  // At a purchase rate of 0.16, a typed 116 with costoConIva is kept as 116 / 1.16 = 100; without
  // it the divisor is 1 and 116 stays.
  return valor === undefined ? undefined : enSeis(valor / (datos.costoConIva ? 1 + ivaDeCompra(datos) : 1))
}

/** A price that still reads as it was shown stays to its last decimal. */
const precio = (texto: string, datos: DatosArticulo, anterior: number | undefined) =>
  anterior !== undefined && texto === textoPrecio(anterior, datos.conIva, datos)
    ? undefined
    : leerPrecio(texto, datos)

/**
 * For fields where nothing is said by null: blank, unreadable, zero and negative input all end up
 * so, and "0" therefore clears the field.
 */
const positivo = (texto: string): number | null => {
  const valor = leerDinero(texto)
  return valor !== undefined && valor > 0 ? valor : null
}
const enMayusculas = (texto: string) => texto.trim().toUpperCase()

/** Upper case, single blanks, at most 40 characters. */
const normalizarUbicacion = (texto: string) => enMayusculas(texto).replace(/\s+/g, ' ').slice(0, 40)

const lugar = (uuid: string): NodoTaxonomia | undefined =>
  obtenerListaTaxonomia().arbol.nodo(uuid || undefined)

/**
 * A uuid that the tree doesn't know is dropped, so writing the tags also removes those whose node
 * is gone.
 */
function etiquetas(uuids: readonly string[]): EtiquetaArticulo[] {
  const { arbol } = obtenerListaTaxonomia()
  return uuids.flatMap(uuid => {
    const nodo = arbol.nodo(uuid)
    return nodo ? [etiquetaDeNodo(nodo, arbol)] : []
  })
}

/**
 * The first three photos have fields of their own and the rest go into imagenesExtra: of five, the
 * fourth and fifth. Empty places are written as null, so that a photo taken off, or moved up,
 * doesn't leave its old address behind.
 */
function fotos([una, dos, tres, ...extra]: readonly FotoArticulo[]): CambiosArticulo {
  return {
    imagenUrl: una?.url ?? null,
    idRecursoImagen: una?.idRecurso ?? null,
    imagenUrl2: dos?.url ?? null,
    idRecursoImagen2: dos?.idRecurso ?? null,
    imagenUrl3: tres?.url ?? null,
    idRecursoImagen3: tres?.idRecurso ?? null,
    imagenesExtra: extra,
  }
}

/**
 * Without anterior the article is new. A field returned as undefined is one for which there is no
 * new value.
 */
type Escritor = (datos: DatosArticulo, anterior?: Articulo) => CambiosArticulo

const precioVenta: Escritor = (d, a) => ({ precioVenta: precio(d.precio, d, a?.precioVenta) })
const precioMayoreo: Escritor = (d, a) => ({
  precioMayoreo: d.precioMayoreo.trim() ? precio(d.precioMayoreo, d, a?.precioMayoreo) : null,
})
/** The cost that stands in the form: to its last decimal while it still reads as it was shown. */
export const costoEscrito = (d: DatosArticulo, anterior = 0): number | undefined =>
  anterior && d.costo === textoCosto(anterior, d.costoConIva, d) ? anterior : leerCosto(d.costo, d)

/**
 * Serves both costo and costoConIva, since either changes what the typed number means. A cost
 * equal to the saved one gives undefined.
 */
const precioCompra: Escritor = (d, a) => {
  // A blank cost is a cost of 0, unlike text that can't be read, which gives undefined.
  if (!d.costo.trim()) return { precioCompra: 0 }
  const costo = costoEscrito(d, a?.precioCompra)
  return { precioCompra: a && costo === a.precioCompra ? undefined : costo }
}

/** What each field of the form writes; one that isn't named is written as it stands. */
const ESCRITORES: { readonly [C in keyof DatosArticulo]?: Escritor } = {
  nombre: d => ({ nombre: d.nombre.trim() }),
  // Upper case comes first, so juntarGrupos gets the code already trimmed and in capitals.
  codigoBarras: d => ({ codigoBarras: juntarGrupos(enMayusculas(d.codigoBarras)) }),
  sku: d => ({ sku: enMayusculas(d.sku) }),
  // The form holds the supplier's uuid, the article a number; asignarNumero leads from one to the
  // other.
  proveedor: d => ({ idProveedorPreferido: d.proveedor ? asignarNumero('proveedor', d.proveedor) : null }),
  skuProveedor: d => ({ skuProveedor: enMayusculas(d.skuProveedor) }),
  claveProveedor: d => ({ claveProveedor: enMayusculas(d.claveProveedor) }),
  precio: precioVenta,
  costo: precioCompra,
  precioMayoreo,
  cantidadMinMayoreo: d => ({ cantidadMinMayoreo: positivo(d.cantidadMinMayoreo) }),
  // The empty result is needed: without this entry the raw text would be written as it stands.
  // deltaExistencia reads this field instead.
  existencia: () => ({}),
  // Who has half a kilo of something sells it in fractions.
  permiteDecimales: (d, a) => ({
    permiteDecimales:
      d.permiteDecimales || (!a && !d.esServicio && !Number.isInteger(leerDinero(d.existencia) ?? 0)),
  }),
  descripcion: d => ({ descripcion: textoONulo(conFotosEnviadas(d.descripcion)) ?? null }),
  notasInternas: d => ({ notasInternas: textoONulo(d.notasInternas) ?? null }),
  urlWeb: d => ({ urlWeb: limpiarUrlWeb(d.urlWeb) ?? null }),
  claveProdServ: d => ({ claveProdServ: d.claveProdServ.trim() }),
  // Left blank, the unit depends on the kind of article, so this reads esServicio as well as its
  // own field.
  claveUnidad: d => ({ claveUnidad: enMayusculas(d.claveUnidad) || (d.esServicio ? 'E48' : 'H87') }),
  stockMinimo: d => ({ stockMinimo: leerDinero(d.stockMinimo) ?? 0 }),
  ubicacion: d => ({ ubicacion: normalizarUbicacion(d.ubicacion) }),
  vidaUtilDias: d => ({ vidaUtilDias: positivo(d.vidaUtilDias) }),
  plu: d => ({ plu: positivo(d.plu) }),
  kilosPorEmpaque: d => ({ kilosPorEmpaque: positivo(d.kilosPorEmpaque) }),
  precioEmpaque: d => ({ precioEmpaque: positivo(d.precioEmpaque) }),
  margenObjetivo: d => ({ margenObjetivo: positivo(d.margenObjetivo) }),
  calidad: d => ({ calidad: d.calidad.trim() }),
  // Each address goes through fotoEnviada before the photos are spread over their fields, extra
  // ones included.
  fotos: d => fotos(d.fotos.map(foto => ({ ...foto, url: fotoEnviada(foto.url) }))),
  // Number and name are written together, so they can't disagree; a place that isn't found sets
  // both to null.
  departamento: d => {
    const nodo = lugar(d.departamento)
    return { idDepartamento: nodo ? numeroDeNodo(nodo) : null, nombreDepartamento: nodo?.nombre ?? null }
  },
  categoria: d => {
    const nodo = lugar(d.categoria)
    return {
      idCategoriaArticulo: nodo ? numeroDeNodo(nodo) : null,
      nombreCategoriaArticulo: nodo?.nombre ?? null,
    }
  },
  etiquetas: d => ({ etiquetas: etiquetas(d.etiquetas) }),
  // Switching the tax changes how both sale prices are read, so both are worked out again even if
  // neither text was touched.
  conIva: (d, a) => ({ ...precioVenta(d, a), ...precioMayoreo(d, a) }),
  costoConIva: precioCompra,
  // Like existencia, this and the four below write nothing here, and are named only to keep them
  // from being copied under their own names.
  variantes: () => ({}),
  varianteEscrita: () => ({}),
  relacionados: () => ({}),
  mismoCosto: () => ({}),
  mismoPrecio: () => ({}),
}

/** A service has no stock, and nobody supplies it. */
const DE_SERVICIO: CambiosArticulo = {
  idProveedorPreferido: null,
  skuProveedor: '',
  claveProveedor: '',
  codigoBarras: '',
  precioCompra: 0,
  stockMinimo: 0,
  ubicacion: '',
  controlaSerie: false,
  separarGananciaInventario: false,
}

/** What is to be written: of a product that is there, the fields that were touched and no other. */
export function cambiosDeDatos(
  datos: DatosArticulo,
  tocados: readonly (keyof DatosArticulo)[],
  anterior?: Articulo,
): CambiosArticulo {
  // Only a field without a writer falls through to the plain copy, as esServicio does; an empty
  // object from a writer isn't nullish and stays empty.
  const cambios = tocados.map(campo => ESCRITORES[campo]?.(datos, anterior) ?? { [campo]: datos[campo] })
  // Applies to a new service or one whose kind was just touched; editing the name of an existing
  // service doesn't reset its other fields.
  const servicio = datos.esServicio && (!anterior || tocados.includes('esServicio'))
  // Later objects win, so DE_SERVICIO has to come last to overrule a barcode or cost typed before
  // the switch. When servicio is false, Object.assign ignores it.
  return Object.assign({}, ...cambios, servicio && DE_SERVICIO)
}

/** How much more or less there is than the user was shown. */
export function deltaExistencia(datos: DatosArticulo, anterior?: Articulo): number {
  const antes = anterior ? Number(redondear3(anterior.stock)) : 0
  // A service keeps what there was, which makes its difference 0. Blank or unreadable stock counts
  // as 0: with 10 before, the result is -10, and a typed 7.5 gives -2.5.
  const hay = datos.esServicio ? antes : (leerDinero(datos.existencia) ?? 0)
  return redondear3(hay - antes)
}
