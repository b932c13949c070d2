/*
 * Simulates a shop with two devices, a phone signed in as beto and an office as ana, that share
 * one cloud, and checks what each holds after changes that crossed. Each test gets a fresh shop
 * from abrirTienda, with one sheet both already know. The devices then write without syncing, and
 * alDia carries the changes across before both are compared. Where a test leaves out alDia, that
 * gap is the conflict being tested. A sheet opened with abrir is closed at the end through both
 * its edition and its control.
 */
import { expect, test, vi } from 'vitest'
import { anotar } from '#cloud/filas'
import { nuevoUuid } from '#data/database/ids'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'

// Each device brings the whole program along.
vi.setConfig({ testTimeout: 300_000 })

/** Each device has its own modules: what is imported here belongs to the one that was opened last. */
async function traer() {
  // Imported inside the function because an import at the top of the file would run once and give
  // both devices the same lists.
  const { clienteDeHoja, obtenerListaHojas, obtenerMaterialesHoja } = await import('./ListaHojas')
  const { obtenerListaUsuarios } = await import('#business/person/ListaUsuarios')
  const { ControlHoja } = await import('./sheet/ControlHoja')
  const { EdicionHoja, ponerCliente } = await import('./sheet/EdicionHoja')
  const { sinCobrar, textoMateriales } = await import('./sinCobrar')
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  // The lists load before anything else, so that the next step finds the users there and no test
  // reads a half-filled list.
  await Promise.all([hojas.carga, materiales.carga, obtenerListaUsuarios().carga])
  await obtenerListaUsuarios().anotarme()
  const { obtenerListaCitas } = await import('./ListaCitas')
  const { avisosDeCita } = await import('./agenda/recordatoriosCitas')
  const citas = obtenerListaCitas()
  await citas.carga
  return {
    citas,
    avisosDeCita,
    hojas,
    materiales,
    ControlHoja,
    EdicionHoja,
    ponerCliente,
    clienteDeHoja,
    sinCobrar,
    textoMateriales,
  }
}

/**
 * The price is text here, as the form's lines take it, while records saved directly take the
 * number 116. Each call makes a new clave, so lines from two devices are never the same line.
 */
const usado = (texto: string) => ({ clave: nuevoUuid(), cantidad: 1, precio: '116', texto })

type Abierta = ReturnType<Awaited<ReturnType<typeof abrirTienda>>['abrir']>

async function abrirTienda() {
  const tienda = nuevaTienda()
  const modulos = { hojas_trabajo: true }
  const telefono = await tienda.equipo({ usuario: 'beto', modulos, traer })
  const oficina = await tienda.equipo({ usuario: 'ana', modulos, traer })
  // Turns run one after another, not at once. What the office sends on turn 2 can reach the phone
  // on turn 3, what the phone makes of it can reach the office on turn 4, and turn 5 brings the
  // phone the last word. With fewer turns, a merged result could still be missing on one side.
  const alDia = async () => {
    for (const equipo of [telefono, oficina, telefono, oficina, telefono]) await equipo.sincronizar()
  }
  // The phone makes the sheet and a full round follows, so every test starts with the same id and
  // the same content on both devices.
  const { idUuid: id } = await telefono.hojas.guardar(telefono.hojas.nuevo({ titulo: 'Bomba' }))
  await alDia()
  // The control comes first because the edition is built on it. The spread copies own properties
  // only: f and alCerrar reach the tests because the edition carries them itself, and a method
  // moved to its prototype would be lost here. The control's own alCerrar stays apart, under
  // control.
  const abrir = (equipo: typeof telefono) => {
    const control = new equipo.ControlHoja(id)
    const edicion = new equipo.EdicionHoja(equipo.hojas.porUuid(id)!, {}, control)
    return { control, ...edicion }
  }
  return { telefono, oficina, alDia, id, abrir, nube: tienda.nube }
}

test('who opens a sheet is named on the other device, which can take it over', async () => {
  const { telefono, oficina, alDia, abrir } = await abrirTienda()
  const deBeto = abrir(telefono)
  // Opening writes the editor's name in the background. Without this wait, the round below could
  // run before there is a name to send.
  await expect.poll(() => telefono.hojas.todos[0]!.editor).not.toBe('')
  await alDia()
  const deAna = abrir(oficina)
  expect([deAna.control.ocupadaPor, deAna.f.puedeEditar]).toEqual(['beto', false])
  await deAna.control.tomar()
  await alDia()
  expect([deBeto.control.ocupadaPor, deBeto.f.puedeEditar, deAna.f.puedeEditar]).toEqual(['ana', false, true])
  deAna.control.alCerrar()
  deBeto.control.alCerrar()
})

test('what two write on one sheet without a line between them is all there, on both', async () => {
  const { telefono, oficina, alDia, id, abrir } = await abrirTienda()
  // Both open with no sync in between, so neither has heard of the other and both may write.
  const [beto, ana] = [abrir(telefono), abrir(oficina)]
  beto.f.cambiar('informe', '<p>Se cambió el sello</p>')
  beto.f.cambiar('observaciones', 'Gotea')
  beto.f.cambiar('firmaCliente', 'Luis')
  beto.f.cambiar('lineas', [usado('Sello')])
  ana.f.cambiar('informe', '<p>El cliente pide factura</p>')
  ana.f.cambiar('titulo', 'Bomba del patio')
  ana.f.cambiar('lineas', [usado('Visita')])
  expect([await beto.f.guardar(), await ana.f.guardar()].every(Boolean)).toBe(true)
  await alDia()
  for (const { hojas, materiales } of [telefono, oficina]) {
    const hoja = hojas.porUuid(id)!
    expect(hoja).toMatchObject({ titulo: 'Bomba del patio', observaciones: 'Gotea', firmaCliente: 'Luis' })
    expect(hoja.informe).toContain('Se cambió el sello')
    expect(hoja.informe).toContain('El cliente pide factura')
    // Sorted because the order of the two materials may differ between devices.
    expect(
      materiales
        .por('hoja', id)
        .map(({ descripcion }) => descripcion)
        .sort(),
    ).toEqual(['Sello', 'Visita'])
  }
  // Both still have it open, and see it all …
  expect(beto.f.datos).toMatchObject({ titulo: 'Bomba del patio' })
  // One line of his own and one that arrived from the office: the open form takes in the other's
  // line without being reopened.
  expect(beto.f.datos.lineas.length).toBe(2)
  // What arrives from elsewhere doesn't count as an unsaved change of his.
  expect(beto.f.tocado).toBe(false)
  // After the round only one of them can hold the sheet. Both take it again before the next sync,
  // so both can write once more.
  await Promise.all([beto.control.tomar(), ana.control.tomar()])
  // … so what they write next takes nothing away, on the same text either.
  beto.f.cambiar('informe', `${beto.f.datos.informe}<p>Se probó una hora</p>`)
  // He adds at the end and she at the beginning of the same merged text, so a plain overwrite
  // would lose one of the two.
  ana.f.cambiar('informe', `<p>Urgente</p>${ana.f.datos.informe}`)
  await Promise.all([beto.f.guardar(), ana.f.guardar()])
  await alDia()
  for (const texto of ['El cliente pide factura', 'Se cambió el sello', 'Se probó una hora', 'Urgente'])
    for (const { hojas } of [telefono, oficina]) expect(hojas.porUuid(id)!.informe).toContain(texto)
  for (const una of [beto, ana]) {
    una.alCerrar()
    una.control.alCerrar()
  }
})

test.each([
  ['notes', ({ f }: Abierta) => f.cambiar('observaciones', 'Gotea')],
  ['a material', ({ f }: Abierta) => f.cambiar('lineas', [usado('Sello')])],
])(
  'a sheet that the office deletes while a phone without a line has %s for it stays',
  async (_, trabajar) => {
    const { telefono, oficina, alDia, id, abrir } = await abrirTienda()
    const beto = abrir(telefono)
    await beto.control.tomar()
    trabajar(beto)
    await beto.f.guardar()
    await oficina.hojas.borrar([oficina.hojas.porUuid(id)!])
    // The office syncs first, so the deletion is already in the cloud when the phone's work
    // arrives.
    await oficina.sincronizar()
    await alDia()
    for (const { hojas, materiales } of [telefono, oficina]) {
      const { observaciones, persona } = hojas.porUuid(id)!
      // One check serves both cases. With notes, both sides read "Gotea"; with a material the
      // notes are empty, so both fall back to "Sello". A sheet that stayed deleted would already
      // fail on the line above.
      expect([observaciones || materiales.todos[0]!.descripcion, persona]).toEqual([
        beto.f.datos.observaciones || 'Sello',
        beto.f.datos.persona,
      ])
    }
    beto.alCerrar()
    beto.control.alCerrar()
  },
)

test.each([
  ['notes', ({ f }: Abierta) => f.cambiar('observaciones', 'Gotea')],
  ['a material', ({ f }: Abierta) => f.cambiar('lineas', [usado('Sello')])],
])('a sheet that an office without a line deletes while a phone adds %s to it stays', async (_, trabajar) => {
  const { telefono, oficina, alDia, id, abrir } = await abrirTienda()
  const beto = abrir(telefono)
  // The signature is shared before the deletion. Finding it at the end shows that the whole sheet
  // returns, not only the field written last.
  beto.f.cambiar('firmaCliente', 'Luis')
  await beto.f.guardar()
  await alDia()
  await oficina.hojas.borrar([oficina.hojas.porUuid(id)!])
  trabajar(beto)
  await beto.f.guardar()
  // The reverse of the test above: here the phone's change reaches the cloud before the deletion
  // does.
  await telefono.sincronizar()
  await alDia()
  for (const { hojas } of [telefono, oficina])
    expect(hojas.porUuid(id)).toMatchObject({
      firmaCliente: 'Luis',
      observaciones: beto.f.datos.observaciones,
    })
  beto.alCerrar()
  beto.control.alCerrar()
})

test('a sheet that a phone only has open can be deleted', async () => {
  const { telefono, oficina, alDia, id, abrir } = await abrirTienda()
  const { control, alCerrar } = abrir(telefono)
  // Opening and taking the sheet write to it too, but nothing is saved through the form, so this
  // must not count as work that keeps it.
  await control.tomar()
  await oficina.hojas.borrar([oficina.hojas.porUuid(id)!])
  await oficina.sincronizar()
  await alDia()
  expect([telefono.hojas.todos, oficina.hojas.todos]).toEqual([[], []])
  alCerrar()
  control.alCerrar()
})

test('whoever is typing while somebody else’s text arrives loses neither', async () => {
  const { telefono, oficina, alDia, id, abrir } = await abrirTienda()
  const [beto, ana] = [abrir(telefono), abrir(oficina)]
  beto.f.cambiar('observaciones', 'Gotea')
  await beto.f.guardar()
  // Left unsaved on purpose: "Gotea" is stored, and the longer text exists only in the form when
  // hers arrives.
  beto.f.cambiar('observaciones', 'Gotea, se')
  ana.f.cambiar('observaciones', 'Pide factura')
  await ana.f.guardar()
  await alDia()
  await beto.control.tomar()
  beto.f.cambiar('observaciones', 'Gotea, se apretó')
  await beto.f.guardar()
  await alDia()
  for (const { hojas } of [telefono, oficina]) {
    const { observaciones } = hojas.porUuid(id)!
    // Exactly two paragraphs, in either order: the earlier "Gotea" must not remain as a third
    // beside its longer version.
    expect(observaciones.split('\n\n').sort()).toEqual(['Gotea, se apretó', 'Pide factura'])
  }
  expect(beto.f.datos.observaciones).toContain('Pide factura')
  for (const una of [beto, ana]) {
    una.alCerrar()
    una.control.alCerrar()
  }
})

test('a material that a phone brings after the office has charged the sheet is told on both', async () => {
  const { telefono, oficina, alDia, id } = await abrirTienda()
  const usar = ({ materiales }: typeof telefono, descripcion: string) =>
    materiales.guardar(materiales.nuevo({ hoja: id, descripcion, cantidad: 1, precio: 116 }))
  await usar(oficina, 'Sello')
  const hoja = oficina.hojas.porUuid(id)!
  // Maps each charged material to its charged quantity: one "Sello" here. "Empaque" has no entry,
  // so it is the only one left to charge.
  const cobrados = JSON.stringify({ [oficina.materiales.todos[0]!.idUuid]: 1 })
  await oficina.hojas.guardar({ ...hoja, estado: 'CERRADA', venta: id, cobrados }, hoja)
  await usar(telefono, 'Empaque')
  await alDia()
  for (const { hojas, sinCobrar, textoMateriales } of [telefono, oficina])
    expect(textoMateriales(sinCobrar(hojas.porUuid(id)!))).toBe('1 × Empaque')
})

test('an appointment that two have moved is at one hour for both, and reminds of that one', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  const a = (hora: number) => new Date(2030, 0, 15, hora)
  const cita = await oficina.citas.guardar(oficina.citas.nuevo({ titulo: 'Visita', inicio: a(9) }))
  await alDia()
  const mover = ({ citas }: typeof telefono, hora: number) =>
    citas.guardar({ ...citas.porUuid(cita.idUuid)!, inicio: a(hora) }, citas.porUuid(cita.idUuid))
  // Both moves start from the nine o'clock version, since no round runs between them.
  await mover(telefono, 11)
  await mover(oficina, 16)
  await alDia()
  const [suyo, mio] = [telefono, oficina].map(({ citas, avisosDeCita }) =>
    avisosDeCita(citas.porUuid(cita.idUuid)!, a(8)).map(({ clave, momento }) => [clave, +momento]),
  )
  expect(suyo).toEqual(mio)
  // Either hour may win, so the test accepts 11 or 16, but not the original 9. The last reminder
  // is the one that falls on the hour itself.
  expect([+a(11), +a(16)]).toContain(suyo!.at(-1)![1])
  // Moved on one while the other cancels it: nobody is sent there.
  await mover(telefono, 18)
  const vista = oficina.citas.porUuid(cita.idUuid)!
  await oficina.citas.guardar({ ...vista, estado: 'CANCELADA' }, vista)
  await alDia()
  for (const { citas, avisosDeCita } of [telefono, oficina])
    expect(avisosDeCita(citas.porUuid(cita.idUuid)!, a(8))).toEqual([])
})

test('a sheet is for whom the cloud names, record or not, until he is taken off it', async () => {
  const { telefono, oficina, alDia, id, abrir, nube } = await abrirTienda()
  const deQuien = () =>
    [telefono, oficina].map(({ hojas, clienteDeHoja }) => clienteDeHoja(hojas.porUuid(id)!))
  // Writes straight into the cloud's store under the sheet's id, as if the change came from
  // neither device, and then brings both up to date.
  const nombrar = async (campos: object) => {
    anotar(nube.almacen, 'tienda', { tabla: 'crm_servicios', id, campos: { ...campos } })
    await alDia()
  }
  const { f, control, alCerrar } = abrir(telefono)
  const quitar = async () => {
    telefono.ponerCliente(f, '')
    await f.guardar()
    await alDia()
  }
  await nombrar({ nombre_cliente: 'Don Pepe' })
  expect(deQuien()).toEqual(['Don Pepe', 'Don Pepe'])
  await quitar()
  expect(deQuien()).toEqual(['PUBLICO GENERAL', 'PUBLICO GENERAL'])
  // One with a record, whose name the cloud goes on telling.
  await nombrar({ id_cliente: nuevoUuid(), nombre_cliente: 'Ana' })
  await quitar()
  // The cloud repeats the name without the record's id. Having been taken off must outweigh a name
  // that is merely told again.
  await nombrar({ nombre_cliente: 'Ana' })
  expect(deQuien()).toEqual(['PUBLICO GENERAL', 'PUBLICO GENERAL'])
  alCerrar()
  control.alCerrar()
})

test('materials that the cloud tells within their sheet are there, until somebody takes one off', async () => {
  const { telefono, oficina, alDia, id, nube } = await abrirTienda()
  // The ids are made once, so the second telling names the same two materials and not new ones.
  const dos = ['Cable', 'Bomba'].map(descripcion => ({ id: nuevoUuid(), descripcion, precio_unitario: 100 }))
  const contar = async () => {
    anotar(nube.almacen, 'tienda', { tabla: 'crm_servicios', id, campos: { materiales: dos } })
    await alDia()
    return [telefono, oficina].map(({ materiales }) => materiales.por('hoja', id).map(uno => uno.precio))
  }
  // A unit price of 100 in the cloud is read as 116 on the devices.
  expect(await contar()).toEqual([
    [116, 116],
    [116, 116],
  ])
  await telefono.materiales.borrar([telefono.materiales.porUuid(dos[0]!.id)!])
  // The cloud still tells both, yet only the one that wasn't deleted is there.
  expect(await contar()).toEqual([[116], [116]])
})
