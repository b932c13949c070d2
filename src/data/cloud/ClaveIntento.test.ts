/*
 * Checks when a repeated request reuses its idempotency key. A definite answer, good or bad, ends
 * the attempt and the next one gets a new key; an unknown outcome keeps the key, so that the
 * repeat can be recognised as the same request.
 */
import { beforeEach, expect, it } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { ClaveIntento } from './ClaveIntento'
import { ErrorApi } from './errores'

const peticion = { metodo: 'POST', ruta: '/v1/x', url: '' }
const error = (codigo: string) => ({ error: codigo })

beforeEach(async () => instalarPlataforma(await plataformaDePrueba()))

it.each([
  ['answered', undefined, false],
  ['refused', { estado: 422, cuerpo: error('sin_saldo') }, false],
  ['refused after a failure of its own', { estado: 502, cuerpo: error('mp_no_disponible') }, false],
  ['without an answer', { falla: 'limite-recepcion' as const }, true],
  ['answered by somebody in between', { estado: 504, cuerpo: '<html>' }, true],
  ['still being done', { estado: 409, cuerpo: { error: { codigo: 'idempotency_in_progress' } } }, true],
  ['stopped at the door', { estado: 401, cuerpo: error('token_expirado') }, true],
  ['never sent', { causa: 'modo_sin_cuenta' as const }, true],
])(
  'a request that was %s keeps its key only while nobody knows what became of it',
  async (_, falla, misma) => {
    const claves: string[] = []
    // The second time somebody presses the button, it may be another day.
    const pedir = (monto: number) =>
      new ClaveIntento('mp-reembolso', 7, monto).usar(async clave => {
        claves.push(clave)
        if (falla) throw new ErrorApi(peticion, falla)
      })
    // The first and third share an amount and may share a key; the 60 between them is another
    // request and must neither take that key nor displace it.
    for (const monto of [50, 60, 50]) await pedir(monto).catch(() => {})
    expect(claves[2] === claves[0]).toBe(misma)
    expect(claves[1]).not.toBe(claves[0])
  },
)
