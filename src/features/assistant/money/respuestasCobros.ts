/*
 * Tells how much was sold by form of payment, on credit or invoiced. Each exported answer is made
 * by `responder` from a label and a function that says how much of one sale counts; all take their
 * sales from `ventasDe`, which limits them to the days asked and to what the asker may see.
 */
import { cobradoEn, type FormaCobro } from '#business/document/cobros'
import {
  cuentaComoVendida,
  estaTimbrada,
  fiado,
  type ResumenVenta,
  vendedorDe,
} from '#business/document/DocumentoVenta'
import { sumarDias } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { deQuien } from '#features/reports/puertas'
import type { DiasVendidos } from '#features/sales/LineasVendidas'
import { buscar } from '#registry'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaIso, formatearDinero } from '#ui/text/formato'
import type { PreguntaEntendida } from './entenderPregunta'
import { textoDias } from './redactar'

/** The sales of these days that whoever asks may add up. */
async function ventasDe({ desde, hasta }: DiasVendidos): Promise<ResumenVenta[]> {
  const lista = buscar('ListaVentas')
  // The end passed is the day after `hasta`, so that the last day is fetched whole.
  await lista.traerPeriodo(desde, sumarDias(hasta, 1))
  // Days are compared as ISO text, which sorts like the calendar and ignores the hour.
  const [primero, ultimo] = [fechaIso(desde), fechaIso(hasta)]
  const vendedor = deQuien()
  return lista.todos.filter(venta => {
    const dia = fechaIso(venta.fechaDocumento)
    // No seller given means no limit; otherwise only that seller's sales stay.
    const esSuya = vendedor === undefined || vendedorDe(venta) === vendedor
    return cuentaComoVendida(venta) && dia >= primero && dia <= ultimo && esSuya
  })
}

const sumar = (montos: readonly number[]) => redondear2(montos.reduce((suma, monto) => suma + monto, 0))

const responder =
  (como: string, cuanto: (venta: ResumenVenta) => number, ademas = '') =>
  async ({ dias }: PreguntaEntendida): Promise<string> => {
    // Sales that add nothing must not be counted either: amounts of 100, 0 and 50 give 150 in 2
    // sales.
    const montos = (await ventasDe(dias)).map(cuanto).filter(monto => monto > 0.009)
    return `Ventas ${como} ${textoDias(dias)}: ${formatearDinero(sumar(montos))} en ${contar(montos.length, ['venta', 'ventas'])}.${ademas}`
  }

const pagadasCon = (como: string, forma: FormaCobro) =>
  responder(como, venta => cobradoEn(venta, forma), ' Lo que se abonó después a lo fiado va aparte.')

export const enEfectivo = pagadasCon('en efectivo', 'EFECTIVO')
export const conTarjeta = pagadasCon('con tarjeta', 'TARJETA')
export const porTransferencia = pagadasCon('por transferencia o depósito', 'TRANSFERENCIA')
export const aCredito = responder('a crédito', fiado)

/** By the day of the sale; cancelled invoices don't count. */
export const facturado = responder('facturadas', venta => (estaTimbrada(venta) ? venta.total : 0))
