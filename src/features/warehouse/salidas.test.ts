import { beforeEach, expect, it, test } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ajustarDeuda } from '#features/suppliers/debt/deudas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { pedirIngreso } from './receipts/permisoIngreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'
import { ControladorNuevaDevolucion } from './returns/ControladorNuevaDevolucion'
import { reporteDevolucion } from './returns/Devolucion'
import { obtenerDevoluciones, ServicioDevoluciones } from './returns/ServicioDevoluciones'
import { ListaSeries, obtenerSeries } from './serials/ListaSeries'
import { garantiaVence, type Serie } from './serials/Serie'
import { leerSeriesCapturadas } from './series'

let radio: Articulo
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  await registrar('ListaArticulos', new ListaArticulos()).carga
  await registrar('ListaProveedores', new ListaProveedores()).carga
  radio = await new ServicioArticulos().crearArticuloLocal(
    { nombre: 'RADIO', precioCompra: 100 },
    { deltaStock: 2 },
  )
})

it('reads serial numbers however they are typed, each once', () =>
  expect(leerSeriesCapturadas('a1, A2;a2\n\nA 3\n')).toEqual(['A1', 'A2', 'A3']))

test('a return takes goods and debt away, no more than there is without being told so', async () => {
  const proveedores = buscar('ListaProveedores')
  const norte = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  await ajustarDeuda(norte, 250, {} as never)
  const c = new ControladorNuevaDevolucion()
  const { f } = c
  f.cambiar('permitirNegativo', false)
  f.cambiar('proveedor', norte.idUuid)
  f.cambiar('descontarDeuda', true)
  for (let i = 0; i < 3; i++) c.renglones.agregar(radio)
  void f.guardar()
  expect(f.falla?.mensaje).toContain('No hay stock suficiente de RADIO')
  f.cambiar('permitirNegativo', true)
  const devolucion = (await f.guardar())!
  expect(devolucion).toMatchObject({ totalPiezas: 3, totalCosto: 348, aplicadoDeuda: 250 })
  expect([
    buscar('ListaArticulos').porUuid(radio.idUuid)?.stock,
    proveedores.porUuid(norte.idUuid)?.deuda,
  ]).toEqual([-1, 0])
  expect(await revisarLibro()).toEqual([])
  const otra = new ServicioDevoluciones()
  await otra.lineas.carga
  expect(otra.todas).toMatchObject([{ idUuid: devolucion.idUuid, totalCosto: 348 }])
  const sinCostos = reporteDevolucion(devolucion, { proveedor: 'NORTE', conCostos: false })
  expect(JSON.stringify(sinCostos)).not.toMatch(/\$|Costo|deuda/)
})

test('a return that a restart brought back is whole, once, and its units went with it', async () => {
  const deAntes = buscar('ListaProveedores')
  const { idUuid: proveedor } = await deAntes.guardar(deAntes.nuevo({ nombre: 'NORTE' }))
  await obtenerSeries().altaSeries({ articulo: radio, series: ['A1'], mesesGarantia: 0 })
  registrar('ListaArticulos', new ListaArticulos())
  registrar('ListaProveedores', new ListaProveedores())
  const { f } = new ControladorNuevaDevolucion()
  f.cambiar('proveedor', proveedor)
  f.cambiar('lineas', [{ clave: 'a', articulo: radio.idUuid, cantidad: 1, series: ['A1'] }])
  const devolucion = (await f.guardar())!
  const otraVez = { ...devolucion, series: [], articulo: radio }
  await obtenerDevoluciones().registrar({
    idUuid: devolucion.idUuid,
    motivo: '',
    referencia: '',
    descontarDeuda: false,
    proveedor: buscar('ListaProveedores').porUuid(proveedor)!,
    lineas: [otraVez],
  })
  expect(buscar('ListaArticulos').porUuid(radio.idUuid)?.stock).toBe(1)
  expect(obtenerSeries().todos).toMatchObject([
    { serie: 'A1', estado: 'DEVUELTA_PROVEEDOR', idDevolucion: devolucion.idUuid },
  ])
})

test('units of a cancelled receipt can be entered again, those already sold stay sold', async () => {
  const datos = {
    idProveedor: '',
    referencia: '',
    observaciones: '',
    folioProveedor: '',
    uuidCfdi: '',
    conIva: true,
    aCredito: false,
    lineas: [{ articulo: radio, cantidad: 2, costo: 100, nota: '' }],
  }
  const ingreso = await obtenerIngresos().crearIngreso(datos, (await pedirIngreso([]))!)
  const alta = { articulo: radio, series: ['A1', 'B2'], mesesGarantia: 0, idIngreso: ingreso.idUuid }
  await obtenerSeries().altaSeries(alta)
  const venta = { idUuid: 'v', folio: 'V-7' } as ResumenVenta
  await obtenerSeries().vender({ articulo: radio, series: ['B2'], mesesGarantia: 0 }, venta)
  await obtenerIngresos().cancelarIngreso(ingreso, {} as never)
  expect(await obtenerSeries().altaSeries(alta)).toEqual({ agregadas: ['A1'], repetidas: ['B2'] })
})

test('a unit is entered once, sold with its sale, and its warranty runs from that day', async () => {
  const series = new ListaSeries()
  const alta = { articulo: radio, series: ['A1', 'B2'], mesesGarantia: 0 }
  expect(await series.altaSeries(alta)).toEqual({ agregadas: ['A1', 'B2'], repetidas: [] })
  expect(await series.altaSeries({ ...alta, series: ['b2', 'C3'] })).toEqual({
    agregadas: ['C3'],
    repetidas: ['b2'],
  })
  const venta = { idUuid: 'v', folio: 'V-7', fechaDocumento: new Date(2026, 0, 31) } as ResumenVenta
  await series.vender({ articulo: radio, series: ['B2', 'Z9'], mesesGarantia: 1 }, venta)
  const vendidas = series.todos.filter(({ estado }) => estado === 'VENDIDA')
  expect(vendidas.map(({ serie, folioVenta }) => [serie, folioVenta])).toEqual([
    ['B2', 'V-7'],
    ['Z9', 'V-7'],
  ])
  expect(garantiaVence(vendidas[0] as Serie)).toEqual(new Date(2026, 1, 28))
  expect(await series.cambiarEstado(vendidas[0]!, 'EN_STOCK')).toMatchObject({ folioVenta: '' })
})
