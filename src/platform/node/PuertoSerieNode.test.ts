/*
 * Plays serial devices with the library's mock port and follows a line through listing, opening,
 * echo, closing and refusals.
 */
import { SerialPortMock } from 'serialport'
import { afterEach, expect, test } from 'vitest'
import { PuertoSerieNode } from './PuertoSerieNode'

const { binding } = SerialPortMock
const serie = new PuertoSerieNode(async () => SerialPortMock)
const texto = (bytes?: Uint8Array) => new TextDecoder().decode(bytes)

// The mock ports live in the shared binding, so one test's ports would otherwise still exist in
// the next.
afterEach(() => binding.reset())

test('a device on a cable is asked, answers, and is this program’s alone until the line is closed', async () => {
  // With echo the port sends back what is written, so the read below gets the same "P\r".
  binding.createPort('COM3', { echo: true, manufacturer: 'Torre' })
  expect(await serie.listar()).toEqual([{ id: 'COM3', nombre: 'COM3 · Torre' }])
  const linea = await serie.abrir('COM3', { baudios: 9600 })
  await linea.escribir(new TextEncoder().encode('P\r'))
  expect(texto(await linea.recibir())).toBe('P\r')
  await expect(serie.abrir('COM3', { baudios: 9600 })).rejects.toThrow('COM3: lo usa otro programa')
  // Asked for before closing, so this read is still waiting when the line ends; it must settle
  // with undefined.
  const siguiente = linea.recibir()
  await linea.cerrar()
  await linea.cerrar()
  expect(await siguiente).toBeUndefined()
  await expect(linea.escribir(new Uint8Array(1))).rejects.toThrow('Se desconectó COM3')
  // Opening the port again shows that closing released its lock.
  await (await serie.abrir('COM3', { baudios: 1200, paridad: 'E', bitsDatos: 7 })).cerrar()
  await expect(serie.abrir('COM9', { baudios: 9600 })).rejects.toThrow('COM9: no existe')
})

test('a system that can’t tell its ports has none to choose', async () => {
  const sinLista = new PuertoSerieNode(async () => {
    throw new Error('udevadm')
  })
  expect(await sinLista.listar()).toEqual([])
})
