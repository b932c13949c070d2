// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { RaizInterfaz } from '../RaizInterfaz'
import { CampoTexto, type PropsCampoTexto } from './CampoTexto'

// Vitest moves these mocks above the imports. The device claims a camera that can read, and the
// scan answers in lower case without opening one.
vi.mock('../scanner/camaras', () => ({ camaras: { puedeLeer: true } }))
vi.mock('../scanner/escanearCodigo', () => ({ escanearCodigo: async () => 'ab-65' }))

afterEach(cleanup)

// One line is replaced by the code, two lines get it added at the end; in both cases `codigo` puts
// it in capitals.
it.each([
  [1, 'AB-65'],
  [2, 'TALADRO S/N AB-65'],
])('puts a code read by camera into a field of %d lines, whose longer text stays', async (lineas, texto) => {
  const alCambiar = vi.fn()
  const props = { tipo: 'codigo', valor: 'TALADRO S/N ', lineas, alCambiar } as const
  // `nombre` and not `etiqueta` names the scan button, here in lower case: "Escanear serie".
  render(<CampoTexto etiqueta="Nombre" nombre="Serie" {...props} />, { wrapper: RaizInterfaz })
  fireEvent.click(screen.getByRole('button', { name: 'Escanear serie' }))
  // The scan answers through a promise, so the change comes some time after the click.
  await vi.waitFor(() => expect(alCambiar).toHaveBeenCalledWith(texto))
})

it.each<[string, Partial<PropsCampoTexto>, string]>([
  ['a number', { tipo: 'dinero' }, '1250'],
  ['a name that is mostly another one', { deNuevo: true }, '1250'],
  ['any other text', {}, ''],
])('marks %s for whoever comes to write over it', async (_texto, props, marcado) => {
  render(<CampoTexto etiqueta="Campo" valor="1250" {...props} />, { wrapper: RaizInterfaz })
  const campo = screen.getByLabelText<HTMLInputElement>('Campo')
  // At rest money is grouped as "1,250"; the marked text expected below has no comma, since
  // entering takes it out.
  expect(campo.value).toBe(props.tipo === 'dinero' ? '1,250' : '1250')
  act(() => campo.focus())
  // Lets pending microtasks run, so a selection made just after the focus is in place before it is
  // read.
  await Promise.resolve()
  // A bare cursor starts and ends at the same place, which gives the empty string of the last row.
  expect(campo.value.slice(campo.selectionStart!, campo.selectionEnd!)).toBe(marcado)
})

it('begins behind what stands in a note already, and stays where somebody was writing in it', async () => {
  render(<CampoTexto etiqueta="Nota" valor="Taladro" lineas={2} />, { wrapper: RaizInterfaz })
  const campo = screen.getByLabelText<HTMLTextAreaElement>('Nota')
  const entrar = async () => {
    act(() => campo.focus())
    await Promise.resolve()
    return campo.selectionStart
  }
  // At 0 nobody has been writing yet, so entering moves the cursor behind the seven letters of
  // "Taladro".
  campo.setSelectionRange(0, 0)
  const lugares = [await entrar()]
  // A cursor left at 3 counts as somebody's place, and coming back must not move it to the end.
  campo.setSelectionRange(3, 3)
  campo.blur()
  expect([...lugares, await entrar()]).toEqual([7, 3])
})

it('leads on from an address by Enter, and from a note only by Tab', () => {
  // Answers two things: whether the browser may still write the line break, as `fireEvent` gives
  // false once the default is prevented, and whether the focus went on to the next field within
  // `data-pasos`.
  const enter = (deCorrido: boolean, shiftKey = false) => {
    render(
      <div data-pasos>
        <CampoTexto etiqueta="Dirección" valor="Calle 5" lineas={2} deCorrido={deCorrido} />
        <CampoTexto etiqueta="Deuda" valor="" />
      </div>,
      { wrapper: RaizInterfaz },
    )
    const campo = screen.getByLabelText('Dirección')
    campo.focus()
    const escribe = fireEvent.keyDown(campo, { key: 'Enter', shiftKey })
    const sigue = document.activeElement === screen.getByLabelText('Deuda')
    // This renders three times within one test; without it, the label would be found more than
    // once.
    cleanup()
    return [escribe, sigue]
  }
  // Plain Enter in running text leads on; with Shift, or in a note, it breaks the line and the
  // focus stays.
  expect([enter(true), enter(true, true), enter(false)]).toEqual([
    [false, true],
    [true, false],
    [true, false],
  ])
})

// The type, what is shown of capitals and of correction; null means the attribute is missing and
// the phone keeps its own habit.
it.each<[Partial<PropsCampoTexto>, string | null, string | null]>([
  [{ tipo: 'correo' }, 'none', 'off'],
  [{ tipo: 'secreto' }, 'none', 'off'],
  [{ sinCorreccion: true, mayusculas: 'todas' }, 'characters', 'off'],
  [{ mayusculas: 'palabras' }, 'words', null],
  [{}, null, null],
])('lets a phone’s keyboard change only what is prose: %j', (props, capital, correccion) => {
  render(<CampoTexto etiqueta="Campo" valor="" {...props} />, { wrapper: RaizInterfaz })
  const campo = screen.getByLabelText('Campo')
  expect(['autocapitalize', 'autocorrect'].map(uno => campo.getAttribute(uno))).toEqual([capital, correccion])
})

it('hides a PIN, and a phone begins it with its digits', () => {
  render(<CampoTexto etiqueta="PIN" valor="" tipo="pin" />, { wrapper: RaizInterfaz })
  const campo = screen.getByLabelText('PIN')
  // `password` hides what is typed, while `numeric` only picks the keyboard.
  expect(['type', 'inputmode'].map(uno => campo.getAttribute(uno))).toEqual(['password', 'numeric'])
})

it('takes a click on what stands beside its text for one on the field, but no button’s', () => {
  const abrir = vi.fn()
  const final = <button type="button">Quitar</button>
  const campo = (
    <CampoTexto etiqueta="Fecha" valor="" soloLectura alTocar={abrir} icono="event" final={final} />
  )
  const { container } = render(campo, { wrapper: RaizInterfaz })
  fireEvent.click(screen.getByText('Quitar'))
  expect(abrir).not.toHaveBeenCalled()
  // Picks the icon itself, a direct child of its holder, and not the button at the other end.
  fireEvent.click(container.querySelector('.junto > span, .junto > svg')!)
  expect(abrir).toHaveBeenCalledOnce()
  // A click on an icon gives no focus by itself, so the field has to take it.
  expect(document.activeElement).toBe(screen.getByLabelText('Fecha'))
})

/**
 * Keeps the typed text in state, so `alSalir` must hand over the latest value and not the empty
 * one it began with.
 */
function Ajuste({ alSalir }: Pick<PropsCampoTexto, 'alSalir'>) {
  const [valor, setValor] = useState('')
  return <CampoTexto etiqueta="IP" valor={valor} alCambiar={setValor} alSalir={alSalir} />
}

it.each([
  ['the field is left', () => act(() => screen.getByLabelText('IP').blur())],
  ['its page goes away under the cursor', () => {}],
])('keeps once what was typed where %s', (_texto, dejar) => {
  const alSalir = vi.fn()
  const { unmount } = render(<Ajuste alSalir={alSalir} />, { wrapper: RaizInterfaz })
  const campo = screen.getByLabelText<HTMLInputElement>('IP')
  act(() => campo.focus())
  fireEvent.change(campo, { target: { value: '10.0.0.5' } })
  dejar()
  unmount()
  // Both rows unmount, so the first also shows that a text already handed over on blur isn't sent
  // again.
  expect(alSalir.mock.calls).toEqual([['10.0.0.5']])
})

it('sends a long question by Enter, and gives it another line by Shift+Enter', () => {
  const alEnviar = vi.fn()
  render(
    <CampoTexto etiqueta="Pregunta" valor="¿Cuánto vendí?" deCorrido lineasMaximas={4} alEnviar={alEnviar} />,
    { wrapper: RaizInterfaz },
  )
  const campo = screen.getByLabelText('Pregunta')
  expect(campo.tagName).toBe('TEXTAREA')
  // True means that nothing prevented the key, so the browser adds the line; plain Enter below is
  // prevented and sends instead.
  expect(fireEvent.keyDown(campo, { key: 'Enter', shiftKey: true })).toBe(true)
  expect(alEnviar).not.toHaveBeenCalled()
  expect(fireEvent.keyDown(campo, { key: 'Enter' })).toBe(false)
  expect(alEnviar).toHaveBeenCalledExactlyOnceWith('¿Cuánto vendí?')
})
