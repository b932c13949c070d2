// @vitest-environment happy-dom
import { observable, runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { createRoot } from 'react-dom/client'
import { expect, test } from 'vitest'
import { EfectosAlDia } from './EfectosAlDia'

test('a letter typed in the very moment that a field appears stays', async () => {
  const datos = observable({ texto: '' })
  const Campo = observer(() => (
    <input
      value={datos.texto}
      onChange={e => runInAction(() => Object.assign(datos, { texto: e.target.value }))}
    />
  ))
  // The root must hang in the document, since the events have to pass through window, where
  // EfectosAlDia listens.
  const lugar = document.body.appendChild(document.createElement('div'))
  const raiz = createRoot(lugar)
  const aparecio = new Promise(cumplir => new MutationObserver(cumplir).observe(lugar, { childList: true }))
  raiz.render(
    <>
      <EfectosAlDia />
      <Campo />
    </>,
  )
  // Goes on as soon as the input is in the page, without waiting for React's effects; that gap is
  // what is tested.
  await aparecio
  const campo = lugar.querySelector('input')!
  for (const letra of 'ya') {
    campo.dispatchEvent(new KeyboardEvent('keydown', { key: letra, bubbles: true }))
    // React watches value on the element itself; the prototype's setter goes round that, so the
    // input event counts as a real change.
    const escribir = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!
    escribir.call(campo, campo.value + letra)
    campo.dispatchEvent(new InputEvent('input', { bubbles: true }))
  }
  // Each letter is added to what the field holds, so had "y" been lost, only "a" would be here.
  expect(campo.value).toBe('ya')
  raiz.unmount()
})
