/*
 * Runs the wizard's controller without any screen, against a test database and newly registered
 * services. Each test starts on an empty device; the first one reopens the same folder halfway, so
 * that what it then reads must have been stored. The tests cover the way through the steps,
 * skipping, reopening, leaving with unsaved data, and suggestions that arrive late. `tienda` is
 * shared and replaced at each opening, and services are looked up through the registry afterwards.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { interruptoresPorGiro } from '#nav/access/modulos'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import type { ArticuloSugerido } from '../articulosSugeridos'
import { importarCatalogoInicial } from '../importarCatalogoInicial'
import { ControladorAsistente } from './ControladorAsistente'

/**
 * Kept outside `abrir` because the first test needs the folder and the permissions of the device
 * that is open.
 */
let tienda: Awaited<ReturnType<typeof abrirBaseDePrueba>>

/**
 * With a folder it acts as a restart: same storage, new service objects. The database is opened
 * before the services are made, and the product list is awaited so that `nombres` doesn't read it
 * half loaded.
 */
async function abrir(carpeta?: string) {
  tienda = await abrirBaseDePrueba({ carpeta })
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('ServicioModulos', new ServicioModulos())
  await registrar('ListaArticulos', new ListaArticulos()).carga
}
// The arrow matters: Vitest hands its test context to the hook, and `abrir` would take that for a
// folder.
beforeEach(() => abrir())

/**
 * The blanks around the name are deliberate: the first test expects it back without them. All five
 * fields are filled, enough to pass the check in `continuarBienvenida`.
 */
function llenar(asistente: ControladorAsistente) {
  asistente.cambiarDato('nombre', ' Ferretería Ruiz ')
  asistente.cambiarDato('direccion', 'Calle 5')
  asistente.cambiarDato('telefono', '5512345678')
  asistente.cambiarDato('telefonoDueno', '5587654321')
  asistente.cambiarDato('correoDueno', 'ana@correo.mx')
}
/**
 * Asks the registry at each call, so that after a reopening it reads the new list and not the one
 * before.
 */
const nombres = () => buscar('ListaArticulos').todos.map(({ nombre }) => nombre)

it('makes a hardware shop out of an empty device', async () => {
  expect(requiereAsistenteInicial()).toBe(true)
  const asistente = new ControladorAsistente()
  // The terms aren't accepted yet, so this does nothing, and the step stays 1.
  asistente.continuarBienvenida()
  expect(asistente.paso).toBe(1)
  // True means that the step back was dealt with inside the wizard: on a first run nobody gets out
  // before accepting the terms.
  expect(asistente.retroceder()).toBe(true)
  asistente.alternarTerminos()
  asistente.continuarBienvenida()
  expect([asistente.paso, asistente.errorDatos?.campo]).toEqual([1, 'nombre'])
  llenar(asistente)
  asistente.continuarBienvenida()
  expect(asistente.paso).toBe(2)
  // The type comes before the module and the product, because choosing a type resets both
  // selections.
  asistente.seleccionarGiro('ferreteria')
  asistente.elegirModulo('flota', true)
  // All suggestions start out selected. Dropping the first of eight leaves the seven that are
  // imported.
  asistente.elegirArticulo(asistente.articulos[0]!, false)
  await asistente.aplicar()
  expect([asistente.paso, asistente.productosImportados]).toEqual([4, 7])

  await abrir(tienda.plataforma.carpeta)
  expect(nombres()).toHaveLength(7)
  expect(nombres()).toContain('DISCO CORTE METAL 4-1/2"')
  expect(nombres()).not.toContain('CEMENTO GRIS 50 KG')
  const { giro, interruptores } = buscar('ServicioModulos')
  expect([giro, interruptores]).toEqual([
    'ferreteria',
    { ...interruptoresPorGiro('ferreteria'), flota: true },
  ])
  expect(buscar('PreferenciasApp')).toMatchObject({
    empresaNombre: 'Ferretería Ruiz',
    empresaTelefono: '5512345678',
  })
  expect(requiereAsistenteInicial()).toBe(false)

  // Once more: everything is where it was, and nothing comes twice, whatever this device allows by now.
  await buscar('ServicioModulos').guardar({ ...interruptores, monitoreo: true })
  // Monitoring is on already, so `conPermisos` doesn't ask again and leaves it on despite the
  // refusal.
  tienda.plataforma.permisos.estados.ubicacionSiempre = 'negado'
  const otra = new ControladorAsistente({ reabrir: true })
  expect(otra).toMatchObject({
    giro: 'ferreteria',
    terminosAceptados: true,
    catalogoActivo: false,
    datos: { nombre: 'Ferretería Ruiz', telefonoDueno: '5587654321', correoDueno: 'ana@correo.mx' },
  })
  // Another type clears the modules switched by hand; returning to the former one copies the
  // stored switches again, so `flota` and `monitoreo` survive the detour.
  otra.seleccionarGiro('ropa')
  otra.seleccionarGiro('ferreteria')
  otra.alternarCatalogo()
  // All eight suggestions are selected again. Seven exist already, so one is imported and the
  // total becomes 8.
  await otra.aplicar()
  expect([otra.productosImportados, nombres().length]).toEqual([1, 8])
  expect(['flota', 'monitoreo'].map(buscar('ServicioModulos').activo)).toEqual([true, true])
})

it('starts with the essentials when it is skipped, and changes no module when it was only looked at', async () => {
  const asistente = new ControladorAsistente()
  expect(await asistente.omitir()).toBe(false)
  asistente.alternarTerminos()
  // Skipping disregards this choice: the shop gets the type `otro`, its modules and no products.
  asistente.seleccionarGiro('ferreteria')
  expect(await asistente.omitir()).toBe(true)
  const modulos = buscar('ServicioModulos')
  expect([modulos.giro, modulos.interruptores, nombres()]).toEqual(['otro', interruptoresPorGiro('otro'), []])

  await modulos.guardar({ ...modulos.interruptores, flota: true })
  // Nobody says that it is set up already where its address was opened.
  const otra = new ControladorAsistente()
  // No terms to tick this time: the first skip stored their acceptance.
  otra.cambiarDato('nombre', 'Ferretería Ruiz')
  expect(await otra.omitir()).toBe(true)
  expect(modulos.activo('flota')).toBe(true)
  expect(buscar('PreferenciasApp').empresaNombre).toBe('Ferretería Ruiz')
})

it('offers a shop with goods of its own no others unasked', async () => {
  expect(new ControladorAsistente({ reabrir: true }).catalogoActivo).toBe(true)
  // One product of its own is enough to switch the starting catalogue off.
  await importarCatalogoInicial([{ nombre: 'Martillo', unidad: 'pza', tasaIva: '16' }])
  expect(new ControladorAsistente({ reabrir: true }).catalogoActivo).toBe(false)
})

it('asks whoever leaves with something typed what becomes of it, and nobody else', async () => {
  const asistente = new ControladorAsistente({ reabrir: true })
  expect(asistente.tieneSinGuardar()).toBe(false)
  llenar(asistente)
  expect(asistente.tieneSinGuardar()).toBe(true)
  const responder = async (respuesta?: string) => {
    // Not awaited here: `dejar` ends only once its dialog is answered, which the next line does.
    const sale = asistente.dejar()
    navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope, { timeout: 20_000 }), respuesta)
    return sale
  }
  // Closing the dialog without an answer means staying; `salir` leaves and saves nothing.
  expect([await responder(), await responder('salir')]).toEqual([false, true])
  expect(buscar('PreferenciasApp').empresaDireccion).toBe('')
  expect(await responder('guardar')).toBe(true)
  expect(buscar('PreferenciasApp').empresaDireccion).toBe('Calle 5')
})

it('takes suggestions that come late only while nobody has touched the list', async () => {
  // One entry for each download begun, in order. The constructor selects a type itself, so index 0
  // is taken before the test chooses anything.
  const respuestas: ((articulos: ArticuloSugerido[]) => void)[] = []
  const asistente = new ControladorAsistente({
    descargar: () => new Promise(cumplir => respuestas.push(cumplir)),
  })
  const contestar = async (cual: number, nombre: string) => {
    respuestas[cual]?.([{ nombre, unidad: 'pza', tasaIva: '16' }])
    // A timer turn lets the pending promise callbacks run before the list is looked at.
    await new Promise(cumplir => setTimeout(cumplir))
  }
  const primero = () => asistente.articulos[0]?.nombre

  asistente.seleccionarGiro('ropa')
  // An answer to the superseded request: it changes neither the list nor the loading flag, which
  // now belongs to request 1.
  await contestar(0, 'Abarrote')
  expect([primero(), asistente.catalogoCargando]).toEqual(['Playera básica', true])
  await contestar(1, 'Sombrero')
  expect([primero(), asistente.seleccion.size, asistente.catalogoCargando]).toEqual(['Sombrero', 1, false])

  asistente.seleccionarGiro('papeleria')
  // Deselecting everything counts as touching the list, so the late answer is dropped: four
  // products of our own stay, none selected.
  asistente.elegirTodos(false)
  await contestar(2, 'Tijeras')
  expect([asistente.articulos.length, asistente.seleccion.size]).toEqual([4, 0])
})
