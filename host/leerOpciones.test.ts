/*
 * Covers how the command line is divided between host and page, and which values are refused.
 */
import path from 'node:path'
import { expect, test } from 'vitest'
import { leerOpciones } from './leerOpciones'

test('takes its own options and leaves the rest to the page, as it was given', () => {
  const enlace = '"tiendorapv://crm-agenda/57"'
  // Only the first `=` divides, so `--datos=a=b` names the folder `a=b`.
  expect(leerOpciones(['--puerto', '4000', '--otra', '--datos=a=b', enlace, '--sin-abrir'])).toEqual({
    puerto: 4000,
    datos: path.resolve(process.env.INIT_CWD ?? '.', 'a=b'),
    abrir: false,
    pagina: ['--otra', enlace],
  })
  expect(leerOpciones(['--pantalla-cliente'])).toMatchObject({ pantallaCliente: true, pagina: [] })
  expect(leerOpciones([])).toMatchObject({ puerto: 0, abrir: true, pagina: [] })
})

test.each([['--puerto'], ['--puerto', 'abc'], ['--puerto=70000'], ['--puerto', '-1'], ['--datos']])(
  'says what is wrong with %s %s',
  (...argumentos) => {
    // The message has to name the option: `--puerto=70000` is cut to `--puerto` before the
    // comparison.
    expect(() => leerOpciones(argumentos)).toThrow(argumentos[0]!.split('=')[0])
  },
)
