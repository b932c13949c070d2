import {
  leerBandera,
  leerCantidad,
  leerIdOpcional,
  leerJson,
  leerObjetos,
  leerRealFlexible,
  leerTexto,
  textoONulo,
} from '#data/database/valores'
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

/** One line of a sale, a quote, a ticket or a print. */
export interface LineaDocumento {
  /** Nothing for a free line. */
  readonly idArticulo?: number
  readonly idKit?: number
  readonly componentesKit?: readonly ComponenteKit[]
  readonly idVentaDetalle?: number
  /** The charge on the customer's tape that the line came from. */
  readonly idMovimientoCinta?: number
  /** It is the deposit for the used part that the customer owes for each piece of this article. */
  readonly cascoDe?: number
  /** May hold HTML. */
  readonly nombreArticulo: string
  readonly nombreArticuloEsHtml: boolean
  /** The product's own name, where the line's was edited. */
  readonly nombreArticuloCatalogo?: string
  /** Never printed for the customer. */
  readonly notasInternas?: string
  readonly imagenUrl?: string
  readonly sku: string
  readonly skuProveedor?: string
  readonly claveProdServ: string
  readonly claveUnidad: string
  readonly objetoImp: string
  /** Without VAT. */
  readonly precioUnitario: number
  /** In percent; nothing where it is the document's own. */
  readonly tasaIva?: number
  readonly cantidad: number
  readonly esDineroPersonal: boolean
  readonly idPromocion?: string
  readonly modoPromo?: string
  readonly valorPromo?: number
  readonly etiquetaPromo?: string
  /** Before the promotion, the customer's price level or the price that somebody typed. */
  readonly precioLista?: number
  readonly idLote?: string
  readonly costoLote?: number
  readonly idVariante?: string
  readonly tallaVariante?: string
  readonly colorVariante?: string
  readonly costoVariante?: number
  /** What a piece cost the shop when it was sold, without VAT; a kit all its parts. */
  readonly costoUnitario?: number
  /** Who sold it, and at which till. */
  readonly vendedor?: string
  readonly equipo?: string
  /** UUID of the branch that its goods left from, where that isn't its document's. */
  readonly sucursal?: string
}

/** What stands in the place of a code where no product is behind a line. */
export const SKU_LIBRE = 'LIBRE'

type Json = Record<string, unknown>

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

function leerNombre(valor: unknown): string {
  const nombre = leerTexto(valor)
  if (!nombre.includes('&lt;')) return nombre
  return nombre.replaceAll('&amp;', '&').replaceAll('&lt;', '<').replaceAll('&gt;', '>')
}

export function leerLineaDocumento(json: Json): LineaDocumento {
  const nombreArticulo = leerNombre(json.nombreArticulo)
  // Only a line of the cloud comes without a mark, or as markup that was written as if it were none.
  const eraHtml = nombreArticulo !== json.nombreArticulo && nombreArticulo.includes('</')
  const marca = eraHtml ? undefined : json.nombreArticuloEsHtml
  return {
    idArticulo: leerIdOpcional(json.idArticulo),
    idKit: leerIdOpcional(json.idKit),
    componentesKit: leerComponentesKit(json.componentesKit ?? json.componentesKitJson),
    idVentaDetalle: leerIdOpcional(json.idVentaDetalle),
    idMovimientoCinta: leerIdOpcional(json.idMovimientoCinta),
    cascoDe: leerIdOpcional(json.cascoDe),
    nombreArticulo,
    nombreArticuloEsHtml: marca == null ? pareceHtml(nombreArticulo) : leerBandera(marca),
    nombreArticuloCatalogo: textoONulo(json.nombreArticuloCatalogo),
    notasInternas: textoONulo(json.notasInternas),
    imagenUrl: textoONulo(json.imagenUrl),
    sku: leerTexto(json.sku),
    skuProveedor: textoONulo(json.skuProveedor),
    claveProdServ: leerTexto(json.claveProdServ),
    claveUnidad: textoONulo(json.claveUnidad) ?? 'H87',
    objetoImp: textoONulo(json.objetoImp) ?? '02',
    precioUnitario: leerCantidad(json.precioUnitario),
    tasaIva: leerRealFlexible(json.tasaIva),
    cantidad: leerCantidad(json.cantidad),
    esDineroPersonal: json.esDineroPersonal === true,
    idPromocion: textoONulo(json.id_promocion) ?? textoONulo(json.idPromocion),
    modoPromo: textoONulo(json.modo_promo) ?? textoONulo(json.modoPromo),
    valorPromo: leerRealFlexible(json.valor_promo) ?? leerRealFlexible(json.valorPromo),
    etiquetaPromo: textoONulo(json.etiqueta_promo) ?? textoONulo(json.etiquetaPromo),
    precioLista: leerRealFlexible(json.precio_lista) ?? leerRealFlexible(json.precioLista),
    idLote: textoONulo(json.id_lote) ?? textoONulo(json.idLote),
    costoLote: leerRealFlexible(json.costo_lote) ?? leerRealFlexible(json.costoLote),
    idVariante: textoONulo(json.id_variante) ?? textoONulo(json.idVariante),
    tallaVariante:
      textoONulo(json.talla_variante) ?? textoONulo(json.tallaVariante) ?? textoONulo(json.talla),
    colorVariante:
      textoONulo(json.color_variante) ?? textoONulo(json.colorVariante) ?? textoONulo(json.color),
    costoVariante: leerRealFlexible(json.costo_variante) ?? leerRealFlexible(json.costoVariante),
    costoUnitario: leerRealFlexible(json.costoUnitario),
    vendedor: textoONulo(json.vendedor),
    equipo: textoONulo(json.equipo),
    sucursal: textoONulo(json.sucursal),
  }
}

const componenteAJson = ({ sku, ...componente }: ComponenteKit): Json => ({
  ...componente,
  sku: textoONulo(sku),
})

/** As the cloud, drafts and this device's documents keep a line. A missing value is `undefined`: JSON drops it. */
export function lineaAJson(linea: LineaDocumento): Json {
  return {
    idArticulo: linea.idArticulo ?? null,
    idKit: linea.idKit,
    componentesKit: linea.componentesKit?.length ? linea.componentesKit.map(componenteAJson) : undefined,
    nombreArticulo: linea.nombreArticulo,
    nombreArticuloEsHtml: linea.nombreArticuloEsHtml,
    sku: linea.sku,
    skuProveedor: linea.skuProveedor ?? null,
    claveProdServ: linea.claveProdServ,
    claveUnidad: linea.claveUnidad,
    objetoImp: linea.objetoImp,
    precioUnitario: linea.precioUnitario,
    tasaIva: linea.tasaIva,
    cantidad: linea.cantidad,
    esDineroPersonal: linea.esDineroPersonal,
    id_promocion: linea.idPromocion,
    modo_promo: linea.modoPromo,
    valor_promo: linea.valorPromo,
    etiqueta_promo: linea.etiquetaPromo,
    precio_lista: linea.precioLista,
    id_lote: linea.idLote,
    costo_lote: linea.costoLote,
    id_variante: linea.idVariante,
    talla_variante: linea.tallaVariante,
    color_variante: linea.colorVariante,
    costo_variante: linea.costoVariante,
    costoUnitario: linea.costoUnitario,
    vendedor: linea.vendedor,
    equipo: linea.equipo,
    sucursal: linea.sucursal,
    nombreArticuloCatalogo: textoONulo(linea.nombreArticuloCatalogo),
    notasInternas: textoONulo(linea.notasInternas),
    imagenUrl: textoONulo(linea.imagenUrl),
    idVentaDetalle: linea.idVentaDetalle,
    idMovimientoCinta: linea.idMovimientoCinta,
    cascoDe: linea.cascoDe,
  }
}
