/*
 * Takes a saved quote through cancelling, a second opening of the same folder and reopening, then
 * reads what the table `sync_hecho` holds for it. The point is the ids: the quote is saved with
 * local numbers, while the shared document has to name customer and article by UUID.
 */
import { expect, it } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid, vaciarNumeros } from '#data/database/ids'
import { leerJson, leerObjeto } from '#data/database/valores'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { cambiarEstadoCotizacion } from './cotizacionAbierta'

it('a quote that is opened again right after the start reaches the other devices with its customer and its products', async () => {
  const { articulo, cliente, plataforma } = await abrirCaja({
    articulos: [{ nombre: 'Pala' }],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  const [pala, ana] = [articulo('Pala'), cliente('Ana')]
  const { idUuid: id } = await buscar('ServicioVentas').guardarCotizacion({
    uuid: nuevoUuid(),
    lineas: [leerLineaDocumento({ idArticulo: pala.idArticulo, nombreArticulo: 'Pala', cantidad: 1 })],
    totales: { subtotal: 0, tasaIva: 0, iva: 0, descuento: 0, total: 0 },
    idCliente: ana.idCliente,
    nombreCliente: 'Ana',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  await cambiarEstadoCotizacion(id, 'CANCELADA')

  // Numbers learned in the first run must not help the second; both steps precede the reopening,
  // and the same folder keeps the quote.
  vaciarNumeros()
  await abrirCaja({ carpeta: plataforma.carpeta, sinEsperar: true })
  await cambiarEstadoCotizacion(id, 'ABIERTA')
  // The document is JSON text inside a JSON row, hence parsed once more below.
  const [fila] = await exigirBase().consultar<{ documento: string }>(
    "SELECT json ->> '$.documento' documento FROM sync_hecho WHERE id = ?",
    [id],
  )
  expect(leerObjeto(leerJson(fila?.documento ?? ''))).toMatchObject({
    idCliente: ana.idUuid,
    items: [{ idArticulo: pala.idUuid }],
  })
})
