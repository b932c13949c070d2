/** What the books tell of the goods, for the reports of the warehouse. */
import type { Articulo } from '#business/article/Articulo'
import { articuloDeTalla } from '#business/article/articuloDeTalla'
import { precioConIva } from '#business/price/precioConIva'
import { exigirBase } from '#data/database/BaseLocal'
import { esCompra } from '#data/database/indices'
import { redondear2 } from '#data/database/valores'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { buscar } from '#registry'
import { compararNombres } from '#ui/text/compararNombres'
import { articulosPorNombre } from './articulosPorNombre'
import type { Preguntado } from './ParametrosReporte'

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
export const deAnaquel = (departamento = ''): Articulo[] =>
  articulosPorNombre().filter(
    uno => !uno.esServicio && (!departamento || departamentoDe(uno) === departamento),
  )

export const porNombre = (uno: { nombre: string }, otro: { nombre: string }) =>
  compararNombres(uno.nombre, otro.nombre)

/** Which goods a report is about. */
export type Cuales = Partial<Pick<Preguntado, 'departamento' | 'talla' | 'color'>>

/** Of a size or colour only its own pieces count. */
function enTalla(articulos: readonly Articulo[], talla: string, color: string): Articulo[] {
  const es = (texto: string, pedido: string) =>
    !pedido || texto.trim().toUpperCase() === pedido.trim().toUpperCase()
  return articulos.flatMap(articulo =>
    obtenerListaVariantes()
      .deArticulo(articulo.idUuid)
      .filter(variante => es(variante.talla, talla) && es(variante.color, color))
      .map(variante => articuloDeTalla(articulo, variante)),
  )
}

/** The same by name. */
export function mercancia({ departamento, talla = '', color = '' }: Cuales): Articulo[] {
  const articulos = deAnaquel(departamento)
  // Each size has a name of its own.
  return talla || color ? enTalla(articulos, talla, color).sort(porNombre) : articulos
}

/** What there is of each product in all branches together, by its UUID: that is what the business owns. */
export async function existenciasDeTodas(cuenta = 'articulo'): Promise<ReadonlyMap<string, number>> {
  const filas = await exigirBase().consultar<{ de: string; suma: number }>(
    'SELECT de, suma FROM libro_sumas WHERE cuenta = ?',
    [cuenta],
  )
  return new Map(filas.map(({ de, suma }) => [de, suma]))
}

/** All that the business owns, wherever it lies, and what it is worth. */
export async function valorizadas(cuales: Cuales = {}): Promise<FilaArticulo[]> {
  await buscar('ListaArticulos').carga
  const hay = await existenciasDeTodas(cuales.talla || cuales.color ? 'variante' : 'articulo')
  return mercancia(cuales)
    .map(uno => filaArticulo(uno, hay.get(uno.idUuid) ?? 0))
    .filter(({ stock }) => stock > 0)
}

export const MS_DIA = 86_400_000

/** How the UUIDs begin that were made from then on. */
const uuidDesde = (fecha: Date) => (+fecha).toString(16).padStart(12, '0').replace(/^.{8}/, '$&-')

/**
 * What there was of each product when a day ended, by its UUID: what there is now, less what has come since. What was
 * cancelled later was still there.
 */
export async function existenciasAl(dia: Date): Promise<ReadonlyMap<string, number>> {
  const siguiente = new Date(dia.getFullYear(), dia.getMonth(), dia.getDate() + 1)
  if (siguiente > new Date()) return existenciasDeTodas()
  const fin = siguiente.toISOString()
  // Only near that moment it matters how a date is written.
  const [antes, despues] = [-1, 1].map(dias =>
    new Date(+siguiente + dias * MS_DIA).toISOString().slice(0, 10),
  )
  const estaba = 'iif(anulado IS NULL, vale, anulado >= ?)'
  const filas = await exigirBase().resumir<{ de: string; stock: number }>(
    `SELECT s.de, ROUND(s.suma + ifnull(cambio, 0) + ifnull((
       SELECT SUM(cantidad * (iif(fecha < ? AND julianday(fecha) < julianday(?), ${estaba}, 0) - vale))
       FROM libro INDEXED BY idx_libro_cuentas WHERE de = s.de AND cuenta = 'articulo' AND fecha >= ?), 0), 6) stock
     FROM libro_sumas s LEFT JOIN (
       SELECT de, SUM(cambio) cambio FROM (
         SELECT de, cantidad * (1 - vale) cambio FROM libro INDEXED BY idx_libro_anulado
         WHERE cuenta = 'articulo' AND anulado >= ? AND fecha < ?
         UNION ALL
         -- Goods whose invoice bears an earlier day hadn't come by then: their lines tell when they were received.
         SELECT de, -cantidad * ${estaba} FROM libro INDEXED BY idx_libro_compra
         WHERE ${esCompra} AND id >= ? AND substr(id, 15, 1) = '7' AND julianday(fecha) < julianday(?)
       ) GROUP BY de
     ) d ON d.de = s.de WHERE s.cuenta = 'articulo'`,
    [despues!, fin, fin, antes!, fin, antes!, fin, uuidDesde(siguiente), fin],
  )
  return new Map(filas.map(({ de, stock }) => [de, stock]))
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
