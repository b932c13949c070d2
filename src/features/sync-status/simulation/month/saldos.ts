/*
 * Deposits and refunds customers' credit at a till, then enters it in the notebook.
 */
import { registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { centavos } from './Libreta'
import type { Puesto } from './Puesto'
import { CLIENTES, type Cliente } from './surtido'

/** Money that customers leave here: they buy with it, or come for it. */
export const saldos = (p: Puesto) => {
  const { libreta, azar, caja } = p
  const mover = async (quien: Cliente, tipo: 'DEPOSITO' | 'REEMBOLSO', monto: number) => {
    const metodoPago = azar.uno(['EFECTIVO', 'TRANSFERENCIA'])
    await registrarSaldoFavor(p.cliente(quien), { tipo, monto, metodoPago, nota: '' })
    const entra = tipo === 'DEPOSITO' ? monto : -monto
    libreta.aFavor[quien] = centavos(libreta.aFavor[quien] + entra)
    libreta.tocar(`saldo ${quien}`, caja)
    // A transfer changes the credit but not the drawer.
    if (metodoPago === 'EFECTIVO') p.efectivo(entra)
  }
  return {
    // Drawn in cents, so from 1.00 to 600.00.
    depositar: () => mover(azar.uno(CLIENTES), 'DEPOSITO', azar.entero(100, 60_000) / 100),
    async reembolsar() {
      const quien = azar.uno(CLIENTES)
      const hay = libreta.aFavor[quien]
      // Refunds need credit left and a till that passes mio; they pay out all of it or half, so
      // never more than there is.
      if (hay > 0 && libreta.mio(`saldo ${quien}`, caja))
        await mover(quien, 'REEMBOLSO', p.cada(2) ? hay : centavos(hay / 2))
    },
  }
}
