/*
 * Plays whole stays through the controller against a real till, ticket list and sales, with only
 * the dialogs answered by the test. The first test follows two vehicles from entry to payment,
 * cancellation and a second payment. The other lets a second till close a ticket while the payment
 * window is open here.
 */
import { expect, it } from 'vitest'
import { abrirCaja, alContado, responder, ultimoAviso } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import type { Boleto } from '../Boleto'
import { ListaBoletos, obtenerBoletos } from '../ListaBoletos'
import { obtenerTarifas } from '../Tarifa'
import { ControladorPatio } from './ControladorPatio'

const pagar = alContado

/**
 * Opens a till with the parking module and waits until tickets and rates are loaded, because the
 * controller reads both.
 */
async function abrirPatio() {
  const { caja, articulo } = await abrirCaja({
    modulos: { cobro_estacionamiento: true },
    articulos: [{ nombre: 'Refresco' }],
  })
  const enCaja = registrar('ServicioCaja', new ServicioCaja())
  const patio = new ControladorPatio()
  await Promise.all([obtenerBoletos().carga, obtenerTarifas().carga])
  // Registers an entry the normal way, then moves its time back, so a stay of 150 minutes needs no
  // waiting.
  const entrar = async (placa: string, minutos: number) => {
    patio.escribirPlaca(placa)
    await patio.registrarEntrada()
    const boleto = patio.ultima!
    return obtenerBoletos().guardar({ ...boleto, entrada: new Date(Date.now() - minutos * 60_000) }, boleto)
  }
  // Leaving and answering run side by side: cobrarSalida doesn't finish until its payment window
  // is answered, so awaiting it first would hang.
  const salir = async (boleto: Boleto, ...respuestas: [string, unknown][]) => {
    patio.elegir(boleto)
    await Promise.all([patio.cobrarSalida(), responder(...respuestas)])
  }
  return { caja, articulo, patio, entrar, salir, efectivo: () => enCaja.resumen(new Date()).pendiente }
}

it('a stay is a sale of just what it costs, beside the ticket that is open on the till', async () => {
  const { caja, articulo, patio, entrar, salir, efectivo } = await abrirPatio()
  await caja.agregarArticulo(articulo('Refresco'))
  const auto = await entrar(' abc-123 ', 150)
  const moto = await entrar('', 5)
  expect([auto, moto]).toMatchObject([
    { folio: '0001', placa: 'ABC-123' },
    { folio: '0002', estado: 'en_patio' },
  ])
  // 40 spaces by default, less the two vehicles inside.
  expect([patio.libres, patio.lista.visibles.length]).toEqual([38, 2])
  expect(patio.cobroDe(auto).importe).toBe(55)
  for (const [buscado, folio] of [
    ['bc123', '0001'],
    ['c-12', '0001'],
    ['02', '0002'],
    ['auto', '0002'],
  ] as const) {
    // Case and hyphens don't matter to the search. The second vehicle has no plate and is found by
    // its kind, which is still "auto" because nobody changed it.
    patio.lista.buscar(buscado)
    expect(patio.lista.visibles).toMatchObject([{ folio }])
  }
  patio.lista.buscar('')

  // Somebody goes back in the payment window: the car is still there.
  await salir(auto, ['forma-de-pago', undefined])
  expect(patio.boletos.enPatio).toHaveLength(2)
  await salir(auto, ...pagar)
  // The payment window, which told it before, is gone.
  expect(ultimoAviso()).toBe('Salida #0001 cobrada: $55.00: Cambio: $3.60')
  const venta = await buscar('ServicioVentas').cargarVentaLocal(buscar('ListaVentas').todos[0]!.idUuid)
  expect(venta).toMatchObject({ total: 55, items: [{ nombreArticulo: 'BOLETO #0001 · ABC-123 · 02:30 H' }] })
  // The 55 is in the till and in today's takings, and the open ticket still has just its one soft
  // drink.
  expect([efectivo(), patio.boletos.cobradoHoy, caja.actual.lineas.length]).toEqual([55, 55, 1])

  // Within the tolerance nobody pays, and nothing is sold.
  await salir(moto)
  expect(patio.boletos.enPatio).toEqual([])
  // Still the one sale: the free stay closed its ticket without adding another.
  expect(buscar('ListaVentas').todos).toHaveLength(1)
  // It was the wrong car: it is in the yard again, and pays when it leaves.
  await cancelarVenta(venta!, {} as never)
  expect([efectivo(), patio.boletos.cobradoHoy]).toEqual([0, 0])
  // A fresh list reads what was stored, so this shows that the return to the yard was saved and
  // not just changed in memory.
  const releidos = new ListaBoletos()
  await releidos.carga
  for (const { enPatio } of [patio.boletos, releidos])
    expect(enPatio).toMatchObject([{ folio: '0001', importeCobrado: 0, salida: undefined }])
  await salir(patio.boletos.enPatio[0]!, ...pagar)
  expect([efectivo(), patio.boletos.cobradoHoy]).toEqual([55, 55])

  const despues = new ListaBoletos()
  await despues.carga
  expect(despues.todos).toHaveLength(2)
  // Paying again reused ticket 0001, so two tickets exist and the next number is the third.
  expect(await despues.siguienteFolio()).toBe('0003')
})

it('a car that another till let out meanwhile isn’t charged again', async () => {
  const { patio, entrar, efectivo } = await abrirPatio()
  const auto = await entrar('XYZ', 30)
  patio.elegir(auto)
  patio.marcarPerdido(true)
  const cobro = patio.cobrarSalida()
  // Waits for the payment window, so the exit has already passed its first look at the ticket when
  // the other till closes it. Only the check made at payment can notice that.
  await expect.poll(() => navegador.tope?.nombre).toBe('forma-de-pago')
  await obtenerBoletos().guardar({ ...auto, estado: 'pagado', salida: new Date() }, auto)
  await Promise.all([expect(cobro).rejects.toThrow('ya se cobró'), responder(...pagar)])
  // The refusal stops the sale as well, so no cash is counted.
  expect(efectivo()).toBe(0)
  expect(ultimoAviso()).not.toContain('cobrada')
})
