/*
 * Books one deposit of 600 by transfer, then asks formaDelAnticipo about sales of that layaway
 * which differ in total and payment.
 */
import { expect, test } from 'vitest'
import { type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { cobrarAnticipo } from '#business/drawer/anticipos'
import { nuevoUuid } from '#data/database/ids'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { formaDelAnticipo } from './formaDelAnticipo'

test('an invoice says how a layaway was paid for the most part, also where the till asked for no money any more', async () => {
  await abrirBaseDePrueba()
  const id = nuevoUuid()
  const pago = { ...EN_EFECTIVO, formaPagoSat: '03', tipoCobro: 'TRANSFERENCIA' }
  const deposito = cobrarAnticipo(id, 600, pago, 'Apartado de Ana')
  // The deposit has to be booked under the id that the sale's encargo carries, since its money is
  // looked up by that id.
  await registrarOperacion({ tipo: 'apartado.guardar', descripcion: '', ...deposito })
  const forma = (total: number, mas: Partial<DetalleVenta> = {}) => {
    const encargo = { tipo: 'apartado', id, titulo: 'Apartado de Ana', anticipo: 600 }
    const venta = leerDocumentoVenta({
      tipoDocumento: 'VENTA',
      formaPago: 'CONTADO',
      formaPagoSat: '01',
      total,
    })
    return formaDelAnticipo({ ...venta, encargo, ...mas })
  }
  expect(await forma(600)).toBe('03')
  // 600 by transfer outweigh the 400 left to pay in cash; of 1500 the cash part is 900, and '01'
  // is on the sale already.
  expect(await forma(1000)).toBe('03')
  // The rest was more; somebody has said how it was paid; it is paid later.
  expect(await forma(1500)).toBeUndefined()
  // The deposit covers the total, yet the sale names a card: that counts as put right by hand.
  expect(await forma(600, { formaPago: 'TARJETA', formaPagoSat: '28' })).toBeUndefined()
  expect(await forma(1000, { formaPago: 'CREDITO', saldoPendiente: 400 })).toBeUndefined()
})
