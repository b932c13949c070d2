// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import { observer } from 'mobx-react-lite'
import { afterEach, expect, it } from 'vitest'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { abrirCaja } from '#features/pos/pruebas'
import { registrar } from '#registry'
import { useOtrasSucursales } from './OtrasSucursales'

afterEach(cleanup)

// The last number is how many other branches must be listed: adding 'Norte' gives 1, adding none
// gives 0.
it.each([
  ['one branch', [], 0],
  ['two branches', ['Norte'], 1],
])('what the others have is read once, not for ever: %s', async (_, nombres, otras) => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Pala' }] })
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  for (const nombre of nombres) await sucursales.guardar(sucursales.nuevo({ nombre }))
  // One entry for each render: the last is what the hook gives now, the length tells how often it
  // rendered.
  const vistas: number[] = []
  const Vista = observer(() => {
    vistas.push(useOtrasSucursales(articulo('Pala')).length)
    return null
  })
  render(<Vista />)
  await expect.poll(() => vistas.at(-1)).toBe(otras)
  // Time enough for many more.
  for (let i = 0; i < 50; i++) await new Promise(seguir => setTimeout(seguir))
  // A read that set off the next one would render again and again during the 50 turns above; a few
  // renders while data arrives are fine.
  expect(vistas.length).toBeLessThan(10)
})
