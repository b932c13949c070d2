/*
 * Checks whom `Cartera` lists as owing, how many days late each one is, and which note a search
 * text points to. The tests open a till, create debts as credit sales or tape lines, and mostly
 * move the clock ahead before they build the `Cartera` that is asked. Notes, adjustments and tape
 * lines all feed the same count of days, which runs from when a debt fell due. Where that depends
 * on the tape, the tests wait until the count is there.
 */
import { afterEach, expect, it, vi } from 'vitest'
import type { Cliente } from '#business/customer/Cliente'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { nuevoUuid } from '#data/database/ids'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirCaja } from '#features/pos/pruebas'
import { ajustarSaldo } from '#features/sales/changes/ajustarSaldo'
import { unirNotas } from '#features/sales/changes/unirNotas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { documentoAFilaLocal } from '#features/sales/ventaGuardada'
import { buscar } from '#registry'
import { leerCargo } from '../tape/leerCargo'
import { agregarRenglon } from '../tape/renglones'
import { fusionar } from '../tape/subgrupos'
import { Cartera, esFolio } from './Cartera'
import { textoNota } from './elegirDeudor'

const DIA = 86_400_000

afterEach(() => void vi.useRealTimers())

/**
 * Sells one item of 100 on credit, without VAT. A note without `vence` is due on the day of the
 * sale, as the tests below count on.
 */
const fiar = ({ idCliente, nombreCliente }: Cliente, vence?: Date) =>
  buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [leerLineaDocumento({ nombreArticulo: 'Balatas', precioUnitario: 100, cantidad: 1 })],
    totales: { subtotal: 100, tasaIva: 0, iva: 0, descuento: 0, total: 100 } as never,
    idCliente,
    nombreCliente,
    descripcion: '',
    notas: '',
    aCredito: true,
    vence,
  })

it('counts how long somebody owes from the day on which his first unpaid note fell due', async () => {
  const { cliente } = await abrirCaja({
    clientes: [
      { nombreCliente: 'Ana', nombreFacturacion: 'Cocinas del Bajío' },
      { nombreCliente: 'Taller Ruiz' },
      { nombreCliente: 'Beto' },
    ],
  })
  await fiar(cliente('Ana'))
  // Of these two notes only the first will be overdue on day 20, by 5 days; the second still
  // counts as an open note.
  await fiar(cliente('Taller Ruiz'), new Date(Date.now() + 15 * DIA))
  await fiar(cliente('Taller Ruiz'), new Date(Date.now() + 30 * DIA))

  // `Date.now()` is still the real time here, so the faked clock stands 20 days after the sales.
  // Beto bought nothing and must not be listed.
  vi.useFakeTimers({ now: Date.now() + 20 * DIA, toFake: ['Date'] })
  const cartera = new Cartera()
  expect(
    cartera.lista.visibles.map(uno => [uno.nombreCliente, cartera.notasDe(uno), cartera.diasAtraso(uno)]),
  ).toEqual([
    ['Taller Ruiz', 2, 5],
    ['Ana', 1, 20],
  ])
  // The filter keeps Ana with her 20 days and drops Taller Ruiz with 5.
  cartera.lista.alternar(cartera.lista.filtros.find(({ clave }) => clave === 'd16a30')!)
  expect(cartera.lista.visibles.map(uno => uno.nombreCliente)).toEqual(['Ana'])
  cartera.lista.limpiar()
  const [nota] = buscar('ListaVentas').deCliente(cliente('Ana').idCliente)
  // By all that her row shows, and by the paper in her hand.
  for (const texto of [nota!.folio, 'bajio']) {
    // `bajio` finds her by the billing name, Cocinas del Bajío, though typed without accent or
    // capital.
    cartera.lista.buscar(texto)
    expect(cartera.lista.visibles.map(uno => uno.nombreCliente)).toEqual(['Ana'])
  }
})

// Prefix and leading zeros may be left out, but the number has to be whole: 17 is only the tail of
// 117, and 1170 merely contains it.
it.each([
  ['V-000117', '117', true],
  ['V-000117', '000117', true],
  ['V-000117', 'V-000117', true],
  ['V-000117', '17', false],
  ['V-001170', '117', false],
])('the note %s is meant by "%s": %s', (folio, buscado, esElla) =>
  expect(esFolio({ folio }, buscado)).toBe(esElla),
)

it('finds by its folio also who has paid that note, and tells which one it is', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }] })
  const pagada = await fiar(cliente('Ana'))
  await fiar(cliente('Beto'))
  // Pays the whole 100, so Ana owes nothing from here on.
  await registrarAbono(pagada, { monto: 100, metodoPago: 'EFECTIVO' })
  const cartera = new Cartera()
  const hallados = (texto: string) => {
    cartera.lista.buscar(texto)
    return cartera.lista.visibles.map(uno => [uno.nombreCliente, cartera.notaBuscada(uno)?.folio])
  }
  // The folio brings Ana back though she has paid. With no text only Beto is listed, who owes, and
  // her name alone does not find her.
  expect(hallados(pagada.folio)).toEqual([['Ana', pagada.folio]])
  expect(hallados('')).toEqual([['Beto', undefined]])
  expect(hallados('ana')).toEqual([])
  cartera.alCerrar()
})

it('takes the note whose whole number was typed, also a paid one, before later ones in which it stands, too', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const { idCliente, nombreCliente } = cliente('Ana')
  await buscar('ListaVentas').carga
  // 12 stands within 120 and 13 within 130, so a plain search for part of the folio would match
  // two notes each time. 13 is the only paid one.
  const notas = [
    ['V-000012', 100],
    ['V-000013', 0],
    ['V-000120', 100],
    ['V-000130', 100],
  ].map(([folio, saldoPendiente]) =>
    leerDocumentoVenta({
      idUuid: nuevoUuid(),
      folio,
      idCliente,
      nombreCliente,
      tipoDocumento: 'VENTA',
      formaPago: 'CREDITO',
      total: 100,
      saldoPendiente,
      estadoCobro: saldoPendiente ? 'PENDIENTE' : 'PAGADO',
    }),
  )
  // Written straight to the local table in one go, as sales made through the service would not let
  // the test choose folios and balances.
  await guardarEnEquipo(tx => {
    for (const nota of notas) tx.guardar('venta_local', documentoAFilaLocal(nota))
  })
  const cartera = new Cartera()
  const hallada = (texto: string) => {
    cartera.lista.buscar(texto)
    return cartera.notaBuscada(cliente('Ana'))?.folio
  }
  // `12` and `13` are whole numbers and take their own note, even the paid one. `v-00013` has one
  // zero too few for V-000013, but it is how V-000130 begins. Capitals make no difference.
  expect(['12', '13', 'v-00013', '0120'].map(hallada)).toEqual([
    'V-000012',
    'V-000013',
    'V-000130',
    'V-000120',
  ])
  cartera.alCerrar()
})

it('finds by his name who owes nothing any more, where one is asked who comes', async () => {
  await abrirCaja({
    clientes: [{ nombreCliente: 'Ana Ruiz' }, { nombreCliente: 'Anabel', eliminadoCliente: 'S' }],
  })
  // With `true`, a name also finds customers without debt; compare the search for `ana` without it
  // above.
  const cartera = new Cartera(true)
  const hallados = (texto: string) => {
    cartera.lista.buscar(texto)
    return cartera.lista.visibles.map(uno => uno.nombreCliente)
  }
  // An empty search still lists nobody who owes nothing, and Anabel stays out because she is
  // marked as deleted.
  expect([hallados(''), hallados('ana')]).toEqual([[], ['Ana Ruiz']])
  cartera.alCerrar()
})

it('a note that was moved onto the tape is as late as before, and not called paid', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  await fiar(cliente('Ana'))
  vi.useFakeTimers({ now: Date.now() + 40 * DIA, toFake: ['Date'] })
  const notas = buscar('ListaVentas').deCliente(cliente('Ana').idCliente)
  // Moves the note into the subgroup Casa on the tape, so it no longer counts among her open
  // notes.
  await fusionar(cliente('Ana'), { subgrupos: [], notas }, 'Casa')
  const cartera = new Cartera()
  // The days now come from the tape, which is not there at once after building `Cartera`.
  await vi.waitUntil(() => cartera.diasAtraso(cliente('Ana')))
  expect([cartera.notasDe(cliente('Ana')), cartera.diasAtraso(cliente('Ana'))]).toEqual([0, 40])
  const { folio } = notas[0]!
  cartera.lista.buscar(folio)
  // The folio still leads to the note, and the text has to say that it is on the tape.
  expect(textoNota(cartera.notaBuscada(cliente('Ana')))).toBe(`Folio ${folio}, en cinta`)
  cartera.alCerrar()
})

it('what is charged on a note that was paid long ago is owed since then, and what was left of it since it fell due', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }] })
  const notas = [await fiar(cliente('Ana')), await fiar(cliente('Beto'))]
  // Ana pays all of her 100; Beto pays 90 and still owes 10.
  for (const [i, monto] of [100, 90].entries())
    await registrarAbono(notas[i]!, { monto, metodoPago: 'EFECTIVO' })
  // Days are counted from the fixed `inicio`, not from the faked clock, so 43 means day 43 and not
  // 40 plus 43. `inicio` is declared below, which works because the function is first called after
  // that.
  const enDias = (dias: number) => vi.useFakeTimers({ now: inicio + dias * DIA, toFake: ['Date'] })
  const inicio = Date.now()
  enDias(40)
  for (const nota of notas) await ajustarSaldo(nota, { monto: 50, sube: true, motivo: 'Flete' }, {} as never)
  enDias(43)
  const cartera = new Cartera()
  // Ana owes only the 50 added on day 40, so 43 - 40 = 3 days. Beto's remaining 10 have been due
  // since day 0, so he is 43 days late.
  expect(['Ana', 'Beto'].map(nombre => cartera.diasAtraso(cliente(nombre)))).toEqual([3, 43])
  cartera.alCerrar()
})

it('notes that were joined into one are as late as the first of them was', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  await fiar(cliente('Ana'))
  vi.useFakeTimers({ now: Date.now() + 40 * DIA, toFake: ['Date'] })
  // This note is due in 15 days and the next one today; only the first is already 40 days late.
  await fiar(cliente('Ana'), new Date(Date.now() + 15 * DIA))
  await fiar(cliente('Ana'))
  const notas = buscar('ListaVentas').deCliente(cliente('Ana').idCliente)
  // The list is used for the ids; each note is then loaded from the local store, since joining
  // takes those.
  const enteras = notas.map(({ idUuid }) => buscar('ServicioVentas').cargarVentaLocal(idUuid))
  await unirNotas((await Promise.all(enteras)).map(una => una!))
  const cartera = new Cartera()
  // The joined note must keep the oldest due date; that of the last note would give 0 days.
  expect([cartera.notasDe(cliente('Ana')), cartera.diasAtraso(cliente('Ana'))]).toEqual([1, 40])
  cartera.alCerrar()
})

it('counts from when the oldest charge fell due that payments have not reached, where there is no note', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }] })
  // Who has no term of his own has as many days as for a note.
  const perfiles = obtenerPerfilesTaller()
  // Beto gets no days of credit, so his charges are due on the day they are written.
  await perfiles.guardar({ ...perfiles.deCliente(cliente('Beto')), diasCredito: 0 })
  // Writes a line as of `hace` days before June 30, 2026. Month 5 is June, and days below 1 run
  // back into earlier months: 90 days before gives April 1. A negative amount is a payment and
  // needs a method.
  const anotar = (nombre: string, hace: number, monto: number) => {
    vi.useFakeTimers({ now: Date.UTC(2026, 5, 30 - hace, 18), toFake: ['Date'] })
    const metodoPago = monto < 0 ? 'EFECTIVO' : ''
    return agregarRenglon(cliente(nombre), { ...leerCargo(`${monto} renta`), grupo: 'Renta', metodoPago })
  }
  // The payment of 400 covers the oldest 300 and 100 of the next. The charge of 60 days ago is
  // thus the oldest one not fully paid, and with 15 days of credit it is 60 - 15 = 45 days late.
  for (const [hace, monto] of [
    [90, 300],
    [60, 300],
    [30, 300],
    [20, -400],
  ] as const)
    await anotar('Ana', hace, monto)
  // The 50 are fully paid, so only the 80 of 3 days ago count, and without credit that makes 3
  // days.
  await anotar('Beto', 40, 50)
  await anotar('Beto', 10, -50)
  await anotar('Beto', 3, 80)
  vi.useFakeTimers({ now: Date.UTC(2026, 5, 30, 18), toFake: ['Date'] })
  const cartera = new Cartera()
  // Waits for the tape to be read; until then the count of days is not there.
  await vi.waitUntil(() => cartera.diasAtraso(cliente('Ana')))
  expect([cartera.diasAtraso(cliente('Ana')), cartera.diasAtraso(cliente('Beto'))]).toEqual([45, 3])
  cartera.alCerrar()
})
