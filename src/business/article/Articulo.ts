import { uuidONulo } from '#data/database/ids'
import {
  esObjeto,
  leerBandera,
  leerBanderaDoble,
  leerCantidad,
  leerDecimalOpcional,
  leerFechaFlexible,
  leerIdEntero,
  leerIdOpcional,
  leerObjeto,
  leerPositivoDecimal,
  leerPositivoEntero,
  leerRealFlexible,
  leerTexto,
  textoONulo,
} from '#data/database/valores'

/** 8 % is the rate along the northern and southern borders. */
export type TasaIva = '0' | '8' | '16' | 'exento'

/** A photo beyond the first three. */
interface ImagenArticulo {
  readonly idRecurso?: number
  readonly url: string
}

/** A tag on a product. */
export interface EtiquetaArticulo {
  readonly idEtiqueta: number
  readonly nombreEtiqueta: string
  readonly idGrupoEtiqueta: number
  readonly nombreGrupo?: string
  /** It stays with the product, but nobody is shown it. */
  readonly oculta?: boolean
}

/** A product or service. A changed one is a new record: `{ ...articulo, nombre }`. */
export interface Articulo {
  /** Its number for life, see `asignarNumero('articulo', idUuid)`. */
  readonly idArticulo: number
  /** Its identity here and in the cloud, and the key of its row. */
  readonly idUuid: string
  /** Made here and not yet in the cloud. */
  readonly soloEnEquipo: boolean
  readonly nombre: string
  /** May hold HTML. */
  readonly descripcion?: string
  readonly notasInternas?: string
  readonly urlWeb?: string
  readonly sku: string
  readonly skuProveedor: string
  readonly claveProveedor: string
  readonly codigoBarras: string
  readonly claveProdServ: string
  readonly claveUnidad: string
  readonly objetoImp: string
  readonly precioVenta: number
  readonly precioCompra: number
  readonly precioMayoreo?: number
  readonly cantidadMinMayoreo?: number
  /** What is on hand in this till's branch now, with everything that was sold or received there. */
  readonly stock: number
  readonly stockMinimo: number
  readonly unidadMedida: string
  readonly permiteDecimales: boolean
  readonly separarGananciaInventario: boolean
  readonly esServicio: boolean
  readonly excluirMasVendidos: boolean
  readonly ubicacion: string
  readonly controlaSerie: boolean
  readonly idProveedorPreferido?: number
  readonly categoria: string
  readonly idDepartamento?: number
  readonly nombreDepartamento?: string
  readonly idCategoriaArticulo?: number
  readonly nombreCategoriaArticulo?: string
  readonly etiquetas: readonly EtiquetaArticulo[]
  readonly idRecursoImagen?: number
  readonly imagenUrl?: string
  readonly idRecursoImagen2?: number
  readonly imagenUrl2?: string
  readonly idRecursoImagen3?: number
  readonly imagenUrl3?: string
  readonly imagenesExtra: readonly ImagenArticulo[]
  readonly fechaCreacion?: Date
  readonly usaBascula: boolean
  readonly perecedero: boolean
  readonly vidaUtilDias?: number
  readonly plu?: number
  readonly kilosPorEmpaque?: number
  readonly precioEmpaque?: number
  readonly margenObjetivo?: number
  readonly calidad: string
  readonly tasaIva: TasaIva
  /** Exact amounts that were told of it beside its own row, and that belong to a price that it had before, or will have. */
  readonly montosAjenos?: Readonly<Record<string, number>>
}

type Json = Record<string, unknown>
const VACIA: readonly never[] = []

function leerMontos(valor: unknown): Articulo['montosAjenos'] {
  const montos = Object.entries(leerObjeto(valor)).filter(([, monto]) => typeof monto === 'number')
  return montos.length ? (Object.fromEntries(montos) as Record<string, number>) : undefined
}

/** Text as it stands; only a missing value is none. */
const textoOpcional = (valor: unknown) => (valor == null ? undefined : leerTexto(valor))

export function normalizarTasaIva(valor: unknown): TasaIva {
  const texto = leerTexto(valor).trim().toLowerCase()
  return texto === '0' || texto === '8' || texto === 'exento' ? texto : '16'
}

function leerImagenArticulo(valor: unknown): ImagenArticulo | undefined {
  const { url, idRecurso } = leerObjeto(valor)
  const direccion = textoONulo(url)
  if (!direccion) return undefined
  const id = leerIdOpcional(idRecurso)
  return { idRecurso: id !== undefined && id >= 1 ? id : undefined, url: direccion }
}

export const imagenArticuloAJson = ({ idRecurso, url }: ImagenArticulo) => ({
  idRecurso: idRecurso ?? null,
  url,
})

function leerEtiquetaArticulo(valor: Json): EtiquetaArticulo {
  return {
    idEtiqueta: leerIdOpcional(valor.idEtiqueta) ?? 0,
    nombreEtiqueta: leerTexto(valor.nombreEtiqueta),
    idGrupoEtiqueta: leerIdOpcional(valor.idGrupoEtiqueta) ?? 0,
    nombreGrupo: textoOpcional(valor.nombreGrupo),
  }
}

/** Reads a list, leaving out what gives nothing; empty ones share one object. */
function leerLista<T>(valor: unknown, leer: (elemento: unknown) => T | undefined): readonly T[] {
  if (!Array.isArray(valor) || valor.length === 0) return VACIA
  const lista = valor.map(leer).filter(elemento => elemento !== undefined)
  return lista.length ? lista : VACIA
}

/** "imagenes" lists all photos, the first three included; "imagenesExtra" only the others. */
function leerImagenesExtra(json: Json): readonly ImagenArticulo[] {
  if (Array.isArray(json.imagenesExtra)) return leerLista(json.imagenesExtra, leerImagenArticulo)
  const imagenes = leerLista(json.imagenes, leerImagenArticulo)
  if (!imagenes.length) return VACIA
  const enRanuras = [json.imagenUrl, json.imagenUrl2, json.imagenUrl3].filter(textoONulo).length
  return enRanuras < imagenes.length ? imagenes.slice(enRanuras) : VACIA
}

function categoriaPorNombre(nombre: string): string {
  const n = nombre.toLowerCase()
  if (/laptop|monitor|ssd|comput/.test(n)) return 'Computo'
  return /movil|cel|phone/.test(n) ? 'Moviles' : 'Accesorios'
}

/** From the cloud's JSON. Odd values never fail: each falls back on its own default. */
export function leerArticuloJson(json: Json): Articulo {
  const nombre = leerTexto(json.nombreArticulo ?? json.nombre)
  return {
    idArticulo: leerIdEntero(json.idArticulo ?? json.id),
    idUuid: uuidONulo(json.idUuid) ?? uuidONulo(json.uuid) ?? uuidONulo(json.id) ?? '',
    soloEnEquipo: json.soloEnEquipo === true,
    nombre,
    descripcion: textoOpcional(json.descripcion),
    notasInternas: textoOpcional(json.notasInternas),
    urlWeb: textoOpcional(json.urlWeb),
    sku: leerTexto(json.sku),
    skuProveedor: leerTexto(json.skuProveedor),
    claveProveedor: leerTexto(json.claveProveedor),
    codigoBarras: leerTexto(json.codigoBarras),
    claveProdServ: leerTexto(json.claveProdServ),
    claveUnidad: textoONulo(json.claveUnidad) ?? 'H87',
    objetoImp: textoONulo(json.objetoImp) ?? '02',
    precioVenta: leerRealFlexible(json.precioVenta) ?? 0,
    precioCompra: leerRealFlexible(json.precioCompra) ?? 0,
    precioMayoreo: leerDecimalOpcional(json.precioMayoreo ?? json.precio_mayoreo),
    cantidadMinMayoreo: leerDecimalOpcional(json.cantidadMinMayoreo ?? json.cantidad_min_mayoreo),
    stock: leerCantidad(json.stock),
    stockMinimo: leerCantidad(json.stockMinimo),
    unidadMedida: textoONulo(json.unidadMedida)?.toUpperCase() ?? 'PIEZA',
    permiteDecimales: leerBandera(json.permiteDecimales),
    separarGananciaInventario: leerBandera(json.separarGananciaInventario),
    esServicio: leerBandera(json.esServicio),
    excluirMasVendidos: leerBandera(json.excluirMasVendidos),
    ubicacion: leerTexto(json.ubicacion).trim(),
    controlaSerie: leerBandera(json.controlaSerie),
    idProveedorPreferido: leerIdOpcional(json.idProveedorPreferido),
    categoria: textoONulo(json.nombreDepartamento) ?? categoriaPorNombre(nombre),
    idDepartamento: leerIdOpcional(json.idDepartamento),
    nombreDepartamento: textoOpcional(json.nombreDepartamento),
    idCategoriaArticulo: leerIdOpcional(json.idCategoriaArticulo),
    nombreCategoriaArticulo: textoOpcional(json.nombreCategoriaArticulo),
    etiquetas: leerLista(json.etiquetas, e => (esObjeto(e) ? leerEtiquetaArticulo(e) : undefined)),
    idRecursoImagen: leerIdOpcional(json.idRecursoImagen),
    imagenUrl: textoOpcional(json.imagenUrl),
    idRecursoImagen2: leerIdOpcional(json.idRecursoImagen2),
    imagenUrl2: textoOpcional(json.imagenUrl2),
    idRecursoImagen3: leerIdOpcional(json.idRecursoImagen3),
    imagenUrl3: textoOpcional(json.imagenUrl3),
    imagenesExtra: leerImagenesExtra(json),
    fechaCreacion: leerFechaFlexible(json.fechaCreacion),
    usaBascula: leerBanderaDoble(json.usa_bascula, json.usaBascula),
    perecedero: leerBanderaDoble(json.perecedero),
    vidaUtilDias: leerPositivoEntero(json.vidaUtilDias ?? json.vida_util_dias),
    plu: leerPositivoEntero(json.plu),
    kilosPorEmpaque: leerPositivoDecimal(json.kilosPorEmpaque ?? json.kilos_por_empaque),
    precioEmpaque: leerPositivoDecimal(json.precioEmpaque ?? json.precio_empaque),
    margenObjetivo: leerPositivoDecimal(json.margenObjetivo ?? json.margen_objetivo),
    calidad: leerTexto(json.calidad).trim(),
    tasaIva: normalizarTasaIva(json.tasaIva ?? json.tasa_iva),
    montosAjenos: leerMontos(json.montosAjenos),
  }
}

/** From the JSON that this device keeps of the product. */
export const leerArticuloCache = (json: Json): Articulo => ({
  ...leerArticuloJson(json),
  categoria: textoOpcional(json.categoria) ?? 'General',
})

const DE_FABRICA = leerArticuloCache({})

/**
 * What this device keeps of a product: all that differs from an empty one, so that a large catalogue loads fast.
 * Stock is no part of it: the ledger has it.
 */
export function articuloACacheJson(articulo: Articulo): Json {
  const { stock, imagenesExtra, fechaCreacion, montosAjenos, ...resto } = articulo
  const json: Json = {
    ...resto,
    // Changes are patches: what is no longer among them must say so.
    montosAjenos: montosAjenos && {
      precioVenta: null,
      precioMayoreo: null,
      precioCompra: null,
      ...montosAjenos,
    },
    imagenesExtra: imagenesExtra.length ? imagenesExtra.map(imagenArticuloAJson) : undefined,
    fechaCreacion: fechaCreacion?.toISOString(),
  }
  for (const campo of Object.keys(json)) {
    const valor = json[campo]
    const vacio = Array.isArray(valor) ? !valor.length : valor === DE_FABRICA[campo as keyof Articulo]
    if (vacio) delete json[campo]
  }
  return json
}

/** How much of it is sold, the scale says. A machine with a number of its own is sold by the piece, whatever else is marked. */
export const sePesa = (a: Articulo) => a.usaBascula && !a.esServicio && !a.controlaSerie

export const sinCosto = (a: Articulo) => !a.esServicio && a.precioCompra <= 0
