// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, it } from 'vitest'
import type { ClaveSat } from '#business/sat/CatalogosSat'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { CampoClaveSat } from './CampoClaveSat'

afterEach(cleanup)

function Campo() {
  const [valor, setValor] = useState('')
  return <CampoClaveSat catalogo="prodServ" valor={valor} alCambiar={setValor} />
}

it('shows that it is looking, for as long as the cloud takes to find a key', async () => {
  // A placeholder until the promise below hands over its resolver, so that the test decides when
  // the cloud answers.
  let contestar = (_: ClaveSat[]) => {}
  const respuesta = new Promise<ClaveSat[]>(cumplir => {
    contestar = cumplir
  })
  // No preguntar is needed here: "LIBRO" isn't eight digits, so the field never asks for its name.
  registrar('ClavesSat', { buscar: () => respuesta, nombreDe: () => undefined } as never)
  render(<Campo />, { wrapper: RaizInterfaz })
  const campo = screen.getByRole('textbox')
  fireEvent.focus(campo)
  fireEvent.change(campo, { target: { value: 'LIBRO' } })
  // The search starts only after the pause of BusquedaClave, so the sign has to be waited for.
  await screen.findByLabelText('Buscando')
  contestar([{ clave: '55101509', descripcion: 'Libros' }])
  await expect.poll(() => screen.queryByLabelText('Buscando')).toBeNull()
})
