import { esVenta } from '#business/document/DocumentoVenta'
import { exigirBase } from '#data/database/BaseLocal'
import { uuidDeNombre } from '#data/database/ids'
import { abiertasDe } from '#data/sync/entradasCola'
import { buscar } from '#registry'
import type { CobroTerminal } from '../CobroTerminal'
import type { CobroAbierto } from './CobrosAbiertos'

/** The payment that such a charge becomes: made again, by whatever till, it is still that one. */
export const uuidAbonoDeCobro = ({ idPagoTerminal }: Pick<CobroTerminal, 'idPagoTerminal'>): string =>
  uuidDeNombre(`cobro-terminal:${idPagoTerminal}`)

interface LoPagado {
  readonly folio: string
  readonly uuidAbono?: string
  /** Or in another way. */
  readonly conEste: boolean
  /** The cloud knows of it. */
  readonly subido: boolean
}

/** The sale or payment that a charge was for, once it is saved here. */
export async function loPagado(
  { ticket, origen }: Pick<CobroAbierto, 'ticket' | 'origen'>,
  cobro: CobroTerminal,
): Promise<LoPagado | undefined> {
  const subido = async (uuid: string) => !(await abiertasDe(exigirBase(), [uuid])).length
  if (origen === 'ABONO') {
    const uuidAbono = uuidAbonoDeCobro(cobro)
    const ventas = buscar('ListaVentas')
    await ventas.traer([ticket])
    const abono = ventas.abono(uuidAbono)
    if (abono) return { folio: abono.folioVenta, uuidAbono, conEste: true, subido: await subido(uuidAbono) }
    const nota = ventas.porUuid(ticket)
    const debeTanto = !nota || nota.saldoPendiente > cobro.monto - 0.009
    return debeTanto ? undefined : { folio: nota.folio, conEste: false, subido: true }
  }
  const venta = await buscar('ServicioVentas').cargarVentaLocal(ticket)
  if (!venta || !esVenta(venta)) return undefined
  const conEste = venta.idPagoTerminal === cobro.idPagoTerminal
  return { folio: venta.folio, conEste, subido: await subido(ticket) }
}
