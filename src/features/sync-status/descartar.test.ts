import { expect, test } from 'vitest'
import { estaCancelada } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { descartarRegistro, leerCola, ventaNueva } from '#data/sync/cuidarCola'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { buscar, registrar } from '#registry'

test('a sale that the cloud refuses is given up whole: goods, money, and what waits of it', async () => {
  const caja = await abrirCaja({ articulos: [{ nombre: 'Clavo', stock: 100 }] })
  const drawer = registrar('ServicioCaja', new ServicioCaja())
  const { idArticulo } = caja.articulo('Clavo')
  const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario: 10, cantidad: 4 })
  const { idUuid } = await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [linea],
    totales: calcularTotales([linea], { aplicaIva: true, tasaIva: 16 }),
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  await drawer.lectura
  await buscar('ListaVentas').carga
  expect(drawer.enCaja(new Date())).toBeCloseTo(46.4)
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto', error = 'No se pudo guardar (x)'")
  const [rechazada] = (await leerCola()).rechazadas
  expect(ventaNueva(rechazada!)).toBe(idUuid)

  await cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, {} as never)
  await descartarRegistro(rechazada!)
  expect(await leerCola()).toMatchObject({ abiertas: [], rechazadas: [] })
  expect(estaCancelada(buscar('ListaVentas').porUuid(idUuid)!)).toBe(true)
  expect([caja.articulo('Clavo').stock, drawer.enCaja(new Date()), await revisarLibro()]).toEqual([
    100,
    0,
    [],
  ])
})
