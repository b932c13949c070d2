/*
 * Checks the scale code from the inside out: first the frame reader, the command decoder and the
 * settings reader as plain functions, then the whole service against a test platform. The service
 * tests share the platform and the service that beforeEach makes anew, and run on a fake clock
 * that moves only through pasar. A typical one applies settings, lets time pass, sends a frame and
 * looks at what the service shows.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { leerConfigBascula } from './ConfigBascula'
import { decodificarComando, LectorTramasPeso } from './LectorTramasPeso'
import { ServicioBascula } from './ServicioBascula'

/**
 * With latin1 a character up to \xff is one byte; UTF-8 would make two of \xb1.
 */
const bytes = (texto: string) => Buffer.from(texto, 'latin1')
/**
 * A new one for each call, so no earlier weight counts towards a settled one.
 */
const lector = () => new LectorTramasPeso({ lecturas_estables: 3, tolerancia_kg: 0.002 })

it.each<[string, string | undefined]>([
  ['ST,GS,+1.234kg', '1.234 estable'],
  ['US,GS,0.985 kg', '0.985'],
  ['\x021250 g', '1.25'],
  ['2.5 LB', '1.134'],
  ['-0,500kg', '-0.5'],
  ['0001.250', '1.25'],
  ['OL', '0 sobrecarga'],
  ['ST,OL,12.000kg', '12 sobrecarga'],
  ['SOLO 1.000 kg', '1'],
  ['hola', undefined],
  // 7 bits and a parity, read as 8.
  ['\xb1.350', undefined],
  ['99999999999.000kg', undefined],
  [`${'x'.repeat(290)} 7.5 kg`, '7.5'],
])('reads "%s"', (trama, esperado) => {
  const [lectura, otra] = lector().leer(bytes(`${trama}\r\n`))
  const { pesoKg, estable, sobrecarga } = lectura ?? {}
  // Only false is filtered out, so that a weight of 0 stays in "0 sobrecarga".
  expect(
    lectura && [pesoKg, estable && 'estable', sobrecarga && 'sobrecarga'].filter(x => x !== false).join(' '),
  ).toBe(esperado)
  // \r completes the frame and \n finds none begun, so the pair gives one reading.
  expect(otra).toBeUndefined()
})

it('a weight has settled once the last ones agree, however the frames were cut', () => {
  const uno = lector()
  // The cuts fall inside a number and between \r and \n, where the reader has to carry the rest
  // over to the next call.
  const llegan = ['1.0', '00\r\n1.001\r', '\n1.002\n1.', '005\n']
  // The third reading is the first with enough to compare: 1.000 to 1.002 is just within the
  // tolerance. Then 1.001 to 1.005 is too wide.
  expect(llegan.flatMap(parte => uno.leer(bytes(parte)).map(({ estable }) => estable))).toEqual([
    false,
    false,
    true,
    false,
  ])
})

it('a command says what no key types', () => {
  // Doubled backslashes are single ones in the command. An unknown escape such as \q gives its
  // letter, a last backslash stands for itself, and \xZ1 isn't hexadecimal, so x, Z and 1 come
  // out.
  const casos = { 'W\\r\\n': [87, 13, 10], '\\x05': [5], '\\q\\': [113, 92], '\\xZ1': [120, 90, 49] }
  for (const [comando, esperados] of Object.entries(casos))
    expect([...decodificarComando(comando)]).toEqual(esperados)
})

it('odd settings are as from the factory, field by field', () => {
  // Only the first survives, trimmed and with its comma read as a decimal point.
  const taras = [
    { nombre: ' Caja ', kilos: '0,35' },
    { nombre: 'Nada', kilos: 0 },
    { nombre: 'x'.repeat(31), kilos: 1 },
    7,
  ]
  // Each bad field falls back alone: the port 70000 becomes 4001, while the speed given as text is
  // still taken.
  expect(
    leerConfigBascula({
      tipo: 'red',
      baudios: '19200',
      bits_datos: 5,
      bits_parada: 1.5,
      paridad: 'e',
      puerto_tcp: 70000,
      tolerancia_kg: '0,005',
      comando: ' ',
      ble_servicio: 'FFF0',
      host: 'x'.repeat(254),
      taras,
    }),
  ).toMatchObject({
    tipo: 'red',
    baudios: 19200,
    bits_datos: 8,
    bits_parada: 1,
    paridad: 'E',
    puerto_tcp: 4001,
    tolerancia_kg: 0.005,
    comando: 'P',
    ble_servicio: '6e400001-b5a3-f393-e0a9-e50e24dcca9e',
    host: '',
    taras: [{ nombre: 'Caja', kilos: 0.35 }],
  })
  // Being a number isn't enough: a speed or a tolerance that isn't accepted gives way to the
  // default.
  expect(leerConfigBascula({ baudios: 14400, tolerancia_kg: 2 })).toMatchObject({
    baudios: 9600,
    tolerancia_kg: 0.002,
  })
})

let plataforma: PlataformaDePrueba
let bascula: ServicioBascula
/**
 * The async variant also lets promises settle between timers, which the service needs to open its
 * line and read.
 */
const pasar = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const COM3 = { id: 'COM3', nombre: 'COM3' }
/**
 * The W is there to be ignored: torrey asks with P.
 */
const torrey = leerConfigBascula({ tipo: 'serial', puerto_serial: 'COM3', protocolo: 'torrey', comando: 'W' })

beforeEach(async () => {
  plataforma = await plataformaDePrueba()
  instalarPlataforma(plataforma)
  plataforma.serie.conectados = [COM3]
  vi.useFakeTimers()
  bascula = new ServicioBascula()
})
// Closed first, while the fake clock still holds the timers that have to be cleared.
afterEach(() => {
  bascula.alCerrar()
  vi.useRealTimers()
})

it('asks for the weight, tells why there is none, and comes back by itself', async () => {
  const { serie } = plataforma
  bascula.aplicarConfiguracion(torrey)
  await pasar(650)
  // One question on connecting, and two more from the interval.
  expect([bascula.estado, serie.escrito]).toEqual(['conectada', 'PPP'])
  serie.mandar('COM3', 'ST,1.500kg\rST,1.234kg\r')
  await pasar(60)
  // Both frames came together, and only the last one counts.
  expect(bascula.pesoVendible).toBe(1.234)
  serie.desconectar('COM3')
  await pasar(10)
  expect([bascula.estado, bascula.mensaje, bascula.lectura]).toEqual([
    'error',
    'Se desconectó COM3.',
    undefined,
  ])
  // 2 s, then 4 more.
  await pasar(2100)
  // The first retry, after 2 s, finds no port and doubles the wait.
  expect(bascula.mensaje).toContain('no existe')
  serie.conectados = [COM3]
  await pasar(4000)
  expect([bascula.estado, bascula.mensaje]).toEqual(['conectada', ''])
  // The silence must exceed 3000 ms and is looked at every 500, so it shows by about 3500.
  await pasar(3600)
  expect(bascula.estado).toBe('sinSenal')
  serie.mandar('COM3', 'ST,0.500kg\r')
  await pasar(60)
  expect([bascula.estado, bascula.pesoNeto]).toEqual(['conectada', 0.5])
})

it('forgets a weight once the scale sends something else, and says so', async () => {
  const { serie } = plataforma
  bascula.aplicarConfiguracion(torrey)
  await pasar(10)
  serie.mandar('COM3', 'ST,1.500kg\r')
  await pasar(60)
  expect(bascula.pesoVendible).toBe(1.5)
  // Four seconds of data without a weight: the time of the last data stays fresh while that of the
  // last weight grows old, hence the message.
  for (let i = 0; i < 8; i++) {
    serie.mandar('COM3', 'hola\r')
    await pasar(500)
  }
  expect([bascula.estado, bascula.pesoVendible]).toEqual(['sinSenal', undefined])
  expect(bascula.mensaje).toContain('ningún peso')
  serie.mandar('COM3', 'ST,0.500kg\r')
  await pasar(60)
  expect([bascula.estado, bascula.mensaje, bascula.pesoVendible]).toEqual(['conectada', '', 0.5])
})

it('of settings changed in a hurry the last ones hold, and the port is never opened twice', async () => {
  const { serie } = plataforma
  bascula.aplicarConfiguracion(torrey)
  bascula.aplicarConfiguracion({ ...torrey, baudios: 4800 })
  bascula.aplicarConfiguracion({ ...torrey, baudios: 1200 })
  await pasar(200)
  // Each attempt waits until the one before has let go of COM3, and an outdated one ends without
  // opening it.
  expect([bascula.estado, serie.abiertos.get('COM3')?.baudios]).toEqual(['conectada', 1200])
  bascula.aplicarConfiguracion({ ...torrey, baudios: 2400 })
  bascula.aplicarConfiguracion({ ...torrey, tipo: 'ninguna' })
  await pasar(200)
  expect([bascula.estado, serie.abiertos.size]).toEqual(['apagada', 0])
})

it('sells neither what still moves, nor its container, nor the same load twice', async () => {
  const { serie } = plataforma
  bascula.aplicarConfiguracion(torrey)
  await pasar(10)
  const pesar = async (trama: string) => {
    serie.mandar('COM3', `${trama}\r`)
    await pasar(60)
    return bascula.pesoVendible
  }
  expect(await pesar('US,1.000kg')).toBeUndefined()
  expect(await pesar('ST,OL,1.000kg')).toBeUndefined()
  expect(await pesar('ST,1.000kg')).toBe(1)
  bascula.fijarTara({ nombre: 'Caja', kilos: 0.35 })
  // Worked out anew from the reading already there; no new frame is needed.
  expect(bascula.pesoVendible).toBe(0.65)
  bascula.tomarCarga()
  expect(await pesar('ST,1.001kg')).toBeUndefined()
  // Nor once more after a loose cable.
  serie.desconectar('COM3')
  await pasar(10)
  serie.conectados = [COM3]
  await pasar(2100)
  // A failed link keeps the load marked as sold; only detener() clears that by itself.
  expect([await pesar('ST,1.001kg'), bascula.estado]).toEqual([undefined, 'conectada'])
  // The tray may stay for the next customer.
  await pesar('ST,0.351kg')
  // 0.351 less the tara of 0.35 is under 0.02 and counts as empty, which frees the next load:
  // 0.850 − 0.35 = 0.5.
  expect(await pesar('ST,0.850kg')).toBe(0.5)
  bascula.tomarCarga()
  bascula.quitarTara()
  expect(await pesar('ST,0.850kg')).toBeUndefined()
  // Nearly zero is empty too, so the next load may be sold.
  await pesar('ST,0.001kg')
  expect(await pesar('ST,1.001kg')).toBe(1.001)
})

it('asks nothing more while a slow link still carries the last question', async () => {
  let enCamino = false
  let preguntas = 0
  const escribir = async () => {
    // As browsers answer.
    if (enCamino) throw new Error('GATT operation already in progress.')
    enCamino = true
    preguntas++
    await new Promise(listo => setTimeout(listo, 450))
    enCamino = false
  }
  // recibir never answers, so the link stays open and only the questions matter.
  const linea = { escribir, recibir: () => new Promise<undefined>(() => {}), cerrar: async () => {} }
  instalarPlataforma({ ...plataforma, ble: { elegir: async () => undefined, conectar: async () => linea } })
  bascula.aplicarConfiguracion(leerConfigBascula({ tipo: 'ble', dispositivo: 'b1', protocolo: 'torrey' }))
  await pasar(2000)
  // Ticks that fall within the 450 ms of a question are skipped. A second question at once would
  // have thrown and left the state at "error".
  expect([bascula.estado, preguntas]).toEqual(['conectada', 4])
})
