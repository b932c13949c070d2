/*
 * Follows goods from a supplier order or a supplier's invoice into a receipt, with the services
 * working on a test database. The order tests take what is still to come from ingresoDePedido and
 * bring it in either through recepcionDePedido and registrarOperacion or through
 * ControladorIngreso. The invoice tests read a document with leerDocumentoCompra, open a
 * ControladorRevisionPrecarga on it and look at its lines, its draft and its photos. Before each
 * test the database is opened, the role set and the articles loaded; the tests register what else
 * they need, the supplier list ahead of the order service.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { obtenerUniones } from '#business/article/ListaUniones'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { Adjuntos } from '#data/media/Adjuntos'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ControladorIngreso } from '#features/warehouse/receipts/ControladorIngreso'
import { SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { pedirIngreso } from '#features/warehouse/receipts/permisoIngreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { claveBorrador } from '#ui/forms/borradores'
import { ListaProveedores } from './ListaProveedores'
import { ControladorPedidoProveedor } from './orders/ControladorPedidoProveedor'
import { pedirPedido } from './orders/permisoPedido'
import { ingresoDePedido, recepcionDePedido } from './orders/puertas'
import { ServicioPedidosProveedor } from './orders/ServicioPedidosProveedor'
import {
  borrarBorradorPrecarga,
  borrarPapelesSueltos,
  leerBorradorPrecarga,
  precargaAMedias,
} from './review/borradorPrecarga'
import { ControladorRevisionPrecarga } from './review/ControladorRevisionPrecarga'
import { leerDocumentoCompra } from './review/DocumentoCompra'
import { estadoLinea } from './review/LineaPrecarga'
import { facturasCapturadas } from './review/ListaFacturasCapturadas'
import { reconocer } from './review/leerDocumentoDeCompra'
import { alGuardarIngreso, descartarPrecarga, precargarIngreso, retomarPrecarga } from './review/puertas'

const articulos = new ServicioArticulos()
/**
 * The name is also the SKU, so that tests can scan a product by its name; it begins with no stock.
 */
const crear = (nombre: string, cambios = {}) =>
  articulos.crearArticuloLocal({ nombre, sku: nombre, ...cambios }, { deltaStock: 0 })

// The database has to be open before the list of articles loads from it, and the load is awaited
// so that products can be created and found at once.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  await registrar('ListaArticulos', new ListaArticulos()).carga
})

test('an order that arrives bit by bit asks for the rest, and is done with the last of it', async () => {
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const norte = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const clavo = await crear('Clavo', { precioCompra: 2.5, idProveedorPreferido: norte.idProveedor })
  const cable = await crear('Cable')
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const pedidas = [
    { articulo: clavo, cantidad: 3 },
    { articulo: cable, cantidad: 1.5 },
  ]
  const { idUuid } = await servicio.crear('', pedidas, (await pedirPedido(''))!)
  // Ordered by telephone: ticked off, but nothing has come.
  await new ControladorPedidoProveedor(idUuid).marcar(servicio.lineas.todos, true)
  // Receives what the order still asks of one supplier, or llegan pieces of each line where that
  // is given. The answer is what was asked before these goods came, so an expectation shows the
  // effect of the receipt before it.
  const recibir = async (idProveedor: string, llegan?: number) => {
    const { lineas, vinculo } = (await ingresoDePedido(idUuid, idProveedor))!
    const llegadas = lineas.map(linea => ({ ...linea, cantidad: llegan ?? linea.cantidad }))
    const parte = await recepcionDePedido(vinculo.idPedido, nuevoUuid(), llegadas)
    await registrarOperacion({ tipo: 'ingreso.crear', descripcion: 'Ingreso', ...parte })
    return lineas
  }
  // Not what it cost when it was ordered: other nails may have come since.
  const deClavo = { idArticulo: clavo.idArticulo, nota: '' }
  expect(await recibir(norte.idUuid, 1)).toEqual([{ ...deClavo, cantidad: 3 }])
  expect(await recibir(norte.idUuid)).toEqual([{ ...deClavo, cantidad: 2 }])
  expect(servicio.pedidos.porUuid(idUuid)?.estado).toBe('ABIERTO')
  // An empty supplier stands for the lines without one, unlike undefined, which takes in all of
  // them. The 1.5 ordered are asked for as 2, since this product is counted in whole pieces.
  expect(await recibir('')).toMatchObject([{ idArticulo: cable.idArticulo, cantidad: 2 }])
  expect(servicio.pedidos.porUuid(idUuid)?.estado).toBe('COMPLETADO')
  // A finished order still gives an answer, with nothing in it; undefined is for an order that
  // isn't there.
  expect((await ingresoDePedido(idUuid))?.lineas).toEqual([])
})

test('who counts a delivery with the scanner counts what came, size by size, and not once more what was ordered', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ListaProveedores', new ListaProveedores())
  const playera = await crear('Playera', { sku: 'PLA' })
  const variantes = obtenerListaVariantes()
  await variantes.carga
  // Size G has a cost of its own and M has none, which shows below as 90 against an undefined cost
  // in the order and 0 in the receipt.
  const [m, g] = [{ talla: 'M' }, { talla: 'G', costo: 90 }].map(una =>
    variantes.nuevo({ idProducto: playera.idUuid, codigoBarras: `75${una.talla}`, ...una }),
  )
  await variantes.guardarVarios([m!, g!])
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const { idUuid } = await servicio.crear('', [], (await pedirPedido(''))!)
  const pedido = new ControladorPedidoProveedor(idUuid)
  for (const codigo of ['3*75M', '2*75G']) await pedido.renglones.escanear(codigo)
  expect(
    servicio.lineas.todos.map(({ idVariante, cantidad, costoUnitario }) => [
      idVariante,
      cantidad,
      costoUnitario,
    ]),
  ).toEqual([
    [m!.idUuid, 3, undefined],
    [g!.idUuid, 2, 90],
  ])

  const ingreso = new ControladorIngreso()
  ingreso.aplicar((await ingresoDePedido(idUuid))!)
  // The receipt already holds 3 and 2 from the order. The first scan of a size starts its count
  // afresh, so two scans of M make 2 and not 5.
  for (const codigo of ['75M', '75M', '75G']) await ingreso.renglones.escanear(codigo)
  expect(ingreso.renglones.todos.map(({ variante, cantidad, neto }) => [variante, cantidad, neto])).toEqual([
    [m!.idUuid, 2, 0],
    [g!.idUuid, 1, 90],
  ])
})

test('two receipts of one order that are saved at the same instant end it', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  const clavo = await crear('Clavo')
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const pedido = await servicio.crear('', [{ articulo: clavo, cantidad: 3 }], (await pedirPedido(''))!)
  const permiso = (await pedirIngreso([]))!
  const datos = {
    idProveedor: '',
    ...SIN_PAPELES,
    conIva: true,
    aCredito: false,
    idPedido: pedido.idUuid,
  }
  // Neither saving waits for the other. Were one to work from a count taken before the other was
  // saved, 1 or 2 pieces would be lost and the order would stay open for them.
  await Promise.all(
    [1, 2].map(cantidad =>
      obtenerIngresos().crearIngreso(
        { ...datos, lineas: [{ articulo: clavo, cantidad, costo: 2, nota: '' }] },
        permiso,
      ),
    ),
  )
  expect(servicio.lineas.todos).toMatchObject([{ marcado: true }])
  expect(servicio.abiertos).toEqual([])
})

test('half of what was ordered is ticked off with the other half', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  const clavo = await crear('Clavo')
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const pedido = await servicio.crear('', [{ articulo: clavo, cantidad: 3 }], (await pedirPedido(''))!)
  // One of three leaves the line unticked; with two more, 1 + 2 reaches what was ordered.
  for (const [llegan, marcado] of [
    [1, false],
    [2, true],
  ] as const) {
    const parte = await recepcionDePedido(pedido.idUuid, nuevoUuid(), [
      { idArticulo: clavo.idArticulo, cantidad: llegan },
    ])
    await registrarOperacion({ tipo: 'ingreso.crear', descripcion: 'Ingreso', ...parte })
    expect(servicio.lineas.todos).toMatchObject([{ marcado }])
  }
})

// The supplier is saved once with the RFC that the invoice bears and once without any, where his
// name has to lead back to him.
test.each([
  'DNO010101AA1',
  // Written down by his name alone.
  '',
])('what was assigned once is known in the next invoice, with the pieces in a box: RFC «%s»', async rfc => {
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const refresco = await crear('Refresco de cola')
  const factura = leerDocumentoCompra({
    documento: { rfcEmisor: 'DNO010101AA1', proveedorTexto: 'NORTE', folio: 'A9' },
    lineas: [
      { codigo: 'R-600', descripcion: 'RFCO 600', cantidad: 2, unidad: 'CAJA', costoUnitario: 100 },
      { descripcion: 'FLETE', cantidad: 1, costoUnitario: 50 },
    ],
  })
  const revision = new ControladorRevisionPrecarga((await reconocer(factura)).documento)
  const [cajas, flete] = revision.lineas
  // Red is a line without a product; both have to be dealt with, one by assigning it and one by
  // removing it, before falta is empty.
  expect(revision.lineas.map(estadoLinea)).toEqual(['rojo', 'rojo'])
  revision.asignarArticulo(cajas!, refresco)
  // Two boxes of 24 come in as 48 pieces, and 100 for a box becomes 100 / 24 = 4.1666 for a piece.
  revision.escribir(cajas!, 'factorConversion', '24')
  revision.quitar(flete!)
  expect(revision.falta).toBeUndefined()
  revision.alCerrar()
  expect(leerBorradorPrecarga()?.lineas).toHaveLength(1)

  const { lineas, vinculo } = revision.resultado
  expect(lineas).toMatchObject([
    {
      idArticulo: refresco.idArticulo,
      cantidad: 48,
      costoUnitario: expect.closeTo(4.1666),
      nota: '2 CAJA x 24',
    },
  ])
  const foto = { nombre: 'a.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(1) }
  await new Adjuntos({ de: 'precarga', id: 'p' }).agregar(foto)
  const { idUuid: idProveedor } = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE', rfc }))
  // Saving the receipt hands the photo over from the review's papers to the purchase, clears the
  // draft and keeps the assignment that vinculo carries for the next invoice.
  await alGuardarIngreso({
    idIngreso: 'i',
    idProveedor,
    vinculo: { ...vinculo, idsDocumentos: ['p'] },
  })
  expect(new Adjuntos({ de: 'compra', id: 'i' }).todos).toHaveLength(1)
  expect(leerBorradorPrecarga()).toBeUndefined()

  // The same document is read again: the drink is known with its 24 pieces, while the freight,
  // which was removed and not assigned, stays unknown.
  const segunda = await reconocer(factura)
  expect(segunda.proveedor?.idUuid).toBe(idProveedor)
  expect(segunda.documento.lineas).toMatchObject([
    { confianza: 'alta', factorConversion: 24, articuloSugerido: { idArticulo: refresco.idArticulo } },
    { confianza: 'sin_match' },
  ])
})

test('an invoice’s photos stay with the receipt that is being written, and with a review that waits: no others do', async () => {
  const papeles = (id: string) => new Adjuntos({ de: 'precarga', id })
  const quedan = () => ['ingreso', 'revision', 'suelta'].filter(id => papeles(id).todos.length)
  // Each reading puts a photo away and closes a review of it, so the last one read is the draft
  // that waits.
  const leer = async (id: string) => {
    await papeles(id).agregar({ nombre: 'a.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(1) })
    const { alCerrar } = new ControladorRevisionPrecarga(
      leerDocumentoCompra({ documento: { idDocumentos: id } }),
    )
    alCerrar()
  }
  const { preferencias } = plataforma()
  const escrito = claveBorrador('/ingreso-mercancia')
  // A receipt that is being written is known by its stored draft, whose vinculo names the papers
  // it needs.
  await preferencias.guardar(escrito, JSON.stringify({ vinculo: { idsDocumentos: ['ingreso'] } }))
  await leer('ingreso')
  // Looked over once more, and thrown away: the receipt stays as it is.
  await borrarBorradorPrecarga()
  // The second review takes the place of the first, which leaves the photo of «suelta» without
  // anything that names it.
  for (const id of ['suelta', 'revision']) await leer(id)
  // Called without a time it spares a photo that was just added; a time one second ahead counts it
  // as old, and then the loose one goes.
  await borrarPapelesSueltos()
  expect(quedan()).toEqual(['ingreso', 'revision', 'suelta'])
  await borrarPapelesSueltos(new Date(Date.now() + 1000))
  expect(quedan()).toEqual(['ingreso', 'revision'])

  // The receipt is saved, or lets go of its paper: the other invoice goes on waiting.
  await preferencias.quitar(escrito)
  // No draft names this paper any more, so it goes; the review that waits has another one and
  // keeps both its photo and its draft.
  await descartarPrecarga(['ingreso'])
  expect([quedan(), leerBorradorPrecarga()?.documento.idDocumentos]).toEqual([['revision'], 'revision'])
  await borrarBorradorPrecarga()
  expect(quedan()).toEqual([])
})

test('another invoice takes the place of one that was left half-way only where somebody says so', async () => {
  const papeles = { documento: { folio: 'A9', idDocumentos: 'p' }, lineas: [{ descripcion: 'CBL 12' }] }
  new ControladorRevisionPrecarga(leerDocumentoCompra(papeles)).alCerrar()
  // The file dialog comes back with nothing chosen, so the calls tell whether it was opened at
  // all.
  const elegir = vi.spyOn(plataforma().sistema, 'elegirArchivos').mockResolvedValue([])
  // Going back opens no file dialog, discarding opens it once; as no file is chosen either way,
  // there is nothing to answer and the old draft is still there afterwards.
  for (const [respuesta, leidas] of [
    [undefined, 0],
    ['descartar', 1],
  ] as const) {
    const leida = precargarIngreso('archivo', null)
    navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), respuesta)
    expect([await leida, elegir.mock.calls.length]).toEqual([undefined, leidas])
  }
  expect(leerBorradorPrecarga()?.documento.folio).toBe('A9')

  // Or it goes on, also in a receipt that has lines already; that of another invoice isn't asked for it.
  const conLineas = { uuidCfdi: 'otra', alias: [] }
  for (const seguir of [() => precargarIngreso('archivo', null), () => retomarPrecarga(conLineas)]) {
    const leida = seguir()
    navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), 'continuar')
    // The question and the review are two entries one after the other, so this waits for the
    // review by its name before closing it.
    await vi.waitUntil(() => navegador.tope?.nombre === 'app-modal-pantalla-completa')
    navegador.cerrarEntrada(navegador.tope!, { referencia: 'A9' })
    expect(await leida).toEqual({ referencia: 'A9' })
  }
  // The one call is from the discarding above: going on with a draft asks for no file.
  expect(elegir).toHaveBeenCalledOnce()
  const otraFactura = { documento: { uuid: 'ésta', idDocumentos: 'p' }, lineas: [] }
  new ControladorRevisionPrecarga(leerDocumentoCompra(otraFactura)).alCerrar()
  // The draft now has a UUID that isn't the one the receipt carries, so it isn't offered.
  expect(await retomarPrecarga(conLineas)).toBeUndefined()
  // Nor does it get in by being asked for: the receipt would bear its folio, and its own invoice could be entered again.
  const leida = precargarIngreso('archivo', conLineas)
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), 'continuar')
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), { referencia: 'ésta' })
  expect(await leida).toBeUndefined()
})

test('a ticket with another name on it is from whom the cloud knows behind it', async () => {
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const norte = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  // The name on the paper matches no supplier, so what decides is the number suggested with it; 0
  // is no supplier.
  const ticket = (idProveedor: number) =>
    reconocer(
      leerDocumentoCompra({
        documento: { proveedorTexto: 'LA ESQUINA' },
        proveedorSugerido: { idProveedor },
      }),
    )
  expect((await ticket(norte.idProveedor)).proveedor?.idUuid).toBe(norte.idUuid)
  expect((await ticket(0)).proveedor).toBeUndefined()
})

test('what is scanned is right, or is the line that nobody knew', async () => {
  const [clavo, cable] = [await crear('Clavo', { codigoBarras: '111111' }), await crear('Cable')]
  const lineas = [
    { confianza: 'media', articuloSugerido: { idArticulo: clavo.idArticulo } },
    { descripcion: 'CBL 12' },
  ]
  const revision = new ControladorRevisionPrecarga(leerDocumentoCompra({ documento: {}, lineas }))
  // The code belongs to the product suggested for the first line, and that alone confirms it.
  await revision.escanear('111111')
  // No line has this product, so the user is asked which one it is; the promise is kept until the
  // dialog has been answered with the second line.
  const eleccion = revision.escanear('Cable')
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), revision.lineas[1])
  await eleccion
  expect(revision.lineas.map(l => [l.articulo?.idArticulo, l.confirmada])).toEqual([
    [clavo.idArticulo, true],
    [cable.idArticulo, true],
  ])
  revision.alCerrar()
})

test('a new product begins with what one piece of its line costs, as the line shows it', () => {
  const lineas = [
    { descripcion: 'GALLETAS', costoUnitario: 240, factorConversion: 12 },
    { descripcion: 'FLETE', costoUnitario: 100 },
    { descripcion: 'MUESTRA' },
  ]
  const revision = new ControladorRevisionPrecarga(leerDocumentoCompra({ documento: {}, lineas }))
  const costos = () => revision.lineas.map(linea => revision.articuloNuevo(linea).datos)
  // 240 for a box of 12 is 20.00 a piece, and 23.20 with the 16 % of IVA.
  expect(costos()[0]).toMatchObject({ costo: '23.20', costoConIva: true })
  revision.cambiarRegistrarConIva(false)
  expect(costos()[0]).toMatchObject({ costo: '20.00', costoConIva: false })
  // Freight only adds to what the goods cost.
  for (const datos of costos().slice(1)) expect(datos).not.toHaveProperty('costo')
  revision.alCerrar()
})

test('a product that is not in the catalogue, or no longer, is asked for: no receipt could take it', async () => {
  const { idArticulo } = await crear('Clavo')
  // The second number is 1000 past the product just created, so it finds nothing, however sure the
  // document is of it.
  const lineas = [idArticulo, idArticulo + 1000].map(numero => ({
    descripcion: `Caja ${numero}`,
    articuloSugerido: { idArticulo: numero, nombreArticulo: 'Clavo' },
    confianza: 'alta',
  }))
  const documento = leerDocumentoCompra({ documento: {}, lineas })
  expect(new ControladorRevisionPrecarga(documento).contar('rojo')).toBe(1)
  // It was there when the review was left half-way.
  const borrador = {
    documento,
    lineas: documento.lineas.map(({ articuloSugerido: articulo, ...linea }, uid) => ({
      ...linea,
      uid,
      articulo,
      confirmada: true,
    })),
    idProveedor: '',
    referencia: '',
    aCredito: false,
    registrarConIva: true,
    guardadoEn: new Date(),
  }
  // The draft holds both lines as confirmed. The product is looked up again all the same, so the
  // second one is red.
  const revision = new ControladorRevisionPrecarga(documento, '', borrador)
  expect(revision.lineas.map(estadoLinea)).toEqual(['verde', 'rojo'])
})

test('leads from one line that nobody knows to the next, however many are right', async () => {
  const clavo = await crear('Clavo de 3')
  const buena = { confianza: 'alta', articuloSugerido: { idArticulo: clavo.idArticulo } }
  const lineas = [buena, { descripcion: 'A' }, buena, { descripcion: 'B' }]
  const revision = new ControladorRevisionPrecarga(leerDocumentoCompra({ documento: {}, lineas }))
  // The lines that are right are passed over, and after the last unknown one it begins again with
  // the first.
  const vistas = Array.from({ length: 3 }, () => revision.siguientePendiente()?.descripcion)
  expect(vistas).toEqual(['A', 'B', 'A'])
  revision.alCerrar()
})

// The same invoice is told by its UUID, whatever the case of its letters, and leaves falta set.
// The same number from the same supplier is noted in mismoFolio and stops nothing.
test.each([
  ['the same invoice', { uuid_cfdi: 'AB-1' }, { uuid: 'ab-1' }, 'Esta factura ya se capturó'],
  ['one with the same number', { folio_proveedor: 'a9', id_proveedor: 'n' }, { folio: 'A9' }, undefined],
])('%s was received before: the user is told', async (_, fila, documento, falta) => {
  // Writes a purchase row directly, so that it holds little more than the columns that the case is
  // about.
  const compras = new RegistrosNube<{ idUuid: string }>({
    tabla: 'compras',
    tipo: 'compra',
    titulo: 'Compra',
    nombre: () => '',
    leer: ({ id }) => ({ idUuid: String(id) }),
    escribir: () => ({ estado: 'recibida', ...fila }),
  })
  await compras.guardar({ idUuid: nuevoUuid() })
  const { idArticulo } = await crear('Clavo')
  const lineas = [{ confianza: 'alta', articuloSugerido: { idArticulo } }]
  const revision = new ControladorRevisionPrecarga(leerDocumentoCompra({ documento, lineas }), 'n')
  // Both answers come from the list of captured invoices; before it has loaded it would know none.
  await facturasCapturadas().carga
  expect(revision.yaCapturada ?? revision.mismoFolio).toBeDefined()
  expect(revision.falta).toBe(falta)
  revision.alCerrar()
  // Nobody is asked to go on with what is in the stock.
  expect((await precargaAMedias()) === undefined).toBe(revision.yaCapturada !== undefined)
})

test('sixty lines made of what runs short are ticked off, received on credit, and everything agrees', async () => {
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const { idUuid: idProveedor, idProveedor: numero } = await proveedores.guardar(
    proveedores.nuevo({ nombre: 'NORTE' }),
  )
  // Sixty products have a minimum of 3 and no stock, so each asks for twice the minimum, 6; the
  // last two have no minimum and ask for nothing.
  for (let i = 0; i < 62; i++)
    await crear(`A${i}`, { precioCompra: 2, stockMinimo: i < 60 ? 3 : 0, idProveedorPreferido: numero })
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const { idUuid } = await servicio.crear('Lunes', [], (await pedirPedido(''))!)
  const pedido = new ControladorPedidoProveedor(idUuid)
  await pedido.agregarVarios(pedido.faltantes)
  expect(pedido.lineas).toHaveLength(60)
  // Ticked lines are still awaited: the receipt below gets all sixty.
  await pedido.marcar(pedido.lineas, true)

  const ingreso = new ControladorIngreso()
  expect(ingreso.aplicar((await ingresoDePedido(idUuid, idProveedor))!)).toBe(60)
  ingreso.f.cambiar('aCredito', true)
  await ingreso.f.guardar()

  expect(pedido.pedido.estado).toBe('COMPLETADO')
  expect(buscar('ListaArticulos').todos.map(({ stock }) => stock)).toEqual([...Array(60).fill(6), 0, 0])
  // Sixty lines of 6 pieces at 2 are 720, and 835.20 with IVA.
  expect(proveedores.porUuid(idProveedor)?.deuda).toBeCloseTo(60 * 6 * 2 * 1.16)
  expect(pedido.faltantes).toEqual([])
  // Of what was never there nobody misses anything.
  const ultimo = buscar('ListaArticulos').todos.at(-1)!
  expect(pedido.agotados(new Set())).toEqual([])
  // With neither stock nor minimum it is listed where its UUID is passed, and then for 2, the
  // least that goes beyond a minimum of 0.
  expect(pedido.agotados(new Set([ultimo.idUuid]))).toEqual([{ articulo: ultimo, cantidad: 2 }])
  expect(await revisarLibro()).toEqual([])

  // It was somebody else's delivery.
  const ingresos = obtenerIngresos()
  // Looks the receipt up at each call, so the second one meets it as already cancelled and must be
  // refused: otherwise stock and debt would be taken back twice.
  const cancelar = () => ingresos.cancelarIngreso(ingresos.ingresos.todos[0]!, {} as never)
  await cancelar()
  await expect(cancelar()).rejects.toThrow('ya se había cancelado')
  expect(pedido.pedido.estado).toBe('ABIERTO')
  expect(pedido.marcadas).toBe(0)
  expect((await ingresoDePedido(idUuid, idProveedor))?.lineas).toHaveLength(60)
  expect(buscar('ListaArticulos').todos.every(({ stock }) => stock === 0)).toBe(true)
  expect(proveedores.porUuid(idProveedor)?.deuda).toBe(0)
  expect(await revisarLibro()).toEqual([])
})

test('an order takes scans faster than they are saved, and ticks in between', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  for (const nombre of ['Clavo', 'Cable']) await crear(nombre)
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const { idUuid } = await servicio.crear('', [], (await pedirPedido(''))!)
  const { renglones, pedido } = new ControladorPedidoProveedor(idUuid)
  // The scans aren't awaited one by one, so several are under way when a product comes again:
  // Clavo must still add up to 3 in one line.
  const guardado = ['Clavo', 'Cable', 'Clavo', 'XYZ-99', 'Clavo'].map(codigo => renglones.escanear(codigo))
  await Promise.all(guardado)
  expect(servicio.lineas.todos.map(({ nombre, cantidad }) => [nombre, cantidad])).toEqual([
    ['Clavo', 3],
    ['Cable', 1],
  ])
  expect(renglones.falta).toBe('XYZ-99: no está en el catálogo, dalo de alta o quítalo')
  // Closed, it takes no new line any more.
  await servicio.cambiar(pedido, { estado: 'COMPLETADO' }, (await pedirPedido(''))!)
  // The row of the unknown code was not among the saved lines, and is gone with the closing.
  expect(renglones.todos.map(({ nombre }) => nombre)).toEqual(['Clavo', 'Cable'])
})

test('half a box may be ordered of what is counted in pieces, and comes as whole ones', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  const clavo = await crear('Clavo')
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const { idUuid } = await servicio.crear('', [{ articulo: clavo, cantidad: 2.5 }], (await pedirPedido(''))!)
  expect(new ControladorPedidoProveedor(idUuid).renglones.falta).toBeUndefined()
  const ingreso = new ControladorIngreso()
  ingreso.aplicar((await ingresoDePedido(idUuid))!)
  const [recibido] = ingreso.renglones.todos
  expect(recibido!.cantidad).toBe(3)
  // The 2.5 ordered became 3 when the order was applied; put back by hand, the half piece is
  // refused.
  ingreso.renglones.cambiar(recibido!, { cantidad: 2.5 })
  expect(ingreso.renglones.falta).toMatch(/cantidad entera/)
})

test('what was ordered still comes when its product has been joined to another one', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  const [doble, clavo] = [await crear('Clabo'), await crear('Clavo')]
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const { idUuid } = await servicio.crear('', [{ articulo: doble, cantidad: 3 }], (await pedirPedido(''))!)
  const uniones = obtenerUniones()
  await uniones.guardar({ ...uniones.nuevo({ idUuid: doble.idUuid }), queda: clavo.idUuid })
  const { lineas } = (await ingresoDePedido(idUuid))!
  expect(lineas).toMatchObject([{ idArticulo: clavo.idArticulo, cantidad: 3 }])
  // The goods come under the number of the product that stays, and still count for the line that
  // was ordered under the other one.
  const parte = await recepcionDePedido(idUuid, nuevoUuid(), lineas)
  await registrarOperacion({ tipo: 'ingreso.crear', descripcion: 'Ingreso', ...parte })
  expect(servicio.pedidos.porUuid(idUuid)?.estado).toBe('COMPLETADO')
})

test('the RFC on an invoice comes with its goods: its supplier may have none yet', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  const { idArticulo } = await crear('Clavo')
  const ingreso = new ControladorIngreso()
  // No supplier is given here, and the RFC is kept with the receipt's data all the same.
  ingreso.aplicar({
    aCredito: false,
    lineas: [{ idArticulo, cantidad: 1, nota: '' }],
    referencia: '',
    vinculo: { alias: [], rfcEmisor: 'DNO010101AA1' },
  })
  expect(ingreso.f.datos.vinculo).toMatchObject({ rfcEmisor: 'DNO010101AA1' })
})
