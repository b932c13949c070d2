import type { Cliente } from '#business/customer/Cliente'
import { estaAnulado } from '#business/document/AbonoVenta'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { redondear2 } from '#data/database/valores'
import { buscar } from '#registry'
import { leerRenglones } from './tape/RenglonCinta'
import { esTraspaso, saldoEnCinta } from './traspaso'

/** The debt of this note has moved to its customer's tape: by itself it looks paid. */
export const pasoACinta = ({ abonos }: Pick<DetalleVenta, 'abonos'>): boolean =>
  abonos.some(abono => !estaAnulado(abono) && esTraspaso(abono))

/** How much of such a note is still owed: no more than what stands in its subgroup. */
export async function debeEnCinta(venta: DetalleVenta): Promise<number> {
  if (!pasoACinta(venta)) return 0
  await buscar('ListaClientes').carga
  const cliente = buscar('ListaClientes').porNumero(venta.idCliente ?? 0)
  if (!cliente) return 0
  const renglones = (await leerRenglones(cliente)).filter(({ guardado }) => !guardado)
  const sumar = (suyos: typeof renglones) => suyos.reduce((suma, { monto }) => redondear2(suma + monto), 0)
  const suyos = renglones.filter(({ uuidNota }) => uuidNota === venta.idUuid)
  const deGrupo = renglones.filter(({ grupo }) => grupo === suyos[0]?.grupo)
  return Math.max(0, Math.min(sumar(suyos), sumar(deGrupo)))
}

/** Once so much of what was paid is taken back: two tills may have collected it, and one of them gives it back. */
export const seDebeDeNuevo = (quitado: number, pagadoDeMas: number): number =>
  redondear2(Math.max(0, quitado - pagadoDeMas))

/** What he paid beyond all that he owes beside his notes: two tills may have collected it. */
export const pagadoDeMasEnCinta = (cliente: Pick<Cliente, 'idUuid' | 'idCliente'>): number =>
  Math.max(0, -saldoEnCinta(cliente))
