import { asignarNumero, buscarLocalId } from '#data/database/ids'
import { diceNo, leerNumero, leerObjetos, leerTexto } from '#data/database/valores'
import type { TasaIva } from '../price/precioConIva'
import { precioSinRedondeo } from '../price/precioConIva'

type Json = Record<string, unknown>

/** A product in a kit. */
interface KitItem {
  readonly idArticulo: number
  readonly cantidad: number
  readonly costoUnitario: number
  readonly orden: number
  readonly nombreArticulo: string
  readonly skuArticulo: string
  readonly skuProveedorArticulo: string
  /** As its row has it, with what only others read in it. */
  readonly fila?: Json
}

/** Several products that are sold as one line. */
export interface Kit {
  readonly idKit?: number
  readonly nombreKit: string
  readonly sku: string
  readonly skuProveedor: string
  readonly claveProdServ: string
  readonly claveUnidad: string
  readonly objetoImp: string
  readonly precioVenta: number
  /** Its own VAT; without one that of its parts. */
  readonly tasaIva?: TasaIva
  readonly descripcionCotizacion: string
  readonly lineaFactura: string
  readonly notas: string
  /** Not sold at the till. */
  readonly oculto: boolean
  readonly totalItems: number
  readonly items: readonly KitItem[]
}

export const kitAFila = (kit: Kit): Json => ({
  nombre: kit.nombreKit,
  sku: kit.sku,
  precio: kit.precioVenta,
  descripcion: kit.descripcionCotizacion,
  activo: !kit.oculto,
  componentes: kit.items.map(({ idArticulo, cantidad, nombreArticulo, fila }) => ({
    ...fila,
    id_producto: buscarLocalId('articulo', idArticulo) ?? null,
    cantidad,
    // For when it is no longer in the catalogue.
    ...(nombreArticulo && { nombre: nombreArticulo }),
  })),
})

/** From a row of the cloud table "kits". */
export function leerKitFila(fila: Json): Kit {
  const items = leerObjetos(fila.componentes).map((componente, orden) => ({
    idArticulo: asignarNumero('articulo', leerTexto(componente.id_producto)),
    cantidad: leerNumero(componente.cantidad),
    costoUnitario: 0,
    orden,
    nombreArticulo: leerTexto(componente.nombre).trim(),
    skuArticulo: '',
    skuProveedorArticulo: '',
    fila: componente,
  }))
  return {
    idKit: asignarNumero('kit', leerTexto(fila.id)),
    nombreKit: leerTexto(fila.nombre).trim(),
    sku: leerTexto(fila.sku).trim(),
    skuProveedor: '',
    claveProdServ: '',
    claveUnidad: 'H87',
    objetoImp: '02',
    precioVenta: precioSinRedondeo(leerNumero(fila.precio)),
    descripcionCotizacion: leerTexto(fila.descripcion).trim(),
    lineaFactura: '',
    notas: '',
    oculto: diceNo(fila.activo) || fila.borrado_en != null,
    totalItems: items.length,
    items,
  }
}
