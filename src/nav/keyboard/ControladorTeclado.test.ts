// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { Entrada } from '#nav/routes/Entrada'
import { abrirEmergente, cerrarTope, navegador } from '#nav/routes/navegador'
import { type AmbitoTeclado, type AtajoTeclado, ControladorTeclado } from './ControladorTeclado'

/**
 * Builds a scope from its priority and shortcuts. The id comes from the priority, so 25 gives
 * "a25", which quitar takes later; two scopes of the same priority need an id of their own in
 * `extra`.
 */
const ambito = (
  prioridad: number,
  atajos: AtajoTeclado[],
  extra: Partial<AmbitoTeclado> = {},
): AmbitoTeclado => ({
  id: `a${prioridad}`,
  titulo: '',
  prioridad,
  atajos,
  ocultaBarra: false,
  teclasLibres: [],
  ...extra,
})

/**
 * Time stamp of the latest simulated press. It isn't reset between tests, so stamps only grow, as
 * they do in a browser.
 */
let ahora = 0

/** A press with the focus on the element called "foco", `tras` milliseconds after the one before. */
function pulsar(
  teclado: ControladorTeclado,
  tecla: string,
  { en = '', tras = 80, ...mods }: KeyboardEventInit & { en?: string; tras?: number } = {},
) {
  // The timers move before the key arrives, so an action still waiting from the press before runs
  // first if its time is up within `tras`.
  vi.advanceTimersByTime(tras)
  ahora += tras
  // The page is rebuilt only when `en` is given or nothing has the focus. A series of keys
  // therefore passes `en` with its first key alone; otherwise the field would lose what was
  // written so far.
  if (en || !document.getElementById('foco')) document.body.innerHTML = en
  const evento = new KeyboardEvent('keydown', { key: tecla, ...mods })
  // Both properties are read-only on an event, and this one is never dispatched, so target and
  // time have to be defined by hand.
  Object.defineProperties(evento, {
    target: { value: document.getElementById('foco') ?? document.body },
    timeStamp: { value: ahora },
  })
  // True means that the controller used the key, false that it is left to the control or the
  // browser. Nothing is typed into a field here; tests that need the text write it themselves.
  return teclado.manejarTecla(evento)
}

beforeEach(() => {
  vi.useFakeTimers()
  document.body.innerHTML = ''
})
afterEach(() => {
  vi.useRealTimers()
  // The navigator is shared by these tests. Closing from the top empties the stack down to what
  // can't go back, and retirar takes the rest, by way of a copy because the stack may change
  // meanwhile.
  while (navegador.puedeRegresar) cerrarTope()
  navegador.retirar([...navegador.pila])
})

describe('what the browser would do', () => {
  it.each([
    ['the address bar', 'keydown', 'F6', '', true],
    ['reading with a cursor', 'keydown', 'F7', '', true],
    ['its menu', 'keydown', 'F10', '', true],
    ['its menu', 'keyup', 'Alt', '<input id=foco>', true],
    ['its downloads, at the end of a scan', 'keydown', 'j', '<input id=foco>', true],
    ['its search', 'keypress', '/', '', true],
    ['its search', 'keypress', "'", '<input id=foco>', false],
  ])('holds the cursor in the page: %s by %s %s', (_, tipo, key, en, retenida) => {
    document.body.innerHTML = en
    // The event must be cancelable, or defaultPrevented would stay false whatever a listener does,
    // and it must bubble to reach listeners above the field. No controller is created here, so
    // holding the key back comes with the imported modules.
    const evento = new KeyboardEvent(tipo, { key, ctrlKey: key === 'j', bubbles: true, cancelable: true })
    ;(document.getElementById('foco') ?? document.body).dispatchEvent(evento)
    expect(evento.defaultPrevented).toBe(retenida)
  })
})

describe('scopes', () => {
  it('gives a key to the highest scope that binds it, with exactly its modifiers', () => {
    const teclado = new ControladorTeclado()
    const [bajo, alto] = [vi.fn(), vi.fn()]
    teclado.poner(ambito(10, [{ tecla: 'F6', accion: bajo, etiqueta: '' }]))
    teclado.poner(ambito(25, [{ tecla: 'F6', accion: alto, etiqueta: '' }]))
    expect(pulsar(teclado, 'F6')).toBe(true)
    // The binding names no modifier, so Ctrl+F6 is another key and neither scope takes it.
    expect(pulsar(teclado, 'F6', { ctrlKey: true })).toBe(false)
    expect([bajo, alto].map(f => f.mock.calls.length)).toEqual([0, 1])
    teclado.quitar('a25')
    pulsar(teclado, 'F6')
    expect(bajo).toHaveBeenCalledOnce()
  })

  it('rests the scopes of a page while a dialog is open', async () => {
    const teclado = new ControladorTeclado()
    const [pagina, guia] = [vi.fn(), vi.fn()]
    teclado.poner(ambito(10, [{ tecla: '1', accion: pagina, etiqueta: '' }]))
    // Neither scope belongs to an entry of the navigator, so priority tells them apart: 10 rests
    // under the dialog, 30 still answers.
    teclado.poner(ambito(30, [{ tecla: 'Escape', accion: guia, etiqueta: '' }]))
    void abrirEmergente(() => null, { tipo: 'modal' })
    void abrirEmergente(() => null, { tipo: 'dialogo' })
    expect(pulsar(teclado, '1')).toBe(false)
    expect(pulsar(teclado, 'Escape')).toBe(true)
    expect(guia).toHaveBeenCalledOnce()
    cerrarTope()
    expect(pulsar(teclado, '1')).toBe(true)
    // A digit may be the start of a scan, so its action waits on a timer, whereas function keys
    // and Escape act at once.
    vi.runAllTimers()
    expect(pagina).toHaveBeenCalledOnce()
  })

  it('leaves alone what lay below when a key was pressed twice, and finishes what opened next', () => {
    const teclado = new ControladorTeclado()
    const hecho: string[] = []
    // Opens an entry and ties a scope to it. The entry is read from the top of the stack right
    // after opening, and the name serves as id because the scopes share priority 10.
    const abrir = (nombre: string, alPulsar = () => {}) => {
      void abrirEmergente(() => null, { tipo: 'modal' })
      const accion = () => {
        hecho.push(nombre)
        alPulsar()
      }
      teclado.poner(
        ambito(10, [{ tecla: 'F2', accion, etiqueta: '' }], { id: nombre, entrada: navegador.tope }),
      )
    }
    abrir('venta')
    // The customer's entry closes before the confirmation opens, so the stack is then venta,
    // confirmar, and closing the confirmation lays venta bare.
    abrir('cliente', () => {
      cerrarTope()
      abrir('confirmar', cerrarTope)
    })
    // Three presses 80 ms apart finish cliente and the confirmar that it opened, but none gets
    // through to venta, which was there before. A press 600 ms later is a new decision and does.
    for (let i = 0; i < 3; i++) pulsar(teclado, 'F2')
    expect(hecho).toEqual(['cliente', 'confirmar'])
    pulsar(teclado, 'F2', { tras: 600 })
    expect(hecho).toEqual(['cliente', 'confirmar', 'venta'])
  })

  // `tras` is the time from the first press to the second, `tarda` the time until the question
  // opens. In the second row the press is stamped 700 ms after the first but the question opens at
  // 900, so the key was struck 200 ms before there was anything to read.
  it.each([
    ['at once', 80, 0],
    ['before a slow machine showed it', 700, 900],
  ])('answers no question that the same key has opened: pressed again %s', (_, tras, tarda) => {
    const teclado = new ControladorTeclado()
    const [cobrar, confirmar] = [vi.fn(), vi.fn()]
    const abrir = (tipo: 'modal' | 'dialogo', accion: () => void) => {
      void abrirEmergente(() => null, { tipo })
      const { tope: entrada } = navegador
      teclado.poner(ambito(20, [{ tecla: 'F2', accion, etiqueta: '' }], { id: tipo, entrada }))
    }
    const reloj = vi.spyOn(performance, 'now')
    reloj.mockReturnValue(ahora)
    abrir('modal', cobrar)
    pulsar(teclado, 'F2')
    // The controller's clock runs apart from the stamps of the keys, which is how a late screen is
    // played. The last press of the slow row comes at 700 + 600 = 1300, that is 400 ms after the
    // question opened at 900, and is accepted.
    reloj.mockReturnValue(ahora + tarda)
    abrir('dialogo', confirmar)
    pulsar(teclado, 'F2', { tras })
    expect([cobrar, confirmar].map(f => f.mock.calls.length)).toEqual([1, 0])
    pulsar(teclado, 'F2', { tras: 600 })
    expect(confirmar).toHaveBeenCalledOnce()
  })

  it('takes a second Escape for the same one, unless it goes on from page to page', () => {
    const teclado = new ControladorTeclado()
    const abrir = (tipo: 'dialogo' | 'pagina') => {
      // The first entry gets the name '/', which makes it the root; the later ones are named after
      // their kind.
      const entrada = new Entrada({ tipo, nombre: navegador.pila.length ? `/${tipo}` : '/' })
      navegador.poner(entrada)
      if (tipo === 'dialogo')
        teclado.poner(
          ambito(25, [{ tecla: 'Escape', accion: () => cerrarTope(), etiqueta: '' }], { entrada }),
        )
      return entrada
    }
    const dejarPestana = vi.fn(() => true)
    abrir('pagina').fijarAlRegresar(dejarPestana)
    for (const tipo of ['pagina', 'pagina', 'pagina', 'dialogo'] as const) abrir(tipo)
    const quedan = (tras: number) => {
      pulsar(teclado, 'Escape', { tras })
      return navegador.pila.length
    }
    // Five entries at first. The first Escape closes the dialog (4), the one 200 ms later counts
    // as the same (4), and 400 ms after that a page is left (3). From then on, 200 ms is enough to
    // go from page to page (2, 1).
    expect([quedan(900), quedan(200), quedan(400), quedan(200), quedan(200)]).toEqual([4, 4, 3, 2, 1])
    // Back at the till: there it ends.
    pulsar(teclado, 'Escape', { tras: 200 })
    // The run of quick presses stops at the root: its own way back is asked only after a pause of
    // 600 ms.
    expect(dejarPestana).not.toHaveBeenCalled()
    pulsar(teclado, 'Escape', { tras: 600 })
    expect(dejarPestana).toHaveBeenCalledOnce()
  })

  it('does not leave the page with the third Escape in a row, where each of the others has closed a dialog', () => {
    const teclado = new ControladorTeclado()
    for (const tipo of ['pagina', 'pagina', 'dialogo', 'dialogo'] as const) {
      const entrada = new Entrada({ tipo, nombre: navegador.pila.length ? `/${tipo}` : '/' })
      navegador.poner(entrada)
      const atajo = { tecla: 'Escape', accion: () => cerrarTope(), etiqueta: '' }
      // The two dialogs have the same priority, so the id of the entry keeps their scopes apart.
      if (tipo === 'dialogo') teclado.poner(ambito(25, [atajo], { entrada, id: entrada.id }))
    }
    const quedan = [900, 300, 300, 100, 600].map(tras => {
      pulsar(teclado, 'Escape', { tras })
      return navegador.pila.length
    })
    // Two dialogs close 300 ms apart (3, 2). The third Escape, just as quick, would leave the page
    // that the last dialog uncovered, so it does nothing, nor does the one 100 ms later. After 600
    // ms the page is left (1).
    expect(quedan).toEqual([3, 2, 2, 2, 1])
  })

  it('forgets a page that another page covers, but not under a dialog', () => {
    const teclado = new ControladorTeclado()
    void abrirEmergente(() => null, { tipo: 'modal' })
    const entrada = navegador.tope!
    teclado.poner(ambito(20, [{ tecla: 'F6', accion: () => {}, etiqueta: '' }], { entrada }))
    // Two views of the same scopes: ambitosVigentes holds those that may answer now,
    // ambitosOrdenados also those that merely rest under a dialog. A modal on top counts as a page
    // and takes the scope out of both.
    expect(teclado.ambitosVigentes).toHaveLength(1)
    void abrirEmergente(() => null, { tipo: 'dialogo' })
    expect(teclado.ambitosOrdenados).toHaveLength(1)
    // What it asks is answered before the page goes on: a second scan would ask once more.
    expect(teclado.ambitosVigentes).toHaveLength(0)
    void abrirEmergente(() => null, { tipo: 'modal' })
    expect(teclado.ambitosOrdenados).toHaveLength(0)
  })

  it.each([
    ['a letter outside a field', 'n', '<div/>', true],
    ['a letter in a field', 'n', '<input id=foco>', false],
    ['a letter in a read-only field', 'n', '<input id=foco readonly>', true],
    ['a letter on a check box', 'n', '<input id=foco type=checkbox>', true],
    ['a function key in a field', 'F6', '<input id=foco>', true],
    ['Enter in a field of a form', 'Enter', '<input id=foco>', true],
    ['Enter in a text of several lines', 'Enter', '<textarea id=foco></textarea>', false],
    ['Enter in a field that opens a picker', 'Enter', '<input id=foco readonly aria-haspopup=dialog>', false],
    ['Enter in the hour of a time', 'Enter', '<i id=foco contenteditable=true role=spinbutton></i>', true],
    ['Enter on another button', 'Enter', '<button id=foco>No</button>', false],
    ['Enter on what is chosen already', 'Enter', '<button id=foco data-elegido>Este año</button>', true],
    [
      'Enter on the chosen entry of an open list',
      'Enter',
      '<input id=foco role=combobox aria-expanded=true aria-activedescendant=x>',
      false,
    ],
    [
      'Enter in an open list in which nothing was found',
      'Enter',
      '<input id=foco role=combobox aria-expanded=true data-enter-propio>',
      false,
    ],
    ['a letter in an open menu', 'n', '<ul role=menu><li id=foco></ul>', false],
  ])('%s', (_caso, tecla, en, llega) => {
    // Only Enter is bound with alEscribir. F6 gets through from a field without it, because it
    // writes nothing there, while n would be text and stays with the field unless that is
    // read-only or a check box.
    const teclado = new ControladorTeclado()
    const accion = vi.fn()
    teclado.poner(
      ambito(20, [
        { tecla: 'n', accion, etiqueta: '' },
        { tecla: 'F6', accion, etiqueta: '' },
        { tecla: 'Enter', accion, etiqueta: '', alEscribir: true },
      ]),
    )
    expect(pulsar(teclado, tecla, { en })).toBe(llega)
    // Letters act after a wait, so the timers must run out before a missing call proves anything.
    // The answer and the call have to agree: a key left to the control must not act as well.
    vi.runAllTimers()
    expect(accion).toHaveBeenCalledTimes(llega ? 1 : 0)
  })

  it('lets a free key through to the control, unless Ctrl is held', () => {
    const teclado = new ControladorTeclado()
    const accion = vi.fn()
    // The upper scope binds nothing and merely sets F4 free, for a control that uses it itself.
    // That hides the plain F4 of the scope below, but not its Ctrl+F4.
    teclado.poner(ambito(12, [], { teclasLibres: ['F4'] }))
    teclado.poner(
      ambito(10, [
        { tecla: 'F4', accion, etiqueta: '' },
        { tecla: 'F4', ctrl: true, accion, etiqueta: '' },
      ]),
    )
    expect(pulsar(teclado, 'F4')).toBe(false)
    expect(pulsar(teclado, 'F4', { ctrlKey: true })).toBe(true)
  })

  it('does not repeat what a held key finished: the next dialog would be confirmed unread', () => {
    const teclado = new ControladorTeclado()
    const accion = vi.fn()
    teclado.poner(ambito(25, [{ tecla: 'Enter', accion, etiqueta: '' }]))
    // The repeated key is reported as used though nothing runs, also on a button. Were it left to
    // the browser, a held Enter would press the button that has the focus.
    expect(pulsar(teclado, 'Enter', { repeat: true })).toBe(true)
    expect(pulsar(teclado, 'Enter', { repeat: true, en: '<button id=foco>Sí</button>' })).toBe(true)
    expect(accion).not.toHaveBeenCalled()
  })
})

describe('a scanner', () => {
  // Plays a scanner: the first key 80 ms after whatever came before, the others and Enter 8 ms
  // apart. Characters that the controller leaves alone are added to the input, as a browser would
  // do. The result tells for each key whether it was used, so at(-1) is the answer to Enter.
  const escanear = (teclado: ControladorTeclado, codigo: string, en = '') =>
    [...codigo, 'Enter'].map((tecla, n) => {
      const usada = pulsar(teclado, tecla, { en: n ? '' : en, tras: n ? 8 : 80 })
      const campo = document.querySelector('input')
      if (campo && !usada && tecla.length === 1) campo.value += tecla
      return usada
    })

  it('presses neither the tiles of a menu nor the button that has the focus', () => {
    const teclado = new ControladorTeclado()
    const accion = vi.fn()
    teclado.poner(
      ambito(
        10,
        ['7', '5', 'Enter'].map(tecla => ({ tecla, accion, etiqueta: '' })),
      ),
    )
    expect(escanear(teclado, '7505', '<button id=foco>').at(-1)).toBe(true)
    // Running out the timers shows that the waiting tiles 7 and 5 were dropped and are not just
    // late. Enter was used up too, so it doesn't press the focused button.
    vi.runAllTimers()
    expect(accion).not.toHaveBeenCalled()
    // One key with Enter close behind is a person's, and comes first.
    pulsar(teclado, '7')
    pulsar(teclado, 'Enter', { tras: 5 })
    expect(accion).toHaveBeenCalledOnce()
  })

  // The number is the pace in milliseconds, the flag whether the page takes codes, and the list
  // holds the keys that must reach the field in place of Tab.
  it.each<[string, number, boolean, string[], string?]>([
    ['a scanned code', 8, true, ['Enter']],
    ['digits that a person typed', 120, true, []],
    ['a code for a page that takes none', 8, false, []],
    ['a code aimed at an amount', 8, false, ['Enter'], 'inputmode=decimal'],
  ] as const)(
    'takes Tab behind %s as it takes Enter, or leaves it',
    (_caso, tras, vende, llegan, tipo = '') => {
      const teclado = new ControladorTeclado()
      if (vende) teclado.poner(ambito(10, [], { alEscanear: () => {} }))
      const en = `<input id=foco data-control=buscador ${tipo}>`
      for (const [i, tecla] of [...'7501000000011'].entries())
        pulsar(teclado, tecla, { en: i ? '' : en, tras })
      const teclas: string[] = []
      // pulsar dispatches nothing, so whatever this listener hears was sent by the controller. A
      // Tab behind a scan is swallowed and an Enter sent instead; behind typed digits, or where no
      // scope has alEscanear, Tab stays what it is.
      document.getElementById('foco')!.addEventListener('keydown', ({ key }) => teclas.push(key))
      expect(pulsar(teclado, 'Tab', { tras })).toBe(llegan.length > 0)
      expect(teclas).toEqual(llegan)
    },
  )

  // The flag tells whether the code is sold, the last value what the field holds afterwards. Where
  // it is sold, the field gets its old text back: 50 stays 50. A plain search or a field for codes
  // keeps the code, so 75 becomes 757501000000011, and Enter is left to it.
  it.each([
    ['an amount', '<input id=foco inputmode=decimal value=50>', true, '50'],
    ['a name', '<input id=foco value=Ana>', true, 'Ana'],
    ['a text of several lines', '<textarea id=foco>Ana</textarea>', true, 'Ana'],
    ['a telephone', '<input id=foco inputmode=tel value=5512345678>', true, '5512345678'],
    ['a button', '<button id=foco>', true, undefined],
    ['nothing', '<div>', true, undefined],
    ['a search', '<input id=foco data-control=buscador value=75>', false, '757501000000011'],
    [
      'a search that adds lines',
      '<search data-enter-propio><input id=foco data-control=buscador value=75></search>',
      true,
      '75',
    ],
    ['a field for codes', '<input id=foco data-codigos value=75>', false, '757501000000011'],
  ])('sells what it reads while the cursor is on %s', (_caso, en, vende, queda) => {
    const teclado = new ControladorTeclado()
    const leidos: string[] = []
    teclado.poner(ambito(10, [], { alEscanear: codigo => leidos.push(codigo) }))
    // Enter is used exactly where the code is sold. Otherwise the field needs it, to search for
    // what was read.
    expect(escanear(teclado, '7501000000011', en).at(-1)).toBe(vende)
    expect(leidos).toEqual(vende ? ['7501000000011'] : [])
    expect(document.querySelector<HTMLInputElement>('input, textarea')?.value).toBe(queda)
    // What a person types is nobody's code, however long.
    for (const tecla of [...'12345678', 'Enter']) pulsar(teclado, tecla)
    expect(leidos).toHaveLength(vende ? 1 : 0)
  })

  // `ritmo` is the usual gap in milliseconds, `pausa` the gap before the key with index `tras`. At
  // 10, 250 and 3, the digits 750 come quickly, the 1 after 250 ms and the rest quickly again. The
  // slowest row, at 85 ms, is slower than the 80 ms at which the test above counts digits as
  // typed, so pace alone doesn't decide.
  it.each([
    ['falters in the middle', 30, 250, 4],
    ['falters behind its first digits', 10, 250, 3],
    ['is slow', 55, 55, 4],
    ['is slow and falters', 45, 120, 6],
    ['is slower than any other', 85, 85, 4],
  ])('is known though it %s, and the quantity that it wrote into is as before', (_, ritmo, pausa, tras) => {
    const teclado = new ControladorTeclado()
    const leidos: string[] = []
    teclado.poner(ambito(10, [], { alEscanear: codigo => leidos.push(codigo) }))
    for (const [n, tecla] of [...'7501055300075', 'Enter'].entries()) {
      const en = n ? '' : '<input id=foco inputmode=numeric value=1>'
      const usada = pulsar(teclado, tecla, { en, tras: n === tras ? pausa : ritmo })
      const campo = document.querySelector('input')!
      // Digits that the controller lets pass land behind the 1, as in a browser. By the end it
      // must have taken them out again, or the quantity would be a huge number.
      if (!usada && tecla.length === 1) campo.value += tecla
    }
    expect([leidos, document.querySelector('input')!.value]).toEqual([['7501055300075'], '1'])
  })

  // The number is the index of the key that comes after 150 ms; the others follow at 10 ms. In the
  // third row the pause falls behind "2*", so that stays in the field as typed and only ABA-00099
  // is read. In the last, 2101 is a known code but remains a quantity.
  it.each([
    ['ABA-00001', 1, ['ABA-00001'], ''],
    ['ABA-00099', 1, ['ABA-00099'], ''],
    ['2*ABA-00099', 2, ['ABA-00099'], '2*'],
    // A hand that rolls over its last keys.
    ['2101', 2, [], '2101'],
  ])(
    'reads %s of the shop’s own with its first letters, after a pause behind %i',
    (codigo, tras, leidos, queda) => {
      const teclado = new ControladorTeclado()
      const leido: string[] = []
      // Only two codes are known. ABA-00099 is read all the same, so a code with this shape
      // doesn't depend on being known, and 2101 shows that being known isn't enough after such a
      // pause.
      teclado.ganchos.conoceCodigo = uno => /^(ABA-00001|2101)$/.test(uno)
      teclado.poner(ambito(10, [], { alEscanear: uno => leido.push(uno) }))
      const en = leidos.length
        ? '<search data-enter-propio><input id=foco data-control=buscador></search>'
        : '<input id=foco inputmode=numeric>'
      for (const [n, tecla] of [...codigo, 'Enter'].entries()) {
        const usada = pulsar(teclado, tecla, { en: n ? '' : en, tras: n === tras ? 150 : 10 })
        const campo = document.querySelector('input')!
        if (!usada && tecla.length === 1) campo.value += tecla
      }
      expect([leido, document.querySelector('input')!.value]).toEqual([leidos, queda])
    },
  )

  it('leaves nothing behind where the cursor moved on in the middle of a code', () => {
    const teclado = new ControladorTeclado()
    const leido = vi.fn()
    teclado.poner(ambito(10, [], { alEscanear: leido }))
    document.body.innerHTML =
      '<search data-enter-propio><input data-control=buscador></search><input inputmode=numeric value=1>'
    const campos = [...document.querySelectorAll('input')]
    for (const [n, tecla] of [...'7501000000011', 'Enter'].entries()) {
      // The first six characters go to the search, the rest to the quantity. Moving the id "foco"
      // moves the focus for pulsar, which is given no `en` and so keeps the page and both fields.
      const campo = campos[n < 6 ? 0 : 1]!
      campo.id = 'foco'
      campos[n < 6 ? 1 : 0]!.id = ''
      if (!pulsar(teclado, tecla, { tras: n ? 8 : 80 })) campo.value += tecla
    }
    expect(leido).toHaveBeenCalledWith('7501000000011')
    // Both fields must be put right, not just the one that has the cursor when Enter comes: the
    // search is empty again and the quantity is 1.
    expect(campos.map(({ value }) => value)).toEqual(['', '1'])
  })

  it('leaves nothing in a search to which its first letter has led', () => {
    const teclado = new ControladorTeclado()
    const leido = vi.fn()
    teclado.poner(ambito(10, [], { alEscanear: leido }))
    document.body.innerHTML =
      '<ul id=foco></ul><search data-enter-propio><input data-control=buscador></search>'
    const campo = document.querySelector('input')!
    for (const [n, tecla] of [...'TDRA-1', 'Enter'].entries()) {
      // The T is pressed while the list has the focus, yet its text lands in the search to which
      // it leads. The controller must therefore clear a character from a field that wasn't the
      // target of its key, and still read TDRA-1 whole.
      if (!pulsar(teclado, tecla, { tras: n ? 8 : 80 })) campo.value += tecla
      document.querySelector('ul')!.id = ''
      campo.id = 'foco'
    }
    expect([leido.mock.calls, campo.value]).toEqual([[['TDRA-1']], ''])
  })

  it('leaves what is typed fast to the search of a dialog that lies over the lines', () => {
    const teclado = new ControladorTeclado()
    const vender = vi.fn()
    teclado.poner(ambito(10, [], { alEscanear: vender }))
    void abrirEmergente(() => null, { tipo: 'dialogo' })
    const campo = '<search data-enter-propio><input id=foco data-control=buscador></search>'
    // Five letters at 8 ms look like a scan, but the scope that would sell them rests under the
    // dialog. The text stays in the search and Enter is left to it.
    expect(escanear(teclado, 'jetta', campo).at(-1)).toBe(false)
    expect(vender).not.toHaveBeenCalled()
    expect(document.querySelector('input')?.value).toBe('jetta')
  })

  it.each([
    ['FER-00011', 'Enter', true],
    ['FER-00011', 'Tab', true],
    ['Ana', 'Enter', false],
    ['Anastasia', 'Tab', false],
    // No quantity has letters, so that an unknown code can be named.
    ['FER-00099', 'Enter', true, 'inputmode=numeric'],
    ['1250', 'Enter', false, 'inputmode=numeric'],
    ['101', 'Enter', true, 'inputmode=numeric'],
    ['102', 'Enter', false, 'inputmode=numeric'],
  ])('takes %s with %s out of a name only where a product has that code', (texto, fin, vende, tipo = '') => {
    const teclado = new ControladorTeclado()
    const leido = vi.fn()
    // Stands for the shop's catalogue: two codes exist. In a name, fast text is taken only if it
    // is one of them. In a quantity, letters are enough, so FER-00099 is taken though unknown,
    // while plain digits must be known: 101 is, 102 isn't.
    teclado.ganchos.conoceCodigo = codigo => /^(FER-00011|101)$/.test(codigo)
    teclado.poner(ambito(10, [], { alEscanear: leido }))
    // Where Tab stands for Enter, that comes as a key of its own.
    document.addEventListener('keydown', teclado.manejarTecla)
    const en = `<input id=foco value=Luis ${tipo}>`
    for (const [i, tecla] of [...texto, fin].entries()) pulsar(teclado, tecla, { en: i ? '' : en, tras: 8 })
    // Removed before the expectation, so that a failing row leaves no old controller listening in
    // the rows that follow.
    document.removeEventListener('keydown', teclado.manejarTecla)
    expect(leido.mock.calls).toEqual(vende ? [[texto]] : [])
  })

  // The number is where the selection starts; it ends at 1. From 0 the quantity is marked and a
  // typed 2 replaces it, giving 2. From 1 there is only a cursor behind it, and the 2 makes 12.
  // Giving back the value alone wouldn't do: the selection has to return as well.
  it.each([
    ['marked', 0, '2'],
    ['being written', 1, '12'],
  ])('leaves a quantity that was %s as it was: a 2 typed next', (_, desde, queda) => {
    const teclado = new ControladorTeclado()
    teclado.poner(ambito(10, [], { alEscanear: () => {} }))
    document.body.innerHTML = '<input id=foco inputmode=numeric value=1>'
    const campo = document.querySelector('input')!
    // Writes as a browser does: over the selection, with the cursor behind the new text.
    const escribir = (tecla: string) =>
      campo.setRangeText(tecla, campo.selectionStart!, campo.selectionEnd!, 'end')
    campo.focus()
    campo.setSelectionRange(desde, 1)
    for (const [n, tecla] of [...'7501000000011', 'Enter'].entries())
      if (!pulsar(teclado, tecla, { tras: n ? 8 : 800 })) escribir(tecla)
    expect(campo.value).toBe('1')
    vi.advanceTimersByTime(80)
    escribir('2')
    expect(campo.value).toBe(queda)
  })

  it('never becomes an amount, and says so where nobody can sell', () => {
    const teclado = new ControladorTeclado()
    const [leido, suelto] = [vi.fn(), vi.fn()]
    // This hook gets a code that no scope may sell. Under the dialog the selling scope rests, so
    // the code goes here, and the amount must still come out empty.
    teclado.ganchos.codigoSuelto = suelto
    teclado.poner(ambito(10, [], { alEscanear: leido }))
    void abrirEmergente(() => null, { tipo: 'modal' })
    void abrirEmergente(() => null, { tipo: 'dialogo' })
    expect(escanear(teclado, '7501000000011', '<input id=foco inputmode=decimal>').at(-1)).toBe(true)
    expect(document.querySelector('input')?.value).toBe('')
    expect([leido.mock.calls, suelto.mock.calls]).toEqual([[], [['7501000000011']]])
  })

  it('reaches the field in front also while the letter hints show', () => {
    const teclado = new ControladorTeclado()
    const [pulsada, escrito] = [vi.fn(), vi.fn()]
    // Catches the text that the controller itself writes into a field.
    document.execCommand = (_orden, _, texto) => escrito(texto)
    let pistas = true
    teclado.ganchos.cerrarPistas = () => {
      pistas = false
    }
    // While the hints show, they take a letter but hand it to rafaga, which runs the action only
    // if no scan follows. When one does, the hints must close, as otherwise the B would be taken
    // too.
    teclado.ganchos.teclaEnPistas = ({ key }) => {
      if (pistas) teclado.rafaga.tomar(key, pulsada)
      return pistas
    }
    expect(escanear(teclado, 'AB1', '<input id=foco>')).toEqual([true, false, false, false])
    vi.runAllTimers()
    // The A that the hints had taken is written into the field afterwards, once, and its hint
    // isn't pressed. B and 1 were left to the field, so they mustn't be written a second time.
    expect([pulsada.mock.calls, escrito.mock.calls]).toEqual([[], [['A']]])
  })
})

describe('global keys', () => {
  it.each([
    ['F1', {}, 'abrirGuia'],
    ['F1', { shiftKey: true }, 'abrirGuia'],
    ['/', { ctrlKey: true }, 'abrirGuia'],
    ['F9', {}, 'abrirIrA'],
    ['k', { ctrlKey: true }, 'abrirIrA'],
    ['F12', {}, 'abrirPendientes'],
    ['3', { ctrlKey: true }, 'irAPestana'],
    ['F8', {}, 'alternarPistas'],
    ['F5', {}, 'refrescar'],
    ['f', { ctrlKey: true }, 'buscar'],
    ['F2', {}, 'guardar'],
    ['S', { ctrlKey: true }, 'guardar'],
    ['L', { ctrlKey: true, shiftKey: true }, 'bloquear'],
  ] as const)('%s %o reaches %s', (tecla, mods, gancho) => {
    const teclado = new ControladorTeclado()
    const llamado = vi.fn(() => true)
    // The mock sits on the one hook that the row names. hayShell has to be true because keys such
    // as F9 are left alone without a shell.
    Object.assign(teclado.ganchos, { hayShell: () => true, [gancho]: llamado })
    expect(pulsar(teclado, tecla, mods)).toBe(true)
    expect(llamado).toHaveBeenCalledOnce()
  })

  it('covers no open question with a search or a list', () => {
    const teclado = new ControladorTeclado()
    const irse = vi.fn()
    const abrirGuia = vi.fn()
    const ganchos = { abrirIrA: irse, abrirPendientes: irse, abrirGuia }
    Object.assign(teclado.ganchos, { hayShell: () => true, ...ganchos })
    const teclas = [['F9'], ['k', { ctrlKey: true }], ['F12']] as const
    for (const [tecla, mods] of teclas) pulsar(teclado, tecla, mods)
    expect(irse).toHaveBeenCalledTimes(teclas.length)
    void abrirEmergente(() => null, { tipo: 'dialogo' })
    // With a question open these keys count as used though nothing opens, so the browser doesn't
    // get them either. The guide is the exception: F1 still opens it over the dialog.
    for (const [tecla, mods] of teclas) expect(pulsar(teclado, tecla, mods)).toBe(true)
    expect(pulsar(teclado, 'F1')).toBe(true)
    expect([irse.mock.calls.length, abrirGuia.mock.calls.length]).toEqual([teclas.length, 1])
  })

  it('keeps the shell keys for the shell, and leaves AltGr and the system key alone', () => {
    const teclado = new ControladorTeclado()
    const abrirIrA = vi.fn()
    Object.assign(teclado.ganchos, { hayShell: () => false, abrirIrA })
    expect(pulsar(teclado, 'F9')).toBe(false)
    Object.assign(teclado.ganchos, { hayShell: () => true })
    // Browsers on Windows report AltGr as Ctrl and Alt together. Taking Ctrl+K here would rob a
    // keyboard layout of the character it types that way.
    expect(pulsar(teclado, 'k', { ctrlKey: true, altKey: true })).toBe(false)
    expect(pulsar(teclado, 'k', { ctrlKey: true, metaKey: true })).toBe(false)
    expect(abrirIrA).not.toHaveBeenCalled()
  })
})

it('goes back with Escape, with a dialog open only by Alt+←, and in the end to the shell', () => {
  const teclado = new ControladorTeclado()
  const volverAlShell = vi.fn()
  Object.assign(teclado.ganchos, { hayShell: () => true, volverAlShell })
  for (const tipo of ['modal', 'modal', 'dialogo'] as const) void abrirEmergente(() => null, { tipo })
  // No scope is bound to Escape, so the dialog doesn't close by it and the page beneath isn't
  // left. Alt+← does go back: of three entries two remain.
  expect(pulsar(teclado, 'Escape')).toBe(false)
  expect(pulsar(teclado, 'ArrowLeft', { altKey: true })).toBe(true)
  expect(navegador.pila).toHaveLength(2)
  const buscador = (valor: string) =>
    `<input id=foco data-control=buscador placeholder=Buscar value="${valor}">`
  // A search that holds text keeps Escape for itself. Once it is empty, the same key leaves the
  // page, and one entry remains.
  expect(pulsar(teclado, 'Escape', { en: buscador('mart'), tras: 600 })).toBe(false)
  expect(pulsar(teclado, 'Escape', { en: buscador('') })).toBe(true)
  expect(navegador.pila).toHaveLength(1)
  // The same hand, twice: what was closed isn't left, too.
  expect(pulsar(teclado, 'Escape')).toBe(true)
  expect(volverAlShell).not.toHaveBeenCalled()
  // With a single entry left there is nothing to go back to, so Escape leads to the shell, but
  // only after a pause: the press 80 ms after the last page closed was used up without effect.
  expect(pulsar(teclado, 'Escape', { tras: 600 })).toBe(true)
  expect(volverAlShell).toHaveBeenCalledOnce()
})
