// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerListaUnidades } from '../ListaUnidades'
import { FormularioHoja, odometroRaro } from './FormularioHoja'

afterEach(cleanup)

// 8421 lacks a digit and 842,100 has one too many. 94,390 is 10,180 km above the last reading,
// past the 5000 that go unasked. A last reading of 0 means none is known, so nothing is asked.
it.each([
  [84_390, 84_210, false],
  [84_210, 84_210, false],
  [8421, 84_210, true],
  [842_100, 84_210, true],
  [94_390, 84_210, true],
  [84_210, 0, false],
])('asks about %d km after %d: %s', (km, ultimo, raro) => expect(odometroRaro(km, ultimo)).toBe(raro))

it('proposes the reading that arrives while it is open: who took the old one turned the vehicle’s back', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const unidades = obtenerListaUnidades()
  await unidades.carga
  const van = await unidades.guardar(unidades.nuevo({ nombre: 'Van', odometroKm: 1000 }))
  // The form keeps the `van` that was read with 1000 km and gets no new one. A later reading can
  // reach the field only through the list of vehicles.
  render(<FormularioHoja unidad={van} chofer={obtenerListaUsuarios().yo} />, { wrapper: RaizInterfaz })
  const odometro = screen.getByLabelText<HTMLInputElement>(/^Odómetro/)
  expect(odometro.value).toBe('1000')
  // Stands for another driver's sheet: the row changes in the list while the form is open.
  const despues = await unidades.guardar({ ...van, odometroKm: 1200 }, van)
  await waitFor(() => expect(odometro.value).toBe('1200'))
  // What he reads himself stays.
  fireEvent.change(odometro, { target: { value: '1230' } })
  // The list now says 1210, but a field that was typed in no longer follows it.
  await unidades.guardar({ ...despues, odometroKm: 1210 }, despues)
  expect(odometro.value).toBe('1230')
})
