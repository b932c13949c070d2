import { expect, test } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { ControladorImportar } from './ControladorImportar'
import type { Importacion } from './importacion'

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
  const nuevo = () => new ControladorImportar(importacion)
  const primero = nuevo()
  await primero.leerPegado('a\n1')
  const sigue = primero.importar()
  await expect.poll(() => nuevo().cortada).toBe('Lista pegada.csv')
  await expect.poll(() => primero.progreso !== undefined).toBe(true)
  terminar()
  void sigue
  await expect.poll(() => nuevo().cortada).toBe('')
})
