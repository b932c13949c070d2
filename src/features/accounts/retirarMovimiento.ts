/*
 * Takes back a single movement that the cloud refuses, after asking the user and getting consent.
 * The ledger entries under its id decide the way: a savings pot first, then a customer's balance,
 * and otherwise a debt to a creditor. True means it was withdrawn, false that the user or a check
 * stopped it, and undefined that nothing was found to withdraw.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { nombreVisible } from '#business/customer/textosCliente'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { exigirBase } from '#data/database/BaseLocal'
import { SALDO_FAVOR } from '#data/ledger/asientosDeFilas'
import { leerEstadoCuenta } from '#data/ledger/leerLibro'
import { buscar } from '#registry'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { anular } from './debts/anular'
import { cargarTitulares, titularPorUuid } from './debts/ListaAcreedores'
import { etiquetaTipoMovimientoSaldo, retirarSaldoFavor } from './saldoFavor'
import { CUENTA as AHORRO, obtenerAhorros, pedirPermisoAhorro } from './savings/ListaAhorros'
import { anularMovimientoAhorro } from './savings/moverAhorro'

const MOTIVO = 'La nube no lo acepta. Si no se vuelve a enviar, se anula aquí.\n\n'

/**
 * The cloud refuses what was paid on a debt or kept for a customer, and nobody sends it again: then that money never moved, neither in
 * the drawer nor in a savings pot. False where it stays; nothing where none moved.
 */
export async function retirarMovimiento(id: string): Promise<boolean | undefined> {
  // One movement can have entries in several accounts. Each valid one comes with a flag that tells
  // whether the drawer has a row under the same id.
  const asientos = await exigirBase().consultar<{ cuenta: string; de: string; enCaja: number }>(
    `SELECT cuenta, de, EXISTS (SELECT 1 FROM caja_mov_local WHERE uuid = libro.id) enCaja
     FROM libro WHERE id = ? AND vale = 1`,
    [id],
  )
  // Looked for before the drawer: money out of a pot has to return to that pot.
  const ahorro = asientos.find(({ cuenta }) => cuenta === AHORRO)
  if (ahorro) return retirarDeAhorro(id, ahorro.de)
  const pagado = asientos.find(({ enCaja }) => enCaja)
  if (!pagado) return undefined
  const { cuenta, de } = pagado
  // The entries above carry only account and owner, so type, amount and method are read from the
  // account's statement.
  const movimiento = (await leerEstadoCuenta(cuenta, de)).find(uno => uno.id === id)
  if (!movimiento) return undefined
  if (cuenta === SALDO_FAVOR) {
    await buscar('ListaClientes').carga
    const cliente = buscar('ListaClientes').porUuid(de)
    if (!cliente) return undefined
    const que = etiquetaTipoMovimientoSaldo(movimiento.tipo)
    const importe = formatearDinero(Math.abs(movimiento.cantidad))
    const titulo = `Anular ${que.toLowerCase()}`
    // A positive amount was a deposit, so the cash goes back to the customer. A negative one was a
    // refund, and undoing it raises his balance again.
    const sigue =
      movimiento.cantidad > 0 ? `Devuélvele ${importe}.` : `${importe} vuelven a su saldo a favor.`
    const acepta = await confirmar(titulo, `${MOTIVO}${que} de ${nombreVisible(cliente)}. ${sigue}`, {
      confirmar: 'Anular',
      destructiva: true,
    })
    // Only cash touches the drawer: a cash deposit of 500 asks for 500, one by transfer for 0.
    const enEfectivo = movimiento.motivo === 'EFECTIVO' ? movimiento.cantidad : 0
    if (!acepta || !(await alcanzaLaCaja(enEfectivo, 'Lo que devuelves'))) return false
    const lineas = [nombreVisible(cliente), importe]
    // Consent is asked for last, so nobody authorizes what the user has cancelled or the drawer
    // can't pay.
    const permiso = await pedirPermiso('acc.ventas.eliminar_abono', { titulo, lineas })
    if (permiso) await retirarSaldoFavor(cliente, movimiento, permiso)
    return permiso !== undefined
  }
  await cargarTitulares()
  const titular = titularPorUuid(de)
  // The statement line lacks these fields, which anular takes along. Payments out of a pot have
  // already left above, hence CAJA.
  const detalle = { grupo: '', captura: '', fuente: 'CAJA', vence: '' }
  return titular && anular(titular, { ...movimiento, ...detalle }, MOTIVO)
}

/**
 * Here the owner in the ledger entry is the pot itself; its name is only needed for the consent,
 * so a pot that isn't found still goes on as "Ahorro".
 */
async function retirarDeAhorro(id: string, de: string): Promise<boolean> {
  await obtenerAhorros().carga
  const nombre = obtenerAhorros().porUuid(de)?.nombre ?? 'Ahorro'
  const mensaje = `${MOTIVO}Se vuelve a deber, y el dinero regresa al ahorro.`
  if (!(await confirmar('Anular pago', mensaje, { confirmar: 'Anular', destructiva: true }))) return false
  const permiso = await pedirPermisoAhorro(nombre, 'Anular pago')
  if (permiso) await anularMovimientoAhorro(id, permiso)
  return permiso !== undefined
}
