/*
 * Puts the browser's Bluetooth port through one long session with a made-up scale stubbed onto
 * `navigator`. The steps build on each other: connecting fails until the device has been chosen,
 * then lines are opened, read, written to and lost, and at the end the stubs are turned to
 * failing. What the scale was sent is judged by the lengths it noted down.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ErrorSinEleccion } from '../BluetoothLe'
import { bluetoothNavegador } from './bluetoothNavegador'

const texto = (bytes?: Uint8Array) => new TextDecoder().decode(bytes)

/** A scale as the browser shows it. */
function bascula() {
  // Lengths of the writes in order: positive without a response, negative with one, so a single
  // list also tells which way was taken.
  const escrito: number[] = []
  const habla = Object.assign(new EventTarget(), {
    uuid: 'peso',
    properties: { notify: true },
    value: new DataView(new ArrayBuffer(0)),
    startNotifications: async () => {},
  })
  // Can be written to but doesn't notify, so asking to listen to it must be refused.
  const oye = {
    uuid: 'orden',
    properties: { writeWithoutResponse: true },
    writeValueWithoutResponse: async (bytes: Uint8Array) => void escrito.push(bytes.length),
  }
  const ambas = Object.assign(new EventTarget(), {
    uuid: 'ambas',
    properties: { notify: true, write: true },
    startNotifications: async () => {},
    writeValueWithResponse: async (bytes: Uint8Array) => void escrito.push(-bytes.length),
  })
  const servicio = { getCharacteristics: async () => [habla, oye, ambas] }
  const dispositivo = Object.assign(new EventTarget(), {
    id: 'b1',
    name: 'Torre LE',
    gatt: {
      connect: async () => ({
        getPrimaryService: async (uuid: string) => {
          if (uuid !== 'bascula') throw new Error('no')
          return servicio
        },
      }),
      disconnect: vi.fn(),
    },
  })
  return {
    dispositivo,
    escrito,
    decir(trama: string) {
      // The value is replaced before the event goes out, because the listener reads it from the
      // characteristic and not from the event.
      habla.value = new DataView(new TextEncoder().encode(trama).buffer)
      habla.dispatchEvent(new Event('characteristicvaluechanged'))
    },
  }
}

afterEach(() => vi.unstubAllGlobals())

test('the scale that the user chose is heard and asked, and its loss is told', async () => {
  const { dispositivo, escrito, decir } = bascula()
  const requestDevice = vi.fn(async () => dispositivo)
  const getAvailability = vi.fn(async () => true)
  // Without `getDevices` here, an id that wasn't chosen in this session can't be found.
  vi.stubGlobal('navigator', { bluetooth: { requestDevice, getAvailability } })
  const ble = bluetoothNavegador()!
  await expect(ble.conectar('b1', { servicio: 'bascula' })).rejects.toThrow(ErrorSinEleccion)
  expect(await ble.elegir(['bascula'])).toEqual({ id: 'b1', nombre: 'Torre LE' })
  await expect(ble.conectar('b1', { servicio: 'otro' })).rejects.toThrow('no tiene el servicio')
  await expect(ble.conectar('b1', { servicio: 'bascula', caracteristica: 'orden' })).rejects.toThrow(
    'no manda datos',
  )

  const linea = await ble.conectar('b1', { servicio: 'bascula', caracteristica: 'peso' })
  decir('ST,1.2')
  decir('34kg\r')
  expect(texto(await linea.recibir())).toBe('ST,1.234kg\r')
  // `peso` takes no writes, so these go to `orden`, the first that does: 45 bytes as 20, 20 and 5.
  await linea.escribir(new Uint8Array(45))
  expect(escrito).toEqual([20, 20, 5])
  const entera = await ble.conectar('b1', { servicio: 'bascula', entero: true })
  await entera.escribir(new Uint8Array(25))
  expect(escrito.at(-1)).toBe(25)
  // `ambas` notifies and takes writes, so it is preferred to `orden` though that one comes first
  // in the list.
  const porUna = await ble.conectar('b1', { servicio: 'bascula', caracteristica: 'ambas' })
  await porUna.escribir(new Uint8Array(7))
  expect(escrito.at(-1)).toBe(-7)
  dispositivo.dispatchEvent(new Event('gattserverdisconnected'))
  await expect(linea.recibir()).rejects.toThrow('Se desconectó Torre LE.')

  requestDevice.mockRejectedValue(new DOMException('', 'NotFoundError'))
  expect(await ble.elegir([])).toBeUndefined()
  // With Bluetooth off, the reason the browser gave gives way to the message that it is off.
  getAvailability.mockResolvedValue(false)
  dispositivo.gatt.connect = () => Promise.reject(new DOMException('', 'NetworkError'))
  await expect(ble.conectar('b1', { servicio: 'bascula' })).rejects.toThrow('apagado')
})
