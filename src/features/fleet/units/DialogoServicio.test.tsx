// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import * as avisos from '#ui/dialogs/avisos'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { obtenerListaUnidades } from '../ListaUnidades'
import { abrirServicio } from './DialogoServicio'

// Views that load lazily are fetched beforehand, so the tests don't wait for them while they look
// for a dialog.
beforeAll(precargarVistas)
afterEach(() => {
  cleanup()
  // A dialog left open would stay on the stack for the next test. The copy keeps the list that is
  // handed over apart from the stack it is taken from.
  navegador.retirar([...navegador.pila])
})

it('asks what was done only where no kind says it', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  render(<Emergentes />, { wrapper: RaizInterfaz })
  // Not awaited, because the promise settles only when the dialog closes, and the test works
  // inside the open dialog.
  void abrirServicio(obtenerListaUnidades().nuevo({ nombre: 'Van' }))
  const tipo = await screen.findByRole('combobox', { name: 'Tipo de servicio' })
  // The kind a new service starts with isn't 'OTRO', so its title isn't asked for.
  expect(screen.queryByLabelText(/^Título \/ concepto/)).toBeNull()
  fireEvent.click(tipo)
  const busqueda = await screen.findByLabelText('Buscar en Tipo de servicio')
  fireEvent.change(busqueda, { target: { value: 'Otro' } })
  fireEvent.keyDown(busqueda, { key: 'Enter' })
  expect(await screen.findByLabelText(/^Título \/ concepto/)).toBeTruthy()
})

/** Somebody enters a service, and adds the workshop's note to it. */
async function anotarConPapel() {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  // Stands in for the device's file picker, which a test can't operate: it answers at once with a
  // PDF of one byte.
  vi.spyOn(plataforma().sistema, 'elegirArchivos').mockResolvedValue([
    { nombre: 'nota.pdf', tipo: 'application/pdf', bytes: Uint8Array.of(1) },
  ])
  render(<Emergentes />, { wrapper: RaizInterfaz })
  void abrirServicio(obtenerListaUnidades().nuevo({ nombre: 'Van' }))
  fireEvent.click(await screen.findByText('Agregar'))
  fireEvent.change(await screen.findByLabelText(/^Descripción/), { target: { value: 'Nota del taller' } })
  // Two dialogs are open now, each with its 'Guardar'. The last belongs to the paper's, which was
  // opened on top of the service's.
  fireEvent.click(screen.getAllByText('Guardar').at(-1)!)
  // Waits until the paper is in the strip; before that the form has nothing to lose and nothing to
  // count.
  await screen.findByRole('button', { name: 'Nota del taller' })
}

// No field of the service is changed, so the question can only come from `conMas`, which looks at
// the papers.
it('asks before it lets go of papers that were added to what isn’t saved yet', async () => {
  await anotarConPapel()
  fireEvent.click(screen.getByText('Cancelar'))
  expect(await screen.findByText('Hay cambios sin guardar')).toBeTruthy()
})

it('tells that the papers were saved with it', async () => {
  await anotarConPapel()
  // The spy has to be in place before saving, as the notice comes once the dialog has closed.
  const avisar = vi.spyOn(avisos, 'avisarHecho')
  fireEvent.click(screen.getByText('Guardar'))
  // Saving and closing take several asynchronous steps, so the call is waited for.
  await vi.waitFor(() => expect(avisar).toHaveBeenCalledWith('Servicio registrado con 1 documento', 'Van'))
})
