import { expect, test, vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { ponerDocumento } from './abrirDocumento'
import { continuarEnEspera, dejarEnEspera, esEnEspera, opcionPorContinuar, sinMarcaEspera } from './enEspera'
import { abrirCaja, responder, ultimoAviso } from './pruebas'

const EFECTIVO = { formaPagoSat: '01', terminacionTarjeta: '', folioPago: '', tipoCobro: 'EFECTIVO' }

async function abrir() {
  const tienda = await abrirCaja({
    articulos: [{ nombre: 'Clavo', stock: 100, precioVenta: 10 }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }],
  })
  return { ...tienda, clavos: (n: number) => tienda.caja.agregarArticulo(tienda.articulo('Clavo'), n) }
}

test('a quote comes back to the till and becomes a sale, once', async () => {
  const { caja, ventas, articulo, clavos } = await abrir()
  await clavos(3)
  const cotizacion = (await caja.cobro.accionCotizar())!
  const detalle = (await buscar('ServicioVentas').cargarVentaLocal(cotizacion.idUuid))!
  expect(caja.actual.lineas).toEqual([])
  await ponerDocumento(caja, detalle, 'continuar')
  expect(caja.actual).toMatchObject({ tipo: 'COTIZACION', totales: { total: 34.8 } })
  const venta = caja.cobrarVenta()
  await responder(['tipo-de-venta', true], ['forma-de-pago', EFECTIVO])
  expect(await venta).toMatchObject({ folio: cotizacion.folio, tipoDocumento: 'VENTA', total: 34.8 })
  expect([ventas.todos.length, articulo('Clavo').stock]).toEqual([1, 97])

  // Somebody had it open elsewhere, and charges it too.
  await ponerDocumento(caja, detalle, 'continuar')
  const otra = caja.cobrarVenta()
  await responder(['tipo-de-venta', true], ['forma-de-pago', EFECTIVO])
  expect([await otra, navegador.tope?.nombre]).toEqual([undefined, 'aviso'])
  expect([ventas.todos.length, articulo('Clavo').stock]).toEqual([1, 97])
})

test('a sale put on hold leaves the till free, and goes on as it was', async () => {
  const { caja, ventas, clavos } = await abrir()
  await clavos(2)
  caja.actual.fijarNota('Regresa a las 5')
  await dejarEnEspera(caja)
  expect([caja.pestanas.length, caja.actual.tieneContenido]).toEqual([1, false])
  expect(ventas.todos[0]!.descripcion).toBe('EN_ESPERA REGRESA A LAS 5')
  expect((await opcionPorContinuar(ventas.todos[0]!)).detalle).toMatch(
    /^En espera · .+ · \$23\.20 · REGRESA A LAS 5 · \d+ [a-z]{3}, \d+:\d+ [ap]\. m\. · CLAVO$/,
  )
  const fin = continuarEnEspera(caja)
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope, { interval: 1 }), ventas.todos[0])
  await fin
  expect(caja.actual).toMatchObject({ tipo: 'VENTA', nota: 'REGRESA A LAS 5', totales: { total: 23.2 } })
})

test('one that can not wait stays open as it was, and the cashier reads why', async () => {
  const { caja, cliente, clavos } = await abrir()
  await clavos(99)
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.cambiarFormaPago('CREDITO')
  await dejarEnEspera(caja)
  expect(ultimoAviso()).toContain('supera el credito disponible')
  expect(caja.actual).toMatchObject({ tipo: 'VENTA', nota: '', totales: { total: 1148.4 } })
})

test.each([
  ['en_espera', true, ''],
  ['EN_ESPERA·Ana', true, 'Ana'],
  ['EN_ESPERAS', false, 'EN_ESPERAS'],
])('"%s" marks a sale on hold: %s', (texto, marcada, resto) =>
  expect([esEnEspera(texto), sinMarcaEspera(texto)]).toEqual([marcada, resto]),
)

test('a credit sale gets other lines at the till, and nobody is asked to pay', async () => {
  const { caja, cliente, clavos, ventas } = await abrir()
  await clavos(5)
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.cambiarFormaPago('CREDITO')
  const fin = caja.cobrarVenta()
  await responder(['tipo-de-venta', true])
  const venta = (await fin)!
  const detalle = (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!
  await ponerDocumento(caja, detalle, 'credito')
  expect(caja.actual.notaCredito).toBe(true)
  const [linea] = caja.actual.lineas
  // Ana owes 58 of her 1000 by this very note.
  for (const [cantidad, excedido] of [
    [86, false],
    [87, true],
    [6, false],
  ] as const) {
    caja.lineas.cambiarCantidad(linea!, cantidad)
    expect(caja.actual.creditoExcedido, String(cantidad)).toBe(excedido)
  }
  await caja.cobro.accionCobrar()
  expect([cliente('Ana').deudaCliente, ventas.todos.length]).toEqual([69.6, 1])
})
