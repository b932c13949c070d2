/*
 * Checks which messages `mensajeDeError` passes on to the user and which give way to the fallback,
 * here "Inténtalo".
 */
import { expect, it } from 'vitest'
import { ErrorApi, mensajeDeError } from './errores'

/**
 * `esTecnico` goes by the name and not the class, so a plain `Error` renamed will do.
 */
const con = (name: string, message: string) => Object.assign(new Error(message), { name })

// "ENO 850 G" stays because the pattern wants a whole code such as ENOENT, not a bare ENO.
it.each([
  ['our own words', new Error('El conteo ya no está abierto'), 'El conteo ya no está abierto'],
  [
    'a product called like an error',
    new Error('Ya hay un artículo "ENO 850 G"'),
    'Ya hay un artículo "ENO 850 G"',
  ],
  ['a slip of the program', new TypeError('x is undefined'), 'Inténtalo'],
  ['the database', con('SqliteError', 'no such table: x'), 'Inténtalo'],
  ['a socket', new Error('connect ECONNREFUSED 10.0.0.9:9100'), 'Inténtalo'],
  ['a window that gave way', new Error('[birpc] rpc is closed, cannot call "consultar"'), 'Inténtalo'],
  [
    'a cloud that waits for the owner',
    new ErrorApi(
      { metodo: 'POST', ruta: '/v1/sync', url: '' },
      { estado: 428, cuerpo: { error: 'legal_pendiente_dueno' } },
    ),
    'El dueño debe aceptar las políticas nuevas.',
  ],
  ['nothing', undefined, 'Inténtalo'],
])('a user reads of %s what he understands', (_, error, texto) =>
  expect(mensajeDeError(error, 'Inténtalo')).toBe(texto),
)
