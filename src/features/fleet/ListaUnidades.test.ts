/*
 * Writes vehicle rows straight into the synced table and checks that the list keeps them all as
 * active.
 */
import { expect, test } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { obtenerListaUnidades } from './ListaUnidades'

test('a vehicle stays at hand whatever its row says of being active', async () => {
  const { base } = await abrirBaseDePrueba()
  // `JSON.stringify` drops an undefined value, so the fourth row has no `activa` at all.
  for (const activa of [true, false, 'N', undefined])
    await base.ejecutar(
      "INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES ('flota_unidades', ?, ?, '')",
      [`unidad-${activa}`, JSON.stringify({ nombre: 'Van', activa })],
    )
  const unidades = obtenerListaUnidades()
  await unidades.carga
  expect(unidades.activos).toHaveLength(4)
})
