import { type AbonoCobrado, estaAnulado } from '#business/document/AbonoVenta'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { mismoMonto } from '#data/database/valores'
import { registrarAbono } from '#features/sales/registrarAbono'
import { buscar } from '#registry'
import { type CobroTerminal, referenciaCobro, tieneTerminacionValida } from '../CobroTerminal'
import { uuidAbonoDeCobro } from './loPagado'

/** "MP 123" isn't "MP 1234". */
const nombra = (nota: string, referencia: string) => ` ${nota} `.includes(` ${referencia} `)

/** What else belongs to such a payment. */
export type ExtrasAbono = Pick<Parameters<typeof registrarAbono>[1], 'descuento' | 'permiso' | 'nota'>

/** A charge that pays on a credit sale becomes a payment of it, once, whoever books it and however often. */
export async function registrarAbonoDesdeCobro(
  cobro: CobroTerminal,
  venta: ResumenVenta,
  { descuento, permiso, nota = '' }: ExtrasAbono = {},
): Promise<AbonoCobrado> {
  const ventas = buscar('ListaVentas')
  await ventas.traer([venta.idUuid])
  const uuid = uuidAbonoDeCobro(cobro)
  const referencia = `MP ${referenciaCobro(cobro)}`
  const yaEsta = ventas
    .abonosDe(venta)
    .find(
      ({ idUuid, abono }) =>
        idUuid === uuid || (nombra(abono.nota, referencia) && mismoMonto(abono.montoAbono, cobro.monto)),
    )
  if (yaEsta && estaAnulado(yaEsta.abono))
    throw new Error('Ese abono se eliminó. Reembolsa el cobro en Conciliación Mercado Pago.')
  if (yaEsta) return yaEsta
  const tarjeta = tieneTerminacionValida(cobro) && `****${cobro.last4}`
  return registrarAbono(venta, {
    uuid,
    monto: cobro.monto,
    descuento,
    permiso,
    metodoPago: 'TARJETA',
    nota: [referencia, tarjeta, nota].filter(Boolean).join(' '),
    folioPagoTerminal: referenciaCobro(cobro),
    ...(tarjeta && { last4Terminal: cobro.last4 }),
    comisionTerminal: cobro.comision ?? 0,
  })
}
