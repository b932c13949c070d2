/*
 * Runs the time clock on a test base and checks when a press becomes an entry or an exit, whom a
 * PIN lets in, what the owner alone may correct and who stays in the lists. Presses come in two
 * ways: registrar takes a PIN and the present moment, anotar a moment the owner names. What came
 * of them is mostly read back as shifts through turnosDe.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { agregarVendedorLocal } from '#data/session/UsuariosLocales'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { RelojChecador } from './RelojChecador'
import { horasTrabajadas } from './turnos'

let reloj: RelojChecador
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('EstadoAcceso', new EstadoAcceso())
  // agregarEmpleado refuses whoever doesn't administer users, so without this role no test could
  // set up its employees.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  reloj = registrar('RelojChecador', new RelojChecador())
})

it('comes and goes by turns; two presses are one', async () => {
  const ana = await reloj.agregarEmpleado(' Ana ', '1234')
  // Both start before either has saved. registrar puts them in a queue, so the second finds a
  // press less than 60,000 ms old and gets that same record back.
  const [una, otra] = await Promise.all([reloj.registrar(ana, '1234'), reloj.registrar(ana, '1234')])
  expect([una.tipo, otra.idUuid]).toEqual(['entrada', una.idUuid])
  vi.setSystemTime(Date.now() + 8 * 3_600_000)
  expect((await reloj.registrar(ana, '1234')).tipo).toBe('salida')
  vi.useRealTimers()
  expect(reloj.checadas.todos).toHaveLength(2)
})

it('opens to nobody without his own PIN, nor by trying', async () => {
  const ana = await reloj.agregarEmpleado('Ana', '1234')
  const luis = await reloj.agregarEmpleado('Luis', '5678')
  await expect(reloj.registrar(ana, '5678')).rejects.toThrow('PIN incorrecto')
  // With Luis's PIN above these make five wrong ones for Ana, after which even her right one has
  // to wait. Luis still comes in: the wait is kept for each employee apart.
  for (const pin of ['0000', '0001', '0002', '0003']) await reloj.registrar(ana, pin).catch(() => {})
  await expect(reloj.registrar(ana, '1234')).rejects.toThrow('Espera')
  expect((await reloj.registrar(luis, '5678')).tipo).toBe('entrada')

  // From another till his name came along, his PIN didn't.
  const eva = await reloj.empleados.guardar(reloj.empleados.nuevo({ nombre: 'Eva' }))
  await expect(reloj.registrar(eva, '1234')).rejects.toThrow('aún no tiene PIN')
  // Unless she comes in here with one.
  await agregarVendedorLocal('eva', '2468')
  await expect(reloj.registrar(eva, '1234')).rejects.toThrow('PIN incorrecto')
  expect((await reloj.registrar(eva, '2468')).tipo).toBe('entrada')
  await reloj.empleados.guardar({ ...luis, oculto: true }, luis)
  // checar looks at the PIN before the list, so it takes his right PIN to get as far as this
  // refusal.
  await expect(reloj.registrar(luis, '5678')).rejects.toThrow('Ya no está')
})

it('lets only whoever runs the shop put right what was forgotten or pressed by mistake', async () => {
  const hace = (horas: number) => new Date(Date.now() - horas * 3_600_000)
  const luis = await reloj.agregarEmpleado('Luis', '5678')
  const horas = () => reloj.turnosDe(luis).map(({ salida, olvidada }) => (salida ? 'completo' : olvidada))
  // He came yesterday and forgot to say that he went; today he came and pressed once too often.
  await reloj.anotar(luis.idUuid, hace(30))
  await reloj.anotar(luis.idUuid, hace(5))
  const { tipo } = await reloj.anotar(luis.idUuid, hace(4))
  expect([tipo, horas()]).toEqual(['salida', ['completo', true]])
  // Nine hours after the entry of 30 hours ago, which is still open at that moment: so this
  // becomes its exit, though later presses exist.
  expect((await reloj.anotar(luis.idUuid, hace(21))).tipo).toBe('salida')
  await reloj.quitar([reloj.turnosDe(luis)[0]!.salida!])
  // Newest first: today's shift is open again but not yet forgotten, yesterday's is whole.
  expect(horas()).toEqual([false, 'completo'])
  await expect(reloj.anotar(luis.idUuid, hace(-1))).rejects.toThrow('aún no llega')

  buscar('RolActual').fijarRol('VENDEDOR')
  await expect(reloj.anotar(luis.idUuid, hace(1))).rejects.toThrow('dueño')
  await expect(reloj.quitar(reloj.checadas.todos)).rejects.toThrow('dueño')
  await expect(reloj.cambiarPin(luis, '1111')).rejects.toThrow('dueño')
})

it.each([
  ['he came', 0],
  ['he went to eat', 1],
  ['he was back', 2],
  ['he went', 3],
])(
  'has all hours of a day again once the owner notes that %s, or takes away what was pressed too often',
  async (_, olvidada) => {
    // Given back even when an expectation fails; otherwise later tests would run in 2027.
    onTestFinished(() => void vi.useRealTimers())
    const luis = await reloj.agregarEmpleado('Luis', '5678')
    const dia = [9, 14, 15, 18].map(hora => new Date(2027, 0, 4, hora))
    for (const [i, momento] of dia.entries()) {
      // Without 14:00 the press at 15:00 counts as an exit and 18:00 as an entry. Noting 14:00
      // turns both round: 9 to 14 and 15 to 18 make 5 + 3 = 8 hours.
      if (i === olvidada) continue
      vi.setSystemTime(momento)
      await reloj.registrar(luis, '5678')
    }
    // The next day, since anotar refuses an hour that is still to come.
    vi.setSystemTime(new Date(2027, 0, 5, 12))
    const horas = () => horasTrabajadas(reloj.turnosDe(luis))
    const antes = horas()
    const anotada = await reloj.anotar(luis.idUuid, dia[olvidada]!)
    expect(horas()).toBe(8)
    await reloj.quitar([anotada])
    expect(horas()).toBe(antes)
  },
)

it('knows whoever comes back to work', async () => {
  const ana = await reloj.agregarEmpleado('Ana', '1234')
  await reloj.registrar(ana, '1234')
  await expect(reloj.agregarEmpleado('ana ', '1111')).rejects.toThrow('Ya hay alguien')
  await reloj.darDeBaja(ana)
  await expect(reloj.registrar(ana, '1234')).rejects.toThrow('Ya no está')
  // The hidden record is taken up again with its id, hence one shift from before and one employee,
  // not two.
  const otraVez = await reloj.agregarEmpleado('Ana', '4321')
  expect([reloj.turnosDe(otraVez).length, reloj.empleados.activos.length]).toEqual([1, 1])
})

it('names nobody who was dismissed from the shop', async () => {
  const nombres = () => reloj.plantilla.map(({ nombre }) => nombre)
  await reloj.agregarEmpleado('Ana', '1234')
  await reloj.agregarEmpleado('Luis', '5678')
  const ana = { usuario: 'ana', nombre: 'ANA', activo: true }
  await obtenerListaUsuarios().anotar([ana])
  expect(nombres()).toEqual(['Ana', 'Luis'])
  // Only the user changes; Ana's employee record is untouched, and plantilla leaves her out by
  // name alone.
  await obtenerListaUsuarios().anotar([{ ...ana, activo: false }])
  expect(nombres()).toEqual(['Luis'])
  // Another one of that name would be in no list either: whoever adds her reads so.
  await expect(reloj.agregarEmpleado(' Ana', '4321')).rejects.toThrow('apellido')
  await reloj.agregarEmpleado('Ana Ruiz', '4321')
  expect(nombres()).toEqual(['Ana Ruiz', 'Luis'])
})
