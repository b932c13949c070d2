import { expect, test } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { buscar, registrar } from '#registry'
import { EditorCambio } from './EditorCambio'
import { obtenerIncompatibilidades } from './ListaCambios'
import { gananciaPorCambios } from './puertas'

/** Ana has bought so many alternators of $450, with 10 % off. */
async function vender({ aCredito = false, cuantos = 1, rol = 'ADMINISTRADOR' } = {}) {
  const abierta = await abrirCaja({
    rol,
    modulos: { cambios: true },
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 10_000 }],
    articulos: [
      { nombre: 'Alternador', stock: 5, precioVenta: 500 / 1.16, precioCompra: 300 },
      { nombre: 'Marcha', stock: 5, precioVenta: 500 / 1.16, precioCompra: 350 },
    ],
  })
  const { caja, articulo, cliente } = abierta
  const enCaja = registrar('ServicioCaja', new ServicioCaja())
  await caja.agregarArticulo(articulo('Alternador'), cuantos)
  caja.actual.comprador.fijarCliente(cliente('Ana'))
  caja.actual.fijarDescuento(String(50 * cuantos))
  if (aCredito) await caja.cambiarFormaPago('CREDITO')
  const vendida = caja.cobrarVenta()
  await responder(...(aCredito ? [['tipo-de-venta', true] as [string, boolean]] : alContado))
  const venta = (await vendida)!
  const abrir = async () => {
    const editor = new EditorCambio()
    await editor.leerTicket(venta.idUuid)
    return editor
  }
  const existencias = () => ['Alternador', 'Marcha'].map(nombre => articulo(nombre).stock)
  return { ...abierta, venta, abrir, existencias, efectivo: () => enCaja.resumen(new Date()).pendiente }
}

test('who gets one of $500 for what he paid $450 pays $50 more, and can bring that one back, too', async () => {
  const { abrir, articulo, efectivo, existencias, venta, cliente } = await vender()
  const editor = await abrir()
  expect(editor.f.datos).toMatchObject({
    cliente: cliente('Ana').idUuid,
    entra: { nombre: 'ALTERNADOR', precio: '450.00' },
  })
  await editor.elegir('sale', articulo('Marcha'))
  editor.f.cambiar('vehiculo', 'Versa 2020')
  expect(editor.diferencia).toBe(50)
  const guardado = editor.f.guardar()
  await responder(['forma-de-pago', EN_EFECTIVO])
  expect(await guardado).toMatchObject({ folioVenta: venta.folio, nombreCliente: 'Ana', forma: 'efectivo' })
  expect([efectivo(), existencias()]).toEqual([500, [5, 4]])
  expect(obtenerIncompatibilidades().todos).toMatchObject([{ nombre: 'ALTERNADOR', vehiculo: 'Versa 2020' }])
  const hoy = { desde: new Date(), hasta: new Date() }
  // 50 without VAT, for goods that cost 50 more.
  expect([...(await gananciaPorCambios(hoy)).values()]).toEqual([-6.9])

  // What he has by now is the other one.
  const otro = await abrir()
  expect(otro.piezas).toMatchObject([{ nombre: 'Marcha', precio: 500, cantidad: 1 }])
  await otro.f.guardar()
  expect([efectivo(), existencias(), (await abrir()).piezas]).toEqual([0, [5, 5], []])
  await expect(cancelarVenta(venta, {} as never)).rejects.toThrow('ya hubo un cambio')
})

test('nobody gets more back than he has or paid, nor cash for what he hasn’t paid', async () => {
  const { venta, abrir, efectivo, existencias, cliente } = await vender({ aCredito: true, cuantos: 2 })
  const editor = await abrir()
  for (const [mensaje, cambios] of [
    ['De ALTERNADOR solo tiene 2 de esa venta.', { cantidad: '3' }],
    ['Pagó $450.00 por cada una.', { cantidad: '1', precio: '500' }],
    [`${venta.folio} aún no se paga: abónalo a su saldo a favor.`, { precio: '450' }],
  ] as const) {
    editor.escribir('entra', cambios)
    expect(await editor.f.guardar()).toBeUndefined()
    expect(editor.f.falla).toEqual({ campo: 'entra', mensaje })
  }
  editor.f.cambiar('forma', 'abono_cuenta_taller')
  editor.f.cambiar('danada', true)
  await editor.f.guardar()
  // Damaged, it isn't on the shelf.
  expect([efectivo(), existencias(), cliente('Ana').saldoFavor]).toEqual([0, [3, 5], 450])
})

test('a part or a reason that is missing is said, and an electrical one may stay out for good', async () => {
  const { abrir } = await vender()
  const editor = await abrir()
  editor.f.cambiar('motivo', ' ')
  expect(await editor.f.guardar()).toBeUndefined()
  expect(editor.f.falla).toMatchObject({ campo: 'motivo', mensaje: 'Indica la pieza devuelta y el motivo.' })
  registrar('ConfiguracionNegocio', { valorDe: () => ({ devolucion_electrica_rol: 'prohibido ' }) } as never)
  editor.f.cambiar('motivo', 'Falló')
  editor.f.cambiar('electrica', true)
  expect(await editor.f.guardar()).toBeUndefined()
  expect(editor.f.falla?.mensaje).toContain('no se aceptan devoluciones en partes eléctricas')
  expect(buscar('ListaCambios').todos).toEqual([])
})
