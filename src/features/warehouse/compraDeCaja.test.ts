/*
 * Takes one supplier and one product through purchases, returns and cancellations, and compares
 * drawer, debt, stock and reports with worked figures along the way. The steps build on each
 * other: each sum includes what the earlier ones left, so moving or adding one changes the numbers
 * below it.
 */
import { expect, test } from 'vitest'
import { leerEstadoCuenta } from '#data/ledger/leerLibro'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { seAnula } from '#features/accounts/debts/movimientosDeuda'
import { abrirCaja } from '#features/pos/pruebas'
import { leerEstadoResultados } from '#features/reports/income/estadoResultados'
import { ParametrosReporte } from '#features/reports/warehouse/ParametrosReporte'
import { ingresos } from '#features/reports/warehouse/reportesVentas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { registrar } from '#registry'
import { SIN_PAPELES } from './receipts/Ingreso'
import { pedirIngreso } from './receipts/permisoIngreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'
import { dineroAlCancelar } from './returns/Devolucion'
import { obtenerDevoluciones } from './returns/ServicioDevoluciones'

/**
 * Derived from what `registrar` accepts, so lines with a `costo` of their own and lines without
 * one both fit.
 */
type Lineas = Parameters<ReturnType<typeof obtenerDevoluciones>['registrar']>[0]['lineas']

test('goods paid out of the drawer are missing there, are no expense, and bring their money back when they go', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'PAN', stock: 0 }] })
  const caja = registrar('ServicioCaja', new ServicioCaja())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await Promise.all([caja.lectura, proveedores.carga])
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'PANADERO' }))
  const recibir = async (deCaja: boolean) =>
    obtenerIngresos().crearIngreso(
      {
        idProveedor: idUuid,
        ...SIN_PAPELES,
        fecha: new Date(),
        aCredito: false,
        deCaja,
        conIva: true,
        lineas: [{ articulo: articulo('PAN'), cantidad: 10, costo: 8, nota: '' }],
      },
      (await pedirIngreso([]))!,
    )
  const cuentas = () => {
    const { pendiente, pagosDeuda, gastos } = caja.resumen(new Date())
    return { pendiente, pagosDeuda, gastos }
  }

  await recibir(false)
  // Ten pieces came in, but the drawer didn't pay and shows nothing.
  expect(cuentas()).toEqual({ pendiente: 0, pagosDeuda: 0, gastos: 0 })
  const comprado = await recibir(true)
  // 10 pieces at 8 make 80, which leave as a payment to the supplier and not as an expense.
  expect(cuentas()).toEqual({ pendiente: -80, pagosDeuda: 80, gastos: 0 })
  const hoy = { desde: new Date(new Date().setHours(0, 0, 0, 0)), hasta: new Date() }
  expect(await leerEstadoResultados(hoy)).toMatchObject({ gastos: 0, neta: 0 })

  const dosPanes = [{ articulo: articulo('PAN'), cantidad: 2, series: [] }]
  const devolver = (como: { enEfectivo?: boolean; descontarDeuda: boolean }, lineas: Lineas = dosPanes) =>
    obtenerDevoluciones().registrar({
      proveedor: proveedores.porUuid(idUuid)!,
      motivo: '',
      referencia: '',
      lineas,
      ...como,
    })
  await devolver({ enEfectivo: true, descontarDeuda: false })
  // The returned lines name no cost and go at the 8 paid: 2 × 8 = 16 come back, and -80 becomes
  // -64.
  expect(cuentas()).toEqual({ pendiente: -64, pagosDeuda: 64, gastos: 0 })
  const { resumen } = await ingresos({ ...new ParametrosReporte(), dias: hoy })
  // Both receipts count, 2 × 80, whoever paid; the return stands apart and doesn't lower that
  // total.
  expect(Object.fromEntries(resumen!)).toMatchObject({
    'Costo total': '$160.00',
    'Devuelto a proveedores': '-$16.00',
  })

  // It didn't go after all: stock, drawer and debt are as before.
  const [enEfectivo] = obtenerDevoluciones().todas
  // Undoing the cash return takes the 16 out again, and the drawer, at -64, can't cover it.
  expect(dineroAlCancelar(enEfectivo!)).toEqual([
    'Salen $16.00 de la caja.',
    expect.stringContaining('no alcanza para devolver $16.00'),
  ])
  const cancelar = () => obtenerDevoluciones().cancelar(enEfectivo!, {} as never)
  await cancelar()
  await expect(cancelar()).rejects.toThrow('ya se había cancelado')
  // The refused second cancellation changed nothing: the drawer is back at -80 and all 20 pieces
  // are there.
  expect([cuentas().pendiente, articulo('PAN').stock]).toEqual([-80, 20])
  const aCuenta = await devolver({ descontarDeuda: true })
  // Negative because the supplier now owes the shop.
  expect(proveedores.porUuid(idUuid)!.deuda).toBe(-16)
  // Taken back in his account alone, the goods would stay away.
  const [enCuenta] = await leerEstadoCuenta('proveedor', idUuid)
  expect(seAnula({ ...enCuenta!, nota: '', grupo: '', captura: '', fuente: '', vence: '' })).toBe(false)
  expect(dineroAlCancelar(aCuenta)).toEqual(['Cuenta de PANADERO: Te debe $16.00 → Sin deuda.'])
  await obtenerDevoluciones().cancelar(aCuenta, {} as never)
  expect([proveedores.porUuid(idUuid)!.deuda, articulo('PAN').stock]).toEqual([0, 20])
  expect(await revisarLibro()).toEqual([])

  // Half cents: what he owes is the sum of what stands behind each line.
  const unPan = { articulo: articulo('PAN'), cantidad: 1, costo: 8.005, series: [] }
  // Each line rounds by itself: 8.005 becomes 8.01, and two make 16.02. Rounding only the sum
  // would give 16.01.
  const porMitades = await devolver({ descontarDeuda: true }, [unPan, unPan])
  expect([porMitades.totalCosto, proveedores.porUuid(idUuid)!.deuda]).toEqual([16.02, -16.02])
  await obtenerDevoluciones().cancelar(porMitades, {} as never)

  // What a cut has counted comes back as money of today.
  await caja.registrarCorte({} as never)
  // Only the purchase paid from the drawer goes; the first receipt stays, so 10 of the 20 pieces
  // are left.
  await obtenerIngresos().cancelarIngreso(comprado, {} as never)
  await expect(obtenerIngresos().cancelarIngreso(comprado, {} as never)).rejects.toThrow('ya se había')
  // The money returns as a payment of -80, entered after the cut.
  expect(cuentas()).toMatchObject({ pendiente: 0, pagosDeuda: -80 })
  expect(articulo('PAN').stock).toBe(10)
})
