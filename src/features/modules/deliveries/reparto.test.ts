/*
 * Tests the forms that send a part to a workshop and close its delivery, against a till opened
 * afresh for each test. The first test follows deliveries from the form to their final state. The
 * others check how workshop, address and sale pull each other along in the form, and what somebody
 * typed himself being kept.
 */
import { expect, test } from 'vitest'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { cierreDe } from './DialogoEntregado'
import { nuevoEnvio, ponerTaller, ponerVenta } from './DialogoEnvio'
import { obtenerEntregas } from './ListaEntregas'
import { regresarPieza, salirARuta } from './moverEntrega'

test('a part is sent with or without a rider, and ends with who took it, or back at the counter', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Taller Ruiz' }] })
  // Fills a new form from defaults that `datos` overrides, and gives the saved delivery or, where
  // saving failed, the name of the field at fault.
  const enviar = async (datos: object) => {
    const f = nuevoEnvio()
    const campos = {
      cliente: cliente('Taller Ruiz').idUuid,
      direccion: 'Bahía 2',
      porCobrar: '500',
      ...datos,
    }
    for (const [campo, valor] of Object.entries(campos)) f.cambiar(campo as 'direccion', valor)
    return (await f.guardar()) ?? f.falla?.campo
  }
  expect([await enviar({ cliente: '' }), await enviar({ porCobrar: 'mucho' })]).toEqual([
    'cliente',
    'porCobrar',
  ])
  const conMoto = await enviar({ repartidor: 'Chuy', pideCasco: true })
  expect(conMoto).toMatchObject({ estado: 'en_ruta', salida: expect.any(Date), taller: 'Taller Ruiz' })
  if (typeof conMoto !== 'object') return
  const cierre = cierreDe(conMoto)
  // Nobody is named as the receiver yet, so nothing is saved and the form points at `recibio`.
  expect([await cierre.guardar(), cierre.falla?.campo]).toEqual([undefined, 'recibio'])
  cierre.cambiar('recibio', 'Beto')
  // Only the receiver was typed: the 500 come from `porCobrar`, and the helmet from `pideCasco`.
  expect(await cierre.guardar()).toMatchObject({ estado: 'entregado', cobrado: 500, trajoCasco: true })

  const sinMoto = await enviar({})
  if (typeof sinMoto !== 'object') return
  expect(sinMoto).toMatchObject({ estado: 'preparando', salida: undefined })
  // Sent without a rider, it gets the default one on leaving and still has him after its return.
  expect(await regresarPieza(await salirARuta(sinMoto))).toMatchObject({ repartidor: 'Moto 1' })
  // Two rows, not four: the attempts that were refused at the start left none.
  expect(obtenerEntregas().todos.map(({ estado }) => estado)).toEqual(['entregado', 'devuelto_mostrador'])
})

test('the address is that of the workshop that is chosen in the end', async () => {
  const { cliente } = await abrirCaja({
    clientes: [
      { nombreCliente: 'Taller Ruiz', direccionCliente: 'Hidalgo 1' },
      { nombreCliente: 'Taller Paz' },
    ],
  })
  const f = nuevoEnvio()
  const con = (nombre: string) => {
    ponerTaller(f, cliente(nombre).idUuid)
    return f.datos.direccion
  }
  // The second workshop has no address, so that of the first must go rather than stay under the
  // wrong name.
  expect([con('Taller Ruiz'), con('Taller Paz')]).toEqual(['Hidalgo 1', ''])
  // An address typed by hand isn't replaced, though this workshop has one of its own.
  f.cambiar('direccion', 'Bahía 2')
  expect(con('Taller Ruiz')).toBe('Bahía 2')
})

test('the workshop is asked for before its address, which comes with it', async () => {
  await abrirCaja()
  const f = nuevoEnvio()
  await f.guardar()
  expect(f.falla?.campo).toBe('cliente')
})

test('a part doesn’t go to the workshop of a sale that was chosen by mistake', async () => {
  const { caja, articulo, cliente, ventas } = await abrirCaja({
    clientes: [{ nombreCliente: 'Taller Ruiz', direccionCliente: 'Hidalgo 1' }],
    articulos: [{ nombre: 'Bomba', stock: 5, precioVenta: 100 }],
  })
  // Makes two paid sales, one for the workshop and one without a customer.
  for (const nombre of ['Taller Ruiz', '']) {
    await caja.agregarArticulo(articulo('Bomba'))
    if (nombre) caja.actual.comprador.fijarCliente(cliente(nombre))
    const venta = caja.cobrarVenta()
    await responder(...alContado)
    await venta
  }
  const deRuiz = ventas.todos.find(({ idCliente }) => idCliente)!
  const deNadie = ventas.todos.find(({ idUuid }) => idUuid !== deRuiz.idUuid)!
  const f = nuevoEnvio()
  ponerVenta(f, deRuiz)
  expect(f.datos).toMatchObject({ cliente: cliente('Taller Ruiz').idUuid, direccion: 'Hidalgo 1' })
  // The workshop came with the first sale, so it leaves with it, address included.
  ponerVenta(f, deNadie)
  expect(f.datos).toMatchObject({ cliente: '', direccion: '', folioVenta: deNadie.folio })
  // Whom somebody names himself stays.
  ponerTaller(f, cliente('Taller Ruiz').idUuid)
  // The same sale as before, but the workshop is now chosen by hand and outlives it.
  ponerVenta(f, deNadie)
  expect(f.datos.direccion).toBe('Hidalgo 1')
})
