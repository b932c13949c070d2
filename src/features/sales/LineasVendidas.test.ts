/*
 * Checks the sums that LineasVendidas gives to reports against totals worked out in memory from
 * the same sales. Sales are made up by ventaAlAzar, then written either as this till's own by
 * guardarAqui or as rows from the cloud by llegar, and read back through a LineasVendidas that
 * reads them into a file of its own. Later tests change, cancel or hide sales between two
 * readings, or move the clock and the time zone, to see that this file keeps up. The made-up
 * amounts come from one seed shared by the whole module, so what a test gets depends on the tests
 * that ran before it.
 */
import { runInAction, when } from 'mobx'
import { expect, it, vi } from 'vitest'
import { obtenerUniones } from '#business/article/ListaUniones'
import { type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { ivaPagado } from '#business/document/desglose'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { ArchivoDerivado } from '#data/database/ArchivoDerivado'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { releerTablas } from '#data/sync/Cambios'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { type Ingreso, SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { ErrorBaseDanada } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { atenderUnRato } from '#platform/prisa'
import { registrar } from '#registry'
import { filasDeVenta } from './filasVenta'
import { IndiceVentas } from './IndiceVentas'
import { LineasVendidas, utilidadDe } from './LineasVendidas'
import { lineasDeVenta } from './lineasDeVenta'
import { sumarLineas } from './tablasVendidas'
import { documentoAFilaLocal } from './ventaGuardada'

/**
 * Fixed, so that a run with the same tests in the same order meets the same sales again and a
 * failure can be repeated. It must not be 0, which would stay 0 forever.
 */
let semilla = 3
/**
 * Gives a whole number from 0 to hasta - 1 and moves the shared seed on: from 3 the next seed is
 * 144813, so azar(5) gives 3. The product stays far below 2^53, so no digit is lost. One more call
 * anywhere changes the sales that come after it.
 */
const azar = (hasta: number) => {
  semilla = (semilla * 48271) % 2147483647
  return semilla % hasta
}

/** Goods with and without VAT, some of unknown cost, and a discount on the ticket. */
function ventaAlAzar(fecha: Date, campos: Partial<DetalleVenta> = {}): DetalleVenta {
  // One to five lines. Two in three have whole pieces from 1 to 4, the others thousandths from
  // 0.001 to 3, as goods that are weighed. With only six names, several lines and sales share one,
  // which is what grouping by article needs. One line in four has no known cost.
  const items = Array.from({ length: 1 + azar(5) }, () =>
    leerLineaDocumento({
      nombreArticulo: `Artículo ${azar(6)}`,
      cantidad: azar(3) ? 1 + azar(4) : (1 + azar(3000)) / 1000,
      precioUnitario: (1 + azar(20_000)) / 100,
      tasaIva: azar(2) ? 0 : undefined,
      costoUnitario: azar(4) ? (1 + azar(5000)) / 100 : undefined,
      vendedor: azar(2) ? 'Ana' : 'Luis',
    }),
  )
  // Added up once without a discount, only to know how large one may be. A third of the sales can
  // then get one below 40 %: a total of 116 gives azar(4640), at most 46.39. Rounding up keeps a
  // total of 0.01 at azar(1), which is 0, where azar(0) would be NaN.
  const sinRebaja = calcularTotales(items, { aplicaIva: true, tasaIva: 16 })
  const { subtotal, iva, descuento, total } = calcularTotales(
    items,
    { aplicaIva: true, tasaIva: 16 },
    azar(3) ? 0 : azar(Math.ceil(sinRebaja.total * 40)) / 100,
  )
  // What a test passes in campos goes last and wins, but nothing is added up again: a test that
  // brings its own items and looks at amounts has to bring total and VAT that fit them.
  return {
    ...leerDocumentoVenta({ tipoDocumento: 'VENTA', estadoDocumento: 'CERRADA', ivaPorcentaje: 16 }),
    idUuid: nuevoUuid(),
    folio: `V-${azar(100_000)}`,
    fechaDocumento: fecha,
    items,
    subtotal,
    ivaMonto: iva,
    descuentoMonto: descuento,
    total,
    ...campos,
  }
}

/**
 * Writes the sales in one go as made at this till. A sale with an idUuid that is there already
 * takes the place of the earlier one, which is how the tests edit and cancel.
 */
const guardarAqui = (...ventas: DetalleVenta[]) =>
  guardarEnEquipo(tx => {
    for (const una of ventas) tx.guardar('venta_local', documentoAFilaLocal(una))
  })
/**
 * Puts sales where those of other tills arrive, as separate rows for the sale and its lines. For a
 * sale that is also in venta_local, these rows count as what the cloud knows of it and not as a
 * second sale.
 */
const llegar = (...ventas: DetalleVenta[]) =>
  guardarEnEquipo(tx => {
    for (const { tabla, id, campos } of ventas.flatMap(venta => filasDeVenta(venta)))
      tx.guardar('sync_hecho', { tabla, id, json: JSON.stringify({ id, ...campos }), updatedAt: isoLocal() })
  })

/**
 * Rounded to cents, as LineasVendidas does with its sums; otherwise two equal amounts could differ
 * in the last binary digits.
 */
const suma = (ventas: readonly DetalleVenta[]) => redondear2(ventas.reduce((s, { total }) => s + total, 0))

it('the lines of a sale come to what was charged, and to its VAT, whatever was in it', () => {
  // Keeps the sales that don't add up instead of stopping at the first, so that a failure shows
  // each of them whole. Compared in cents, with no tolerance: discounts and VAT that are split
  // over lines may not lose one.
  const distintas = Array.from({ length: 500 }, () => ventaAlAzar(new Date())).filter(venta => {
    const suma = (de: 'pagado' | 'iva') =>
      redondear2(lineasDeVenta(venta).reduce((s, linea) => s + linea[de], 0))
    return suma('pagado') !== venta.total || suma('iva') !== ivaPagado(venta)
  })
  expect(distintas).toEqual([])
})

it('adds up the same however it is grouped, for the sales of all tills that count', async () => {
  await abrirBaseDePrueba()
  // In the evening of the last day asked for. West of Greenwich this may be the next day in UTC,
  // even the next year: at six hours behind it is 01:30 on 1 January 2027. It still has to count
  // for December.
  const ultimoDia = new Date(2026, 11, 31, 19, 30)
  const propias = Array.from({ length: 30 }, () => ventaAlAzar(new Date(2026, 11, 1 + azar(31), 12)))
  const ajenas = Array.from({ length: 20 }, () => ventaAlAzar(ultimoDia))
  // The sale of 1 January lies just outside the days asked for and is missing from the expected
  // sums, so it shows if the end of the range reaches too far.
  await guardarAqui(...propias, ventaAlAzar(new Date(2027, 0, 1)))
  await llegar(...ajenas)
  const lineas = new LineasVendidas()
  await lineas.lleno()
  const diciembre = { desde: new Date(2026, 11, 1), hasta: new Date(2026, 11, 31) }

  // Compares the total with the sales themselves, then the parts of each grouping with that total.
  // Counts of sales are not added up over the parts, since a sale with two articles counts once in
  // each of them.
  const comprobar = async (ventas: readonly DetalleVenta[]) => {
    const total = await lineas.total(diciembre)
    expect([total.pagado, total.ventas]).toEqual([suma(ventas), ventas.length])
    for (const grupo of ['dia', 'articulo', 'vendedor'] as const) {
      const partes = await lineas.sumar(diciembre, grupo)
      const juntar = (de: (una: (typeof partes)[number]) => number) =>
        redondear2(partes.reduce((s, una) => s + de(una), 0))
      expect([juntar(una => una.pagado), juntar(utilidadDe)]).toEqual([total.pagado, utilidadDe(total)])
    }
  }
  await comprobar([...propias, ...ajenas])

  // Cancelled here, one of ours cancelled elsewhere, one edited.
  const [una, otra, cambiada, ...resto] = propias as [
    DetalleVenta,
    DetalleVenta,
    DetalleVenta,
    ...DetalleVenta[],
  ]
  // Other goods and amounts under the same id and on the same day, so the old lines have to go
  // when the new ones come.
  const ahora = { ...ventaAlAzar(cambiada.fechaDocumento!), idUuid: cambiada.idUuid }
  await guardarAqui({ ...una, estadoDocumento: 'CANCELADA' }, ahora)
  // Its row in venta_local still says that it is closed; only the row of the cloud says otherwise,
  // and that has to be enough to take it out of the sums.
  await llegar({ ...otra, estadoDocumento: 'CANCELADA' })
  // Two of the 50 sales are gone and one has other amounts, which leaves 48. The same
  // LineasVendidas is asked again, so it has to notice the changes by itself.
  await comprobar([ahora, ...resto, ...ajenas])
  lineas.alCerrar()
})

it('adds up any days to what their sales say, whole months and days around them alike', async () => {
  await abrirBaseDePrueba()
  // Day 1 to 123 counted from 1 October, which Date carries over into later months: the last one
  // is 31 January 2027. That gives four whole months and the turn of a year.
  const ventas = Array.from({ length: 150 }, () => ventaAlAzar(new Date(2026, 9, 1 + azar(123), 12)))
  await guardarAqui(...ventas)
  const lineas = new LineasVendidas()
  // Some are changed after they were counted.
  await lineas.lleno()
  // Every fifth sale gets other goods and, as a rule, another day. The day and month it was
  // counted in must lose it, and the new ones gain it.
  const cambiadas = ventas.map((venta, i) =>
    i % 5 ? venta : { ...ventaAlAzar(new Date(2026, 9, 1 + azar(123), 12)), idUuid: venta.idUuid },
  )
  await guardarAqui(...cambiadas.filter((_, i) => i % 5 === 0))

  // The same sums worked out the slow way, line by line from the sales, without the tables under
  // test. The bounds are exclusive, which is harmless here because the sales are at noon and the
  // bounds at midnight.
  const sumas = (desde: Date, hasta: Date, de?: string) => {
    const grupos = new Map<string, { ventas: Set<string>; pagado: number; costo: number; sinCosto: number }>()
    for (const venta of cambiadas.filter(({ fechaDocumento: dia }) => dia! > desde && dia! < hasta))
      for (const { nombre, vendedor, pagado, iva, costo } of lineasDeVenta(venta)) {
        if (de && vendedor !== de) continue
        // These lines have no article number, so their name in capitals stands for the product, as
        // in the table.
        const clave = nombre.toUpperCase()
        const grupo = grupos.get(clave) ?? { ventas: new Set(), pagado: 0, costo: 0, sinCosto: 0 }
        grupos.set(clave, grupo)
        // A set, since one sale may name the same product on several lines and still counts once.
        grupo.ventas.add(venta.idUuid)
        grupo.pagado += pagado
        grupo.costo += costo ?? 0
        // A line of unknown cost adds 0 to the cost, and what was paid for it without VAT is kept
        // apart. Paid 116 with 16 of VAT, it adds 100 here.
        if (costo === undefined) grupo.sinCosto += pagado - iva
      }
    return [...grupos].map(([clave, { ventas, pagado, costo, sinCosto }]) =>
      [clave, ventas.size, ...[pagado, costo, sinCosto].map(redondear2)].join(' '),
    )
  }
  // Chosen for where months begin and end: a whole year, more than there are sales, exactly four
  // months, the same a day short at both ends, November without its last day, November with one
  // day more, a single day, and an end in the middle of a day.
  for (const [desde, hasta] of [
    [new Date(2026, 0, 1), new Date(2026, 11, 31)],
    [new Date(2025, 11, 15), new Date(2027, 0, 15)],
    [new Date(2026, 9, 1), new Date(2027, 0, 31)],
    [new Date(2026, 9, 2), new Date(2027, 0, 30)],
    [new Date(2026, 9, 20), new Date(2026, 10, 29)],
    [new Date(2026, 9, 31), new Date(2026, 10, 30)],
    [new Date(2026, 10, 5), new Date(2026, 10, 5)],
    [new Date(2026, 11, 1), new Date(2027, 0, 1, 10)],
  ] as const)
    for (const vendedor of [undefined, 'Ana']) {
      // Midnight after the last day, so that this day counts whole even where hasta has an hour,
      // as 10 o'clock in the last range. Day 32 of January becomes 1 February.
      const fin = new Date(hasta.getFullYear(), hasta.getMonth(), hasta.getDate() + 1)
      const leidas = (await lineas.sumar({ desde, hasta }, 'articulo', { vendedor })).map(
        ({ clave, ventas, pagado, costo, sinCosto }) => [clave, ventas, pagado, costo, sinCosto].join(' '),
      )
      // Sorted on both sides: the report comes by amount, the slow sums in the order in which
      // names turned up.
      expect(leidas.sort()).toEqual(sumas(desde, fin, vendedor).sort())
    }
  lineas.alCerrar()
})

it('tells of a day on which a piece was only changed for a cheaper one at the same price', async () => {
  await abrirBaseDePrueba()
  const con = (costoUnitario: number) => [
    leerLineaDocumento({ nombreArticulo: 'Playera', cantidad: 1, precioUnitario: 100, costoUnitario }),
  ]
  const hoy = new Date()
  const ayer = new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate() - 1, 12)
  const totales = { subtotal: 100, ivaMonto: 16, descuentoMonto: 0, total: 116 }
  const antes = ventaAlAzar(ayer, { ...totales, items: con(90) })
  const yaVendido = lineasDeVenta(antes)
  // The sale now has a piece that cost 50, while yaVendido still holds the line at 90 that counted
  // yesterday. What differs between both belongs to the day of the change.
  await guardarAqui({ ...antes, items: con(50), yaVendido, edicion: nuevoUuid() })
  const lineas = new LineasVendidas()
  const porDia = await lineas.sumar({ desde: ayer, hasta: hoy }, 'dia')
  // Yesterday stays as it was. Today nothing more was paid, 116 - 116, but the cost falls by 50 -
  // 90 = -40; a day that was dropped because its payments come to 0 would hide that gain.
  expect(porDia.map(({ pagado, costo }) => [pagado, costo])).toEqual([
    [116, 90],
    [0, -40],
  ])
  lineas.alCerrar()
})

it('keeps pieces of another cost apart where a note gets more of them: that cost may turn out to have been wrong', async () => {
  await abrirBaseDePrueba()
  const con = (cantidad: number, costoUnitario: number) => [
    leerLineaDocumento({ nombreArticulo: 'Playera', cantidad, precioUnitario: 100, costoUnitario }),
  ]
  const antes = ventaAlAzar(new Date(2026, 2, 10, 12), { items: con(2, 5) })
  const ahora = { ...antes, yaVendido: lineasDeVenta(antes), edicion: nuevoUuid() }
  // Leaves out the day of the sale itself, so that only what the edit added or took back remains.
  const deHoy = (venta: typeof ahora) =>
    lineasDeVenta(venta)
      .filter(({ dia }) => dia !== '2026-03-10')
      .map(({ cantidad, costo }) => [cantidad, costo])
  // At the same cost, three pieces instead of two are simply one more.
  expect(deHoy({ ...ahora, items: con(3, 5) })).toEqual([[1, 5]])
  // At another cost, the three new ones go in at 3 × 180 = 540 and the two old ones come out at 2
  // × 5 = 10. Netted to one piece costing 530, nobody could later correct the 180 for the pieces
  // that it belongs to.
  expect(deHoy({ ...ahora, items: con(3, 180) })).toEqual([
    [3, 540],
    [-2, -10],
  ])
})

it('what was sold of products that were joined since counts for the one that stayed', async () => {
  await abrirBaseDePrueba()
  const [tuerca, tuerca2, pija, pija2] = Array.from({ length: 4 }, () => nuevoUuid()) as [
    string,
    string,
    string,
    string,
  ]
  const de = (uuid: string, cantidad: number, fecha: Date) => {
    const linea = { idArticulo: asignarNumero('articulo', uuid), nombreArticulo: 'X', precioUnitario: 10 }
    const total = cantidad * 10
    const items = [leerLineaDocumento({ ...linea, cantidad })]
    return ventaAlAzar(fecha, { items, total, subtotal: total, ivaMonto: 0, ivaPorcentaje: 0 })
  }
  const [hoy, antes] = [new Date(), new Date(2025, 2, 10, 12)]
  // The amounts are chosen so that joining changes the order: apart, pija2 leads with 4 pieces
  // against 3 and 2; joined, tuerca has 5.
  await guardarAqui(de(tuerca, 3, antes), de(tuerca2, 2, hoy), de(pija2, 4, antes))
  const uniones = obtenerUniones()
  await uniones.guardar({ idUuid: tuerca2, queda: tuerca })
  // The one that stayed was never sold itself.
  await uniones.guardar({ idUuid: pija2, queda: pija })
  const lineas = new LineasVendidas()
  const siempre = { desde: new Date(2025, 0, 1), hasta: hoy }
  // The first one by pieces has to be picked after the joined products are added up. Picked
  // before, it would be pija2 with 4.
  const sumas = await lineas.sumar(siempre, 'articulo', { primeros: { cuantos: 1, de: 'cantidad' } })
  expect(sumas).toMatchObject([{ clave: tuerca, cantidad: 5, pagado: 50, ventas: 2 }])
  expect((await lineas.sumar(siempre, 'articulo')).map(({ clave }) => clave)).toEqual([tuerca, pija])
  // For tuerca the answer is empty, since tuerca2 was sold today and counts as it. For pija it is
  // the day on which pija2 was sold, though pija has no line of its own.
  const ultimas = await lineas.ultimasVentas({ desde: hoy, hasta: hoy })
  expect([tuerca, pija].map(uuid => ultimas.get(uuid))).toEqual(['', '2025-03-10'])
  // Tuerca comes twice: here rows are only renamed to the product that stayed, not added together,
  // and whoever uses them has to do that.
  expect((await lineas.porSucursal(siempre)).map(({ articulo }) => articulo).sort()).toEqual(
    [tuerca, tuerca, pija].sort(),
  )
  lineas.alCerrar()
})

it('values what was sold without a cost as if that had been known then, also where it comes to half a cent', async () => {
  await abrirBaseDePrueba()
  const queso = nuevoUuid()
  const lista = { carga: Promise.resolve(), porUuid: () => ({ precioCompra: 5 }) }
  registrar('ListaArticulos', lista as never)
  const linea = { idArticulo: asignarNumero('articulo', queso), nombreArticulo: 'Queso', precioUnitario: 10 }
  const hoy = new Date()
  await guardarAqui(
    ...[5, undefined].map(costoUnitario =>
      ventaAlAzar(hoy, { items: [leerLineaDocumento({ ...linea, cantidad: 3.145, costoUnitario })] }),
    ),
  )
  const lineas = new LineasVendidas()
  // 3.145 × 5 is 15.725, which makes 15.73 for the sale that knew its cost. The other one must
  // come to the same cent; rounding only the sum of both would give 31.45 instead of 31.46.
  expect((await lineas.total({ desde: hoy, hasta: hoy })).costo).toBe(2 * 15.73)
  lineas.alCerrar()
})

it('what was sold at the wrong cost of a receipt counts at that of its correction', async () => {
  await abrirBaseDePrueba()
  const [taquete, mala, otraMala, buena] = [nuevoUuid(), nuevoUuid(), nuevoUuid(), nuevoUuid()]
  const hoy = new Date()
  const dias = { desde: hoy, hasta: hoy }
  const vender = (cantidad: number, costoUnitario: number) => {
    const linea = { idArticulo: asignarNumero('articulo', taquete), nombreArticulo: 'Taquete' }
    const items = [leerLineaDocumento({ ...linea, precioUnitario: 100, cantidad, costoUnitario })]
    return ventaAlAzar(hoy, { items, total: cantidad * 100, ivaMonto: 0, ivaPorcentaje: 0 })
  }
  await guardarAqui(vender(3, 60), vender(2, 6000))
  const lineas = new LineasVendidas()
  const ganancia = async () => [
    utilidadDe(await lineas.total(dias)),
    ...(await lineas.sumar(dias, 'articulo')).map(utilidadDe),
    (await lineas.bajoCosto(dias)).length,
  ]
  // Paid 500 without VAT, less 3 × 60 and 2 × 6000, is -11,680. One product went below its cost.
  expect(await ganancia()).toEqual([-11_680, -11_680, 1])
  const papel = { fecha_compra: hoy.toISOString(), id_proveedor: 'truper' }
  const cancelada = { estado: 'cancelada', cancelada_en: hoy.toISOString() }
  // Two cancelled receipts with the wrong 6000 and one that counts with 61, of the same day and
  // supplier. The rows are written as they come from the cloud, without going through the receipts
  // of this till.
  const filas = [
    { tabla: 'compras', id: mala, ...papel, ...cancelada },
    // First only its pieces were put right.
    { tabla: 'compras', id: otraMala, ...papel, ...cancelada },
    { tabla: 'compra_detalle', id: 'c', id_compra: otraMala, id_producto: taquete, costo_unitario: 6000 },
    { tabla: 'compras', id: buena, ...papel },
    { tabla: 'compra_detalle', id: 'a', id_compra: mala, id_producto: taquete, costo_unitario: 6000 },
    { tabla: 'compra_detalle', id: 'b', id_compra: buena, id_producto: taquete, costo_unitario: 61 },
  ]
  await guardarEnEquipo(tx => {
    for (const { tabla, ...fila } of filas)
      tx.guardar('sync_hecho', { tabla, id: fila.id, json: JSON.stringify(fila), updatedAt: isoLocal() })
  })
  // The two pieces sold at 6000 now count at 61: 500 - 180 - 122 = 198. The three at 60 keep their
  // cost, and nothing is left that went at a loss.
  expect(await ganancia()).toEqual([198, 198, 0])
  lineas.alCerrar()
})

/**
 * Opens a till with one article that costs 60 and sells at 100, and gives back what the tests on
 * wrong receipts do with it. The article is looked up at each use, because receipts change its
 * cost.
 */
async function abrirConTaquetes() {
  const { articulo } = await abrirCaja({
    articulos: [{ nombre: 'Taquete', precioCompra: 60, precioVenta: 100 }],
  })
  registrar('ListaProveedores', new ListaProveedores())
  const taquete = () => articulo('Taquete')
  const recibir = async (costo: number, fecha = new Date()) => {
    const nuevo = { ...SIN_PAPELES, idProveedor: '', fecha, aCredito: false, conIva: false }
    const lineas = [{ articulo: taquete(), cantidad: 5, costo, nota: '' }]
    return obtenerIngresos().crearIngreso({ ...nuevo, lineas }, { via: 'derecho' } as never)
  }
  // Without an argument the piece goes at the cost that the catalogue has at that moment, so a
  // sale right after a receipt takes over its mistake.
  const vender = async (costoUnitario = taquete().precioCompra) => {
    const { idArticulo } = taquete()
    const linea = { idArticulo, nombreArticulo: 'Taquete', precioUnitario: 100, cantidad: 1, costoUnitario }
    const items = [leerLineaDocumento(linea)]
    await guardarAqui(ventaAlAzar(new Date(), { items, total: 100, ivaMonto: 0, ivaPorcentaje: 0 }))
  }
  const cancelar = (ingreso: Ingreso) => obtenerIngresos().cancelarIngreso(ingreso, {} as never)
  return { taquete, recibir, vender, cancelar }
}

it('what was sold at the wrong cost of a receipt that nobody wrote down again counts at the cost of before', async () => {
  const { taquete, recibir, vender, cancelar } = await abrirConTaquetes()
  const dias = { desde: new Date(), hasta: new Date() }
  const malos: Ingreso[] = []
  // Each wrong receipt is followed by one sale, at 6000 and at 650, which makes the 6650 below.
  for (const costo of [6000, 650]) {
    malos.push(await recibir(costo))
    await vender()
  }
  const lineas = new LineasVendidas()
  expect((await lineas.total(dias)).costo).toBe(6650)
  for (const malo of malos) await cancelar(malo)
  expect(taquete().precioCompra).toBe(60)
  // Both pieces fall back to 60. The second one can't take the cost that stood just before its
  // receipt, since that was the 6000 of the other cancelled one.
  expect((await lineas.total(dias)).costo).toBe(120)
  // A later mistake says nothing of what they had cost then.
  await recibir(80)
  await cancelar(await recibir(60))
  expect((await lineas.total(dias)).costo).toBe(120)
  lineas.alCerrar()
})

it.each([
  ['cancelled', 60],
  ['put right', 58],
])(
  'what a receipt had cost that was %s before these days is no cost of before, either',
  async (como, costo) => {
    // Only Date is replaced: timers go on as usual, so whatever waits for one in the database or
    // its reading doesn't hang.
    vi.useFakeTimers({ toFake: ['Date'] })
    const elDia = (dia: number) => vi.setSystemTime(new Date(2026, 9, dia, 12))
    elDia(1)
    const { recibir, vender, cancelar } = await abrirConTaquetes()
    const primero = await recibir(6000)
    elDia(2)
    const segundo = await recibir(650)
    elDia(3)
    await cancelar(primero)
    // Written down again under the date of the wrong one, though entered two days later; its 58
    // then takes the place of the 6000.
    if (como === 'put right') await recibir(costo, primero.fecha)
    elDia(5)
    await vender(650)
    elDia(6)
    // Now the 650 of the sale is wrong too. What stood before it was 6000, cancelled before the
    // sale was made, so the search has to go on to 60, or to 58 where that was put right.
    await cancelar(segundo)
    const lineas = new LineasVendidas()
    const dia = new Date(2026, 9, 5)
    expect((await lineas.total({ desde: dia, hasta: dia })).costo).toBe(costo)
    lineas.alCerrar()
    vi.useRealTimers()
  },
)

it('a cost that was typed wrong twice gives way to the one that it took the place of the last time', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const alas = (dia: number, hora: number) => vi.setSystemTime(new Date(2026, 9, dia, hora))
  alas(1, 12)
  const { recibir, vender, cancelar } = await abrirConTaquetes()
  const primero = await recibir(6000)
  alas(2, 9)
  await cancelar(primero)
  await recibir(80)
  alas(2, 10)
  // The same wrong 6000 as the day before, but this time it replaced 80 and not 60.
  const segundo = await recibir(6000)
  await vender()
  alas(2, 11)
  const tercero = await recibir(650)
  await vender()
  alas(3, 12)
  for (const malo of [tercero, segundo]) await cancelar(malo)
  const lineas = new LineasVendidas()
  const dia = new Date(2026, 9, 2)
  // Two pieces at 80. The one sold at 650 goes back through the second 6000 to 80 as well; taking
  // the first time that 6000 was typed would lead to 60.
  expect((await lineas.total({ desde: dia, hasta: dia })).costo).toBe(160)
  lineas.alCerrar()
  vi.useRealTimers()
})

it('knows what was changed while no report was open', async () => {
  await abrirBaseDePrueba()
  const ventas = Array.from({ length: 4 }, () => ventaAlAzar(new Date()))
  const [una, otra, ajena, queda] = ventas as [DetalleVenta, DetalleVenta, DetalleVenta, DetalleVenta]
  await guardarAqui(una, otra, queda)
  await llegar(ajena)
  const hoy = { desde: new Date(), hasta: new Date() }
  // Opens and closes a LineasVendidas for each question, so what is saved between two of them
  // finds nobody listening and has to be caught up with on opening.
  const pagado = async () => {
    const lineas = new LineasVendidas()
    const total = await lineas.total(hoy)
    lineas.alCerrar()
    return total.pagado
  }
  expect(await pagado()).toBe(suma(ventas))
  await guardarAqui({ ...una, estadoDocumento: 'CANCELADA' })
  await llegar({ ...otra, estadoDocumento: 'CANCELADA' }, { ...ajena, estadoDocumento: 'CANCELADA' })
  expect(await pagado()).toBe(queda.total)
})

it('reads all anew after more was changed than anybody sells in a day', async () => {
  const { base } = await abrirBaseDePrueba()
  const ventas = Array.from({ length: 40 }, () => ventaAlAzar(new Date()))
  await guardarAqui(...ventas)
  const hoy = { desde: new Date(), hasta: new Date() }
  const antes = new LineasVendidas()
  expect((await antes.total(hoy)).pagado).toBe(suma(ventas))
  antes.alCerrar()
  const [una, ...resto] = ventas as [DetalleVenta, ...DetalleVenta[]]
  await guardarAqui({ ...una, estadoDocumento: 'CANCELADA' })
  // Five thousand lines that belong to no sale, written straight into the table. They add nothing
  // to the sums, but among so many changes the one cancelled sale must not get lost.
  await base.ejecutar(
    `WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 5000)
     INSERT INTO sync_hecho (tabla, id, json, updatedAt) SELECT 'venta_detalle', 'l-' || i, '{}', ? FROM n`,
    [isoLocal()],
  )
  const lineas = new LineasVendidas()
  expect((await lineas.total(hoy)).pagado).toBe(suma(resto))
  lineas.alCerrar()
})

it('counts each sale on the day that it has in the time zone of now, as all else that happened', async () => {
  // Node takes a new TZ at once for dates made afterwards, so the zone can change within one test.
  vi.stubEnv('TZ', 'America/Mexico_City')
  await abrirBaseDePrueba()
  await guardarAqui(ventaAlAzar(new Date('2026-10-02T06:30:00Z')))
  const dias = async () => {
    const lineas = new LineasVendidas()
    const octubre = { desde: new Date(2026, 9, 1), hasta: new Date(2026, 9, 31) }
    const porDia = await lineas.sumar(octubre, 'dia')
    lineas.alCerrar()
    return porDia.map(({ clave }) => clave)
  }
  expect(await dias()).toEqual(['2026-10-02'])
  vi.stubEnv('TZ', 'America/Tijuana')
  // 06:30 in UTC is 00:30 on 2 October in Mexico City, but 23:30 on 1 October in Tijuana. The day
  // is stored with the lines, so they have to be made again for the new zone.
  expect(await dias()).toEqual(['2026-10-01'])
  vi.unstubAllEnvs()
})

it('looks up the lines of each sale of another till: a shop has hundreds of thousands', async () => {
  const { base } = await abrirBaseDePrueba()
  await llegar(ventaAlAzar(new Date()))
  const consultar = vi.spyOn(base, 'consultar')
  const [lineas, indice] = [new LineasVendidas(), new IndiceVentas()]
  await lineas.lleno()
  expect(await indice.buscar('artículo')).toHaveLength(1)
  lineas.alCerrar()
  indice.alCerrar()
  const preguntas = consultar.mock.calls.filter(([sql]) => sql.includes('venta_detalle'))
  // Makes sure that there is something to look at: if the queries were worded differently, the
  // loop below would pass without checking any.
  expect(preguntas.length).toBeGreaterThan(2)
  for (const [sql, args] of preguntas) {
    // Asks SQLite how it would run the same query with the same values. These calls go through the
    // spy too, but preguntas is a copy made before and doesn't grow.
    const pasos = await base.consultar<{ detail: string }>(`EXPLAIN QUERY PLAN ${sql}`, args)
    // A table of the cloud, and nothing that tells which of its rows.
    expect(pasos.filter(({ detail }) => /sync_hecho .*\(tabla=\?\)$/.test(detail))).toEqual([])
  }
})

it('reads only the lines of the days that a report is about', async () => {
  await abrirBaseDePrueba()
  const leer = vi.spyOn(ArchivoDerivado.prototype, 'leer')
  const lineas = new LineasVendidas()
  const dias = { desde: new Date(2026, 9, 5), hasta: new Date(2026, 11, 24) }
  await lineas.total(dias)
  // The file is private to LineasVendidas, so it is taken from the spy, which keeps the object
  // that leer was called on.
  const [archivo] = leer.mock.contexts
  for (const por of ['dia', 'articulo', 'vendedor', 'lote', 'todo'] as const)
    for (const vendedor of [undefined, 'Ana']) {
      // A cost of today is given so that the plan includes the part of the query that fills in
      // unknown costs.
      const { sql, args } = sumarLineas({ dias, por, vendedor, hoy: { 1: 12.5 } })
      const pasos = await leer.call(archivo!, `EXPLAIN QUERY PLAN ${sql}`, args)
      // A SCAN of one of these tables would read the lines of all years for a report on a few
      // days.
      expect(pasos.filter(({ detail }) => /^SCAN (lineas|por_|vendidos)/.test(String(detail)))).toEqual([])
    }
  leer.mockRestore()
  lineas.alCerrar()
})

it('forgets what is no longer there once a copy of other days has come back', async () => {
  const { plataforma, local, base } = await abrirBaseDePrueba()
  const [antes, despues] = [ventaAlAzar(new Date()), ventaAlAzar(new Date())]
  await guardarAqui(antes)
  const lineas = new LineasVendidas()
  const pagado = async () => (await lineas.total({ desde: new Date(), hasta: new Date() })).pagado
  expect(await pagado()).toBe(antes.total)
  // The copy holds only the first sale. Once it takes the place of the database, the second one
  // exists nowhere but in the lines already read, and these have to go.
  await plataforma.bases.duplicar(base.archivo, 'copia.db')
  await guardarAqui(despues)
  expect(await pagado()).toBe(suma([antes, despues]))
  await local.sustituir('copia.db')
  expect(await pagado()).toBe(antes.total)
  lineas.alCerrar()
})

it('tells the first page that asks what was sold, though it is only made in that moment', async () => {
  await abrirBaseDePrueba()
  const hoy = new Date()
  const venta = ventaAlAzar(hoy)
  await guardarAqui(venta)
  // Made and asked inside one MobX action, where reactions wait until the action ends. The first
  // answer must not be an empty total on that account.
  const total = await runInAction(() => new LineasVendidas().total({ desde: hoy, hasta: hoy }))
  expect(total.pagado).toBe(venta.total)
})

it('never says that nothing was sold where its file has gone', async () => {
  await abrirBaseDePrueba()
  const hoy = new Date()
  await guardarAqui(ventaAlAzar(hoy))
  const dias = { desde: hoy, hasta: hoy }
  const antes = new LineasVendidas()
  const total = await antes.total(dias)
  antes.alCerrar()
  // Only the next opening fails, as with a damaged file; the ones after it work. The new
  // LineasVendidas has to read the sales again and come to the same total rather than to zero.
  vi.spyOn(plataforma().bases, 'abrir').mockImplementationOnce(async () => {
    throw new ErrorBaseDanada('')
  })
  expect(await new LineasVendidas().total(dias)).toEqual(total)
})

it('answers for the last days before it has read the rest, also while somebody else types in a search', async () => {
  const dejarDeTeclear = atenderUnRato(3_600_000)
  await abrirBaseDePrueba()
  // A number of days before 31 December. A day below 1 goes back into earlier months: dia(129) is
  // 24 August. At 23:30 the day in UTC may already be the next one.
  const dia = (n: number) => new Date(2026, 11, 31 - n, 23, 30)
  // Ten sales on each of 130 days; a third of them come from other tills, spread over the same
  // days.
  const ventas = Array.from({ length: 1300 }, (_, n) => ventaAlAzar(dia(n % 130)))
  await guardarAqui(...ventas.filter((_, n) => n % 3))
  await llegar(...ventas.filter((_, n) => n % 3 === 0))
  const esperado = (dias: number) => suma(ventas.filter(una => una.fechaDocumento! >= dia(dias)))
  const total = async (lineas: LineasVendidas, dias: number) =>
    (await lineas.total({ desde: dia(dias), hasta: dia(0) })).pagado

  const interrumpida = new LineasVendidas()
  void interrumpida.lleno()
  // Waits until the first reading tells which month it is at, then closes it halfway. The next one
  // has to cope with a file that holds only part of the sales.
  await when(() => interrumpida.avisoLectura()?.includes('de 2026') === true)
  interrumpida.alCerrar()

  const lineas = new LineasVendidas()
  const plazos = [0, 10, 50, 129]
  // Asked all at once, from the last day alone to the whole 130, while the rest is still being
  // read. Each answer has to be complete for its own days.
  expect(await Promise.all(plazos.map(dias => total(lineas, dias)))).toEqual(plazos.map(esperado))
  expect(lineas.avisoLectura()).toBeUndefined()
  lineas.alCerrar()
  dejarDeTeclear()
})

it('takes in what came in such numbers that nobody told of each row, as on a new phone', async () => {
  const { base } = await abrirBaseDePrueba()
  const lineas = new LineasVendidas()
  const dias = { desde: new Date(), hasta: new Date() }
  expect((await lineas.total(dias)).pagado).toBe(0)
  const ventas = Array.from({ length: 20 }, () => ventaAlAzar(new Date()))
  for (const { tabla, id, campos } of ventas.flatMap(venta => filasDeVenta(venta)))
    await base.ejecutar('INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES (?, ?, ?, ?)', [
      tabla,
      id,
      JSON.stringify({ id, ...campos }),
      isoLocal(),
    ])
  // The rows went in past guardarEnEquipo, so this only says that the table changed and not which
  // rows. The open LineasVendidas has to find them itself.
  releerTablas(new Set(['sync_hecho']))
  expect((await lineas.total(dias)).pagado).toBe(suma(ventas))
  lineas.alCerrar()
})

it('misses nothing that was sold and cancelled while the clock had gone back, though the power went then', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const aLas = (hora: number) => vi.setSystemTime(new Date(2026, 11, 15, hora))
  aLas(12)
  const { plataforma } = await abrirBaseDePrueba()
  const [antes, cancelada, propia, ajena] = Array.from({ length: 4 }, () => ventaAlAzar(new Date())) as [
    DetalleVenta,
    DetalleVenta,
    DetalleVenta,
    DetalleVenta,
  ]
  await guardarAqui(antes)
  await llegar(ventaAlAzar(new Date(2026, 10, 1)))
  const lineas = new LineasVendidas()
  await lineas.lleno()
  await guardarAqui(cancelada)
  await lineas.lleno()

  // Four hours back. What is saved now carries an earlier time than what was read last, so looking
  // only for later changes would skip it.
  aLas(8)
  const temprana = { ...propia, idUuid: nuevoUuid() }
  await guardarAqui(temprana, { ...cancelada, estadoDocumento: 'CANCELADA' })
  await llegar({ ...ajena, idUuid: nuevoUuid() })
  // Closed without asking for anything, so nothing here waits for these last changes to be taken
  // in before the platform closes too.
  lineas.alCerrar()
  await plataforma.cerrar()

  aLas(15)
  await abrirBaseDePrueba({ carpeta: plataforma.carpeta })
  const despues = new LineasVendidas()
  const { pagado, ventas } = await despues.total({ desde: new Date(), hasta: new Date() })
  // Of the three, two were saved while the clock was behind. The cancelled sale must be gone, and
  // that of 1 November lies outside the day.
  expect([pagado, ventas]).toEqual([suma([antes, temprana, ajena]), 3])
  despues.alCerrar()
  vi.useRealTimers()
})

it('misses nothing that was cancelled after a clock that was ahead had been put right, before anybody asked for reports', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const aLas = (...dia: [number, number, number]) => vi.setSystemTime(new Date(...dia, 12))
  aLas(2027, 4, 1)
  const { plataforma } = await abrirBaseDePrueba()
  const cancelada = ventaAlAzar(new Date())
  await guardarAqui(cancelada)
  const lineas = new LineasVendidas()
  await lineas.lleno()
  lineas.alCerrar()

  aLas(2026, 11, 10)
  // Cancelled months before the time at which it was read, going by the clock, and with no
  // LineasVendidas open to hear of it.
  await guardarAqui({ ...cancelada, estadoDocumento: 'CANCELADA' })
  await plataforma.cerrar()

  aLas(2026, 11, 15)
  await abrirBaseDePrueba({ carpeta: plataforma.carpeta })
  const despues = new LineasVendidas()
  const nueva = ventaAlAzar(new Date())
  await guardarAqui(nueva)
  // Reaches past 1 May 2027, the day of the cancelled sale, so that it would show in the sum if
  // its cancellation had been missed.
  const { pagado } = await despues.total({ desde: new Date(), hasta: new Date(2027, 5, 1) })
  expect(pagado).toBe(nueva.total)
  despues.alCerrar()
  vi.useRealTimers()
})

it('takes in later what it could not write, as on a full disk', async () => {
  const { plataforma } = await abrirBaseDePrueba()
  const abrir = plataforma.bases.abrir.bind(plataforma.bases)
  let lleno = false
  // Each file that is opened from here on gets a transaccion that looks at lleno at every call, so
  // the disk can fill up and empty again while the file stays open. Reading goes on as before.
  vi.spyOn(plataforma.bases, 'abrir').mockImplementation(async (...como) => {
    const derivada = await abrir(...como)
    const { transaccion } = derivada
    return Object.assign(derivada, {
      transaccion: (sentencias: Parameters<typeof transaccion>[0]) =>
        lleno ? Promise.reject(new Error('disco lleno')) : transaccion.call(derivada, sentencias),
    })
  })
  const lineas = new LineasVendidas()
  const dias = { desde: new Date(), hasta: new Date() }
  const ventas = Array.from({ length: 3 }, () => ventaAlAzar(new Date()))
  await lineas.total(dias)
  lleno = true
  await guardarAqui(ventas[0]!, ventas[1]!)
  // Must not fail although nothing can be written. Its amount isn't checked, since the two new
  // sales can't be in the file yet.
  await lineas.total(dias)
  lleno = false
  await guardarAqui(ventas[2]!)
  // Only the third sale is announced after there is room again, yet all three have to be there:
  // the first two were still to be done and may not be forgotten.
  expect((await lineas.total(dias)).pagado).toBe(suma(ventas))
  lineas.alCerrar()
})
