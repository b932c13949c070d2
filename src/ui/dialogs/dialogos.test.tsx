// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { ponerCapa } from '#nav/routes/capas'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { Campo } from '../forms/Campo'
import { Formulario } from '../forms/Formulario'
import { pedirFirma } from '../images/evidencias'
import { abrirVisorPantallaCompleta } from '../images/visores'
import { ListaVirtual } from '../lists/ListaVirtual'
import { RaizInterfaz } from '../RaizInterfaz'
import { precargarVistas } from '../vistaPerezosa'
import { avisos, mostrarAviso } from './avisos'
import { DialogoFormulario } from './DialogoFormulario'
import {
  abrirDialogo,
  confirmar,
  confirmarSiNo,
  ejecutarConProgreso,
  elegirOpcion,
  ingresarCantidad,
  ingresarTexto,
  mostrarModalPantallaCompleta,
} from './dialogos'
import { Emergentes } from './Emergentes'
import { MarcoDialogo } from './MarcoDialogo'
import type { Progreso } from './Progreso'

/**
 * Keys go to whatever has the focus, as a real keyboard's would, and bubble up from there. A
 * dispatched event has no default action of the browser: Enter sent this way clicks no button
 * unless some handler does it.
 */
function teclear(key: string, opciones: KeyboardEventInit = {}) {
  const donde = document.activeElement ?? document.body
  donde.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...opciones }))
}
/** Dialogs hide what lies under them from readers; these tests look at the DOM alone. */
const SIN_REVISAR = { hidden: true }
/**
 * The lookup throws when no button has this name or more than one has it. Inside `vi.waitFor` that
 * makes it a wait for the button as well as a press.
 */
const pulsar = (nombre: string) => screen.getByRole('button', { name: nombre, ...SIN_REVISAR }).click()
/**
 * Needs the focus on an input already. The text takes the place of the whole value; nothing is
 * appended.
 */
const escribir = (texto: string) => {
  const campo = document.activeElement as HTMLInputElement
  const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(campo), 'value')!
  // React keeps its own note of an input's value on the element itself. The setter of the
  // prototype goes past that note, so the `input` event that follows counts as a change; with a
  // plain assignment React would see nothing new and call no `onChange`.
  set!.call(campo, texto)
  campo.dispatchEvent(new Event('input', { bubbles: true }))
}
/**
 * The page that `beforeEach` puts at the bottom of the stack isn't counted, so 0 means that no
 * dialog is open. Notices shown as dialogs count like any other; banners never enter the stack.
 */
const abiertos = () => navegador.pila.length - 1

beforeAll(precargarVistas)
beforeEach(() => {
  // Each test starts from one page, which `abiertos` relies on when it takes 1 away.
  navegador.poner(new Entrada({ tipo: 'pagina', nombre: '/' }))
  render(<Emergentes />, { wrapper: RaizInterfaz })
})
afterEach(() => {
  cleanup()
  // Some tests leave their dialog unanswered; without this its entry would still be counted by the
  // next one. The list is copied, so that it holds still while entries are taken out of the stack.
  navegador.retirar([...navegador.pila])
})

describe('confirmar', () => {
  it('is not covered by the search for anything', async () => {
    const abrirIrA = vi.fn()
    // The hooks belong to the one keyboard that all tests here share, hence the reset at the end.
    // The first F9 shows that the search does open over a bare page; only then does the unchanged
    // count after the second one prove anything.
    Object.assign(teclado.ganchos, { hayShell: () => true, abrirIrA })
    teclear('F9')
    void confirmar('Eliminar', '¿Seguro?')
    await screen.findByText('¿Seguro?')
    teclear('F9')
    expect(abrirIrA).toHaveBeenCalledOnce()
    Object.assign(teclado.ganchos, { hayShell: undefined, abrirIrA: undefined })
  })

  it.each([
    ['F2', true],
    ['Escape', false],
  ])('%s answers %s', async (tecla, respuesta) => {
    const resultado = confirmar('Eliminar', '¿Seguro?', { confirmar: 'Eliminar', destructiva: true })
    await screen.findByText('¿Seguro?')
    // The button that confirms has the focus even where the action is destructive.
    expect(document.activeElement?.textContent).toBe('Eliminar')
    teclear(tecla)
    expect(await resultado).toBe(respuesta)
  })

  // Both questions are open at once, the second on top. "No" answers that one, and the step back
  // then leaves the first without any button pressed: it must end as false too, not as undefined.
  it('takes anything but a clear yes as a no', async () => {
    const resultados = [confirmar('Uno', 'Primera'), confirmarSiNo('Otra', 'Segunda')]
    await screen.findByText('Segunda')
    pulsar('No')
    navegador.retroceder()
    expect(await Promise.all(resultados)).toEqual([false, false])
  })
})

/** A key pressed at that moment, and what the browser does with Enter on a button. */
async function pulsarA(timeStamp: number, key = 'Enter') {
  // The `timeStamp` of an event can't be passed to its constructor and is read-only, so it is
  // defined on the object itself. The focused element is kept before the dispatch because a
  // handler may move the focus. `dispatchEvent` gives false once a handler has prevented the
  // default, and then no click follows. The timeout at the end lets pending work run before the
  // next key.
  const evento = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
  Object.defineProperty(evento, 'timeStamp', { value: timeStamp })
  const foco = document.activeElement as HTMLElement
  if (foco.dispatchEvent(evento) && key === 'Enter') foco.click()
  await new Promise(seguir => setTimeout(seguir))
}

describe('a question that nobody can have read', () => {
  // Its keys lie behind those of other tests: the keyboard knows by their pace who presses them.
  const inicio = performance.now() - 10_000
  beforeEach(() => {
    // The clock stands still at `inicio` while the question comes up. The offsets given to
    // `pulsarA` can so be read as milliseconds since it appeared, and negative ones as keys
    // pressed before it.
    vi.spyOn(performance, 'now').mockReturnValue(inicio)
  })
  afterEach(() => {
    vi.restoreAllMocks()
  })

  it.each<[string, () => Promise<unknown>, unknown]>([
    ['yes', () => confirmarSiNo('Tiene $100.00 a favor', '¿Paga con ellos?', { inesperada: true }), true],
    [
      'choice',
      () => elegirOpcion('¿Cuál?', [{ valor: 7, etiqueta: 'Sí' }], undefined, { inesperada: true }),
      7,
    ],
  ])('takes no %s from keys that were meant for something else', async (_, preguntar, vale) => {
    // Enter at 100 comes too soon. The letters at 600 start the wait again, so Enter at 1400, 800
    // ms after them, is still refused. The one at 1700 is 1100 ms after the last letter and
    // counts, though a refused Enter came only 300 ms before it.
    const respuesta = preguntar()
    await screen.findByText('Sí')
    await pulsarA(inicio + 100)
    expect(abiertos()).toBe(1)
    // A word typed without looking, and its Enter.
    for (const key of 'pan') await pulsarA(inicio + 600, key)
    await pulsarA(inicio + 1400)
    expect(abiertos()).toBe(1)
    await pulsarA(inicio + 1700)
    expect(await respuesta).toBe(vale)
  })

  it('waits no longer for whoever presses its own key again and again', async () => {
    const respuesta = abrirDialogo<string>(cerrar => (
      <MarcoDialogo
        titulo="Comprobante"
        cerrar={() => cerrar()}
        porLeer="siempre"
        atajos={[{ tecla: '1', etiqueta: 'Ticket', accion: () => cerrar('ticket') }]}
      />
    ))
    await screen.findByRole('dialog', SIN_REVISAR)
    // The gaps are 200 and 300 ms. If each press began the wait anew, as letters meant for
    // something else do, none of the three would be taken; by the one at 600 the dialog has its
    // answer.
    for (const ms of [100, 300, 600]) await pulsarA(inicio + ms, '1')
    expect(await respuesta).toBe('ticket')
  })

  it('waits no shorter for a word that was typed long before it came, and held back until then', async () => {
    const respuesta = confirmarSiNo('Tiene $100.00 a favor', '¿Paga con ellos?', { inesperada: true })
    await screen.findByText('Sí')
    // These letters arrive after the question is there but carry a time 2000 ms before it. What
    // counts is when a key was pressed, not when it was delivered: they add nothing to the wait,
    // and Enter is refused at 100 but taken at 600.
    for (const key of 'pan') await pulsarA(inicio - 2000, key)
    await pulsarA(inicio + 100)
    expect(abiertos()).toBe(1)
    await pulsarA(inicio + 600)
    expect(await respuesta).toBe(true)
  })

  it.each([
    ['confirmar', () => confirmar('Costo mayor que el precio', '¿Guardar así?')],
    ['confirmarSiNo', () => confirmarSiNo('¿Salen más de las que hay?', '3 de 2')],
  ])('%s takes no second Enter for a yes, and waits for no other key', async (_, preguntar) => {
    // The second value is both how many dialogs must still be open after the Enter at 200 and
    // whether another Enter is needed. After an Enter at -50 the one at 200 may be a double press:
    // refused, and 600 answers. After Delete the one at 200 answers at once.
    for (const [antes, abierta] of [
      ['Enter', 1],
      ['Delete', 0],
    ] as const) {
      await pulsarA(inicio - 50, antes)
      const respuesta = preguntar()
      await screen.findByRole('dialog', SIN_REVISAR)
      await pulsarA(inicio + 200)
      expect(abiertos()).toBe(abierta)
      if (abierta) await pulsarA(inicio + 600)
      expect(await respuesta).toBe(true)
    }
  })
})

it('gives the chosen entry of a list', async () => {
  const eleccion = elegirOpcion('Pago', [
    { valor: 1, etiqueta: 'Efectivo' },
    { valor: 2, etiqueta: 'Tarjeta' },
  ])
  await screen.findByText('Tarjeta')
  pulsar('Tarjeta')
  // The answer is the `valor` of the entry, neither its label nor its place in the list, which
  // would be 1 here.
  expect(await eleccion).toBe(2)
})

// The search needs no accents and wants both words. Each entry has "$27.00" as its detail, so that
// must not be searched: "Medida 2" would then never go away.
it('finds an entry of a long list by what is typed', async () => {
  const grupos = Array.from({ length: 40 }, (_, n) => ({
    valor: n,
    etiqueta: `Ferretería › Medida ${n}`,
    detalle: '$27.00',
  }))
  const eleccion = elegirOpcion('Mover a…', grupos)
  await screen.findByText('Ferretería › Medida 39')
  await vi.waitFor(() => expect(document.activeElement?.tagName).toBe('INPUT'))
  escribir('ferreteria 27')
  // Enter takes an entry of what is listed at that moment, so the list has to be narrowed first.
  // The text is compared whole: "Medida 27" isn't mistaken for "Medida 2".
  await vi.waitFor(() => expect(screen.queryByText('Ferretería › Medida 2')).toBeNull())
  teclear('Enter')
  expect(await eleccion).toBe(27)
})

it('brings up no keys over a long list on a phone', async () => {
  const { matchMedia } = window
  const dedo = vi
    .spyOn(window, 'matchMedia')
    .mockImplementation(consulta => matchMedia.call(window, consulta.includes('coarse') ? 'all' : consulta))
  void elegirOpcion(
    'Talla',
    Array.from({ length: 14 }, (_, n) => ({ valor: n, etiqueta: `Talla ${n}` })),
  )
  await screen.findByText('Talla 13')
  // The focus lies on the first entry and not on a search field, since a focused input is what
  // brings up the keyboard of a phone.
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Talla 0'))
  dedo.mockRestore()
})

it('gives the keys to a list without a search: Enter takes the row that is marked', async () => {
  // As this `cerrar` is a mock, the dialog stays open after Enter; what is tested is that the list
  // hands over the element itself.
  const cerrar = vi.fn()
  void abrirDialogo(() => (
    <MarcoDialogo titulo="¿Cuál?" cerrar={cerrar} cancelar="Cancelar">
      <ListaVirtual
        etiqueta="Parecidos"
        elementos={['Martillo', 'Pinza']}
        clave={cual => cual}
        nombre={cual => cual}
        alto={40}
        alAbrir={cerrar}
        dibujar={cual => cual}
      />
    </MarcoDialogo>
  ))
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Martillo'))
  teclear('Enter')
  expect(cerrar).toHaveBeenCalledWith('Martillo')
})

it.each([
  ['stays where something is asked', false, 0],
  ['leaves what is only read, whatever can be done from there', true, 1],
])('a click outside %s', async (_, seLee, veces) => {
  const cerrar = vi.fn()
  void abrirDialogo(() => (
    <MarcoDialogo
      titulo="Venta"
      cerrar={cerrar}
      seLee={seLee}
      principal={{ etiqueta: 'Imprimir', alPresionar: () => {} }}
    />
  ))
  await screen.findByRole('dialog', SIN_REVISAR)
  const fondo = document.querySelector('.MuiDialog-container')!
  // Material UI takes a click for one on the backdrop only if the mouse also went down there, so
  // that a text selected from inside the dialog to the outside doesn't close it. A click alone
  // would close neither of the two, and the second row would fail.
  fireEvent.mouseDown(fondo)
  fireEvent.click(fondo)
  expect(cerrar).toHaveBeenCalledTimes(veces)
})

describe('a quantity', () => {
  it('goes up and down, but never below 1', async () => {
    const cantidad = ingresarCantidad({ inicial: 2 })
    await screen.findByText('Aplicar')
    // From 2 the first press leads to 1 and the other two change nothing; "Sumar 1" then gives 2.
    // Without the lower limit it would be -1 after the three, and 0 at the end.
    for (let n = 0; n < 3; n++) await vi.waitFor(() => pulsar('Restar 1'))
    pulsar('Sumar 1')
    await vi.waitFor(() => expect(screen.getByRole<HTMLInputElement>('textbox', SIN_REVISAR).value).toBe('2'))
    teclear('F2')
    expect(await cantidad).toBe(2)
  })

  it('may be 0 where none of it is an answer', async () => {
    const cantidad = ingresarCantidad({ inicial: 1, conCero: true })
    await screen.findByText('Aplicar')
    // With `conCero` the limit is one lower: 1, 0, and 0 again. The answer must be the number 0,
    // which callers have to tell from the undefined of a dialog that was left.
    for (let n = 0; n < 2; n++) await vi.waitFor(() => pulsar('Restar 1'))
    await vi.waitFor(() => expect(screen.getByRole<HTMLInputElement>('textbox', SIN_REVISAR).value).toBe('0'))
    teclear('F2')
    expect(await cantidad).toBe(0)
  })

  it.each([
    ['0', 'La cantidad debe ser mayor a 0'],
    ['20', 'Solo son 14'],
  ])('is refused in words when it is %s, and the dialog stays', async (escrita, defecto) => {
    const cantidad = ingresarCantidad({ maximo: 14 })
    await screen.findByText('Aplicar')
    escribir(escrita)
    // F2 judges the value that the dialog holds, so the test waits until what was written has got
    // there. Without `conCero` 0 is too little, and 20 is more than the 14 of `maximo`.
    await vi.waitFor(() =>
      expect(screen.getByRole<HTMLInputElement>('textbox', SIN_REVISAR).value).toBe(escrita),
    )
    teclear('F2')
    await screen.findByText(defecto)
    expect(abiertos()).toBe(1)
    teclear('Escape')
    expect(await cantidad).toBeUndefined()
  })
})

it('gives back the text of the catalogue', async () => {
  const texto = ingresarTexto({
    titulo: 'Nombre',
    etiqueta: 'Nombre',
    inicial: 'Otro',
    valorCatalogo: ' Cola ',
  })
  await screen.findByText('Guardar')
  // Typing takes the place of what is proposed.
  const campo = screen.getByRole<HTMLInputElement>('textbox', SIN_REVISAR)
  // The selection must span all of "Otro", or typing would add to it. It is waited for because the
  // text can be on screen before it is selected.
  await vi.waitFor(() => expect(campo.value.slice(campo.selectionStart!, campo.selectionEnd!)).toBe('Otro'))
  pulsar('Restaurar catálogo')
  await vi.waitFor(() =>
    expect(screen.getByRole<HTMLInputElement>('textbox', SIN_REVISAR).value).toBe(' Cola '),
  )
  teclear('Enter')
  // The field shows the text of the catalogue with its spaces, but the answer comes trimmed.
  expect(await texto).toBe('Cola')
})

it('asks the owner of a full-screen page once what it closes with', async () => {
  const alCerrar = vi.fn(async () => 'guardado')
  const pagina = mostrarModalPantallaCompleta('Ficha', () => 'Contenido', { alCerrar })
  await screen.findByText('Contenido')
  // `alCerrar` answers with a promise, so the page is still closing when the second Escape and the
  // step back arrive. Neither may ask the owner again, and what he answers becomes the result of
  // the page.
  teclear('Escape')
  teclear('Escape')
  navegador.retroceder()
  expect(await pagina).toBe('guardado')
  expect(alCerrar).toHaveBeenCalledOnce()
})

// Each way out is tried on three cases below, two dialogs that are sending and one form with
// changes, which makes nine tests.
describe.each([
  ['Escape', () => teclear('Escape')],
  ['its button', () => pulsar('Cancelar')],
  ['the step back of a phone', () => void navegador.retroceder()],
])('who leaves a dialog by %s', (_, salir) => {
  let contestar: ((guardado?: true) => void) | undefined
  // What is sent stays unanswered until the test calls `contestar`, which holds the `resolve` of
  // the latest call.
  const enviar = () =>
    new Promise<true | undefined>(cumplir => {
      contestar = cumplir
    })

  it.each([
    (cerrar: () => void) => (
      <MarcoDialogo
        titulo="Invitar"
        cerrar={cerrar}
        sinInterrumpir
        principal={{ etiqueta: 'Enviar', alPresionar: enviar }}
      />
    ),
    (cerrar: () => void) => (
      <DialogoFormulario
        de={new Formulario({ pin: '1234' }, { guardar: enviar })}
        titulo="PIN"
        secreto
        cerrar={cerrar}
      />
    ),
  ])('waits for the answer to what was sent', async dibujar => {
    // One left over from the row before would answer a promise that is long done. Once cleared,
    // calling it throws until this row has really sent something, and `vi.waitFor` tries again
    // until then.
    contestar = undefined
    void abrirDialogo(cerrar => dibujar(() => cerrar()))
    await screen.findByRole('dialog', SIN_REVISAR)
    teclear('F2')
    salir()
    expect(abiertos()).toBe(1)
    // Sent once its fields are looked up.
    await vi.waitFor(() => contestar!())
    // The answer was empty, not `true`, so it doesn't tell of anything saved. It may take a moment
    // to reach the dialog, hence the repeated attempts to leave.
    await vi.waitFor(() => {
      salir()
      expect(abiertos()).toBe(0)
    })
  })

  it('is asked what becomes of the text that he typed', async () => {
    const formulario = new Formulario({ nota: '' }, { guardar: enviar })
    void abrirDialogo(cerrar => (
      <DialogoFormulario de={formulario} titulo="Nota" cerrar={() => cerrar()}>
        <Campo de={formulario} campo="nota" etiqueta="Nota" />
      </DialogoFormulario>
    ))
    await screen.findByText('Guardar')
    escribir('Llega el martes')
    // Only a form that knows of the change asks before it closes; leaving earlier would close it
    // without a question.
    await vi.waitFor(() => expect(formulario.tocado).toBe(true))
    salir()
    await screen.findByText('Hay cambios sin guardar')
    pulsar('Salir sin guardar')
    // One press closes both the question and the form under it.
    await vi.waitFor(() => expect(abiertos()).toBe(0))
  })
})

it('asks what becomes of a signature before it is lost', async () => {
  HTMLElement.prototype.setPointerCapture = () => {}
  const firma = pedirFirma()
  const pizarra = await screen.findByRole('img', { ...SIN_REVISAR, name: 'Espacio para firmar' })
  // Down, move and up at the same point are enough of a stroke to count as a signature.
  for (const tipo of ['pointerdown', 'pointermove', 'pointerup'])
    pizarra.dispatchEvent(new PointerEvent(tipo, { bubbles: true, isPrimary: true, clientX: 9, clientY: 5 }))
  await screen.findByRole('img', { ...SIN_REVISAR, name: 'Firma capturada' })
  // Whoever goes to the till meanwhile finds it again.
  await vi.waitFor(() => expect(navegador.tope?.alDejarPendiente?.()).toMatchObject({ titulo: 'Firma' }))
  // Both ways out lead to the question, and "Seguir editando" takes only that away: one entry is
  // left, the signature. The last Escape then goes through with it, and the result is undefined.
  for (const salir of [() => teclear('Escape'), () => pulsar('Cancelar')]) {
    salir()
    await screen.findByText('Si sales ahora se pierde la firma.')
    pulsar('Seguir editando')
    await vi.waitFor(() => expect(abiertos()).toBe(1))
  }
  teclear('Escape')
  await screen.findByText('Hay cambios sin guardar')
  pulsar('Salir sin guardar')
  expect(await firma).toBeUndefined()
})

it('takes a dialog away that fails, and says so', async () => {
  // React reports what a component throws on the console, which would only clutter the output of
  // the test.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const abierto = abrirDialogo(() => {
    throw new Error('sin datos')
  })
  // A dialog that can't be drawn ends like one that was left, with undefined and no rejection. The
  // one entry counted at the end is the notice that tells of it.
  expect(await abierto).toBeUndefined()
  await screen.findByText('Esta ventana no se pudo mostrar. Inténtalo otra vez.')
  expect(abiertos()).toBe(1)
})

it('puts a notice away once somebody took what it offers: that may be a page that stays open', async () => {
  // This promise never ends, so the banner can go only if nobody waits for the action. The title
  // "Listo" alone would make a dialog of the notice; with an `accion` it is a banner.
  const accion = { etiqueta: 'Ver', alPresionar: () => new Promise(() => {}) }
  mostrarAviso('Listo', 'Borrado', { accion })
  await vi.waitFor(() => pulsar('Ver'))
  await vi.waitFor(() => expect(avisos.banner).toBeUndefined())
})

describe('ejecutarConProgreso', () => {
  // The inner task lends its title to the dialog that is already there: "Dentro" with one entry
  // open, then "Fuera" again once it is done. The failure reaches the caller unchanged, when the
  // dialog is gone, and doesn't count as cancelled.
  it('shows one dialog for tasks within tasks, and takes it away before a failure is told', async () => {
    const mensajes: string[] = []
    let progreso: Progreso | undefined
    const tarea = ejecutarConProgreso('Fuera', async afuera => {
      progreso = afuera
      await ejecutarConProgreso('Dentro', async () => {
        mensajes.push(afuera.mensaje, String(abiertos()))
      })
      mensajes.push(afuera.mensaje)
      throw new Error('sin papel')
    })
    await expect(tarea).rejects.toThrow('sin papel')
    expect(mensajes).toEqual(['Dentro', '1', 'Fuera'])
    expect([abiertos(), progreso?.cancelado]).toEqual([0, false])
  })

  it('keeps whoever waits from going to the till by key until it is done', async () => {
    const irAPestana = vi.fn()
    Object.assign(teclado.ganchos, { hayShell: () => true, irAPestana })
    await ejecutarConProgreso('Restaurando los datos…', async () => {
      await screen.findByText('Restaurando los datos…')
      teclear('4', { ctrlKey: true })
      expect(irAPestana).not.toHaveBeenCalled()
    })
    teclear('4', { ctrlKey: true })
    // Tabs are counted from 0, so Ctrl+4 asks for 3. That the same key works now shows that it was
    // the running task that held it back.
    expect(irAPestana).toHaveBeenCalledExactlyOnceWith(3)
  })

  it('is out of the way of whoever comes back from another app, and leaves the next task a dialog of its own', async () => {
    let listo = (_pdf: string) => {}
    const papel = new Promise<string>(resolver => {
      listo = resolver
    })
    const pdf = ejecutarConProgreso('Generando PDF…', () => papel, { soloALaVista: true })
    // The browser offers no way to hide the document from a script, so the getter is replaced and
    // the event sent by hand. The dialog goes at once, while the task runs on.
    const oculta = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
    expect(abiertos()).toBe(1)
    document.dispatchEvent(new Event('visibilitychange'))
    expect(abiertos()).toBe(0)
    oculta.mockRestore()
    await ejecutarConProgreso('Otro', async ({ mensaje }) => {
      // The first task ends while the second is shown. Its end must not take away a dialog that is
      // no longer its own: "Otro" still has one entry open.
      listo('pdf')
      expect(await pdf).toBe('pdf')
      expect([mensaje, abiertos()]).toEqual(['Otro', 1])
    })
    expect(abiertos()).toBe(0)
  })

  it('tells the task that the user wants to stop', async () => {
    // Nothing breaks the task off from outside. "Cancelar" only sets `cancelado`, and the task
    // ends because it looks at that itself.
    const tarea = ejecutarConProgreso(
      'Importando',
      progreso => vi.waitFor(() => expect(progreso.cancelado).toBe(true)),
      { cancelable: true },
    )
    await screen.findByText('Cancelar')
    pulsar('Cancelar')
    await tarea
  })
})

it('a notice at the foot of the page gives way to the buttons of a window that opens', async () => {
  const pagina = document.createElement('div')
  pagina.innerHTML = '<p data-avisos-abajo></p>'
  const quitar = ponerCapa(navegador.tope!, { pagina, flotante: document.createElement('div') })
  mostrarAviso('Artículo', 'Huevo agregado')
  // `getByText` throws if the notice is gone, so a null from here means that it is still shown but
  // no longer at the foot.
  const caja = () => screen.getByText(/Huevo agregado/).closest('.abajo')
  await vi.waitFor(() => expect(caja()).not.toBeNull())
  const respuesta = confirmar('Cobrar', '¿Seguir?')
  await vi.waitFor(() => expect(caja()).toBeNull())
  navegador.cerrarEntrada(navegador.tope!)
  await respuesta
  quitar()
})

it('where a phone has no tabs a notice stands over the buttons at the foot, and not on the title', async () => {
  const pagina = document.createElement('div')
  pagina.innerHTML = '<h1>Paso 1</h1><footer>Continuar</footer>'
  const pie = pagina.querySelector('footer')!
  pie.checkVisibility = () => true
  // happy-dom lays nothing out, so the place of the footer is given by hand. It begins at 700 of
  // 800, which leaves 100 below that line; with a gap of 6 the notice stands at 106px. At 250 it
  // no longer counts as the foot of the page, and only the gap remains.
  pie.getBoundingClientRect = () => new DOMRect(0, 700, 390, 100)
  vi.stubGlobal('innerWidth', 390)
  vi.stubGlobal('innerHeight', 800)
  const quitar = ponerCapa(navegador.tope!, { pagina, flotante: document.createElement('div') })
  try {
    mostrarAviso('Revisa tus datos', 'Falta el nombre')
    const caja = (await screen.findByText(/Falta el nombre/)).closest<HTMLElement>('[style]')!
    expect(caja.style.top).toBe('auto')
    expect(caja.style.bottom).toBe('106px')
    // A tablet has them right below what they belong to: above them it would lie on that.
    pie.getBoundingClientRect = () => new DOMRect(0, 250, 390, 100)
    // No event tells of the move: the notice has to find the new place by itself, hence the
    // polling.
    await expect.poll(() => caja.style.bottom).toBe('6px')
  } finally {
    quitar()
    vi.unstubAllGlobals()
  }
})

it('on a phone, who has saved a photo can close it and go on: the notice keeps off its buttons', async () => {
  vi.stubGlobal('innerWidth', 390)
  vi.stubGlobal('innerHeight', 800)
  // Without a layout heights are 0; here each element claims 44.
  const alto = vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(44)
  const visor = abrirVisorPantallaCompleta(0, 'Martillo', ['https://x.mx/1.jpg', 'https://x.mx/2.jpg'])
  await screen.findByText('Imagen 1 de 2')
  const quitar = ponerCapa(navegador.tope!, { flotante: document.body })
  try {
    mostrarAviso('Imagen', 'Imagen guardada')
    const caja = (await screen.findByText(/guardada/)).closest<HTMLElement>('[style]')!
    expect([caja.style.top, caja.style.bottom]).toEqual(['auto', '6px'])
  } finally {
    quitar()
    // The viewer has to be closed and its promise done before the real measures come back, even
    // when an expectation has failed.
    teclear('Escape')
    await visor
    alto.mockRestore()
    vi.unstubAllGlobals()
  }
})

it('on a phone, who is told that nobody has signed yet can still press the buttons of the signature', async () => {
  vi.stubGlobal('innerWidth', 390)
  vi.stubGlobal('innerHeight', 800)
  const alto = vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(56)
  try {
    const firma = pedirFirma()
    const pie = (await screen.findByText('Aceptar')).closest<HTMLElement>('[data-pie]')!
    const quitar = ponerCapa(navegador.tope!, { flotante: document.body })
    pie.checkVisibility = () => true
    // Has to be in place before "Aceptar" is pressed, since the notice is placed by it. The
    // buttons take the last 60 of 800, so anything above 60 keeps clear of them. `parseInt` drops
    // the "px"; an "auto" would give NaN and fail.
    pie.getBoundingClientRect = () => new DOMRect(0, 740, 390, 60)
    pulsar('Aceptar')
    const aviso = await screen.findByText(/Captura la firma/)
    expect(Number.parseInt(aviso.closest<HTMLElement>('[style]')!.style.bottom, 10)).toBeGreaterThan(60)
    quitar()
    teclear('Escape')
    // With nothing drawn there is nothing to lose: a single Escape leaves without the question
    // that a finished signature brings up.
    expect(await firma).toBeUndefined()
  } finally {
    alto.mockRestore()
    vi.unstubAllGlobals()
  }
})
