/*
 * Checks the cart and the recent searches against a test platform, mostly through what they put
 * into the preferences. The cart writes its whole content at each change, so a second CarritoLocal
 * built in the same test stands for a restart of the program. Some tests register a session, a
 * business or a product list; without them the cart works for user 0 and shows the products as it
 * stored them.
 */
import { beforeEach, expect, test } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { BaseLocal } from '#data/database/BaseLocal'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasNegocio } from '#data/settings/PreferenciasNegocio'
import { RolActual } from '#nav/access/RolActual'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'
import { CarritoLocal, claveCarritoLocal } from './CarritoLocal'
import { BusquedasRecientes } from './search/BusquedasRecientes'

const clavo = leerArticuloJson({ idArticulo: 7, nombre: 'Clavo', precioVenta: 10 })
const pinza = leerArticuloJson({ idArticulo: 8, nombre: 'Pinza', precioVenta: 50 })

// Services and stored carts would otherwise carry over: a session registered by one test would
// decide which key the next one reads.
beforeEach(async () => {
  vaciarRegistro()
  instalarPlataforma(await plataformaDePrueba())
})

test('keeps two baskets, and forgets a product that left both', () => {
  const carrito = new CarritoLocal()
  carrito.agregar(clavo, 2)
  carrito.agregar(clavo, 1, 'cotizacion')
  carrito.agregar(pinza)
  // The price is without VAT and counts for both baskets, since a product has one adjustment and
  // not one for each basket.
  carrito.ajustar(7, { precioUnitario: 4, texto: 'Clavo suelto' })
  // Three nails at 4 and one pair of pliers at 50 make 62, and 16% VAT on that gives 71.92.
  expect([carrito.unidades, carrito.total]).toEqual([4, 71.92])
  // One unit is still in the quote, so this alone keeps the line; the next call brings the sum to
  // 0 and takes it out.
  carrito.fijarCantidad(7, 0, 'venta')
  carrito.fijarCantidad(7, 0, 'cotizacion')
  carrito.agregar(clavo)
  // The price of 4 and the text went with the line. Adding the product again starts from an empty
  // adjustment.
  expect(carrito.lineas.find(l => l.articulo.idArticulo === 7)).toEqual({
    articulo: clavo,
    cantidadVenta: 1,
    cantidadCotizacion: 0,
  })
})

test('emptied by a slip it comes back, beside what was gathered since', () => {
  const carrito = new CarritoLocal()
  carrito.agregar(clavo, 2)
  const reponer = carrito.vaciar()
  expect(carrito.unidades).toBe(0)
  carrito.agregar(pinza)
  // Only products that the cart lacks are put back, so the pliers added in between stay. The third
  // number comes from a new cart and shows that the restored content was stored too.
  reponer()
  expect([carrito.unidadesDe(7), carrito.unidadesDe(8), new CarritoLocal().unidades]).toEqual([2, 1, 3])
})

test('counts what is weighed to the gram, however often one more is added', () => {
  const carrito = new CarritoLocal()
  carrito.agregar(clavo, 0.57)
  carrito.agregar(clavo)
  carrito.agregar(clavo, 0.1, 'cotizacion')
  // Each sum is rounded to three decimals as it is made: 0.57 + 1 gives 1.57, and with 0.1 from
  // the quote 1.67.
  expect([carrito.lineas[0]!.cantidadVenta, carrito.unidadesDe(7)]).toEqual([1.57, 1.67])
})

test('charges what was promised, whatever the rate, and nothing for what was deleted since', () => {
  const huevo = leerArticuloJson({ idArticulo: 9, nombre: 'Huevo', precioVenta: 36.206897, tasaIva: '0' })
  // A product missing from the list counts as deleted only once the list says it is loaded, hence
  // the flag. With no answer by UUID, the pliers can't pass for a product joined to another one.
  registrar('ListaArticulos', {
    cargada: true,
    porNumero: (numero: number) => [clavo, huevo].find(a => a.idArticulo === numero),
    porUuid: () => undefined,
  } as never)
  const carrito = new CarritoLocal()
  for (const articulo of [clavo, huevo, pinza]) carrito.agregar(articulo, 1.5)
  carrito.fijarPrecio(clavo, 50)
  // Nails: 1.5 at the promised 50 are 75. Eggs: 36.206897 with 16% is 42, and 1.5 of them are 63
  // although their own rate is 0. The pliers add nothing, as the list no longer has them.
  expect(carrito.total).toBe(75 + 63)
  carrito.fijarPrecio(huevo, 40)
  expect(carrito.total).toBe(75 + 60)
  // The deleted product stays visible with its quantity; it is only marked, and left out of the
  // total.
  expect(new CarritoLocal().lineas.map(l => [l.articulo.nombre, l.cantidadVenta, l.yaNoEsta])).toEqual([
    ['Clavo', 1.5, undefined],
    ['Huevo', 1.5, undefined],
    ['Pinza', 1.5, true],
  ])
})

test('comes back after a restart, each user with his own', () => {
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  const carrito = new CarritoLocal()
  carrito.agregar(clavo, 2)
  carrito.ajustar(7, { texto: 'Suelto' })
  expect(new CarritoLocal().lineas).toMatchObject([
    { cantidadVenta: 2, texto: 'Suelto', articulo: { nombre: 'Clavo' } },
  ])
  // The cart watches the user's number and loads the other key by itself. No business is open
  // here, so nothing gathered before can be handed on to this user.
  sesion.activarUsuarioLocal({ idUsuario: 12, usuario: 'ana', rol: 'VENDEDOR' })
  expect(carrito.lineas).toEqual([])
})

test('whoever works in two businesses has a cart and searches in each', async () => {
  const base = registrar('BaseLocal', new BaseLocal())
  registrar('PreferenciasNegocio', new PreferenciasNegocio())
  await base.abrir('una')
  const [carrito, busquedas] = [new CarritoLocal(), new BusquedasRecientes()]
  // Reads the same two objects after each switch, so they have to notice the change of business
  // themselves. The cart's key holds only the user's number and is equal in both businesses.
  const hay = () => [carrito.unidades, busquedas.textos]
  carrito.agregar(clavo, 2)
  busquedas.agregar('clavo')
  await base.abrir('otra')
  expect(hay()).toEqual([0, []])
  await base.abrir('una')
  expect(hay()).toEqual([2, ['clavo']])
})

test('what the owner had gathered comes along when his shop gets an account', async () => {
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  const rol = registrar('RolActual', new RolActual())
  sesion.activarUsuarioLocal()
  const carrito = new CarritoLocal()
  carrito.agregar(clavo, 2)
  await registrar('BaseLocal', new BaseLocal()).abrir('tienda')
  sesion.activarUsuarioLocal({ idUsuario: 7, usuario: 'ana', rol: 'ADMINISTRADOR' })
  // The role is among the things the cart watches, because it decides who may inherit: once it
  // changes, the cart is loaded again.
  rol.fijarRol('ADMINISTRADOR')
  expect(carrito.unidades).toBe(2)
  // Inheriting moves the stored cart and clears the key of user 0, so a second administrator finds
  // nothing to take over.
  sesion.activarUsuarioLocal({ idUsuario: 8, usuario: 'beto', rol: 'ADMINISTRADOR' })
  expect(carrito.unidades).toBe(0)
})

test('remembers what was searched for, and nothing that was only read off', () => {
  const busquedas = new BusquedasRecientes()
  // The long run of digits and the 17-character code leave no trace. The same word in other
  // capitals replaces the earlier entry instead of standing beside it.
  for (const texto of ['balata', '7501031311309', '3N1CN7AD5FL812345', 'Balata']) busquedas.agregar(texto)
  expect(busquedas.textos).toEqual(['Balata'])
})

test('odd stored data leave out what they must', () => {
  const guardar = (valor: string) => plataforma().preferencias.guardar(claveCarritoLocal(0), valor)
  // Text that breaks off isn't an error for the cart: it reads as an empty object, and so as no
  // lines.
  void guardar('{"venta"')
  expect(new CarritoLocal().lineas).toEqual([])
  // Only the first survives: its number comes as text and its name under another key. The second
  // has -1 units, which count as 0, and the third has no number, so it is dropped even though the
  // basket holds units for 0.
  const articulos = {
    7: { idArticulo: '7', nombreArticulo: 'Clavo' },
    8: { idArticulo: 8 },
    x: { nombre: 'Sin id' },
  }
  void guardar(
    JSON.stringify({ venta: { 7: 2, 8: -1, 0: 4 }, config: { 7: { precioUnitario: '3.5' } }, articulos }),
  )
  expect(new CarritoLocal().lineas).toMatchObject([
    { articulo: { nombre: 'Clavo' }, cantidadVenta: 2, precioUnitario: 3.5 },
  ])
})
