/*
 * Proves that the invoice picker reaches past the sales held in memory. Three closed sales go
 * straight into the device's table, one of them a stamped tape invoice 900 days old. The list is
 * then loaded and the picker run with its choice dialog replaced by a spy.
 */
import { v7 } from 'uuid'
import { expect, it, vi } from 'vitest'
import { type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { asignarNumero } from '#data/database/ids'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaVentas } from '#features/sales/ListaVentas'
import { documentoAFilaLocal } from '#features/sales/ventaGuardada'
import { registrar } from '#registry'
import { elegirFacturaCinta } from './dialogoFacturaCinta'

const elegir = vi.hoisted(() => vi.fn())
vi.mock(import('#ui/dialogs/dialogos'), async original => ({ ...(await original()), elegirOpcion: elegir }))

it('finds the invoice of a tape however long ago it was made', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ idCliente: 7, nombreCliente: 'Ana' }] })
  const ana = cliente('Ana')
  const hace = (dias: number, campos: Partial<DetalleVenta>): DetalleVenta => {
    const fechaDocumento = new Date(Date.now() - dias * 86_400_000)
    // The id carries the same moment as the document, so a 900 day old sale is old by its id as
    // well.
    const idUuid = v7({ msecs: fechaDocumento.getTime() })
    return {
      ...leerDocumentoVenta({ tipoDocumento: 'VENTA', estadoDocumento: 'CERRADA', total: 116 }),
      idUuid,
      idVenta: asignarNumero('venta', idUuid),
      fechaDocumento,
      ...campos,
    }
  }
  const deCinta = {
    tipoDocumento: 'CINTA',
    estadoFactura: 'TIMBRADA',
    uuidCfdi: 'u',
    idCliente: ana.idCliente,
  }
  await guardarEnEquipo(tx => {
    // Only the first is a tape invoice; the two recent sales must not be offered.
    for (const venta of [hace(900, { ...deCinta, folio: 'C-1' }), hace(2, {}), hace(1, {})])
      tx.guardar('venta_local', documentoAFilaLocal(venta))
  })
  await registrar('ListaVentas', new ListaVentas(1)).carga
  await elegirFacturaCinta(ana)
  // The second argument holds the options. The spy returns undefined, so no PDF is opened.
  expect(elegir.mock.lastCall?.[1]).toMatchObject([{ etiqueta: 'Documento C-1' }])
})
