import { expect, test } from 'vitest'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { esquema, esquemaDe } from './esquema'

test('what an older file had lost with joined products is there again, under the one that stayed', async () => {
  const { bases } = await plataformaDePrueba()
  const vieja = await bases.abrir('uniones.db', esquemaDe(32))
  const union = (de: string, queda: string) =>
    vieja.ejecutar("INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES ('configuracion', ?, ?, '')", [
      de,
      JSON.stringify({ id: de, clave: `catalogo.union.${de}`, queda }),
    ])
  const mover = (id: string, de: string, cantidad: number, sucursal: string) =>
    vieja.ejecutar(
      "INSERT INTO libro (id, cuenta, de, cantidad, sucursal, fecha) VALUES (?, 'articulo', ?, ?, ?, '2026')",
      [id, de, cantidad, sucursal],
    )
  await union('a', 'b')
  await union('b', 'c')
  // Five went over; then came a sale, and three that were received elsewhere.
  await mover('1', 'a', 5, 'norte')
  await mover('2', 'a', -5, 'norte')
  await mover('3', 'b', 5, 'norte')
  await mover('4', 'a', -1, 'norte')
  await mover('5', 'b', 3, 'sur')
  await mover('6', 'd', 7, 'sur')
  // Joined by mistake, taken back, and received again since.
  await union('e', 'd')
  await vieja.ejecutar("INSERT INTO articulo_cache (localId, json, updatedAt) VALUES ('e', '{}', '')")
  await mover('7', 'e', 2, 'sur')
  await vieja.cerrar()

  const actual = await bases.abrir('uniones.db', esquema)
  const hay = await actual.consultar(
    'SELECT de, sucursal, suma FROM libro_sucursales WHERE suma <> 0 ORDER BY de, sucursal',
  )
  expect(hay).toEqual([
    { de: 'c', sucursal: 'norte', suma: 4 },
    { de: 'c', sucursal: 'sur', suma: 3 },
    { de: 'd', sucursal: 'sur', suma: 7 },
    { de: 'e', sucursal: 'sur', suma: 2 },
  ])
  // The cloud and new tills learn that these two are no longer one.
  expect(
    await actual.consultar(
      "SELECT localId, payloadJson ->> '$.filas[0].campos.borrado_en' > '2026' baja FROM outbox",
    ),
  ).toEqual([{ localId: 'e', baja: 1 }])
  // The first sale tells of what it changes, not of the whole catalogue.
  expect(await actual.consultar('SELECT de FROM libro_sumas WHERE tocada = 1')).toEqual([])
  expect(await revisarLibro(actual)).toEqual([])
})
