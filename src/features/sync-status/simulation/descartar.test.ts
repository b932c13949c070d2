import { expect, it } from 'vitest'
import { type Equipo, nuevaTienda } from './equipos'

const traer = async () => ({
  ...(await import('#data/sync/cuidarCola')),
  ...(await import('#features/catalogue/ServicioArticulos')),
  ...(await import('#features/customers/ServicioClientes')),
})

it('a change that was kept from the cloud leaves nothing on its till: it shows what all others show', async () => {
  const tienda = nuevaTienda()
  const [caja, otra] = [await tienda.equipo({ traer }), await tienda.equipo({ traer })]
  const articulo = ({ buscar }: Equipo) => buscar('ListaArticulos').todos[0]!
  const cliente = ({ buscar }: Equipo) => buscar('ListaClientes').todos[0]!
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
  await caja.sincronizar()
  await otra.sincronizar()

  const articulos = new caja.ServicioArticulos()
  await articulos.actualizarArticuloSinConexion(articulo(caja), {
    precioVenta: 12,
    ubicacion: 'A1',
    notasInternas: 'Se acaba',
  })
  await articulos.ocultarArticulos([articulo(caja)])
  const datos = { telefonoCliente: '2', direccionCliente: 'Juárez 5' }
  await new caja.ServicioClientes().guardarCliente(cliente(caja), datos)
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado <> 'hecho'")
  await new otra.ServicioArticulos().actualizarArticuloSinConexion(articulo(otra), { precioVenta: 11 })
  await otra.sincronizar()

  for (const rechazada of (await caja.leerCola()).rechazadas) await caja.descartarRegistro(rechazada)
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
  for (const precio of [11, 13]) {
    await cambiar(otra, precio)
    await otra.sincronizar()
    await caja.sincronizar()
  }
  const { rechazadas } = await caja.leerCola()
  expect(rechazadas).toHaveLength(1)
  await caja.descartarRegistro(rechazadas[0]!)
  expect(caja.buscar('ListaArticulos').todos[0]!.precioVenta).toBe(13)
})
