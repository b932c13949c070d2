/*
 * Runs the sales code at a till opened for a seller with one customer, Ana, and checks which
 * changes a role can't make by itself. Each test makes a sale of its own, tries the change, and
 * where a dialog comes up has responder give or refuse the code. What counts is the state
 * afterwards: the cash still due, what Ana owes, and the consent noted on the sale.
 */
import { beforeEach, expect, test } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { nuevoUuid } from '#data/database/ids'
import { anotar } from '#features/accounts/tape/accionesRenglon'
import { CintaCliente } from '#features/accounts/tape/CintaCliente'
import { leerCargo } from '#features/accounts/tape/leerCargo'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { buscar, registrar } from '#registry'
import { ServicioCaja } from '../cash/ServicioCaja'
import { estadosDocumento } from '../history/estadosDocumento'
import { formularioAbono } from '../payments/formularioAbono'
import { guardarCreditoConPermiso } from './guardarCreditoConPermiso'

/** A seller, at a till whose owner can't be reached by message. */
let caja: Awaited<ReturnType<typeof abrirCaja>>
beforeEach(async () => {
  caja = await abrirCaja({ rol: 'VENDEDOR', clientes: [{ nombreCliente: 'Ana' }] })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
})

/**
 * One line with quantity 1 and no VAT, so the total is simply the price. It reads Ana from caja
 * and therefore works only after beforeEach has run.
 */
const documento = (total: number, aCredito: boolean) => ({
  uuid: nuevoUuid(),
  lineas: [leerLineaDocumento({ nombreArticulo: 'Flete', precioUnitario: total, cantidad: 1 })],
  totales: { subtotal: total, tasaIva: 0, iva: 0, descuento: 0, total } as never,
  idCliente: caja.cliente('Ana').idCliente,
  nombreCliente: 'Ana',
  descripcion: '',
  notas: '',
  aCredito,
})
const conTarjeta = {
  formaPagoSat: '28',
  terminacionTarjeta: '1234',
  folioPago: '',
  tipoCobro: 'TARJETA_DEBITO',
}

test.each([
  [false, 1160],
  [true, 0],
])('a seller owes the drawer less by another payment form only with a code: %s', async (dado, entrega) => {
  const venta = await buscar('ServicioVentas').crearVenta(documento(1160, false))
  const accion = estadosDocumento
    .acciones(venta)
    .find(({ etiqueta }) => etiqueta === 'Cambiar forma de pago')!
  await Promise.all([accion.alPresionar!(), responder(['forma-de-pago', conTarjeta], ['autorizacion', dado])])
  // Refused, the 1160 stay due in cash; with the code they count as paid by card, and 0 is left.
  expect(buscar('ServicioCaja').resumen(new Date()).pendiente).toBe(entrega)
  const [cambio] = caja.ventas.porUuid(venta.idUuid)?.cambios ?? []
  // A refusal leaves no entry in cambios, so there is no constancia to read either.
  expect(cambio?.constancia).toBe(dado ? 'Dueño, autorizado con código local en pantalla' : undefined)
})

test('a seller writes off no debt by taking lines off a note, but may add some', async () => {
  const { idUuid } = await buscar('ServicioVentas').crearVenta(documento(4970.5, true))
  // Read anew for each call, since guardarCredito turns down a sale whose edicion isn't the
  // current one.
  const completa = async () => (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  // Both run at once: the save waits in pedirPermiso until responder answers, so awaiting it first
  // would never end.
  const [guardada] = await Promise.all([
    guardarCreditoConPermiso(await completa(), documento(376, true)),
    responder(['autorizacion', false]),
  ])
  expect([guardada, caja.cliente('Ana').deudaCliente]).toEqual([undefined, 4970.5])
  // 5000 isn't less than 4970.5, so no dialog opens and no answer is prepared.
  await guardarCreditoConPermiso(await completa(), documento(5000, true))
  expect(caja.cliente('Ana').deudaCliente).toBe(5000)
})

test.each([
  [false, 100, 'descuento'],
  [true, 50, undefined],
])('nor by a discount on a payment, but with a code: %s', async (dado, debe, falla) => {
  const { idUuid } = await buscar('ServicioVentas').crearVenta(documento(100, true))
  buscar('RolActual').fijarRol('COBRADOR')
  const formulario = formularioAbono(idUuid)
  formulario.cambiar('monto', '10')
  formulario.cambiar('descuento', '40')
  await Promise.all([formulario.guardar(), responder(['autorizacion', dado])])
  // With the code, 100 - 10 - 40 leaves 50. Without it the payment of 10 isn't taken either: the
  // debt stays at 100 and the form puts the failure on the discount.
  expect([caja.cliente('Ana').deudaCliente, formulario.falla?.campo]).toEqual([debe, falla])
})

test('whoever may only see what customers owe changes none of it', async () => {
  const { idUuid } = await buscar('ServicioVentas').crearVenta(documento(100, true))
  const ve = { rol: 'VENDEDOR', permisos: ['mod.cobranza', 'pag.ventas.cobranza'] }
  buscar('RolActual').fijarPerfil(perfilDeJson(ve))
  const formulario = formularioAbono(idUuid)
  formulario.cambiar('monto', '10')
  await formulario.guardar()
  const ana = caja.cliente('Ana')
  // Entries in both directions have to be refused, the one that takes off and the one that adds.
  for (const texto of ['-10 abono', '500 flete'])
    expect(await anotar(new CintaCliente(ana.idUuid), ana, leerCargo(texto), nuevoUuid())).toContain(
      'permiso',
    )
  // Covers the payment form as well, whose own failure isn't looked at above.
  expect(caja.cliente('Ana').deudaCliente).toBe(100)
})
