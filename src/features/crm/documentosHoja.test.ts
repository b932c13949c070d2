import { expect, test } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { leerPdf } from '#features/documents/pruebas'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { buscar } from '#registry'
import {
  desvincularDocumento,
  documentosDe,
  nombrarDocumento,
  obtenerDocumentosHoja,
  vincularDocumento,
} from './ListaDocumentosHoja'
import { obtenerListaHojas } from './ListaHojas'
import { reporteHoja } from './papers/reporteHoja'

test('a quote that belongs to a sheet is its sale once it was charged', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Cámara', precioVenta: 1000 }] })
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerDocumentosHoja().carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar' }))
  await caja.agregarArticulo(articulo('Cámara'))
  const { idUuid, folio } = (await caja.cobro.generarCotizacion())!
  const cotizacion = buscar('ListaVentas').porUuid(idUuid)!
  expect([await vincularDocumento(hoja, cotizacion), await vincularDocumento(hoja, cotizacion)]).toEqual([
    true,
    false,
  ])
  expect(documentosDe(hoja).map(nombrarDocumento)).toEqual([`Cotización ${folio}`])

  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  await venta
  expect(documentosDe(hoja).map(nombrarDocumento)).toEqual([`Venta ${folio}`])

  const { bytes, incompleto } = await reporteHoja(hoja)
  const paginas = await leerPdf(bytes)
  expect([incompleto, paginas.length, paginas.at(-1)?.texto]).toEqual([
    false,
    2,
    expect.stringContaining(folio),
  ])

  await desvincularDocumento(hoja.idUuid, idUuid)
  expect(documentosDe(hoja)).toEqual([])
})
