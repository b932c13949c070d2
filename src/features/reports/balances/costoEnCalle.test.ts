/*
 * Follows the cost of unpaid goods through the real services, one step at a time: a paid sale, a
 * note paid in part, a sale moved to a tape, goods charged straight to a tape, and a loan. The
 * steps share one till and every expected figure builds on the one before, so their order matters.
 */
import { expect, it } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { nuevoUuid } from '#data/database/ids'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { pasarACinta } from '#features/accounts/pagarCinta'
import { capturaDeArticulo, sacarArticulo } from '#features/accounts/tape/articuloDeRenglon'
import { leerCargo } from '#features/accounts/tape/leerCargo'
import { agregarRenglon } from '#features/accounts/tape/renglones'
import { abrirCaja } from '#features/pos/pruebas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { buscar } from '#registry'
import { costoEnCalle } from './costoEnCalle'

it('counts what unpaid goods had cost, on notes and on tapes, and nothing for a loan', async () => {
  const { articulo, cliente } = await abrirCaja({
    articulos: [{ nombre: 'Jabón', precioVenta: 100, precioCompra: 60, stock: 9 }],
    clientes: [
      { nombreCliente: 'Ana', creditoCliente: 5000 },
      { nombreCliente: 'Beto', creditoCliente: 5000 },
    ],
  })
  const jabon = articulo('Jabón')
  // One soap, 116 with its tax, that had cost 60; on credit unless told otherwise.
  const fiar = (aCredito = true) =>
    buscar('ServicioVentas').crearVenta({
      uuid: nuevoUuid(),
      // Nobody knew then what it had cost.
      lineas: [leerLineaDocumento({ ...jabon, nombreArticulo: 'Jabón', precioUnitario: 100, cantidad: 1 })],
      totales: { subtotal: 100, tasaIva: 16, iva: 16, descuento: 0, total: 116 },
      idCliente: cliente('Ana').idCliente,
      nombreCliente: 'Ana',
      descripcion: '',
      notas: '',
      aCredito,
    })
  // Paid at once, so nothing of its cost is still out.
  await fiar(false)
  expect(await costoEnCalle()).toBe(0)
  const nota = await fiar()
  await registrarAbono(nota, { monto: 58, metodoPago: 'EFECTIVO' })
  // 58 of 116 is still owed, one half, and so is half of the cost: 30 of 60.
  expect(await costoEnCalle()).toBe(30)
  const partes = pasarACinta(cliente('Ana'), await fiar(), nuevoUuid())
  await registrarOperacion({ tipo: 'cliente.cargo', descripcion: '', ...unirPartes(partes) })
  // The second sale is owed in full, now on the tape, and must be counted once: 30 + 60.
  expect(await costoEnCalle()).toBe(90)

  const beto = cliente('Beto')
  const elegido = { articulo: jabon, piezas: 2 }
  // No sale lies behind this charge: its cost comes from the goods that leave the stock, so their
  // exit is saved together with the line.
  const { articulo: suyo, partes: salida } = await sacarArticulo(elegido)
  await agregarRenglon(
    beto,
    { ...capturaDeArticulo(elegido), grupo: 'Casa', articulo: suyo },
    undefined,
    salida,
  )
  await agregarRenglon(beto, { ...leerCargo('500 préstamo'), grupo: 'Casa' })
  // Two soaps add 2 × 60 to the 90; the 500 lent have neither a sale nor goods behind them and add
  // nothing.
  expect(await costoEnCalle()).toBe(210)
})
