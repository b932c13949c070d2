/*
 * Runs the debt controller against a real till, supplier list and local database, with just the
 * dialogs replaced. `deber` sets up a supplier who is owed a given amount; the tests then type a
 * payment, send it and look at the debt or at the ledger rows. One covers the question asked
 * before the drawer is overdrawn, the other a payment that is sent again after its answer was
 * lost.
 */
import { expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { exigirBase } from '#data/database/BaseLocal'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { registrar } from '#registry'
import { ListaProveedores } from '../ListaProveedores'
import { ControladorDeudaProveedor } from './ControladorDeudaProveedor'
import { ajustarDeuda } from './deudas'

/**
 * Vitest lifts `vi.mock` above the imports, so the mock that its factory uses has to be lifted too
 * or it wouldn't exist yet.
 */
const elegir = vi.hoisted(() => vi.fn())
vi.mock(import('#ui/dialogs/dialogos'), async original => ({ ...(await original()), elegirOpcion: elegir }))
// Nobody is there to close it.
vi.mock(import('#ui/dialogs/avisos'), async original => ({
  ...(await original()),
  avisoExito: async () => {},
}))

/** A till that owes a supplier so much. */
async function deber(monto: number) {
  await abrirCaja()
  const caja = registrar('ServicioCaja', new ServicioCaja())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  // Both must have been read before a supplier is saved and given a debt.
  await Promise.all([caja.lectura, proveedores.carga])
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'Abarrotes del Norte' }))
  await ajustarDeuda(proveedores.porUuid(idUuid)!, monto, {} as Permiso<'acc.deudas.mutar'>)
  const de = new ControladorDeudaProveedor(idUuid)
  return { de, deuda: () => proveedores.porUuid(idUuid)!.deuda }
}

it('asks before a supplier gets more out of the drawer than should be in it', async () => {
  const { de, deuda } = await deber(3000)
  const pagar = async (fuente: string, segura?: boolean) => {
    // The first answer is where the money comes from, the second whether to go on. The reset also
    // sets the call count back to 0, so each payment is counted alone.
    elegir.mockReset().mockResolvedValueOnce(fuente).mockResolvedValueOnce(segura)
    de.escribirPago('1,000')
    await de.registrarPago()
    return [deuda(), elegir.mock.calls.length]
  }
  // Refused, the debt stays at 3000; accepted, it drops to 2000. The bank needs no second
  // question, so one call takes it to 1000.
  expect(await pagar('CAJA', false)).toEqual([3000, 2])
  expect(await pagar('CAJA', true)).toEqual([2000, 2])
  expect(await pagar('BANCO')).toEqual([1000, 1])
})

it('pays once where the answer was lost and the button is pressed again', async () => {
  const { de } = await deber(3000)
  const pagado = async () => {
    // Payments are the negative rows of the supplier's account; the filter keeps the opening 3000
    // out of the sum.
    const [fila] = await exigirBase().consultar(
      "SELECT -sum(cantidad) pagado FROM libro WHERE cuenta = 'proveedor' AND cantidad < 0",
    )
    return fila!.pagado
  }
  elegir.mockReset().mockResolvedValue('BANCO')
  de.escribirPago('1,000')
  const base = exigirBase()
  // Bound before the spy is set, or the replacement would end up calling itself.
  const transaccion = base.transaccion.bind(base)
  // The rows are written first and the error comes after: the payment is in the books though the
  // caller sees a failure. The second press must therefore leave the sum at 1000.
  vi.spyOn(base, 'transaccion').mockImplementationOnce(async (...sentencias) => {
    await transaccion(...sentencias)
    throw new Error('Se cortó')
  })
  await expect(de.registrarPago()).rejects.toThrow('Se cortó')
  expect(await pagado()).toBe(1000)
  await de.registrarPago()
  expect(await pagado()).toBe(1000)
  // Typing the amount anew makes it another payment, even though it is the same 1,000, so the sum
  // goes to 2000.
  de.escribirPago('1,000')
  await de.registrarPago()
  expect(await pagado()).toBe(2000)
})
