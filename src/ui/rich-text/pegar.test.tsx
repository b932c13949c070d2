// @vitest-environment happy-dom
import { ThemeProvider } from '@mui/material/styles'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { avisos } from '../dialogs/avisos'
import { temaClaro } from '../temas'
import { EditorDescripcionHtml } from './EditorDescripcionHtml'

// Pictures pass through unchanged, so the number of bytes that goes in is the one that shows up in
// the address.
vi.mock('../images/reducirImagen', () => ({ reducirImagen: async (bytes: Uint8Array) => bytes }))
// Takes the editor out of the page and gives back the real navigator, which some tests replace.
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

/** An editor in use, and the last that it told. */
async function abrir(valor: string) {
  // Records each call of `alCambiar`; the tests look at the last one.
  const dicho = vi.fn()
  const { container } = render(
    <EditorDescripcionHtml
      valor={valor}
      etiqueta="Informe"
      guardarImagen={async bytes => `https://a.mx/${bytes.length}.jpg`}
      alCambiar={dicho}
      autoFocus
    />,
    { wrapper: ({ children }) => <ThemeProvider theme={temaClaro()}>{children}</ThemeProvider> },
  )
  const campo = await vi.waitUntil(() => container.querySelector('.ql-editor'))
  // Waits until the editor has told a text that isn't empty, since pasting goes on after the event
  // has returned.
  return { campo, texto: () => vi.waitUntil(() => dicho.mock.lastCall?.[0]) }
}

const captura = new File([new Uint8Array(7)], 'image.png', { type: 'image/png' })

const DE_WORD = '<p class=MsoNormal><img src="file:///C:/Temp/image001.png"></p>'

test.each([
  ['a screenshot', ''],
  ['a picture copied in a text processor', DE_WORD],
])('%s that is pasted is kept like one that is picked', async (_, html) => {
  // Both rows expect the same text: where the copied HTML only names a file of another machine,
  // the picture that came along takes its place.
  const { campo, texto } = await abrir('<p>Así quedó</p>')
  // The event bubbles, as it is sent to the paragraph and has to reach the handlers further out.
  // The clipboard is attached by hand.
  const pegar = new Event('paste', { bubbles: true, cancelable: true })
  const clipboardData = { getData: (tipo: string) => (tipo === 'text/html' ? html : ''), files: [captura] }
  campo.firstElementChild!.dispatchEvent(Object.assign(pegar, { clipboardData }))
  expect(await texto()).toBe('<p>Así quedó<img class="ql-image" src="https://a.mx/7.jpg"/></p>')
})

/**
 * Such programs write list items as paragraphs: only the mso-list styles tell that it is a list,
 * and the bullet is a sign within the text.
 */
const DE_LISTA = `<html xmlns:w="urn:schemas-microsoft-com:office:word"><head><style>@list l0:level1 {mso-level-number-format:bullet;}</style></head><body>${[
  'Broca',
  'Maletín',
]
  .map(
    cosa =>
      `<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>·&nbsp;</span>${cosa}</p>`,
  )
  .join('')}</body></html>`

/** As a text of this program shows a picture from its copy here. */
const AQUI = (nombre: string) =>
  `<p><img class="ql-image" data-ruta="${nombre}" src="data:image/jpeg;base64,AAAA"></p>`

// Each row holds what was copied and the text expected of it. The embedded AAAA is three bytes, so
// a picture that is kept anew becomes 3.jpg, while one with a web address in data-ruta keeps that
// address and isn't kept again.
test.each([
  [
    'a list of a text processor',
    new Blob([DE_LISTA], { type: 'text/html' }),
    '<ul><li>Broca</li><li>Maletín</li></ul><p><br/></p>',
  ],
  [
    'what lies in a <b> that is none',
    new Blob(['<b id="docs-internal-guid-1" style="font-weight:normal"><p><span>Uno</span></p></b>'], {
      type: 'text/html',
    }),
    '<p>Uno<br/><br/></p>',
  ],
  [
    'a text without the picture that nobody can read',
    new Blob([`<p>Foto:</p>${DE_WORD}`], { type: 'text/html' }),
    '<p>Foto:<br/><br/></p>',
  ],
  [
    'a picture that only this device keeps as a new one: its file is that of another text',
    new Blob([AQUI('media/informes/1.jpg')], { type: 'text/html' }),
    '<p><img class="ql-image" src="https://a.mx/3.jpg"/><br/><br/></p>',
  ],
  [
    'a picture that the cloud has by its address there',
    new Blob([AQUI('https://a.mx/9.jpg')], { type: 'text/html' }),
    '<p><img class="ql-image" src="https://a.mx/9.jpg"/><br/><br/></p>',
  ],
  ['a picture alone', captura, '<p><img class="ql-image" src="https://a.mx/7.jpg"/></p>'],
])('the button pastes %s', async (_, copiado, html) => {
  // A clipboard with one entry of one type, that of the blob itself.
  vi.stubGlobal('navigator', {
    ...navigator,
    clipboard: { read: async () => [{ types: [copiado.type], getType: async () => copiado }] },
  })
  const { texto } = await abrir('')
  fireEvent.click(await screen.findByRole('button', { name: /Pegar con formato/ }))
  // Tried again until it fits, as the last text told may still be one from halfway.
  await vi.waitFor(async () => expect(await texto()).toBe(html))
})

// `read` answers with an empty list in one row and fails in the other, and each has its own
// message. The second must also name Ctrl+V as the other way.
test.each([
  ['nothing was copied', async () => [], 'No hay contenido con formato en el portapapeles.'],
  ['it may not read that', () => Promise.reject(new Error('denied')), /^No se pudo leer .*Ctrl\+V/],
])('the button tells that %s', async (_, read, mensaje) => {
  vi.stubGlobal('navigator', { ...navigator, clipboard: { read } })
  await abrir('')
  fireEvent.click(await screen.findByRole('button', { name: /Pegar con formato/ }))
  // The notice is read from the shared `avisos` and not from the page, as only the editor is
  // rendered here.
  await vi.waitFor(() => expect(avisos.banner?.mensaje).toMatch(mensaje))
})
