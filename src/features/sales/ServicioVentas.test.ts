/*
 * Runs `ServicioVentas` on a test till with a real database, for two cases where something changes
 * between filling the counter and charging: a quote saved under the sale's own UUID, and a product
 * deleted meanwhile.
 */
import { expect, it } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { nuevoUuid } from '#data/database/ids'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'

it('ends a quote of the same ticket that was saved while its customer was paying', async () => {
  const { base } = await abrirCaja({ articulos: [{ nombre: 'Jabón' }] })
  const servicio = buscar('ServicioVentas')
  const documento = {
    uuid: nuevoUuid(),
    lineas: [leerLineaDocumento({ nombreArticulo: 'Jabón', precioUnitario: 100, cantidad: 1 })],
    totales: { subtotal: 100, tasaIva: 16, iva: 16, descuento: 0, total: 116 } as never,
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  }
  // Counts the shared quote's rows under this UUID that aren't marked as deleted; a marked row may
  // remain and still counts as ended.
  const abiertas = async () => {
    const sql =
      "SELECT count(*) n FROM sync_hecho WHERE tabla = 'configuracion' AND id = ? AND borradoEn IS NULL"
    return (await base.consultar(sql, [documento.uuid]))[0]?.n
  }
  // Comes before the quote exists, so nothing read ahead here can know of it. `crearVenta` must
  // end it all the same.
  servicio.alistarVenta(documento)
  await servicio.guardarCotizacion(documento)
  expect(await abiertas()).toBe(1)
  await servicio.crearVenta(documento)
  expect(await abiertas()).toBe(0)
})

it('knows what a product had cost that another till deleted while it lay on the counter', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Tornillo', precioCompra: 7 }] })
  // The number is taken first, since the product can't be found by name once it is hidden.
  const { idArticulo } = articulo('Tornillo')
  await obtenerServicioArticulos().ocultarArticulos([articulo('Tornillo')])
  expect(articulo('Tornillo')).toBeUndefined()
  const servicio = buscar('ServicioVentas')
  const { idUuid } = await servicio.crearVenta({
    uuid: nuevoUuid(),
    lineas: [leerLineaDocumento({ idArticulo, nombreArticulo: 'Tornillo', precioUnitario: 10, cantidad: 1 })],
    totales: { subtotal: 10, tasaIva: 0, iva: 0, descuento: 0, total: 10 } as never,
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  // The line was sold without a cost, so the 7 must come from the deleted product. Loading the
  // sale again shows that it was stored.
  expect((await servicio.cargarVentaLocal(idUuid))!.items[0]!.costoUnitario).toBe(7)
})
