/*
 * Plays the payment step of a sale against a test cloud, from the cashier's key to the saved sale,
 * and breaks it at different points: lost answers, closed windows, a restart, a full disk.
 * Whatever happens, the charge in the cloud, the local sale and the list of open charges must
 * agree in the end. Each test starts with one ticket of 116 and a shop that has a terminal. The
 * helpers stand for what the cashier, the customer and the power do, and a test's steps depend on
 * their order.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { conEfectivo } from '#business/document/FormaPagoElegida'
import type { ServidorNube } from '#cloud/ServidorNube'
import { ControladorVenta } from '#features/pos/ControladorVenta'
import { responder } from '#features/pos/pruebas'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { abiertos, abrirMostrador, enVentana, reiniciarCobros, subir, tiendaConTerminal } from '../pruebas'
import type { CobroEnCurso } from './CobroEnCurso'

let nube: ServidorNube
beforeEach(async () => {
  nube = await tiendaConTerminal()
  await abrirMostrador()
  await abrirCaja()
  // The line of 100 makes a total of 116, the amount that the charges below are measured against.
  caja().agregarLineaLibre('Clavo', 1, 100)
})
afterEach(() => nube.cerrar())

/**
 * Looked up at each call, since reiniciar registers a new controller and a kept reference would
 * still point to the old one.
 */
const caja = () => buscar('ControladorVenta')
const abrirCaja = () => registrar('ControladorVenta', new ControladorVenta()).abierta

/** The power is back: only what was written down is known. */
async function reiniciar() {
  // The ticket has to be written before the old controller closes, or the new one would have
  // nothing to find. The windows and the charges in memory go before the new controller opens.
  await caja().guardado()
  caja().alCerrar()
  navegador.retirar([...navegador.pila])
  reiniciarCobros()
  await abrirCaja()
}

const CON_TERMINAL = {
  formaPagoSat: '04',
  tipoCobro: 'TARJETA_CREDITO',
  terminacionTarjeta: '',
  folioPago: '',
  cobrarConTerminal: true,
}
const EFECTIVO = { formaPagoSat: '01', tipoCobro: 'EFECTIVO', terminacionTarjeta: '', folioPago: '' }
const porTerminal = ['forma-de-pago', CON_TERMINAL] as [string, unknown]

/** F2, cash sale, terminal. */
async function empezar() {
  const cobro = caja().cobrarVenta()
  await responder(porTerminal)
  // The promise of the sale travels inside an object. Returned bare from an async function it
  // would be awaited, and the sale can't end before the test has acted on the window.
  return { cobro, ventana: await enVentana() }
}
/** F2 once more: what was begun before comes up by itself. */
async function seguir() {
  return caja().cobrarVenta()
}
/**
 * Accepts the offer to book the sale with the charge that was already approved. Returning the
 * promise bare makes the caller wait for the saved sale.
 */
const usarAprobado = async () => {
  const cobro = caja().cobrarVenta()
  await responder(['dialogo', true])
  return cobro
}
const pagar = () => nube.terminarCobro()
/**
 * Closes without a result, which elegirCobro takes as leaving the sale. The test of the refused
 * card passes null instead, and that leads back to the choice of payment.
 */
const cerrarVentana = () => navegador.cerrarEntrada(navegador.tope!)

const UNO = '/v1/mercadopago/cobros/1'
const COBRO = `GET ${UNO}`

/**
 * Each entry may take its own way, but must end with one approved charge and one saved sale of
 * 116, because the same checks follow them all.
 */
const ROTURAS: [string, () => Promise<unknown>][] = [
  [
    'nothing breaks',
    async () => {
      const { cobro, ventana } = await empezar()
      pagar()
      await ventana.consultar()
      await cobro
    },
  ],
  [
    'the answer to the charge is lost, and the cashier tries again',
    async () => {
      // The cloud makes the charge and only its answer is lost. Trying again must come to that
      // same charge, as a second row in the cloud would fail the final check.
      nube.fallar({ ruta: 'POST /v1/mercadopago/cobros', veces: 1, trasHacer: true, respuesta: 'cortada' })
      const { cobro, ventana } = await empezar()
      // The customer may be paying just now: nobody says that he wasn't charged.
      expect([ventana.paso, ventana.sinSaber]).toEqual(['terminado', true])
      await ventana.reintentar()
      pagar()
      await ventana.consultar()
      await cobro
    },
  ],
  [
    'the line is gone for a while',
    async () => {
      const { cobro, ventana } = await empezar()
      // One failure for the query and one for the cancellation: neither may end the wait, as the
      // charge is still alive at the terminal.
      for (const ruta of [COBRO, `POST ${UNO}/cancelar`]) nube.fallar({ ruta, veces: 1, estado: 503 })
      await ventana.consultar()
      await ventana.cancelar()
      expect([ventana.paso, ventana.sinRespuesta]).toEqual(['esperando', true])
      pagar()
      await ventana.consultar()
      await cobro
    },
  ],
  [
    'the customer pays while it is cancelled',
    async () => {
      const { cobro, ventana } = await empezar()
      pagar()
      // The approval came first, so the cancellation finds a paid charge and the sale has to be
      // saved after all.
      await ventana.cancelar()
      await cobro
    },
  ],
  [
    'the window goes away while he pays',
    async () => {
      const { cobro } = await empezar()
      cerrarVentana()
      await cobro
      pagar()
      await usarAprobado()
    },
  ],
  [
    'the power goes while he holds his card',
    async () => {
      void empezar()
      // The restart must wait until the charge is on the list of open ones; before that there
      // would be nothing to resume.
      await vi.waitUntil(() => abiertos().todos[0]?.cobro)
      await reiniciar()
      // No dialog is answered here: a pending charge for the same amount opens its window again
      // without asking.
      const venta = seguir()
      const { paso, consultar } = await enVentana()
      expect(paso).toBe('esperando')
      pagar()
      await consultar()
      await venta
    },
  ],
  [
    'the power goes before the sale is saved',
    async () => {
      const { ventana } = await empezar()
      pagar()
      // The approval is learnt through the open charges and not through the window, so the power
      // goes with a paid charge and no sale.
      await abiertos().seguir(ventana.cobro!)
      await reiniciar()
      await usarAprobado()
    },
  ],
  [
    'the sale can’t be saved, and then there is no line',
    async () => {
      const crear = vi
        .spyOn(buscar('ServicioVentas'), 'crearVenta')
        .mockRejectedValueOnce(new Error('Disco lleno'))
      const { cobro, ventana } = await empezar()
      pagar()
      await ventana.consultar()
      await cobro
      crear.mockRestore()
      navegador.retirar([...navegador.pila])
      // The cloud can't be asked about the charge, yet the approved one must still be offered,
      // from what was noted before.
      nube.fallar({ ruta: COBRO, veces: 1, estado: 503 })
      await usarAprobado()
    },
  ],
]

it.each(ROTURAS)('one charge, one sale, and one belongs to the other, where %s', async (_caso, hacer) => {
  await hacer()
  // Read from the cloud's own table, so that a charge made twice would show up as a second row.
  const cobros = nube.nube.almacen.todas<{ json: string }>('SELECT json FROM cobros')
  expect(cobros.map(({ json }) => JSON.parse(json).estado)).toEqual(['APROBADO'])
  const [venta, ...otras] = buscar('ListaVentas').todos
  expect([venta?.total, venta?.formaPago, venta?.terminacionTarjeta, otras]).toEqual([
    116,
    'TARJETA',
    '1234',
    [],
  ])
  // The cloud doesn't know the sale yet; then the first try to tie it gets lost.
  await abiertos().revisar()
  // The sale goes up first. The next check ties the charge to it, but the answer is cut off, so
  // the charge stays on the list; the check after that repeats the tie and takes it off.
  await subir()
  nube.fallar({
    ruta: `POST ${UNO}/aplicar`,
    veces: 1,
    trasHacer: true,
    respuesta: 'cortada',
  })
  await abiertos().revisar()
  expect(abiertos().todos).toHaveLength(1)
  await abiertos().revisar()
  expect(abiertos().todos).toHaveLength(0)
  const ligados = await buscar('ServicioMercadoPago').listarCobros(new Date(), new Date())
  expect(ligados).toMatchObject([{ aplicado: true, folioVenta: venta!.folio }])
})

it('a ticket that was paid in cash after all leaves no charge waiting at the terminal', async () => {
  const { cobro, ventana } = await empezar()
  cerrarVentana()
  await cobro
  nube.fallar({ ruta: COBRO, veces: 1, estado: 503 })
  const venta = caja().cobrarVenta()
  // With the query failing, the cashier is asked whether the earlier charge was paid. "otra" says
  // that it wasn't and goes on to the payment form; the charge itself is cancelled later, by
  // revisar.
  await responder(['dialogo', 'otra'], ['forma-de-pago', EFECTIVO])
  expect(await venta).toMatchObject({ formaPago: 'CONTADO' })
  await abiertos().revisar()
  expect(await buscar('ServicioMercadoPago').obtenerCobro(ventana.cobro!.idPagoTerminal)).toMatchObject({
    estado: 'CANCELADO',
  })
  expect(abiertos().todos).toHaveLength(0)
})

it('says at once that a card paid what was then saved as cash', async () => {
  const { cobro } = await empezar()
  cerrarVentana()
  await cobro
  pagar()
  const venta = caja().cobrarVenta()
  // Declining the approved charge makes cobroAnterior go on and return nothing, so the payment
  // form comes next.
  await responder(['dialogo', false], ['forma-de-pago', EFECTIVO])
  const { folio } = (await venta)!
  await abiertos().revisar()
  expect(avisos.banner?.mensaje).toContain(`y ${folio} se guardó con otra forma de pago`)
})

it('a ticket that is cleared away takes its link with it, also without a line, and says so where that was paid', async () => {
  const limpiar = async () => {
    const limpia = caja().limpiarVenta()
    await responder(['limpiar-venta', 'limpiar'])
    await limpia
  }
  const estado = async ({ cobro }: CobroEnCurso) =>
    (await buscar('ServicioMercadoPago').obtenerCobro(cobro!.idPagoTerminal)).estado
  // Each round makes one more charge, numbered from 1, which is why the round without a line
  // breaks the route of charge 2. A paid charge stays approved, as clearing the ticket can't undo
  // it.
  for (const [caso, queda] of [
    ['pendiente', 'CANCELADO'],
    ['sin línea', 'CANCELADO'],
    ['pagado', 'APROBADO'],
  ] as const) {
    caja().agregarLineaLibre('Clavo', 1, 100)
    const { cobro, ventana } = await empezar()
    cerrarVentana()
    await cobro
    if (caso === 'pagado') pagar()
    if (caso === 'sin línea') nube.fallar({ ruta: `GET /v1/mercadopago/cobros/2`, veces: 1, estado: 503 })
    await limpiar()
    if (caso === 'sin línea') {
      // The charge that couldn't be cancelled stays on the list without its ticket, and the next
      // check cancels it.
      await vi.waitUntil(() => abiertos().todos.some(({ ticket }) => !ticket))
      await abiertos().revisar()
    }
    await vi.waitUntil(async () => (await estado(ventana)) === queda)
  }
  await vi.waitUntil(() => avisos.banner?.mensaje.includes('ya estaba pagado'))

  // Emptied line by line, its tab goes without a question.
  caja().agregarLineaLibre('Clavo', 1, 100)
  const { cobro, ventana } = await empezar()
  cerrarVentana()
  await cobro
  caja().nuevaPestana()
  caja().cambiarPestana(0)
  caja().lineas.eliminar(caja().actual.lineas[0]!)
  // Nothing answers a dialog here, so a question would leave this waiting. The charge of the
  // emptied ticket must be cancelled all the same.
  await caja().limpiarVenta()
  await vi.waitUntil(async () => (await estado(ventana)) === 'CANCELADO')
})

it('is never saved as paid by a charge that nobody made', async () => {
  // The payment asks for the terminal but carries no charge, and that alone must be refused; the
  // cast allows a sale with nothing but lines and a total.
  const nuevo = { lineas: [], totales: { total: 1 } } as never
  await expect(buscar('ServicioVentas').crearVenta(nuevo, CON_TERMINAL)).rejects.toThrow('Falta cobrar')
})

it('says in words why a card was refused, and whatever else the cloud calls it as it came', async () => {
  const { ventana } = await empezar()
  const motivos = {
    cc_rejected_insufficient_amount: 'Pago rechazado (no tiene fondos suficientes)',
    algo_nuevo: 'Pago rechazado (algo_nuevo)',
  }
  for (const [detalleEstadoMp, mensaje] of Object.entries(motivos)) {
    nube.terminarCobro({ estado: 'RECHAZADO', detalleEstadoMp })
    await ventana.consultar()
    expect([ventana.mensaje, ventana.sinSaber]).toEqual([mensaje, false])
    // Starts a new charge, so that the next reason has one to refuse.
    await ventana.reintentar()
  }
})

it('lets whoever’s card was refused pay in cash, without beginning anew', async () => {
  const { cobro, ventana } = await empezar()
  nube.terminarCobro({ estado: 'RECHAZADO' })
  await ventana.consultar()
  // A null result isn't undefined: elegirCobro stays in its loop and asks for another way to pay,
  // as long as no charge of the ticket is still open.
  navegador.cerrarEntrada(navegador.tope!, null)
  await responder(['forma-de-pago', EFECTIVO])
  expect(await cobro).toMatchObject({ formaPago: 'CONTADO', total: 116 })
})

it('ends by itself after five minutes, and the next try is another charge', async () => {
  const { cobro, ventana } = await empezar()
  // 301,000 ms is one second past the five minutes. The real clock returns before the retry, so
  // that the second charge doesn't start out late.
  const ahora = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 301_000)
  await ventana.consultar()
  ahora.mockRestore()
  expect([ventana.paso, ventana.mensaje]).toEqual([
    'terminado',
    'Se agotó el tiempo de espera; el cobro se canceló en la terminal.',
  ])
  await ventana.reintentar()
  expect([ventana.paso, ventana.cobro?.idPagoTerminal]).toEqual(['esperando', 2])
  // Its voucher has the digits that the cloud doesn't know.
  nube.terminarCobro({ last4: '' })
  await ventana.consultar()
  // Three digits are not enough and leave the window open; "0042" ends it, and its zeros must
  // survive.
  for (const digitos of ['123', '0042']) {
    ventana.escribirTerminacion(digitos)
    await ventana.confirmarTerminacion()
  }
  expect(await cobro).toMatchObject({ terminacionTarjeta: '0042', idPagoTerminal: 2 })
})

it('asks for the digits of the voucher again where the power went before they were typed', async () => {
  const { ventana } = await empezar()
  nube.terminarCobro({ last4: '' })
  await ventana.consultar()
  expect(ventana.paso).toBe('terminacion')
  await reiniciar()
  const venta = caja().cobrarVenta()
  // Two steps: the approved charge is accepted first, then conTerminacion opens the window again
  // because the digits are missing.
  await responder(['dialogo', true])
  const otra = await enVentana()
  expect(otra.paso).toBe('terminacion')
  otra.escribirTerminacion('0042')
  await otra.confirmarTerminacion()
  expect(await venta).toMatchObject({ terminacionTarjeta: '0042', idPagoTerminal: 1 })
})

it('asks for them also where something came into the ticket since, and cash pays the rest', async () => {
  const { ventana } = await empezar()
  nube.terminarCobro({ last4: '' })
  await ventana.consultar()
  await reiniciar()
  caja().agregarLineaLibre('Cinta', 1, 50)
  const venta = caja().cobrarVenta()
  await responder(['dialogo', true])
  const otra = await enVentana()
  expect(otra.paso).toBe('terminacion')
  otra.escribirTerminacion('0042')
  await otra.confirmarTerminacion()
  // The second line of 50 adds 58 and makes the total 174. The charge covers 116, and the accepted
  // dialog puts the other 58 down as cash.
  expect(await venta).toMatchObject({
    terminacionTarjeta: '0042',
    partes: [
      { tipoCobro: 'EFECTIVO', monto: 58 },
      { tipoCobro: 'TARJETA_DEBITO', monto: 116 },
    ],
  })
})

it('can be left for later where the terminal holds on to a charge that was cancelled', async () => {
  const { ventana } = await empezar()
  // The cloud answers the cancellation with a charge that is still pending, so the window must go
  // on waiting.
  const cuerpo = { cobro: { idPagoTerminal: 1, monto: 116, estado: 'PENDIENTE' } }
  nube.fallar({ ruta: `POST ${UNO}/cancelar`, veces: 1, estado: 200, cuerpo })
  await ventana.cancelar()
  expect([ventana.paso, ventana.sinRespuesta]).toEqual(['esperando', true])
  // Then somebody has pressed the terminal's own key: the next charge is free of that.
  nube.terminarCobro({ estado: 'CANCELADO' })
  await ventana.consultar()
  await ventana.reintentar()
  expect([ventana.paso, ventana.sinRespuesta]).toEqual(['esperando', false])
})

it('takes the rest of what was paid in part with cash, also after the power was gone', async () => {
  void caja().cobrarVenta()
  // Of the 116, 60 are cash, and only 56 go to the terminal.
  const enParte = conEfectivo(CON_TERMINAL, 60, 56)
  await responder(['forma-de-pago', enParte])
  const ventana = await enVentana()
  expect(ventana.pedido.monto).toBe(56)
  nube.terminarCobro()
  await abiertos().seguir(ventana.cobro!)
  await reiniciar()
  // The cash of 60 was kept with the charge: 116 less 60 is the 56 that were charged, so it fits
  // exactly and nothing more is asked for.
  expect(await usarAprobado()).toMatchObject({
    total: 116,
    formaPago: 'MIXTO',
    partes: [
      { tipoCobro: 'EFECTIVO', monto: 60 },
      { tipoCobro: 'TARJETA_DEBITO', monto: 56 },
    ],
  })
  await subir()
  await abiertos().revisar()
  expect(abiertos().todos).toHaveLength(0)
  expect(buscar('ServicioCaja').resumen(new Date())).toMatchObject({ efectivo: 60, totalTerminalMp: 56 })
})

it('asks for the rest alone where something came into a ticket that was paid', async () => {
  const { cobro } = await empezar()
  cerrarVentana()
  await cobro
  pagar()
  caja().agregarLineaLibre('Tuerca', 1, 10)
  // 110 comes to 127.60 and 116 is paid, so 11.60 is missing and goes down as cash.
  expect(await usarAprobado()).toMatchObject({
    total: 127.6,
    partes: [
      { tipoCobro: 'EFECTIVO', monto: 11.6 },
      { tipoCobro: 'TARJETA_DEBITO', monto: 116 },
    ],
  })
  await subir()
  await abiertos().revisar()
  expect(abiertos().todos).toHaveLength(0)
})

it('tells of money that came in for nothing, until its ticket is sold with it', async () => {
  const { cobro, ventana } = await empezar()
  cerrarVentana()
  await cobro
  nube.terminarCobro({ fechaAprobacion: new Date(Date.now() - 600_000).toISOString() })
  ventana.alCerrar()
  await abiertos().revisar()
  await vi.waitUntil(() => avisos.banner?.mensaje.includes('El cliente ya pagó $116.00'))
  await usarAprobado()
  await abiertos().revisar()
  // The banner may be gone altogether, which is just as good; the empty text lets the check run
  // then.
  expect(avisos.banner?.mensaje ?? '').not.toContain('ya pagó')
})
