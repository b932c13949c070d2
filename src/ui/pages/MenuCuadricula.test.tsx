// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { RolActual } from '#nav/access/RolActual'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { fijarLugares } from '#nav/routes/lugares'
import { registrar } from '#registry'
import { RaizInterfaz } from '../RaizInterfaz'
import { MenuCuadricula } from './MenuCuadricula'

afterEach(cleanup)

// Five tiles and six make eleven, so the last two get no number. The empty section drops out
// before the numbering, heading and all, and the count runs on from one section into the next.
it('numbers the first nine tiles across the sections and opens them by their key', () => {
  const abierta = vi.fn()
  // `desde` is the number of the first tile: `opciones(6, 6)` gives 6 to 11. Titles stay unique
  // that way, and each action reports its place in the whole menu.
  const opciones = (cuantas: number, desde: number) =>
    Array.from({ length: cuantas }, (_, n) => ({
      titulo: `Opción ${desde + n}`,
      icono: 'add',
      color: '#000',
      accion: () => abierta(desde + n),
      ocupada: desde + n === 3,
    }))
  render(
    <MenuCuadricula
      titulo="Almacén"
      secciones={[
        { titulo: 'Vacía', opciones: [] },
        { opciones: opciones(5, 1) },
        { opciones: opciones(6, 6) },
      ]}
    />,
    { wrapper: RaizInterfaz },
  )
  const numeros = [...document.querySelectorAll('kbd')].map(tecla => tecla.textContent)
  expect(numeros).toEqual(['1', '2', '3', '4', '5', '6', '7', '8', '9'])
  expect(screen.queryByText('Vacía')).toBeNull()
  vi.useFakeTimers()
  // Tile 3 is busy, so its key is bound but its action stops at `ocupada`. 7 is the second tile of
  // the second full section. No tile has 0, as the keys end at 9.
  for (const key of ['3', '7', '0']) {
    teclado.manejarTecla(new KeyboardEvent('keydown', { key }))
    vi.runAllTimers()
  }
  expect(abierta.mock.calls).toEqual([[7]])
})

it('leads nobody to a page that is shut to him', () => {
  registrar('RolActual', new RolActual()).fijarRol('VENDEDOR')
  const pagina = vi.fn()
  fijarLugares([
    { ruta: '/abierta', pagina },
    { ruta: '/cerrada', pagina, abre: 'acc.reportes.saldos' },
  ])
  // Without `claves` or `accion`, it is the route alone that decides whether a tile shows.
  const opciones = ['/abierta', '/cerrada'].map(ruta => ({ titulo: ruta, icono: 'add', color: '#000', ruta }))
  render(<MenuCuadricula titulo="Almacén" secciones={[{ opciones }]} />, { wrapper: RaizInterfaz })
  // The open page has to show, too: a menu that drew nothing would otherwise pass.
  expect([screen.queryByText('/abierta') !== null, screen.queryByText('/cerrada')]).toEqual([true, null])
})
