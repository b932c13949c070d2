// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { abrirCaja } from '../pruebas'
import { ListaLineas } from './ListaLineas'

afterEach(cleanup)

// One swipe is made twice: over the open menu, where the line must survive, and then over the row,
// where it must go. The second proves that the gesture would have deleted.
it('the right button on a line opens its menu, and a swipe that closes that deletes nothing', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Clavo' }] })
  await caja.agregarArticulo(articulo('Clavo'))
  render(<ListaLineas lineas={caja.lineas} piezas={caja.piezas} />, { wrapper: RaizInterfaz })
  const fila = screen.getByText('CLAVO')
  // Goes 280 pixels to the left, in two steps, as a touch.
  const deslizar = (donde: Element) => {
    const dedo = { pointerType: 'touch', isPrimary: true, clientX: 300 }
    fireEvent.pointerDown(donde, dedo)
    fireEvent.pointerMove(donde, { ...dedo, clientX: 150 })
    fireEvent.pointerUp(donde, { ...dedo, clientX: 20 })
  }
  fireEvent.contextMenu(screen.getByText('CLAVO'))
  deslizar(await screen.findByRole('menu'))
  // There is nowhere to go for the only one.
  expect(screen.queryByText(/Subir|Bajar/)).toBeNull()
  // Finding the line marked also shows that the first swipe left it there.
  fireEvent.click(screen.getByText('Marcar dinero personal'))
  expect(caja.actual.lineas).toMatchObject([{ esDineroPersonal: true }])
  deslizar(fila)
  expect(caja.actual.lineas).toEqual([])
})
