// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { articuloCompleto } from '#business/article/pruebas'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { DialogoLote } from './DialogoLote'

// Without this the next case would find two text boxes, and getByRole throws when more than one
// matches.
afterEach(cleanup)

it.each([
  [false, '1.5', 5, undefined],
  [false, '2', 5, 2],
  [true, '1.5', 5, 1.5],
  // Left over from before: it goes out whole.
  [false, '0.5', 0.5, 0.5],
  [false, '6', 5, undefined],
])('with decimals: %s, "%s" of a batch of %d is %s', (permiteDecimales, texto, hasta, kilos) => {
  const cerrar = vi.fn()
  const articulo = { ...articuloCompleto, permiteDecimales }
  render(
    <DialogoLote
      titulo="Merma"
      aceptar="Guardar merma"
      kilos=""
      hasta={hasta}
      articulo={articulo}
      cerrar={cerrar}
    />,
    { wrapper: RaizInterfaz },
  )
  fireEvent.change(screen.getByRole('textbox'), { target: { value: texto } })
  fireEvent.click(screen.getByRole('button', { name: /Guardar merma/ }))
  // Undefined stands for a refused answer: the dialog stays open and cerrar isn't called. The
  // grade is empty because it wasn't asked for. 0.5 passes for a product sold whole only because
  // it is all the batch has.
  expect(cerrar.mock.calls).toEqual(kilos === undefined ? [] : [[{ calidad: '', kilos }]])
})
