import { type AbonoCobrado, estaAnulado } from '#business/document/AbonoVenta'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { mismoMonto } from '#data/database/valores'
import { registrarAbono } from '#features/sales/registrarAbono'
import { buscar } from '#registry'
import { type CobroTerminal, referenciaCobro, tieneTerminacionValida } from '../CobroTerminal'
import { uuidAbonoDeCobro } from './loPagado'

/** "MP 123" isn't "MP 1234". */
const nombra = (nota: string, referencia: string) => ` ${nota} `.includes(` ${referencia} `)

const referenciaAbono = (cobro: CobroTerminal) => `MP ${referenciaCobro(cobro)}`

/** The payment that a charge has become: on whatever sale, or typed by hand on this one. */
export function abonoDeCobro(cobro: CobroTerminal, venta?: ResumenVenta): AbonoCobrado | undefined {
  const ventas = buscar('ListaVentas')
  const aMano = ({ abono }: AbonoCobrado) =>
    nombra(abono.nota, referenciaAbono(cobro)) && mismoMonto(abono.montoAbono, cobro.monto)
  return ventas.abono(uuidAbonoDeCobro(cobro)) ?? (venta && ventas.abonosDe(venta).find(aMano))
}

/** What else belongs to such a payment. */
export type ExtrasAbono = Pick<Parameters<typeof registrarAbono>[1], 'descuento' | 'permiso' | 'nota'>

/** A charge that pays on a credit sale becomes a payment of it, once, whoever books it and however often. */
export async function registrarAbonoDesdeCobro(
  cobro: CobroTerminal,
  venta: ResumenVenta,
  { descuento, permiso, nota = '' }: ExtrasAbono = {},
): Promise<AbonoCobrado> {
  await buscar('ListaVentas').traer([venta.idUuid])
  const yaEsta = abonoDeCobro(cobro, venta)
  if (yaEsta && estaAnulado(yaEsta.abono))
    throw new Error('Ese abono se eliminó. Reembolsa el cobro en Conciliación Mercado Pago.')
  if (yaEsta) return yaEsta
  const tarjeta = tieneTerminacionValida(cobro) && `****${cobro.last4}`
  return registrarAbono(venta, {
    uuid: uuidAbonoDeCobro(cobro),
    monto: cobro.monto,
    descuento,
    permiso,
    metodoPago: 'TARJETA',
    nota: [referenciaAbono(cobro), tarjeta, nota].filter(Boolean).join(' '),
    folioPagoTerminal: referenciaCobro(cobro),
    ...(tarjeta && { last4Terminal: cobro.last4 }),
    comisionTerminal: cobro.comision ?? 0,
  })
}
