// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { marca } from './marcas'
import { recolectarObjetivos } from './objetivos'

// There is no layout here: each control stands in a line of its own, but for what lies in a row.
beforeEach(() => {
  const controles = () => [...document.querySelectorAll('button')]
  // Gives -1 for whatever is no button, such as the row around the photo.
  const lugar = (uno: Element) => controles().indexOf(uno as HTMLButtonElement)
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (this: Element) {
    const i = lugar(this)
    // Button 2 spans 80 to 116, and its centre at 98 leads elementFromPoint back to 2. Anything
    // else measures 800 by 600, so that an ancestor that clips still leaves the buttons their
    // room.
    return i < 0 ? new DOMRect(0, 0, 800, 600) : new DOMRect(0, i * 40, 300, 36)
  })
  Element.prototype.checkVisibility = () => true
  document.elementFromPoint = (_x, y) => controles()[Math.floor(y / 40)] ?? null
})
// Puts back the spied getBoundingClientRect alone; the two functions assigned outright stay until
// beforeEach writes them again.
afterEach(() => vi.restoreAllMocks())

it('gives letters to plain buttons and open menus too, and presses them', () => {
  const credito = vi.fn()
  render(
    <>
      <button type="button" {...marca('botonPrimario', 'Cobrar')} />
      <button type="button" onClick={credito}>
        Credito
      </button>
      <button type="button" disabled>
        Apagado
      </button>
      <button type="button" tabIndex={-1}>
        F2 Cobrar
      </button>
      <button type="button" role="menuitem" tabIndex={-1}>
        Imprimir
      </button>
      <div {...marca('tarjeta', 'Martillo')}>
        <button type="button" aria-label="Ver fotos" />
      </div>
    </>,
  )
  // Martillo gets no letter because the centre of its 800 by 600 box lies at y = 300, below the
  // six buttons. Imprimir counts despite its tabIndex of -1, being a menu item.
  const objetivos = recolectarObjetivos([document.body])
  expect(objetivos.map(({ etiqueta }) => etiqueta)).toEqual(['Cobrar', 'Credito', 'Imprimir'])
  objetivos.find(({ etiqueta }) => etiqueta === 'Credito')!.accion()
  expect(credito).toHaveBeenCalledOnce()
})

it('leaves the cursor on the tab that was chosen, so that Tab leads on into it', () => {
  // A click from a script moves no focus, so activar has to focus the tab itself.
  render(<button type="button" role="tab" {...marca('tarjeta', 'Registrar')} />)
  recolectarObjetivos([document.body])
    .find(({ etiqueta }) => etiqueta === 'Registrar')!
    .accion()
  expect(document.activeElement?.getAttribute('role')).toBe('tab')
})
