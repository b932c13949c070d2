// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { Formulario } from '#ui/forms/Formulario'
import { useFormulario } from '#ui/forms/useFormulario'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { abrirTiendaDeCodigos } from '../search/pruebas'
import { CampoPieza } from './CampoPieza'

// Runs once for the whole file: the cases share what it opens. None of them changes a product, so
// their order doesn't matter.
beforeAll(abrirTiendaDeCodigos)
// Without this the field of the last case would still stand, and looking for the one textbox
// called "Pieza" would fail on finding two.
afterEach(cleanup)

// Each row: what stands in the field, the product Enter takes, the dialog it opens. A whole code
// or name is taken at once, whatever its capitals. "refres" is only part of a name, so somebody
// has to choose. "bomba de agua" is nothing the catalogue has, so it stays a mere text and the
// cursor goes on.
it.each([
  ['7501000111222', 'Refresco', undefined],
  ['refres', undefined, 'elegir-articulo'],
  ['bomba de agua', undefined, undefined],
  ['galleta', 'Galleta', undefined],
])('%s and Enter: %s, %s', async (valor, articulo, dialogo) => {
  const alElegir = vi.fn<(articulo: Articulo) => void>()
  // The value is given and never typed, so no list is offered and Enter goes straight to the
  // dialog. `data-pasos` marks the element in which the field looks for the next one to focus.
  render(
    <div data-pasos>
      <CampoPieza etiqueta="Pieza" valor={valor} alEscribir={() => {}} alElegir={alElegir} />
      <input aria-label="Cantidad" />
    </div>,
    { wrapper: RaizInterfaz },
  )
  const campo = screen.getByRole('textbox', { name: 'Pieza' })
  campo.focus()
  fireEvent.keyDown(campo, { key: 'Enter' })
  if (dialogo) {
    await vi.waitFor(() => expect(navegador.tope?.nombre).toBe(dialogo))
    // `navegador` is shared by the cases: a dialog left open would still be on top in the next
    // one.
    navegador.cerrarEntrada(navegador.tope!)
  } else await vi.waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText('Cantidad')))
  // Where nothing was taken there is no first call, which gives the `undefined` of the table.
  expect(alElegir.mock.calls[0]?.[0].nombre).toBe(articulo)
})

/**
 * Keeps the text as a page would, since the field only shows the `valor` it is given. It never
 * passes `elegida`, so the text stays open to being looked up.
 */
function Pieza({ alElegir }: { alElegir: (articulo: Articulo) => void }) {
  const [valor, setValor] = useState('')
  return <CampoPieza etiqueta="Pieza" valor={valor} alEscribir={setValor} alElegir={alElegir} />
}

it.each([
  ['galleta', ['Galleta']],
  ['bal-77', ['Balata']],
  // Half a name is only a guess, and two have this code.
  ['refres', []],
  ['7502', []],
])('%s and on to the next field: %j', async (texto, elegidos) => {
  const nombres: string[] = []
  render(<Pieza alElegir={({ nombre }) => nombres.push(nombre)} />, { wrapper: RaizInterfaz })
  const campo = screen.getByRole('textbox', { name: 'Pieza' })
  campo.focus()
  fireEvent.change(campo, { target: { value: texto } })
  campo.blur()
  // Nobody has typed since.
  campo.focus()
  // Leaving again waits for the lookup under way and then finds that nothing was typed since, so
  // "galleta" is named once and not twice.
  campo.blur()
  // A fixed wait, because an empty list would satisfy `waitFor` at once, before a wrong choice had
  // time to arrive.
  await new Promise(listo => setTimeout(listo, 20))
  expect(nombres).toEqual(elegidos)
  expect(navegador.tope?.nombre).not.toBe('elegir-articulo')
})

it('takes what was corrected while the first name was still looked up', async () => {
  const nombres: string[] = []
  render(<Pieza alElegir={({ nombre }) => nombres.push(nombre)} />, { wrapper: RaizInterfaz })
  const campo = screen.getByRole('textbox', { name: 'Pieza' })
  campo.focus()
  fireEvent.change(campo, { target: { value: 'gallet' } })
  campo.blur()
  campo.focus()
  // Nothing is awaited since the field was left, so the lookup of "gallet" is still pending. When
  // it goes on it finds another text in the field and names nothing, and this change has marked
  // the field as typed in again.
  fireEvent.change(campo, { target: { value: 'galleta' } })
  await new Promise(listo => setTimeout(listo, 20))
  campo.blur()
  await vi.waitFor(() => expect(nombres).toEqual(['Galleta']))
})

it('offers products while somebody types: Enter shows the first one, and takes it', async () => {
  const nombres: string[] = []
  render(
    <div data-pasos>
      <Pieza alElegir={({ nombre }) => nombres.push(nombre)} />
      <input aria-label="Cantidad" />
    </div>,
    { wrapper: RaizInterfaz },
  )
  const campo = screen.getByRole('textbox', { name: 'Pieza' })
  campo.focus()
  fireEvent.change(campo, { target: { value: 'refres' } })
  // "R-1" stands in an offered row and not in the field, so it tells whether the list is open.
  expect(screen.getByText('R-1')).toBeTruthy()
  // Enter loads the codes before it looks at the list, so what it does can only be seen a little
  // later.
  const enter = async () => {
    fireEvent.keyDown(campo, { key: 'Enter' })
    await new Promise(listo => setTimeout(listo, 20))
  }
  await enter()
  // The first Enter only marks the first row: nothing is taken and the cursor stays.
  expect([nombres, document.activeElement]).toEqual([[], campo])
  await enter()
  expect([nombres, document.activeElement]).toEqual([['Refresco'], screen.getByLabelText('Cantidad')])
  expect(screen.queryByText('R-1')).toBeNull()
})

/** A form for what comes back and for how much: that is known once the product is. */
const FormularioPieza = observer(({ f }: { f: Formulario<{ pieza: string; precio: string }> }) => {
  const { marco, guardar } = useFormulario(f, { cerrar: () => {}, recordar: false })
  // Takes a moment, as looking up a price would, so that saving can overtake it. `false` means
  // that no size was told; returning nothing counts as taken. The price it sets is also what makes
  // the field `elegida`.
  const elegir = async (articulo: Articulo) => {
    await new Promise(listo => setTimeout(listo, 5))
    if (articulo.nombre === 'Playera') return false
    f.cambiar('pieza', articulo.nombre)
    f.cambiar('precio', '100')
  }
  return (
    <div ref={marco}>
      <CampoPieza
        etiqueta="Pieza"
        valor={f.datos.pieza}
        elegida={f.datos.precio !== ''}
        alEscribir={texto => f.cambiar('pieza', texto)}
        alElegir={elegir}
      />
      <button type="button" onClick={guardar}>
        Guardar
      </button>
    </div>
  )
})

it.each([
  ['balata', 'with the cursor still in it', false, ['Balata 100']],
  ['balata', 'right after leaving it', true, ['Balata 100']],
  // Nobody said which size: asked again, and nothing saved as a mere name.
  ['playera', 'after its size was not told', true, []],
])('saves %s as its product %s', async (texto, _, sale, esperado) => {
  const guardados: string[] = []
  const f = new Formulario(
    { pieza: '', precio: '' },
    {
      // Only `elegir` fills in the price, so a save that didn't wait for it would be refused here.
      revisar: ({ precio }) => (precio ? undefined : { campo: 'precio', mensaje: 'Falta' }),
      guardar: async ({ pieza, precio }) => guardados.push(`${pieza} ${precio}`),
    },
  )
  render(
    <ContextoEntrada value={new Entrada({ tipo: 'pagina', nombre: '/x' })}>
      <FormularioPieza f={f} />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  const campo = screen.getByRole('textbox', { name: 'Pieza' })
  campo.focus()
  fireEvent.change(campo, { target: { value: texto } })
  // Leaving begins to name the product, so the click below comes while `elegir` is still waiting.
  // In the first row the save itself has to set this off.
  if (sale) campo.blur()
  fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
  // Well above the 5 ms of `elegir`; fixed, since the last row expects that nothing is saved.
  await new Promise(listo => setTimeout(listo, 50))
  expect(guardados).toEqual(esperado)
  expect(f.falla).toBeUndefined()
})
