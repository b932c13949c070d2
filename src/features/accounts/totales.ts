import { obtenerAcreedores } from './debts/ListaAcreedores'
import { seVe } from './savings/dialogosAhorro'
import { obtenerAhorros } from './savings/ListaAhorros'

/** What is owed to each who sells no goods: the landlord, a lender. */
export const deudasAOtros = (): readonly number[] => obtenerAcreedores().todos.map(({ deuda }) => deuda)

/** What lies in each pot that whoever asks may see. */
export const saldosAhorro = (): readonly number[] =>
  obtenerAhorros()
    .activos.filter(seVe)
    .map(({ saldo }) => saldo)
