import { expect, test } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { leerEstadoResultados } from '#features/reports/income/estadoResultados'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { buscar, registrar } from '#registry'
import { pedirIngreso } from './receipts/permisoIngreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'
import { obtenerDevoluciones } from './returns/ServicioDevoluciones'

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
        referencia: '',
        observaciones: '',
        folioProveedor: '',
        uuidCfdi: '',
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
  expect(cuentas()).toEqual({ pendiente: 0, pagosDeuda: 0, gastos: 0 })
  const comprado = await recibir(true)
  expect(cuentas()).toEqual({ pendiente: -80, pagosDeuda: 80, gastos: 0 })
  const hoy = { desde: new Date(), hasta: new Date() }
  expect(await leerEstadoResultados(hoy)).toMatchObject({ gastos: 0, neta: 0 })

  await obtenerDevoluciones().registrar({
    proveedor: proveedores.porUuid(idUuid)!,
    motivo: '',
    referencia: '',
    descontarDeuda: false,
    enEfectivo: true,
    lineas: [{ articulo: articulo('PAN'), cantidad: 2, series: [] }],
  })
  expect(cuentas()).toEqual({ pendiente: -64, pagosDeuda: 64, gastos: 0 })

  // What a cut has counted comes back as money of today.
  await caja.registrarCorte({} as never)
  await obtenerIngresos().cancelarIngreso(comprado, {} as never)
  await obtenerIngresos().cancelarIngreso(comprado, {} as never)
  expect(cuentas()).toMatchObject({ pendiente: 16, pagosDeuda: -80 })
  expect(buscar('ListaArticulos').porUuid(articulo('PAN').idUuid)?.stock).toBe(8)
})
