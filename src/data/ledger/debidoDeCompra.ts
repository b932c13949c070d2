import { leerNumero, leerTexto } from '#data/database/valores'

/** Bought on credit, as any program may have written it. */
export const compraACredito = ({
  a_credito,
  forma_pago,
  saldo,
  monto_credito,
}: Readonly<Record<string, unknown>>): boolean =>
  a_credito === true ||
  /cr[eé]dito/i.test(leerTexto(forma_pago)) ||
  leerNumero(saldo ?? monto_credito) > 0.009

/**
 * What of a purchase is owed, before anything that was paid in this program: that has rows of its own. Other programs lower the
 * purchase's balance (`saldo`) when they pay. On one of ours (only those say `con_iva`) the cloud may do so for the payments that have
 * rows: what was bought on credit counts there, or they would count twice. All of it is owed where nobody says how much.
 */
export function debidoDeCompra(compra: Readonly<Record<string, unknown>>): number {
  const [saldo, credito] = [leerNumero(compra.saldo), leerNumero(compra.monto_credito)]
  const debido = compra.con_iva == null ? saldo || credito : credito || saldo
  return debido || (compraACredito(compra) ? leerNumero(compra.total) : 0)
}
