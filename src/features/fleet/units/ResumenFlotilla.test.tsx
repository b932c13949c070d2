// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { idDePersona } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { obtenerListaFallos, obtenerListaHojasDia } from '../ListaHojasDia'
import { obtenerListaUnidades } from '../ListaUnidades'
import { PanelDetalle } from './PanelDetalle'

// Unmounts what a test has rendered, so that searches on the whole `screen` do not find leftovers.
afterEach(cleanup)

it('shows the office all vehicles before one is chosen, and which of them have a failure today', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const [hojas, unidades, fallos] = [obtenerListaHojasDia(), obtenerListaUnidades(), obtenerListaFallos()]
  // All four lists finish loading before anything is written to them or drawn from them.
  await Promise.all([hojas.carga, unidades.carga, fallos.carga, obtenerListaAsignaciones().carga])
  const van = await unidades.guardar(unidades.nuevo({ nombre: 'Van' }))
  // The second vehicle is needed: with just one the panel would open it directly and show no
  // summary.
  await unidades.guardar(unidades.nuevo({ nombre: 'Moto' }))
  const revisada = { aceiteOk: true, refrigeranteOk: true, observaciones: '', combustible: 80 }
  const chofer = idDePersona({ usuario: 'beto' })
  // A failure is reported on a day sheet, so the sheet of Van has to be opened first.
  const hoja = await hojas.abrir({ ...revisada, unidad: van.idUuid, chofer, odometroKm: 1 })
  await fallos.reportar(hoja, { titulo: 'Llanta', descripcion: '', severidad: 'ALTA' })
  const elegidas: string[] = []
  // An empty `elegida` with two vehicles leads to the summary.
  render(<PanelDetalle elegida="" alElegir={unidad => elegidas.push(unidad)} />, { wrapper: RaizInterfaz })
  expect(screen.getByText('2 unidades · 1 con fallo')).toBeTruthy()
  // Exactly one, so the row of Moto must not show a failure.
  expect(screen.getAllByText('1 fallo hoy')).toHaveLength(1)
  fireEvent.click(screen.getByRole('button', { name: 'Ver Van' }))
  // The click only reports the UUID; `elegida` stays empty here, so the panel itself does not move
  // on to Van.
  expect(elegidas).toEqual([van.idUuid])
})
