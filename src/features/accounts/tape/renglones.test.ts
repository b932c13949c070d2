/*
 * Puts charges, payments and goods on customers' tapes and checks what is then owed, what lies in
 * the drawer, what is left in stock and what is kept for the customer. Each test opens its own
 * till with abrirCaja and looks customers and articles up again after a change, through helpers
 * such as ana(), since the figures move with every line. Where an action asks something, it runs
 * side by side with responder, which gives the answers in the order of the questions; awaited
 * alone, the action would never get them. A CintaCliente is looked at only after cargada, read
 * again with leer() where later lines matter, and closed at the end.
 */
import { expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { SIN_PERFIL } from '#business/customer/PerfilTallerCliente'
import { nuevoUuid } from '#data/database/ids'
import { guardarDeNube, registrarOperacion } from '#data/sync/operaciones'
import { escribirFilas } from '#data/sync/Receptor'
import { pdfComprobanteAbono } from '#features/documents/pdfComprobanteAbono'
import { leerPdf } from '#features/documents/pruebas'
import { abrirCaja, responder, ultimoAviso } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { anularJuntos, pagadoJunto, sumarPagado } from '#features/sales/payments/pagadoJunto'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { accionesDe } from '#ui/pages/accionesEncabezado'
import { reciboDeCinta } from '../pagarCinta'
import { registrarSaldoFavor } from '../saldoFavor'
import { cobrar } from './accionesCinta'
import {
  abonarSubgrupo,
  anotar,
  anotarArticulo,
  anotarEscaneado,
  corregir,
  dichoAlQuitar,
  ligar,
  quitar,
} from './accionesRenglon'
import { capturaDeArticulo } from './articuloDeRenglon'
import { CintaCliente } from './CintaCliente'
import { textoCinta } from './compartirCinta'
import { leerCargo } from './leerCargo'
import { menuDeGrupo } from './menuDeGrupo'
import { abonoDeRenglon, leerRenglones } from './RenglonCinta'
import { agregarRenglon, corregirRenglon, quitarRenglon } from './renglones'

/**
 * Needed to lower what is owed without a payment behind it. The tests hand it to quitarRenglon as
 * well.
 */
const permiso = { constancia: 'Juan' } as Permiso<'acc.ventas.ajustar_saldo'>

it('what is typed is owed, what is paid lies in the drawer, and taken away both are as before', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 40 }] })
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await caja.lectura
  const ana = () => cliente('Ana')
  // With no payment method, a negative amount is a mere reduction of the debt and not money
  // received.
  const escribir = (texto: string, metodoPago = '', de?: typeof permiso) =>
    agregarRenglon(ana(), { ...leerCargo(texto), grupo: 'Recargas', metodoPago }, de)
  await escribir('200 recarga')
  await escribir('6*300 archivos')
  await escribir('-150 abono', 'EFECTIVO')
  await expect(escribir('-10 de más')).rejects.toThrow('necesita permiso')
  await escribir('-10 de más', '', permiso)
  // 40 + 200 + 6 × 300 - 150 - 10 = 1880. The refused -10 left no trace, and only the cash payment
  // reached the drawer.
  expect([ana().deudaCliente, caja.resumen(new Date()).pendiente]).toEqual([1880, 150])

  const [recarga, archivos, abono] = await leerRenglones(ana())
  // From 200 to 250 the debt goes up, so this correction is made without the permission.
  await corregirRenglon(recarga!, leerCargo('250 recarga'), 'no baja')
  await quitarRenglon(archivos!, permiso)
  await quitarRenglon(abono!, permiso)
  // 1880 + 50 - 1800 + 150 = 280. The payment that was taken away has also left the drawer.
  expect([ana().deudaCliente, caja.resumen(new Date()).pendiente]).toEqual([280, 0])

  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  // 250 - 10 = 240. The emptied lines are gone, and the 40 from before belong to no subgroup; they
  // are counted apart as anterior.
  expect(cinta.subgrupos.map(({ nombre, total }) => [nombre, total])).toEqual([['Recargas', 240]])
  expect([cinta.anterior, cinta.total]).toEqual([40, 280])
  // The text gives the total twice, at the top and after the sum of the parts, and the two must
  // agree: 240 + 40 = 280.
  expect(textoCinta(cinta)).toBe(
    [
      ...[
        '*Ana*',
        '*+ $280.00  Total cliente*',
        '',
        '*Recargas*',
        '+ $250.00  recarga',
        '- $10.00  de más',
        '*+ $240.00  Subtotal Recargas*',
      ],
      ...['', '_Cómo va la cuenta_', '+ $240.00  Recargas', '+ $40.00  Saldo anterior'],
      '*+ $280.00  Total*',
    ].join('\n'),
  )
  cinta.alCerrar()
})

it('a transfer for a subgroup is found again by its reference', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 0 }] })
  const ana = () => cliente('Ana')
  await agregarRenglon(ana(), { ...leerCargo('200 recarga'), grupo: 'Recargas', metodoPago: '' })
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  // Two questions come one after the other: first the amount with its note, then the way it was
  // paid.
  await Promise.all([
    abonarSubgrupo(cinta, ana(), cinta.subgrupos[0]!),
    responder(['abono-subgrupo', { monto: 50, nota: 'SPEI 4417' }], ['dialogo', 'TRANSFERENCIA']),
  ])
  cinta.alCerrar()
  const [, abono] = await leerRenglones(ana())
  expect(abono).toMatchObject({ monto: -50, metodoPago: 'TRANSFERENCIA' })
  // The note becomes part of the line's concept, right after "abono", which is where the reference
  // can be looked up later.
  expect(abono!.concepto).toMatch(/^abono SPEI 4417 /)
})

it('a subgroup is settled with money and a discount at once', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 0 }] })
  const ana = () => cliente('Ana')
  await agregarRenglon(ana(), { ...leerCargo('205 recarga'), grupo: 'Recargas', metodoPago: '' })
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  await Promise.all([
    abonarSubgrupo(cinta, ana(), cinta.subgrupos[0]!),
    responder(['abono-subgrupo', { monto: 200, descuento: 5, nota: '' }], ['dialogo', 'EFECTIVO']),
  ])
  cinta.alCerrar()
  const renglones = await leerRenglones(ana())
  const [, abono] = renglones
  // One answer makes two lines besides the charge. The discount carries no payment method, so it
  // isn't taken for money received.
  expect(renglones.map(({ monto, metodoPago }) => [monto, metodoPago])).toEqual([
    [205, ''],
    [-200, 'EFECTIVO'],
    [-5, ''],
  ])
  // 205 - 200 - 5 = 0, and with nothing left to pay the three lines are put away.
  expect([ana().deudaCliente, renglones.every(({ guardado }) => guardado)]).toEqual([0, true])
  // The receipt is made from the payment line of 200 alone, yet it has to count the discount of 5
  // that was given with it.
  const recibo = await pdfComprobanteAbono(...reciboDeCinta(ana(), abonoDeRenglon(abono!)))
  const [{ texto } = { texto: '' }] = await leerPdf(recibo)
  // In all, and since the beginning.
  expect(texto.match(/aplicado\W+205\.00/g)).toHaveLength(2)
  // Taken back, it is owed as before.
  await quitarRenglon(abono!, permiso)
  // Taking back the payment takes its discount along. If the 5 stayed behind, only 200 would be
  // owed again.
  expect(ana().deudaCliente).toBe(205)
})

it('a subgroup of which he needn’t pay anything is settled by a discount alone', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 0 }] })
  const ana = () => cliente('Ana')
  await agregarRenglon(ana(), { ...leerCargo('205 recarga'), grupo: 'Recargas', metodoPago: '' })
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  // Only one question is answered here: where no money is paid, nobody asks how it was paid.
  await Promise.all([
    abonarSubgrupo(cinta, ana(), cinta.subgrupos[0]!),
    responder(['abono-subgrupo', { monto: 0, descuento: 205, nota: 'error nuestro' }]),
  ])
  cinta.alCerrar()
  const [, descuento] = await leerRenglones(ana())
  // There is no payment line of 0 in front of it; the discount is the second line of the tape and
  // settles the charge alone.
  expect(descuento).toMatchObject({ monto: -205, metodoPago: '', guardado: true })
  expect(descuento!.concepto).toMatch(/^descuento error nuestro/)
  expect(ana().deudaCliente).toBe(0)
})

it('a workshop has goods put on its tape for what the till would charge it', async () => {
  // Prices are kept without the 16 % of tax that the tape adds, so 500 / 1.16 is an ordinary price
  // of 500.
  const { cliente, articulo } = await abrirCaja({
    modulos: { niveles_precio_cliente: true },
    clientes: [{ nombreCliente: 'Taller Ruiz' }],
    articulos: [{ nombre: 'Balata', sku: 'BAL-7', stock: 5, precioVenta: 500 / 1.16, precioCompra: 100 }],
  })
  const taller = () => cliente('Taller Ruiz')
  const perfiles = obtenerPerfilesTaller()
  // The change is worked out against the profiles, so these have to be loaded first.
  await perfiles.carga
  const parte = perfiles.cambioDe(taller(), { ...SIN_PERFIL, nivelPrecio: 'taller' }, SIN_PERFIL)!
  await registrarOperacion({ tipo: 'cliente.guardar', descripcion: '', ...parte })
  const cinta = new CintaCliente(taller().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  await anotarArticulo(cinta, taller(), articulo('Balata'), '2* balata', nuevoUuid())
  // At the workshop's price a piece costs 425 and not 500: 2 × 425 = 850, and 5 - 2 = 3 stay in
  // stock.
  expect([taller().deudaCliente, articulo('Balata').stock]).toEqual([850, 3])
  // A scanned code may carry a number in front, as typed text does: 3 × 425 = 1275 more makes
  // 2125, and the stock is used up.
  await anotarEscaneado(cinta, taller(), '3*BAL-7')
  expect([taller().deudaCliente, articulo('Balata').stock]).toEqual([2125, 0])
  cinta.alCerrar()
})

it('half a piece is owed, and only goods that are sold in parts leave the stock for it', async () => {
  const { cliente, articulo } = await abrirCaja({
    clientes: [{ nombreCliente: 'Ana' }],
    articulos: [
      { nombre: 'Foco', stock: 3, precioVenta: 10 },
      { nombre: 'Cable', stock: 3, precioVenta: 10, permiteDecimales: true },
    ],
  })
  const cinta = new CintaCliente(cliente('Ana').idUuid)
  await vi.waitUntil(() => cinta.cargada)
  // One after the other, with the customer looked up again each time, so that the second line
  // builds on the debt the first one left.
  for (const nombre of ['Foco', 'Cable'])
    await anotarArticulo(cinta, cliente('Ana'), articulo(nombre), `1.5* ${nombre}`, nuevoUuid())
  cinta.alCerrar()
  // 1.5 × 11.60 = 17.40 for each of the two, 34.80 together. Both are owed in full, although only
  // the cable leaves the stock.
  expect(cliente('Ana').deudaCliente).toBe(34.8)
  expect([articulo('Foco').stock, articulo('Cable').stock]).toEqual([3, 1.5])
})

it('who took the last ones by mistake puts their number right', async () => {
  const { cliente, articulo } = await abrirCaja({
    clientes: [{ nombreCliente: 'Ana' }],
    articulos: [{ nombre: 'Foco', stock: 3, precioVenta: 10 }],
  })
  // Without this, stock could go below 0 and the test would prove nothing about the last pieces.
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
  const cinta = new CintaCliente(cliente('Ana').idUuid)
  await vi.waitUntil(() => cinta.cargada)
  await anotarArticulo(cinta, cliente('Ana'), articulo('Foco'), '3* foco', nuevoUuid())
  cinta.alCerrar()
  expect(articulo('Foco').stock).toBe(0)
  const [renglon] = await leerRenglones(cliente('Ana'))
  // The line still holds the 3 pieces while the stock says 0. They have to be counted as coming
  // back before the 2 go out, or the correction would be refused for want of stock.
  await Promise.all([
    ligar(cliente('Ana'), renglon!),
    responder(['elegir-articulo', articulo('Foco')], ['ligar-producto', { piezas: 2, descontar: true }]),
  ])
  // 0 + 3 - 2 = 1.
  expect(articulo('Foco').stock).toBe(1)
})

// Names that look like the notation of a typed line: a number of pieces, a multiplication, a sign,
// a fraction, a percentage. None of it may change the price or the count. The second column is how
// the name reads on the tape where a leading sign or an asterisk is dropped; without one, the name
// stays as it is.
it.each([
  ['*2x1* Refresco'],
  ['*oferta* Tanque'],
  ['1/2 Codo'],
  ['1/2" Codo'],
  ['600ml Agua'],
  ['2x4 Polín'],
  ['X 4 Clavos'],
  ['x12 Huevo'],
  ['3M Cinta'],
  ['(chico) Vaso'],
  ['20% Crema'],
  ['-20% Cera', '20% Cera'],
  ['*2* Pilas', '2* Pilas'],
  ['+Agua', 'Agua'],
  ['/4 Broca', '4 Broca'],
  ['%Cera', 'Cera'],
  ['×12 Huevo', '12 Huevo'],
])('«%s» costs on a tape what it costs', async (nombre, dicho = nombre) => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre, precioVenta: 10.5 / 1.16 }] })
  // One piece, several and a fraction. A single piece is written without "X … C/U"; for the others
  // the amount is the count times 10.50, so 2.5 pieces make 26.25.
  const leidos = [1, 3, 2.5].map(piezas => capturaDeArticulo({ articulo: articulo(nombre), piezas }))
  expect(leidos.map(({ monto, concepto }) => [monto, concepto])).toEqual([
    [10.5, dicho],
    [31.5, `X 3 $10.50 C/U ${dicho}`],
    [26.25, `X 2.5 $10.50 C/U ${dicho}`],
  ])
  // Whoever puts the line right reads the same.
  for (const leido of leidos) expect(leerCargo(leido.texto)).toEqual(leido)
})

it('a payment that is taken back says how much goes back to him, and how', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  for (const [texto, metodoPago] of [
    ['900 renta', ''],
    ['-200 abono', 'EFECTIVO'],
    ['-50 abono', 'TRANSFERENCIA'],
  ] as const)
    await agregarRenglon(cliente('Ana'), { ...leerCargo(texto), grupo: 'Otros', metodoPago })
  // 900 - 200 - 50 leaves 650 owed, so either payment, once taken back, is owed again in full. A
  // charge has no money to give back, and its sentence names none.
  const dichos = (await leerRenglones(cliente('Ana'))).map(uno => dichoAlQuitar(cliente('Ana'), uno))
  expect(dichos).toEqual([
    '«renta» de $900.00 dejará de contar.',
    '$200.00 se volverán a deber. Devuélvele $200.00 en efectivo.',
    '$50.00 se volverán a deber. Devuélvele $50.00 por transferencia.',
  ])
})

it('whoever takes back what two tills had collected reads that no more is owed than the tape itself', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  const ana = () => cliente('Ana')
  // Writes a payment the way it arrives from another till, as a row out of the cloud, and not
  // through agregarRenglon.
  const enOtra = (monto: number) =>
    guardarDeNube(
      [
        {
          tabla: 'abonos',
          id: nuevoUuid(),
          campos: { id_cliente: ana().idUuid, grupo: 'Otros', tipo: 'abono', forma_pago: 'efectivo', monto },
        },
      ],
      (tx, filas) => escribirFilas(tx, filas, {}),
    )
  await agregarRenglon(ana(), { ...leerCargo('300 renta'), grupo: 'Otros' })
  // The id is chosen here so that this payment can be told apart from others on the tape.
  const uuid = nuevoUuid()
  await agregarRenglon(ana(), {
    ...leerCargo('-300 abono'),
    grupo: 'Otros',
    metodoPago: 'EFECTIVO',
    id: uuid,
  })
  const pago = (await leerRenglones(ana())).find(({ id }) => id === uuid)!
  // The tape is at 0 after 300 - 300. With 100 more from the other till it is overpaid by 100, so
  // without the 300 only 200 are owed. With another 200 the other till has collected the whole
  // 300, and nothing is owed again. The cash to be handed back stays 300 both times, because that
  // is what this payment brought in.
  for (const [monto, dicho] of [
    [100, '$200.00 se volverán a deber. Devuélvele $300.00 en efectivo.'],
    [200, 'Su cinta sigue pagada: se había cobrado de más. Devuélvele $300.00 en efectivo.'],
  ] as const) {
    await enOtra(monto)
    // A row from the cloud reaches the customer's figures a little later, so the sentence is asked
    // for until it fits.
    await vi.waitFor(() => expect(dichoAlQuitar(ana(), pago)).toBe(dicho))
  }
})

it('among several subgroups the open one is paid', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 0 }] })
  const ana = () => cliente('Ana')
  for (const grupo of ['Recargas', 'Renta'])
    await agregarRenglon(ana(), { ...leerCargo('200 algo'), grupo, metodoPago: '' })
  // Both subgroups owe 200, so the amount can't tell which one is meant; the subgroup the tape was
  // opened with decides.
  const cinta = new CintaCliente(ana().idUuid, { grupo: 'Renta' })
  await vi.waitUntil(() => cinta.cargada)
  await Promise.all([
    cobrar(cinta, ana()),
    responder(['abono-subgrupo', { monto: 50, descuento: 0, nota: '' }], ['dialogo', 'EFECTIVO']),
  ])
  cinta.alCerrar()
  // A discount of 0 makes no line of its own, otherwise the last line would not be the payment.
  expect((await leerRenglones(ana())).at(-1)).toMatchObject({ monto: -50, grupo: 'Renta' })
})

it('no receipt is offered any more for a payment that was taken back', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 0 }] })
  const ana = () => cliente('Ana')
  await agregarRenglon(ana(), { ...leerCargo('200 renta'), grupo: 'Renta', metodoPago: '' })
  const cinta = new CintaCliente(ana().idUuid, { grupo: 'Renta' })
  await vi.waitUntil(() => cinta.cargada)
  await Promise.all([
    cobrar(cinta, ana()),
    responder(['abono-subgrupo', { monto: 50, descuento: 0, nota: '' }], ['dialogo', 'TRANSFERENCIA']),
  ])
  // The receipt must have been offered first, or its absence further down would prove nothing.
  await vi.waitUntil(() => avisos.banner?.accion?.etiqueta === 'Comprobante')
  // quitar asks before it takes the line away, and true is the consent.
  await Promise.all([quitar(ana(), (await leerRenglones(ana())).at(-1)!), responder([MODAL_COMPLETO, true])])
  expect(await leerRenglones(ana())).toHaveLength(1)
  // The offer goes together with the payment. Left standing, it would lead to a receipt for money
  // that is no longer on the tape.
  expect(avisos.banner?.accion).toBeUndefined()
  cinta.alCerrar()
})

it('what he owed before the books began is paid by parts, too', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 40 }] })
  const ana = () => cliente('Ana')
  // As much as the old balance on purpose: with 40 and 40, a payment set against the wrong one
  // would show.
  await agregarRenglon(ana(), { ...leerCargo('40 recarga'), grupo: 'Otros', metodoPago: '' })
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  expect(cinta.anteriorPorCobrar).toBe(40)
  // Pays the old balance as if it were a subgroup, with what is left of it as the total, and
  // returns the parts after reading the tape again.
  const pagar = async (monto: number) => {
    await Promise.all([
      abonarSubgrupo(cinta, ana(), { nombre: 'Saldo anterior', total: cinta.anteriorPorCobrar }),
      responder(['abono-subgrupo', { monto, nota: '' }], ['dialogo', 'EFECTIVO']),
    ])
    await cinta.leer()
    return cinta.partes.map(({ nombre, total }) => [nombre, total])
  }
  expect(await pagar(15)).toEqual([
    ['Otros', 40],
    ['Saldo anterior', 25],
  ])
  // 40 + 40 - 15 = 65, the whole account, while 25 of the old balance are left.
  expect(ultimoAviso()).toContain('$15.00. Aún debe $65.00.')
  // The rest of it stands where its payments are, and nothing else is done there.
  expect(textoCinta(cinta)).toContain('+ $40.00  Lo que debía')
  expect(textoCinta(cinta)).toContain('+ $25.00  Subtotal Saldo anterior')
  // New charges still go to "Otros". The old balance can be paid but takes no charges, which is
  // why its menu offers the payment alone.
  expect(cinta.destino).toBe('Otros')
  const opciones = accionesDe(menuDeGrupo(cinta, ana(), 'Saldo anterior'))
  expect(opciones.map(({ etiqueta }) => etiqueta)).toEqual(['Abonar $25.00'])
  // As much was paid as is owed now, but not of that.
  expect(await pagar(25)).toEqual([['Otros', 40]])
  // What is paid is that part, and not the account.
  expect(ultimoAviso()).toContain('$25.00. Aún debe $40.00.')
  // The 40 paid in two parts belong to the old balance, so the charge of 40 is neither settled nor
  // put away with them.
  expect([cinta.anteriorPorCobrar, cinta.saldados.size, cinta.subgrupos.length]).toEqual([0, 0, 1])
  cinta.alCerrar()
})

it('money that is more than the new charges pays the old balance', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 400 }] })
  const ana = () => cliente('Ana')
  await agregarRenglon(ana(), { ...leerCargo('30 recarga'), grupo: 'Otros' })
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  // 100 doesn't fit into the 30 of "Otros", so it goes undivided to the old balance: 400 - 100 =
  // 300, and the 30 stay owed.
  await Promise.all([
    anotar(cinta, ana(), leerCargo('-100 abono'), nuevoUuid()),
    responder(['dialogo', 'EFECTIVO']),
  ])
  await cinta.leer()
  expect(cinta.partes.map(({ nombre, total }) => [nombre, total])).toEqual([
    ['Otros', 30],
    ['Saldo anterior', 300],
  ])
  cinta.alCerrar()
})

// The columns are the subgroup that is open, the amount paid, what is left and the way of paying.
// Owed are 30 in "Otros" and 400 from before. 430 clears both wherever it is typed; of 420, 30 go
// to the charges and 390 to the old balance, which keeps 10.
it.each([
  ['Otros', 430, [], 'EFECTIVO'],
  ['', 430, [], 'EFECTIVO'],
  ['Saldo anterior', 430, [], 'EFECTIVO'],
  ['', 420, [['Saldo anterior', 10]], 'EFECTIVO'],
  ['Otros', 430, [], 'SALDO_FAVOR'],
] as const)(
  'who pays new charges and an old balance at once (in «%s», %s) leaves none of both',
  async (grupo, pago, quedan, forma) => {
    const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 500 }] })
    const ana = () => cliente('Ana')
    const deAntes = { grupo: 'Saldo anterior', metodoPago: 'EFECTIVO' }
    // An earlier payment on the old balance brings 500 down to 400. It has to be left alone when
    // the later one is taken back.
    await agregarRenglon(ana(), { ...leerCargo('-100 abono'), ...deAntes })
    await agregarRenglon(ana(), { ...leerCargo('30 recarga'), grupo: 'Otros' })
    // Gives the customer enough credit for the case that pays 430 out of it.
    await registrarSaldoFavor(ana(), { tipo: 'DEPOSITO', monto: 500, metodoPago: 'EFECTIVO', nota: '' })
    const cinta = new CintaCliente(ana().idUuid, { grupo })
    await vi.waitUntil(() => cinta.cargada)
    await Promise.all([
      anotar(cinta, ana(), leerCargo(`-${pago} abono`), nuevoUuid()),
      responder(['dialogo', forma]),
    ])
    expect(ultimoAviso()).toContain(`en «Otros» y «Saldo anterior»: $${pago}.00`)
    await cinta.leer()
    expect(cinta.partes.map(({ nombre, total }) => [nombre, total])).toEqual(quedan)
    // Typed as one payment, it is taken back as one, whichever line somebody points at.
    const [, ...partes] = (await leerRenglones(ana())).filter(({ monto }) => monto < 0)
    const juntos = partes.map(({ id }) => pagadoJunto({ idUuid: id }))
    // Either half leads to both of them, so each sum is the full amount and not its own share.
    expect(juntos.map(pagos => sumarPagado(pagos))).toEqual([pago, pago])
    await anularJuntos(juntos[1]!, { constancia: 'Juan' } as never)
    // 400 + 30 are owed again, and the credit is back at 500, also where it had paid. The earlier
    // 100 still counts.
    expect([ana().deudaCliente, ana().saldoFavor]).toEqual([430, 500])
    cinta.alCerrar()
  },
)

it('money that is typed where nothing is owed pays the old balance, not the next charge', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 40 }] })
  const ana = () => cliente('Ana')
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  // At this moment only the 40 from before are owed, so the payment has nowhere else to go.
  await Promise.all([
    anotar(cinta, ana(), leerCargo('-10 abono'), nuevoUuid()),
    responder(['dialogo', 'EFECTIVO']),
  ])
  // The charge is as high as the payment on purpose. Had the 10 been put under "Otros", they would
  // cancel each other and be put away; instead the charge stays owed and the old balance is 40 -
  // 10 = 30.
  await agregarRenglon(ana(), { ...leerCargo('10 copias'), grupo: 'Otros' })
  await cinta.leer()
  expect(cinta.saldados.size).toBe(0)
  expect(cinta.partes.map(({ nombre, total }) => [nombre, total])).toEqual([
    ['Otros', 10],
    ['Saldo anterior', 30],
  ])
  cinta.alCerrar()
})

// From the summary, money goes to the part that owes exactly as much: 300 pays the rent, though
// "Agua" could take it too. Failing that, the first part that can hold it all gets it: 350 fits
// only into the 400 of "Agua", and 150 already fits into "Otros". Where a subgroup was chosen it
// takes everything, even if 400 leaves it at -100 while "Agua" owes just that.
it.each([
  ['Resumen', 300, ['Otros', 200, 'Agua', 400]],
  ['Resumen', 350, ['Otros', 200, 'Agua', 50, 'Renta', 300]],
  ['Resumen', 150, ['Otros', 50, 'Agua', 400, 'Renta', 300]],
  ['Renta', 400, ['Otros', 200, 'Agua', 400, 'Renta', -100]],
])('money that is typed in «%s» pays what comes to %d', async (elegido, monto, quedan) => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const ana = () => cliente('Ana')
  for (const [texto, grupo] of [
    ['200 recarga', 'Otros'],
    ['400 pipa', 'Agua'],
    ['300 renta', 'Renta'],
  ] as const)
    await agregarRenglon(ana(), { ...leerCargo(texto), grupo })
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  cinta.elegir(elegido)
  await Promise.all([
    anotar(cinta, ana(), leerCargo(`-${monto} abono`), nuevoUuid()),
    responder(['dialogo', 'EFECTIVO']),
  ])
  await cinta.leer()
  // A part that is fully paid is missing from the list; one that was paid too much stays, with a
  // negative total.
  expect(cinta.partes.flatMap(({ nombre, total }) => [nombre, total])).toEqual(quedan)
  cinta.alCerrar()
})

it('what is kept for him pays his tape, too, and is his again once that is taken back', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await caja.lectura
  const ana = () => cliente('Ana')
  await agregarRenglon(ana(), { ...leerCargo('200 recarga'), grupo: 'Otros' })
  await registrarSaldoFavor(ana(), { tipo: 'DEPOSITO', monto: 80, metodoPago: 'EFECTIVO', nota: '' })
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  // What is owed, what is kept for the customer and what lies in the drawer, read anew at each
  // call.
  const cuentas = () => [ana().deudaCliente, ana().saldoFavor, caja.resumen(new Date()).pendiente]
  await Promise.all([
    anotar(cinta, ana(), leerCargo('-50 abono'), nuevoUuid()),
    responder(['dialogo', 'SALDO_FAVOR']),
  ])
  // 200 - 50 and 80 - 50. The drawer stays at 80: that money came in with the deposit, and
  // counting it again would make the drawer wrong.
  expect(cuentas()).toEqual([150, 30, 80])
  const abono = (await leerRenglones(ana())).at(-1)!
  expect(dichoAlQuitar(ana(), abono)).toContain('$50.00 regresan a su saldo a favor')
  await quitarRenglon(abono, permiso)
  // The 50 go back to the credit and not out of the drawer, which is why nothing is to be handed
  // over.
  expect(cuentas()).toEqual([200, 80, 80])
  cinta.alCerrar()
})

it('puts away what is paid once the tape is open, and leads to it', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 40 }] })
  const ana = () => cliente('Ana')
  for (const texto of ['200 recarga', '-200 abono'])
    await agregarRenglon(ana(), { ...leerCargo(texto), grupo: 'Otros', metodoPago: 'EFECTIVO' })
  // Opened with aparte, the tape knows the two lines as settled but doesn't put them away. The 40
  // from before don't keep them from being settled.
  const cobranza = new CintaCliente(ana().idUuid, { aparte: true })
  await vi.waitUntil(() => cobranza.cargada)
  expect([cobranza.saldados.size, cobranza.hayGuardados]).toEqual([2, false])
  cobranza.alCerrar()

  const cinta = new CintaCliente(ana().idUuid)
  const aLaVista = () => cinta.subgrupos.flatMap(({ renglones }) => renglones).length
  // Opened the ordinary way, the tape puts them away by itself. The notice and the emptied view
  // are awaited together, since either could come first.
  await vi.waitUntil(() => ultimoAviso()?.includes('Se archivaron 2 renglones') && !aLaVista())
  // The button of the notice brings the two lines back into view.
  avisos.banner!.accion!.alPresionar()
  expect(aLaVista()).toBe(2)
  cinta.alCerrar()
  // Closing the tape takes the notice along, as its button acts on that tape.
  expect(ultimoAviso() ?? '').not.toContain('archivaron')
})

it('a charge that is corrected to what was paid is put away at once, with its payment', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', deudaCliente: 0 }] })
  const ana = () => cliente('Ana')
  for (const texto of ['200 recarga', '-150 abono'])
    await agregarRenglon(ana(), { ...leerCargo(texto), grupo: 'Otros', metodoPago: 'EFECTIVO' })
  const cinta = new CintaCliente(ana().idUuid)
  await vi.waitUntil(() => cinta.cargada)
  const [recarga] = await leerRenglones(ana())
  // 200 - 150 left 50 owed. Corrected to 150, the charge is covered by the payment that was there
  // before, so no new payment sets off the putting away: the correction has to do it, for both
  // lines.
  expect(await corregir(cinta, ana(), recarga!, leerCargo('150 recarga'))).toBe(true)
  cinta.alCerrar()
  expect((await leerRenglones(ana())).map(({ monto, guardado }) => [monto, guardado])).toEqual([
    [150, true],
    [-150, true],
  ])
})
