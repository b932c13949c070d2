/*
 * Checks the lock on a data folder against real files in temporary folders: a holder that no
 * longer answers must be reported with its process number, and a damaged lock file must neither
 * block the first taker nor admit a second.
 */
import fs from 'node:fs'
import net, { type AddressInfo } from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { Candado } from './Candado'
import { principal } from './principal'

test('a second start beside a host that is frozen says so', async () => {
  const datos = fs.mkdtempSync(path.join(os.tmpdir(), 'candado-'))
  const candado = new Candado(datos)
  expect(candado.tomar()).toBe(true)
  // A full disk has no room for more.
  expect(fs.readdirSync(datos)).toEqual(['en-uso.db'])
  // Accepts connections but never replies, just as a frozen host would.
  const mudo = net.createServer(() => {}).listen(0, '127.0.0.1')
  await new Promise(cumplir => mudo.once('listening', cumplir))
  const { port } = mudo.address() as AddressInfo
  candado.publicar({ origen: `http://127.0.0.1:${port}`, llave: 'x', proceso: 57 })
  const permisos = process.umask()
  await expect(principal(['--datos', datos, '--sin-abrir'])).rejects.toThrow('no contesta (proceso 57)')
  process.umask(permisos)
  candado.soltar()
  mudo.close()
})

test('a damaged lock keeps no shop closed, and still lets only one in', () => {
  const datos = fs.mkdtempSync(path.join(os.tmpdir(), 'candado-'))
  fs.writeFileSync(path.join(datos, 'en-uso.db'), 'x'.repeat(5000))
  const candado = new Candado(datos)
  // Evaluated from left to right: the first empties the damaged file and takes it, the second
  // finds it held.
  expect([candado.tomar(), new Candado(datos).tomar()]).toEqual([true, false])
  candado.soltar()
})
