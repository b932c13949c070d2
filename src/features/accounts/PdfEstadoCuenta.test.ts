/*
 * One customer's account is run through credit sales, payments and tape lines, and the printed
 * papers are read back as text to check the sums on them. The steps share one till and one
 * customer, and each builds on the debt that the earlier ones left: 1200 after the sales, 1850
 * once the tape has lines. A step that is moved or dropped therefore changes the figures expected
 * after it. The sums are checked through the adding functions as well as in the text of the PDFs.
 */
import { expect, test } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { leerPdf } from '#features/documents/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { estadoCobro, estadoVenta } from '#features/sales/history/textosHistorial'
import { registrarAbono } from '#features/sales/registrarAbono'
import { buscar } from '#registry'
import { leerMovimientosPeriodo, movimientosPeriodo, sumaAbonos, sumaCargos } from './movimientosPeriodo'
import { pdfEstadoCuenta, pdfHistorialPagos } from './PdfEstadoCuenta'
import { fecharCaptura, leerCargo } from './tape/leerCargo'
import { leerRenglones } from './tape/RenglonCinta'
import { agregarRenglon, corregirRenglon } from './tape/renglones'
import { fusionar } from './tape/subgrupos'

test('a statement shows what was bought and paid in its days, and the debt that every screen shows', async () => {
  const { articulo, cliente } = await abrirCaja({
    articulos: [{ nombre: 'Tornillo', precioVenta: 100 }],
    clientes: [{ nombreCliente: 'Ana', rfcCliente: 'AAA010101AAA' }],
  })
  const { idArticulo } = articulo('Tornillo')
  // Puts the wanted total in as the unit price of a single piece, instead of the article's 100.
  // Tax and discount are zero, so the debt grows by exactly that total.
  const fiar = (uuid: string, total: number) =>
    buscar('ServicioVentas').crearVenta({
      uuid,
      lineas: [
        leerLineaDocumento({ idArticulo, nombreArticulo: 'Tornillo', precioUnitario: total, cantidad: 1 }),
      ],
      totales: { subtotal: total, tasaIva: 0, iva: 0, descuento: 0, total } as never,
      idCliente: cliente('Ana').idCliente,
      nombreCliente: 'Ana',
      descripcion: '',
      notas: '',
      aCredito: true,
    })
  const venta = await fiar('0197a000-0000-7000-8000-000000000001', 1000)
  await fiar('0197a000-0000-7000-8000-000000000002', 500)
  await registrarAbono(venta, { monto: 300, metodoPago: 'EFECTIVO' })
  // 1000 + 500 bought on credit, less the 300 paid.
  expect(cliente('Ana').deudaCliente).toBe(1200)

  const hoy = new Date()
  // Both ends of the period are today's midnight, so the last day has to count whole: the sales
  // above were made after it.
  const dia = new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate())
  const periodo = { desde: dia, hasta: dia }
  const movimientos = movimientosPeriodo(cliente('Ana'), periodo)
  const leer = async (pdf: Promise<Uint8Array>) => (await leerPdf(await pdf)).map(p => p.texto).join(' ')
  const estado = await leer(pdfEstadoCuenta(cliente('Ana'), periodo, movimientos))
  // No tape line exists yet, so the short summary is printed, with "Deuda actual" as its closing
  // sum.
  for (const dicho of [
    'ESTADO DE CUENTA',
    'RFC: AAA010101AAA',
    '$1,500.00',
    '$300.00',
    'Deuda actual',
    '$1,200.00',
  ])
    expect(estado).toContain(dicho)
  expect(await leer(pdfHistorialPagos(cliente('Ana'), periodo, movimientos))).toMatch(
    /Total abonos\s+\$300\.00/,
  )

  const [{ abono, ...pago }] = movimientos.abonos as [(typeof movimientos.abonos)[number]]
  // Copies of the one real payment: an adjustment of 50, which takes from the sum, and an annulled
  // one, which counts for nothing. 300 - 50 + 0 = 250.
  const ajustes = [
    { ...pago, abono: { ...abono, tipoMovimiento: 'AJUSTE', montoAbono: 50 } },
    { ...pago, abono: { ...abono, eliminado: 'S' } },
  ]
  expect(sumaAbonos({ abonos: [...movimientos.abonos, ...ajustes] })).toBe(250)

  const ayer = { desde: new Date(2020, 0, 1), hasta: new Date(2020, 0, 2) }
  expect(movimientosPeriodo(cliente('Ana'), ayer)).toEqual({
    compras: [],
    cargos: [],
    abonos: [],
    cinta: [],
  })

  // What he owes without a note, and pays there, is on the same paper.
  const anotar = (texto: string, metodoPago = '') =>
    agregarRenglon(cliente('Ana'), { ...leerCargo(texto), grupo: 'Renta', metodoPago })
  // As the tape has it, with its day: on paper that stands beside it.
  await anotar(fecharCaptura('800 renta', hoy))
  await anotar('-150 ref 4417', 'TRANSFERENCIA')
  // Read anew, since `movimientos` was taken before the tape had lines.
  const todos = await leerMovimientosPeriodo(cliente('Ana'), periodo)
  // The order of the labels is checked too. The tape owes 800 - 150 = 650, and with the 1200 of
  // the notes that makes 1850.
  expect(await leer(pdfEstadoCuenta(cliente('Ana'), periodo, todos))).toMatch(
    /Abonos a ventas periodo\s+\$300\.00.*Cargos Cinta periodo\s+\$800\.00.*Pagos Cinta periodo\s+\$150\.00.*Deuda ventas actual\s+\$1,200\.00.*Saldo Cinta actual\s+\$650\.00.*Deuda total actual\s+\$1,850\.00.*Renta\s+renta\s+\$800\.00.*Renta\s+ref 4417\s+\$150\.00/s,
  )

  // Here both kinds of payment are added, 150 + 300 = 450, while the subtotal sets charges against
  // payments: 800 - 150 = 650.
  expect(await leer(pdfHistorialPagos(cliente('Ana'), periodo, todos))).toMatch(
    /Cargos Cinta\s+\$800\.00.*liquidaciones Cinta\s+\$150\.00.*notas\s+\$300\.00.*Total abonos\s+\$450\.00.*Subtotal Renta\s+\$650\.00/s,
  )

  // A note that was moved to the tape is neither paid nor bought again.
  const notas = todos.compras.flatMap(({ venta, total }) => (total === 500 ? venta : []))
  await fusionar(cliente('Ana'), { subgrupos: [], notas }, 'Renta')
  const despues = await leerMovimientosPeriodo(cliente('Ana'), periodo)
  // The 500 that changed place leaves both sums alone: charges don't become 1300, nor payments
  // 800.
  expect([sumaCargos(despues), sumaAbonos(despues)]).toEqual([800, 300])
  expect(await leer(pdfEstadoCuenta(cliente('Ana'), periodo, despues))).toMatch(/\$1,850\.00.*EN CINTA/s)
  const [nota] = notas.map(({ idUuid }) => buscar('ListaVentas').porUuid(idUuid)!)
  expect([estadoVenta(nota!), estadoCobro(nota!)]).toEqual(['Crédito en cinta', 'En cinta'])

  // What he needn't pay of it any more is told: all that he bought stands there still.
  const [renglon] = (await leerRenglones(cliente('Ana'))).filter(({ deNota }) => deNota)
  await corregirRenglon(renglon!, leerCargo('450 venta'), {} as never)
  // Lowering the moved line from 500 to 450 counts as 50 paid: 300 + 50 = 350.
  expect(sumaAbonos(await leerMovimientosPeriodo(cliente('Ana'), periodo))).toBe(350)

  // Once all of his tape is paid nothing of that note is owed there, whatever he owes on others.
  await anotar('-1100 abono', 'EFECTIVO')
  // The tape stood at 800 - 150 + 450 = 1100, so this payment clears it. The other note still owes
  // 700. `nota` isn't looked up again: its texts have to follow the tape.
  expect([estadoVenta(nota!), estadoCobro(nota!)]).toEqual(['Crédito pagado', 'Pagada'])
})
