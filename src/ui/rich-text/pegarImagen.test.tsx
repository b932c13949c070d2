// @vitest-environment happy-dom
import { ThemeProvider } from '@mui/material/styles'
import { cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { temaClaro } from '../temas'
import { EditorDescripcionHtml } from './EditorDescripcionHtml'

// No real scaling takes place, so the bytes can be compared one by one at the end.
vi.mock('../images/reducirImagen', () => ({ reducirImagen: async (bytes: Uint8Array) => bytes }))
afterEach(cleanup)

test('a screenshot that is pasted is kept like a picture that one picks', async () => {
  const guardadas: Uint8Array[] = []
  // `push` answers the new length, so the first picture kept is 1.jpg and a second would be 2.jpg.
  const guardarImagen = async (bytes: Uint8Array) => `https://a.mx/${guardadas.push(bytes)}.jpg`
  let texto = '<p>Así quedó</p>'
  const { container } = render(
    <EditorDescripcionHtml
      valor={texto}
      etiqueta="Informe"
      guardarImagen={guardarImagen}
      alCambiar={html => {
        texto = html
      }}
      autoFocus
    />,
    { wrapper: ({ children }) => <ThemeProvider theme={temaClaro()}>{children}</ThemeProvider> },
  )
  const campo = await vi.waitUntil(() => container.querySelector('.ql-editor'))
  const pegar = new Event('paste', { bubbles: true, cancelable: true })
  const captura = new File([new Uint8Array([137, 80, 78, 71])], 'image.png', { type: 'image/png' })
  // The clipboard has no text of any type, only the file, and the event goes to the editor's root.
  campo.dispatchEvent(Object.assign(pegar, { clipboardData: { getData: () => '', files: [captura] } }))
  // First the picture is kept, and only then can the text name it: hence two waits in this order.
  await vi.waitUntil(() => guardadas.length)
  await vi.waitUntil(() => texto.includes('img'))
  expect(texto).toBe('<p>Así quedó<img class="ql-image" src="https://a.mx/1.jpg"/></p>')
  // Spread into a plain array, to compare the values and not the type of array.
  expect([...guardadas[0]!]).toEqual([137, 80, 78, 71])
})
