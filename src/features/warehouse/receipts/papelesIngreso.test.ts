/*
 * Attaches a small XML file to a document that was read beforehand, saves a receipt that names
 * this document, and waits until the receipt's papers list the file among those of other devices.
 */
import { expect, test, vi } from 'vitest'
import { Adjuntos } from '#data/media/Adjuntos'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { alGuardarIngreso } from '#features/suppliers/review/puertas'
import { registrar } from '#registry'
import { cuidarPapelesIngreso, papelesDeIngreso } from './papelesIngreso'

test('the invoice that was read into a receipt is known to the other tills, too', async () => {
  await abrirBaseDePrueba()
  registrar('ListaProveedores', new ListaProveedores())
  cuidarPapelesIngreso()
  const factura = { nombre: 'factura.xml', tipo: 'text/xml', bytes: new Uint8Array([1]) }
  await new Adjuntos({ de: 'precarga', id: 'leida' }).agregar(factura)
  await alGuardarIngreso({ idIngreso: 'x', vinculo: { idsDocumentos: ['leida'], alias: [] } })
  const enOtraCaja = papelesDeIngreso('x')
  // With no files of its own, this object stands for a till that can know the invoice only through
  // the shared records.
  vi.spyOn(enOtraCaja, 'todos', 'get').mockReturnValue([])
  await vi.waitFor(() => expect(enOtraCaja.deOtros).toMatchObject([{ papel: 'factura.xml' }]))
})
