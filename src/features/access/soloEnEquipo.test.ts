/*
 * Checks the warnings about what would be lost with this device: first the count taken from rows
 * in the local base, then the tickets still open in the till.
 */
import { expect, test } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { nombrarSoloEnEquipo, queSeBorra } from './soloEnEquipo'

test('a sale on hold that all devices have isn’t said to be on this one alone', async () => {
  const { base } = await abrirBaseDePrueba()
  // Stores a quotation on hold; the fields of `documento` are laid over the common ones, so each
  // case names only what sets it apart.
  const apartar = (localId: string, documento: object) =>
    base.ejecutar(
      `INSERT INTO venta_local (localId, folio, tipoDocumento, estadoSync, payloadJson, createdAt, updatedAt)
       VALUES (?, 'A', 'COTIZACION', '', ?, '', '')`,
      [localId, JSON.stringify({ estadoDocumento: 'ABIERTA', descripcion: 'EN_ESPERA', ...documento })],
    )
  // This one bears an `edicion` and isn't counted. With the next one there are two rows on hold,
  // yet the text says 1.
  await apartar('de todos', { edicion: 'x' })
  expect(await nombrarSoloEnEquipo(base)).toBe('')
  await apartar('de antes', {})
  expect(await nombrarSoloEnEquipo(base)).toBe('1 venta en espera')
})

test('tickets that nobody has charged are told before they go', async () => {
  const { caja } = await abrirCaja({ articulos: [{ nombre: 'Pan' }] })
  expect(await queSeBorra()).toEqual([])
  caja.agregarLineaLibre('Flete', 1, 50)
  caja.nuevaPestana()
  caja.agregarLineaLibre('Maniobras', 1, 80)
  caja.nuevaPestana()
  // Two tickets have a line each, and the tab opened last is empty, so the notice speaks of 2.
  await expect.poll(queSeBorra).toEqual([expect.stringContaining('(2 tickets)')])
})
