import { obtenerLotes } from '#business/goods/ListaLotes'
import type { Lote } from '#business/goods/Lote'
import { exigirBase } from '#data/database/BaseLocal'
import { redondear2, redondear3 } from '#data/database/valores'
import { obtenerLineasVendidas, type VendidoDeLote } from '#features/sales/LineasVendidas'
import { obtenerCambios } from '../exchanges/ListaCambios'
import { type Consignacion, obtenerConsignaciones } from './ListaConsignaciones'

/** What a producer gets, and for what. */
export interface CuentaConsignacion {
  readonly lotes: readonly {
    readonly lote: string
    readonly cantidad: number
    readonly vendido: number
    readonly comision: number
  }[]
  readonly vendido: number
  readonly comision: number
  readonly neto: number
}

export const lotesDe = ({ idUuid }: Pick<Consignacion, 'idUuid'>): Lote[] =>
  obtenerLotes().todos.filter(({ idConsignacion }) => idConsignacion === idUuid)

const sumar = (cuantos: readonly number[]) => redondear2(cuantos.reduce((suma, uno) => suma + uno, 0))

/**
 * Of each batch what its sold lines brought, less what customers brought back and what was settled before. The commission of each
 * line is whole cents.
 */
export function cuentaDeLotes(
  { comision: porciento, gastos }: Pick<Consignacion, 'comision' | 'gastos'>,
  lotes: readonly string[],
  vendidas: readonly VendidoDeLote[],
  devueltas: ReadonlyMap<string, number>,
  anteriores: CuentaConsignacion['lotes'],
): CuentaConsignacion {
  const cuentas = lotes.map(lote => {
    const suyas = vendidas.filter(linea => linea.lote === lote)
    const antes = anteriores.filter(otra => otra.lote === lote)
    const piezas = suyas.reduce((suma, { cantidad }) => suma + cantidad, 0)
    const parte = piezas > 0 ? Math.max(0, 1 - (devueltas.get(lote) ?? 0) / piezas) : 0
    const vendido = sumar(suyas.map(({ pagado }) => pagado)) * parte
    const comision = sumar(suyas.map(({ pagado }) => redondear2((pagado * porciento) / 100))) * parte
    return {
      lote,
      cantidad: redondear3(piezas * parte - antes.reduce((suma, otra) => suma + otra.cantidad, 0)),
      vendido: redondear2(vendido - sumar(antes.map(otra => otra.vendido))),
      comision: redondear2(comision - sumar(antes.map(otra => otra.comision))),
    }
  })
  const [vendido, comision] = [
    sumar(cuentas.map(una => una.vendido)),
    sumar(cuentas.map(una => una.comision)),
  ]
  return { lotes: cuentas, vendido, comision, neto: redondear2(vendido - comision - gastos) }
}

/** What customers brought back of sold goods, by batch: their sales still tell of them. */
async function devueltasDe(lotes: readonly string[]): Promise<ReadonlyMap<string, number>> {
  const filas = await exigirBase().consultar<{ de: string; cantidad: number }>(
    `SELECT de, sum(cantidad) cantidad FROM libro
     WHERE cuenta = 'lote' AND motivo = 'CAMBIO' AND cantidad > 0 AND vale = 1 AND de IN (SELECT value FROM json_each(?))
     GROUP BY de`,
    [JSON.stringify(lotes)],
  )
  return new Map(filas.map(({ de, cantidad }) => [de, cantidad]))
}

/** What customers got of these for something that they brought back: no sale tells of it. */
async function cambiadasDe(lotes: readonly string[]): Promise<VendidoDeLote[]> {
  const cambios = obtenerCambios()
  await cambios.carga
  return cambios.todos.flatMap(({ salio }) =>
    salio.flatMap(linea =>
      linea.lotes
        .filter(({ lote }) => lotes.includes(lote))
        .map(({ lote, cantidad }) => ({ lote, cantidad, pagado: redondear2(linea.precio * cantidad) })),
    ),
  )
}

/** Of an open one as it stands now; of a settled one what was paid for. */
export async function cuentaDe(consignacion: Consignacion): Promise<CuentaConsignacion> {
  const { estado, gastos, lotes: pagados } = consignacion
  if (estado === 'liquidada') {
    const [vendido, comision] = [
      sumar(pagados.map(una => una.vendido)),
      sumar(pagados.map(una => una.comision)),
    ]
    return { lotes: pagados, vendido, comision, neto: redondear2(vendido - comision - gastos) }
  }
  await Promise.all([obtenerLotes().carga, obtenerConsignaciones().carga])
  const lotes = lotesDe(consignacion).map(({ idUuid }) => idUuid)
  const [vendidas, cambiadas, devueltas] = await Promise.all([
    obtenerLineasVendidas().deLotes(lotes),
    cambiadasDe(lotes),
    devueltasDe(lotes),
  ])
  const anteriores = obtenerConsignaciones().todos.flatMap(otra => otra.lotes)
  return cuentaDeLotes(consignacion, lotes, [...vendidas, ...cambiadas], devueltas, anteriores)
}
