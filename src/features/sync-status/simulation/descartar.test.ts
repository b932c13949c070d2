/*
 * Checks that a till which drops a rejected change goes back to what the shop shares, and not to
 * some older state of its own. The tests first sync a common starting point, then change something
 * on one till and set its `outbox` rows to `conflicto` by hand, as if the cloud had refused them.
 * `leerCola` lists these as `rechazadas`, and `descartarRegistro` undoes them one by one. The
 * marking has to come before that till's next sync, or the change would simply go up.
 */
import { expect, it } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { nuevoUuid } from '#data/database/ids'
import { type Equipo, nuevaTienda } from './equipos'

/**
 * Imported when called, not at the top, since each till has its modules to itself. What they
 * export is then found on the till, as in `caja.ServicioClientes`.
 */
const traer = async () => ({
  ...(await import('#data/sync/cuidarCola')),
  ...(await import('#features/catalogue/ServicioArticulos')),
  ...(await import('#features/customers/ServicioClientes')),
})

it('a change that was kept from the cloud leaves nothing on its till: it shows what all others show', async () => {
  const tienda = nuevaTienda()
  const [caja, otra] = [await tienda.equipo({ traer }), await tienda.equipo({ traer })]
  // Looked up anew at each use, so that a change starts from the product as the till has it by
  // then.
  const articulo = ({ buscar }: Equipo) => buscar('ListaArticulos').todos[0]!
  const cliente = ({ buscar }: Equipo) => buscar('ListaClientes').todos[0]!
  // Missing notes and empty ones count as the same, so tills differ only where somebody would see
  // it.
  const ver = (equipo: Equipo) => [
    equipo
      .buscar('ListaArticulos')
      .todos.map(({ precioVenta, ubicacion, notasInternas }) => [
        precioVenta,
        ubicacion,
        notasInternas ?? '',
      ]),
    equipo
      .buscar('ListaClientes')
      .todos.map(({ telefonoCliente, direccionCliente }) => [telefonoCliente, direccionCliente]),
  ]
  await caja.crearArticulo('Clavo', 10)
  await new caja.ServicioClientes().crearClienteLocal({ aliasCliente: 'ANA', telefonoCliente: '1' })
  // The order matters: the first till sends its rows before the second asks for them, so both
  // start from the same product and customer.
  await caja.sincronizar()
  await otra.sincronizar()

  const articulos = new caja.ServicioArticulos()
  await articulos.actualizarArticuloSinConexion(articulo(caja), {
    precioVenta: 12,
    ubicacion: 'A1',
    notasInternas: 'Se acaba',
  })
  // Hiding is undone as well: the product must be in the list again at the end.
  await articulos.ocultarArticulos([articulo(caja)])
  const datos = { telefonoCliente: '2', direccionCliente: 'Juárez 5' }
  await new caja.ServicioClientes().guardarCliente(cliente(caja), datos)
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado <> 'hecho'")
  // The other till sets a third price, so that 10 (before), 12 (refused) and 11 (shared) can be
  // told apart in the result.
  await new otra.ServicioArticulos().actualizarArticuloSinConexion(articulo(otra), { precioVenta: 11 })
  await otra.sincronizar()

  for (const rechazada of (await caja.leerCola()).rechazadas) await caja.descartarRegistro(rechazada)
  // Until now this till has not heard of the 11; dropping its own changes cannot bring it, only
  // this sync can.
  await caja.sincronizar()
  expect(ver(caja)).toEqual([[[11, '', '']], [['1', '']]])
  expect(ver(otra)).toEqual(ver(caja))
})

it('nor does it bring back what others had before they changed it once more', async () => {
  const tienda = nuevaTienda()
  const [caja, otra] = [await tienda.equipo({ traer }), await tienda.equipo({ traer })]
  const cambiar = (equipo: typeof caja, precioVenta: number) =>
    new equipo.ServicioArticulos().actualizarArticuloSinConexion(equipo.buscar('ListaArticulos').todos[0]!, {
      precioVenta,
    })
  await caja.crearArticulo('Clavo', 10)
  await caja.sincronizar()
  await otra.sincronizar()
  await cambiar(caja, 12)
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado <> 'hecho'")
  // Two rounds, with the refused change still waiting on the first till. After one round alone, a
  // till that kept only the first value to arrive would look right; after two it would show 11
  // instead of 13.
  for (const precio of [11, 13]) {
    await cambiar(otra, precio)
    await otra.sincronizar()
    await caja.sincronizar()
  }
  const { rechazadas } = await caja.leerCola()
  // Syncing in between must neither settle the refused change nor list it twice.
  expect(rechazadas).toHaveLength(1)
  await caja.descartarRegistro(rechazadas[0]!)
  // There is no sync after the drop, so the 13 has to come from what the till had already
  // received.
  expect(caja.buscar('ListaArticulos').todos[0]!.precioVenta).toBe(13)
})

it('nor what was here before a later change that the cloud has taken', async () => {
  const caja = await nuevaTienda().equipo({ traer })
  const cambiar = (datos: { precioVenta: number; ubicacion?: string }) =>
    new caja.ServicioArticulos().actualizarArticuloSinConexion(caja.buscar('ListaArticulos').todos[0]!, datos)
  // `id` is a query, not a number; it is put in brackets and picks the row to refuse.
  const rechazar = (id: string) =>
    caja.base.ejecutar(`UPDATE outbox SET estado = 'conflicto' WHERE id = (${id})`)
  await caja.crearArticulo('Clavo', 10)
  await caja.sincronizar()
  // Changes two fields, while the next change touches only the price. Dropping this one later must
  // therefore undo `ubicacion` but leave the price alone.
  await cambiar({ precioVenta: 12, ubicacion: 'A1' })
  await rechazar('SELECT max(id) FROM outbox')
  await cambiar({ precioVenta: 15 })
  // Sent again with it, the first is refused once more.
  await rechazar("SELECT min(id) FROM outbox WHERE estado <> 'hecho'")
  await caja.sincronizar()
  await caja.descartarRegistro((await caja.leerCola()).rechazadas[0]!)
  // The 15 was taken by the cloud and stays; going back to the whole row from before the first
  // change would give 10.
  expect(caja.buscar('ListaArticulos').todos[0]).toMatchObject({ precioVenta: 15, ubicacion: '' })
})

it('products that were joined here alone are two again, each with its own stock', async () => {
  const tienda = nuevaTienda()
  const [caja, otra] = [await tienda.equipo({ traer }), await tienda.equipo({ traer })]
  for (const nombre of ['Clavo', 'Clavito']) await caja.crearArticulo(nombre, 10)
  for (const equipo of [caja, otra]) await equipo.sincronizar()
  const [queda, sobra] = caja.buscar('ListaArticulos').todos
  await new caja.ServicioArticulos().unirArticulos([{ queda: queda!, sobra: sobra!, datos: queda! }])
  const existencias = ({ buscar }: Equipo) => buscar('ListaArticulos').todos.map(({ stock }) => stock)
  // Each product was created with a stock of 50. The 100 shows that the join did take place on
  // this till, so the later 50 and 50 are a real undoing.
  expect(existencias(caja)).toEqual([100])
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado <> 'hecho'")
  for (const rechazada of (await caja.leerCola()).rechazadas) await caja.descartarRegistro(rechazada)
  // The other till never heard of the join; it is synced too, to make sure that undoing it sends
  // nothing that shifts the stock there.
  for (const equipo of [caja, otra]) await equipo.sincronizar()
  expect([existencias(caja), existencias(otra)]).toEqual([
    [50, 50],
    [50, 50],
  ])
})

it('a quote that was changed here alone is again what all others have', async () => {
  const caja = await nuevaTienda().equipo({ traer })
  await caja.crearArticulo('Clavo', 10)
  const { idArticulo } = caja.buscar('ListaArticulos').todos[0]!
  const ventas = caja.buscar('ServicioVentas')
  // Gives a new `uuid` at each call. The second save still changes the same quote, because the
  // saved one is passed along with it.
  const documento = (cantidad: number) => {
    const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario: 10, cantidad })
    const totales = calcularTotales([linea], { aplicaIva: false, tasaIva: 0 })
    const sinNada = { nombreCliente: '', descripcion: '', notas: '', aCredito: false }
    return { uuid: nuevoUuid(), lineas: [linea], totales, ...sinNada }
  }
  const cotizacion = await ventas.guardarCotizacion(documento(2))
  await caja.sincronizar()
  await ventas.guardarCotizacion(documento(5), cotizacion)
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado <> 'hecho'")
  await caja.descartarRegistro((await caja.leerCola()).rechazadas[0]!)
  await caja.sincronizar()
  // The list must match in length too, so a line with 5 left beside the one with 2 would fail.
  expect((await ventas.cargarVentaLocal(cotizacion.idUuid))?.items).toMatchObject([{ cantidad: 2 }])
})
