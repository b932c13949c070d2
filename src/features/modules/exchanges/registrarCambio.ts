import { nombreVisible } from '#business/customer/textosCliente'
import { COLUMNAS_PAGO } from '#business/document/cobros'
import { costoDelProductor } from '#business/document/costoDeProductor'
import { type DetalleVenta, estaCancelada, seDebe } from '#business/document/DocumentoVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { cobrarSinVenta, devolverSinVenta } from '#business/drawer/anticipos'
import { columnasDeCaja } from '#business/drawer/cajaDeCobro'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { moverMercancia } from '#business/goods/moverMercancia'
import { tomarDeLotes } from '#business/goods/tomarDeLotes'
import { folioDeUuid } from '#data/database/ids'
import { redondear6 } from '#data/database/valores'
import { deUnoEnUno } from '#data/records/deUnoEnUno'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { type Parte, unirPartes } from '#data/records/Registros'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { debeEnCinta } from '#features/accounts/enCinta'
import { abonarSaldoFavor } from '#features/accounts/saldoFavor'
import { cambioMientras } from '#features/sales/changes/puertas'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { diferenciaDe } from './diferenciaDe'
import {
  type Cambio,
  documentosDe,
  type LineaCambio,
  obtenerCambios,
  obtenerIncompatibilidades,
} from './ListaCambios'
import { loQueTiene, type Pieza } from './loQueTiene'
import { pagadoPor, repartirReembolso } from './reembolso'

interface NuevoCambio {
  readonly idUuid: string
  /** The sale that it came from, where that is known. */
  readonly venta?: DetalleVenta
  readonly cliente: string
  readonly nombreCliente: string
  /** What comes back, as much of it as `cantidad` says … */
  readonly entra: Pieza
  /** … and what he gets for it; nothing: his money. */
  readonly sale?: LineaCambio
  readonly danada: boolean
  readonly forma: Cambio['forma']
  /** How he pays what the new one costs more. */
  readonly pago?: FormaPagoElegida
  readonly motivo: string
  /** Into which it didn't fit. */
  readonly vehiculo: string
  /** Who agreed to take back an electrical part, and to give money back. */
  readonly autorizo: string
  readonly series?: { readonly entran: readonly string[]; readonly salen: readonly string[] }
}

/** What he has paid of a ticket, and hasn't been given back yet for other pieces. `enCinta`: what he owes of it on his tape. */
const quedaPagado = (venta: DetalleVenta, enCinta: number) =>
  obtenerCambios()
    .por('venta', venta.idUuid)
    .reduce(
      (suma, { entro, salio }) => suma + diferenciaDe(entro[0], salio[0]),
      venta.total - venta.saldoPendiente - enCinta,
    )

/** Nobody gets more for it than he has paid, whatever was brought back at another till meanwhile. */
export function fallaDelTicket(
  { venta, entra, sale, forma }: Pick<NuevoCambio, 'venta' | 'entra' | 'sale' | 'forma'>,
  enCinta: number,
): string | undefined {
  if (!venta) return undefined
  if (estaCancelada(venta)) return `La venta ${venta.folio} está cancelada.`
  const piezas = loQueTiene(venta)
  const tiene = piezas.find(({ de }) => de === entra.de)
  if (!tiene) return `De esa venta no tiene ${entra.nombre}.`
  if (entra.cantidad > tiene.cantidad) {
    // Out of two batches it stands there twice.
    const { articulo, variante, cantidad } = tiene
    const iguales = piezas.filter(una => una.articulo === articulo && una.variante === variante)
    return articulo && iguales.length > 1
      ? `De ${entra.nombre} hay ${cantidad} en ese renglón del ticket. Lo demás está en otro: devuélvelo aparte.`
      : `De ${entra.nombre} solo tiene ${cantidad} de esa venta.`
  }
  if (entra.precio > tiene.precio + 0.005) return `Pagó ${formatearDinero(tiene.precio)} por cada una.`
  const aFavor = -diferenciaDe(entra, sale)
  const debe = seDebe(venta) || enCinta > 0
  if (forma !== 'abono_cuenta_taller' && debe && aFavor > quedaPagado(venta, enCinta) + 0.005)
    return `${venta.folio} aún no se paga: abónalo a su saldo a favor.`
  return undefined
}

function dinero(
  { cliente, forma, pago, venta }: NuevoCambio,
  { idUuid, folio, devuelto }: Cambio,
  diferencia: number,
  enCinta: number,
): Parte {
  const concepto = `Cambio ${folio}`
  const deCaja = { concepto, categoria: 'Cambios' } as const
  if (diferencia > 0) return pago && cobrarSinVenta(idUuid, diferencia, pago, deCaja)
  if (diferencia === 0) return undefined
  if (forma !== 'abono_cuenta_taller')
    return devolverSinVenta(
      idUuid,
      Object.fromEntries(devuelto.map(parte => [parte.forma, parte.monto])),
      deCaja,
    )
  const titular = buscar('ListaClientes').porUuid(cliente)
  if (!titular) throw new ErrorExplicado('Solo un cliente registrado puede tener saldo a favor.')
  const sinPagar = venta !== undefined && -diferencia > quedaPagado(venta, enCinta) + 0.005
  const abono = abonarSaldoFavor(idUuid, titular, { monto: -diferencia, nota: concepto, sinPagar })
  return { enEquipo: () => {}, filas: [abono] }
}

/** It goes out of the same batches as at the till: the shop's own pieces first, and a producer is paid for his. */
async function conLotes(sale: LineaCambio): Promise<LineaCambio> {
  const articulo = buscar('ListaArticulos').porUuid(sale.articulo)
  const partes = articulo ? await tomarDeLotes(articulo, sale.cantidad, sale.variante) : []
  if (!partes.some(({ lote }) => lote)) return sale
  const lotes = partes.map(({ lote = '', cantidad, costo = sale.costo }) => ({
    lote,
    cantidad,
    costo: costoDelProductor(lote, sale.sinIva) ?? costo,
    pagado: sale.precio,
  }))
  const costo = lotes.reduce((suma, parte) => suma + parte.cantidad * parte.costo, 0) / sale.cantidad
  return { ...sale, lotes, costo }
}

/** Of a kit each part goes back to its batch, with its share of the price. */
function lotesQueVuelven({ venta, entra }: NuevoCambio): LineaCambio['lotes'] {
  const vendida = venta && loQueTiene(venta).find(({ de }) => de === entra.de)
  const precio = vendida?.precio ?? entra.precio
  return entra.mercancia.flatMap(({ articulo, lote, cantidad, costo = entra.costo, parteDelPrecio }) => {
    if (!lote || (articulo !== entra.articulo && parteDelPrecio === undefined)) return []
    const pagado = parteDelPrecio === undefined ? precio : (precio * parteDelPrecio) / cantidad
    return { lote, cantidad: redondear6(cantidad * entra.cantidad), costo, pagado }
  })
}

async function mercancia(
  nuevo: NuevoCambio,
  { idUuid, folio, folioVenta, motivo }: Cambio,
): Promise<Parte[]> {
  const { entra, sale, danada, venta, series = { entran: [], salen: [] } } = nuevo
  const { entrada, salida } = documentosDe({ idUuid })
  const nota = [folio, folioVenta && `Ticket ${folioVenta}`, motivo].filter(Boolean).join(' · ')
  const lista = obtenerSeries()
  await lista.carga
  return [
    danada
      ? unirPartes(lista.mover(entra.articulo, series.entran, { documento: entrada, estado: 'BAJA' }))
      : await moverMercancia(
          entra.mercancia.map(una => ({
            ...una,
            cantidad: una.cantidad * entra.cantidad,
            series: una.articulo === entra.articulo ? series.entran : [],
          })),
          { documento: entrada, motivo: 'CAMBIO', nota },
        ),
    sale?.articulo
      ? await moverMercancia(
          (sale.lotes.length ? sale.lotes : [{ lote: '', cantidad: sale.cantidad, costo: undefined }]).map(
            ({ lote, cantidad, costo }) => ({
              articulo: sale.articulo,
              cantidad: -cantidad,
              costo,
              variante: sale.variante || undefined,
              lote: lote || undefined,
            }),
          ),
          { documento: salida, motivo: 'CAMBIO', nota },
        )
      : undefined,
    ...(sale
      ? lista.mover(sale.articulo, series.salen, {
          documento: salida,
          estado: 'VENDIDA',
          datos: { idVenta: venta?.idUuid ?? '', folioVenta: venta?.folio ?? folio, fechaVenta: new Date() },
        })
      : []),
  ]
}

export const enAlmacen = (articulo: string): boolean =>
  articulo !== '' && !buscar('ListaArticulos').porUuid(articulo)?.esServicio

/** For whoever takes it back: then a service may be a product, or its record be gone. */
function queMovio({ entra, sale, danada }: NuevoCambio): string {
  const entrada = !danada && entra.mercancia.some(({ articulo }) => enAlmacen(articulo))
  const salida = enAlmacen(sale?.articulo ?? '')
  return [entrada && 'entrada', salida && 'salida'].filter(Boolean).join(' ') || 'nada'
}

/** Fails where its lines aren't the ones that were shown: what comes back is told by its place among them. */
async function comoEsta(vista: DetalleVenta): Promise<DetalleVenta> {
  const venta = (await buscar('ServicioVentas').cargarVentaLocal(vista.idUuid)) ?? vista
  if (venta.edicion !== vista.edicion) throw new ErrorExplicado(cambioMientras(venta))
  return venta
}

/** Goods, money and what was learnt from it, all together or nothing. Who has to agree has done so, see `EditorCambio`. */
export const registrarCambio = deUnoEnUno(async (pedido: NuevoCambio): Promise<Cambio> => {
  const lista = obtenerCambios()
  await lista.carga
  // The answer may have been lost on its way.
  const guardado = lista.porUuid(pedido.idUuid)
  if (guardado) return guardado
  const nuevo = {
    ...pedido,
    // Another till may have cancelled it, and given all of its money back.
    venta: pedido.venta && (await comoEsta(pedido.venta)),
    sale: pedido.sale && (await conLotes(pedido.sale)),
  }
  const { idUuid, venta, cliente, entra, sale, danada, motivo, vehiculo, autorizo } = nuevo
  const enCinta = venta ? await debeEnCinta(venta) : 0
  const falla = fallaDelTicket(nuevo, enCinta)
  if (falla) throw new ErrorExplicado(falla)
  const diferencia = diferenciaDe(entra, sale)
  const reembolso = repartirReembolso(
    nuevo.forma,
    Math.max(0, -diferencia),
    venta && (await pagadoPor(venta)),
  )
  const titular = buscar('ListaClientes').porUuid(cliente)
  const { mercancia: _, ...entro } = entra
  const cambio = lista.nuevo({
    idUuid,
    fecha: new Date(),
    sucursal: idSucursalActual() ?? '',
    folio: `CAM-${folioDeUuid(idUuid)}`,
    idVenta: venta?.idUuid ?? '',
    folioVenta: venta?.folio ?? '',
    cliente,
    nombreCliente: titular ? nombreVisible(titular) : nuevo.nombreCliente,
    entro: [{ ...entro, lotes: lotesQueVuelven(nuevo) }],
    seriesQueEntraron: nuevo.series?.entran.join('\n') ?? '',
    salio: sale ? [sale] : [],
    forma: sale && diferencia === 0 ? 'mano_a_mano' : nuevo.forma,
    devuelto: COLUMNAS_PAGO.flatMap(([forma]) =>
      reembolso[forma] > 0 ? [{ forma, monto: reembolso[forma] }] : [],
    ),
    danada,
    motivo,
    autorizo,
    equipo: columnasDeCaja().origen_equipo_id ?? '',
    movio: queMovio(nuevo),
  })
  const incompatibilidades = obtenerIncompatibilidades()
  await incompatibilidades.carga
  return lista.guardar(
    cambio,
    undefined,
    unirPartes([
      ...(await mercancia(nuevo, cambio)),
      dinero(nuevo, cambio, diferencia, enCinta),
      vehiculo
        ? incompatibilidades.cambio(
            incompatibilidades.nuevo({
              fecha: new Date(),
              articulo: entra.articulo,
              nombre: entra.nombre,
              vehiculo,
              motivo,
              folioVenta: cambio.folioVenta,
            }),
          )
        : undefined,
    ]),
  )
})
