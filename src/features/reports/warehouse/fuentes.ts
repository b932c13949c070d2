/** What the books tell of the goods, for the reports of the warehouse. */
import type { Articulo } from '#business/article/Articulo'
import { precioConIva } from '#business/price/precioConIva'
import { exigirBase } from '#data/database/BaseLocal'
import { redondear2 } from '#data/database/valores'
import type { DiasVendidos } from '#features/sales/LineasVendidas'
import { buscar } from '#registry'
import { fechaIso } from '#ui/text/formato'

export const SIN_DEPARTAMENTO = 'Sin departamento'
export const departamentoDe = ({ nombreDepartamento }: Pick<Articulo, 'nombreDepartamento'>): string =>
  nombreDepartamento?.trim() || SIN_DEPARTAMENTO

/** A product as a line of a report: its stock, and what that is worth. */
export const filaArticulo = (articulo: Articulo, stock = articulo.stock) => ({
  idUuid: articulo.idUuid,
  sku: articulo.sku,
  nombre: articulo.nombre,
  departamento: departamentoDe(articulo),
  ubicacion: articulo.ubicacion,
  stock,
  minimo: articulo.stockMinimo,
  costo: articulo.precioCompra,
  precio: precioConIva(articulo.precioVenta),
  valorCosto: redondear2(stock * articulo.precioCompra),
  valorVenta: redondear2(stock * precioConIva(articulo.precioVenta)),
})
export type FilaArticulo = ReturnType<typeof filaArticulo>

/** All goods that have a stock, by name; those of one department where it is named. */
export const mercancia = (departamento = ''): Articulo[] =>
  buscar('ListaArticulos')
    .todos.filter(uno => !uno.esServicio && (!departamento || departamentoDe(uno) === departamento))
    .sort((uno, otro) => uno.nombre.localeCompare(otro.nombre, 'es'))

/** What there was of each product when a day ended, by its UUID. What was cancelled later was still there. */
export async function existenciasAl(dia: Date): Promise<ReadonlyMap<string, number>> {
  const fin = new Date(dia.getFullYear(), dia.getMonth(), dia.getDate() + 1).toISOString()
  const filas = await exigirBase().consultar<{ de: string; stock: number }>(
    `SELECT de, ROUND(SUM(cantidad * iif(anulado IS NULL, vale, anulado >= ?)), 6) stock
     FROM libro WHERE cuenta = 'articulo' AND julianday(fecha) < julianday(?) GROUP BY de`,
    [fin, fin],
  )
  return new Map(filas.map(({ de, stock }) => [de, stock]))
}

export interface CambioPrecio {
  readonly fecha: string
  readonly tipo: 'Costo' | 'Precio venta'
  readonly articulo: string
  readonly antes: number
  readonly ahora: number
}

/** Each price and cost that was changed in these days, the newest first. */
export async function cambiosDePrecio({ desde, hasta }: DiasVendidos): Promise<CambioPrecio[]> {
  const filas = await exigirBase().consultar<Record<string, string | number | null>>(
    `SELECT json ->> '$.fecha' fecha, json ->> '$.id_producto' articulo, json ->> '$.precio_anterior' precioAntes,
       json ->> '$.precio' precio, json ->> '$.costo_anterior' costoAntes, json ->> '$.costo' costo
     FROM sync_hecho WHERE tabla = 'historial_precios' AND borradoEn IS NULL
       AND date(json ->> '$.fecha', 'localtime') BETWEEN ? AND ? ORDER BY 1 DESC`,
    [fechaIso(desde), fechaIso(hasta)],
  )
  return filas.flatMap(fila => {
    const comun = { fecha: String(fila.fecha), articulo: String(fila.articulo ?? '') }
    const cambio = (tipo: CambioPrecio['tipo'], antes: number, ahora: number): CambioPrecio[] =>
      Math.abs(antes - ahora) < 0.005
        ? []
        : [{ ...comun, tipo, antes: redondear2(antes), ahora: redondear2(ahora) }]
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

/** In the order in which each group first comes up. */
export function agruparPor<T, K>(todos: readonly T[], claveDe: (uno: T) => K): Map<K, T[]> {
  const grupos = new Map<K, T[]>()
  for (const uno of todos) {
    const grupo = grupos.get(claveDe(uno))
    if (grupo) grupo.push(uno)
    else grupos.set(claveDe(uno), [uno])
  }
  return grupos
}
