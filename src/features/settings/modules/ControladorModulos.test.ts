/*
 * Runs the module switches against a test database and a real ServicioModulos, through the
 * controller and through `cambiarModulo`. Each test registers a service of its own, lays out just
 * the places that its modules need and empties that list at the end, because the places are shared
 * between tests. Dialogs and notices turn up later, so the tests wait for them in `navegador` and
 * `avisos` before they answer.
 */
import { expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { catalogoModulos } from '#nav/access/modulos'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ControladorModulos } from './ControladorModulos'
import { cambiarModulo } from './cambiarModulo'

it('brings the modules of the type back that is in force, and asks nothing where they all stand so', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  fijarLugares(['reportes', 'deudas'].map(modulo => ({ ruta: `/${modulo}`, modulo, pagina: vi.fn() })))
  await modulos.aplicarGiro('abarrotes')
  const controlador = new ControladorModulos()
  const suyos = modulos.interruptores
  await controlador.elegirGiro('abarrotes')
  // Nothing on top of the navigator means that no question was opened.
  expect(navegador.tope).toBeUndefined()

  // Flipping one switch makes the set differ from the type's own, so the same choice now has to
  // ask.
  await modulos.guardar({ ...suyos, reportes: !suyos.reportes })
  // Not awaited yet: it stays pending until the question is answered, so waiting here would block
  // the test for good.
  const elegido = controlador.elegirGiro('abarrotes')
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope, { interval: 1 }), true)
  await elegido
  expect(modulos.interruptores).toEqual(suyos)
  fijarLugares([])
})

it('names what went off with a module as far as a notice can hold it', async () => {
  await abrirBaseDePrueba()
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  // The modules that require 'productos' are looked up in the catalogue, so the test follows
  // changes to it.
  const suyos = catalogoModulos.filter(({ requiere = [] }) => requiere.includes('productos'))
  const todos = ['productos', ...suyos.map(({ clave }) => clave)]
  fijarLugares(todos.map(modulo => ({ ruta: `/${modulo}`, modulo, pagina: vi.fn() })))
  await modulos.guardar(Object.fromEntries(todos.map(clave => [clave, true])))
  // Clears older notices, or the wait below could pick up one of them.
  avisos.vaciar()
  await cambiarModulo('productos', false)
  const { mensaje } = await vi.waitUntil(() => avisos.banner, { interval: 1 })
  // Two are named and the rest counted: five dependants would give two titles and "y 3 más".
  expect(mensaje).toBe(`${suyos[0]!.titulo}, ${suyos[1]!.titulo} y ${suyos.length - 2} más`)
  fijarLugares([])
})

it('takes back what a switch has moved, and leaves what was switched since', async () => {
  await abrirBaseDePrueba()
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  fijarLugares(
    ['clientes', 'apartado', 'deudas'].map(modulo => ({ ruta: `/${modulo}`, modulo, pagina: vi.fn() })),
  )
  // 'apartado' goes off along with 'clientes', 'deudas' is switched off separately, and 'flota' is
  // off from the start and has to stay so.
  await modulos.guardar({ clientes: true, apartado: true, deudas: true, flota: false })
  await cambiarModulo('clientes', false)
  await cambiarModulo('deudas', false)
  expect(modulos).toMatchObject({
    interruptores: { clientes: false, apartado: false, deudas: false },
    apagadosCon: { clientes: ['apartado'] },
  })
  // The notice still offers to undo the first switch, although 'deudas' was switched after it.
  const deshacer = await vi.waitUntil(() => avisos.banner?.accion, { interval: 1 })
  await deshacer.alPresionar()
  expect(modulos.interruptores).toEqual({ clientes: true, apartado: true, deudas: false, flota: false })
  expect(modulos.apagadosCon).toEqual({})
  fijarLugares([])
})

it('brings back what needs two modules once the second of them is on again', async () => {
  await abrirBaseDePrueba()
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  const suyos = ['nueva_venta', 'clientes', 'agenda_crm', 'hojas_trabajo', 'reparto_domicilio']
  fijarLugares(suyos.map(modulo => ({ ruta: `/${modulo}`, modulo, pagina: vi.fn() })))
  const todos = Object.fromEntries(suyos.map(clave => [clave, true]))
  // Both orders are tried, because the dependants may return only with the second module,
  // whichever that is.
  for (const orden of [
    ['nueva_venta', 'clientes'],
    ['clientes', 'nueva_venta'],
  ]) {
    await modulos.guardar(todos)
    for (const clave of ['nueva_venta', 'clientes']) await cambiarModulo(clave, false)
    expect(Object.values(modulos.interruptores)).not.toContain(true)
    for (const clave of orden) await cambiarModulo(clave, true)
    // An empty `apagadosCon` shows that nothing is still waiting to be brought back.
    expect(modulos).toMatchObject({ interruptores: todos, apagadosCon: {} })
  }
  fijarLugares([])
})

it('gives a car park whose owner tried to sell goods its passes and rates back with its till', async () => {
  await abrirBaseDePrueba()
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  const suyos = [
    'nueva_venta',
    'cobro_estacionamiento',
    'pensiones_estacionamiento',
    'tarifas_estacionamiento',
  ]
  fijarLugares(suyos.map(modulo => ({ ruta: `/${modulo}`, modulo, pagina: vi.fn() })))
  await modulos.aplicarGiro('estacionamiento')
  const { interruptores } = modulos
  await cambiarModulo('nueva_venta', true)
  // Selling goods has put out all three car park modules.
  expect(suyos.filter(modulos.activo)).toEqual(['nueva_venta'])
  await cambiarModulo('cobro_estacionamiento', true)
  // One switch has to restore the whole set of the type, not just its own entry.
  expect(modulos.interruptores).toEqual(interruptores)
  fijarLugares([])
})
