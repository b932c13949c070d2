import { expect, test } from 'vitest'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { esquema } from './esquema'

test('what an older file had lost with joined products is there again, under the one that stayed', async () => {
  const { bases } = await plataformaDePrueba()
  const pasos = Object.entries(esquema.pasos).filter(([paso]) => Number(paso) < 33)
  const crear = [...esquema.crear.slice(0, 6), ...pasos.flatMap(([, s]) => s)]
  const vieja = await bases.abrir('uniones.db', { version: 32, crear, pasos: {} })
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
  await vieja.cerrar()

  const actual = await bases.abrir('uniones.db', esquema)
  const hay = await actual.consultar(
    'SELECT de, sucursal, suma FROM libro_sucursales WHERE suma <> 0 ORDER BY de, sucursal',
  )
  expect(hay).toEqual([
    { de: 'c', sucursal: 'norte', suma: 4 },
    { de: 'c', sucursal: 'sur', suma: 3 },
    { de: 'd', sucursal: 'sur', suma: 7 },
  ])
  expect(await revisarLibro(actual)).toEqual([])
})
