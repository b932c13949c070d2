import { expect, test } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { nuevoUuid } from '#data/database/ids'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { buscar, registrar } from '#registry'
import { ligarSeries } from './seriesDeVenta'

test('a unit leaves with its sale, and is on the shelf again when that is cancelled', async () => {
  const caja = await abrirCaja({ articulos: [{ nombre: 'TALADRO', stock: 2 }], clientes: [] })
  registrar('ServicioCaja', new ServicioCaja())
  const taladro = caja.articulo('TALADRO')
  const series = obtenerSeries()
  await series.altaSeries({ articulo: taladro, series: ['A1'], mesesGarantia: 12 })
  const linea = leerLineaDocumento({
    idArticulo: taladro.idArticulo,
    nombreArticulo: 'TALADRO',
    precioUnitario: 1000,
  })
  const lineas = [{ ...linea, cantidad: 1 }]
  const venta = await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas,
    totales: calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }),
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  expect(await ligarSeries({ articulo: taladro, series: ['A1'] }, venta)).toBe(true)
  expect(series.todos).toMatchObject([{ estado: 'VENDIDA', folioVenta: venta.folio, mesesGarantia: 12 }])
  await cancelarVenta(venta, {} as never)
  expect(series.todos).toMatchObject([{ estado: 'EN_STOCK', idVenta: '', mesesGarantia: 12 }])
})
