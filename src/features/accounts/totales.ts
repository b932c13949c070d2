import { obtenerAcreedores } from './debts/ListaAcreedores'
import { seVe } from './savings/dialogosAhorro'
import { obtenerAhorros } from './savings/ListaAhorros'

/** What is owed to each who sells no goods: the landlord, a lender. Nothing until it has been read. */
export function deudasAOtros(): readonly number[] | undefined {
  const { cargada, todos } = obtenerAcreedores()
  return cargada ? todos.map(({ deuda }) => deuda) : undefined
}

/** What lies in each pot that whoever asks may see. Nothing until it has been read. */
export function saldosAhorro(): readonly number[] | undefined {
  const { cargada, activos } = obtenerAhorros()
  return cargada ? activos.filter(seVe).map(({ saldo }) => saldo) : undefined
}
