/*
 * Moves cash between the drawer of this till and a savings pot, then books the same amount twice:
 * in libreta.ahorros under this caja, and with the opposite sign in the cash of the puesto.
 */
import { nuevoUuid } from '#data/database/ids'
import { obtenerAhorros } from '#features/accounts/savings/ListaAhorros'
import { moverAhorro } from '#features/accounts/savings/moverAhorro'
import type { Puesto } from './Puesto'
import { permiso } from './Puesto'

/** What somebody puts aside out of a drawer: only this till knows of it. */
export const ahorros = (p: Puesto) => {
  const { libreta, azar, caja } = p
  const mover = async (direccion: 'deposito' | 'retiro', monto: number) => {
    const lista = obtenerAhorros()
    await lista.carga
    // The first pot in the list is used again; one is created when there is none yet.
    const bote = lista.todos[0] ?? (await lista.guardar(lista.nuevo({ nombre: 'Aguinaldo' })))
    const dinero = { monto, metodo: 'EFECTIVO', fuente: 'CAJA', nota: '', uuid: nuevoUuid() } as const
    await moverAhorro(bote, direccion, dinero, permiso)
    // A deposit of 120 adds 120 to the savings and takes 120 from the drawer; a withdrawal does
    // the reverse.
    const entra = direccion === 'deposito' ? monto : -monto
    libreta.ahorros[caja]! += entra
    p.efectivo(-entra)
  }
  return {
    ahorrar: () => mover('deposito', azar.entero(1, 400)),
    async gastarAhorro() {
      // Never asks for more than was put aside, and does nothing at zero.
      const hay = libreta.ahorros[caja]!
      if (hay > 0) await mover('retiro', azar.entero(1, hay))
    },
  }
}
