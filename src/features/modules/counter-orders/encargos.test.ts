/*
 * Exercises the counter's part orders end to end against a test till: noting one in its form,
 * taking the advance, marking it as arrived, telling the customer, and charging for it. Orders are
 * mostly made through nuevoEncargo, moved with pasarA and charged with encargos.cobrar, and the
 * lists are read again afterwards to see what was stored. Steps that ask for a form of payment are
 * started without awaiting them, answered with responder, and awaited after that. The other tests
 * cover the suggested advance, the telephone that follows the chosen customer, and the stock held
 * for whoever ordered it.
 */
import { expect, test } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { apartadasDe } from '#business/goods/apartadas'
import { obtenerVentasPerdidas } from '#features/autoparts/ListaVentasPerdidas'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { registrar } from '#registry'
import { avisoDeLlegada, encargos, obtenerEncargos } from './ListaEncargos'
import { avisarLlegada, pasarA } from './moverEncargo'
import { anticipoSugerido, nuevoEncargo, ponerCliente } from './nuevoEncargo'

// The second row is there for the rounding: 599.7 at 35 % is 209.895, which has to come out as
// 209.9. The last two show that a total of 0 or a share of 0 asks for nothing.
test.each([
  [1200, 50, 600],
  [599.7, 35, 209.9],
  [0, 50, 0],
  [500, 0, 0],
])('of $%s at %s %% the shop asks for $%s', (total, porcentaje, anticipo) => {
  expect(anticipoSugerido(total, porcentaje)).toBe(anticipo)
})

test('a part is ordered with half of its price, and handed over for the rest', async () => {
  const { caja, cliente, plataforma } = await abrirCaja({ clientes: [{ nombreCliente: 'Juan' }] })
  const enCaja = registrar('ServicioCaja', new ServicioCaja())
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  // They share a table.
  await obtenerVentasPerdidas().anotar({ consulta: 'FARO' })
  const f = nuevoEncargo()
  // Each row changes one field and names the one that must then stop the save. They build on each
  // other: the price is complained about once customer and part are filled in. 1200.02 is more
  // than the total of 1200, while "50%" and "-600" are not amounts.
  for (const [campo, valor, falla] of [
    ['cliente', '', 'cliente'],
    ['cliente', cliente('Juan').idUuid, 'pieza'],
    ['pieza', 'Bomba de agua', 'precio'],
    ['precio', '1200', undefined],
    ['anticipo', '1200.02', 'anticipo'],
    ['anticipo', '50%', 'anticipo'],
    ['anticipo', '-600', 'anticipo'],
  ] as const) {
    f.cambiar(campo, valor)
    // The array is evaluated from left to right, so falla is read after guardar has finished. The
    // row without a falla skips the save, or the order could be stored before its advance is
    // tested.
    if (falla) expect([await f.guardar(), f.falla?.campo]).toEqual([undefined, falla])
  }
  f.cambiar('anticipo', '600')
  // Not awaited yet: the save stays pending until the question about the form of payment is
  // answered on the next line. Awaiting it here would hang the test.
  const guardado = f.guardar()
  await responder(['forma-de-pago', EN_EFECTIVO])
  const encargo = (await guardado)!
  expect(obtenerEncargos().todos).toMatchObject([{ estado: 'solicitado', anticipo: 600, cantidad: 1 }])
  // The lost sale noted at the start is still the one entry in its own list, and the order did not
  // show up there.
  expect(obtenerVentasPerdidas().todos).toHaveLength(1)

  const llego = await pasarA('recibido')(encargo)
  // No link can be opened, so the ten-digit number falls back to the clipboard just as the empty
  // one does. The clipboard is emptied in each round, or the second would pass on what the first
  // had left.
  plataforma.sistema.abrirEnlace = async () => false
  for (const telefono of ['', '5512345678']) {
    plataforma.sistema.portapapeles = ''
    await avisarLlegada({ ...llego, telefono })
    expect(plataforma.sistema.portapapeles).toBe(avisoDeLlegada(llego))
  }
  expect(avisoDeLlegada(llego)).toMatch(
    /^¡Hola Juan! Te avisamos de tu refaccionaria que .*\(Bomba de agua · Folio ENC-.*\$600.00\.$/,
  )

  // The order goes to the till as a sale, and charging that sale is what moves it to "entregado";
  // nothing here calls pasarA for it. The 1200 in the cash summary is the 600 paid in advance plus
  // the 600 of the rest.
  await encargos.cobrar(llego)
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  expect((await venta)!.items).toMatchObject([{ nombreArticulo: 'BOMBA DE AGUA' }])
  expect([enCaja.resumen(new Date()).pendiente, obtenerEncargos().todos[0]!.estado]).toEqual([
    1200,
    'entregado',
  ])
})

test('what a guarantee replaces is ordered and handed over for nothing', async () => {
  const { caja, cliente, ventas } = await abrirCaja({ clientes: [{ nombreCliente: 'Juan' }] })
  registrar('ServicioCaja', new ServicioCaja())
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const f = nuevoEncargo()
  // The price has to be typed as "0", because an empty one is refused as forgotten.
  for (const [campo, valor] of [
    ['cliente', cliente('Juan').idUuid],
    ['pieza', 'Alternador'],
    ['precio', '0'],
    ['anticipo', '0'],
  ] as const)
    f.cambiar(campo, valor)
  // With nothing to pay no form of payment is asked for, so these calls can be awaited directly,
  // without responder.
  await encargos.cobrar(await pasarA('recibido')((await f.guardar())!))
  await caja.cobrarVenta()
  expect(ventas.todos).toMatchObject([{ total: 0, saldoPendiente: 0 }])
  expect(obtenerEncargos().todos[0]!.estado).toBe('entregado')
})

test('the telephone is that of whoever is chosen in the end', async () => {
  const { cliente } = await abrirCaja({
    clientes: [{ nombreCliente: 'Ana', telefonoCliente: '5512345678' }, { nombreCliente: 'Beto' }],
  })
  const f = nuevoEncargo()
  const con = (nombre: string) => {
    ponerCliente(f, cliente(nombre).idUuid)
    return f.datos.telefono
  }
  // Beto has no telephone, so Ana's is cleared instead of staying under his name.
  expect([con('Ana'), con('Beto')]).toEqual(['5512345678', ''])
  f.cambiar('telefono', '5587654321')
  // A number typed by hand survives choosing Beto, who has none to put in its place, but Ana's own
  // number replaces it.
  expect([con('Beto'), con('Ana')]).toEqual(['5587654321', '5512345678'])
})

test('who has his telephone in the United States is told there that his part has come', async () => {
  const { cliente, plataforma } = await abrirCaja({
    clientes: [{ nombreCliente: 'Joe', telefonoCliente: '19565551234' }],
  })
  const f = nuevoEncargo()
  ponerCliente(f, cliente('Joe').idUuid)
  for (const [campo, valor] of [
    ['pieza', 'Alternador'],
    ['precio', '0'],
    ['telefono', '956555'],
  ] as const)
    f.cambiar(campo, valor)
  // Six digits are neither ten nor eleven with a leading 1, so the save stops at the telephone.
  expect([await f.guardar(), f.falla?.campo]).toEqual([undefined, 'telefono'])
  f.cambiar('telefono', '+1 956 555 1234')
  const enlaces: string[] = []
  // push returns the new length, so the link is recorded and reported as opened in one go, and the
  // clipboard is not needed.
  plataforma.sistema.abrirEnlace = async enlace => enlaces.push(enlace) > 0
  await avisarLlegada((await f.guardar())!)
  expect(enlaces).toEqual([expect.stringContaining('wa.me/19565551234?')])
})

test('a part that arrived for somebody is spoken for, until he has it', async () => {
  const { cliente, articulo } = await abrirCaja({
    modulos: { encargos_mostrador: true },
    clientes: [{ nombreCliente: 'Juan' }],
    articulos: [{ nombre: 'Bomba', stock: 1, precioVenta: 1000 }],
  })
  const lista = obtenerEncargos()
  // Saved straight through the list and not through the form, so there is no advance to ask for.
  const encargo = await lista.guardar(
    lista.nuevo({
      cliente: cliente('Juan').idUuid,
      nombreCliente: 'Juan',
      pieza: 'Bomba',
      articulo: articulo('Bomba').idUuid,
      cantidad: 1,
    }),
  )
  // A function and not a value, because the held parts have to be read anew after each change of
  // state.
  const suyas = () => apartadasDe(articulo('Bomba').idUuid).map(({ cantidad, para }) => [cantidad, para])
  // While the order is merely asked for it holds nothing, even with one of these in stock; the
  // hold begins at "recibido" and ends at "entregado".
  expect(suyas()).toEqual([])
  const llego = await pasarA('recibido')(encargo)
  expect(suyas()).toEqual([[1, 'Juan']])
  await pasarA('entregado')(llego)
  expect(suyas()).toEqual([])
})
