import { devueltoEnDias } from '#business/document/conVentas'
import { esGasto } from '#business/drawer/categoriasGasto'
import { exigirBase } from '#data/database/BaseLocal'
import { deConteo, esPerdida, perdonado as esPerdonado, perdonadoAqui } from '#data/database/indices'
import { redondear2 } from '#data/database/valores'
import { obtenerAcreedores } from '#features/accounts/puertas'
import { TRASPASO } from '#features/accounts/traspaso'
import { comisionesDeConsignacion } from '#features/modules/consignment/puertas'
import {
  type DiasVendidos,
  obtenerLineasVendidas,
  type SumaVendida,
  utilidadDe,
} from '#features/sales/LineasVendidas'
import { buscar } from '#registry'
import { fechaIso } from '#ui/text/formato'
import { gananciaEnCintas } from './gananciaEnCintas'
import { parteSinIva } from './parteSinIva'
import { perdonadoEnCintas } from './perdonadoEnCintas'

interface GastoPorCategoria {
  readonly categoria: string
  readonly monto: number
  /** For what, as far as somebody wrote it down; the largest first. */
  readonly conceptos: readonly { readonly concepto: string; readonly monto: number }[]
}

/** What was earned in some days, from what customers paid down to what is left. */
export interface EstadoResultados extends DiasVendidos {
  readonly vendido: number
  readonly iva: number
  readonly costo: number
  /** What exchanges and returns brought or cost, goods and money together, without VAT. */
  readonly cambios: number
  /** Of sales, once `cambios` are in it. */
  readonly bruta: number
  /** Earned by goods that customers took on their tapes. */
  readonly cintas: number
  /** Deposits of those who never came for their goods. */
  readonly retenido: number
  /** Part of the gross profit: earned by goods that producers left here. */
  readonly comisiones: number
  /** Goods that were lost, stolen or spoilt, at what they had cost. */
  readonly merma: number
  /** Goods that counts missed more than they found, at their cost: a first count corrects books, so it is only told. */
  readonly faltoEnConteos: number
  readonly gastos: number
  /** Paid to others than suppliers for what the shop owed them: a loan, or rent that nobody noted as an expense. Not taken off. */
  readonly deudasPagadas: number
  /** Taken off credit notes after they were sold, without any money; without VAT, as the profit. */
  readonly perdonado: number
  readonly neta: number
  /** Sold below the price list. */
  readonly descuentos: number
  /** Paid without VAT for goods of which nobody knows the cost: the profit is too high by what they had cost. */
  readonly sinCosto: number
  readonly porDia: readonly SumaVendida[]
  /** What each day earned, by sales and on tapes, before all that is taken off it. */
  readonly ganancias: ReadonlyMap<string, number>
  /** Those that brought in most, less what came back of them. */
  readonly productos: readonly SumaVendida[]
  readonly porCategoria: readonly GastoPorCategoria[]
}

const PRODUCTOS = 20

/** Local days. */
const entre = (fecha: string) => `date(${fecha}, 'localtime') BETWEEN ? AND ?`

/** Expenses of this till and the others, each once; what goes back to customers is none. */
const GASTOS = `SELECT coalesce(nullif(trim(categoria), ''), 'Otros') categoria, trim(coalesce(concepto, '')) concepto,
    sum(monto) monto FROM (
    SELECT id, json ->> '$.categoria' categoria, json ->> '$.concepto' concepto, json ->> '$.monto' monto FROM sync_hecho
      WHERE tabla = 'movimientos_caja' AND borradoEn IS NULL AND json ->> '$.tipo' = 'salida'
        AND ${entre("json ->> '$.fecha_movimiento'")}
    UNION ALL
    SELECT uuid, payloadJson ->> '$.categoria', payloadJson ->> '$.concepto', payloadJson ->> '$.monto'
      FROM caja_mov_local INDEXED BY idx_caja_mov_salida
      WHERE tipo = 'salida' AND json_valid(payloadJson)
        AND coalesce(date(payloadJson ->> '$.fecha_movimiento', 'localtime'), date(createdAt)) BETWEEN ? AND ?
        AND uuid NOT IN (SELECT id FROM sync_hecho WHERE tabla = 'movimientos_caja'))
  GROUP BY 1, 2`

const MERMA = `SELECT de, -sum(cantidad) cantidad, -sum(cantidad * costo) costo, -sum(iif(costo IS NULL, cantidad, 0)) sinCosto
  FROM libro INDEXED BY idx_libro_perdida WHERE ${esPerdida} AND vale = 1 AND ${entre('fecha')} GROUP BY de`

/** Discounts and adjustments of notes; one that only moved to the tape is still owed. Of tapes: `perdonadoEnCintas`. */
const PERDONADO = `SELECT documento venta, -sum(cantidad) monto FROM libro
  WHERE id IN (SELECT uuid FROM abono_local WHERE ${perdonadoAqui}
      AND coalesce(payloadJson ->> '$.body.motivoAjuste', '') <> '${TRASPASO}' AND payloadJson ->> '$.body.neutro' IS NULL
    UNION SELECT id FROM sync_hecho INDEXED BY idx_sync_hecho_ajustado WHERE ${esPerdonado}
      AND coalesce(json ->> '$.nota', '') <> '${TRASPASO}' AND json ->> '$.neutro' IS NULL)
    AND cuenta = 'cliente' AND vale = 1 AND documento IS NOT NULL AND ${entre('fecha')} GROUP BY documento`

async function leerConteos(dias: readonly string[]): Promise<number> {
  const [fila] = await exigirBase().resumir<{ falto: number | null }>(
    `SELECT -sum(cantidad * costo) falto FROM libro INDEXED BY idx_libro_conteo
     WHERE ${deConteo} AND vale = 1 AND ${entre('fecha')}`,
    [...dias],
  )
  return redondear2(Math.max(0, fila?.falto ?? 0))
}

const RETENIDO = `SELECT sum(json ->> '$.retenido') retenido FROM sync_hecho
  WHERE tabla = 'movimientos_caja' AND borradoEn IS NULL AND json ->> '$.retenido' IS NOT NULL
    AND ${entre("json ->> '$.fecha_movimiento'")}`

async function leerRetenido(dias: readonly string[]): Promise<number> {
  const [fila] = await exigirBase().resumir<{ retenido: number | null }>(RETENIDO, [...dias])
  return redondear2(fila?.retenido ?? 0)
}

async function leerPerdonado(dias: readonly [string, string]): Promise<number> {
  const filas = await exigirBase().resumir<{ venta: string; monto: number }>(PERDONADO, [...dias])
  const parte = await parteSinIva(filas.map(({ venta }) => venta))
  const deNotas = filas.reduce((suma, { venta, monto }) => suma + monto * parte(venta), 0)
  return redondear2(deNotas + (await perdonadoEnCintas(dias)))
}

const PAGADO = `SELECT -sum(cantidad) pagado FROM libro INDEXED BY idx_libro_proveedor
  WHERE cuenta = 'proveedor' AND vale = 1 AND cantidad < 0 AND tipo IN ('PAGO', 'ABONO') AND ${entre('fecha')}
    AND de IN (SELECT value FROM json_each(?))`

async function leerDeudasPagadas(dias: readonly string[]): Promise<number> {
  const acreedores = obtenerAcreedores()
  await acreedores.carga
  const [fila] = await exigirBase().resumir<{ pagado: number | null }>(PAGADO, [
    ...dias,
    JSON.stringify(acreedores.todos.map(({ idUuid }) => idUuid)),
  ])
  return redondear2(fila?.pagado ?? 0)
}

async function leerMerma(dias: readonly string[]): Promise<number> {
  const filas = await exigirBase().resumir<{ de: string; costo: number | null; sinCosto: number }>(
    MERMA,
    dias,
  )
  const articulos = buscar('ListaArticulos')
  // Older losses kept no cost: today's is the best there is.
  const costoDe = (uuid: string) => articulos.porUuid(uuid)?.precioCompra ?? 0
  return redondear2(
    filas.reduce((suma, { de, costo, sinCosto }) => suma + (costo ?? 0) + sinCosto * costoDe(de), 0),
  )
}

/** Since its first day. */
export async function mermaDelMes(): Promise<number> {
  const ahora = new Date()
  await buscar('ListaArticulos').carga
  return leerMerma([fechaIso(new Date(ahora.getFullYear(), ahora.getMonth(), 1)), fechaIso(ahora)])
}

async function leerGastos(dias: readonly string[]): Promise<GastoPorCategoria[]> {
  const filas = await exigirBase().resumir<{ categoria: string; concepto: string; monto: number }>(GASTOS, [
    ...dias,
    ...dias,
  ])
  const categorias = new Map<string, Map<string, number>>()
  for (const { categoria, concepto, monto } of filas) {
    if (!esGasto(categoria)) continue
    const suyos = categorias.get(categoria) ?? new Map<string, number>()
    // What was taken back stands beside what it takes back.
    const deQue = concepto.replace(/^Anulado: /, '')
    categorias.set(categoria, suyos.set(deQue, (suyos.get(deQue) ?? 0) + monto))
  }
  const deMayor = <T extends { monto: number }>(todos: readonly T[]) =>
    todos.toSorted((uno, otro) => otro.monto - uno.monto)
  return deMayor(
    Array.from(categorias, ([categoria, suyos]) => ({
      categoria,
      monto: redondear2([...suyos.values()].reduce((suma, monto) => suma + monto, 0)),
      conceptos: deMayor(
        Array.from(suyos, ([concepto, monto]) => ({ concepto, monto: redondear2(monto) })).filter(
          // Without words of its own an expense bears those of its category.
          ({ concepto, monto }) => concepto && concepto !== categoria && monto > 0,
        ),
      ),
    })),
  )
}

export async function leerEstadoResultados(periodo: DiasVendidos): Promise<EstadoResultados> {
  const lineas = obtenerLineasVendidas()
  const dias = [fechaIso(periodo.desde), fechaIso(periodo.hasta)] as const
  await buscar('ListaArticulos').carga
  const total = await lineas.total(periodo)
  const porDia = await lineas.sumar(periodo, 'dia')
  const deMasVenta = await lineas.sumarNeto(periodo, 'articulo', {
    primeros: { cuantos: PRODUCTOS, de: 'pagado' },
  })
  // What came back whole was sold to nobody; a cent of its VAT may be left.
  const productos = deMasVenta.filter(
    suma => suma.cantidad !== 0 || Math.abs(suma.pagado) + Math.abs(utilidadDe(suma)) > 0.05,
  )
  const deCintas = await gananciaEnCintas(dias)
  const cintas = redondear2([...deCintas.porDia.values()].reduce((suma, una) => suma + una, 0))
  const ganancias = new Map(deCintas.porDia)
  const devuelto = (await devueltoEnDias(periodo)).map(({ costo = 0, ...una }) => ({
    clave: una.dia,
    ...una,
    costo,
  }))
  for (const suma of [...porDia, ...devuelto])
    ganancias.set(suma.clave, redondear2((ganancias.get(suma.clave) ?? 0) + utilidadDe(suma)))
  const cambios = redondear2(devuelto.reduce((suma, una) => suma + utilidadDe(una), 0))
  const comisiones = await comisionesDeConsignacion(periodo)
  const [merma, porCategoria] = [await leerMerma(dias), await leerGastos(dias)]
  const [perdonado, faltoEnConteos] = [await leerPerdonado(dias), await leerConteos(dias)]
  const retenido = await leerRetenido(dias)
  const gastos = redondear2(porCategoria.reduce((suma, { monto }) => suma + monto, 0))
  const bruta = redondear2(utilidadDe(total) + cambios)
  return {
    ...periodo,
    vendido: total.pagado,
    iva: total.iva,
    costo: total.costo,
    cambios,
    bruta,
    cintas,
    retenido,
    comisiones,
    merma,
    faltoEnConteos,
    gastos,
    perdonado,
    deudasPagadas: await leerDeudasPagadas(dias),
    neta: redondear2(bruta + cintas + retenido - perdonado - merma - gastos),
    descuentos: redondear2(total.deLista - total.pagado),
    sinCosto: redondear2(total.sinCosto + deCintas.sinCosto),
    porDia,
    ganancias,
    productos,
    porCategoria,
  }
}
