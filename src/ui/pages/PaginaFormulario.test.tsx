// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { Entrada } from '#nav/routes/Entrada'
import { abrirEmergente, navegador } from '#nav/routes/navegador'
import { avisos } from '../dialogs/avisos'
import { Emergentes } from '../dialogs/Emergentes'
import { Campo } from '../forms/Campo'
import { Formulario } from '../forms/Formulario'
import { RaizInterfaz } from '../RaizInterfaz'
import { precargarVistas } from '../vistaPerezosa'
import { PaginaFormulario } from './PaginaFormulario'

beforeAll(precargarVistas)
afterEach(cleanup)

it('asks before what was typed into a form over a page is left', async () => {
  const formulario = new Formulario({ nombre: '' }, { guardar: async datos => datos })
  // The form needs a page beneath it, as it opens over one.
  navegador.poner(new Entrada({ tipo: 'pagina', nombre: '/' }))
  // The promise is left unawaited: the test goes on while the form is still open.
  void abrirEmergente(
    cerrar => (
      <PaginaFormulario
        de={formulario}
        titulo="Nueva unidad"
        cerrar={cerrar}
        columna1={<Campo de={formulario} campo="nombre" etiqueta="Nombre" />}
      />
    ),
    { tipo: 'modal' },
  )
  render(<Emergentes />, { wrapper: RaizInterfaz })
  fireEvent.change(await screen.findByLabelText('Nombre'), { target: { value: 'Camioneta' } })
  // The step back is what has to be held up: the name went from empty to "Camioneta", so the form
  // differs from what it began with.
  navegador.retroceder()
  await screen.findByText('Hay cambios sin guardar')
  // The question alone isn't enough. The form must still be there under it, with what was typed.
  expect(screen.getByLabelText<HTMLInputElement>('Nombre').value).toBe('Camioneta')
})

it('tells what is wrong with a field that isn’t on the page: saving would refuse in silence', async () => {
  const mensaje = 'El RFC tiene 12 o 13 letras'
  // `revisar` always finds fault with `rfc`, while the page below draws a field for `nombre` only.
  // So there is no field on the page at which the message could stand.
  const formulario = new Formulario(
    { nombre: '', rfc: 'X' },
    { revisar: () => ({ campo: 'rfc', mensaje }), guardar: async datos => datos },
  )
  render(
    <PaginaFormulario
      de={formulario}
      titulo="Nuevo cliente"
      columna1={<Campo de={formulario} campo="nombre" etiqueta="Nombre" />}
    />,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
  // The message has to reach the banner instead. It is waited for, as it needn't be there yet when
  // the click returns.
  await vi.waitFor(() => expect(avisos.banner?.mensaje).toBe(mensaje))
})
