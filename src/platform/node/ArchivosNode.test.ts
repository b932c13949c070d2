import fs from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { type PlataformaDePrueba, plataformaDePrueba } from './plataformaDePrueba'

let p: PlataformaDePrueba
beforeEach(async () => {
  p = await plataformaDePrueba()
})

test('files are written, appended to, listed, moved and deleted, in the order asked for', async () => {
  const { archivos } = p
  const cambios = [
    archivos.guardar('fotos/a.txt', 'viejo'),
    archivos.guardar('fotos/a.txt', 'nuevo'),
    archivos.agregar('fotos/a.txt', '\ny más'),
    archivos.agregar('registro.log', '1'),
    archivos.mover('fotos/a.txt', 'fotos/otras/ñ.txt'),
    archivos.guardar('fotos/b.bin', new Uint8Array([0, 255])),
  ]
  await Promise.all(cambios)
  expect(await archivos.leerTexto('fotos/otras/ñ.txt')).toBe('nuevo\ny más')
  expect([...(await archivos.leer('fotos/b.bin'))!]).toEqual([0, 255])
  const vistos = (await archivos.listar('fotos')).map(({ nombre, carpeta }) => [nombre, carpeta])
  expect(vistos).toEqual([
    ['b.bin', false],
    ['otras', true],
  ])
  await archivos.borrar('fotos')
  await archivos.borrar('fotos')
  expect(await archivos.leer('fotos/b.bin')).toBeUndefined()
  expect(await archivos.listar('fotos')).toEqual([])
  expect((await archivos.listar('')).map(a => a.nombre)).toEqual(['registro.log'])
})

test.each(['../x', 'a/../../x', '/etc/hosts', 'C:\\x', 'a\\..\\x', '', '.', 'a//b', 'a/.', 'nulo\0', 'fin.'])(
  'a path that could lead out is refused: %j',
  async ruta => {
    await expect(p.archivos.guardar(ruta, 'x')).rejects.toThrow('no permitida')
    await expect(p.archivos.leer(ruta)).rejects.toThrow('no permitida')
    await expect(p.archivos.borrar(ruta)).rejects.toThrow('no permitida')
  },
)

test('secrets of any name, for nobody else to read', async () => {
  const { secretos, carpeta } = p
  await Promise.all([secretos.guardar('Llave/á', 'uno'), secretos.guardar('llave/á', 'dos')])
  expect([await secretos.leer('Llave/á'), await secretos.leer('llave/á')]).toEqual(['uno', 'dos'])
  if (process.platform !== 'win32') {
    const guardados = path.join(carpeta, 'secretos')
    const modos = ['', ...fs.readdirSync(guardados)].map(
      n => fs.statSync(path.join(guardados, n)).mode & 0o777,
    )
    expect(modos).toEqual([0o700, 0o600, 0o600])
  }
  // What a power cut may leave of a file.
  for (const nombre of fs.readdirSync(path.join(carpeta, 'secretos')))
    fs.writeFileSync(path.join(carpeta, 'secretos', nombre), Buffer.alloc(3))
  expect([await secretos.leer('Llave/á'), await secretos.leer('llave/á')]).toEqual(['uno', 'dos'])
  await secretos.borrar('Llave/á')
  expect([await secretos.leer('Llave/á'), await secretos.leer('llave/á')]).toEqual([undefined, 'dos'])
})

test.skipIf(process.platform !== 'linux')('a full disk is told in words', async () => {
  await p.archivos.guardar('a', '')
  fs.symlinkSync('/dev/full', path.join(p.carpeta, 'archivos', 'lleno'))
  await expect(p.archivos.agregar('lleno', 'x')).rejects.toThrow('está lleno')
})
