/*
 * Exercises PIN entry against a Porteria built on the test platform, with accounts written as JSON
 * under cuentas_equipo_v1 beforehand. The first two tests hold the cloud's reply in a promise, so
 * they can see what happens while a request hangs or is answered late. The last two run with
 * estricta on and check whose failed tries are counted and who may clear them. Each test has its
 * own platform, so no tries carry over.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { hashPin } from '#data/secure/pin'
import type { PinRechazado } from '#platform/Acceso'
import type { RespuestaHttp } from '#platform/Http'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { Porteria } from './Porteria'

afterEach(() => {
  vi.useRealTimers()
})

/** Cris has an account, lupita none. The cloud answers when the test does. */
async function puertaConNubeLenta({ exp = 9_999_999_999 } = {}) {
  const plataforma = await plataformaDePrueba(undefined, 'http://nube.invalid')
  // Placeholder until the promise below hands over its resolver; every request shares that one
  // promise.
  let responder = (_: RespuestaHttp) => {}
  const respuesta = new Promise<RespuestaHttp>(cumplir => {
    responder = cumplir
  })
  const pedir = vi.fn(() => respuesta)
  // With the default exp the token is used as it is; exp 1 counts as expired, so a renewal has to
  // be asked for first.
  const token = `e30.${btoa(JSON.stringify({ exp }))}.x`
  const cris = { correo: 'cris@x.mx', idTenant: 'A', rol: 'VENDEDOR', pin: await hashPin('1357'), token }
  await plataforma.secretos.guardar('cuentas_equipo_v1', JSON.stringify([cris]))
  const puerta = new Porteria({ ...plataforma, http: { pedir } })
  await puerta.agregarVendedor('lupita', '1234', 'A')
  return { puerta, pedir, responder, preguntada: () => vi.waitUntil(() => pedir.mock.calls.length) }
}

it('who mistypes his PIN may soon try again, though the cloud doesn’t answer; his session is renewed once', async () => {
  const { puerta, pedir, preguntada } = await puertaConNubeLenta({ exp: 1 })
  // setInterval stays real, so it can push the faked clock forward.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  for (const pin of ['1111', '2222', '3333']) {
    const entrada = puerta.entrarConPin('A', 'cris@x.mx', pin, {})
    await preguntada()
    // From the second try on, preguntada returns at once, maybe before the four-second limit is
    // set; advancing repeatedly catches it whenever it starts.
    const reloj = setInterval(() => vi.advanceTimersByTime(4000), 20)
    expect(await entrada).toEqual({ bien: false, espera: 0 })
    clearInterval(reloj)
  }
  // The renewal never settles, so later tries join the pending one instead of sending another.
  expect(pedir).toHaveBeenCalledTimes(1)
})

it('an answer of the cloud that comes late puts nobody in the place of whoever works here since', async () => {
  const { puerta, preguntada, responder } = await puertaConNubeLenta()
  const tarde = puerta.entrarConPin('A', 'cris@x.mx', '2222', {})
  await preguntada()
  // Her arrival raises the count from 1 to 2, so Cris's try, still holding 1, can no longer let
  // him in.
  expect(await puerta.entrarConPin('A', 'lupita', '1234', {})).toMatchObject({ bien: true })
  responder({ estado: 200, encabezados: {}, cuerpo: new TextEncoder().encode('{"ok":true}') })
  expect(await tarde).toEqual({ bien: false, espera: 0 })
  // Still lupita's: her former PIN is asked for.
  expect(await puerta.cambiarPin('5678', '1234')).toBeUndefined()
  expect(await puerta.probarPin('A', 'lupita', '5678')).toMatchObject({ bien: true })
})

it('a manager’s own PIN gives him no further tries at the owner’s, under whatever name', async () => {
  const plataforma = await plataformaDePrueba()
  const cuenta = async (correo: string, pin: string) => ({
    correo,
    idTenant: 'A',
    rol: 'ADMINISTRADOR',
    pin: await hashPin(pin),
  })
  const cuentas = [await cuenta('ana@x.mx', '4321'), await cuenta('beto@x.mx', '1357')]
  await plataforma.secretos.guardar('cuentas_equipo_v1', JSON.stringify(cuentas))
  const puerta = new Porteria(plataforma, { estricta: true })
  const beto = () => puerta.entrarConPin('A', 'beto@x.mx', '1357', {})
  // Five wrong tries at Ana's PIN, each followed by Beto's right one, which may clear only his own
  // failures.
  for (const nombre of ['ana@x.mx', 'administrador', 'ana@x.mx', 'administrador', 'ana@x.mx']) {
    await puerta.probarPin('A', nombre, '0000')
    expect(await beto()).toMatchObject({ bien: true })
    expect(await puerta.probarPin('A', 'administrador', '1357')).toMatchObject({ bien: true })
    await puerta.cambiarPin('1357', '1357')
  }
  for (const nombre of ['ana@x.mx', 'administrador']) {
    // Even Ana's right PIN is refused now, as her tries are used up.
    const { bien, espera } = (await puerta.probarPin('A', nombre, '4321')) as PinRechazado
    expect([bien, espera > 0]).toEqual([false, true])
  }
  expect(await beto()).toMatchObject({ bien: true })
})

it('an employee who gets another PIN needn’t wait with it, but nobody opens up further tries at the owner’s', async () => {
  const plataforma = await plataformaDePrueba()
  const cuenta = async (correo: string, rol: string, pin: string) => ({
    correo,
    idTenant: 'A',
    rol,
    pin: await hashPin(pin),
  })
  const cuentas = [
    await cuenta('ana@x.mx', 'ADMINISTRADOR', '4321'),
    await cuenta('beto@x.mx', 'ADMINISTRADOR', '2468'),
    await cuenta('cris@x.mx', 'VENDEDOR', '1357'),
  ]
  await plataforma.secretos.guardar('cuentas_equipo_v1', JSON.stringify(cuentas))
  const puerta = new Porteria(plataforma, { estricta: true })
  for (const nombre of ['ana@x.mx', 'cris@x.mx'])
    for (let i = 0; i < 5; i++) await puerta.probarPin('A', nombre, '0000')
  // Nobody is in yet, so nobody has the right to unlock.
  await expect(puerta.desbloquearEmpleado('cris@x.mx')).rejects.toThrow()
  await puerta.entrarConPin('A', 'beto@x.mx', '2468', {})
  // For Ana the call succeeds but changes nothing, since accounts with the owner's role are
  // skipped.
  for (const nombre of ['ana@x.mx', 'cris@x.mx']) await puerta.desbloquearEmpleado(nombre)
  expect(await puerta.probarPin('A', 'ana@x.mx', '4321')).toMatchObject({ bien: false })
  expect(await puerta.probarPin('A', 'cris@x.mx', '1357')).toMatchObject({ bien: true })
})
