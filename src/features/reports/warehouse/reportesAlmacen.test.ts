/*
 * Runs the warehouse reports against a till opened for the test and checks their rows, sums and
 * labels by hand-computed numbers. Many tests start from `tienda`, which opens a shop with three
 * products and one sale, then change something through the real services or the database and ask
 * again through `pedir`. The registry is shared state: roles, sessions and branches set there hold
 * for what is asked afterwards, so the order of steps within a test matters. Several tests also
 * compare a report with other code that must reach the same figures, such as `enExistencia` and
 * `gananciaPorArticulo`.
 */
import { expect, it, vi } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { parteMovida } from '#business/goods/moverMercancia'
import { ponerLote } from '#business/goods/pruebas'
import { precioConIva } from '#business/price/precioConIva'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { negativosEnOtras } from '#data/ledger/existencias'
import { unirPartes } from '#data/records/Registros'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { sacarArticulo } from '#features/accounts/tape/articuloDeRenglon'
import { detectarAnomalias } from '#features/assistant/money/anomalias'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { gananciaPorArticulo } from '#features/sales/puertas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { registrarAjusteStock } from '#features/warehouse/registrarAjusteStock'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { buscar, registrar } from '#registry'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { enExistencia } from '../menu/resumenNegocio'
import { ParametrosReporte, type Preguntado, revisarDias } from './ParametrosReporte'
import { tiposOfrecidos } from './tiposReporte'

/**
 * Midnight in local time, as the days of a report are local too. `setHours` gives back a number,
 * hence the second `new Date`.
 */
const hoy = new Date(new Date().setHours(0, 0, 0, 0))

/**
 * Each product stands for one case: Jabón falls below its minimum of 12 and gets sold, Taza has
 * stock but no sale, and Vela is below zero and has no department. Expected numbers throughout the
 * tests rest on these, so changing one here moves many sums.
 */
async function tienda(modulos?: Record<string, boolean>) {
  const abierta = await abrirCaja({
    modulos,
    articulos: [
      {
        nombre: 'Jabón',
        precioVenta: 100,
        precioCompra: 60,
        stock: 10,
        stockMinimo: 12,
        nombreDepartamento: 'Aseo',
      },
      { nombre: 'Taza', precioVenta: 50, precioCompra: 20, stock: 4, nombreDepartamento: 'Cocina' },
      { nombre: 'Vela', precioVenta: 10, precioCompra: 4, stock: -2 },
    ],
  })
  registrar('ListaProveedores', new ListaProveedores())
  // Two pieces at 100 plus 16% VAT make 232. They cost 2 × 60 = 120, so the profit is 200 − 120 =
  // 80, and 8 of the 10 pieces stay.
  await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [
      leerLineaDocumento({
        idArticulo: abierta.articulo('Jabón').idArticulo,
        nombreArticulo: 'Jabón',
        precioUnitario: 100,
        cantidad: 2,
        costoUnitario: 60,
      }),
    ],
    totales: { subtotal: 200, tasaIva: 16, iva: 32, descuento: 0, total: 232 } as never,
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  // Looks only among the reports offered to the current role: asking for one that is withheld
  // fails at `tipo.hacer` instead of giving an empty report. `cambios` is spread last and so wins
  // over the defaults and over today's dates.
  const pedir = async (clave: string, cambios: Partial<Preguntado> = {}) => {
    const tipo = tiposOfrecidos().find(uno => uno.clave === clave)!
    const reporte = await tipo.hacer({
      ...new ParametrosReporte(),
      dias: { desde: hoy, hasta: hoy },
      ...cambios,
    })
    // `filas` are those of the last section, which is where a report with several puts its extra
    // part, such as stock in other branches. Tests that mean the main table read `secciones[0]`.
    // The summary becomes an object so that a line can be looked up by its label.
    return {
      ...reporte,
      filas: reporte.secciones.at(-1)!.filas,
      resumen: Object.fromEntries(reporte.resumen ?? []),
    }
  }
  return { ...abierta, pedir }
}

it('tells what there is, what is missing, what was sold and what lies still, each with its sum', async () => {
  const { pedir, articulo } = await tienda()
  // Taza goes from 4 to 10, so stock now is Jabón 8, Taza 10, Vela −2.
  await registrarAjusteStock([{ articulo: articulo('Taza'), delta: 6 }], 'HALLAZGO')

  // At cost 8 × 60 + 10 × 20 = 680; at prices with VAT 8 × 116 + 10 × 58 = 1,508. Vela counts
  // neither as a product with stock nor among the 18 units.
  expect((await pedir('valorizado')).resumen).toEqual({
    'Artículos con stock': '2',
    Unidades: '18',
    'Valor a costo': '$680.00',
    'Valor a precio de venta': '$1,508.00',
  })
  // The candles that are missing aren't taken off what the rest is worth.
  expect((await pedir('inventario')).secciones[0]!.totales).toMatchObject({
    valorCosto: 680,
    valorVenta: 1508,
  })
  expect((await pedir('valorizado', { departamento: 'Cocina' })).resumen.Unidades).toBe('10')
  // The minimum is 12 and 8 are left, so 4 are missing, and buying them costs 4 × 60 = 240.
  expect((await pedir('bajo_stock')).filas).toMatchObject([{ nombre: 'Jabón', faltan: 4, reposicion: 240 }])
  expect((await pedir('sin_existencia')).filas).toMatchObject([{ nombre: 'Vela', _resaltar: true }])
  // However the sale is grouped, its total must stay the same: 232 paid with VAT, 80 earned
  // without it.
  for (const agrupar of ['articulo', 'departamento', 'dia'] as const) {
    const { secciones, resumen } = await pedir('ventas', { agrupar })
    expect([secciones[0]!.totales?.pagado, resumen.Utilidad]).toEqual([232, '$80.00'])
  }
  // Of one department each day, not its products.
  for (const [departamento, filas] of [
    ['Aseo', [{ nombre: fechaCorta(hoy), ventas: 1, cantidad: 2 }]],
    ['Cocina', []],
    ['Sin departamento', []],
  ] as const)
    expect((await pedir('ventas', { agrupar: 'dia', departamento })).filas).toMatchObject(filas)
  expect((await pedir('mas_vendidos')).filas).toMatchObject([
    { posicion: 1, nombre: 'Jabón', cantidad: 2, stock: 8 },
  ])
  // Jabón was sold and Vela has no stock to lie still, which leaves the 10 cups at 20 each.
  expect((await pedir('sin_movimiento')).filas).toMatchObject([{ nombre: 'Taza', valorCosto: 200 }])
  const ayer = new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate() - 1)
  // The shop's stock was entered today, so yesterday has no rows at all, not rows with zero.
  expect((await pedir('a_fecha', { fecha: ayer })).filas).toEqual([])
  // For today negative stock is listed as well, unlike in the valued report.
  expect((await pedir('a_fecha', { fecha: hoy })).filas.map(fila => [fila.nombre, fila.stock])).toEqual([
    ['Jabón', 8],
    ['Taza', 10],
    ['Vela', -2],
  ])
  // Fixed days, so that the file names can be written out here. Months count from 0: this is
  // January 2026. A period puts both its days in the name, a single date only one.
  const enero = { desde: new Date(2026, 0, 1), hasta: new Date(2026, 0, 31) }
  expect([
    (await pedir('ventas', { dias: enero })).nombreArchivo,
    (await pedir('a_fecha', { fecha: enero.hasta })).nombreArchivo,
  ]).toEqual(['ventas_articulo_20260101_20260131', 'inventario_al_20260131'])
})

it('says how much of the profit is only there because nobody knows a cost', async () => {
  const { pedir, caja, articulo } = await tienda()
  expect((await pedir('utilidad')).resumen).not.toHaveProperty('Vendido sin costo conocido')
  // The cost has to be gone before the cup is sold, as the sale is what the report then finds
  // without one.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(articulo('Taza'), { precioCompra: 0 })
  await caja.agregarArticulo(articulo('Taza'), 1)
  // Charging and answering the till's questions run side by side: neither is awaited alone.
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // The cup brings 50 with no cost against it: 80 + 50 = 130 of profit, of which 50 may not be
  // real.
  expect((await pedir('utilidad')).resumen).toMatchObject({
    Utilidad: '$130.00',
    'Vendido sin costo conocido': '$50.00',
  })
  // A service has none to be entered.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(articulo('Taza'), { esServicio: true })
  expect((await pedir('utilidad')).resumen).not.toHaveProperty('Vendido sin costo conocido')
})

it('leaves what was sold in its department when the product is taken out of the catalogue', async () => {
  const { pedir, articulo } = await tienda()
  await obtenerServicioArticulos().ocultarArticulos([articulo('Jabón')])
  // With and without a filter, since the filter also has to know the department of a product that
  // was hidden. `leerEliminados` in fuentes.ts is there for such products.
  for (const departamento of ['', 'Aseo']) {
    expect((await pedir('ventas', { departamento })).filas).toMatchObject([
      { nombre: 'Jabón', departamento: 'Aseo', pagado: 232 },
    ])
    const porDepartamento = await pedir('ventas', { departamento, agrupar: 'departamento' })
    expect(porDepartamento.filas).toMatchObject([{ nombre: 'Aseo', pagado: 232 }])
  }
})

it('what goes in kits and on tapes neither lies still nor covers more days than it does', async () => {
  const { pedir, caja, articulo } = await tienda()
  // The list is loaded before the kit is written, so it must take up the new record for the scan
  // of JGO to find it.
  await obtenerListaKits().carga
  // One kit takes 3 of the 4 cups. They leave the stock although no line of the ticket names them.
  const componentes = [{ id_producto: articulo('Taza').idUuid, cantidad: 3 }]
  const json = JSON.stringify({ id: 'k1', nombre: 'Juego', sku: 'JGO', precio: 100, componentes })
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'kits', id: 'k1', json, updatedAt: '' }))
  await caja.buscador.escanear('JGO')
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // Jabón was sold by itself, Taza went inside the kit, and Vela has no stock.
  expect((await pedir('sin_movimiento')).filas).toEqual([])
  // The catalogue has no such product: its code is on the ticket.
  for (const clave of ['ventas', 'mas_vendidos'])
    expect((await pedir(clave)).filas.map(({ sku }) => sku)).toContain('JGO')
  // Turnover counts pieces that left by whatever way: 3 cups at 20 are 60 of cost.
  const { filas } = await pedir('rotacion')
  expect(filas.find(({ nombre }) => nombre === 'Taza')).toMatchObject({ cantidad: 3, costoVendido: 60 })
  // Else what came for them would count as stock that has grown.
  await caja.agregarArticulo(articulo('Taza'), 1)
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // Pieces from the kit count as sold, 3 + 1 = 4, but the profit is that of the single cup alone:
  // 50 − 20 = 30.
  const ganado = await gananciaPorArticulo({ desde: hoy, hasta: hoy })
  expect(ganado.get(articulo('Taza').idUuid)).toEqual({ vendidas: 4, utilidad: 30 })
  // Goods put on a customer's tape leave without a sale at the till. With the 2 sold before that
  // makes 7 pieces, at 60 each 420.
  const { partes } = await sacarArticulo({ articulo: articulo('Jabón'), piezas: 5 })
  await registrarOperacion({ tipo: 'cliente.cargo', descripcion: '', ...unirPartes(partes) })
  const jabon = (await pedir('rotacion')).filas.find(({ nombre }) => nombre === 'Jabón')
  expect(jabon).toMatchObject({ cantidad: 7, costoVendido: 420 })
})

it('tells of what is below zero or lies still in another branch, too', async () => {
  const { pedir, articulo } = await tienda()
  // The branches come after the stock, so all goods lie in the first one and Norte starts empty.
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  await sucursales.carga
  const abrir = (nombre: string) => sucursales.guardar(sucursales.nuevo({ nombre, activa: true }))
  await abrir('Centro')
  const { idUuid } = await abrir('Norte')
  const vela = { nombre: 'Vela', stock: -2, sucursal: sucursales.primera.nombre }
  // Still working in the first branch, the report has its own section and none for elsewhere.
  expect((await pedir('sin_existencia')).secciones).toHaveLength(1)
  // From here on the till belongs to Norte, where Vela has no shortage of its own. The row must
  // come from the other branch and carry its name.
  await buscar('PreferenciasApp').cambiar({ sucursalOperativa: idUuid })
  expect((await pedir('sin_existencia')).filas).toMatchObject([vela])
  // What nobody buys costs money, wherever it lies.
  const { filas, resumen } = await pedir('sin_movimiento')
  expect([filas.map(({ nombre }) => nombre), resumen.Sucursal]).toEqual([['Taza'], 'Todas'])
  // The catalogue takes up the stock of the new branch some time after the setting changes.
  // Without waiting, the −2 below could still be that of the old branch in the list, and the check
  // would prove nothing about `negativosEnOtras`.
  await vi.waitFor(() => expect(articulo('Vela').stock).toBe(0))
  const lista = buscar('ListaArticulos')
  const hallar = (uuid: string) => lista.porUuid(uuid)
  expect(detectarAnomalias(lista.todos, [], hallar, await negativosEnOtras())).toMatchObject([
    { nombre: 'Vela', stock: -2, sucursal: sucursales.primera.idUuid },
  ])
})

it('knows what there was on a day, also of a sale that was cancelled since', async () => {
  const { pedir, base } = await tienda()
  // Noon keeps each moment far from both ends of its day, where a shift of the hour could move it
  // to another.
  const hace = (dias: number) => new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate() - dias, 12)
  // Dates are rewritten in the ledger itself: all movements happened three days ago, and the sale
  // was cancelled yesterday.
  await base.ejecutar('UPDATE libro SET fecha = ?', [hace(3).toISOString()])
  await base.ejecutar("UPDATE libro SET vale = 0, anulado = ? WHERE tipo = 'SALIDA_VENTA'", [
    hace(1).toISOString(),
  ])
  const jabones = async (dias: number) =>
    (await pedir('a_fecha', { fecha: hace(dias) })).filas.find(({ nombre }) => nombre === 'Jabón')?.stock
  // Four days ago nothing had come yet. Two days ago the sale still held: 10 − 2 = 8. It was
  // cancelled yesterday at noon, before that day ended, so from then on it is 10 again.
  expect([await jabones(4), await jabones(2), await jabones(1), await jabones(0)]).toEqual([
    undefined,
    8,
    10,
    10,
  ])
})

it('has goods from the day on which they came, though their invoice is older', async () => {
  const { pedir, articulo } = await tienda()
  const hace = (dias: number) => new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate() - dias, 12)
  // The invoice bears a day five days back, but the receipt is entered now. `existenciasAl` tells
  // the two apart by the time inside the line's UUID.
  await obtenerIngresos().crearIngreso(
    {
      idProveedor: '',
      referencia: 'F-1',
      observaciones: '',
      folioProveedor: '',
      uuidCfdi: '',
      fecha: hace(5),
      aCredito: false,
      conIva: true,
      lineas: [{ articulo: articulo('Taza'), cantidad: 6, costo: 20, nota: '' }],
    },
    {} as never,
  )
  const tazas = async (dias: number) =>
    (await pedir('a_fecha', { fecha: hace(dias) })).filas.find(({ nombre }) => nombre === 'Taza')?.stock
  // Going by the invoice, yesterday would show 6 cups. They came today, beside the 4 from the
  // start: 10.
  expect([await tazas(6), await tazas(1), await tazas(0)]).toEqual([undefined, undefined, 10])
})

it('counts goods without a cost among those on the shelves, and values them as the report does, to the cent', async () => {
  const articulos = [{ nombre: 'Regalo', precioVenta: 10, stock: 3 }]
  // Costs of half a cent: rounding each row first, as `filaArticulo` does, can give another total
  // than rounding the sum once. Both ways of asking must round at the same point.
  for (const nombre of ['Clavo', 'Tuerca', 'Pija'])
    articulos.push({ nombre, precioVenta: 1, precioCompra: 0.335, stock: 1 } as never)
  await abrirCaja({ articulos })
  const valorizado = tiposOfrecidos().find(({ clave }) => clave === 'valorizado')!
  const { resumen } = await valorizado.hacer({ ...new ParametrosReporte(), dias: { desde: hoy, hasta: hoy } })
  const { cuantos, monto } = await enExistencia()
  // The three with a cost and Regalo, which has none but does have stock.
  expect(cuantos).toBe(4)
  expect(Object.fromEntries(resumen!)).toMatchObject({
    'Artículos con stock': '4',
    'Valor a costo': formatearDinero(monto),
  })
})

it('values goods sold for an amount alike in all reports, to the cent', async () => {
  const { caja, articulo, pedir } = await tienda()
  // For $25 of them, at $45.90.
  await caja.agregarArticulo(articulo('Jabón'), 0.544662)
  // The sale's promise is kept aside and awaited only after the answers have been given.
  const vendida = caja.cobrarVenta()
  await responder(...alContado)
  await vendida
  const valorDe = async (clave: string) => {
    const { filas } = await pedir(clave)
    return filas.filter(({ nombre }) => nombre === 'Jabón').map(fila => [fila.stock, fila.valorCosto])
  }
  // 8 − 0.544662 = 7.455338, shown as 7.455. The value is taken from the rounded stock: 7.455 × 60
  // = 447.30, whereas the finer number would give 447.32.
  expect(await valorDe('inventario')).toEqual([[7.455, 447.3]])
  expect(await valorDe('valorizado')).toEqual(await valorDe('inventario'))
  // The 80 are the 4 cups at 20; Vela's shortage takes nothing off.
  expect((await enExistencia()).monto).toBe(447.3 + 80)
})

it('values each batch at its own cost, and what a producer left here apart', async () => {
  const { articulo } = await abrirCaja({
    modulos: { lotes: true, consignacion: true },
    articulos: [
      { nombre: 'Queso', precioVenta: 60, precioCompra: 45, stock: 201 },
      { nombre: 'Mango', precioVenta: 100, precioCompra: 50, stock: 24 },
    ],
  })
  // These batches describe pieces that the stock of 201 already includes. They cost something
  // other than the product's current 45, which is what the report has to notice.
  await ponerLote(articulo('Queso'), 200, { costoUnitario: 30 })
  await ponerLote(articulo('Queso'), 1, { costoUnitario: 45 })
  // Four of its own beside them.
  await ponerLote(articulo('Mango'), 20, { costoUnitario: 85, idConsignacion: nuevoUuid() })
  // Queso: 200 × 30 + 1 × 45 = 6,045. Of Mango only 4 are the shop's own, 4 × 50 = 200, together
  // 6,245 for 205 pieces. The 20 consigned ones are told apart at 20 × 85 = 1,700.
  expect(await enExistencia()).toMatchObject({ cuantos: 2, monto: 6245, piezas: 205, consignado: 1700 })
  const de = { ...new ParametrosReporte(), dias: { desde: hoy, hasta: hoy }, fecha: hoy }
  for (const clave of ['inventario', 'valorizado', 'a_fecha']) {
    const { secciones, resumen } = await tiposOfrecidos()
      .find(uno => uno.clave === clave)!
      .hacer(de)
    const valor = { valorCosto: 6245 }
    expect([clave, secciones[0]!.totales]).toMatchObject([clave, valor])
    // The valued report lists consigned goods in a last section of their own; the other two give
    // only their sum in the summary.
    if (clave === 'valorizado')
      expect(secciones.at(-1)!.filas).toMatchObject([{ nombre: 'Mango', consignadas: 20 }])
    else expect(Object.fromEntries(resumen!)['En consignación, aparte']).toBe('$1,700.00')
  }
})

it.each([
  [true, 116],
  [false, 100],
])('a receipt whose costs have VAT (%s) tells cost, VAT and total apart', async (conIva, costo) => {
  // 116 with VAT and 100 without are the same purchase: 3 × 100 = 300, VAT of 48, 348 in all. Both
  // cases must therefore end in identical rows.
  const { pedir, articulo } = await tienda()
  await obtenerIngresos().crearIngreso(
    {
      idProveedor: '',
      referencia: 'F-1',
      observaciones: '',
      folioProveedor: '',
      uuidCfdi: '',
      aCredito: false,
      conIva,
      fecha: hoy,
      lineas: [{ articulo: articulo('Taza'), cantidad: 3, costo, iva: 0.16, nota: '' }],
    },
    {} as never,
  )
  // Summed up or line by line, the last row has to say the same.
  for (const detalle of [false, true])
    expect((await pedir('ingresos', { detalle })).filas.at(-1)).toMatchObject({
      costo: 300,
      ivaCompra: 48,
      totalCompra: 348,
    })
})

it('lists the changes of prices and costs, with VAT as on the shelf', async () => {
  const { pedir, articulo } = await tienda()
  const campos = {
    id_producto: articulo('Taza').idUuid,
    fecha: new Date().toISOString(),
    nombre_usuario: 'Ana',
  }
  // One record holds a change of price and one of cost, from which the report makes two rows.
  await guardarEnEquipo(tx =>
    tx.guardar('sync_hecho', {
      tabla: 'historial_precios',
      id: nuevoUuid(),
      json: JSON.stringify({ ...campos, precio_anterior: 50, precio: 55, costo_anterior: 20, costo: 22 }),
      updatedAt: '',
    }),
  )
  // Prices get VAT: 50 becomes 58 and 55 becomes 63.80, a difference of 5.80. Costs stay as they
  // were recorded.
  expect((await pedir('historial_precios')).filas).toMatchObject([
    { tipo: 'Precio venta', nombre: 'Taza', antes: 58, ahora: 63.8, diferencia: 5.8 },
    { tipo: 'Costo', antes: 20, ahora: 22 },
  ])
  // The record only has the product's UUID, so the name must still be found once the product is
  // hidden.
  await obtenerServicioArticulos().ocultarArticulos([articulo('Taza')])
  expect((await pedir('historial_precios')).filas[0]).toMatchObject({ nombre: 'Taza' })
})

it('tells no cost to whoever may not know it, in any report', async () => {
  const { pedir } = await tienda()
  buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
  const ofrecidos = tiposOfrecidos().map(({ clave }) => clave)
  expect(ofrecidos).not.toContain('utilidad')
  for (const clave of ofrecidos) {
    // `detalle` is on so that the longer form of the receipts is looked at as well.
    const { secciones, resumen } = await pedir(clave, { detalle: true })
    // Takes the column definitions and the labels of the summary, the two things that
    // `sinLoReservado` and `hoja` filter by role. Lower case lets one pattern match keys and
    // labels alike, and `reposici` fits with or without an accent on what follows.
    const visto = JSON.stringify([
      secciones.map(({ columnas }) => columnas),
      Object.keys(resumen),
    ]).toLowerCase()
    expect(visto, clave).not.toMatch(/costo|utilidad|margen|reposici/)
  }
  // The owner may tell him what is earned, and no single cost.
  buscar('RolActual').fijarPerfil({
    ...perfilDeRol('VENDEDOR'),
    permisos: new Set(['acc.almacen.reportes', 'acc.reportes.utilidad']),
  })
  // As many as `fichasReportes` has entries, the two marked `deUtilidad` included.
  expect(tiposOfrecidos()).toHaveLength(13)
  // Cost and profit are separate permissions: `sinLoReservado` drops the columns of DE_COSTO here
  // and keeps those of DE_UTILIDAD.
  const claves = (await pedir('utilidad')).secciones[0]!.columnas.map(({ clave }) => clave)
  expect(claves).toContain('utilidad')
  expect(claves).not.toContain('costo')
})

it('tells whoever may not see the sales of others only his own', async () => {
  const { pedir } = await tienda()
  const permitir = (...permisos: string[]) =>
    buscar('RolActual').fijarPerfil({ ...perfilDeRol('VENDEDOR'), permisos: new Set(permisos) })
  const otra = { idUsuario: 2, usuario: 'otra', rol: 'VENDEDOR', nombreCompleto: 'Otra' }
  // The session changes after `tienda` has made its sale, so that sale is somebody else's for this
  // user.
  buscar('EstadoSesion').abrirSesionNube('t', otra)
  permitir('acc.almacen.reportes', 'acc.ventas.ver_todas')
  expect((await pedir('ventas')).resumen['Importe vendido']).toBe('$232.00')
  // Each call replaces the whole set of permissions: now the one for the sales of others is gone.
  permitir('acc.almacen.reportes')
  for (const agrupar of ['articulo', 'dia'] as const) {
    const { resumen, encabezados } = await pedir('ventas', { agrupar })
    expect(resumen['Importe vendido']).toBe('$0.00')
    // The heading says whose sales these are, so that a total of zero isn't taken for that of the
    // shop.
    expect(encabezados).toContain('Ventas de Otra')
  }
  expect((await pedir('mas_vendidos')).filas).toEqual([])
})

it('tells of one size what there is of it, and what is sold out', async () => {
  const { articulo, pedir } = await tienda({ variantes: true })
  const variantes = obtenerListaVariantes()
  await variantes.carga
  const { idUuid: idProducto } = articulo('Taza')
  const talla = (datos: object) => variantes.guardar(variantes.nuevo({ idProducto, ...datos }))
  // The only size with a cost of its own, 25 against the product's 20. The other two take over
  // what the product has.
  const grande = await talla({ talla: 'G', color: 'Azul', costo: 25 })
  await talla({ talla: 'G', color: 'Rojo' })
  await talla({ talla: 'CH', color: 'Azul' })
  await registrarOperacion({
    tipo: 'articulo.actualizar',
    descripcion: '',
    ...parteMovida([{ articulo: idProducto, variante: grande.idUuid, cantidad: 3 }], {
      motivo: 'CORRECCION',
      nota: '',
    }),
  })
  const filas = async (clave: string, de: Partial<Preguntado>) =>
    (await pedir(clave, de)).filas.map(({ nombre, stock }) => `${nombre}: ${stock}`)
  // Asked for in lower case, since `enTalla` compares without regard to case. Products without
  // sizes drop out, while a size with no pieces keeps its row.
  expect(await filas('inventario', { talla: 'g' })).toEqual(['Taza · G · Azul: 3', 'Taza · G · Rojo: 0'])
  expect(await filas('sin_existencia', { color: 'Azul' })).toEqual(['Taza · CH · Azul: 0'])
  // `valorizadas` skips what has no stock, so only the blue one is left: 3 × 25 = 75.
  expect((await pedir('valorizado', { talla: 'G' })).filas).toMatchObject([{ stock: 3, valorCosto: 75 }])
  // Among all products, too, they are worth what they are by themselves.
  const { stock, precioCompra, precioVenta } = articulo('Taza')
  const valorVenta = redondear2(stock * precioConIva(precioVenta))
  const esperar = async (valores: object) => {
    for (const clave of ['valorizado', 'inventario', 'a_fecha'])
      expect(
        (await pedir(clave, { fecha: hoy })).filas.find(({ nombre }) => nombre === 'Taza'),
      ).toMatchObject(valores)
  }
  // Three pieces count at 25 and the rest at the product's 20, which is 15 more than the whole
  // stock at 20. `valorDeTallas` adds just that difference.
  await esperar({ stock, valorVenta, valorCosto: (stock - 3) * precioCompra + 75 })
  await variantes.guardar({ ...grande, precio: precioVenta + 10 }, grande)
  // Ten more before VAT are 11.60 on the shelf, for each of the 3 pieces of that size; the others
  // keep their price.
  await esperar({ valorVenta: redondear2(valorVenta + 3 * 11.6) })
})

it('lists goods by name also after one is called otherwise, and after a sale', async () => {
  const { pedir, articulo } = await tienda()
  const nombres = async () =>
    (await pedir('inventario')).filas.map(({ nombre, stock }) => `${nombre} ${stock}`)
  // This first request also fills the order that `articulosPorNombre` remembers, which the steps
  // below have to outlive.
  expect(await nombres()).toEqual(['Jabón 8', 'Taza 4', 'Vela -2'])
  await obtenerServicioArticulos().actualizarArticuloSinConexion(articulo('Vela'), { nombre: 'Ánfora' })
  await registrarAjusteStock([{ articulo: articulo('Taza'), delta: 6 }], 'HALLAZGO')
  // The new name must cause a new sort, and Á goes with A, not behind Z. The cup's 10 shows that
  // only the order is remembered, while the articles are taken afresh.
  expect(await nombres()).toEqual(['Ánfora -2', 'Jabón 8', 'Taza 10'])
})

it('a count sheet follows the shelves, and what has no place comes last; goods without a code of the shop have theirs', async () => {
  const { pedir, articulo } = await tienda()
  for (const [nombre, datos] of [
    ['Taza', { ubicacion: 'PASILLO 10', sku: 'TAZ', codigoBarras: '7501000000018' }],
    ['Vela', { ubicacion: 'PASILLO 2', sku: '', codigoBarras: '7501000000025' }],
  ] as const)
    await obtenerServicioArticulos().actualizarArticuloSinConexion(articulo(nombre), datos)
  const { filas } = await pedir('hoja_conteo')
  // Numbers within a place compare as numbers: as plain text PASILLO 10 would come before PASILLO
  // 2. Jabón has no place.
  expect(filas.map(({ nombre }) => nombre)).toEqual(['Vela', 'Taza', 'Jabón'])
  // Vela has an empty SKU and shows its barcode; Taza has both, and the shop's own code wins.
  expect(filas.slice(0, 2).map(({ sku }) => sku)).toEqual(['7501000000025', 'TAZ'])
})

// A year may end on the same date that it began on, even across the leap year 2024; one day more
// is too long. An end before the start gets its own message, and `undefined` means that the days
// are accepted.
it.each([
  [new Date(2025, 0, 1), undefined],
  [new Date(2025, 0, 2), 'El periodo máximo es de un año.'],
  [new Date(2023, 11, 31), 'La fecha final es antes que la inicial.'],
])('takes the days from the first of 2024 until %s, or says why not', (hasta, falla) =>
  expect(revisarDias({ desde: new Date(2024, 0, 1), hasta })).toBe(falla),
)
