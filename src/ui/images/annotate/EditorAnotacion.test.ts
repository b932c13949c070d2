/*
 * Drives EditorAnotacion without a screen through the calls that a finger causes: bajar, mover,
 * then levantar to keep the result or soltar to drop it. The platform is installed first because
 * the constructor reads its preferences.
 */
import { expect, test } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { EditorAnotacion } from './EditorAnotacion'

test('who comes closer with two fingers keeps the box that he has marked', async () => {
  instalarPlataforma(await plataformaDePrueba())
  const editor = new EditorAnotacion()
  editor.elegirHerramienta('recorte')
  editor.bajar({ x: 10, y: 10 })
  editor.mover({ x: 90, y: 60 })
  editor.levantar()
  const caja = { izquierda: 10, arriba: 10, derecha: 90, abajo: 60 }
  expect(editor.recorte).toEqual(caja)
  editor.bajar({ x: 40, y: 40 })
  editor.mover({ x: 42, y: 40 })
  // Brings back the box from before this press and ends the drag, so the next mover changes
  // nothing.
  editor.soltar()
  editor.mover({ x: 70, y: 70 })
  editor.levantar()
  expect(editor.recorte).toEqual(caja)
  editor.bajar({ x: 0, y: 0 })
  editor.mover({ x: 20, y: 20 })
  expect(editor.recorte).toEqual({ izquierda: 0, arriba: 0, derecha: 20, abajo: 20 })
})

test.each([
  [2100, 1400, 12],
  [1400, 2800, 16],
  [400, 300, 4],
])(
  'on a photo of %d by %d points a line of 4 is %d wide: as wide as on any other, where it is looked at',
  async (width, height, grosor) => {
    instalarPlataforma(await plataformaDePrueba())
    const editor = new EditorAnotacion()
    editor.foto = { width, height } as ImageBitmap
    editor.bajar({ x: 10, y: 10 })
    // The longer side over 700, but at least 1, multiplies the width: 2100 / 700 = 3 makes 12,
    // 2800 / 700 = 4 makes 16, and 400 stays at 4.
    expect(editor.trazoActual?.grosor).toBe(grosor)
  },
)
