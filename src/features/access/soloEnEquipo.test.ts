import { expect, test } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { nombrarSoloEnEquipo } from './soloEnEquipo'

test('a sale on hold that all devices have isn’t said to be on this one alone', async () => {
  const { base } = await abrirBaseDePrueba()
  const apartar = (localId: string, documento: object) =>
    base.ejecutar(
      `INSERT INTO venta_local (localId, folio, tipoDocumento, estadoSync, payloadJson, createdAt, updatedAt)
       VALUES (?, 'A', 'COTIZACION', '', ?, '', '')`,
      [localId, JSON.stringify({ estadoDocumento: 'ABIERTA', descripcion: 'EN_ESPERA', ...documento })],
    )
  await apartar('de todos', { edicion: 'x' })
  expect(await nombrarSoloEnEquipo(base)).toBe('')
  await apartar('de antes', {})
  expect(await nombrarSoloEnEquipo(base)).toBe('1 venta en espera')
})
