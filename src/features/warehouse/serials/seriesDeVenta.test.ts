/*
 * These tests follow numbered units from entry through sale, cancellation, credit notes and
 * branches, and check mostly what the list of series holds afterwards. The first four share
 * `abrir`, which sets up a till with one drill and its numbers; the last opens a till of its own,
 * since its product must start without numbers. Where code stops to ask something, the call runs
 * beside `responder`, which gives the answers in the order in which the dialogs come.
 */
import { expect, test } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { contarSeries } from '#business/goods/leerSeriesCapturadas'
import { nuevoUuid } from '#data/database/ids'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { preguntarMercancia } from '#features/catalogue/preguntarMercancia'
import { abrirCaja, alContado, responder, ultimoAviso } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { guardarCredito } from '#features/sales/changes/guardarCredito'
import type { NuevoDocumento } from '#features/sales/ServicioVentas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, registrar } from '#registry'
import { registrarAjusteStock } from '../registrarAjusteStock'
import { ControladorNuevaDevolucion } from '../returns/ControladorNuevaDevolucion'
import { ControladorSeries } from './ControladorSeries'
import { ligarSeries } from './seriesDeVenta'

/**
 * The stock is 2 however many numbers come in, so a test that names just A1 has one piece without
 * a number. The warranty of 12 months is set here, at entry, and the tests below count on it.
 */
const abrir = async (...numeros: string[]) => {
  const articulos = [{ nombre: 'TALADRO', stock: 2, controlaSerie: true }]
  const caja = await abrirCaja({ articulos, clientes: [{ nombreCliente: 'ANA' }] })
  registrar('ServicioCaja', new ServicioCaja())
  const taladro = caja.articulo('TALADRO')
  await obtenerSeries().altaSeries({ articulo: taladro, series: numeros, mesesGarantia: 12 })
  // Builds a draft and saves nothing. Each call has a new uuid, and the customer is set just for
  // credit, so `nota(1, true)` can serve as the changed content of an earlier note.
  const nota = (cantidad: number, aCredito = false): NuevoDocumento => {
    const { idArticulo } = taladro
    const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'TALADRO', precioUnitario: 1000 })
    const lineas = [{ ...linea, cantidad }]
    return {
      uuid: nuevoUuid(),
      lineas,
      totales: calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }),
      idCliente: aCredito ? caja.cliente('ANA').idCliente : undefined,
      nombreCliente: '',
      descripcion: '',
      notas: '',
      aCredito,
    }
  }
  return { taladro, nota }
}

/**
 * Looks at the units of all branches, not just of the one where the till stands.
 */
const enAlmacen = () =>
  obtenerSeries()
    .todos.filter(({ estado }) => estado === 'EN_STOCK')
    .map(({ serie }) => serie)

test('a unit leaves with its sale, and is on the shelf again when that is cancelled', async () => {
  const { taladro, nota } = await abrir('A1')
  const venta = await buscar('ServicioVentas').crearVenta(nota(1))
  // No months are passed, so `ligarSeries` hands on 0; the 12 expected below are those of the
  // entry, which a sale without months must leave alone.
  expect(await ligarSeries({ articulo: taladro, series: ['A1'] }, venta)).toBe(true)
  expect(obtenerSeries().todos).toMatchObject([
    { estado: 'VENDIDA', folioVenta: venta.folio, mesesGarantia: 12 },
  ])
  // After cancelling, the unit must lose its sale as well as change its state, or it would still
  // count as joined to it.
  await cancelarVenta(venta, {} as never)
  expect(obtenerSeries().todos).toMatchObject([{ estado: 'EN_STOCK', idVenta: '', mesesGarantia: 12 }])
})

test('whoever scans a wrong number at the till puts it right, and the drill has its warranty', async () => {
  const { taladro } = await abrir('A1')
  const caja = buscar('ControladorVenta')
  await caja.agregarArticulo(taladro)
  // B1 was never entered, so a doubt comes up. The `false` answers it with "Corregir", the
  // question returns, and A1 goes through without doubts.
  await Promise.all([
    caja.cobrarVenta(),
    responder(...alContado, ['dialogo', 'B1'], [MODAL_COMPLETO, false], ['dialogo', 'A1']),
  ])
  // Polled, because the unit may be joined a moment after the two promises have settled.
  await expect.poll(() => obtenerSeries().todos).toMatchObject([{ serie: 'A1', estado: 'VENDIDA' }])
})

test('a unit that is taken off a credit note is on the shelf again', async () => {
  const { taladro, nota } = await abrir('A1', 'A2')
  const venta = await buscar('ServicioVentas').crearVenta(nota(2, true))
  await ligarSeries({ articulo: taladro, series: ['A1', 'A2'] }, venta)
  // From two pieces to one: the first joined unit still fits, the second finds no room and comes
  // back. Which of the two it is doesn't matter here, so just the count is checked.
  const menos = await guardarCredito(venta, nota(1, true), {} as never)
  expect(enAlmacen()).toHaveLength(1)
  // The same quantity once more must free nothing: one unit is joined and one fits. Counting the
  // freed one again would put both on the shelf.
  await guardarCredito(menos, nota(1, true), {} as never)
  expect(enAlmacen()).toHaveLength(1)
})

test('numbers are counted against the pieces of their own branch', async () => {
  const { taladro } = await abrir('A1', 'A2')
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  await sucursales.carga
  const { idUuid: norte } = await sucursales.guardar(sucursales.nuevo({ nombre: 'Norte', activa: true }))
  await buscar('PreferenciasApp').cambiar({ sucursalOperativa: norte })
  await registrarAjusteStock([{ articulo: taladro, delta: 1 }], 'HALLAZGO')
  // The till now stands in the new branch, where one piece was found, so the article must show 1
  // and no longer the 2 of the first branch. The controller takes the article afresh after that.
  await expect.poll(() => buscar('ListaArticulos').porUuid(taladro.idUuid)?.stock).toBe(1)
  const c = new ControladorSeries()
  c.cambiar({ articulo: buscar('ListaArticulos').porUuid(taladro.idUuid), series: 'B1' })
  await c.registrar()
  expect(obtenerSeries().enSucursal(taladro, norte)).toMatchObject([{ serie: 'B1' }])
  c.cambiar({ series: 'B2' })
  // Not awaited, as it stops at a question: B2 would be the second number for a single piece. With
  // the answer no, A1, A2 and B1 remain, which makes 3.
  void c.registrar()
  await responder([MODAL_COMPLETO, false])
  expect(enAlmacen()).toHaveLength(3)

  // Those of the first branch aren't at hand here: mostly a number was misread.
  const [dicho] = await Promise.all([
    preguntarMercancia(c.articulo!, 1, {}, { conLote: true }),
    responder(['dialogo', 'A1'], [MODAL_COMPLETO, false], ['dialogo', 'B1']),
  ])
  expect(dicho?.series).toEqual(['B1'])
  // Nor do they go back to a supplier from here.
  registrar('ListaProveedores', new ListaProveedores())
  // A1 is refused here as well and asked for again, and just B1 is kept in the line.
  const devolucion = new ControladorNuevaDevolucion()
  const { renglones } = devolucion
  renglones.agregar(c.articulo!)
  await Promise.all([
    devolucion.capturarSeries(renglones.todos[0]!),
    responder(['dialogo', 'A1'], [MODAL_COMPLETO, false], ['dialogo', 'B1']),
  ])
  expect(renglones.todos[0]).toMatchObject({ series: ['B1'] })
})

test('a product whose numbers are entered is asked for them from then on, also by who may not change products', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'RADIO', stock: 3 }] })
  // This role may enter series and nothing else, yet `controlaSerie` must be set on the product by
  // registering.
  buscar('RolActual').fijarPerfil(perfilDeJson({ rol: 'ENCARGADO', permisos: ['acc.almacen.series'] }))
  const c = new ControladorSeries()
  c.cambiar({ articulo: articulo('RADIO'), series: 'A1\nA2\na1' })
  // Upper and lower case make no difference: a1 repeats A1, so three written lines count as 2
  // numbers.
  expect(contarSeries(c.series, '3')).toBe('2 de 3 · dos veces: A1')
  await c.registrar()
  expect([enAlmacen(), articulo('RADIO').controlaSerie]).toEqual([['A1', 'A2'], true])
  // A receipt brings numbers and no warranty: it is given to them here.
  c.cambiar({ series: 'A2\nA3', meses: '12' })
  // A2 is known already and just gets its months, A3 is new and starts with them, and A1, not
  // scanned this time, stays at 0.
  await c.registrar()
  expect(obtenerSeries().todos.map(({ serie, mesesGarantia }) => [serie, mesesGarantia])).toEqual([
    ['A1', 0],
    ['A2', 12],
    ['A3', 12],
  ])
  // Whoever has bought one keeps what he was promised, though its number is scanned again.
  await obtenerSeries().cambiarEstado(obtenerSeries().todos[1]!, 'VENDIDA')
  // A2 is sold by now, so these 3 months must not replace its 12; the notice names it as already
  // gone.
  c.cambiar({ series: 'A2', meses: '3' })
  await c.registrar()
  expect([obtenerSeries().todos[1]!.mesesGarantia, ultimoAviso()]).toEqual([
    12,
    expect.stringContaining('ya habían salido: A2'),
  ])
})
