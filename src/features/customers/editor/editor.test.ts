/*
 * Tests the customer editor together with its list, its service and a test database, without
 * drawing anything. Before each test the base is opened anew and the user is an administrator;
 * tests about consent register a seller before they open the editor. Dialogs are answered through
 * `navegador`: the action is started without waiting, the top entry is closed with an answer, and
 * then the action is awaited. Awaiting it sooner would hang, as nobody would close the dialog. The
 * remaining tests call plain functions for checks, titles and place names.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { leerCliente } from '#business/customer/Cliente'
import { cargarPerfilTaller } from '#business/customer/ListaPerfilesTaller'
import { SIN_PERFIL } from '#business/customer/PerfilTallerCliente'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ListaClientes } from '../ListaClientes'
import { ServicioClientes } from '../ServicioClientes'
import { separarTituloDeNombre } from '../titulos'
import { ControladorEditorCliente } from './ControladorEditorCliente'
import { type DatosEditorCliente, datosDeCliente, revisarEditorCliente } from './datosEditor'
import { nombreDeSitio } from './nombreDeSitio'

let lista: ListaClientes
let servicio: ServicioClientes

beforeEach(async () => {
  await abrirBaseDePrueba()
  // An administrator can change limits and price levels without a dialog, so tests that aren't
  // about consent needn't answer one.
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  // The present switches are spread first, so that turning on price levels leaves the other
  // modules as they were.
  await modulos.guardar({ ...modulos.interruptores, niveles_precio_cliente: true })
  lista = registrar('ListaClientes', new ListaClientes())
  servicio = registrar('ServicioClientes', new ServicioClientes())
  // Without this wait a test could count or look up customers before the list has loaded.
  await lista.carga
})

/**
 * The form appears some time after the constructor returns, so it is polled for. Called without
 * arguments, this opens the editor for a new customer.
 */
const abrir = async (...cliente: ConstructorParameters<typeof ControladorEditorCliente>) => {
  const editor = new ControladorEditorCliente(...cliente)
  await expect.poll(() => editor.formulario).toBeTruthy()
  return { editor, f: editor.formulario! }
}

const vacio = datosDeCliente(leerCliente({}), SIN_PERFIL)

// The second value is the field of the first fault, or undefined where there is none.
it.each<[Partial<DatosEditorCliente>, keyof DatosEditorCliente | undefined]>([
  [{}, undefined],
  [{ alias: ' ', titulo: 'Ing.' }, 'alias'],
  [{ telefono: '222123456' }, 'telefono'],
  [{ credito: 'mucho' }, 'credito'],
  [{ rfc: 'aaa010101aa' }, 'rfc'],
  [{ rfc: 'aaa010101aaa' }, undefined],
  [{ regimenFiscal: '999' }, 'regimenFiscal'],
  [{ regimenFiscal: '616', usoCfdi: 'G03' }, 'usoCfdi'],
  [{ email: 'ana@correo' }, 'email'],
  [{ email: 'ana@correo.mx' }, undefined],
  [{ rfc: 'XAXX010101000', nombreFacturacion: 'JUAN PEREZ' }, 'rfc'],
  // Of several faults the first one is told.
  [{ rfc: 'X', codigoPostalFiscal: '1' }, 'rfc'],
])('checks %o', (datos, campo) => {
  // The alias stands before the case's own data, so that a case can replace it: the one with a
  // blank alias does, and fails for it.
  expect(revisarEditorCliente({ ...vacio, alias: 'ANA', ...datos })?.campo).toBe(campo)
})

// The word must end at a point: SECRETARIADO merely begins like a title, and ING lacks the point.
it.each([
  ['LIC. JUAN PEREZ', 'Lic.', 'JUAN PEREZ'],
  ['SECRETARIA. ANA', 'Secretaria', 'ANA'],
  ['SECRETARIADO TÉCNICO', '', 'SECRETARIADO TÉCNICO'],
  ['ING JUAN', '', 'ING JUAN'],
])('%s has the title %j', (texto, titulo, nombre) =>
  expect(separarTituloDeNombre(texto)).toEqual({ titulo, nombre }),
)

it('saves what was changed, with the fleet, and leaves an untouched profile alone', async () => {
  // Eleven digits beginning with 1 are taken apart into a country and ten digits, and saving must
  // put the same number together again.
  const ana = await servicio.crearClienteLocal({ aliasCliente: 'Ana Ruiz', telefonoCliente: '15551234567' })
  const { editor, f } = await abrir(ana)
  expect(f.datos).toMatchObject({ pais: 'usa', telefono: '5551234567' })
  f.cambiar('rfc', 'aaa010101aaa')
  // The form shows ANA RUIZ, yet the stored "Ana Ruiz" survives: a field that wasn't touched isn't
  // written back in capitals.
  expect(await f.guardar()).toMatchObject({
    rfcCliente: 'AAA010101AAA',
    telefonoCliente: '15551234567',
    aliasCliente: 'Ana Ruiz',
  })
  expect(await cargarPerfilTaller(ana.idCliente)).toMatchObject(SIN_PERFIL)

  f.cambiar('nivelPrecio', 'mayoreo')
  f.cambiar('diasCredito', 30)
  // A year and a blank plate don't make a vehicle.
  expect(editor.agregarVehiculo({ marca: '', modelo: '', anio: '2019', placas: ' ' })).toBe(false)
  // "20X5" is no year, but the vehicle is taken all the same, with `anio` left undefined. The
  // other texts are trimmed and put in capitals.
  expect(editor.agregarVehiculo({ marca: ' Nissan', modelo: 'NP300', anio: '20X5', placas: 'abc-1' })).toBe(
    true,
  )
  await f.guardar()
  expect(await cargarPerfilTaller(ana.idCliente)).toMatchObject({
    esTaller: true,
    diasCredito: 30,
    vehiculos: [{ aliasUnidad: 'NISSAN NP300', placa: 'ABC-1', anio: undefined }],
  })
})

it('keeps the limit of a seller who asked nobody, saves the rest, and says so', async () => {
  const ana = await servicio.crearClienteLocal({ aliasCliente: 'ANA', creditoCliente: 500 })
  // The customer was created before the change of role, so the limit of 500 is already in place
  // when the seller's rules apply.
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('VENDEDOR'))
  const { editor, f } = await abrir(ana)
  f.cambiar('credito', '5,000')
  f.cambiar('direccion', 'Calle 5')
  // Saving goes through although the limit was not agreed to: the address is written, the 5,000 is
  // dropped and 500 stays.
  expect(await f.guardar()).toMatchObject({ creditoCliente: 500, direccionCliente: 'CALLE 5' })
  // The notice is a step of its own, called after the save.
  editor.avisarGuardado()
  await expect.poll(() => avisos.banner?.titulo).toBe('El crédito sigue en $500.00')
})

it('a limit that was agreed to is saved at once, and nothing is left to save', async () => {
  const ana = await servicio.crearClienteLocal({ aliasCliente: 'ANA', creditoCliente: 500 })
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('VENDEDOR'))
  const { editor, f } = await abrir(ana)
  f.cambiar('credito', '5,000')
  const pedido = editor.solicitarCambioCredito()
  // `true` is the consent given in the dialog.
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), true)
  await pedido
  expect(lista.porUuid(ana.idUuid)?.creditoCliente).toBe(5000)
  // The form takes over the limit as stored, "5000" for the typed "5,000", and counts as
  // untouched, so it won't be saved a second time.
  expect([f.datos.credito, f.tocado]).toEqual(['5000', false])
})

it('asks nobody to agree to a limit that can’t be read: it would be none', async () => {
  const ana = await servicio.crearClienteLocal({ aliasCliente: 'ANA', creditoCliente: 500 })
  const { editor, f } = await abrir(ana)
  // The first is no number and the second is below zero. No dialog is answered here: if one
  // opened, the wait would never end.
  for (const tecleado of ['5 mil', '-200']) {
    f.cambiar('credito', tecleado)
    await editor.solicitarCambioCredito()
    expect([f.falla?.campo, lista.porUuid(ana.idUuid)?.creditoCliente]).toEqual(['credito', 500])
  }
})

it('gives nobody the prices of a workshop unless somebody agrees: a seller could keep the difference', async () => {
  const ana = await servicio.crearClienteLocal({ aliasCliente: 'ANA' })
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('VENDEDOR'))
  const { f } = await abrir(ana)
  const nivel = async () => (await cargarPerfilTaller(ana.idCliente)).nivelPrecio
  f.cambiar('nivelPrecio', 'flotilla')
  // The refusal comes first: nothing is saved and the stored level stays `publico`. The form keeps
  // `flotilla`, so the second round saves the same change without choosing it again.
  for (const [permitido, queda] of [
    [false, 'publico'],
    [true, 'flotilla'],
  ] as const) {
    const guardado = f.guardar()
    navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), permitido)
    expect([Boolean(await guardado), await nivel()]).toEqual([permitido, queda])
  }
  const perfil = { ...SIN_PERFIL, descuentoFijoPct: 50 }
  // This goes straight to the service, past the form: a discount without consent must be refused
  // there too.
  await expect(servicio.guardarCliente(ana, {}, { perfil })).rejects.toThrow('requiere autorización')
})

it('asks before somebody is in the list twice, with two limits and two debts', async () => {
  const lupe = await servicio.crearClienteLocal({ aliasCliente: 'DOÑA LUPE', telefonoCliente: '2221234567' })
  // `quien` is the answer to the dialog: the customer who is already listed, 'nuevo' to add
  // another one anyway, or nothing when it is closed. The result is the number of customers and
  // the field at fault.
  const guardar = async (datos: Partial<DatosEditorCliente>, quien?: typeof lupe | 'nuevo') => {
    const { f } = await abrir()
    // The casts serve the type checker alone; the values used below are texts.
    for (const [campo, valor] of Object.entries(datos)) f.cambiar(campo as 'alias', valor as string)
    const guardado = f.guardar()
    navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), quien)
    await guardado
    return [lista.todos.length, f.falla?.campo]
  }
  // Neither accents nor capitals keep the two apart: "dona lupe" is found to be DOÑA LUPE. In the
  // next case the alias differs and the phone gives her away.
  expect(await guardar({ alias: 'dona lupe' }, lupe)).toEqual([1, 'alias'])
  expect(await guardar({ alias: 'Lupita', telefono: '2221234567' }, lupe)).toEqual([1, 'alias'])
  // Closing the dialog without an answer saves nothing and marks no field.
  expect(await guardar({ alias: 'dona lupe' })).toEqual([1, undefined])
  // Who was hidden is where the user is sent to look for him.
  await servicio.ocultarClientes(lista.todos, {} as Permiso<'acc.clientes.eliminar'>)
  expect(await guardar({ alias: 'dona lupe' }, lista.todos[0])).toEqual([1, 'alias'])
  // Everyone had been hidden, so the one customer to choose from shows that picking her in the
  // dialog brought her back.
  expect(servicio.paraElegir).toHaveLength(1)
  // A name is compared with the aliases too, and 'nuevo' is the one answer here that lets the list
  // grow to two.
  expect(await guardar({ nombre: 'Doña Lupe' }, 'nuevo')).toEqual([2, undefined])
})

it('calls a place that nobody named by its address', () => {
  // Spaces at the ends are dropped, and an empty address becomes "Sitio". Sixty characters stay
  // whole; seventy are cut to 57 and an ellipsis.
  expect(['', ' Av. Juárez 10 ', 'x'.repeat(60), 'x'.repeat(70)].map(nombreDeSitio)).toEqual([
    'Sitio',
    'Av. Juárez 10',
    'x'.repeat(60),
    `${'x'.repeat(57)}…`,
  ])
})

it('who is no workshop after all pays the public’s price again', async () => {
  const { editor, f } = await abrir()
  editor.marcarTaller(true)
  expect(f.datos).toMatchObject({ esTaller: true, nivelPrecio: 'taller' })
  editor.marcarTaller(false)
  expect(f.datos).toMatchObject({ esTaller: false, nivelPrecio: 'publico' })
  // Switching the workshop off takes back the level `taller`, which came with the switch, but not
  // one that was chosen, such as `mayoreo`.
  f.cambiar('nivelPrecio', 'mayoreo')
  editor.marcarTaller(false)
  expect(f.datos.nivelPrecio).toBe('mayoreo')
})

it('an RFC of his own takes the place of all that stood there for the general public', async () => {
  const { editor, f } = await abrir()
  editor.precargarPublicoEnGeneral()
  expect(f.datos).toMatchObject({ regimenFiscal: '616', usoCfdi: 'S01' })
  // Alias, invoice name, regime and use belonged to the general public; left standing, 616 and S01
  // would be saved under the new RFC.
  editor.cambiarRfc('AAA010101AAA')
  expect(f.datos).toMatchObject({ alias: '', nombreFacturacion: '', regimenFiscal: '', usoCfdi: '' })
})
