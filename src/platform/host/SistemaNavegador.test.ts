// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { SistemaNavegador } from './SistemaNavegador'

// Two answers of the machine are played through: a plain refusal comes back unchanged and puts no
// frame in the page, while `sinPrograma` makes the browser print by itself.
it('leaves the keys with the page while the browser prints what no program of the machine does', async () => {
  // Here nothing loads what would stand in the frame.
  const poner = vi.spyOn(document.body, 'append').mockImplementation(() => {})
  const ventana = { print: vi.fn(), focus: vi.fn() }
  const imprimirPdf = vi.fn(async () => ({ impreso: false, motivo: 'apagada' }))
  const sistema = new SistemaNavegador({ imprimirPdf } as never)
  const imprimir = () => sistema.imprimirPdf(new Uint8Array(), { titulo: 'Ticket', impresora: 'Mostrador' })
  expect([await imprimir(), poner.mock.calls]).toEqual([{ impreso: false, motivo: 'apagada' }, []])
  imprimirPdf.mockResolvedValue({ impreso: false, motivo: '', sinPrograma: true } as never)
  // Not awaited yet: the promise waits for the frame's load event, which the test sends further
  // down.
  const impresion = imprimir()
  await vi.waitFor(() => expect(poner).toHaveBeenCalled())
  const marco = poner.mock.calls[0]![0] as HTMLIFrameElement
  Object.defineProperty(marco, 'contentWindow', { value: ventana })
  marco.dispatchEvent(new Event('load'))
  expect(await impresion).toEqual({ impreso: true })
  // An inert frame and no call to `focus` are what keep the keyboard with the page, while `print`
  // runs exactly once.
  expect([marco.inert, ventana.print.mock.calls.length, ventana.focus.mock.calls.length]).toEqual([
    true,
    1,
    0,
  ])
})

// The iPhone claims to show PDFs, yet has to be treated like the phone; what sets it apart here is
// that `standalone` exists at all, even as false.
it.each([
  ['a phone', { pdfViewerEnabled: false }],
  ['an iPhone', { pdfViewerEnabled: true, standalone: false }],
])(
  'hands what it prints to another program where a page shows no PDF, as on %s',
  async (_equipo, muestra) => {
    const share = vi.fn(async (_: ShareData) => {})
    vi.stubGlobal('navigator', { ...muestra, canShare: () => true, share })
    const sistema = new SistemaNavegador({} as never)
    // One byte is enough to follow the document: it comes out as a file of size 1, named after the
    // title with ".pdf" added.
    const imprimir = () => sistema.imprimirPdf(new Uint8Array([37]), { titulo: 'Ticket V-1' })
    expect(await imprimir()).toEqual({ impreso: true })
    expect(share.mock.calls[0]![0].files?.map(({ name, size }) => [name, size])).toEqual([
      ['Ticket V-1.pdf', 1],
    ])
    // Too long after the last touch a browser shares nothing.
    share.mockRejectedValue(new DOMException('', 'NotAllowedError'))
    expect(await imprimir()).toMatchObject({ impreso: false, motivo: expect.stringContaining('Guárdalo') })
    // … and where it says so beforehand, one more press is all that is missing.
    share.mockClear()
    // Until here the navigator had no `userActivation`, and sharing was simply tried. Once it says
    // that no press is active, `share` must not even be called; the calls were cleared above so
    // that this can be seen.
    Object.assign(navigator, { userActivation: { isActive: false } })
    expect(await imprimir()).toMatchObject({ impreso: false, faltaToque: true })
    expect(share).not.toHaveBeenCalled()
    vi.unstubAllGlobals()
  },
)

it('says that it cannot print where the browser never shows the document', async () => {
  vi.useFakeTimers()
  vi.spyOn(document.body, 'append').mockImplementation(() => {})
  const impresion = new SistemaNavegador({} as never).imprimirPdf(new Uint8Array(), { titulo: 'Ticket' })
  // No load event ever comes, so running all the timers lets the waiting end at once instead of in
  // real time.
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect(await impresion).toMatchObject({ impreso: false, motivo: expect.stringContaining('Guárdalo') })
})

it('tells where the browser refused to open a page', async () => {
  const userActivation = { isActive: true }
  vi.stubGlobal('navigator', { userActivation })
  const abrir = vi.spyOn(window, 'open').mockReturnValue(null)
  const pulsar = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  const sistema = new SistemaNavegador({} as never)
  // `window.open` gives null here, yet with a press still active the link is clicked once and
  // counts as opened.
  expect([await sistema.abrirEnlace('https://a.mx'), pulsar.mock.calls.length]).toEqual([true, 1])
  userActivation.isActive = false
  expect(await sistema.abrirEnlace('https://a.mx')).toBe(false)
  // A window that did open must lose its `opener`, so that the new page can't reach back into this
  // one.
  const ventana = { opener: window }
  abrir.mockReturnValue(ventana as never)
  expect([await sistema.abrirEnlace('https://a.mx'), ventana.opener]).toEqual([true, null])
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

// Each row gives a name, its type and the `accept` expected from them: "ventas.csv" leads to
// '.csv' under the bare 'text/csv', while "notas" has no ending and so no `accept`.
it.each([
  ['tiendorapv-2027-01-02.tdra', 'application/octet-stream', { 'application/octet-stream': ['.tdra'] }],
  // A browser refuses to ask at all where anything follows the type.
  ['ventas.csv', 'text/csv; charset=utf-8', { 'text/csv': ['.csv'] }],
  ['notas', 'text/plain', undefined],
])('lets the browser put the ending behind a name that somebody gives %s', async (nombre, tipo, accept) => {
  // AbortError is what a browser throws when somebody closes the dialog; saving then answers false
  // instead of failing, and the mock still keeps the options it was given.
  const showSaveFilePicker = vi.fn(async (_: unknown) => {
    throw new DOMException('', 'AbortError')
  })
  vi.stubGlobal('showSaveFilePicker', showSaveFilePicker)
  vi.stubGlobal('navigator', { userActivation: { isActive: true } })
  expect(await new SistemaNavegador({} as never).guardarArchivo(nombre, new Uint8Array(), tipo)).toBe(false)
  // Spreading undefined adds nothing, so for "notas" the options must hold no `types` key with a
  // value.
  expect(showSaveFilePicker.mock.calls).toEqual([
    [{ suggestedName: nombre, ...(accept && { types: [{ accept }] }) }],
  ])
  vi.unstubAllGlobals()
})

// The expected answer comes first. With no press active, a PDF needs one more, an XML file
// doesn't, and on an iPhone even the XML does.
it.each([
  [false, 'right after a press', 'application/pdf', { userActivation: { isActive: true } }],
  [true, 'later', 'application/pdf', {}],
  [false, 'of a file that it would only save', 'application/xml', {}],
  [true, 'of any file on an iPhone', 'application/xml', { standalone: false }],
  [false, 'where it shares nothing', 'application/pdf', { share: undefined }],
])('a browser wants one more press (%s) to share, %s', (esperado, _, tipo, suyo) => {
  // `suyo` comes last, so the first row can switch the press on; the others keep it off.
  const navegador = { share: () => {}, userActivation: { isActive: false }, ...suyo }
  // A key that holds undefined is still found by `in`, so it is removed to resemble a browser
  // without sharing.
  if (!navegador.share) Reflect.deleteProperty(navegador, 'share')
  vi.stubGlobal('navigator', navegador)
  const archivos = [{ nombre: 'a', tipo, bytes: new Uint8Array() }]
  expect(new SistemaNavegador({} as never).faltaToque({ archivos })).toBe(esperado)
  vi.unstubAllGlobals()
})
