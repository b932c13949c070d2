/*
 * Runs sheets of work through their whole life: filling in, saving, closing, charging, reopening
 * and looking back. The tests use the real lists and an opened till rather than mocks of them, so
 * a change made through the editor is checked in what the lists hold afterwards. Each test starts
 * from a newly opened till with one product and one customer. Where the code under test waits for
 * a dialog, its promise is started first and answered afterwards; awaiting it at once would leave
 * the test hanging.
 */
import '#app/conVentas'
import { autorun, when } from 'mobx'
import { beforeEach, expect, test, vi } from 'vitest'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { SIN_PERFIL } from '#business/customer/PerfilTallerCliente'
import { textoAlPagar } from '#business/document/conVentas'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { idDePersona } from '#business/person/ListaUsuarios'
import { nuevoUuid } from '#data/database/ids'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { abrirCaja, responder, ultimoAviso } from '#features/pos/pruebas'
import { cobrarEncargo } from '#features/pos/puertas'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { buscar, registrar } from '#registry'
import { cotizarMateriales } from './cotizarMateriales'
import {
  camposVisibles,
  juntarPartes,
  leerRespuesta,
  partesDeCampo,
  type RespuestasFicha,
  textoDeCampo,
} from './fichasTecnicas'
import { hojasDelPeriodo } from './historialHojasCliente'
import { contactoDe } from './ListaCitas'
import {
  clienteDeHoja,
  fechaDeHoja,
  ListaHojas,
  materialesDe,
  obtenerListaHojas,
  obtenerMaterialesHoja,
  totalMateriales,
} from './ListaHojas'
import { obtenerListaTareas } from './ListaTareas'
import { reabrirHoja } from './sheet/accionesHoja'
import { EdicionHoja, ponerCliente } from './sheet/EdicionHoja'
import { normalizarRubro } from './sheet/opcionesPropias'
import { materialesPorCobrar } from './sinCobrar'
import { desvincularHoja, vincularHoja } from './tasks/accionesTarea'
import { normalizarTipoTrabajo } from './tiposTrabajo'

/**
 * Replaced before each test, so the stock of 5 and the price of 1000 are the starting point for
 * the numbers below. With 16 % tax that price becomes the 1160 seen on sheets.
 */
let caja: Awaited<ReturnType<typeof abrirCaja>>
beforeEach(async () => {
  caja = await abrirCaja({
    articulos: [{ nombre: 'Cámara', stock: 5, precioVenta: 1000 }],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  // The tests read the lists synchronously, so sheets and materials must have loaded before they
  // begin.
  await Promise.all([obtenerListaHojas().carga, obtenerMaterialesHoja().carga])
})

/**
 * User and role are kept in two places. Both are set, so that ownership and permissions speak of
 * the same person.
 */
const entrar = (usuario: string, rol: string) => {
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario, rol })
  buscar('RolActual').fijarRol(rol)
}

test('a sheet ends with the sale of its materials, whoever charges it', async () => {
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar', cliente: caja.cliente('Ana').idUuid }))
  const articulo = caja.articulo('Cámara').idUuid
  await materiales.guardar(
    materiales.nuevo({ hoja: hoja.idUuid, articulo, descripcion: 'Cámara', cantidad: 2, precio: 1160 }),
  )
  const suyos = materialesDe(hoja.idUuid)
  // Two cameras at 1160 each make 2320, the amount the till must also reach further down.
  expect(totalMateriales(suyos)).toBe(2320)
  // Who charges it sees only his own sheets.
  await hojas.guardar({ ...hoja, persona: idDePersona({ usuario: 'beto' }) }, hoja)
  entrar('carla', 'VENDEDOR')
  const encargo = { tipo: 'hoja', id: hoja.idUuid, titulo: 'Hoja de Ana' }
  // The seller charges a sheet that belongs to somebody else by now, so closing it must not depend
  // on her being allowed to edit it.
  await cobrarEncargo({ encargo, cliente: hoja.cliente, lineas: materialesPorCobrar(hoja.idUuid) })
  expect(caja.caja.actual.totales.total).toBe(2320)
  expect(textoAlPagar({ ...encargo, anticipo: 0 })).toContain('luego se cierra la hoja')
  // Not awaited yet: the sale goes on only when the form of payment has been answered.
  const venta = caja.caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  const { idUuid } = (await venta)!
  // The sale closes the sheet and leaves its own identifier there; from then on the text about
  // closing is no longer offered.
  expect(hojas.todos).toMatchObject([{ estado: 'CERRADA', venta: idUuid }])
  expect(textoAlPagar({ ...encargo, anticipo: 0 })).toBeUndefined()
  // Five in stock less the two on the sheet.
  expect(caja.articulo('Cámara').stock).toBe(3)
  // Taken back, the work is to be charged again.
  await cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, {} as never)
  // Cancelling undoes all three marks. A leftover sale or closing date would make the sheet look
  // charged or finished.
  expect(hojas.todos).toMatchObject([{ estado: 'ABIERTA', venta: '', fechaCierre: undefined }])
})

test('two people fill in the same sheet, each another field', async () => {
  const hojas = obtenerListaHojas()
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Laptop', tipo: 'COMPUTO' }))
  await hojas.guardar({ ...hoja, computo_numero_serie: 'SN-1' }, hoja)
  // Both saves start from the same earlier sheet, so this one knows nothing of the serial number.
  // It survives because the second argument tells what was there before, and only the differences
  // count.
  await hojas.guardar({ ...hoja, computo_falla_reportada: 'No enciende' }, hoja)
  expect(hojas.porUuid(hoja.idUuid)).toMatchObject({
    computo_numero_serie: 'SN-1',
    computo_falla_reportada: 'No enciende',
  })
})

test('nobody changes or deletes a colleague’s sheet by its address', async () => {
  const hojas = obtenerListaHojas()
  const hoja = await hojas.guardar(
    hojas.nuevo({ titulo: 'Visita', persona: idDePersona({ usuario: 'beto' }) }),
  )
  // The sheet belongs to beto, and carla holds the object itself, as if she had come by its
  // address. The list must refuse her, since no screen stands in between.
  entrar('carla', 'TECNICO')
  await expect(hojas.guardar({ ...hoja, titulo: 'Otra' }, hoja)).rejects.toThrow('pídele')
  await expect(hojas.borrar([hoja])).rejects.toThrow('pídele')
})

test('what is asked about a printer isn’t asked about a laptop', () => {
  // Only the type of equipment is answered, so any difference in the visible fields comes from it.
  const claves = (tipo: string) =>
    camposVisibles('COMPUTO', { computo_tipo_equipo: tipo }).map(({ clave }) => clave)
  expect(claves('IMPRESORA')).toContain('computo_imprime')
  expect(claves('LAPTOP')).not.toContain('computo_imprime')
})

// Foreign spellings are brought to the known codes: “s” becomes “S”, “NA” becomes “NP”, and
// “Impresora” its upper-case option. A brand is free text and stays as written.
test.each([
  ['computo_enciende', 's', 'S'],
  ['computo_enciende', 'NA', 'NP'],
  ['computo_tipo_equipo', 'Impresora', 'IMPRESORA'],
  ['computo_marca', 'Epson', 'Epson'],
] as const)('what others have answered to %s as “%s” is “%s”', (clave, escrita, respuesta) =>
  expect(leerRespuesta(clave, escrita)).toBe(respuesta),
)

test.each(['COTIZACION', 'SERVICIOS'] as const)(
  '%s asks for the terms of a quote only where it is one; what others have answered shows',
  tipo => {
    const conTerminos = (valores: Partial<RespuestasFicha>) =>
      camposVisibles(tipo, valores).some(({ clave }) => clave === 'cotizacion_vigencia_dias')
    // With no answers the term stays hidden. Saying that a quote is included shows it, and so does
    // an answer already given, which would otherwise be there without anybody seeing it.
    expect(
      [{}, { cotizacion_incluye_cotizacion: 'S' }, { cotizacion_vigencia_dias: '8' }].map(conTerminos),
    ).toEqual([false, true, true])
    // An explicit no outweighs the answer of 8 days.
    expect(conTerminos({ cotizacion_vigencia_dias: '8', cotizacion_incluye_cotizacion: 'N' })).toBe(false)
  },
)

// Semicolon and bar both separate, case is evened out, and the bare “OTRO” is dropped because it
// names no area.
test('areas of work are read however others have parted them', () =>
  expect(partesDeCampo({ conPropias: true }, 'camaras; pintura|OTRO')).toEqual(['CAMARAS', 'PINTURA']))

// Underscores turn into spaces only for reading; the stored code keeps them.
test('a customer reads the areas of work as words, not as codes', () =>
  expect(textoDeCampo({ forma: 'varias', conPropias: true }, 'camaras;REDES_Y_VOZ|OTRO')).toBe(
    'CAMARAS, REDES Y VOZ',
  ))

test('an area of work that is taken out and put back stands where it stood; what came with a machine, as it was handed over', () => {
  const lista = ['SOFTWARE', 'CAMARAS']
  // For fields with areas of their own the list gives the order: SOFTWARE and CAMARAS take their
  // places in it, and REDES, which it lacks, goes to the end. The order of picking has no say.
  expect(juntarPartes({ conPropias: true }, ['CAMARAS', 'REDES', 'SOFTWARE'], lista)).toBe(
    'SOFTWARE, CAMARAS, REDES',
  )
  // Without that flag the order handed in wins, although the list has it the other way round.
  expect(juntarPartes({}, ['Mouse', 'Cargador'], ['Cargador', 'Mouse'])).toBe('Mouse, Cargador')
})

// Spaces and case don't matter, and free wording is matched to a kind. Empty text ends up as
// COTIZACION, so a sheet without a kind still gets a usable one.
test.each([
  [' reparacion pc ', 'COMPUTO'],
  ['Servicios prestados', 'SERVICIOS'],
  ['visita', 'COTIZACION'],
  ['', 'COTIZACION'],
])('the kind “%s” is %s', (texto, tipo) => expect(normalizarTipoTrabajo(texto)).toBe(tipo))

test('a sheet keeps its place where the same customer is picked again, and none of another one’s', () => {
  const { f } = new EdicionHoja(undefined, { cliente: 'ana', lugar: 'bodega' })
  // Picking the customer who is already there must be harmless, or a second tap would wipe the
  // chosen place.
  ponerCliente(f, 'ana')
  expect(f.datos).toMatchObject({ cliente: 'ana', lugar: 'bodega' })
  ponerCliente(f, 'beto')
  // A place belongs to one customer, so it is emptied as soon as the customer differs.
  expect(f.datos).toMatchObject({ cliente: 'beto', lugar: '' })
})

test('a material goes on being one when its product has been joined to another one', async () => {
  const { f, renglones } = new EdicionHoja()
  f.cambiar('titulo', 'Instalar')
  const servicio = obtenerServicioArticulos()
  // This product exists only to be joined away. Its price of 1000 is the same as that of the one
  // that remains, so the expected 1160 fits both.
  const sobra = await servicio.crearArticuloLocal({ nombre: 'Camara', precioVenta: 1000 })
  renglones.agregar(sobra)
  const hoja = (await f.guardar())!
  const queda = caja.articulo('Cámara')
  // The join happens after saving: the sheet was written with the product that is about to
  // disappear.
  await servicio.unirArticulos([{ queda, sobra, datos: queda }])
  const otra = new EdicionHoja(hoja)
  // Opening the sheet again must find a product behind the material; otherwise it would be
  // reported as incomplete and block the save.
  expect(otra.renglones.falta).toBeUndefined()
  otra.renglones.cambiar(otra.renglones.todos[0]!, { cantidad: 3 })
  await otra.f.guardar()
  // After the next save the material points to the remaining product, with the new quantity and
  // the price it had.
  expect(materialesDe(hoja.idUuid)).toMatchObject([{ articulo: queda.idUuid, cantidad: 3, precio: 1160 }])
})

test('fields and materials of a sheet are saved together, and taken away together', async () => {
  const { f, renglones } = new EdicionHoja()
  f.cambiar('titulo', 'Instalar')
  renglones.agregar(caja.articulo('Cámara'))
  const hoja = (await f.guardar())!
  // Lists find it by its day.
  expect(fechaDeHoja(hoja)?.toDateString()).toBe(new Date().toDateString())
  // A product added without a quantity counts as one, and takes its price with tax from the
  // catalogue.
  expect(materialesDe(hoja.idUuid)).toMatchObject([{ descripcion: 'Cámara', cantidad: 1, precio: 1160 }])
  const otra = new EdicionHoja(hoja)
  // An empty list means that the materials are to be deleted. It goes in the same save as the
  // report, so both are checked after a single call.
  otra.f.cambiar('lineas', [])
  otra.f.cambiar('informe', '<p>Listo</p>')
  await otra.f.guardar()
  expect([materialesDe(hoja.idUuid), obtenerListaHojas().porUuid(hoja.idUuid)!.informe]).toEqual([
    [],
    '<p>Listo</p>',
  ])
})

test('a sheet is saved also where one more material is scanned right then', async () => {
  const { f, renglones } = new EdicionHoja()
  f.cambiar('titulo', 'Instalar')
  renglones.agregar(caja.articulo('Cámara'))
  // Its identity is given right before it is written.
  when(
    () => f['identidad'] !== '',
    () => void renglones.agregarTexto('Cable'),
  )
  const hoja = (await f.guardar())!
  // The save writes what stood there when it began, so only the camera has reached the list.
  expect(materialesDe(hoja.idUuid).map(({ descripcion }) => descripcion)).toEqual(['Cámara'])
  // The cable isn't lost: the form still holds both materials as a change to be saved later.
  expect(f.cambios.lineas).toHaveLength(2)
})

test('a material keeps its size or colour: whoever charges it wasn’t there', async () => {
  // Sizes and colours count only where their module is on, so the registered service answers yes
  // for that key alone.
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const tallas = obtenerListaVariantes()
  await tallas.carga
  const domo = await tallas.guardar(
    tallas.nuevo({ idProducto: caja.articulo('Cámara').idUuid, color: 'Blanco' }),
  )
  const { f, renglones } = new EdicionHoja()
  f.cambiar('titulo', 'Instalar')
  // Awaited here because the materials are saved right after, and the variant has to be on its row
  // by then.
  await renglones.agregar(caja.articulo('Cámara'), 1, { variante: domo })
  const hoja = (await f.guardar())!
  const otra = new EdicionHoja(hoja)
  expect(otra.renglones.todos.map(otra.renglones.nombreDe)).toEqual(['Cámara · Blanco'])
  // What goes to the till carries the identifier of the variant, not merely its name.
  expect(materialesPorCobrar(hoja.idUuid)).toMatchObject([{ variante: domo.idUuid }])
})

test('labour under warranty costs nothing, once somebody has said so', async () => {
  const { f, renglones } = new EdicionHoja()
  f.cambiar('titulo', 'Garantía')
  renglones.agregarTexto('Mano de obra')
  // Typed labour has no catalogue price to fall back on, so an empty price is a question still
  // open.
  expect(renglones.falta).toContain('cuánto paga')
  // A typed zero is an answer, unlike an empty price. Code that merely tests for truth would mix
  // up the two.
  renglones.cambiar(renglones.todos[0]!, { precio: '0' })
  expect(materialesDe((await f.guardar())!.idUuid)).toMatchObject([
    { descripcion: 'Mano de obra', precio: 0 },
  ])
})

// Each row gives the typed text, the name expected on the sheet and its price. No name means that
// the text has to stay in the search box; the test then ends early and its price isn't looked at.
test.each([
  // Something like it is for sale.
  ['Soporte de camara', 'Soporte de camara', 120],
  ['Cámara', 'Cámara', 120],
  ['Grasa', 'Grasa', 120],
  ['camara bala', undefined, 0],
])('«%s» is on the sheet once its price was typed behind it', async (texto, nombre, precio) => {
  const { renglones } = new EdicionHoja()
  renglones.escribirBusqueda(texto)
  // Without a price nothing is added yet, not even where the text is exactly the name of a
  // product.
  expect(await renglones.agregarConPrecio()).toBe(false)
  if (!nombre) return expect(renglones.falta).toContain('se quedó en el buscador')
  renglones.escribirPrecioProximo('120')
  expect(await renglones.agregarConPrecio()).toBe(true)
  // The typed 120 stands, also for the camera, whose catalogue price would be 1160.
  expect(renglones.todos.map(uno => [renglones.nombreDe(uno), renglones.valorDe(uno)])).toEqual([
    [nombre, precio],
  ])
  // The box is emptied once the material is on the sheet; text left behind could be added twice.
  expect(renglones.buscado).toBe('')
})

test('a typed material stays typed where nobody says its size, and goes only with all that is given up', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const tallas = obtenerListaVariantes()
  await tallas.carga
  const idProducto = caja.articulo('Cámara').idUuid
  const hojas = obtenerListaHojas()
  const edicion = new EdicionHoja(await hojas.guardar(hojas.nuevo({ titulo: 'Instalar' })))
  const { f, renglones, tomarEscrito } = edicion
  // Two colours of the same product are on the sheet beforehand, so the count of 2 further down
  // shows whether a third row has slipped in.
  for (const color of ['Blanco', 'Negro'])
    await renglones.agregar(caja.articulo('Cámara'), 1, {
      variante: await tallas.guardar(tallas.nuevo({ idProducto, color })),
    })
  await f.guardar()
  renglones.escribirBusqueda('camara')
  // Merely looked for.
  expect(f.conMas).toBe(false)
  renglones.escribirPrecioProximo('900')
  // A price behind the text turns a search into a material meant for the sheet, and thus into
  // something unsaved.
  expect(f.conMas).toBe(true)
  // Taking over “camara” opens a question, so the promise is kept and awaited after the answer.
  const falta = tomarEscrito()
  await responder(['dialogo', undefined])
  expect(await falta).toContain('se quedó en el buscador')
  // Dismissing the question neither adds a row nor throws the typing away: text, price and the two
  // rows are as before.
  expect([renglones.busqueda, renglones.precio, renglones.todos.length]).toEqual(['camara', '900', 2])
  renglones.escribirBusqueda('Mano de obra')
  renglones.escribirPrecioProximo('')
  // Text that matches no product counts as pending even without a price, since it can hardly be a
  // mere search.
  expect(f.conMas).toBe(true)
  f.reiniciar()
  // Giving up all changes also clears the box; afterwards nothing is left to take over, so no
  // question is asked.
  expect([renglones.busqueda, f.conMas, await tomarEscrito()]).toEqual(['', false, undefined])
})

test('a material that has no price yet holds up nothing else of its sheet', async () => {
  const hojas = obtenerListaHojas()
  const { f, renglones, seGuardaSola } = new EdicionHoja(
    await hojas.guardar(hojas.nuevo({ titulo: 'Bomba' })),
  )
  renglones.agregarTexto('Sello')
  f.cambiar('informe', '<p>Goteaba</p>')
  // The answer is either true or the fields to hold back. Here the unpriced seal keeps back the
  // materials, but not the report.
  expect(seGuardaSola()).toEqual(['lineas'])
  const { idUuid, informe } = (await f.guardar(['lineas']))!
  // With the materials held back the report is written and the list of materials stays empty. The
  // form remains touched, because the seal is still waiting.
  expect([informe, materialesDe(idUuid), f.tocado]).toEqual(['<p>Goteaba</p>', [], true])
  renglones.cambiar(renglones.todos[0]!, { precio: '80' })
  // Once the price is there, nothing has to be held back and the next save writes the rest.
  expect(seGuardaSola()).toBe(true)
  await f.guardar()
  expect([materialesDe(idUuid).map(({ precio }) => precio), f.tocado]).toEqual([[80], false])
})

test('a sheet that came without a title can be filled in, also by who may not give it one', async () => {
  const hojas = obtenerListaHojas()
  // The title was missing before this edit, so it must not stop somebody from adding remarks.
  const { f, seGuardaSola } = new EdicionHoja(await hojas.guardar(hojas.nuevo()))
  f.cambiar('observaciones', 'Goteaba')
  expect([seGuardaSola(), (await f.guardar())?.observaciones]).toEqual([true, 'Goteaba'])
  // A new one needs it.
  const { f: otra } = new EdicionHoja()
  // A refused save gives undefined instead of throwing, and names the field at fault.
  expect([await otra.guardar(), otra.falla?.campo]).toEqual([undefined, 'titulo'])
})

test('a closed sheet can’t be changed', async () => {
  const hojas = obtenerListaHojas()
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Visita', estado: 'CERRADA' }))
  const { f } = new EdicionHoja(hoja)
  f.cambiar('titulo', 'Otra')
  // The form accepts the change in memory, but the save gives undefined and the list keeps the old
  // title.
  expect([f.puedeEditar, await f.guardar(), hojas.porUuid(hoja.idUuid)!.titulo]).toEqual([
    false,
    undefined,
    'Visita',
  ])
})

test('who may reopen a sheet at once is asked first: the day on which it was closed goes with it', async () => {
  const hojas = obtenerListaHojas()
  const cerrada = { estado: 'CERRADA', fechaCierre: new Date() } as const
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Visita', ...cerrada }))
  // The call waits for the dialog, so the answer has to run alongside it. Saying no leaves state
  // and closing day alone.
  await Promise.all([reabrirHoja(hoja), responder(['dialogo', false])])
  expect(hojas.porUuid(hoja.idUuid)).toMatchObject(cerrada)
  await Promise.all([reabrirHoja(hoja), responder(['dialogo', true])])
  // The closing day goes together with the state; an open sheet that kept it would contradict
  // itself.
  expect(hojas.porUuid(hoja.idUuid)).toMatchObject({ estado: 'ABIERTA', fechaCierre: undefined })
})

test('a sheet that stays open after saving can be changed back', async () => {
  const hojas = obtenerListaHojas()
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Bomba' }))
  const { f, renglones } = new EdicionHoja(hoja)
  f.cambiar('titulo', 'Bomba de agua')
  renglones.agregar(caja.articulo('Cámara'))
  await f.guardar()
  // Back to the first title. The form must compare with what it saved last: measured against the
  // sheet it was opened with, “Bomba” would look unchanged and “Bomba de agua” would stay.
  f.cambiar('titulo', 'Bomba')
  f.cambiar('lineas', [])
  await f.guardar()
  expect([hojas.porUuid(hoja.idUuid)!.titulo, materialesDe(hoja.idUuid)]).toEqual(['Bomba', []])
})

test('what is added to a sheet that waits at the till is charged, too; once charged, nothing more goes onto it', async () => {
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar' }))
  const { idUuid: articulo } = caja.articulo('Cámara')
  const usar = (descripcion: string) =>
    materiales.guardar(
      materiales.nuevo({ hoja: hoja.idUuid, articulo, descripcion, cantidad: 1, precio: 1160 }),
    )
  // The materials are read anew at each call, so a second call brings the till up to date.
  const llevar = () =>
    cobrarEncargo({
      encargo: { tipo: 'hoja', id: hoja.idUuid, titulo: 'Hoja de Ana' },
      lineas: materialesPorCobrar(hoja.idUuid),
    })
  await usar('Cámara')
  await llevar()
  await usar('Cámara del patio')
  // One material was taken to the till and a second was added since. The sale stops before any
  // payment is asked for, which is why no dialog is answered here.
  expect(await caja.caja.cobrarVenta()).toBeUndefined()
  expect(ultimoAviso()).toContain('cambiaron')
  await llevar()
  // The second trip refills the same tab instead of opening another, and the total is 2 × 1160.
  expect([caja.caja.pestanas.length, caja.caja.actual.totales.total]).toEqual([1, 2320])
  const venta = caja.caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  expect([(await venta)!.total, caja.articulo('Cámara').stock]).toEqual([2320, 3])

  const cobrada = hojas.porUuid(hoja.idUuid)!
  // Only state and closing day are changed. The sale stays noted on the sheet, so reopening it
  // doesn't make its materials chargeable again.
  const reabierta = await hojas.guardar({ ...cobrada, estado: 'ABIERTA', fechaCierre: undefined }, cobrada)
  const { f, renglones } = new EdicionHoja(reabierta)
  f.cambiar('informe', '<p>Quedó lista</p>')
  // The report may still be written after charging; the limit concerns the materials alone.
  expect(await f.guardar()).toMatchObject({ informe: '<p>Quedó lista</p>' })
  renglones.agregar(caja.articulo('Cámara'))
  // Not awaited: the refusal is expected to be there as soon as the call returns, before anything
  // asynchronous has run.
  void f.guardar()
  expect(f.falla?.mensaje).toContain('ya se cobraron')
})

test('a task goes onto an open sheet, and off it', async () => {
  const [hojas, tareas] = [obtenerListaHojas(), obtenerListaTareas()]
  await tareas.carga
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar' }))
  const tarea = await tareas.guardar(tareas.nuevo({ titulo: 'Llevar cable' }))
  // Linking asks which sheet it should be; the answer hands over the sheet itself.
  await Promise.all([vincularHoja(tarea), responder(['elegir-registro', hoja])])
  expect(tareas.por('hoja', hoja.idUuid)).toMatchObject([{ titulo: 'Llevar cable' }])
  // Read from the list again, since the task held here dates from before the link.
  await desvincularHoja(tareas.porUuid(tarea.idUuid)!)
  expect(tareas.por('hoja', hoja.idUuid)).toEqual([])
})

// Spaces at the ends go, those between words become one underscore, and signs are dropped. “Otro”
// alone says nothing about the area and becomes empty.
test.each([
  [' redes  y voz ', 'REDES_Y_VOZ'],
  ['Otro', ''],
  ['¡Alarmas!', 'ALARMAS'],
])('the area “%s” is noted as “%s”', (texto, rubro) => expect(normalizarRubro(texto)).toBe(rubro))

test('after a restart the list goes without the reports: whoever opens a sheet has its own, and nobody who saves it loses it', async () => {
  const { plataforma } = await abrirCaja()
  const antes = obtenerListaHojas()
  const { idUuid: id } = await antes.guardar(antes.nuevo({ titulo: 'Bomba', informe: '<p>Sello</p>' }))
  await plataforma.cerrar()
  // The same folder is opened again, so the data survives while the lists are built anew from what
  // was stored.
  await abrirCaja({ carpeta: plataforma.carpeta })
  const hojas = obtenerListaHojas()
  await hojas.carga
  const vista = hojas.porUuid(id)!
  // An empty report here means “not read yet”, not “none”; the check for completeness tells the
  // two apart.
  expect([vista.informe, hojas.estaCompleto(id)]).toEqual(['', false])
  // The report is empty both in the new sheet and in the one it is compared with, so it counts as
  // unchanged and the stored text isn't overwritten.
  await hojas.guardar({ ...vista, titulo: 'Bomba de agua' }, vista)
  // Completing reads the report from storage and joins it with the title that was just saved.
  const [entera] = await hojas.completar([vista])
  expect(entera).toMatchObject({ titulo: 'Bomba de agua', informe: '<p>Sello</p>' })
  expect(hojas.estaCompleto(id)).toBe(true)
})

test('work and appointments of a customer who was deleted since still name him', async () => {
  const hojas = obtenerListaHojas()
  const cliente = caja.cliente('Ana').idUuid
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Bomba', cliente }))
  await obtenerServicioClientes().eliminarClientes([caja.cliente('Ana')], {} as never)
  expect(buscar('ListaClientes').porUuid(cliente)).toBeUndefined()
  // Sheet and appointment hold only the identifier of the customer, who is no longer in the list,
  // yet his name must still be found.
  expect([clienteDeHoja(hoja), contactoDe({ cliente, proveedor: '' })]).toEqual(['Ana', 'Ana'])
  // Reading the list again shows that the name doesn't hang on what was in memory before the
  // deletion.
  await buscar('ListaClientes').recargar()
  expect(clienteDeHoja(hoja)).toBe('Ana')
})

test('the history of a customer holds the days and the places that were chosen', async () => {
  const [hojas, lugares] = [obtenerListaHojas(), obtenerListaSucursalesCliente()]
  await lugares.carga
  const ana = caja.cliente('Ana')
  const taller = await lugares.crear(ana, { nombreSucursal: 'Taller' })
  // January ends with an evening visit and February begins with a morning one, so both sides of
  // the last day are tried. The third sheet has no place.
  for (const [titulo, dia, lugar] of [
    ['Enero', '2026-01-31T20:00', taller.idUuid],
    ['Febrero', '2026-02-01T08:00', taller.idUuid],
    ['Sin lugar', '2026-01-10T08:00', ''],
  ] as const)
    await hojas.guardar(hojas.nuevo({ titulo, cliente: ana.idUuid, lugar, fechaProgramada: new Date(dia) }))
  const enero = { desde: new Date(2026, 0, 1), hasta: new Date(2026, 0, 31), resumen: '' }
  const titulos = (todas: boolean, ...sucursales: (number | undefined)[]) =>
    hojasDelPeriodo(ana, { ...enero, todas, sucursales: new Set(sucursales) }).map(({ titulo }) => titulo)
  expect(titulos(true)).toEqual(['Enero', 'Sin lugar'])
  expect(titulos(false, taller.idSucursal)).toEqual(['Enero'])
  // Undefined among the chosen places stands for sheets without one; those with a place are then
  // left out.
  expect(titulos(false, undefined)).toEqual(['Sin lugar'])
})

test('the history of a customer holds whole days, also where the clocks change', async () => {
  // The days below are built in local time, so the zone has to be set before any date is made.
  vi.stubEnv('TZ', 'America/Tijuana')
  try {
    const hojas = obtenerListaHojas()
    const ana = caja.cliente('Ana')
    // One of these days has 23 hours, the other one 25.
    for (const dia of ['2026-03-09T00:30', '2026-11-01T23:30'])
      await hojas.guardar(hojas.nuevo({ titulo: dia, cliente: ana.idUuid, fechaProgramada: new Date(dia) }))
    const del = (mes: number, dia: number) => {
      const fecha = new Date(2026, mes - 1, dia)
      // The same day as beginning and end asks for exactly one whole day.
      const eleccion = { desde: fecha, hasta: fecha, todas: true, sucursales: new Set<number>(), resumen: '' }
      return hojasDelPeriodo(ana, eleccion).map(({ titulo }) => titulo)
    }
    expect([del(3, 8), del(3, 9), del(11, 1)]).toEqual([[], ['2026-03-09T00:30'], ['2026-11-01T23:30']])
  } finally {
    // In the finally block, so a failed expectation doesn't leave later tests in this time zone.
    vi.unstubAllEnvs()
  }
})

test('the open sheets are there before all others have been read, as they stand by then', async () => {
  const hojas = obtenerListaHojas()
  const guardar = (datos: object) => hojas.guardar(hojas.nuevo(datos))
  const abierta = await guardar({ titulo: 'Cámaras', persona: 'beto', informe: '<p>Largo</p>' })
  await guardar({ titulo: 'Portón', estado: 'CERRADA' })
  // A second list over the same stored data starts unread, which lets the test watch it load from
  // the beginning.
  const otra = registrar('ListaHojas', new ListaHojas())
  const vistas: unknown[] = []
  // Notes each state of the early sheets: undefined before they are read, the open one while the
  // rest is loading, and undefined again when the full list takes over.
  const mirar = autorun(() => vistas.push(otra.adelantados?.map(({ titulo, persona }) => [titulo, persona])))
  await otra.carga
  // Ends the watching, so the reload below adds nothing to what was noted.
  mirar()
  expect(vistas).toEqual([undefined, [['Cámaras', 'beto']], undefined])
  expect(otra.todos).toHaveLength(2)

  // Another device closes it while they are being read.
  const leyendo = otra.recargar()
  await when(() => otra.adelantados !== undefined)
  await guardarEnEquipo(tx =>
    tx.actualizar(
      'sync_hecho',
      { json: JSON.stringify({ id: abierta.idUuid, titulo: 'Cámaras', estado: 'CERRADA' }) },
      { tabla: 'crm_servicios', id: abierta.idUuid },
    ),
  )
  // The closed sheet has to leave the early ones as well; otherwise it would be offered as open
  // until the reading ends.
  await when(() => !otra.adelantados?.length)
  await leyendo
  // The state comes from the other device and the person from before: the two are merged, not
  // replaced.
  expect(otra.porUuid(abierta.idUuid)).toMatchObject({ estado: 'CERRADA', persona: 'beto' })
})

test('materials cost a workshop what the till charges it, also where it is named after them', async () => {
  const {
    caja: tienda,
    cliente,
    articulo,
  } = await abrirCaja({
    modulos: { niveles_precio_cliente: true },
    articulos: [{ nombre: 'Balata', stock: 5, precioVenta: 500 / 1.16, precioCompra: 100 }],
    clientes: [{ nombreCliente: 'Taller Ruiz' }],
  })
  const [hojas, perfiles] = [obtenerListaHojas(), obtenerPerfilesTaller()]
  await Promise.all([hojas.carga, obtenerMaterialesHoja().carga, perfiles.carga])
  const taller = cliente('Taller Ruiz')
  // Only the difference from an empty profile is registered: the price level that the workshop
  // gets.
  const parte = perfiles.cambioDe(taller, { ...SIN_PERFIL, nivelPrecio: 'taller' }, SIN_PERFIL)
  await registrarOperacion({ tipo: 'cliente.guardar', descripcion: '', ...parte })
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  // A seller may not go below the price: this is none of his doing.
  entrar('carla', 'VENDEDOR')
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Frenos', persona: '' }))
  const { f, renglones } = new EdicionHoja(hoja)
  // The amount shown in the form comes first, then the saved prices. A price that changed in only
  // one of the two places would show up at once.
  const precios = () => [renglones.importe, ...materialesDe(hoja.idUuid).map(({ precio }) => precio)]
  // An empty price leaves it to the catalogue and the customer's level. A typed one would not
  // follow the customer.
  const linea = { cantidad: 1, articulo: articulo('Balata').idUuid, precio: '' }
  f.cambiar('lineas', [{ ...linea, clave: nuevoUuid() }])
  await f.guardar()
  expect(precios()).toEqual([500, 500])
  f.cambiar('cliente', taller.idUuid)
  await f.guardar()
  // Naming the workshop brings 500 down to 425, that is 15 % less, on screen and in the list.
  expect(precios()).toEqual([425, 425])
  // Somebody else has said whose it is, and then that it is his after all.
  const sinCliente = await hojas.guardar({ ...hojas.porUuid(hoja.idUuid)!, cliente: '' })
  // Nothing was changed in this form. The save still has to price the materials anew, because the
  // customer was taken off elsewhere.
  await f.guardar()
  expect(precios()).toEqual([500, 500])
  await hojas.anotar(sinCliente, { cliente: taller.idUuid })
  await f.guardar()
  expect(precios()).toEqual([425, 425])
  f.cambiar('lineas', [...f.datos.lineas, { ...linea, clave: nuevoUuid() }])
  await f.guardar()
  // Two materials at 425 make 850; the new one gets the workshop's price at once.
  expect(precios()).toEqual([850, 425, 425])
  const { cliente: suyo } = hojas.porUuid(hoja.idUuid)!
  const lineas = materialesPorCobrar(hoja.idUuid)
  await cobrarEncargo({
    encargo: { tipo: 'hoja', id: hoja.idUuid, titulo: 'Frenos' },
    cliente: suyo,
    lineas,
  })
  // The level comes with the buyer's profile, so the total is read only when that is ready.
  await tienda.actual.comprador.perfilListo
  expect(tienda.actual.totales.total).toBe(850)
  // Sheet, till and quote must agree: the customer would otherwise be told one price and charged
  // another.
  expect((await cotizarMateriales(hoja))?.total).toBe(850)
})
