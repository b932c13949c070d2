/*
 * Tests the shop's vehicle catalogue from form to search against a test database: validation of
 * years, one record per vehicle, hidden ones coming back, preset lists, and the year kept when a
 * sale changes vehicles. The tests write through the same forms and functions that the screens
 * use, without drawing any. Each starts from its own database and an administrator's role, and the
 * helper llenar fills in and saves a new vehicle in one step.
 */
import { beforeEach, expect, it } from 'vitest'
import { leerVehiculoVenta } from '#business/document/VehiculoVenta'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { agregarDePrelista } from './aplicarPrelista'
import { CatalogoVehicular } from './CatalogoVehicular'
import { nuevoFormularioVehiculo } from './editarVehiculo'
import { nuevoFormulario, ponerVehiculo } from './elegirVehiculo'
import { prelistaDe } from './prelistas'

// The database comes first and the role after it, before each test, so no vehicle of one test
// counts as a duplicate in the next.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
})

const lista = () => obtenerRefacciones().vehiculos
/**
 * Saves a new vehicle from a few fields and answers both the record and the field at fault. Make
 * and model are in small letters and with spaces on purpose, to see them tidied up. The last year
 * is cleared first, as a new form would otherwise begin with 2026 and no test could enter a single
 * year.
 */
const llenar = async (campos: object) => {
  const formulario = nuevoFormularioVehiculo(undefined)
  formulario.datos.anioHasta = ''
  Object.assign(formulario.datos, { marca: 'nissan', modelo: ' versa ', ...campos })
  const vehiculo = await formulario.guardar()
  return { vehiculo, campo: formulario.falla?.campo }
}

it('takes one year for all, and refuses years that no vehicle has', async () => {
  await lista().carga
  expect(await llenar({ anioDesde: '2015' })).toMatchObject({
    vehiculo: { marca: 'NISSAN', modelo: 'VERSA', anioDesde: 2015, anioHasta: 2015 },
  })
  // In turn: a model of blanks, no first year, a year just below the 1950 where the range begins,
  // and a last year before the first.
  const malos = [
    { modelo: ' ' },
    { anioDesde: '' },
    { anioDesde: '1949' },
    { anioDesde: '2015', anioHasta: '2014' },
  ]
  // They can run at once, as each has its own form and all are refused before anything is written.
  const faltas = await Promise.all(malos.map(llenar))
  expect(faltas.map(({ campo }) => campo)).toEqual(['modelo', 'anioDesde', 'anioDesde', 'anioHasta'])
})

it('begins a new one with the years of most cars, and offers the newest of one model first', async () => {
  await lista().carga
  const nuevo = (modelo: string) => nuevoFormularioVehiculo(undefined, { marca: 'NISSAN', modelo })
  await nuevo('VERSA').guardar()
  // One after the other, each with a single year beside the usual 2016 to 2026.
  for (const anioDesde of ['2012', '2020']) await llenar({ anioDesde })
  await nuevo('MARCH').guardar()
  // Models go by name, and within VERSA the later first year leads: 2020, 2016, 2012.
  expect(lista().activos.map(({ modelo, anioDesde, anioHasta }) => [modelo, anioDesde, anioHasta])).toEqual([
    ['MARCH', 2016, 2026],
    ['VERSA', 2020, 2020],
    ['VERSA', 2016, 2026],
    ['VERSA', 2012, 2012],
  ])
})

it('keeps one vehicle of each, and brings back a hidden one for the parts that name it', async () => {
  const { idUuid } = (await llenar({ anioDesde: '2015' })).vehiculo!
  // The same make, model, years and engine again: nothing is saved, and the model is marked.
  expect(await llenar({ anioDesde: '2015' })).toEqual({ campo: 'modelo' })
  const versa = lista().porUuid(idUuid)!
  await lista().guardar({ ...versa, oculto: true }, versa)
  // Whoever makes another one the same looks for it in vain.
  const { vehiculo: otro } = await llenar({ anioDesde: '2016' })
  // This form edits an existing vehicle, so the hidden twin isn't brought back but reported.
  // Reviving it here would leave two records for the one being edited.
  const edicion = nuevoFormularioVehiculo(otro)
  Object.assign(edicion.datos, { anioDesde: '2015', anioHasta: '2015' })
  await edicion.guardar()
  expect(edicion.falla?.mensaje).toContain('entre los ocultos')
  await lista().borrar([otro!])
  // With the other one gone, entering the vehicle as new brings back the hidden record under its
  // old UUID, and the catalogue still holds one.
  expect(await llenar({ anioDesde: '2015' })).toMatchObject({ vehiculo: { idUuid, oculto: false } })
  expect(lista().todos).toHaveLength(1)
})

it('adds of a preset list what is missing, and changes no vehicle that somebody has edited', async () => {
  const [versa, otro, ...motos] = [...prelistaDe('auto_camioneta').slice(0, 2), ...prelistaDe('moto')]
  await lista().carga
  expect(await agregarDePrelista([versa!])).toBe(1)
  const editado = { ...versa!, motor: '1.6L' }
  await lista().guardar(editado, versa)
  // Without the preset's UUID, this copy can be recognised just by its key. The edited versa is
  // the opposite case: its engine has changed, but its UUID still tells.
  const { idUuid: _, ...datos } = otro!
  await lista().guardar(lista().nuevo({ ...datos, versionSubmodelo: 'A MANO' }))
  expect(await agregarDePrelista([versa!, otro!, ...motos])).toBe(26)
  expect(lista().porUuid(versa!.idUuid)).toEqual(editado)
  // A second run finds all of them there and writes none.
  expect(await agregarDePrelista(motos)).toBe(0)
})

it.each([
  ['crv', ['CR-V', 'CR-V']],
  ['f150', ['F-150 / LOBO']],
  ['mazda3 2016', ['MAZDA 3']],
  ['versa 2015 1.6', ['VERSA']],
])('finds "%s" in the list as people write it', async (texto, modelos) => {
  await agregarDePrelista(prelistaDe('auto_camioneta'))
  const { lista } = new CatalogoVehicular()
  lista.buscar(texto)
  // Compares the whole result, so a vehicle too many fails as well as one missing.
  expect(lista.visibles.map(({ modelo }) => modelo)).toEqual(modelos)
})

// Model chosen next, year typed, year that is left. The Tsuru covers 1992 to 2017, the Versa 2012
// to 2019. 2004 came from the Tsuru, so it goes when the Versa is chosen and stays with the Tsuru.
// 2020 differs from the year of the sale, so it counts as typed and stays, even outside the
// Versa's years.
it.each([
  ['VERSA', '2004', ''],
  ['TSURU', '2004', '2004'],
  ['VERSA', '2020', '2020'],
])(
  'for the customer’s next car, a %s, no part is judged by the year of the one before',
  async (modelo, anio, queda) => {
    await lista().carga
    const tsuru = (await llenar({ modelo: 'tsuru', anioDesde: '1992', anioHasta: '2017' })).vehiculo!
    const versa = (await llenar({ anioDesde: '2012', anioHasta: '2019' })).vehiculo!
    const actual = leerVehiculoVenta({ idVehiculo: tsuru.idUuid, anio: 2004 })
    const de = nuevoFormulario(actual)
    // What somebody has typed himself is his.
    de.cambiar('anio', anio)
    ponerVehiculo(de, modelo === 'VERSA' ? versa : tsuru, actual)
    expect(de.datos.anio).toBe(queda)
  },
)

it('shows a new one also where it became another kind than the page shows', async () => {
  await lista().carga
  const catalogo = new CatalogoVehicular()
  catalogo.lista.buscar('cascadia')
  const { vehiculo } = await llenar({ segmento: 'pesado', modelo: 'T680', anioDesde: '2015' })
  // The T680 is a heavy vehicle and doesn't match "cascadia", so neither the segment nor the
  // search may keep it out of view.
  catalogo.mostrar(vehiculo!)
  expect(catalogo.lista.visibles).toEqual([vehiculo])
})
