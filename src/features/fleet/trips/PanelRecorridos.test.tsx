// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { idDePersona } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { diaLocal } from '../diaLocal'
import { empacarPuntos } from '../empacarPuntos'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { obtenerListaBitacoras } from '../ListaBitacoras'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import { obtenerListaUnidades } from '../ListaUnidades'
import { mantenerUbicaciones } from '../traerUbicaciones'
import { PanelRecorridos } from './PanelRecorridos'

afterEach(cleanup)

// Goes through the three answers of sinRecorrido in turn: nothing asked for yet, waiting, and
// failed.
it('says that the trips are still to come, or why they don’t: not that nobody drove', async () => {
  await abrirBaseDePrueba()
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const unidades = obtenerListaUnidades()
  await unidades.carga
  // Without a vehicle the panel would say 'Aún no hay unidades.' and never come to the text under
  // test.
  await unidades.guardar(unidades.nuevo({ nombre: 'Van' }))
  render(<PanelRecorridos />, { wrapper: RaizInterfaz })
  expect(await screen.findByText('Sin recorridos en ese rango.')).toBeTruthy()
  // Without a token traer answers false before it asks the cloud, which leaves no failure to show.
  // With one it goes on to the download, and here that has to fail.
  act(() => {
    sesion.token = 't'
  })
  // It sets `esperando` before its first request, so the waiting text can be seen ahead of the
  // failure.
  const soltar = mantenerUbicaciones()
  expect(await screen.findByText('Cargando recorridos…')).toBeTruthy()
  expect(await screen.findByText(/^No se pudo cargar recorridos: /)).toBeTruthy()
  // Stops the interval, which would otherwise go on asking every 15 seconds after the test.
  soltar()
})

it('tells of a day what it came to, and whether somebody has kept that', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const [unidades, ubicaciones] = [obtenerListaUnidades(), obtenerListaUbicaciones()]
  const asignaciones = obtenerListaAsignaciones()
  await Promise.all([unidades.carga, ubicaciones.carga, asignaciones.carga])
  const [dia, persona] = [diaLocal(), idDePersona({ usuario: 'beto' })]
  const van = await unidades.guardar(unidades.nuevo({ nombre: 'Van', consumo: 10 }))
  // No sheet is opened here, and without one turnosUnidad gives the whole day to the assigned
  // driver.
  await asignaciones.asignar(van.idUuid, persona, dia)
  // Without a zone this is read as local midnight, so the eleven points fall in the first ten
  // seconds of `dia`.
  const ms = new Date(`${dia}T00:00:00`).getTime()
  // A hundredth of a degree northwards is 1.11 km.
  const puntos = Array.from({ length: 11 }, (_, i) => ({
    latitud: 20 + i / 1000,
    longitud: -100,
    ms: ms + i * 1000,
    kmh: 40,
  }))
  await ubicaciones.guardar(ubicaciones.nuevo({ clase: 'dia', persona, dia, puntos: empacarPuntos(puntos) }))
  // Ten steps of 0.001 degrees make 1.11 km, and at 10 L/100 km that is 0.11 L.
  await obtenerListaBitacoras().generar({ persona, dia, puntos: 11, km: 1.1, litros: 0.11 })
  render(<PanelRecorridos />, { wrapper: RaizInterfaz })
  expect(await screen.findByText(/0\.11 L · 10\.0 L\/100 · 11 pts · bitácora del día$/)).toBeTruthy()
  expect(screen.getByText('1.1 km')).toBeTruthy()
})
