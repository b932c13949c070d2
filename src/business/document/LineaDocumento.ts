import { asignarNumero, buscarLocalId, uuidONulo } from '#data/database/ids'
import {
  leerBandera,
  leerCantidad,
  leerIdOpcional,
  leerJson,
  leerObjetos,
  leerRealFlexible,
  leerSinBlancos,
  leerTexto,
  textoONulo,
} from '#data/database/valores'
import { type Campo, conCampos, type DeCampos } from '#data/records/campo'
import type { Json } from '#data/records/Registros'
import { pareceHtml } from '#ui/text/pareceHtml'

/** A part of a kit, as documents print it. */
export interface ComponenteKit {
  /** The product that goes out with it. */
  readonly idArticulo?: number
  readonly cantidad: number
  readonly nombre: string
  readonly sku: string
  /** UUID of its size or colour. */
  readonly idVariante?: string
  /** The batch that it went out of, and what a piece of it cost the shop. */
  readonly idLote?: string
  readonly costo?: number
  /** Which share of the kit's price it earned, from 0 to 1; only where one of its parts went out of a batch. */
  readonly parteDelPrecio?: number
}

/** What stands in the place of a code where no product is behind a line. */
export const SKU_LIBRE = 'LIBRE'

/** Its code as somebody reads it; empty where there is none. */
export const codigoDeLinea = ({ sku }: { readonly sku: string }): string => {
  const codigo = sku.trim()
  return codigo === SKU_LIBRE ? '' : codigo
}

const leerComponenteKit = (json: Json): ComponenteKit => ({
  idArticulo: leerIdOpcional(json.idArticulo),
  cantidad: leerCantidad(json.cantidad),
  nombre: leerTexto(json.nombre),
  sku: leerTexto(json.sku),
  idVariante: textoONulo(json.idVariante),
  idLote: textoONulo(json.idLote),
  costo: leerRealFlexible(json.costo),
  parteDelPrecio: leerRealFlexible(json.parteDelPrecio),
})

/** From a list, or from the JSON text of one. */
function leerComponentesKit(valor: unknown): readonly ComponenteKit[] | undefined {
  const lista = typeof valor === 'string' ? leerJson(valor) : valor
  const componentes = leerObjetos(lista).map(leerComponenteKit)
  return componentes.length ? componentes : undefined
}

/** Markup that was written as if it were text. In a text with a format the same signs are what somebody typed: "TORNILLO <M6>". */
function leerNombre(valor: unknown): string {
  const nombre = leerTexto(valor)
  if (!nombre.includes('&lt;') || pareceHtml(nombre)) return nombre
  return nombre.replaceAll('&amp;', '&').replaceAll('&lt;', '<').replaceAll('&gt;', '>')
}

/** Only a line of the cloud comes without a mark, or as markup that was written as if it were none. */
function leerMarcaHtml(_: unknown, { nombreArticulo, nombreArticuloEsHtml }: Json): boolean {
  const nombre = leerNombre(nombreArticulo)
  const eraHtml = nombre !== nombreArticulo && nombre.includes('</')
  return eraHtml || nombreArticuloEsHtml == null ? pareceHtml(nombre) : leerBandera(nombreArticuloEsHtml)
}

/** How a row of the cloud table "venta_detalle" tells of it. */
interface ColumnaLinea<V> {
  readonly columna: string
  /** An older name of it. */
  readonly tambien?: string
  /** As the JSON of a line has it; missing: as it is. */
  readonly leer?: (valor: unknown) => unknown
  /** Missing: other things have a say in it, see `filasDeVenta`. */
  readonly escribir?: (valor: V) => unknown
}

export interface CampoLinea<V> extends Campo<V> {
  readonly nube: ColumnaLinea<V> | 'soloAqui'
}

const campo = <V>(
  leer: Campo<V>['leer'],
  nube: CampoLinea<V>['nube'],
  ...tambien: string[]
): CampoLinea<V> => ({
  leer,
  nube,
  ...(tambien.length && { tambien }),
})
const soloAqui = <V>(leer: Campo<V>['leer'], ...tambien: string[]) => campo(leer, 'soloAqui', ...tambien)

const igual = (valor: unknown) => valor
const real = (valor: unknown) => leerRealFlexible(valor)

/** Numbers belong to this device; rows name a product by its UUID. */
const producto = (columna: string, ninguno?: null): ColumnaLinea<number | undefined> => ({
  columna,
  leer: uuid => uuidONulo(uuid) && asignarNumero('articulo', leerTexto(uuid)),
  escribir: articulo => (articulo && buscarLocalId('articulo', articulo)) || ninguno,
})

/** All that is known of a line of a sale, a quote, a ticket or a print. */
export const CAMPOS = {
  /** Nothing for a free line. */
  idArticulo: campo(leerIdOpcional, producto('id_producto', null)),
  idKit: soloAqui(leerIdOpcional),
  /** In the cloud they are movements, see `filasDeKits`. */
  componentesKit: soloAqui(leerComponentesKit, 'componentesKitJson'),
  idVentaDetalle: soloAqui(leerIdOpcional),
  /** The charge on the customer's tape that the line came from. */
  idMovimientoCinta: soloAqui(leerIdOpcional),
  /** It is the deposit for the used part that the customer owes for each piece of this article. */
  cascoDe: campo(leerIdOpcional, producto('casco_de')),
  /** May hold HTML. */
  nombreArticulo: campo(leerNombre, {
    columna: 'nombre',
    tambien: 'nombre_linea',
    leer: leerSinBlancos,
    escribir: igual,
  }),
  nombreArticuloEsHtml: soloAqui(leerMarcaHtml, 'nombreArticulo'),
  /** The product's own name, where the line's was edited. */
  nombreArticuloCatalogo: soloAqui(textoONulo),
  /** Never printed for the customer. */
  notasInternas: soloAqui(textoONulo),
  imagenUrl: soloAqui(textoONulo),
  sku: campo(leerTexto, { columna: 'sku_linea', leer: leerSinBlancos, escribir: igual }),
  skuProveedor: soloAqui(textoONulo),
  claveProdServ: campo(leerTexto, { columna: 'clave_prod_serv', escribir: igual }),
  claveUnidad: campo(valor => textoONulo(valor) ?? 'H87', { columna: 'clave_unidad', escribir: igual }),
  objetoImp: campo(valor => textoONulo(valor) ?? '02', { columna: 'objeto_imp', escribir: igual }),
  /** Without VAT. */
  precioUnitario: campo(leerCantidad, { columna: 'precio_unitario', leer: real, escribir: igual }),
  /** In percent; nothing where it is the document's own. */
  tasaIva: soloAqui(leerRealFlexible),
  cantidad: campo(leerCantidad, { columna: 'cantidad', leer: real, escribir: igual }),
  esDineroPersonal: soloAqui(valor => valor === true),
  idPromocion: campo(textoONulo, { columna: 'id_promocion', escribir: igual }, 'id_promocion'),
  modoPromo: soloAqui(textoONulo, 'modo_promo'),
  valorPromo: soloAqui(leerRealFlexible, 'valor_promo'),
  etiquetaPromo: soloAqui(textoONulo, 'etiqueta_promo'),
  /** Before the promotion, the customer's price level or the price that somebody typed. */
  precioLista: campo(leerRealFlexible, { columna: 'precio_lista', escribir: igual }, 'precio_lista'),
  /** Which share of its price the discount of its own note took off, from 0 to 1, since it stands on one with those of others. */
  parteRebajada: campo(leerRealFlexible, { columna: 'parte_rebajada', leer: real, escribir: igual }),
  idLote: campo(textoONulo, { columna: 'id_lote' }, 'id_lote'),
  costoLote: soloAqui(leerRealFlexible, 'costo_lote'),
  idVariante: campo(textoONulo, { columna: 'id_variante' }, 'id_variante'),
  tallaVariante: campo(
    textoONulo,
    { columna: 'talla', tambien: 'talla_variante', escribir: igual },
    'talla_variante',
    'talla',
  ),
  colorVariante: campo(
    textoONulo,
    { columna: 'color', tambien: 'color_variante', escribir: igual },
    'color_variante',
    'color',
  ),
  costoVariante: campo(
    leerRealFlexible,
    { columna: 'costo_unitario', tambien: 'costo_variante' },
    'costo_variante',
  ),
  /** What a piece cost the shop when it was sold, without VAT; a kit all its parts. */
  costoUnitario: campo(leerRealFlexible, { columna: 'costo_unitario' }),
  /** Who sold it, and at which till. */
  vendedor: campo(textoONulo, { columna: 'nombre_usuario', escribir: igual }),
  equipo: campo(textoONulo, { columna: 'origen_nombre', escribir: igual }),
  /** UUID of the branch that its goods left from, where that isn't its document's. */
  sucursal: soloAqui(textoONulo),
}

export interface LineaDocumento extends DeCampos<typeof CAMPOS> {}

const copia = conCampos<LineaDocumento>(CAMPOS)
export const leerLineaDocumento = copia.leer

/** As drafts and this device's documents keep a line. */
export const lineaAJson = (linea: LineaDocumento): Json => ({
  ...copia.guardar(linea),
  nombreArticuloEsHtml: linea.nombreArticuloEsHtml,
})
