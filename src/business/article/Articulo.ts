import { asignarNumero, buscarLocalId, uuidONulo } from '#data/database/ids'
import {
  esObjeto,
  leerBandera,
  leerBanderaDoble,
  leerCantidad,
  leerDecimalOpcional,
  leerFechaFlexible,
  leerIdEntero,
  leerIdOpcional,
  leerNumero,
  leerObjeto,
  leerPositivoDecimal,
  leerPositivoEntero,
  leerTexto,
  textoONulo,
} from '#data/database/valores'
import { type Campo, conCampos, type DeCampos } from '#data/records/campo'
import type { Json } from '#data/records/Registros'
import type { ColumnaDeProducto } from '#data/sync/door/columnasNube'
import { normalizarTasaIva } from '../price/precioConIva'
import * as producto from './columnasProducto'

/** So many letters a name may have, typed or out of a list: cut, an exported one would come back as another. */
export const LARGO_NOMBRE = 200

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

/** What no column of the product's own row tells, or not all of it: a column of its `ficha`, see `fichaArticulo`. */
export interface ColumnaFicha<V> {
  readonly columna: string
  /** Missing: as it is. */
  readonly escribir?: (valor: V, articulo: Json) => unknown
  /** As the JSON of this device has it. */
  readonly leer?: (valor: unknown, propio: V) => unknown
}

/** How other stations learn of it: by one of these, or by both together. */
type EnNube<V> =
  | { readonly fila: producto.ColumnaProducto<V>; readonly ficha?: ColumnaFicha<V> }
  | { readonly fila?: undefined; readonly ficha: ColumnaFicha<V> }
  | { readonly fila?: undefined; readonly ficha?: undefined; readonly soloAqui: true }

export type CampoArticulo<V> = Campo<V> & EnNube<V>

const campo = <V>(de: CampoArticulo<V>) => de
/** Each station finds it out for itself. */
const soloAqui = <V>(leer: Campo<V>['leer'], mas?: Partial<Campo<V>>) =>
  campo<V>({ leer, soloAqui: true, ...mas })

/** Text as it stands; only a missing value is none. */
const textoOpcional = (valor: unknown) => (valor == null ? undefined : leerTexto(valor))

const bandera = (valor: unknown) => leerBanderaDoble(valor)

/** A number or a mark that goes as it is, for columns that the cloud is known to have; all others are `enFicha`. */
const tal = <V>(columna: ColumnaDeProducto, leer: (valor: unknown) => V) =>
  campo<V>({ leer, tambien: [columna], fila: producto.talCual(columna, leer) })

const enFicha = <V>(columna: string, leer: (valor: unknown) => V) => campo<V>({ leer, ficha: { columna } })

/** Numbers belong to this device; other stations know the record by its UUID. */
const registro = (columna: string, tipo: string) =>
  campo<number | undefined>({
    leer: leerIdOpcional,
    ficha: {
      columna,
      escribir: numero => (numero === undefined ? undefined : buscarLocalId(tipo, numero)),
      leer(valor) {
        const uuid = uuidONulo(valor)
        return uuid && asignarNumero(tipo, uuid)
      },
    },
  })

/** To the last decimal: two prices with VAT may be the same without it. */
const exacto = <V>(nombre: string, columna: string): ColumnaFicha<V> => ({
  columna,
  escribir: (monto, { montosAjenos }) => leerObjeto(montosAjenos)[nombre] ?? monto,
})

const foto = (columna: ColumnaDeProducto) =>
  campo<string | undefined>({ leer: textoOpcional, fila: producto.foto(columna) })

/** One column of the `ficha` has the unit and whether it is sold in parts of it. */
const deUnidad = <V>(nombre: 'unidadMedida' | 'permiteDecimales'): ColumnaFicha<V> => ({
  columna: 'unidad',
  escribir: (_, { unidadMedida, permiteDecimales }) => ({ unidadMedida, permiteDecimales }),
  leer: valor => leerObjeto(valor)[nombre],
})

const VACIA: readonly never[] = []

/** Reads a list, leaving out what gives nothing; empty ones share one object. */
function leerLista<T>(valor: unknown, leer: (elemento: unknown) => T | undefined): readonly T[] {
  if (!Array.isArray(valor) || valor.length === 0) return VACIA
  const lista = valor.map(leer).filter(elemento => elemento !== undefined)
  return lista.length ? lista : VACIA
}

function leerImagenArticulo(valor: unknown): ImagenArticulo | undefined {
  const { url, idRecurso } = leerObjeto(valor)
  const direccion = textoONulo(url)
  if (!direccion) return undefined
  const id = leerIdOpcional(idRecurso)
  return { idRecurso: id !== undefined && id >= 1 ? id : undefined, url: direccion }
}

const imagenAJson = ({ idRecurso, url }: ImagenArticulo) => ({
  idRecurso: idRecurso ?? null,
  url,
})

/** "imagenes" lists all photos, the first three included; "imagenesExtra" only the others. */
function leerImagenesExtra(_: unknown, json: Json): readonly ImagenArticulo[] {
  if (Array.isArray(json.imagenesExtra)) return leerLista(json.imagenesExtra, leerImagenArticulo)
  const imagenes = leerLista(json.imagenes, leerImagenArticulo)
  if (!imagenes.length) return VACIA
  const enRanuras = [json.imagenUrl, json.imagenUrl2, json.imagenUrl3].filter(textoONulo).length
  return enRanuras < imagenes.length ? imagenes.slice(enRanuras) : VACIA
}

const FOTOS_DE_MAS: ColumnaFicha<readonly ImagenArticulo[]> = {
  columna: 'imagenes',
  escribir(imagenes) {
    const urls = imagenes.map(({ url }) => url).filter(producto.esFotoDeNube)
    return urls.length ? urls : undefined
  },
  // Photos that only this device has so far stay.
  leer: (urls, propias) => [
    ...(Array.isArray(urls) ? urls.map(url => ({ url })) : []),
    ...propias.filter(({ url }) => !producto.esFotoDeNube(url)),
  ],
}

const leerEtiquetas = (valor: unknown) =>
  leerLista(valor, (etiqueta): EtiquetaArticulo | undefined =>
    esObjeto(etiqueta)
      ? {
          idEtiqueta: leerIdOpcional(etiqueta.idEtiqueta) ?? 0,
          nombreEtiqueta: leerTexto(etiqueta.nombreEtiqueta),
          idGrupoEtiqueta: leerIdOpcional(etiqueta.idGrupoEtiqueta) ?? 0,
          nombreGrupo: textoOpcional(etiqueta.nombreGrupo),
        }
      : undefined,
  )

type Montos = Readonly<Record<string, number>> | undefined

function leerMontos(valor: unknown): Montos {
  const montos = Object.entries(leerObjeto(valor)).filter(([, monto]) => typeof monto === 'number')
  return montos.length ? (Object.fromEntries(montos) as Record<string, number>) : undefined
}

/** All that is known of a product: a new field is one line here. */
export const CAMPOS = {
  /** Its number for life, see `asignarNumero('articulo', idUuid)`. */
  idArticulo: soloAqui(leerIdEntero, { tambien: ['id'] }),
  /** Its identity here and in the cloud, and the key of its row. */
  idUuid: soloAqui((_, { idUuid, uuid, id }) => uuidONulo(idUuid) ?? uuidONulo(uuid) ?? uuidONulo(id) ?? '', {
    tambien: ['uuid', 'id'],
  }),
  /** Made here and not yet in the cloud. */
  soloEnEquipo: soloAqui(valor => valor === true),
  nombre: campo({ leer: leerTexto, tambien: ['nombreArticulo'], fila: producto.nombreProducto }),
  /** May hold HTML. */
  descripcion: campo<string | undefined>({
    leer: textoOpcional,
    fila: producto.descripcion,
    ficha: { columna: 'descripcion', escribir: producto.sinImagenes },
  }),
  notasInternas: enFicha('notas_internas', textoOpcional),
  urlWeb: enFicha('url_web', textoOpcional),
  sku: campo({
    leer: leerTexto,
    fila: producto.codigo('sku', /^[0-9A-Z\-./_]{1,40}$/, { preparar: producto.enMayusculas }),
    ficha: { columna: 'sku' },
  }),
  skuProveedor: enFicha('sku_proveedor', leerTexto),
  claveProveedor: enFicha('clave_proveedor', leerTexto),
  codigoBarras: campo({
    leer: leerTexto,
    fila: producto.codigo('codigo_barras', /^[0-9A-Za-z\-.]{4,64}$/),
    ficha: { columna: 'codigo_barras' },
  }),
  claveProdServ: campo({ leer: leerTexto, fila: producto.codigo('clave_prod_serv', /^[0-9]{8}$/) }),
  claveUnidad: campo({
    leer: valor => textoONulo(valor) ?? 'H87',
    fila: producto.codigo('clave_unidad', /^[A-Z0-9]{2,3}$/, {
      preparar: producto.enMayusculas,
      usual: 'H87',
    }),
  }),
  objetoImp: enFicha('objeto_imp', valor => textoONulo(valor) ?? '02'),
  precioVenta: campo({ leer: leerNumero, fila: producto.precio, ficha: exacto('precioVenta', 'precio') }),
  precioCompra: campo({ leer: leerNumero, fila: producto.costo, ficha: exacto('precioCompra', 'costo') }),
  precioMayoreo: campo<number | undefined>({
    leer: leerDecimalOpcional,
    tambien: ['precio_mayoreo'],
    fila: producto.precioMayoreo,
    ficha: exacto('precioMayoreo', 'precio_mayoreo'),
  }),
  cantidadMinMayoreo: campo<number | undefined>({
    leer: leerDecimalOpcional,
    tambien: ['cantidad_min_mayoreo'],
    fila: producto.cantidadMinMayoreo,
  }),
  /** What is on hand in this till's branch now, with everything that was sold or received there. */
  stock: soloAqui(leerCantidad, { guardar: false }),
  stockMinimo: campo({ leer: leerCantidad, fila: producto.cantidad('stock_minimo') }),
  unidadMedida: campo<string>({
    leer: valor => textoONulo(valor)?.toUpperCase() ?? 'PIEZA',
    fila: producto.unidad,
    ficha: deUnidad('unidadMedida'),
  }),
  permiteDecimales: campo<boolean>({
    leer: leerBandera,
    fila: producto.permiteDecimales,
    ficha: deUnidad('permiteDecimales'),
  }),
  separarGananciaInventario: enFicha('separar_ganancia', leerBandera),
  esServicio: campo({ leer: leerBandera, fila: producto.siNo('es_servicio') }),
  excluirMasVendidos: enFicha('excluir_mas_vendidos', leerBandera),
  ubicacion: campo({ leer: valor => leerTexto(valor).trim(), fila: producto.ubicacion }),
  controlaSerie: campo({ leer: leerBandera, fila: producto.requiereSerie }),
  idProveedorPreferido: registro('id_proveedor', 'proveedor'),
  idDepartamento: registro('id_departamento', 'taxonomia'),
  nombreDepartamento: soloAqui(textoOpcional),
  idCategoriaArticulo: registro('id_categoria', 'taxonomia'),
  nombreCategoriaArticulo: soloAqui(textoOpcional),
  /** Other stations know them by rows of their own. */
  etiquetas: soloAqui(leerEtiquetas),
  idRecursoImagen: soloAqui(leerIdOpcional),
  imagenUrl: foto('imagen_url'),
  idRecursoImagen2: soloAqui(leerIdOpcional),
  imagenUrl2: foto('imagen_url_2'),
  idRecursoImagen3: soloAqui(leerIdOpcional),
  imagenUrl3: foto('imagen_url_3'),
  imagenesExtra: campo<readonly ImagenArticulo[]>({
    leer: leerImagenesExtra,
    tambien: ['imagenes'],
    guardar: imagenes => imagenes.map(imagenAJson),
    ficha: FOTOS_DE_MAS,
  }),
  fechaCreacion: soloAqui(leerFechaFlexible, { guardar: fecha => fecha?.toISOString() }),
  usaBascula: tal('usa_bascula', bandera),
  perecedero: tal('perecedero', bandera),
  vidaUtilDias: tal('vida_util_dias', leerPositivoEntero),
  plu: tal('plu', leerPositivoEntero),
  kilosPorEmpaque: tal('kilos_por_empaque', leerPositivoDecimal),
  precioEmpaque: tal('precio_empaque', leerPositivoDecimal),
  margenObjetivo: tal('margen_objetivo', leerPositivoDecimal),
  calidad: tal('calidad', valor => leerTexto(valor).trim()),
  tasaIva: campo({
    leer: normalizarTasaIva,
    tambien: ['tasa_iva'],
    fila: producto.tasaIva,
    ficha: { columna: 'tasa_iva' },
  }),
  /** Exact amounts that were told of it beside its own row, and that belong to a price that it had before, or will have. */
  montosAjenos: soloAqui(leerMontos, {
    // Changes are patches: what is no longer among them must say so.
    guardar: montos => montos && { precioVenta: null, precioMayoreo: null, precioCompra: null, ...montos },
  }),
}

/** A product or service. A changed one is a new record: `{ ...articulo, nombre }`. */
export interface Articulo extends DeCampos<typeof CAMPOS> {}

/** The JSON that this device keeps of a product. Stock is no part of it: the ledger has it. */
export const { leer: leerArticuloJson, guardar: articuloACacheJson } = conCampos<Articulo>(CAMPOS)

/** How much of it is sold, the scale says. A machine with a number of its own is sold by the piece, whatever else is marked. */
export const sePesa = (a: Articulo) => a.usaBascula && !a.esServicio && !a.controlaSerie

export const sinCosto = (a: Articulo) => !a.esServicio && a.precioCompra <= 0
