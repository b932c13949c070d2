/*
 * Feeds esPinDeLaCuenta made-up answers of the login server and checks which of three results
 * comes out: true, false, or undefined where nothing is known about the PIN.
 */
import { expect, it } from 'vitest'
import { esPinDeLaCuenta } from './pinDeLaCuenta'

it.each<[number, string, boolean | undefined]>([
  [200, '', true],
  [401, 'pin_incorrecto', false],
  [401, 'pin_invalido', false],
  [422, 'credenciales_invalidas', false],
  [403, '', false],
  [429, 'pin_bloqueado', undefined],
  [401, 'token_expirado', undefined],
  [401, 'sesion_invalida', undefined],
  [428, 'legal_pendiente', undefined],
  [500, 'falla_interna', undefined],
  [503, '', undefined],
  [404, 'ruta_no_encontrada', undefined],
  [403, '<html>', undefined],
])('an old PIN is known by any refusal that speaks of it: %i %s', async (estado, error, es) => {
  // An empty error becomes the body {}, while '<html>' is sent raw. That is what separates the two
  // 403 rows: the first denies the PIN, the second tells nothing.
  const cuerpo = new TextEncoder().encode(
    error.startsWith('<') ? error : JSON.stringify(error ? { error } : {}),
  )
  const http = { pedir: async () => ({ estado, cuerpo, encabezados: {} }) }
  const nube = { direcciones: { login: 'https://x.mx' } }
  expect(await esPinDeLaCuenta('t', '2468', { http, nube } as never)).toBe(es)
})
