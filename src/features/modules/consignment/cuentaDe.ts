import { nombreConVariante } from '#business/article/VarianteProducto'
import { costoConsignado } from '#business/goods/costoConsignado'
import { type Consignacion, obtenerConsignaciones } from '#business/goods/ListaConsignaciones'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { type Lote, TOLERANCIA } from '#business/goods/Lote'
import { precioConIva } from '#business/price/precioConIva'
import { exigirBase } from '#data/database/BaseLocal'
import { perdidoDeLote } from '#data/database/indices'
import { isoUtc } from '#data/database/tiempo'
import { redondear2, redondear3 } from '#data/database/valores'
import { existenciasEnTotal } from '#data/ledger/existencias'
import { lotesEnCintas } from '#features/accounts/lotesEnCintas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerLineasVendidas, type VendidoDeLote } from '#features/sales/LineasVendidas'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import { type Cambio, obtenerCambios } from '../exchanges/ListaCambios'

/** What a producer gets, and for what. */
export interface CuentaConsignacion {
  readonly lotes: readonly {
    readonly lote: string
    readonly cantidad: number
    readonly vendido: number
    readonly comision: number
    readonly perdidas: number
    readonly porPerdidas: number
  }[]
  readonly vendido: number
  readonly comision: number
  /** What he gets for pieces that got lost in the shop: as much as if they had been sold. */
  readonly porPerdidas: number
  readonly neto: number
}

export const lotesDe = ({ idUuid }: Pick<Consignacion, 'idUuid'>): Lote[] =>
  obtenerLotes().por('consignacion', idUuid)

/** Of one dress its producer may have left several sizes; he is paid for it also once it was deleted. */
export function nombreDeLote({ articulo, variante }: Pick<Lote, 'articulo' | 'variante'>): string {
  const articulos = buscar('ListaArticulos')
  const suyo = articulos.porUuid(articulo) ?? articulos.guardado(articulo)
  return nombreConVariante(suyo?.nombre ?? 'Artículo', obtenerListaVariantes().porUuid(variante))
}

/** A batch that was here already, as it is his from now on. */
export const enConsignacion = (lote: Lote, consignacion: Consignacion): Lote => ({
  ...lote,
  idConsignacion: consignacion.idUuid,
  costoUnitario: costoConsignado(lote, consignacion) ?? lote.costoUnitario,
})

const sumar = (cuantos: readonly number[]) => redondear2(cuantos.reduce((suma, uno) => suma + uno, 0))

/** Pieces of a batch that got lost, and for how much one would have been sold. */
interface Perdidas {
  readonly lote: string
  readonly cantidad: number
  readonly precio: number
}

/** What was paid for a batch before, at which commission. */
type Liquidado = CuentaConsignacion['lotes'][number] & { readonly porciento: number }

/**
 * Of each batch what its sold lines brought, less what customers brought back (below 0) and what was settled before. The commission
 * of each sold line is whole cents; after one at another rate it is that of all that was sold since.
 */
export function cuentaDeLotes(
  { comision: porciento, gastos }: Pick<Consignacion, 'comision' | 'gastos'>,
  lotes: readonly string[],
  vendidas: readonly VendidoDeLote[],
  anteriores: readonly Liquidado[],
  perdidas: readonly Perdidas[] = [],
): CuentaConsignacion {
  const cuentas = lotes.map(lote => {
    const suyas = vendidas.filter(linea => linea.lote === lote)
    const antes = anteriores.filter(otra => otra.lote === lote)
    const piezas = suyas.reduce((suma, { cantidad }) => suma + cantidad, 0)
    const vendido = sumar(suyas.map(({ pagado }) => pagado))
    // Brought back one by one, seven for $69.00 leave no cent behind.
    const comisiones = suyas.map(({ pagado }) => {
      const suya = (pagado * porciento) / 100
      return pagado > 0 ? redondear2(suya) : suya
    })
    const perdida = perdidas.find(una => una.lote === lote)
    const perdidasDesde = redondear3(
      antes.reduce((suma, otra) => suma - otra.perdidas, perdida?.cantidad ?? 0),
    )
    const desdeEntonces = redondear2(vendido - sumar(antes.map(otra => otra.vendido)))
    return {
      lote,
      cantidad: redondear3(piezas - antes.reduce((suma, otra) => suma + otra.cantidad, 0)),
      vendido: desdeEntonces,
      comision: antes.every(otra => otra.porciento === porciento)
        ? redondear2(sumar(comisiones) - sumar(antes.map(otra => otra.comision)))
        : redondear2((desdeEntonces * porciento) / 100),
      perdidas: perdidasDesde,
      porPerdidas: redondear2(perdidasDesde * (perdida?.precio ?? 0) * (1 - porciento / 100)),
    }
  })
  return sumarLotes(cuentas, gastos)
}

function sumarLotes(lotes: CuentaConsignacion['lotes'], gastos: number): CuentaConsignacion {
  const vendido = sumar(lotes.map(una => una.vendido))
  const comision = sumar(lotes.map(una => una.comision))
  const porPerdidas = sumar(lotes.map(una => una.porPerdidas))
  return {
    lotes,
    vendido,
    comision,
    porPerdidas,
    neto: redondear2(vendido - comision + porPerdidas - gastos),
  }
}

/** What got lost of them since they came, wherever that was noted. */
async function perdidasDe(lotes: readonly string[], hasta?: Date): Promise<Perdidas[]> {
  const filas = await exigirBase().consultar<FilaSql & { lote: string; cantidad: number }>(
    `SELECT de lote, -sum(cantidad) cantidad FROM libro
     WHERE de IN (SELECT value FROM json_each(?)) AND ${perdidoDeLote} AND vale = 1 AND fecha <= ? GROUP BY de`,
    [JSON.stringify(lotes), hasta ? isoUtc(hasta) : '9999'],
  )
  await Promise.all([buscar('ListaArticulos').carga, obtenerListaVariantes().carga])
  return filas.map(({ lote: uuid, cantidad }) => {
    const { articulo = '', variante = '' } = obtenerLotes().porUuid(uuid) ?? {}
    const suyo = buscar('ListaArticulos').porUuid(articulo)
    const neto = obtenerListaVariantes().porUuid(variante)?.precio || suyo?.precioVenta || 0
    return { lote: uuid, cantidad, precio: precioConIva(neto) }
  })
}

/** What customers got of these for something that they brought back, less what they brought back: their sales still tell of it. */
async function cambiadasDe(lotes: readonly string[]): Promise<VendidoDeLote[]> {
  const cambios = obtenerCambios()
  await cambios.carga
  const de = (lineas: Cambio['salio'], signo: 1 | -1) =>
    lineas
      .flatMap(linea => linea.lotes)
      .filter(({ lote }) => lotes.includes(lote))
      .map(({ lote, cantidad, pagado }) => ({
        lote,
        cantidad: signo * cantidad,
        pagado: signo * pagado * cantidad,
      }))
  // What can't be sold again was sold.
  return cambios.todos.flatMap(({ entro, salio, danada }) => [
    ...de(salio, 1),
    ...de(danada ? [] : entro, -1),
  ])
}

/** What these batches had sold by then: sold lines know their day, and only the stock the moment. */
async function vendidasHasta(lotes: readonly string[], hasta: Date): Promise<readonly VendidoDeLote[]> {
  const despues = await exigirBase().consultar<FilaSql & { documento: string }>(
    `SELECT DISTINCT documento FROM libro
     WHERE cuenta = 'lote' AND de IN (SELECT value FROM json_each(?)) AND tipo = 'SALIDA_VENTA' AND fecha > ?`,
    [JSON.stringify(lotes), isoUtc(hasta)],
  )
  const nuevas = new Set<string | undefined>(despues.map(({ documento }) => documento))
  return (await obtenerLineasVendidas().deLotes(lotes, hasta)).filter(({ venta }) => !nuevas.has(venta))
}

/** Another program, which doesn't note for what its producer was paid. */
export const liquidadaPorOtro = ({ estado, liquidada, lotes }: Consignacion): boolean =>
  estado === 'liquidada' && !liquidada && !lotes.length

/** What a producer was paid for: where nobody noted it, all that had been sold by then. */
export async function pagadosDe(consignacion: Consignacion): Promise<CuentaConsignacion['lotes']> {
  if (!liquidadaPorOtro(consignacion)) return consignacion.lotes
  await obtenerLotes().carga
  const lotes = lotesDe(consignacion).map(({ idUuid }) => idUuid)
  const hasta = consignacion.cambiada ?? new Date()
  const vendidas = await vendidasHasta(lotes, hasta)
  // What was lost until then nobody paid, and nobody asks for now.
  const perdidas = (await perdidasDe(lotes, hasta)).map(una => ({ ...una, precio: 0 }))
  return cuentaDeLotes(consignacion, lotes, vendidas, [], perdidas).lotes
}

/** Of an open one as it stands now; of a settled one what was paid for. */
export async function cuentaDe(consignacion: Consignacion): Promise<CuentaConsignacion> {
  const { estado, gastos, vendidoEnNube, comisionEnNube, netoEnNube } = consignacion
  if (estado === 'liquidada') {
    const cuenta = sumarLotes(await pagadosDe(consignacion), gastos)
    if (!liquidadaPorOtro(consignacion)) return cuenta
    return {
      ...cuenta,
      vendido: vendidoEnNube ?? cuenta.vendido,
      comision: comisionEnNube ?? cuenta.comision,
      neto: netoEnNube ?? cuenta.neto,
    }
  }
  await obtenerLotes().carga
  return cuentaDeAhora(consignacion, lotesDe(consignacion))
}

/** What these batches came to since their producer was last paid for them. */
async function cuentaDeAhora(
  terminos: Pick<Consignacion, 'comision' | 'gastos'>,
  suyos: readonly Lote[],
): Promise<CuentaConsignacion> {
  await obtenerConsignaciones().carga
  const lotes = suyos.map(({ idUuid }) => idUuid)
  const vendidas = await Promise.all([
    obtenerLineasVendidas().deLotes(lotes),
    cambiadasDe(lotes),
    lotesEnCintas(lotes),
  ])
  const anteriores = await Promise.all(
    obtenerConsignaciones().todos.map(async otra =>
      (await pagadosDe(otra)).map(lote => ({ ...lote, porciento: otra.comision })),
    ),
  )
  return cuentaDeLotes(terminos, lotes, vendidas.flat(), anteriores.flat(), await perdidasDe(lotes))
}

/** What goes on when a consignment is settled, and belongs to the next one of its producer. */
interface RestoConsignado {
  readonly lotes: readonly Lote[]
  /** Pieces that are still there, in whatever branch. */
  readonly quedan: number
  /** Pieces that were sold or lost since he was paid; below 0 more came back. */
  readonly vendidas: number
  /** What he gets for those. */
  readonly neto: number
}

/** Of settled ones what is left, and what was sold or came back since; the shop keeps this part of it. */
export async function restoDe(
  consignaciones: readonly Pick<Consignacion, 'idUuid'>[],
  comision = 0,
): Promise<RestoConsignado> {
  await obtenerLotes().carga
  const suyos = consignaciones.flatMap(lotesDe)
  const [cuenta, hay] = await Promise.all([
    cuentaDeAhora({ comision, gastos: 0 }, suyos),
    existenciasEnTotal(
      suyos.map(({ idUuid }) => idUuid),
      'lote',
    ),
  ])
  const siguen = cuenta.lotes.filter(
    ({ lote, cantidad, vendido, perdidas }) => hay(lote) > TOLERANCIA || cantidad || vendido || perdidas,
  )
  return {
    lotes: siguen.flatMap(({ lote }) => obtenerLotes().porUuid(lote) ?? []),
    quedan: redondear3(siguen.reduce((suma, { lote }) => suma + Math.max(0, hay(lote)), 0)),
    vendidas: redondear3(siguen.reduce((suma, { cantidad, perdidas }) => suma + cantidad + perdidas, 0)),
    neto: cuenta.neto,
  }
}

/** What a producer left before, and takes along. */
export async function restoDeProductor(productor: string): Promise<RestoConsignado> {
  await obtenerConsignaciones().carga
  return restoDe(
    obtenerConsignaciones().todos.filter(
      ({ proveedor, estado }) => proveedor === productor && estado === 'liquidada',
    ),
  )
}
