/*
 * Tests the reconciliation of card charges against a test cloud and the shop's real services. Each
 * test starts from a fresh shop with one terminal, makes charges, and then creates the controller,
 * which loads by itself; so the tests wait for `cargando` to fall before they look. They cover the
 * sums of the report, tying a charge to a sale, the limits of the period, and which sales are
 * offered for a charge.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import type { ServidorNube } from '#cloud/ServidorNube'
import { ControladorVenta } from '#features/pos/ControladorVenta'
import { responder } from '#features/pos/pruebas'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { documentosParaElegir } from '#features/sales/elegirDocumentoVenta'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { abiertos, abrirMostrador, subir, TERMINAL, tiendaConTerminal } from '../pruebas'
import { ControladorConciliacionMp } from './ControladorConciliacionMp'
import { estadosCobro, ventasPosibles } from './estadosCobro'

/**
 * The answer to the window that asks how a sale is paid.
 */
const EFECTIVO = { formaPagoSat: '01', tipoCobro: 'EFECTIVO', terminacionTarjeta: '', folioPago: '' }

let nube: ServidorNube
// The counter needs the account and the payment services that the shop sets up, so it opens
// second.
beforeEach(async () => {
  nube = await tiendaConTerminal()
  await abrirMostrador()
})
afterEach(() => nube.cerrar())

/**
 * The ticket is made from the amount, so two charges in one test need different amounts to have
 * different tickets.
 */
const cobrar = (monto: number) =>
  abiertos().cobrar({ ticket: `t${monto}`, origen: 'VENTA', monto, terminalId: TERMINAL })

it('adds up what was charged, and what failed for nothing', async () => {
  await cobrar(100)
  // Comes before the second charge, so 100 is approved and 50 stays pending.
  nube.terminarCobro()
  await cobrar(50)
  const de = new ControladorConciliacionMp()
  await vi.waitUntil(() => !de.cargando)
  const { resumen, secciones } = de.documento
  // The pending 50 counts as 0. Of the approved 100 the fee takes 3.50, which leaves 96.50, and
  // the totals equal that one row.
  expect(secciones[0]).toMatchObject({
    filas: [
      { bruto: 0, estado: 'Esperando pago', tarjeta: '' },
      { bruto: 100, comision: 3.5, neto: 96.5, estado: 'Aprobado sin aplicar', tarjeta: 'visa Débito (28)' },
    ],
    totales: { bruto: 100, comision: 3.5, neto: 96.5 },
  })
  // In order: one approved charge, gross, refunded, fee, net, and one approved charge without a
  // sale.
  expect(resumen?.map(([, valor]) => valor)).toEqual(['1', '$100.00', '$0.00', '$3.50', '$96.50', '1'])
  // The report follows the filter: with the pending ones alone in sight, no approved charge is
  // left to count.
  de.lista.alternar(de.lista.filtros.find(({ clave }) => clave === 'pendiente')!)
  expect(de.documento.resumen?.[0]).toEqual(['Cobros aprobados', '0'])

  // What was there stays in sight where the cloud doesn't answer.
  nube.fallar({ veces: 1, estado: 503 })
  // The reload fails once: both charges remain, and the failure is noted beside them.
  await de.recargar()
  expect([de.cobros.length, Boolean(de.falla)]).toEqual([2, true])
})

it('ties a charge to the sale that was written down as cash, and the drawer stops waiting for it', async () => {
  const caja = registrar('ControladorVenta', new ControladorVenta())
  await caja.abierta
  // With tax the sales come to 116, 116 and 34.80, all written down as cash. Two have the same
  // total, so the amount alone can't tell which one was paid by card.
  for (const precio of [100, 100, 30]) {
    caja.agregarLineaLibre('Clavo', 1, precio)
    const venta = caja.cobrarVenta()
    await responder(['forma-de-pago', EFECTIVO])
    await venta
  }
  await cobrar(116)
  nube.terminarCobro()
  // The sales go up before the charge is tied to one of them.
  await subir()
  const de = new ControladorConciliacionMp()
  await vi.waitUntil(() => !de.cargando)
  const ligar = estadosCobro(de)
    .acciones(de.cobros[0]!)
    .find(({ etiqueta }) => etiqueta === 'Ligar a venta')!
  // Not awaited yet: the action waits for a sale to be chosen, and the test has to choose it
  // first.
  const hecho = ligar.alPresionar!()
  const entrada = await vi.waitUntil(() => navegador.tope?.nombre === 'elegir-registro' && navegador.tope)
  const [una, otra] = buscar('ListaVentas').todos.filter(({ total }) => total === 116)
  navegador.cerrarEntrada(entrada, una)
  await hecho
  // The chosen sale turns into a card sale with the charge's id; its twin of the same amount stays
  // cash.
  expect(de.cobros).toMatchObject([{ aplicado: true, folioVenta: una!.folio }])
  expect(buscar('ListaVentas').porUuid(una!.idUuid)).toMatchObject({
    formaPago: 'TARJETA',
    idPagoTerminal: 1,
  })
  expect(otra).toMatchObject({ formaPago: 'CONTADO' })
  // The charge is paid and its sale stands, so nothing has to go back. After the cancellation
  // below the same question gives true.
  expect(de.debeDevolverse(de.cobros[0]!)).toBe(false)
  const consiente = (await pedirPermiso('acc.ventas.cancelar', { lineas: [] }))!
  const completa = (await buscar('ServicioVentas').cargarVentaLocal(una!.idUuid))!
  // Taken before the cancellation. Cash is 116 + 34.80 = 150.80, and the 116 that was tied has
  // moved to the card side.
  const cajaAntes = buscar('ServicioCaja').resumen(new Date())
  await cancelarVenta(completa, consiente)
  expect(de.debeDevolverse(de.cobros[0]!)).toBe(true)
  expect(cajaAntes).toMatchObject({
    efectivo: 150.8,
    tarjeta: 116,
    totalTerminalMp: 116,
  })
})

it('has what was charged late in the evening, when the cloud’s day is over', async () => {
  await cobrar(70)
  // 04:30 at +05:00 is 23:30 UTC of the day before, so the written date says 6 March while the
  // clock set below says 5 March.
  nube.nube.almacen.hacer(
    "UPDATE cobros SET json = json_set(json, '$.fechaCreacion', '2026-03-06T04:30:00+05:00')",
  )
  // Just `Date` is faked, and only while the controller is built, since it fixes its period there.
  // Real time is back before the wait, which has to see time pass.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T23:30:00Z') })
  const de = new ControladorConciliacionMp()
  vi.useRealTimers()
  await vi.waitUntil(() => !de.cargando)
  expect(de.cobros).toMatchObject([{ monto: 70 }])
})

it('offers first the sale that was made with a charge, where the cloud has refused to tie it', async () => {
  const cobro = await cobrar(116)
  const venta = (folio: string, campos: object) =>
    leerDocumentoVenta({ folio, tipoDocumento: 'VENTA', total: 116, ...campos })
  // Two sales carry this charge's id, and one of them is cancelled.
  const suya = { formaPago: 'TARJETA', idPagoTerminal: cobro.idPagoTerminal }
  const ventas = [
    venta('V-1', { formaPago: 'CONTADO' }),
    venta('V-2', suya),
    venta('V-3', { formaPago: 'TARJETA', idPagoTerminal: 99 }),
    venta('V-4', { ...suya, estadoDocumento: 'CANCELADA' }),
  ]
  registrar('ListaVentas', { recientes: ventas } as never)
  const { probable, sirve } = ventasPosibles(cobro)
  // V-2 was made with this charge and leads; V-1 is cash of the same total and may be tied. V-3
  // belongs to charge 99 and V-4 is cancelled, so neither is offered.
  const ofrecidas = documentosParaElegir(probable, sirve).visibles
  expect(ofrecidas.map(({ folio }) => folio)).toEqual(['V-2', 'V-1'])
})
