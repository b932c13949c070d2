/*
 * Checks that each kind of failure gets its own sentence, and that an answer without a list is
 * refused instead of being read as an empty staff. The second test registers a platform, a session
 * state and a session service of its own, so the request runs down to a canned HTTP answer and
 * needs no network.
 */
import { expect, it } from 'vitest'
import { ErrorLogin } from '#platform/ErrorLogin'
import { ErrorRed } from '#platform/Http'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { listarEmpleados, mensajeErrorEmpleados } from './ServicioUsuarios'

it.each([
  [new ErrorLogin('datos_invalidos', '', undefined, { campo: 'pin' }), 'Dato inválido: pin.'],
  [new ErrorLogin('datos_invalidos', ''), 'Revisa los datos capturados.'],
  [new ErrorLogin('ya_miembro', ''), 'Ese correo ya forma parte de tu negocio.'],
  [new ErrorLogin('http_502', ''), 'No se pudo completar la operación. Inténtalo más tarde.'],
  [new ErrorRed('sin-red', ''), 'Sin conexión. Revisa internet e intenta de nuevo.'],
])('tells why an employee couldn’t be saved: %s', (error, texto) => {
  expect(mensajeErrorEmpleados(error)).toBe(texto)
})

// The answer is a readable 200, so it is the missing list that rejects it and not a failed
// request.
it('takes no answer without a list for a shop in which nobody works any more', async () => {
  const cuerpo = new TextEncoder().encode('{"estado":"ok"}')
  instalarPlataforma({
    nube: { direcciones: { login: 'https://entrada.mx' } },
    http: { pedir: async () => ({ estado: 200, cuerpo }) },
  } as never)
  registrar('EstadoSesion', { token: 'suyo' } as never)
  registrar('ServicioSesion', { renovarSesion: async () => true } as never)
  await expect(listarEmpleados()).rejects.toThrow('ilegible')
})
