/*
 * Runs `ControladorImportar` on a test platform with made-up imports. The first test holds an
 * import open and looks for its saved note through fresh controllers; the second compares the
 * closing sentence for different rows left out.
 */
import { expect, test, vi } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { avisoExito } from '../dialogs/avisos'
import { ControladorImportar } from './ControladorImportar'
import type { Importacion } from './importacion'

// Only `avisoExito` is replaced, the other notices keep their own code.
vi.mock('../dialogs/avisos', async original => ({ ...(await original<object>()), avisoExito: vi.fn() }))

test('an import that was cut off is told to whoever comes back, until one has come to its end', async () => {
  instalarPlataforma(await plataformaDePrueba())
  let terminar = () => {}
  const importacion = {
    titulo: 'Importar prueba',
    plantilla: { nombreArchivo: 'x', hojas: [{ nombre: 'X', filas: [] }] },
    leer: async () => ({ filas: [1, 2], errores: [], columnasSinUso: [] }),
    importar: () =>
      new Promise(hecho => {
        terminar = () => hecho({ creados: 2, actualizados: 0 })
      }),
    hayUltima: false,
  } as unknown as Importacion<number>
  // The note is read in the constructor, so each poll needs a new controller: `primero` empties
  // its own `cortada` whenever it writes the note.
  const nuevo = () => new ControladorImportar(importacion)
  const primero = nuevo()
  await primero.leerPegado('a\n1')
  // Not awaited: it can't end before `terminar` is called further down.
  const sigue = primero.importar()
  await expect.poll(() => nuevo().cortada).toBe('Lista pegada.csv')
  // The note is saved before the work begins. Waiting for `progreso` as well makes sure that
  // `terminar` is the real resolver by now, and no longer the empty function.
  await expect.poll(() => primero.progreso !== undefined).toBe(true)
  terminar()
  void sigue
  await expect.poll(() => nuevo().cortada).toBe('')
})

// Up to eight rows are named, nine are only counted. The one good row in `filas` is what lets the
// import start at all.
test.each([
  [[], 'Creados 1, actualizados 0'],
  [[6], 'Creados 1, actualizados 0. No entró la fila 6'],
  [[6, 14], 'Creados 1, actualizados 0. No entraron las filas 6 y 14'],
  [[1, 2, 3, 4, 5, 6, 7, 8, 9], 'Creados 1, actualizados 0. No entraron 9 filas con error'],
])('tells after an import that the rows %j stayed out', async (malas, texto) => {
  instalarPlataforma(await plataformaDePrueba())
  const importador = new ControladorImportar({
    titulo: 'Importar prueba',
    plantilla: { nombreArchivo: 'x', hojas: [{ nombre: 'X', filas: [] }] },
    leer: async () => ({
      filas: [1],
      errores: malas.map(fila => ({ fila, mensaje: 'Falta el nombre' })),
      columnasSinUso: [],
    }),
    importar: async () => ({ creados: 1, actualizados: 0 }),
    hayUltima: false,
  } as unknown as Importacion<number>)
  await importador.leerPegado('a\n1')
  await importador.importar()
  expect(avisoExito).toHaveBeenLastCalledWith(texto, { titulo: 'Importar' })
})
