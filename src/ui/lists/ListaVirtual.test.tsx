// @vitest-environment happy-dom
import { ThemeProvider } from '@mui/material/styles'
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { afterEach, expect, test, vi } from 'vitest'
import { temaClaro } from '../temas'
import { ListaVirtual } from './ListaVirtual'
import { MotorLista } from './MotorLista'
import { type ColumnaTabla, TablaVirtual } from './TablaVirtual'

/**
 * Renders the virtual lists in a simulated DOM and checks them through roles, text and mock calls.
 * Helpers make numbered elements, supply the shared props and wrap each view in the theme. A test
 * then changes the list either by altering an observable array or by rendering again with new
 * props, and reads the result from the screen. Patched globals are put back at the end of the
 * tests that patch them, as later ones share the same environment.
 */
interface Cosa {
  id: number
  nombre: string
}

/**
 * Ids start at 1, so index 4 holds Cosa 5. Each call builds new objects, which leaves the id as
 * the only thing that ties an element to its earlier self across renders.
 */
const cosas = (cuantas: number): Cosa[] =>
  Array.from({ length: cuantas }, (_, n) => ({ id: n + 1, nombre: `Cosa ${n + 1}` }))

const comunes = { etiqueta: 'Cosas', clave: (cosa: Cosa) => cosa.id, nombre: (cosa: Cosa) => cosa.nombre }
/**
 * The theme is required: the frame's styles read `palette.marca.acento`, which the default MUI
 * theme doesn't have.
 */
const mostrar = (vista: React.ReactNode) => render(<ThemeProvider theme={temaClaro()}>{vista}</ThemeProvider>)

/**
 * `act` flushes the render that the change causes before the next expectation runs. `void` drops
 * what the action returns, so `act` stays synchronous.
 */
const cambiar = (accion: () => unknown) => act(() => runInAction(() => void accion()))

afterEach(cleanup)

test('of fifty thousand only a screenful exists, and follows the list as it changes', () => {
  // With `deep: false` only changes to the array itself are tracked; the elements stay plain
  // objects.
  const elementos = observable.array(cosas(50_000), { deep: false })
  mostrar(<ListaVirtual {...comunes} elementos={elementos} alto={60} dibujar={cosa => cosa.nombre} />)
  expect(screen.getAllByRole('gridcell').length).toBeLessThan(40)
  cambiar(() => elementos.replace([{ id: 9, nombre: 'La única' }]))
  expect(screen.getAllByRole('gridcell').map(celda => celda.textContent)).toEqual(['La única'])
})

test('its end is told in each list that somebody filters out of it, and where that is empty', () => {
  const alFinal = vi.fn()
  const lista = (cuantas: number, filtro: string) => (
    <ThemeProvider theme={temaClaro()}>
      <ListaVirtual
        {...comunes}
        elementos={cosas(cuantas)}
        alto={60}
        reiniciarCon={filtro}
        alFinal={alFinal}
        dibujar={cosa => cosa.nombre}
      />
    </ThemeProvider>
  )
  const { rerender } = render(lista(50, 'todas'))
  // The counts add up, since the mock is never cleared. The repeated 'azules' brings a new array
  // under the same filter and must add no call, while 'negras' has the same length and must add
  // one.
  for (const [cuantas, filtro, veces] of [
    [0, 'rojas', 1],
    [0, 'verdes', 2],
    [3, 'azules', 3],
    [3, 'azules', 3],
    [3, 'negras', 4],
  ] as const) {
    rerender(lista(cuantas, filtro))
    expect(alFinal, filtro).toHaveBeenCalledTimes(veces)
  }
})

test('the element that the keyboard is on stays the same when others come before it', () => {
  const elementos = observable.array(cosas(5), { deep: false })
  mostrar(<ListaVirtual {...comunes} elementos={elementos} alto={60} dibujar={cosa => cosa.nombre} />)
  const primera = screen.getByRole('gridcell', { name: 'Cosa 1' })
  primera.focus()
  fireEvent.keyDown(primera, { key: 'ArrowDown' })
  expect(document.activeElement?.textContent).toBe('Cosa 2')
  // Cosa 2 moves from index 1 to 2, so the next arrow must reach Cosa 3. A list that kept the
  // index would go from Cosa 1 to Cosa 2.
  cambiar(() => elementos.unshift({ id: 100, nombre: 'Nueva' }))
  fireEvent.keyDown(document.activeElement!, { key: 'ArrowDown' })
  expect(document.activeElement?.textContent).toBe('Cosa 3')
})

test('higher elements push the others down', () => {
  const lista = (alto: number) => (
    <ThemeProvider theme={temaClaro()}>
      <ListaVirtual
        {...comunes}
        elementos={cosas(3)}
        alto={alto}
        separacion={0}
        dibujar={cosa => cosa.nombre}
      />
    </ThemeProvider>
  )
  const { rerender } = render(lista(40))
  const lugares = () => screen.getAllByRole('row').map(renglon => renglon.style.transform)
  // Without a gap or a heading each row starts at its index times `alto`: 2 × 40 = 80, and 2 × 70
  // = 140 after the change.
  expect(lugares()).toEqual(['translateY(0px)', 'translateY(40px)', 'translateY(80px)'])
  rerender(lista(70))
  expect(lugares()).toEqual(['translateY(0px)', 'translateY(70px)', 'translateY(140px)'])
})

test('a form that comes above the lines when a tablet is turned takes none of them away', () => {
  // There is no real layout here, so every element is told to be 3000 px high, the frame and the
  // form's wrapper alike.
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(3000)
  const lista = (ancha: boolean) => (
    <ThemeProvider theme={temaClaro()}>
      <ListaVirtual
        {...comunes}
        elementos={cosas(200)}
        alto={60}
        encabezado={!ancha && <form>Datos</form>}
        dibujar={cosa => cosa.nombre}
      />
    </ThemeProvider>
  )
  const { rerender } = render(lista(true))
  rerender(lista(false))
  // From the form up to the wrapper that gets measured, then to the frame that scrolls.
  const marco = screen.getByText('Datos').parentElement!.parentElement!
  marco.scrollTop = 3000
  fireEvent.scroll(marco)
  // The form fills the first 3000 px, so this scroll position shows the first lines. If its height
  // weren't counted, the list would draw lines much further down.
  expect(screen.queryByText('Cosa 5')).not.toBeNull()
  rerender(lista(true))
  // The scroll position is still 3000 but the form is gone. Cosa 55 starts at least 54 × 60 = 3240
  // px down, so it shows only if the drawn range moved along.
  expect(screen.queryByText('Cosa 55')).not.toBeNull()
  vi.restoreAllMocks()
})

test('a click opens the element, but a button in it keeps its own', () => {
  const alAbrir = vi.fn()
  const alPulsar = vi.fn()
  mostrar(
    <ListaVirtual
      {...comunes}
      elementos={cosas(2)}
      alto={60}
      alAbrir={alAbrir}
      dibujar={cosa => (
        <p>
          {cosa.nombre}
          <button type="button" onClick={alPulsar}>
            Quitar {cosa.id}
          </button>
        </p>
      )}
    />,
  )
  fireEvent.click(screen.getByText('Quitar 1'))
  expect([alPulsar.mock.calls.length, alAbrir.mock.calls.length]).toEqual([1, 0])
  fireEvent.click(screen.getByText('Cosa 2'))
  expect(alAbrir).toHaveBeenCalledWith({ id: 2, nombre: 'Cosa 2' })
})

test('a table marks rows one by one, up to another one, and all', () => {
  const columnas: ColumnaTabla<Cosa>[] = [{ clave: 'nombre', etiqueta: 'Nombre' }]
  const alCambiar = vi.fn()
  const tabla = (claves: ReadonlySet<string | number>) => (
    <ThemeProvider theme={temaClaro()}>
      <TablaVirtual
        etiqueta="Cosas"
        filas={cosas(6)}
        columnas={columnas}
        clave={cosa => cosa.id}
        seleccion={{ claves, alCambiar }}
      />
    </ThemeProvider>
  )
  const { rerender } = render(tabla(new Set()))
  // The selection belongs to the caller, so the set last handed to `alCambiar` is rendered back
  // in; otherwise each click would start from an empty one.
  const marcar = (nombre: string, shiftKey = false) => {
    fireEvent.click(screen.getByRole('row', { name: nombre }), { shiftKey })
    const claves = alCambiar.mock.lastCall![0]
    rerender(tabla(claves))
    return [...claves]
  }
  expect(marcar('Cosa 2')).toEqual([2])
  // Shift extends from the row clicked before, 2, to 5. The next plain click takes out 3 alone.
  expect(marcar('Cosa 5', true)).toEqual([2, 3, 4, 5])
  expect(marcar('Cosa 3')).toEqual([2, 4, 5])
  fireEvent.click(screen.getByRole('button', { name: 'Marcar todo' }))
  expect(alCambiar.mock.lastCall![0].size).toBe(6)
})

test('where nothing opens, Enter marks as the blank key does', () => {
  const marcar = vi.fn()
  const elementos = cosas(3)
  mostrar(
    <MotorLista
      {...comunes}
      elementos={elementos}
      alto={60}
      dibujar={cosa => cosa.nombre}
      alMarcar={marcar}
    />,
  )
  for (const key of ['Enter', ' '])
    fireEvent.keyDown(screen.getByRole('gridcell', { name: 'Cosa 2' }), { key })
  expect(marcar.mock.calls).toHaveLength(2)
})

test('a finger that rests on an element marks it, but on one of its controls; the right button of a mouse doesn’t', () => {
  const marcar = vi.fn()
  mostrar(
    <MotorLista
      {...comunes}
      elementos={cosas(3)}
      alto={60}
      dibujar={cosa => <button type="button">{`Menú ${cosa.id}`}</button>}
      alAbrir={() => {}}
      alMarcar={marcar}
    />,
  )
  const dedo = vi.spyOn(globalThis, 'matchMedia')
  // `matches` false stands for the mouse and true for the finger. Of the four events, only the one
  // on the cell with the finger may mark.
  for (const matches of [false, true]) {
    dedo.mockReturnValue({ matches } as MediaQueryList)
    fireEvent.contextMenu(screen.getByRole('gridcell', { name: 'Cosa 2' }))
    fireEvent.contextMenu(screen.getByRole('button', { name: 'Menú 2' }))
  }
  expect(marcar.mock.calls).toEqual([[expect.objectContaining({ id: 2 }), false]])
  dedo.mockRestore()
})
