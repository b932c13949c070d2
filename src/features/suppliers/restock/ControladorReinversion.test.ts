/*
 * Runs one shop through sale, receipt, passing days and a failed read, checking after each what
 * the reinvestment list proposes. State builds up: the receipt is measured against the earlier
 * sale, and the later steps reuse both. A fresh controller is made for every check, because
 * loading starts in its constructor.
 */
import { expect, it, vi } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { nuevoUuid } from '#data/database/ids'
import { abrirCaja } from '#features/pos/pruebas'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { pedirIngreso } from '#features/warehouse/receipts/permisoIngreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { buscar, registrar } from '#registry'
import { ultimosDias } from '#ui/ultimosDias'
import { ListaProveedores } from '../ListaProveedores'
import { ControladorReinversion } from './ControladorReinversion'

it('buys more of a product with what it earned, until that has come in', async () => {
  // Aceite alone sets its profit aside; Arroz sells the same without doing so and must stay off
  // the list. Sal is 2 short of its minimum, while Harina sits exactly on it and lacks nothing.
  const { articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Aceite', precioCompra: 10, separarGananciaInventario: true, stock: 50, stockMinimo: 0 },
      { nombre: 'Arroz', precioCompra: 10, stock: 50, stockMinimo: 0 },
      { nombre: 'Sal', precioCompra: 5, stock: 48, stockMinimo: 50 },
      { nombre: 'Harina', precioCompra: 5, stock: 50, stockMinimo: 50 },
    ],
  })
  registrar('ListaProveedores', new ListaProveedores())
  const lineas = ['Aceite', 'Arroz'].map(nombre => ({
    ...leerLineaDocumento({
      idArticulo: articulo(nombre).idArticulo,
      nombreArticulo: nombre,
      precioUnitario: 30,
      costoUnitario: 10,
    }),
    cantidad: 5,
  }))
  await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas,
    totales: calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }),
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  // The constructor sets espera before it returns, so an empty one means the sales are in. Read
  // sooner, the list would hold only Sal.
  const porComprar = async () => {
    const c = new ControladorReinversion()
    await expect.poll(() => c.espera).toBe('')
    return c.lista.visibles.map(({ articulo: { nombre }, cantidad, crece }) => [nombre, cantidad, crece])
  }
  // 5 × (30 − 10) earned.
  expect(await porComprar()).toEqual([
    ['Aceite', 10, true],
    ['Sal', 2, false],
  ])

  const recibido = {
    idProveedor: '',
    ...SIN_PAPELES,
    aCredito: false,
    conIva: false,
    fecha: new Date(),
    lineas: [{ articulo: articulo('Aceite'), cantidad: 12, costo: 10, nota: '' }],
  }
  // 12 received − 5 sold = 7 more in stock, worth 70 at cost; 100 − 70 leaves 30, which buys 3.
  await obtenerIngresos().crearIngreso(recibido, (await pedirIngreso([]))!)
  // Five of them take the place of those that were sold.
  expect(await porComprar()).toEqual([
    ['Aceite', 3, true],
    ['Sal', 2, false],
  ])

  // Thirty days are thirty, today among them.
  const { desde } = ultimosDias(1)
  for (const [dias, cuantos] of [
    [29, 2],
    [30, 1],
  ] as const) {
    const dia = new Date(desde.getFullYear(), desde.getMonth(), desde.getDate() + dias, 12)
    // Only Date is faked: expect.poll needs real timers to go on polling. It is set before the
    // controller is built, which fixes its window then.
    vi.useFakeTimers({ toFake: ['Date'], now: dia })
    expect(await porComprar()).toHaveLength(cuantos)
    vi.useRealTimers()
  }

  // An empty list would say that nothing has been earned.
  vi.spyOn(obtenerLineasVendidas(), 'sumarNeto').mockRejectedValue(new Error('disco'))
  const { lista } = new ControladorReinversion()
  await expect.poll(() => lista.falla).toMatch(/^No se pudo leer lo vendido/)
  // Shortages come from stock alone, so they survive a failed read of sales.
  expect(lista.visibles.map(({ articulo: { nombre } }) => nombre)).toEqual(['Sal'])
})
