/** What the books tell of the goods, for the reports of the warehouse. */

import type { Articulo } from '#business/article/Articulo'
import { articuloDeTalla } from '#business/article/articuloDeTalla'
import { codigoEnLista } from '#business/article/codigoEnLista'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { conCostoDeHoy } from '#business/goods/costoConsignado'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { type Lote, saldarLotes } from '#business/goods/Lote'
import { cargarLotes, hayLotes } from '#business/goods/tomarDeLotes'
import { precioConIva } from '#business/price/precioConIva'
import { exigirBase } from '#data/database/BaseLocal'
import { enMapa } from '#data/database/enMapa'
import { esCompra } from '#data/database/indices'
import { sumarDias } from '#data/database/tiempo'
import { redondear2, redondear3, redondear4, redondear6 } from '#data/database/valores'
import { existenciasDeTodas } from '#data/ledger/existenciasDeTodas'
import { nombreConClave } from '#features/autoparts/nombreConClave'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { compararNombres } from '#ui/text/compararNombres'
import { articulosPorNombre } from './articulosPorNombre'
import type { Preguntado } from './ParametrosReporte'

export const SIN_DEPARTAMENTO = 'Sin departamento'
export const departamentoDe = ({ nombreDepartamento }: Pick<Articulo, 'nombreDepartamento'>): string =>
  nombreDepartamento?.trim() || SIN_DEPARTAMENTO

/** Products that are out of the catalogue, by UUID: what was sold of them, and what they cost once, is still theirs. */
export type Eliminados = ReadonlyMap<string, Articulo>
export const leerEliminados = async (): Promise<Eliminados> =>
  new Map((await obtenerServicioArticulos().eliminados()).map(uno => [uno.idUuid, uno]))

/** What there is left of the batches of a product or size, of so many pieces in all. */
type LotesDe = (articulo: Articulo, stock: number) => readonly Lote[]
const SIN_LOTES: LotesDe = () => []

/** In this branch, or by how many are left of each elsewhere or on another day. */
export async function leerLotes(quedan?: ReadonlyMap<string, number>): Promise<LotesDe> {
  if (!hayLotes()) return SIN_LOTES
  const lista = obtenerLotes()
  await cargarLotes()
  if (!lista.todos.length) return SIN_LOTES
  const deTalla = agruparPor(
    lista.todos.filter(({ variante }) => variante),
    ({ variante }) => variante,
  )
  return ({ idUuid }, stock) => {
    const suyos = deTalla.get(idUuid) ?? lista.por('articulo', idUuid)
    if (!suyos.length) return suyos
    return saldarLotes(
      quedan ? suyos.map(lote => ({ ...lote, existencia: quedan.get(lote.idUuid) ?? 0 })) : suyos,
      stock,
    )
  }
}

const sumarLotes = (lotes: readonly Lote[], cuanto: (lote: Lote) => number) =>
  lotes.reduce((suma, lote) => suma + cuanto(lote), 0)

/** What so many pieces had cost, and which of them aren't the shop's: each batch knows it. */
function valorEnLotes({ precioCompra }: Articulo, stock: number, lotes: readonly Lote[]) {
  const ajenos = lotes.filter(({ idConsignacion }) => idConsignacion)
  const propios = lotes.filter(({ idConsignacion, costoUnitario }) => !idConsignacion && costoUnitario)
  const consignadas = redondear6(sumarLotes(ajenos, ({ existencia }) => existencia))
  const propias = redondear6(stock - consignadas)
  const otroCosto = sumarLotes(propios, lote => lote.existencia * (lote.costoUnitario - precioCompra))
  const valorCosto = redondear2(propias * precioCompra + otroCosto)
  return {
    propias,
    valorCosto,
    // Of several at different costs that in the middle.
    costo: propias ? redondear4(valorCosto / propias) : precioCompra,
    consignadas,
    valorConsignado: redondear2(
      sumarLotes(ajenos, lote => lote.existencia * conCostoDeHoy(lote).costoUnitario),
    ),
  }
}

/**
 * A product as a line of a report: its stock, and what that is worth. What a producer left to be sold isn't the shop's: it stands apart,
 * at what he would get for it.
 */
export function filaArticulo(articulo: Articulo, cuenta = articulo.stock, lotesDe = SIN_LOTES) {
  const { precioCompra } = articulo
  // The ledger keeps what was sold for an amount finer than anybody weighs it.
  const stock = redondear3(cuenta)
  const precio = precioConIva(articulo.precioVenta)
  // Pieces that were sold before anybody noted that they had come are worth nothing, not less than that.
  const hay = Math.max(0, stock)
  const lotes = hay ? lotesDe(articulo, stock) : []
  const valor = lotes.length
    ? valorEnLotes(articulo, stock, lotes)
    : {
        propias: stock,
        valorCosto: redondear2(hay * precioCompra),
        costo: precioCompra,
        consignadas: 0,
        valorConsignado: 0,
      }
  return {
    idUuid: articulo.idUuid,
    sku: codigoEnLista(articulo),
    nombre: nombreConClave(articulo),
    departamento: departamentoDe(articulo),
    ubicacion: articulo.ubicacion,
    stock,
    minimo: articulo.stockMinimo,
    precio,
    valorVenta: redondear2(Math.max(0, valor.propias) * precio),
    propias: valor.propias,
    valorCosto: valor.valorCosto,
    costo: valor.costo,
    consignadas: valor.consignadas,
    valorConsignado: valor.valorConsignado,
    /** For whoever asks when it was last sold. A member that is added later takes longer than all of these. */
    ultima: undefined as string | undefined,
  }
}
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

/**
 * What the pieces of sizes with a price or cost of their own are worth beside what they were counted for. `existencias` tells how many
 * there are of each: where it is missing, in all branches.
 */
export async function valorDeTallas(
  existencias?: (variante: VarianteProducto) => number,
): Promise<(fila: FilaArticulo, articulo: Articulo, enLotes: boolean) => FilaArticulo> {
  const lista = obtenerListaVariantes()
  if (moduloEnUso('variantes')) await lista.carga
  const propias = moduloEnUso('variantes') ? lista.todos.filter(({ precio, costo }) => precio || costo) : []
  if (!propias.length) return fila => fila
  const todas = existencias ? undefined : await existenciasDeTodas('variante')
  const hay = existencias ?? (({ idUuid }) => todas?.get(idUuid) ?? 0)
  const deArticulo = agruparPor(propias, ({ idProducto }) => idProducto)
  return (fila, articulo, enLotes) => {
    const suyas = deArticulo.get(articulo.idUuid)
    if (!suyas || fila.stock <= 0) return fila
    const mas = (valor: (una: Articulo) => number) =>
      suyas.reduce((suma, variante) => {
        const piezas = Math.max(0, hay(variante))
        return suma + piezas * (valor(articuloDeTalla(articulo, variante)) - valor(articulo))
      }, 0)
    const valorVenta = redondear2(fila.valorVenta + mas(una => precioConIva(una.precioVenta)))
    // A batch knows what its pieces had cost.
    if (enLotes) return { ...fila, valorVenta }
    const valorCosto = redondear2(fila.valorCosto + mas(una => una.precioCompra))
    return { ...fila, valorVenta, valorCosto, costo: redondear4(valorCosto / fila.stock) }
  }
}

/** All that lies in the shop, in whatever branch, and what it is worth. */
export async function valorizadas(cuales: Cuales = {}): Promise<FilaArticulo[]> {
  await buscar('ListaArticulos').carga
  const hay = await existenciasDeTodas(cuales.talla || cuales.color ? 'variante' : 'articulo')
  const lotesDe = await leerLotes(hayLotes() ? await existenciasDeTodas('lote') : undefined)
  const conTallas = cuales.talla || cuales.color ? undefined : await valorDeTallas()
  const filas: FilaArticulo[] = []
  // One look for each: there may be 50,000.
  for (const uno of mercancia(cuales)) {
    const stock = hay.get(uno.idUuid) ?? 0
    if (stock <= 0) continue
    const fila = filaArticulo(uno, stock, lotesDe)
    filas.push(conTallas?.(fila, uno, lotesDe(uno, stock).length > 0) ?? fila)
  }
  return filas
}

export const MS_DIA = 86_400_000

/** How the UUIDs begin that were made from then on. */
const uuidDesde = (fecha: Date) => (+fecha).toString(16).padStart(12, '0').replace(/^.{8}/, '$&-')

/**
 * What there was of each product when a day ended, by its UUID: what there is now, less what has come since. What was
 * cancelled later was still there.
 */
export async function existenciasAl(
  dia: Date,
  cuenta: 'articulo' | 'variante' | 'lote' = 'articulo',
): Promise<ReadonlyMap<string, number>> {
  const siguiente = sumarDias(dia, 1)
  if (siguiente > new Date()) return existenciasDeTodas(cuenta)
  const hoy = await existenciasDeTodas(cuenta)
  const fin = siguiente.toISOString()
  // Only near that moment it matters how a date is written.
  const [antes, despues] = [-1, 1].map(dias =>
    new Date(+siguiente + dias * MS_DIA).toISOString().slice(0, 10),
  )
  const base = exigirBase()
  const leyendo = enMapa<number>(
    (...consulta) => base.resumir(...consulta),
    `SELECT s.de clave, ROUND(s.suma + ifnull(d.cambio, 0) + TOTAL(l.cantidad * (
       iif(l.fecha < ? AND julianday(l.fecha) < julianday(?), iif(l.anulado IS NULL, l.vale, l.anulado >= ?), 0) - l.vale)), 6) valor
     FROM libro_sumas s LEFT JOIN (
       SELECT de, SUM(cambio) cambio FROM (
         SELECT de, cantidad * (1 - vale) cambio FROM libro INDEXED BY idx_libro_anulado
         WHERE cuenta = '${cuenta}' AND anulado >= ? AND fecha < ?
         UNION ALL
         -- Goods whose invoice bears an earlier day hadn't come by then: their lines tell when they were received.
         SELECT de, -cantidad * iif(anulado IS NULL, vale, anulado >= ?) FROM libro INDEXED BY idx_libro_compra
         WHERE ${esCompra} AND id >= ? AND substr(id, 15, 1) = '7' AND julianday(fecha) < julianday(?)
       ) GROUP BY de
     ) d ON d.de = s.de
     LEFT JOIN libro l INDEXED BY idx_libro_cuentas ON l.de = s.de AND l.cuenta = '${cuenta}' AND l.fecha >= ?
     WHERE s.cuenta = '${cuenta}' GROUP BY s.de HAVING count(l.fecha) > 0 OR d.cambio IS NOT NULL`,
    [despues!, fin, fin, fin, antes!, fin, uuidDesde(siguiente), fin, antes!],
  )
  // As it was when the question left: what is sold while the database looks for the answer is in neither.
  const hay = new Map(hoy)
  for (const [uuid, stock] of await leyendo) hay.set(uuid, stock)
  return hay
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
