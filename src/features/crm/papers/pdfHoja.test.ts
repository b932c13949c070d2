/*
 * Checks the printed work sheet and the customer's history by generating real PDFs and reading
 * their text back. The tests open the data with abrirCaja, create sheets through the lists the app
 * itself uses, and wait for a list's carga before saving to it. Where a generator is handed the
 * sheet itself, some sheets are made with nuevo and never saved. Signing, editing and filtering
 * run through their own functions, while the module that opens a PDF in the viewer is replaced by
 * a spy.
 */
import { expect, test, vi } from 'vitest'
import { leerNombresDePapel } from '#app/nombresDePapel'
import { idDePersona, ListaUsuarios, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { nuevoUuid } from '#data/database/ids'
import { ListaClientes } from '#features/customers/ListaClientes'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { leerPdf } from '#features/documents/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { cambioTrasFirma } from '../cambioTrasFirma'
import { obtenerDocumentosHoja } from '../ListaDocumentosHoja'
import { obtenerEvidencias } from '../ListaEvidencias'
import { estaCerrada, fechaDeHoja, type Hoja, obtenerListaHojas, obtenerMaterialesHoja } from '../ListaHojas'
import { verHistorialHojas, verPdfHoja } from '../sheet/accionesHoja'
import { EdicionHoja } from '../sheet/EdicionHoja'
import { guardarFirma } from '../sheet/evidenciasHoja'
import { generarHistorialHojas } from './pdfHistorialHojas'
import { generarPdfHoja } from './pdfHoja'

/**
 * Vitest moves vi.mock above the imports, so the spy has to be created with vi.hoisted to exist by
 * the time the factory runs.
 */
const abrirPdfEnVisor = vi.hoisted(() => vi.fn())
// The factory offers this one function. The sheet's report also imports pdfDeDocumento from the
// same module, so a test whose document is present on the device would have to add it here.
vi.mock('#features/documents/puertas', () => ({ abrirPdfEnVisor }))

test('the customer reads what was done, with what, and what it comes to', async () => {
  const { cliente } = await abrirCaja({
    clientes: [{ nombreCliente: 'Ana', telefonoCliente: '8112345678', rfcCliente: 'RUAA800101AB1' }],
  })
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  // Months count from 0, so these dates are 2 and 5 March. They differ on purpose: a closing date
  // equal to the first one isn't printed a second time.
  const hoja = await hojas.guardar(
    hojas.nuevo({
      titulo: 'Laptop lenta',
      tipo: 'COMPUTO',
      cliente: cliente('Ana').idUuid,
      informe: '<p>Se cambió el <b>disco</b></p>',
      firmaCliente: 'Ana Ruiz',
      computo_enciende: 'S',
      computo_acceso_guardado: 'S',
      fechaProgramada: new Date(2026, 2, 2),
      fechaCierre: new Date(2026, 2, 5),
    }),
  )
  // Two at 1,160.00 come to the 2,320.00 expected as the total.
  const renglon = { hoja: hoja.idUuid, descripcion: 'Disco', cantidad: 2, precio: 1160 }
  await materiales.guardar(materiales.nuevo(renglon))
  const paginas = await leerPdf(await generarPdfHoja(hoja))
  // The pages are joined, so the expectations don't depend on where a page breaks.
  const texto = paginas.map(pagina => pagina.texto).join(' ')
  for (const parte of [
    ...['Laptop lenta', 'Ana Ruiz', 'disco', 'Enciende: Sí', '$1,160.00', 'TOTAL $2,320.00'],
    ...['RFC: RUAA800101AB1', 'Tel. 8112345678', 'Si el equipo viene mojado'],
    ...['02/03/2026', '05/03/2026', 'RECEPCIÓN DEL EQUIPO', '(Sin observaciones)'],
  ])
    expect(texto).toContain(parte)
  // Nor that there is a password.
  expect(texto).not.toContain('Contraseña')
})

test('who did the work and for whom stands on the paper, also right after a start, when nobody has read yet who they are', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const [hojas, gente] = [obtenerListaHojas(), obtenerListaUsuarios()]
  await Promise.all([hojas.carga, gente.carga])
  const beto = await gente.guardar(gente.nuevo({ nombre: 'Beto Ruiz' }))
  const hoja = await hojas.guardar(
    hojas.nuevo({
      titulo: 'Tablero',
      tipo: 'SERVICIOS',
      cliente: cliente('Ana').idUuid,
      persona: beto.idUuid,
    }),
  )
  // New, unread lists take the place of the loaded ones, as after a start. The names can then only
  // get onto the paper if the generator itself waits for them, which it does through
  // nombresDePapel.
  registrar('ListaUsuarios', new ListaUsuarios())
  registrar('ListaClientes', new ListaClientes())
  registrar('ListaProveedores', new ListaProveedores())
  registrar('NombresDePapel', leerNombresDePapel)
  // The s flag lets the dot cross line breaks. The names are looked for after the labels, the
  // customer's before the technician's, as the blocks stand from left to right.
  const texto = (await leerPdf(await generarPdfHoja(hoja))).map(una => una.texto).join(' ')
  // Under their signatures.
  expect(texto).toMatch(/Realizó el servicio.*Ana.*Beto Ruiz/s)
})

test('a photo that waits on the phone that took it has its place on the paper', async () => {
  await abrirCaja()
  const [hojas, evidencias] = [obtenerListaHojas(), obtenerEvidencias()]
  await Promise.all([hojas.carga, evidencias.carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Tablero' }))
  // Only the records are saved, with no picture behind them. The second has no caption and so must
  // be named by its place, "Evidencia 2".
  for (const leyenda of ['Antes', ''])
    await evidencias.guardar(evidencias.nuevo({ registro: hoja.idUuid, leyenda }))
  const texto = (await leerPdf(await generarPdfHoja(hoja))).map(una => una.texto).join(' ')
  for (const parte of ['EVIDENCIAS (2)', '(Sin imagen)', 'Antes', 'Evidencia 2'])
    expect(texto).toContain(parte)
})

test('the sheet of a service says what was asked for and where, though nobody typed the customer’s address again', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerMaterialesHoja().carga])
  const lugar = await obtenerListaSucursalesCliente().crear(cliente('Ana'), {
    nombreSucursal: 'Bodega norte',
    direccionTexto: 'Av. Juárez 10',
  })
  // The sheet has a branch but no answers. The branch alone must not bring up the technical
  // section, which is what the first expectation guards.
  const hoja = hojas.nuevo({ titulo: 'Soldar reja', tipo: 'SERVICIOS', lugar: lugar.idUuid })
  const escrito = async (de: Hoja) =>
    (await leerPdf(await generarPdfHoja(de))).map(una => una.texto).join(' ')
  // Nothing was noted: no empty sheet.
  expect(await escrito(hoja)).not.toContain('lugar de visita')
  // One answer is enough for the section to appear, and the empty address field is then filled
  // from the branch.
  const contestada = { ...hoja, cotizacion_alcance_solicitado: 'Dos bisagras' }
  for (const parte of ['Alcance solicitado: Dos bisagras', 'lugar de visita: Bodega norte · Av. Juárez 10'])
    expect(await escrito(contestada)).toContain(parte)
  // An address typed on the sheet goes before the branch's.
  expect(await escrito({ ...contestada, cotizacion_direccion_sitio: 'Calle 5' })).toContain('visita: Calle 5')
})

test('the history of a customer begins with the oldest work', async () => {
  await abrirCaja()
  const hojas = obtenerListaHojas()
  // These sheets are never saved; the generator works on the objects it is given.
  const hoja = (titulo: string, dia: number) =>
    hojas.nuevo({
      titulo,
      tipo: 'COMPUTO',
      fechaProgramada: new Date(2026, 2, dia),
      computo_marca: 'HP',
      computo_numero_serie: '5CD1',
      computo_falla_reportada: 'Ruido',
    })
  // Handed over with the newer one first, so the right order on paper can only come from the
  // sorting.
  const [pagina] = await leerPdf(await generarHistorialHojas('Ana', [hoja('Segunda', 9), hoja('Primera', 2)]))
  const { texto } = pagina!
  // indexOf gives -1 for a missing text, and without this check a missing "Primera" would let the
  // next line pass.
  expect(texto.indexOf('Primera')).toBeGreaterThan(0)
  expect(texto.indexOf('Segunda')).toBeGreaterThan(texto.indexOf('Primera'))
  expect(texto).toContain('Equipo: HP S/N 5CD1 · Falla reportada: Ruido')
})

test('the history holds what the filters let through of a customer’s work, though the list shows open sheets alone', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }] })
  const hojas = obtenerListaHojas()
  await hojas.carga
  // The month counts from 0: 2 is March and 1 is February. No type is given, and the choice of
  // COTIZACION further down relies on that being what a new sheet starts with.
  const hoja = (titulo: string, mes: number, datos: Partial<Hoja> = {}) =>
    hojas.nuevo({ titulo, cliente: cliente('Ana').idUuid, fechaProgramada: new Date(2026, mes, 9), ...datos })
  // Most of these sheets differ from "Abierta" in a single point besides being closed, so that a
  // wrong result tells which condition failed.
  const lista = new ListaFiltrada({
    fuente: () => [
      hoja('Abierta', 2),
      hoja('Terminada', 2, { estado: 'CERRADA' }),
      hoja('De antes', 1, { estado: 'CERRADA' }),
      hoja('De otra cosa', 2, { estado: 'CERRADA', tipo: 'CAMARAS' }),
      hoja('De otro', 2, { estado: 'CERRADA', cliente: cliente('Beto').idUuid }),
      hoja('De un colega', 2, { estado: 'CERRADA', persona: 'luis' }),
    ],
    texto: ({ titulo }) => [titulo],
    fecha: fechaDeHoja,
    elecciones: [
      { clave: 'tipo', etiqueta: 'Tipo', todos: 'Todos', valor: ({ tipo }) => tipo },
      {
        clave: 'persona',
        etiqueta: 'Asignado a',
        todos: 'De todos',
        // A sheet without a person goes under this text, and the same text is what elegir picks
        // below, so the two must stay equal.
        valor: ({ persona }) => persona || 'Mis hojas',
      },
    ],
    filtros: [{ clave: 'activas', grupo: 'estado', etiqueta: 'Activas', pasa: una => !estaCerrada(una) }],
  })
  lista.empezarCon('activas')
  // The last day is given as 31 March at 00:00 and is expected in print as 31/03. As the generator
  // takes a millisecond off the end, the list has to pass on an end later than the one given here.
  lista.fijarPeriodo('fechas', { desde: new Date(2026, 2, 1), hasta: new Date(2026, 2, 31) })
  lista.elegir({ clave: 'tipo' }, 'COTIZACION')
  lista.elegir({ clave: 'persona' }, 'Mis hojas')
  await verHistorialHojas(lista)
  // The spy's first argument is the finished PDF.
  const [pagina] = await leerPdf(abrirPdfEnVisor.mock.lastCall![0])
  // The closed sheet and the colleague's are expected although the list is set to open sheets and
  // to "Mis hojas": the history goes past those two choices but keeps to the period and the type.
  for (const parte of [
    ...['Abierta', 'Terminada', 'De un colega'],
    ...['Periodo: 01/03/2026 — 31/03/2026', 'Tipo filtro: COTIZACION'],
  ])
    expect(pagina!.texto).toContain(parte)
  // They fall out by period, by customer and by type, in this order.
  for (const ajena of ['De antes', 'De otro', 'De otra cosa']) expect(pagina!.texto).not.toContain(ajena)
})

test('a sheet that was changed after the customer signed says so, until he signs again', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Disco', stock: 5, precioVenta: 99.99 }] })
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerMaterialesHoja().carga])
  const { idUuid } = await hojas.guardar(
    hojas.nuevo({ titulo: 'Laptop', tipo: 'COMPUTO', informe: '<p>Limpieza</p>' }),
  )
  const { f, renglones } = new EdicionHoja(hojas.porUuid(idUuid))
  // The sheet is asked for anew at each call, so the paper is drawn from what was saved last and
  // not from an older copy.
  const loDice = async () => {
    const paginas = await leerPdf(await generarPdfHoja(hojas.porUuid(idUuid)!))
    return paginas.some(({ texto }) => texto.includes('Cambió después de firmarse'))
  }
  const firmar = () => guardarFirma(idUuid, 'cliente', new Uint8Array([1]))
  // The save has to return something. Otherwise a change that was never stored would look like one
  // that leaves the signature valid.
  const cambiar = async (hacer: () => void) => {
    hacer()
    expect(await f.guardar()).toBeDefined()
    return loDice()
  }
  // Without a signature there is nothing to have changed after.
  expect(await loDice()).toBe(false)
  await firmar()
  // His name is written below the signature.
  expect(await cambiar(() => f.cambiar('firmaCliente', 'Ana'))).toBe(false)
  // Unlike the name, the report is part of what he signed for, so the notice appears, and the new
  // signature below takes it away.
  expect(await cambiar(() => f.cambiar('informe', '<p>Limpieza y disco</p>'))).toBe(true)
  await firmar()
  expect(await loDice()).toBe(false)
  // Materials count as much as text: a line added after the second signature brings the notice
  // back.
  expect(await cambiar(() => renglones.agregar(articulo('Disco')))).toBe(true)
})

test('whoever signed as nobody’s customer has signed also once the till has named him', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerMaterialesHoja().carga])
  const { idUuid } = await hojas.guardar(hojas.nuevo({ titulo: 'Laptop', tipo: 'COMPUTO' }))
  await guardarFirma(idUuid, 'cliente', new Uint8Array([1]))
  // Read again after signing, so that the copies below start from the sheet as the list holds it
  // at that point.
  const firmada = hojas.porUuid(idUuid)!
  const deAna = { ...firmada, cliente: cliente('Ana').idUuid }
  // The first copy differs in the customer alone and counts as unchanged; the second has another
  // report as well and counts as changed.
  expect([deAna, { ...deAna, informe: 'Disco nuevo' }].map(cambioTrasFirma)).toEqual([false, true])
})

test('the owner’s own work has his signature alone, a colleague’s a place for him to sign', async () => {
  await abrirCaja()
  const [hojas, usuarios] = [obtenerListaHojas(), obtenerListaUsuarios()]
  await hojas.carga
  const luis = { idCuenta: 'c-luis', usuario: 'luis', nombre: 'Luis', activo: true }
  // The dueno mark is what sets her apart from Luis.
  const ana = { idCuenta: 'c-ana', usuario: 'ana', nombre: 'Ana', activo: true, dueno: true }
  await usuarios.anotar([ana, luis])
  // Looks for the label of the technician's block, which is left out when the work counts as the
  // authorizer's own.
  const seFirmaAparte = async (datos: Partial<Hoja>) => {
    const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Visita', tipo: 'SERVICIOS', ...datos }))
    return (await leerPdf(await generarPdfHoja(hoja))).some(({ texto }) => /realiz. el servicio/i.test(texto))
  }
  const [deAna, deLuis] = [ana, luis].map(idDePersona)
  expect(await seFirmaAparte({ persona: deAna })).toBe(false)
  expect(await seFirmaAparte({ persona: deLuis })).toBe(true)
  // Assigned to the owner, but with another name written as technician: the written name prevails
  // and Beto gets his own place.
  expect(await seFirmaAparte({ persona: deAna, firmaTecnico: 'Beto' })).toBe(true)
})

test('whoever opens a report without signatures, whose quote is elsewhere, reads that both are missing', async () => {
  await abrirCaja()
  const [hojas, documentos] = [obtenerListaHojas(), obtenerDocumentosHoja()]
  await Promise.all([hojas.carga, documentos.carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Visita', tipo: 'SERVICIOS' }))
  // The id belongs to no sale on this device, so the quote is listed on the sheet but can't be
  // attached.
  const cotizacion = { documento: nuevoUuid(), folio: 'C-1', tipo: 'COTIZACION' } as const
  await documentos.guardar(documentos.nuevo({ hoja: hoja.idUuid, ...cotizacion }))
  await verPdfHoja(hoja)
  // Polled, because the notice may come after verPdfHoja has returned. The pattern wants both
  // complaints in one message, the signature first.
  await expect.poll(() => avisos.banner?.mensaje).toMatch(/la firma del cliente.*sin anexo/)
})
