/*
 * Converts kits between the JSON form, the Kit used by the program and the rows of a cloud table.
 * Both readers build on the same item reader, and the row reader also starts from an empty JSON
 * kit, so a default changed there changes for rows as well. Rows name products by UUID and the
 * program by number, which is why the row functions go through the id table.
 */
import { asignarNumero, buscarLocalId } from '#data/database/ids'
import { leerIdEntero, leerObjetos, leerRealFlexible, leerTexto, textoONulo } from '#data/database/valores'

/** A product in a kit. */
export interface KitItem {
  readonly idKitItem?: number
  readonly idKit?: number
  readonly idArticulo: number
  readonly cantidad: number
  readonly costoUnitario: number
  readonly orden: number
  /**
   * This and the two SKUs below describe the product, not the kit; they are read from JSON but
   * left out by both writers.
   */
  readonly nombreArticulo: string
  readonly skuArticulo: string
  readonly skuProveedorArticulo: string
}

/** Several products that are sold as one line. */
export interface Kit {
  readonly idKit?: number
  readonly idEmpresa?: number
  readonly nombreKit: string
  readonly sku: string
  readonly skuProveedor: string
  readonly claveProdServ: string
  readonly claveUnidad: string
  readonly objetoImp: string
  readonly precioVenta: number
  readonly descripcionCotizacion: string
  readonly descripcionComponentes?: string
  readonly lineaFactura: string
  readonly notas: string
  /** "S" for a kit that is deleted or switched off, else "N". */
  readonly eliminado: string
  /**
   * Taken from the JSON where it is given, so it can differ from the length of the items; counted
   * only when it is missing, and for rows.
   */
  readonly totalItems: number
  readonly items: readonly KitItem[]
}

type Json = Record<string, unknown>

/**
 * Missing or unreadable amounts become 0.
 */
const numero = (valor: unknown) => leerRealFlexible(valor) ?? 0
/**
 * Keeps a missing id undefined instead of 0, so that it disappears when the kit is turned into
 * text.
 */
const entero = (valor: unknown) => (valor == null ? undefined : leerIdEntero(valor))

const leerKitItemJson = (json: Json): KitItem => ({
  idKitItem: entero(json.idKitItem),
  idKit: entero(json.idKit),
  idArticulo: leerIdEntero(json.idArticulo),
  cantidad: numero(json.cantidad),
  costoUnitario: numero(json.costoUnitario),
  orden: leerIdEntero(json.orden),
  nombreArticulo: leerTexto(json.nombreArticulo),
  skuArticulo: leerTexto(json.skuArticulo),
  skuProveedorArticulo: leerTexto(json.skuProveedorArticulo),
})

/**
 * The defaults for unit, tax object and deletion mark apply to null or missing values only; an
 * empty string is kept as it came.
 */
export function leerKitJson(json: Json): Kit {
  // Entries that aren't objects are dropped here, before they are counted.
  const items = leerObjetos(json.items).map(leerKitItemJson)
  return {
    idKit: entero(json.idKit),
    idEmpresa: entero(json.idEmpresa),
    nombreKit: leerTexto(json.nombreKit),
    sku: leerTexto(json.sku),
    skuProveedor: leerTexto(json.skuProveedor),
    claveProdServ: leerTexto(json.claveProdServ),
    claveUnidad: leerTexto(json.claveUnidad ?? 'H87'),
    objetoImp: leerTexto(json.objetoImp ?? '02'),
    precioVenta: numero(json.precioVenta),
    descripcionCotizacion: leerTexto(json.descripcionCotizacion),
    descripcionComponentes: textoONulo(json.descripcionComponentes),
    lineaFactura: leerTexto(json.lineaFactura),
    notas: leerTexto(json.notas),
    eliminado: leerTexto(json.eliminado ?? 'N'),
    totalItems: entero(json.totalItems) ?? items.length,
    items,
  }
}

/** What the cloud stores of a kit; what is missing stays out when this becomes text. */
export const kitAJson = ({ eliminado, totalItems, ...kit }: Kit) => ({
  ...kit,
  lineaFactura: textoONulo(kit.lineaFactura),
  items: kit.items.map(({ nombreArticulo, skuArticulo, skuProveedorArticulo, ...item }) => item),
})

/**
 * Only the product and its quantity are written for a component. The order is that of the array,
 * not of the field "orden", and the reader numbers them by position again. A product without a
 * known UUID is written as null.
 */
export const kitAFila = (kit: Kit): Json => ({
  nombre: kit.nombreKit,
  sku: kit.sku,
  precio: kit.precioVenta,
  descripcion: kit.descripcionCotizacion,
  activo: kit.eliminado !== 'S',
  componentes: kit.items.map(({ idArticulo, cantidad }) => ({
    id_producto: buscarLocalId('articulo', idArticulo) ?? null,
    cantidad,
  })),
})

/** From a row of the cloud table "kits". */
export function leerKitFila(fila: Json): Kit {
  // An item read from nothing supplies the zeros and empty texts. Its two ids are taken out so
  // that items from a row don't carry those keys at all.
  const { idKitItem, idKit, ...sinIds } = leerKitItemJson({})
  const items = leerObjetos(fila.componentes).map((componente, orden) => ({
    ...sinIds,
    idArticulo: asignarNumero('articulo', leerTexto(componente.id_producto)),
    cantidad: numero(componente.cantidad),
    orden,
  }))
  // Whatever the row has no column for, such as the unit key and the tax object, keeps the default
  // of an empty JSON kit.
  return {
    ...leerKitJson({}),
    idKit: asignarNumero('kit', leerTexto(fila.id)),
    nombreKit: leerTexto(fila.nombre).trim(),
    sku: leerTexto(fila.sku).trim(),
    precioVenta: numero(fila.precio),
    descripcionCotizacion: leerTexto(fila.descripcion).trim(),
    eliminado: fila.activo === false || fila.borrado_en != null ? 'S' : 'N',
    totalItems: items.length,
    items,
  }
}
