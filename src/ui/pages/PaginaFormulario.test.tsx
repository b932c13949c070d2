// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { Entrada } from '#nav/routes/Entrada'
import { abrirEmergente, navegador } from '#nav/routes/navegador'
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
  navegador.poner(new Entrada({ tipo: 'pagina', nombre: '/' }))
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
  navegador.retroceder()
  await screen.findByText('Hay cambios sin guardar')
  expect(screen.getByLabelText<HTMLInputElement>('Nombre').value).toBe('Camioneta')
})
