/*
 * Holds the price told to a customer against what the till charges, and checks that a campaign
 * counts right after a start.
 */
import { expect, test } from 'vitest'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { SIN_PERFIL } from '#business/customer/PerfilTallerCliente'
import { guardarCampana } from '#business/price/pruebas'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirCaja } from '#features/pos/pruebas'
import { preciosDelCliente } from './preciosDelCliente'

test('a workshop is told the price that the till will charge it', async () => {
  // Divided by 1.16 so that the total at the till comes to 500.
  const { caja, articulo, cliente } = await abrirCaja({
    modulos: { niveles_precio_cliente: true },
    clientes: ['Taller Ruiz', 'Con descuento', 'Ana'].map(nombreCliente => ({ nombreCliente })),
    articulos: [{ nombre: 'Balata', stock: 5, precioVenta: 500 / 1.16, precioCompra: 100 }],
  })
  const perfiles = obtenerPerfilesTaller()
  await perfiles.carga
  // 500 less 15 % is 425, and less 5 % is 475.
  for (const [nombre, perfil, precio] of [
    ['Taller Ruiz', { nivelPrecio: 'taller' }, 425],
    ['Con descuento', { descuentoFijoPct: 5 }, 475],
    ['Ana', {}, 500],
  ] as const) {
    const quien = cliente(nombre)
    const parte = perfiles.cambioDe(quien, { ...SIN_PERFIL, ...perfil }, SIN_PERFIL)
    // Ana's profile equals the empty one, so there may be no change to save.
    if (parte) await registrarOperacion({ tipo: 'cliente.guardar', descripcion: '', ...parte })
    expect((await preciosDelCliente(quien.idUuid))(articulo('Balata'))).toBe(precio)
    caja.limpiarDocumento()
    caja.actual.comprador.fijarCliente(quien)
    // The article goes in only once the profile is there, as its price depends on it.
    await caja.actual.comprador.perfilListo
    await caja.agregarArticulo(articulo('Balata'))
    expect(caja.actual.totales.total).toBe(precio)
  }
})

test('what is on offer costs less right after a start, too', async () => {
  const modulos = { promociones: true }
  const antes = await abrirCaja({ modulos, articulos: [{ nombre: 'Pala', precioVenta: 100 / 1.16 }] })
  await guardarCampana('Verano', { valor: 10 })
  // Opened again on the same folder, so the campaign has to come from what was stored. With no
  // customer, 100 less 10 % is 90.
  const { articulo } = await abrirCaja({ modulos, carpeta: antes.plataforma.carpeta })
  expect((await preciosDelCliente(''))(articulo('Pala'))).toBe(90)
})
