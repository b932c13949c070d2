import {
  entregaDesdeFila,
  type MovimientoCaja,
  movimientoDesdeFila,
  movimientosEnOrden,
} from '#business/drawer/MovimientoCaja'
import { leerEstado } from '#data/database/estadoSync'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { sinPrisa } from '#platform/prisa'
import { type CajaInicial, resumirCaja } from './resumirCaja'

const POR_VEZ = 2000
/** Another one where what it keeps is worked out in another way. */
const SABIDO = 'caja.quedoDeAntes.1'

/** What the drawer held at that moment, and after how many movements. */
interface Sabido {
  readonly hasta: string
  readonly cuantos: number
  readonly quedo: readonly CajaInicial[]
}
const NADA: Sabido = { hasta: '', cuantos: 0, quedo: [] }

/**
 * What the drawer held at that moment where nobody has ever cut. Years of sales are added up once, a few thousand at a time: the
 * till goes on meanwhile. Later starts only add what came since.
 */
export async function quedoDeAntes(base: BaseAbierta, inicio: string): Promise<readonly CajaInicial[]> {
  const sabido = await leerSabido(base)
  const vale = sabido.hasta <= inicio && (await contar(base, sabido.hasta)) === sabido.cuantos
  const { hasta, quedo: antes } = vale ? sabido : NADA
  if (hasta === inicio) return antes
  // Counted first: what comes meanwhile is missing then, and next time all is added up again.
  const cuantos = await contar(base, inicio)
  const quedo = await sumar(base, hasta, inicio, antes)
  const valor = JSON.stringify({ hasta: inicio, cuantos, quedo })
  // Where it can't be kept, the next start adds up again.
  await base
    .ejecutar('INSERT OR REPLACE INTO sync_estado (clave, valor) VALUES (?, ?)', [SABIDO, valor])
    .catch(() => {})
  return quedo
}

async function leerSabido(base: BaseAbierta): Promise<Sabido> {
  const valor = await leerEstado(base, SABIDO)
  return valor ? (JSON.parse(valor) as Sabido) : NADA
}

async function sumar(base: BaseAbierta, desde: string, inicio: string, antes: readonly CajaInicial[]) {
  const leer = (tabla: string, despues: number, cuantas: number) =>
    base.consultar(
      `SELECT rowid n, uuid, tipo, descripcion, payloadJson, createdAt FROM ${tabla}
       WHERE rowid > ? AND corte IS NULL AND createdAt >= ? AND createdAt < ? ORDER BY rowid LIMIT ?`,
      [despues, desde, inicio, cuantas],
    )
  let entregas: readonly MovimientoCaja[] = (await leer('entrega_local', 0, -1)).map(entregaDesdeFila)
  let quedo = antes
  for (let ultima = 0; ; ) {
    await sinPrisa()
    const filas = await leer('caja_mov_local', ultima, POR_VEZ)
    const movimientos = filas.map(movimientoDesdeFila)
    const hasta = filas.length < POR_VEZ ? Number.POSITIVE_INFINITY : Number(movimientos.at(-1)?.fecha ?? 0)
    const deEntonces = entregas.filter(({ fecha }) => Number(fecha ?? 0) <= hasta)
    entregas = entregas.filter(entrega => !deEntonces.includes(entrega))
    const todos = movimientosEnOrden([...movimientos, ...deEntonces])
    if (todos.length) quedo = resumirCaja(todos, quedo).personas
    if (filas.length < POR_VEZ) return quedo
    ultima = Number(filas.at(-1)?.n)
  }
}

/** One that was written later, by a clock that had gone back, is among them, too. */
async function contar(base: BaseAbierta, hasta: string): Promise<number> {
  const cuantos = (tabla: string) => `(SELECT count(*) FROM ${tabla} WHERE corte IS NULL AND createdAt < ?)`
  const [fila] = await base.consultar<{ n: number }>(
    `SELECT ${cuantos('caja_mov_local')} + ${cuantos('entrega_local')} n`,
    [hasta, hasta],
  )
  return fila?.n ?? 0
}
