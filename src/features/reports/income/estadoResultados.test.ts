/*
 * Checks the statement from both ends: real sales, expenses, stock adjustments, credit notes and
 * customer tapes go in, and the figures that come out are compared with sums done by hand. The
 * cases cover the path from sales to what is left, the day an expense belongs to, the printed
 * document, who may see costs, and debts that are forgiven. The last ones check the bars, whose
 * number depends on the length of the period. Most read today's statement again after each step,
 * so a wrong figure points to the step before it.
 */
import { expect, it, vi } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { nuevoUuid } from '#data/database/ids'
import { unirPartes } from '#data/records/Registros'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { pasarACinta } from '#features/accounts/pagarCinta'
import { capturaDeArticulo, sacarArticulo } from '#features/accounts/tape/articuloDeRenglon'
import { leerCargo } from '#features/accounts/tape/leerCargo'
import { leerRenglones } from '#features/accounts/tape/RenglonCinta'
import { agregarRenglon, quitarRenglon } from '#features/accounts/tape/renglones'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ajustarSaldo } from '#features/sales/changes/ajustarSaldo'
import { anularAbono } from '#features/sales/changes/anularAbono'
import { registrarAbono } from '#features/sales/registrarAbono'
import { registrarAjusteStock } from '#features/warehouse/registrarAjusteStock'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { buscar, registrar } from '#registry'
import { fechaIso } from '#ui/text/formato'
import { barrasDeDias } from '../barrasDeDias'
import { documentoResultados } from './documentoResultados'
import { leerEstadoResultados } from './estadoResultados'

/**
 * Midnight of today in local time. setHours gives back a number, hence the Date around it.
 */
const hoy = () => new Date(new Date().setHours(0, 0, 0, 0))

it('goes from what was sold to what is left: VAT, cost, losses and the expenses of all tills', async () => {
  const { articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Jabón', precioVenta: 100, precioCompra: 60 },
      { nombre: 'Taza', precioVenta: 50 },
    ],
  })
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await caja.lectura
  const { idArticulo } = articulo('Jabón')
  // 2 × 100 + 50 = 250, and with 16 % VAT 290. The freight is on no list and has no cost, so its
  // 50 will show up as sold without a known cost.
  await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [
      leerLineaDocumento({
        idArticulo,
        nombreArticulo: 'Jabón',
        precioUnitario: 100,
        cantidad: 2,
        costoUnitario: 60,
      }),
      leerLineaDocumento({ nombreArticulo: 'Flete', precioUnitario: 50, cantidad: 1 }),
    ],
    totales: { subtotal: 250, tasaIva: 16, iva: 40, descuento: 0, total: 290 } as never,
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  // Without a reason, so the 12 count in the category but appear nowhere among its reasons.
  await caja.registrarGasto({ monto: 12, categoria: 'Hielo', concepto: '' })
  await caja.registrarGasto({ monto: 3, categoria: 'Hielo', concepto: 'Para la fiesta' })
  const deOtra = { tipo: 'salida', fecha_movimiento: new Date().toISOString() }
  // Movements as another till would send them. The 9 and its cancellation of -9 leave nothing,
  // neither in the sum nor among the reasons, and the rent belongs to 2020. Of these rows the 5
  // alone counts.
  const filas = [
    { ...deOtra, monto: 5, categoria: 'Hielo', concepto: 'Bolsa grande' },
    { ...deOtra, monto: 9, categoria: 'Hielo', concepto: 'De más' },
    { ...deOtra, monto: -9, categoria: 'Hielo', concepto: 'Anulado: De más' },
    // Money that goes back to a customer is no expense.
    { ...deOtra, monto: 80, categoria: 'Devolución' },
    { ...deOtra, monto: 500, categoria: 'Renta', fecha_movimiento: '2020-01-01T18:00:00Z' },
  ]
  // Put straight into the table of synced records, past ServicioCaja, because this till didn't
  // make them.
  await guardarEnEquipo(tx => {
    for (const fila of filas)
      tx.guardar('sync_hecho', {
        tabla: 'movimientos_caja',
        id: nuevoUuid(),
        json: JSON.stringify(fila),
        updatedAt: '',
      })
  })
  // Three reasons, three outcomes: waste lowers the profit by 1 × 60, a correction of 3 pieces
  // appears nowhere, and the 2 missing in a count are told as 120 without being subtracted.
  await registrarAjusteStock([{ articulo: articulo('Jabón'), delta: -1 }], 'MERMA')
  await registrarAjusteStock([{ articulo: articulo('Jabón'), delta: -3 }], 'CORRECCION')
  await registrarAjusteStock([{ articulo: articulo('Jabón'), delta: -2 }], 'CONTEO')

  const estado = await leerEstadoResultados({ desde: hoy(), hasta: hoy() })
  // 290 − 40 of VAT − 120 of cost = 130. From that go 60 of waste and 12 + 3 + 5 = 20 of expenses,
  // which leaves 50.
  expect(estado).toMatchObject({
    vendido: 290,
    iva: 40,
    costo: 120,
    bruta: 130,
    merma: 60,
    faltoEnConteos: 120,
    gastos: 20,
    neta: 50,
    // As the profit that it warns of, without VAT.
    sinCosto: 50,
    porCategoria: [
      {
        categoria: 'Hielo',
        monto: 20,
        conceptos: [
          { concepto: 'Bolsa grande', monto: 5 },
          { concepto: 'Para la fiesta', monto: 3 },
        ],
      },
    ],
  })
  // By product the amounts include VAT, 200 × 1.16 and 50 × 1.16, and the best sold comes first.
  expect(estado.productos.map(({ nombre, pagado }) => [nombre, pagado])).toEqual([
    ['Jabón', 232],
    ['Flete', 58],
  ])
})

it('keeps an expense on the day of all else that happened then, in whatever time zone', async () => {
  vi.stubEnv('TZ', 'America/Mexico_City')
  // Half past midnight on 2 October in Mexico City, but still 23:30 on the 1st in Tijuana. One
  // moment thus falls on two different days.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-10-02T06:30:00Z') })
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Pan', precioCompra: 10 }] })
  await registrar('ServicioCaja', new ServicioCaja()).registrarGasto({
    monto: 15,
    categoria: 'Hielo',
    concepto: '',
  })
  await registrarAjusteStock([{ articulo: articulo('Pan'), delta: -1 }], 'MERMA')
  // The same noon as both ends: a period is made of whole days, whatever the hour in its dates.
  // The date is built inside the function, so it follows the time zone set at that moment.
  const del = async (dia: number) => {
    const fecha = new Date(2026, 9, dia, 12)
    const { merma, gastos } = await leerEstadoResultados({ desde: fecha, hasta: fecha })
    return [merma, gastos]
  }
  expect([await del(1), await del(2)]).toEqual([
    [0, 0],
    [10, 15],
  ])
  // Nothing is recorded anew. The same waste and expense move to the 1st together, and neither may
  // stay behind on the other day.
  vi.stubEnv('TZ', 'America/Tijuana')
  expect([await del(1), await del(2)]).toEqual([
    [10, 15],
    [0, 0],
  ])
  // Clock and time zone are put back, or the tests further down would go on in that October night.
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

it.each(['MERMA_CORTE', 'merma'])('counts goods that another program has written off as %s', async motivo => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Cable', precioCompra: 7.5 }] })
  await registrarAjusteStock([{ articulo: articulo('Cable'), delta: -2 }], motivo)
  // Two pieces at 7.50 are 15 of waste, whether the reason merely begins with MERMA or is written
  // in small letters. Without any sale the loss is the whole result.
  expect(await leerEstadoResultados({ desde: hoy(), hasta: hoy() })).toMatchObject({ merma: 15, neta: -15 })
})

it('prints the 200 products that sold most, and the others as one line', async () => {
  await abrirCaja()
  // Prices from 1 to 203, one piece each and no VAT, so what is paid for a product equals its
  // price and no two sell the same.
  const lineas = Array.from({ length: 203 }, (_, i) =>
    leerLineaDocumento({ nombreArticulo: `Pieza ${i}`, precioUnitario: i + 1, cantidad: 1, tasaIva: 0 }),
  )
  // The sum of 1 to 203, which is 20706.
  const total = (203 * 204) / 2
  await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas,
    totales: { subtotal: total, tasaIva: 16, iva: 0, descuento: 0, total },
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  const { secciones } = await documentoResultados(await leerEstadoResultados({ desde: hoy(), hasta: hoy() }))
  // The products are the last section. The three cheapest, 1 + 2 + 3 = 6, fall past the 200 rows
  // and are joined into the 201st.
  const { filas, totales } = secciones.at(-1)!
  // In the account just the two sums may stand out, not the lines that lead to them.
  const resaltadas = secciones[0]!.filas.filter(({ _resaltar }) => _resaltar)
  expect(resaltadas.map(({ concepto }) => concepto)).toEqual(['Ganancia bruta', 'Te queda'])
  expect([filas.length, filas.at(-1), totales]).toMatchObject([
    201,
    { nombre: 'Otros (3 artículos)', pagado: 6 },
    { pagado: total },
  ])
})

it('tells no cost of a product to whoever may know only what is earned', async () => {
  await abrirCaja()
  // Makes the document again on each call, since the columns depend on the role at that moment.
  const columnas = async () => {
    const { secciones } = await documentoResultados(
      await leerEstadoResultados({ desde: hoy(), hasta: hoy() }),
    )
    return secciones.at(-1)!.columnas.map(({ clave }) => clave)
  }
  expect(await columnas()).toContain('costo')
  // A seller's profile with its rights replaced by a single one, that of seeing the profit. The
  // profit column stays and the cost column goes.
  buscar('RolActual').fijarPerfil({
    ...perfilDeRol('VENDEDOR'),
    permisos: new Set(['acc.reportes.utilidad']),
  })
  expect(await columnas()).toEqual(['nombre', 'cantidad', 'pagado', 'utilidad'])
})

it('takes off what a customer needn’t pay any more of a note, until that is taken back', async () => {
  const { articulo, cliente } = await abrirCaja({
    articulos: [{ nombre: 'Jabón', precioVenta: 100, precioCompra: 60, stock: 9 }],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  const { idArticulo } = articulo('Jabón')
  // A soap of 100 that cost 60, sold on credit. Before any discount it earns 40, and the customer
  // owes 116.
  const vender = (descuento: number) =>
    buscar('ServicioVentas').crearVenta({
      uuid: nuevoUuid(),
      lineas: [
        leerLineaDocumento({ idArticulo, nombreArticulo: 'Jabón', precioUnitario: 100, costoUnitario: 60 }),
      ].map(linea => ({ ...linea, cantidad: 1 })),
      totales: { subtotal: 100, tasaIva: 16, iva: 16, descuento, total: 116 - descuento } as never,
      idCliente: cliente('Ana').idCliente,
      nombreCliente: 'Ana',
      descripcion: '',
      notas: '',
      aCredito: true,
    })
  const venta = await vender(0)
  const permiso = { via: 'derecho', fecha: '' } as never
  // Pays nothing and lets the customer off 15.50, VAT included. The profit loses that without VAT:
  // 15.50 / 1.16 = 13.36.
  const { abono } = await registrarAbono(venta, { monto: 0, descuento: 15.5, metodoPago: '', permiso })
  await registrarAbono(venta, { monto: 50, metodoPago: 'EFECTIVO' })
  const leer = () => leerEstadoResultados({ desde: hoy(), hasta: hoy() })
  // The payment of 50 leaves no trace here. The note was counted in full when it was sold, so 40 −
  // 13.36 = 26.64 is left.
  expect(await leer()).toMatchObject({ bruta: 40, perdonado: 13.36, neta: 26.64 })
  // With the forgiveness taken back the customer owes it again, and the profit is whole.
  await anularAbono(abono, permiso)
  expect(await leer()).toMatchObject({ perdonado: 0, neta: 40 })
  // Put right on the note it is the same money, in both directions.
  const ajustar = (monto: number, sube: boolean, neutro?: true) =>
    ajustarSaldo(venta, { monto, sube, neutro, motivo: 'Prueba' }, permiso)
  // 50 less on the note are 50 / 1.16 = 43.10 less earned, more than the 40 that the soap brought
  // in.
  await ajustar(50, false)
  expect(await leer()).toMatchObject({ perdonado: 43.1, neta: -3.1 })
  await ajustar(20, true)
  // Raising the balance by 20 gives back 17.24, so 43.10 becomes 25.86. This one is marked as
  // neutral and has no effect on the result.
  await ajustar(5, true, true)
  expect(await leer()).toMatchObject({ perdonado: 25.86, neta: 14.14 })
  // The same as a discount at the till, whose VAT nobody pays either.
  await vender(30)
  // A discount of 30 at the sale is 25.86 without VAT and lowers the gross profit: 40 + (40 −
  // 25.86) = 54.14. What was forgiven later, also 25.86, comes off after that and leaves 28.28.
  expect(await leer()).toMatchObject({ bruta: 54.14, neta: 28.28 })
})

it('counts what was earned by goods on a tape, and takes no loan for a sale', async () => {
  const { articulo, cliente } = await abrirCaja({
    articulos: [
      { nombre: 'Jabón', precioVenta: 100, precioCompra: 60, stock: 9 },
      { nombre: 'Huevo', precioVenta: 100, precioCompra: 90, stock: 9, tasaIva: '0' },
      { nombre: 'Taza', precioVenta: 50, stock: 9 },
    ],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  // Puts goods on the customer's tape as the app does. What sacarArticulo prepares for the goods
  // goes along with the row, so the two are recorded together.
  const anotar = async (nombre: string, piezas: number) => {
    const elegido = { articulo: articulo(nombre), piezas }
    const { articulo: suyo, partes } = await sacarArticulo(elegido)
    const cargo = { ...capturaDeArticulo(elegido), grupo: 'Otros', articulo: suyo }
    await agregarRenglon(cliente('Ana'), cargo, undefined, partes)
  }
  await anotar('Jabón', 2)
  await anotar('Huevo', 1)
  await anotar('Taza', 1)
  // Money lent, with no article in it: a debt of the customer, but nothing earned.
  await agregarRenglon(cliente('Ana'), { ...leerCargo('500 préstamo'), grupo: 'Otros' })
  // 200 − 120 and 116 − 90, and a cup that nobody knows the cost of.
  const estado = await leerEstadoResultados({ desde: hoy(), hasta: hoy() })
  // 80 + 26 + 50 = 156. The egg has no VAT, so its whole 116 count against the cost of 90. The cup
  // counts with its full price and is named as sold without cost. "vendido" stays 0, since a tape
  // is no sale.
  expect(estado).toMatchObject({ vendido: 0, cintas: 156, neta: 156, sinCosto: 50 })
  // The bars have to include the profit of the tapes too, or the chart wouldn't agree with the
  // account.
  expect(barrasDeDias(estado, estado.ganancias)).toMatchObject([{ valor: 156 }])

  // Its cost is entered before the next one goes out.
  await new ServicioArticulos().actualizarArticuloSinConexion(articulo('Taza'), { precioCompra: 30 })
  await anotar('Taza', 1)
  // The cost entered later also holds for the first cup: 80 + 26 + 2 × (50 − 30) = 146, and
  // nothing is left without a cost.
  expect(await leerEstadoResultados({ desde: hoy(), hasta: hoy() })).toMatchObject({
    cintas: 146,
    sinCosto: 0,
  })
})

it('takes off what is given away of goods and notes on a tape, and nothing for a loan', async () => {
  const { articulo, cliente } = await abrirCaja({
    articulos: [{ nombre: 'Jabón', precioVenta: 100, precioCompra: 60, stock: 9 }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 5000 }],
  })
  const permiso = { constancia: 'Juan' } as never
  const ana = cliente('Ana')
  const leer = () => leerEstadoResultados({ desde: hoy(), hasta: hoy() })
  const elegido = { articulo: articulo('Jabón'), piezas: 1 }
  const { articulo: suyo, partes } = await sacarArticulo(elegido)
  // The soap goes into the group "Casa", the loan below into "Otros". Which group is lowered later
  // decides whether profit is lost.
  await agregarRenglon(
    ana,
    { ...capturaDeArticulo(elegido), grupo: 'Casa', articulo: suyo },
    undefined,
    partes,
  )
  await agregarRenglon(ana, { ...leerCargo('500 préstamo'), grupo: 'Otros' })
  // Takes 400 off a group that holds nothing but the loan. No profit had been counted for it, so
  // none is lost.
  await agregarRenglon(ana, { ...leerCargo('-400 perdonado'), grupo: 'Otros' }, permiso)
  expect(await leer()).toMatchObject({ cintas: 40, perdonado: 0, neta: 40 })
  // This group holds goods, so the 50 lower the profit by 50 / 1.16 = 43.10, and 40 turn into
  // -3.10.
  await agregarRenglon(ana, { ...leerCargo('-50 descuento'), grupo: 'Casa' }, permiso)
  expect(await leer()).toMatchObject({ perdonado: 43.1, neta: -3.1 })

  // A note that moves to the tape is still owed, until somebody takes it off there.
  const { idArticulo } = articulo('Jabón')
  // The line names no cost. It is found through the article, as the gross profit of 40 further
  // down shows.
  const venta = await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [leerLineaDocumento({ idArticulo, nombreArticulo: 'Jabón', precioUnitario: 100, cantidad: 1 })],
    totales: { subtotal: 100, tasaIva: 16, iva: 16, descuento: 0, total: 116 } as never,
    idCliente: ana.idCliente,
    nombreCliente: 'Ana',
    descripcion: '',
    notas: '',
    aCredito: true,
  })
  const partesDeNota = pasarACinta(ana, venta, nuevoUuid())
  // The parts of the move are joined into one operation, so that the note can't leave its place
  // without arriving on the tape.
  await registrarOperacion({ tipo: 'cliente.cargo', descripcion: '', ...unirPartes(partesDeNota) })
  // 40 from the soap on the tape and 40 from the note, less the 43.10 from before: 36.90. The move
  // alone neither adds nor forgives anything.
  expect(await leer()).toMatchObject({ bruta: 40, perdonado: 43.1, neta: 36.9 })
  const nota = (await leerRenglones(ana)).find(({ deNota }) => deNota)
  // Taking the row off forgives the whole note: 116 / 1.16 = 100 more, so 80 − 143.10 = -63.10.
  await quitarRenglon(nota!, permiso)
  expect(await leer()).toMatchObject({ perdonado: 143.1, neta: -63.1 })
})

// Up to 31 days there is a bar per day, up to 180 one per week and beyond that one per month. 1
// March 2026 is a Sunday and belongs to the week of 23 February, so the 61 days of March and April
// touch 10 weeks.
it.each([
  ['a week', new Date(2026, 2, 2), new Date(2026, 2, 8), 7],
  ['a month', new Date(2026, 2, 1), new Date(2026, 2, 31), 31],
  ['two months', new Date(2026, 2, 1), new Date(2026, 3, 30), 10],
  ['a year', new Date(2026, 0, 1), new Date(2026, 11, 31), 12],
])('shows %s in bars that can be told apart, without losing a day', (_, desde, hasta, cuantas) => {
  // Money on the first and the last day alone. If either end were cut off, its bar and the sum of
  // 120 would give it away.
  const barras = barrasDeDias({ desde, hasta }, new Map([desde, hasta].map(dia => [fechaIso(dia), 60])))
  expect(barras).toHaveLength(cuantas)
  expect([barras[0]!.valor, barras.at(-1)!.valor]).toEqual([60, 60])
  expect(barras.reduce((suma, { valor }) => suma + valor, 0)).toBe(120)
})

it('begins the bars of all history with the first sale', () => {
  const dias = { desde: new Date(2000, 0, 1), hasta: new Date(2026, 11, 31) }
  const barras = barrasDeDias(dias, new Map([['2026-11-20', 60]]))
  // More than 366 days, so the bars start at 20 November 2026. The 42 days that are left get one
  // bar per week, from that of 16 November to that of 28 December: 7.
  expect([barras.length, barras[0]?.valor]).toEqual([7, 60])
})
