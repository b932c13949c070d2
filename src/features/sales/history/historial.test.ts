/*
 * Tests the sales history from the stored rows up to what the list shows, along with the texts it
 * puts on a document. The tests of the list open a test database, write sales as local or synced
 * rows, register ListaVentas and wait for its first load, and then build the controller or the
 * picker on top. The services are shared through the registry, so a test registers its own before
 * the code under test looks them up. Searches and later sales arrive on their own time, which is
 * why many checks wait until the list says what it should.
 */
import '#app/conVentas'
import { expect, it, test, vi } from 'vitest'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { type DetalleVenta, leerDocumentoVenta, nombreComprador } from '#business/document/DocumentoVenta'
import { conEfectivo, SIN_PAGO } from '#business/document/FormaPagoElegida'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { asentar } from '#data/ledger/asentar'
import { EstadoSesion } from '#data/session/EstadoSesion'
import type { CambioFila } from '#data/sync/filasPendientes'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { marcarHecha } from '#data/sync/resultadosCola'
import { obtenerCascos } from '#features/autoparts/cores/ListaCascos'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { buscar, registrar } from '#registry'
import { documentosParaElegir } from '../elegirDocumentoVenta'
import { filasDeVenta } from '../filasVenta'
import { IndiceVentas, obtenerIndiceVentas } from '../IndiceVentas'
import { ListaVentas } from '../ListaVentas'
import { resumenDesdeFilaVentas } from '../resumenNube'
import { ServicioVentas } from '../ServicioVentas'
import { textoTotal } from '../sumarVentas'
import { documentoAFilaLocal, documentoDesdeFilaVentas } from '../ventaGuardada'
import { uuidDesde } from '../ventasEnBase'
import { ControladorHistorialVentas } from './ControladorHistorialVentas'
import { esperaSubir, estadoFiltrado, estadoVenta, facturaDe, pagosDe } from './textosHistorial'

/**
 * The reader fills in what a document needs, and campos comes last, so it can replace anything,
 * the id and the date too. Its values go in as they are, without passing the reader.
 */
const venta = (folio: string, fecha: Date, campos: Partial<DetalleVenta> = {}): DetalleVenta => ({
  ...leerDocumentoVenta({ idUuid: nuevoUuid(), folio, tipoDocumento: 'VENTA', total: 10 }),
  fechaDocumento: fecha,
  ...campos,
})
/**
 * Months count from zero, so this is 3 March 2025, a Monday, and the next one the Tuesday after
 * it.
 */
const lunes = (hora: number) => new Date(2025, 2, 3, hora)
const martes = (hora: number) => new Date(2025, 2, 4, hora)

it.each([
  ['SALDO_FAVOR', 61, 'Saldo a favor'],
  ['EFECTIVO', 41, 'Efectivo y saldo a favor'],
  ['EFECTIVO', 0, 'Efectivo'],
])(
  'after a deposit the rest was paid by %s, %d of it by his balance: %s',
  (formaPago, montoCredito, dice) => {
    // Of the 111 in total the deposit covered 50, which leaves 61. A balance of 61 pays all of
    // that and is named alone; 41 leaves 20 in cash, so both are named; 0 leaves cash alone.
    const encargo = { tipo: 'apartado', id: nuevoUuid(), titulo: 'Apartado de Ana', anticipo: 50 } as const
    const pagada = venta('V-1', martes(9), {
      total: 111,
      formaPago,
      montoCredito,
      encargo,
      saldoPendiente: 0,
    })
    expect(estadoVenta(pagada)).toBe(dice)
  },
)

it('a credit sale that was paid says so', () => {
  const pagada = venta('V-1', martes(9), { formaPago: 'CREDITO', estadoCobro: 'PAGADO' })
  expect(estadoVenta(pagada)).toBe('Crédito pagado')
})

it('what deposits had paid before was not paid in cash, unless somebody has put right how', () => {
  // The deposit equals the total of 111, so nothing was left to pay at the till. CONTADO and
  // EFECTIVO therefore read as the deposit, while TARJETA is kept as the correction somebody made.
  const encargo = { tipo: 'apartado', id: nuevoUuid(), titulo: 'Apartado de Ana', anticipo: 111 } as const
  const pagada = (formaPago: string) => venta('V-1', martes(9), { total: 111, formaPago, encargo })
  expect(['CONTADO', 'EFECTIVO', 'TARJETA'].map(forma => estadoVenta(pagada(forma)))).toEqual([
    'Anticipo',
    'Anticipo',
    'Tarjeta',
  ])
})

it('lists by time or by folio, finds by what people remember, and opens the document in full', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  // Midnight is the edge of the day: this one has to come before the sale of Monday at 23, one
  // hour earlier.
  const jose = venta('V-10', martes(0), {
    nombreCliente: 'José Núñez',
    items: leerDocumentoVenta({ items: [{ nombreArticulo: 'Clavo', cantidad: 3 }] }).items,
  })
  const ventas = [
    venta('V-9', lunes(9)),
    jose,
    venta('V-2', lunes(23), { total: 1250.5, formaPago: 'CREDITO' }),
  ]
  await guardarEnEquipo(tx => {
    // Written in the order V-9, V-10, V-2, which is neither of the two orders checked below.
    for (const una of ventas) tx.guardar('venta_local', documentoAFilaLocal(una))
  })
  await registrar('ListaVentas', new ListaVentas()).carga

  const { lista } = new ControladorHistorialVentas()
  const vistos = () => lista.visibles.map(({ folio }) => folio)
  expect(vistos()).toEqual(['V-10', 'V-2', 'V-9'])
  lista.ordenar('folio')
  // Folios compare by their number: as plain text V-10 would not stand before V-9 here. The second
  // controller starts with the order chosen in the first, so the choice outlives the screen.
  expect([vistos(), new ControladorHistorialVentas().lista.orden]).toEqual([['V-10', 'V-9', 'V-2'], 'folio'])
  // Accents, capitals, the currency sign and the way thousands are written must not matter. 'debe'
  // and 'credito' find the credit sale by how it stands and not by a text typed into it.
  for (const [texto, folios] of [
    ['nunez', ['V-10']],
    ['v-9', ['V-9']],
    ['$1,250.50', ['V-2']],
    ['$ 1 250.5', ['V-2']],
    ['debe', ['V-2']],
    ['credito', ['V-2']],
    ['nadie', []],
  ] as const) {
    // Checked without waiting: what is already in the list is filtered at once.
    lista.buscar(texto)
    expect(vistos(), texto).toEqual(folios)
  }

  // Back from the lock he finds it as it was; somebody else looks for something of his own.
  const sesion = buscar('EstadoSesion')
  const yo = sesion.usuarioActual
  // A search that finds nothing makes it easy to see whether it is still there: the list is empty
  // with it and has three sales without it.
  lista.buscar('nadie')
  sesion.cerrar()
  sesion.activarUsuarioLocal(yo)
  expect(vistos()).toEqual([])
  // Another user id is what drops the search; closing the session and coming back with the same
  // one did not.
  sesion.activarUsuarioLocal({ ...yo, idUsuario: -7, usuario: 'maria' })
  expect(vistos()).toHaveLength(3)
  sesion.activarUsuarioLocal(yo)

  const completa = await new ServicioVentas().cargarVentaLocal(jose.idUuid)
  expect(completa).toMatchObject({ folio: 'V-10', items: [{ nombreArticulo: 'Clavo', cantidad: 3 }] })
  // The number of a sale on this device must be the same in the full document and in the list,
  // although two services read them.
  expect(completa?.idVenta).toBe(buscar('ListaVentas').porUuid(jose.idUuid)?.idVenta)
})

test('looks into notes and serial numbers when asked to, and for one vehicle', async () => {
  const { base } = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  obtenerIndiceVentas()
  // Each can be found in one way only: A by a serial number, B by a word in its notes, C by the
  // plate in its notes.
  const [radio, cable, marcha] = [
    venta('A', martes(9)),
    venta('B', martes(8), { notas: 'Se cotizó 1 metro de cable' }),
    venta('C', martes(7), { notas: 'Vehículo: NISSAN TSURU 2011 · Placa XYZ-123' }),
  ]
  await guardarEnEquipo(tx => {
    for (const una of [radio, cable, marcha]) tx.guardar('venta_local', documentoAFilaLocal(una))
    // id_venta is what ties the serial number to sale A, whose own row says nothing of it.
    const serie = { serie: 'SN-4471', id_venta: radio.idUuid, estado: 'vendida' }
    tx.guardar('sync_hecho', { tabla: 'series', id: 's', json: JSON.stringify(serie), updatedAt: '' })
  })
  await registrar('ListaVentas', new ListaVentas()).carga
  const historial = new ControladorHistorialVentas()
  const vistos = () => historial.lista.visibles.map(({ folio }) => folio).join()
  historial.lista.buscar('cable')
  // The word stands in the notes of B, and notes are left out until they are asked for.
  await vi.waitFor(() => expect(vistos()).toBe(''))
  // The text isn't typed again: switching this on has to repeat the search that stands.
  historial.fijarEnContenido(true)
  await vi.waitFor(() => expect(vistos()).toBe('B'))
  // Part of SN-4471 in small letters is enough, as both sides are compared in capitals and
  // anywhere in the text.
  historial.lista.buscar('sn-44')
  await vi.waitFor(() => expect(vistos()).toBe('A'))
  historial.lista.limpiar()
  // The spaces around the plate are dropped. Looking for one vehicle also leaves the search in
  // contents switched off, as the next check shows.
  await historial.filtrarTecnico(' xyz-123 ')
  expect([vistos(), historial.enContenido, historial.textoTecnico]).toEqual(['C', false, 'xyz-123'])
  // Its next sale joins them.
  const otra = venta('D', martes(10), { notas: 'Placa XYZ-123' })
  await guardarEnEquipo(tx => void tx.guardar('venta_local', documentoAFilaLocal(otra)))
  // D was sold at 10 and C at 7, so the new one goes first. It has to appear without the filter
  // being set again.
  await vi.waitFor(() => expect(vistos()).toBe('D,C'))
  historial.lista.limpiar()
  // Clearing lifts the vehicle filter too, and all four are back by time: 10, 9, 8 and 7.
  await vi.waitFor(() => expect(vistos()).toBe('D,A,B,C'))
  await base.cerrar()
})

test('an invoice is found by its folio, alone: not with all in which something begins with its number', async () => {
  const { base } = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  obtenerIndiceVentas()
  const facturada = venta('OFF-A', lunes(9))
  // Since then hundreds have cost some 12 pesos.
  const otras = Array.from({ length: 301 }, () => venta('OFF-B', martes(9), { total: 12.5 }))
  await guardarEnEquipo(tx => {
    for (const una of otras) tx.guardar('venta_local', documentoAFilaLocal(una))
    // The invoiced sale exists as a synced row only, made from the fields a sale is sent with plus
    // the series, folio and state of its invoice. Its own folio, OFF-A, has no 12 in it.
    const json = JSON.stringify({
      id: facturada.idUuid,
      ...filasDeVenta(facturada)[0]!.campos,
      serie_factura: 'A',
      folio_cfdi: 12,
      estado_factura: 'TIMBRADA',
    })
    tx.guardar('sync_hecho', { tabla: 'ventas', id: facturada.idUuid, json, updatedAt: '' })
  })
  await registrar('ListaVentas', new ListaVentas()).carga
  const { lista } = new ControladorHistorialVentas()
  // The spy still calls the real method; it is there to tell when a search has got as far as
  // fetching sales.
  const buscado = vi.spyOn(buscar('ListaVentas'), 'traer')
  const vistos = async (texto: string) => {
    // Without this the calls of the search before would satisfy the wait below too early.
    buscado.mockClear()
    lista.buscar(texto)
    await vi.waitFor(() => expect(buscado).toHaveBeenCalled())
    // Until nothing more comes.
    await new Promise(seguir => setTimeout(seguir, 300))
    // Equal folios are folded into one, so hundreds of OFF-B read as a single name, and OFF-A
    // alone means that none of them is there.
    return [...new Set(lista.visibles.map(({ folio }) => folio))].join()
  }
  expect(await vistos('a-12')).toBe('OFF-A')
  // Where nobody has that folio, it may be a part's.
  expect(await vistos('x-12')).toContain('OFF-B')
  await base.cerrar()
})

test('a search that stands finds what could not be read yet, and what is sold since then', async () => {
  const { base } = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  const vender = (folio: string, hora: number) =>
    guardarEnEquipo(tx => {
      const { items } = leerDocumentoVenta({ items: [{ nombreArticulo: 'Clavo', cantidad: 3 }] })
      tx.guardar('venta_local', documentoAFilaLocal(venta(folio, martes(hora), { items })))
    })
  await vender('A', 8)
  await registrar('ListaVentas', new ListaVentas()).carga
  // The index is still being made.
  const primera = vi.spyOn(IndiceVentas.prototype, 'buscar').mockResolvedValueOnce([])
  const { lista } = new ControladorHistorialVentas()
  const vistos = () => lista.visibles.map(({ folio }) => folio).join()
  lista.buscar('clavo')
  await vi.waitFor(() => expect(primera).toHaveBeenCalled())
  await vi.waitFor(() => expect(vistos()).toBe('A'), 5000)
  await vender('B', 9)
  // Nothing is typed between the two sales, so B joins because the standing search takes in what
  // is new.
  await vi.waitFor(() => expect(vistos()).toBe('B,A'), 5000)
  await base.cerrar()
})

test('an old sale is found by its folio before the sales have been indexed', async () => {
  const { base } = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  // With the index silent for the whole test, whatever is found must have come by the folio.
  vi.spyOn(IndiceVentas.prototype, 'buscar').mockResolvedValue([])
  vi.spyOn(IndiceVentas.prototype, 'leido', 'get').mockReturnValue('2025')
  const deAntes = (folio: string, dias: number) => {
    const fecha = new Date(Date.now() - dias * 86_400_000)
    // The id starts with a part made from the date, so the age of a sale can be read from its id.
    // The rest is fixed, which means that two sales in one test need different ages.
    return venta(folio, fecha, { idUuid: `${uuidDesde(fecha)}-7000-8000-000000000000` })
  }
  const nube = deAntes('C2-000555', 300)
  await guardarEnEquipo(tx => {
    for (const una of [deAntes('V-000123', 400), deAntes('V-000124', 399), deAntes('V-000900', 1)])
      tx.guardar('venta_local', documentoAFilaLocal(una))
    // This sale has no local row, just a synced one with its id, folio and date; JSON turns the
    // date into ISO text.
    const json = JSON.stringify({ id: nube.idUuid, folio: nube.folio, fecha_venta: nube.fechaDocumento })
    tx.guardar('sync_hecho', { tabla: 'ventas', id: nube.idUuid, json, updatedAt: '' })
  })
  await registrar('ListaVentas', new ListaVentas(0)).carga
  const { lista } = new ControladorHistorialVentas()
  const vistos = () => lista.visibles.map(({ folio }) => folio).join()
  // With 0 given to ListaVentas, the sale of yesterday is loaded and those of 300 days and more
  // are not, so the searches below have to fetch them.
  expect(vistos()).toBe('V-000900')
  // One folio in small letters, one by its digits without the prefix, and one that exists as a
  // synced row only.
  for (const [buscado, folio] of [
    ['v-000123', 'V-000123'],
    ['000124', 'V-000124'],
    ['C2-000555', 'C2-000555'],
  ] as const) {
    lista.buscar(buscado)
    await vi.waitFor(() => expect(vistos()).toBe(folio), 5000)
  }
  await base.cerrar()
})

test('who looks at what is owed, or at one customer, sees all of it and what it comes to, however old', async () => {
  const { base } = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('ServicioModulos', { activo: () => true, interruptores: {} } as never)
  const deHace = (folio: string, dias: number, campos: Partial<DetalleVenta> = {}) => {
    const fecha = new Date(Date.now() - dias * 86_400_000)
    return venta(folio, fecha, { idUuid: `${uuidDesde(fecha)}-7000-8000-000000000000`, ...campos })
  }
  const fiada = deHace('FIADA', 300, { formaPago: 'CREDITO', saldoPendiente: 10, idCliente: 7 })
  await guardarEnEquipo(tx => {
    for (const una of [deHace('VIEJA', 400), fiada, deHace('HOY', 0)])
      tx.guardar('venta_local', documentoAFilaLocal(una))
    // The debt is also entered in the ledger under the id of the sale, with the same 10 that the
    // sale shows as its balance.
    asentar(tx, [
      { id: nuevoUuid(), cuenta: 'cliente', de: nuevoUuid(), cantidad: 10, documento: fiada.idUuid },
    ])
  })
  await registrar('ListaVentas', new ListaVentas(0)).carga
  const historial = new ControladorHistorialVentas()
  const { lista } = historial
  const vistos = () => [lista.visibles.map(({ folio }) => folio).join(), lista.hayMas]
  // The second value says that there are older sales to fetch, which is right while no filter is
  // set.
  expect(vistos()).toEqual(['HOY', true])
  lista.empezarCon('credito')
  // All that is owed has been fetched, 300 days back, so nothing more is offered; the paid sale of
  // 400 days ago stays out.
  await vi.waitFor(() => expect(vistos()).toEqual(['FIADA', false]))
  lista.quitarFiltros()
  expect(lista.hayMas).toBe(true)
  // What is owed comes late: by then somebody has asked for a customer.
  let llegar = () => {}
  // The function given to a promise runs at once, so llegar is already the real one when it is
  // called below.
  const tarde = new Promise<void>(listo => {
    llegar = listo
  })
  // Holds back the answer on what is owed until the test lets it go, after the customer has been
  // chosen.
  vi.spyOn(buscar('ListaVentas'), 'traerPorCobrar').mockReturnValue(tarde)
  lista.empezarCon('credito')
  historial.fijarCliente({ idCliente: 7, aliasCliente: '', nombreCliente: 'Ana' } as never)
  await vi.waitFor(() => expect(vistos()).toEqual(['FIADA', false]))
  llegar()
  // A timer runs after the promises that are ready, so the late answer has been dealt with before
  // the last check.
  await new Promise(listo => setTimeout(listo))
  expect(vistos()).toEqual(['FIADA', false])
  await base.cerrar()
})

test('a parts shop asks for workshops, and cores that are owed', async () => {
  const { base } = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  await registrar('ServicioModulos', new ServicioModulos()).guardar({ cascos_cambio: true })
  const [taller, deMayoreo] = [nuevoUuid(), nuevoUuid()]
  // A goes to customer 1, who has no workshop profile, B to the workshop and C to the customer
  // with workshop prices.
  const ventas = ['A', 'B', 'C'].map((folio, i) =>
    venta(folio, martes(9 - i), {
      idCliente: i ? asignarNumero('cliente', i === 1 ? taller : deMayoreo) : 1,
    }),
  )
  const perfiles = obtenerPerfilesTaller()
  await perfiles.guardar(perfiles.nuevo({ cliente: taller, esTaller: true }))
  // Not marked as a workshop, but its price level makes it count as one.
  await perfiles.guardar(perfiles.nuevo({ cliente: deMayoreo, nivelPrecio: 'taller' }))
  const cascos = obtenerCascos()
  await cascos.guardar(cascos.nuevo({ idVenta: ventas[0]!.idUuid }))
  // A core already received from the customer is not owed, so B must not be counted for it.
  await cascos.guardar(cascos.nuevo({ idVenta: ventas[1]!.idUuid, tipo: 'recibido_cliente' }))
  await guardarEnEquipo(tx => {
    for (const una of ventas) tx.guardar('venta_local', documentoAFilaLocal(una))
  })
  await registrar('ListaVentas', new ListaVentas()).carga
  const { lista } = new ControladorHistorialVentas()
  const conteos = () => ['talleres', 'cascos'].map(clave => lista.conteos.get(clave))
  // Two workshops, from B and C, and one core still owed, from A.
  await vi.waitFor(() => expect(conteos()).toEqual([2, 1]))
  lista.alternar(lista.filtros.find(({ clave }) => clave === 'cascos')!)
  expect(lista.visibles.map(({ folio }) => folio)).toEqual(['A'])
  await base.cerrar()
})

it('puts the documents of the customer in question first, until something is searched for', async () => {
  const { base } = await abrirBaseDePrueba()
  const ventas = ['A-1', 'A-2', 'A-3'].map((folio, i) => venta(folio, martes(9 - i), { idCliente: i + 1 }))
  // Changed before it is saved, so the row in the database already has the card and invoice F-120.
  Object.assign(ventas[2]!, { formaPago: 'TARJETA', serieFactura: 'F', folioCfdi: 120 })
  await guardarEnEquipo(tx => {
    for (const una of ventas) tx.guardar('venta_local', documentoAFilaLocal(una))
  })
  await registrar('ListaVentas', new ListaVentas()).carga
  const lista = documentosParaElegir(({ idCliente }) => idCliente === 2)
  const vistos = () => lista.visibles.map(({ folio }) => folio)
  // The customer in question has A-2, which goes first; the others follow by time, newest first.
  expect(vistos()).toEqual(['A-2', 'A-1', 'A-3'])
  lista.buscar('a-')
  // Once something is searched for the customer no longer counts, and A-2 falls back to its place
  // by time.
  expect(vistos()).toEqual(['A-1', 'A-2', 'A-3'])
  // As in the history: by its invoice, or how it was paid.
  for (const buscado of ['f-120', 'tarjeta']) {
    lista.buscar(buscado)
    expect(vistos(), buscado).toEqual(['A-3'])
  }
  await base.cerrar()
})

test('a sale stays under whom it was sold to, and says whom its invoice names where that is somebody else', () => {
  const vista = (nombre_cliente_factura: string) => {
    const fila = { nombre_cliente: 'Taller Martínez', estado_factura: 'TIMBRADA', uuid_cfdi: nuevoUuid() }
    const una = resumenDesdeFilaVentas({
      ...fila,
      serie_factura: 'A',
      folio_cfdi: 120,
      nombre_cliente_factura,
    })
    return [nombreComprador(una), facturaDe(una)]
  }
  // The buyer stays the one on the sale. The name on the invoice goes into the invoice text, and
  // the pattern leaves open how series and number are joined.
  expect(vista('MARTINEZ RUIZ JOSE')).toEqual([
    'Taller Martínez',
    expect.stringMatching(/^Factura \S*120 a MARTINEZ RUIZ JOSE$/),
  ])
  // The same name but for capitals and the accent: the text ends with the number and names nobody.
  expect(vista('TALLER MARTINEZ')[1]).toMatch(/120$/)
})

test('a sale waits for the cloud until that has taken it, and for nothing where there is no account', async () => {
  await abrirBaseDePrueba()
  const una = venta('V-1', lunes(9), { pendienteSubir: true })
  await guardarEnEquipo(tx => void tx.guardar('venta_local', documentoAFilaLocal(una)))
  const lista = registrar('ListaVentas', new ListaVentas())
  await lista.carga
  // Asks the list for the sale on each call, because the object it held before may have been
  // replaced when the upload is marked.
  const espera = () => esperaSubir(lista.porUuid(una.idUuid)!)
  // Without a token there is no account to send to, so the sale waits for nothing although it is
  // marked as pending.
  registrar('EstadoSesion', { token: '' } as never)
  expect(espera()).toBe(false)
  registrar('EstadoSesion', { token: 'suyo' } as never)
  expect(espera()).toBe(true)
  // The row of the sale is what the finished upload names; its id is what links the two.
  const filas = [{ tabla: 'ventas', id: una.idUuid, campos: {} }]
  await guardarEnEquipo(tx => marcarHecha(tx, { id: 'subida', op: '' } as never, { filas } as never))
  await vi.waitFor(() => expect(espera()).toBe(false))
})

test('a quote whose articles were sold is looked for among the closed ones', () => {
  const cotizacion = venta('C-1', lunes(9), { tipoDocumento: 'COTIZACION', estadoDocumento: 'ABIERTA' })
  // Each is laid over an open quote: as it is, with a sale made from it while its own state still
  // says ABIERTA, and cancelled on top of that, where the cancellation wins.
  const otras = [
    {},
    { folioVentaGenerada: 'V-1' },
    { estadoDocumento: 'CANCELADA', folioVentaGenerada: 'V-1' },
  ]
  expect(otras.map(campos => estadoFiltrado({ ...cotizacion, ...campos }))).toEqual([
    'Abiertas',
    'Cerradas',
    'Canceladas',
  ])
})

test('how a mixed sale was paid reads the same at another till, with what its transfer is found by at the bank', () => {
  const transferencia = { ...SIN_PAGO, formaPagoSat: '03', tipoCobro: 'TRANSFERENCIA', folioPago: 'SPEI-77' }
  // 4 in cash and 6 by transfer make up the total of 10.
  const propia = venta('V-1', lunes(9), {
    ...conEfectivo(transferencia, 4, 6),
    formaPago: 'MIXTO',
    estadoDocumento: 'CERRADA',
  })
  // Another till has nothing but the row that is sent, so the sale is read back from its fields
  // alone.
  const [{ id, campos }] = filasDeVenta(propia) as [CambioFila]
  const pagos = (una: DetalleVenta) => pagosDe(una).map(({ forma, monto }) => `${forma} ${monto}`)
  expect(pagos(propia)).toEqual(['Efectivo 4', 'Transferencia electrónica · ref. SPEI-77 6'])
  // The amounts and the reference come through unchanged; the transfer goes by a shorter name
  // there.
  expect(pagos(documentoDesdeFilaVentas({ id, ...campos }))).toEqual([
    'Efectivo 4',
    'Transferencia · ref. SPEI-77 6',
  ])
})

test('quotes come to what was offered, and to nothing beside what was sold', () => {
  const cotizacion = (estadoDocumento = 'ABIERTA') =>
    venta('C-1', lunes(9), { tipoDocumento: 'COTIZACION', estadoDocumento, total: 450 })
  const ofrecidas = [cotizacion(), cotizacion(), cotizacion('CANCELADA')]
  // Two open quotes of 450 make 900; the cancelled one adds nothing.
  expect(textoTotal(ofrecidas)).toBe('Cotizado $900.00')
  // One sale is enough to leave the quotes out: the total is its 10 and not 910.
  expect(textoTotal([...ofrecidas, venta('V-1', lunes(9))])).toBe('Total $10.00')
})

it('goes back to the sales when somebody else comes, or the tapes are no longer in use', async () => {
  await abrirBaseDePrueba()
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  sesion.activarUsuarioLocal()
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  // The other switches are copied along, so that only this one changes.
  await modulos.guardar({ ...modulos.interruptores, cobranza: true })
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  registrar('ListaVentas', new ListaVentas())
  const historial = new ControladorHistorialVentas()
  historial.fijarEnCinta(true)
  expect(historial.enCinta).toBe(true)
  // The controller is still the same one: it has to notice by itself that the module was switched
  // off.
  await modulos.guardar({ ...modulos.interruptores, cobranza: false })
  expect(historial.enCinta).toBe(false)
  await modulos.guardar({ ...modulos.interruptores, cobranza: true })
  sesion.activarUsuarioLocal({ ...sesion.usuarioActual, idUsuario: -7, usuario: 'maria' })
  expect(historial.enCinta).toBe(false)
})
