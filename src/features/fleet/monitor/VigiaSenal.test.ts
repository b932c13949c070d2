/*
 * Checks when the signal watch fetches positions, what it announces and when it asks for the right
 * to notify. Fetching is mocked, so the wording of alerts is tested by calling `revisar` directly
 * on records saved in a test database. Each test makes a watch of its own and ends with
 * `alCerrar`, which stops the reaction its constructor started.
 */
import { expect, it, vi } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { diaLocal } from '../diaLocal'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import { traerUbicaciones } from '../traerUbicaciones'
import { VigiaSenal } from './VigiaSenal'

// An answer of false means no news to the watch, so it stops before `revisar`; what counts is
// whether this was called.
vi.mock('../traerUbicaciones', () => ({ traerUbicaciones: vi.fn(async () => false) }))

it('tells only whoever may see the monitor, although somebody else has chosen people on this device', async () => {
  instalarPlataforma(await plataformaDePrueba())
  registrar('ServicioModulos', { activo: () => true } as never)
  const rol = registrar('RolActual', new RolActual())
  const vigia = new VigiaSenal()
  // Without somebody chosen the watch would stop before it looks at permissions, and the first
  // expectation would prove nothing.
  await vigia.elegir('beto', true)

  rol.fijarPermisos('VENDEDOR', ['pag.flota.unidades'])
  // The first look runs up to the fetch without waiting, and the second pair of brackets clears
  // the timer at once, so the expectation can follow directly.
  vigia.iniciar()()
  expect(traerUbicaciones).not.toHaveBeenCalled()

  rol.fijarPermisos('VENDEDOR', ['pag.flota.unidades', 'mod.monitoreo'])
  vigia.iniciar()()
  expect(traerUbicaciones).toHaveBeenCalledOnce()
  vigia.alCerrar()
})

it('whoever signs out has lost no signal', async () => {
  const { plataforma } = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  const gente = ['Ana', 'Beto'].map(nombre => ({ usuario: nombre.toLowerCase(), nombre, activo: true }))
  await obtenerListaUsuarios().anotar(gente)
  const lista = obtenerListaUbicaciones()
  const [ana, beto] = await Promise.all(
    gente.map(uno =>
      lista.guardar(
        lista.nuevo({
          persona: idDePersona(uno),
          dia: diaLocal(),
          ms: Date.now(),
          latitud: 20,
          longitud: -100,
          compartiendo: true,
        }),
      ),
    ),
  )
  const vigia = new VigiaSenal()
  for (const { persona } of [ana!, beto!]) await vigia.elegir(persona, true)
  // This look only notes both as online; with nothing noted before, the second one would stay
  // silent.
  vigia.revisar()
  // Ana's position is still fresh: she goes offline only because she stopped sharing, which gives
  // her the other sentence.
  await lista.guardar({ ...ana!, compartiendo: false }, ana)
  // The longest silence allowed at any interval is 1800 seconds, so 3600 puts Beto offline
  // whatever his interval is.
  await lista.guardar({ ...beto!, ms: Date.now() - 3_600_000 }, beto)
  vigia.revisar()
  expect(plataforma.notificaciones.mostradas.map(({ cuerpo }) => cuerpo)).toEqual([
    expect.stringMatching(/^Ana dejó de compartir su ubicación · última /),
    expect.stringMatching(/^Beto sin señal GPS · última /),
  ])
  vigia.alCerrar()
})

it('whoever wants to be told of somebody is asked whether the device may show it', async () => {
  const { plataforma } = await abrirBaseDePrueba()
  plataforma.permisos.estados.notificaciones = 'negado'
  const vigia = new VigiaSenal()
  await vigia.elegir('beto', true)
  await vigia.elegir('beto', false)
  await vigia.elegir('ana', true)
  // Beto's choice brings the one request; taking him off skips the question, and Ana's choice must
  // not bring another.
  expect(plataforma.permisos.pedidos).toEqual(['notificaciones'])
  vigia.alCerrar()
})
