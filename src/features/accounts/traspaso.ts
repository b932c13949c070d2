import type { Cliente } from '#business/customer/Cliente'
import { type AbonoVenta, estaAnulado } from '#business/document/AbonoVenta'
import { type ResumenVenta, seDebe, seFio } from '#business/document/DocumentoVenta'
import { uuidDeNombre } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { buscar, buscarOpcional } from '#registry'

/** Why a note is paid though no money came in: what was owed on it stands on the tape. */
export const TRASPASO = 'Traspasada a cinta'

/** It only says where a note's debt stands now: nobody has paid or bought anything. */
export const esTraspaso = ({ motivoAjuste }: Pick<AbonoVenta, 'motivoAjuste'>): boolean =>
  motivoAjuste === TRASPASO

/** The line of the tape that stands for it: whoever takes the settlement of the note back takes that line away. */
export const idEnCinta = (uuidAjuste: string): string => uuidDeNombre(`cinta:traspaso:${uuidAjuste}`)

/** What was left of it stands on the tape: by itself it looks paid. */
const pasoACinta = (venta: ResumenVenta): boolean =>
  !seDebe(venta) &&
  (buscarOpcional('ListaVentas')?.abonosDe(venta) ?? []).some(
    ({ abono }) => esTraspaso(abono) && !estaAnulado(abono),
  )

/** What a customer owes beside his notes. Below 0 he has paid more than that: two tills may have collected it. */
export function saldoEnCinta({ idUuid, idCliente }: Pick<Cliente, 'idUuid' | 'idCliente'>): number {
  const notas = buscar('ListaVentas').deCliente(idCliente).filter(seDebe)
  const enNotas = notas.reduce((suma, { saldoPendiente }) => suma + saldoPendiente, 0)
  return redondear2(buscar('ListaClientes').cuentaDe({ idUuid }) - enNotas)
}

/** Such a note of a customer who hasn't paid his tape yet. */
export function sigueEnCinta(venta: ResumenVenta): boolean {
  if (!seFio(venta) || !pasoACinta(venta)) return false
  const cliente = buscarOpcional('ListaClientes')?.porNumero(venta.idCliente ?? 0)
  return !cliente || saldoEnCinta(cliente) > 0.009
}

/** Whether a sale has been paid, as a paper says it: whoever still owes it on his tape must not hold a proof that he doesn't. */
export const cobroEnPapel = (venta: ResumenVenta): string =>
  sigueEnCinta(venta) ? 'EN CINTA' : venta.estadoCobro
