/*
 * Drives the controller of the scale's settings through its fields and looks at what comes out:
 * stored preferences, notices, or the serial ports that are open. Each test starts with an empty
 * registry, a new test platform with two ports, and new preferences. Ports open and close in their
 * own time, so those checks wait for the expected state.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { digitoControl } from '#nav/keyboard/codigoBarras'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ControladorConfigBascula } from './ControladorConfigBascula'

let plataforma: PlataformaDePrueba

beforeEach(async () => {
  vaciarRegistro()
  plataforma = await plataformaDePrueba()
  instalarPlataforma(plataforma)
  plataforma.serie.conectados = ['COM3', 'COM4'].map(id => ({ id, nombre: id }))
  registrar('PreferenciasApp', new PreferenciasApp())
})

const guardada = () => buscar('PreferenciasApp').configBascula

it('stores what the fields say, and nothing odd', async () => {
  const c = new ControladorConfigBascula()
  c.elegirTipo('red')
  // The space makes the host wrong while the port is right, so the failure must name `host`.
  Object.assign(c.datos, { host: '192.168 1.50', puerto_tcp: '4001' })
  expect(await c.formulario.guardar()).toBeUndefined()
  expect(c.formulario.falla?.campo).toBe('host')
  // 70000 is above 65535. It must be refused as text, because the settings would quietly put 4001
  // in its place.
  Object.assign(c.datos, { host: '192.168.1.50', puerto_tcp: '70000' })
  expect(await c.formulario.guardar()).toBeUndefined()
  expect(c.formulario.falla?.campo).toBe('puerto_tcp')
  // An empty command becomes "P", and of the prefixes "21", "2x" and "21" a single "21" is left.
  Object.assign(c.datos, { puerto_tcp: '4002', comando: '', prefijos: '21; 2x, 21', modo: 'precio' })
  await c.formulario.guardar()
  expect(guardada()).toMatchObject({
    tipo: 'red',
    puerto_tcp: 4002,
    comando: 'P',
    etiqueta: { prefijos: ['21'], modo: 'precio', decimales: 2, digitos_plu: 5 },
  })
  c.alCerrar()
})

it('reads a label as the till would', () => {
  const c = new ControladorConfigBascula()
  // Prefix 20, article 00042, value 01250 and the control digit: the value is 1.250 kg by weight
  // and $12.50 by price.
  c.escribirCodigo(`200004201250${digitoControl('200004201250')}`)
  expect(c.resultadoEtiqueta).toBe('PLU 42 · 1.250 kg')
  c.formulario.cambiar('modo', 'precio')
  expect(c.resultadoEtiqueta).toBe('PLU 42 · $12.50')
  c.formulario.cambiar('prefijos', '21')
  expect(c.resultadoEtiqueta).toBe('No es etiqueta de báscula con esta configuración.')
})

it('keeps up to twelve containers, each once', () => {
  const c = new ControladorConfigBascula()
  const agregar = (nombre: string, kilos: string) => {
    c.escribirEnvase(nombre)
    c.escribirKilos(kilos)
    c.agregarEnvase()
  }
  agregar('Caja', '0')
  expect(avisos.banner?.mensaje).toContain('más de 0 y hasta 100 kg')
  // The comma counts as a decimal point. The thirteenth finds twelve others and is refused.
  for (let i = 1; i <= 13; i++) agregar(`Caja ${i}`, '0,35')
  expect(avisos.banner?.mensaje).toBe('Máximo 12 envases.')
  // No container weighs a ton.
  agregar('Caja 12', '1,250')
  // The list was full, yet "Caja 12" could change: its old entry is left out before counting, so
  // eleven others remain and the new one goes last.
  expect(c.datos.taras.map(({ kilos }) => kilos)).toEqual([...Array(11).fill(0.35), 1.25])
})

it('what was only tried is over once the page is left', async () => {
  const { serie } = plataforma
  await buscar('PreferenciasApp').cambiar({ configBascula: { tipo: 'serial', puerto_serial: 'COM3' } })
  const c = new ControladorConfigBascula()
  await vi.waitFor(() => expect([...serie.abiertos.keys()]).toEqual(['COM3']))
  c.usar({ id: 'COM4', nombre: 'COM4' })
  c.probar()
  await vi.waitFor(() => expect([...serie.abiertos.keys()]).toEqual(['COM4']))
  // The second press only stops the trial. The stored COM3 comes back with `alCerrar`, not before.
  c.probar()
  await vi.waitFor(() => expect(serie.abiertos.size).toBe(0))
  c.alCerrar()
  await vi.waitFor(() => expect([...serie.abiertos.keys()]).toEqual(['COM3']))
})

it('keeps a container that was written and not added, and saves nothing without one that it cannot read', async () => {
  const c = new ControladorConfigBascula()
  c.escribirEnvase('Cubeta')
  c.escribirKilos('muy pesada')
  expect(await c.formulario.guardar()).toBeUndefined()
  c.escribirKilos('0.35')
  await c.formulario.guardar()
  expect(guardada().taras).toEqual([{ nombre: 'Cubeta', kilos: 0.35 }])
  expect(c.envase).toBe('')
  c.alCerrar()
})
