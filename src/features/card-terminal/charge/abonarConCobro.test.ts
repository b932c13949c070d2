/*
 * Tests payments on a credit sale by terminal and link, from the charge to the booked payment, its
 * tie in the cloud and the refund. Before each test a new server and a new sale are put into
 * `nube` and `nota`, which the helpers read. Most tests begin a charge without awaiting it, let
 * the server finish it, have the window ask for it, and then look at the debt. A charge is tied
 * only after `subir` has sent the payment up and `revisar` has looked again, in that order.
 */
import type { ReactElement } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import type { AbonoCobrado, AbonoVenta } from '#business/document/AbonoVenta'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import type { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { responder } from '#features/pos/pruebas'
import { anularAbono } from '#features/sales/changes/anularAbono'
import { registrarAbono } from '#features/sales/registrarAbono'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar as poner } from '#registry'
import type { CobroTerminal } from '../CobroTerminal'
import { abiertos, abrirMostrador, enVentana, reiniciarCobros, subir, tiendaConTerminal } from '../pruebas'
import { ControladorConciliacionMp } from '../reconciliation/ControladorConciliacionMp'
import { estadosCobro } from '../reconciliation/estadosCobro'
import { formularioReembolso } from '../refund/formularioReembolso'
import { ofrecerReembolsos } from '../refund/ofrecerReembolsos'
import { ServicioMercadoPago } from '../ServicioMercadoPago'
import { abonarConCobro } from './abonarConCobro'
import { registrarAbonoDesdeCobro } from './registrarAbonoDesdeCobro'

let nube: ServidorNube
let nota: DetalleVenta

// The order counts: the sale is made through the registered services, so the shop and its counter
// must stand before `fiar` runs.
beforeEach(async () => {
  nube = await tiendaConTerminal()
  await abrirMostrador()
  nota = await fiar()
})
afterEach(() => nube.cerrar())

/**
 * Sells 2 × 100 without tax on credit, so each note starts out owing 200; the balances expected
 * below count down from there.
 */
const fiar = () => {
  const lineas = [leerLineaDocumento({ nombreArticulo: 'Clavo', precioUnitario: 100, cantidad: 2 })]
  return buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas,
    totales: calcularTotales(lineas, { aplicaIva: false, tasaIva: 0 }),
    nombreCliente: 'Beto',
    descripcion: '',
    notas: '',
    aCredito: true,
  })
}

/**
 * Looks the note up anew each time, because `nota` is what crearVenta returned and isn't relied on
 * to follow later payments.
 */
const debe = (de = nota) => buscar('ListaVentas').porUuid(de.idUuid)!.saldoPendiente
const cobros = () => buscar('ServicioMercadoPago').listarCobros(new Date(), new Date())

it('books what was charged once, also where the power went between the two, and each payment anew', async () => {
  // Deliberately never awaited: this attempt is cut off before its payment is booked.
  void abonarConCobro(nota, { monto: 50, conLink: false })
  const ventana = await enVentana()
  nube.terminarCobro()
  // Lets the till learn that the charge was paid. Closing the window, emptying the stack and
  // restarting the charges then play the power cut.
  await abiertos().seguir(ventana.cobro!)
  ventana.alCerrar()
  navegador.retirar([...navegador.pila])
  reiniciarCobros()
  // The same 50 again. The till finds the paid charge and asks about it; answering true books that
  // one instead of charging anew, which leaves 200 − 50 = 150.
  const abono = abonarConCobro(nota, { monto: 50, conLink: false })
  await responder(['dialogo', true])
  expect((await abono)?.abono).toMatchObject({
    montoAbono: 50,
    metodoPago: 'TARJETA',
    nota: 'MP 9000001 ****1234',
    last4Terminal: '1234',
  })
  expect(debe()).toBe(150)

  // The same amount again, before the first one is tied, is another charge.
  const otro = abonarConCobro(nota, { monto: 50, conLink: true })
  const segunda = await enVentana()
  nube.terminarCobro()
  await segunda.consultar()
  await otro
  expect(debe()).toBe(100)
  // Somebody books it by hand in the reconciliation, too.
  for (const cobro of await cobros()) await registrarAbonoDesdeCobro(cobro, nota)
  // Both charges already have their payment, so booking them by hand must add nothing; two more
  // payments of 50 would have brought this to 0.
  expect(debe()).toBe(100)

  // revisarUno ties a charge only when its payment is known to be uploaded. Without this step the
  // list wouldn't be empty below.
  await subir()
  await abiertos().revisar()
  expect(abiertos().todos).toHaveLength(0)
  expect(await cobros()).toMatchObject([
    { aplicado: true, folioVenta: nota.folio },
    { aplicado: true, folioVenta: nota.folio },
  ])
  // 3.5 % of each.
  expect(buscar('ServicioCaja').resumen(new Date())).toMatchObject({
    tarjeta: 100,
    totalTerminalMp: 100,
    comisionTerminalMp: 3.5,
    pendiente: 0,
  })
})

it('a payment in whose note another charge is named isn’t that of this one', async () => {
  void abonarConCobro(nota, { monto: 50, conLink: true })
  await enVentana()
  // '123' is the beginning of '1234', the number booked next for another charge. A search for mere
  // text in the payment's note would take that payment for this one's, and the debt would stop at
  // 150 instead of 100.
  nube.terminarCobro({ mpPaymentId: '123' })
  const [cobro] = await cobros()
  await registrarAbonoDesdeCobro({ ...cobro!, idPagoTerminal: 99, mpPaymentId: '1234' }, nota)
  await registrarAbonoDesdeCobro(cobro!, nota)
  expect(debe()).toBe(100)
})

it('lets another note have what was charged for one that was paid off meanwhile, and ties it there', async () => {
  const otra = await fiar()
  const abono = abonarConCobro(nota, { monto: 150, conLink: true })
  const ventana = await enVentana()
  // Cash pays the whole 200 while the link for 150 is still open, so the charge that is approved
  // next finds no debt to pay.
  await registrarAbono(nota, { monto: 200, metodoPago: 'EFECTIVO' })
  nube.terminarCobro()
  await ventana.consultar()
  // Declining what the dialog offers leaves the charge paid but without a payment, which is where
  // the reconciliation takes over.
  await responder(['dialogo', false])
  expect(await abono).toBeUndefined()

  const de = new ControladorConciliacionMp()
  // The controller loads by itself once created; before that is done `cobros[0]` may not exist.
  await vi.waitUntil(() => !de.cargando)
  // Built anew at each call, as the actions offered depend on the current role and on how the
  // charge stands.
  const accion = () =>
    estadosCobro(de)
      .acciones(de.cobros[0]!)
      .find(({ etiqueta }) => etiqueta === 'Registrar abono')
  const registrar = () => accion()!.alPresionar!()
  // Who only sells could pay a friend's note with it.
  const rol = buscar('RolActual')
  poner('RolActual', { perfil: perfilDeRol('VENDEDOR') } as never)
  expect(accion()).toBeUndefined()
  poner('RolActual', rol)
  // The action waits for a note to be chosen, so the answer has to be given alongside it; awaiting
  // one before the other would hang.
  await Promise.all([registrar(), responder(['elegir-registro', otra])])
  // Nobody is asked again, and nobody pays again.
  await registrar()
  // The first note stays at 0 and the other owes 200 − 150 = 50. A second booking of the same
  // charge would have shown here.
  expect([debe(), debe(otra)]).toEqual([0, 50])
  reiniciarCobros()
  await subir()
  await abiertos().revisar()
  // The controller isn't told to reload; its list has to pick up the tie on its own.
  await vi.waitUntil(() => de.cobros[0]?.aplicado)
  expect(de.cobros).toMatchObject([{ folioVenta: otra.folio }])

  // Who takes the payment back and keeps the money is reminded of it.
  expect(de.debeDevolverse(de.cobros[0]!)).toBe(false)
  const [{ abono: pagado }] = buscar('ListaVentas').abonosDe(otra) as [AbonoCobrado]
  await anularAbono(pagado, (await pedirPermiso('acc.ventas.eliminar_abono', { lineas: [] }))!)
  // The payment is gone but the card was charged, so the money is now owed back, which it wasn't
  // while the payment stood.
  expect(de.debeDevolverse(de.cobros[0]!)).toBe(true)
  de.alCerrar()
})

it('takes a link back once its note was paid off in another way', async () => {
  void abonarConCobro(nota, { monto: 200, conLink: true })
  await enVentana()
  // Closes the window with null, as leaving it for later does, so the charge stays open.
  navegador.cerrarEntrada(navegador.tope!, null)
  // The note still owes the full 200, so this look must leave the link alone.
  await abiertos().revisar()
  expect(await cobros()).toMatchObject([{ estado: 'PENDIENTE' }])
  // One peso is enough: the note then owes 199, less than the 200 of the link, and the next look
  // has to cancel it.
  await registrarAbono(nota, { monto: 1, metodoPago: 'EFECTIVO' })
  await abiertos().revisar()
  expect(await cobros()).toMatchObject([{ estado: 'CANCELADO' }])
})

it('gives back what is left of a charge, once where the answer was lost', async () => {
  void abonarConCobro(nota, { monto: 50, conLink: true })
  await enVentana()
  nube.terminarCobro()
  const [cobro] = await cobros()
  const permiso = (await pedirPermiso('acc.ventas.cancelar', { lineas: [] }))!
  const formulario = formularioReembolso(cobro!, permiso)
  // One cent above what was charged, and no amount at all. Each must fail with its own message and
  // leave the form usable for the next try.
  for (const [texto, falla] of [
    ['50.01', 'Máximo reembolsable: $50.00'],
    ['', 'Monto inválido'],
  ] as const) {
    formulario.cambiar('monto', texto)
    expect(await formulario.guardar()).toBeUndefined()
    expect(formulario.falla?.mensaje).toBe(falla)
  }
  // A decimal comma is read like a point: 12.5.
  formulario.cambiar('monto', '12,5')
  // The server carries out the refund and then answers 504, so the form sees a failure although
  // the money went back. The second `guardar` must end at 12.5 in all, not 25.
  nube.fallar({ ruta: 'POST /v1/mercadopago/cobros/1/reembolsar', veces: 1, trasHacer: true, estado: 504 })
  expect(await formulario.guardar()).toBeUndefined()
  expect(await formulario.guardar()).toMatchObject({ montoReembolsado: 12.5, estado: 'REEMBOLSO_PARCIAL' })
  expect(await cobros()).toMatchObject([{ montoReembolsado: 12.5 }])
})

// The second case takes the charge's number off the payment, so the charge can't be found from
// what the till has stored.
it.each([
  ['', (abono: AbonoVenta) => abono],
  [
    ', also where only the cloud knows which',
    (abono: AbonoVenta) => ({ ...abono, folioPagoTerminal: undefined }),
  ],
])('offers back what payments took from cards, once their sale is cancelled%s', async (_, conocido) => {
  const abono = abonarConCobro(nota, { monto: 50, conLink: true })
  const ventana = await enVentana()
  nube.terminarCobro()
  await ventana.consultar()
  await abono
  await subir()
  await abiertos().revisar()
  const venta = (await buscar('ServicioVentas').cargarVentaLocal(nota.idUuid))!
  const permiso = (await pedirPermiso('acc.ventas.cancelar', { lineas: [] }))!
  // He had paid by his link days before anybody booked it.
  const antes = new Date(Date.now() - 5 * 86_400_000).toISOString()
  // Moves the charge five days back on the server, so that a search of today's charges alone would
  // miss it.
  nube.nube.almacen.hacer(
    `UPDATE cobros SET json = json_set(json, '$.fechaCreacion', '${antes}', '$.fechaAprobacion', '${antes}')`,
  )
  // The program has just started, and had no answer yet to how the shop charges cards.
  const servicio = poner('ServicioMercadoPago', new ServicioMercadoPago())
  // The one failing answer leaves `config` undefined, and the refund has to be offered all the
  // same.
  nube.fallar({ ruta: 'GET /v1/mercadopago/config', veces: 1, estado: 500 })
  await servicio.refrescarConfig()
  expect(servicio.config).toBeUndefined()
  const sabida = { ...venta, abonos: venta.abonos.map(conocido) }
  // No expect follows: what is tested is that a 'reembolso' window turns up to be answered.
  await Promise.all([ofrecerReembolsos(sabida, permiso), responder(['reembolso'])])
})

// Of 60 to give back, the second card is offered what the first didn't return, but no more than
// its own 50: 60 − 0 is capped at 50, 60 − 20 = 40, and 60 − 50 = 10.
it.each([
  ['declined', 0, 50],
  ['given back in part', 20, 40],
  ['given back', 50, 10],
])('offers the rest on the second card where the first refund was %s', async (_, devuelto, resto) => {
  for (const monto of [50, 50]) {
    const abono = abonarConCobro(nota, { monto, conLink: true })
    const ventana = await enVentana()
    nube.terminarCobro()
    await ventana.consultar()
    await abono
    await subir()
  }
  await abiertos().revisar()
  const venta = (await buscar('ServicioVentas').cargarVentaLocal(nota.idUuid))!
  const permiso = (await pedirPermiso('acc.ventas.cancelar', { lineas: [] }))!
  // Waits for the refund window, then calls its `dibujar` and reads the props of the element, so
  // the offer is checked without rendering it.
  const ofrecido = async () => {
    const { dibujar } = await vi.waitUntil(() => navegador.tope?.nombre === 'reembolso' && navegador.tope)
    return (dibujar!(() => {}) as ReactElement<{ cobro: CobroTerminal; monto: number }>).props
  }
  // Not awaited yet, because it goes on only as each of the two windows is answered.
  const oferta = ofrecerReembolsos(venta, permiso, { monto: 60 })
  const { cobro, monto } = await ofrecido()
  // The first card took 50, so no more than that is offered on it, though 60 is wanted.
  expect(monto).toBe(50)
  // Undefined stands for a declined refund; otherwise the window answers with the charge and what
  // was given back on it.
  await responder(['reembolso', devuelto ? { ...cobro, montoReembolsado: devuelto } : undefined])
  expect((await ofrecido()).monto).toBe(resto)
  await responder(['reembolso'])
  await oferta
})
