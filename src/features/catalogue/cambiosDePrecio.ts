/*
 * Turns the price history kept in `sync_hecho` into single changes that can be listed. One record
 * can give two entries, one or none, since price and cost are compared separately. Sale prices
 * come out with tax, costs as they were recorded.
 */
import { precioConIva } from '#business/price/precioConIva'
import { exigirBase } from '#data/database/BaseLocal'
import { mismoPrecio } from '#data/database/valores'
import { fechaIso } from '#ui/text/formato'

export interface CambioPrecio {
  readonly fecha: string
  readonly tipo: 'Costo' | 'Precio venta'
  readonly articulo: string
  /** Of one size or colour alone: its UUID. */
  readonly variante?: string
  readonly antes: number
  readonly ahora: number
}

interface QueCambios {
  /** Of this product only. */
  articulo?: string
  /** In these days only. */
  dias?: { readonly desde: Date; readonly hasta: Date }
}

/** Each price and cost that was changed, here or at another station, the newest first. */
export async function cambiosDePrecio({ articulo, dias }: QueCambios): Promise<CambioPrecio[]> {
  // Each optional filter adds its placeholders and its values under the same condition and in the
  // same order, product before days; changing one side alone would bind values to the wrong place.
  // Both end days are included, and days are those of the device's time zone.
  const filas = await exigirBase().consultar<Record<string, string | number | null>>(
    `SELECT json ->> '$.fecha' fecha, json ->> '$.id_producto' articulo, json ->> '$.id_variante' variante,
       json ->> '$.precio_anterior' precioAntes,
       json ->> '$.precio' precio, json ->> '$.costo_anterior' costoAntes, json ->> '$.costo' costo
     FROM sync_hecho WHERE tabla = 'historial_precios' AND borradoEn IS NULL
       ${articulo ? "AND json ->> '$.id_producto' = ?" : ''}
       ${dias ? "AND date(json ->> '$.fecha', 'localtime') BETWEEN ? AND ?" : ''} ORDER BY 1 DESC`,
    [...(articulo ? [articulo] : []), ...(dias ? [fechaIso(dias.desde), fechaIso(dias.hasta)] : [])],
  )
  return filas.flatMap(fila => {
    const comun = {
      fecha: String(fila.fecha),
      articulo: String(fila.articulo ?? ''),
      ...(fila.variante && { variante: String(fila.variante) }),
    }
    // Gives a list so that an unchanged amount simply vanishes when spread below.
    const cambio = (tipo: CambioPrecio['tipo'], antes: number, ahora: number): CambioPrecio[] =>
      mismoPrecio(antes, ahora) ? [] : [{ ...comun, tipo, antes, ahora }]
    // A missing earlier price is taken as the new one, so no change shows. A missing earlier cost
    // counts as 0, so a first cost of 5 appears as 0 to 5.
    return [
      ...cambio(
        'Precio venta',
        precioConIva(Number(fila.precioAntes ?? fila.precio)),
        precioConIva(Number(fila.precio)),
      ),
      ...(fila.costo === null ? [] : cambio('Costo', Number(fila.costoAntes ?? 0), Number(fila.costo))),
    ]
  })
}
