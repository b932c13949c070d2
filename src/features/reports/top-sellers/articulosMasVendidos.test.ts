/*
 * Checks the best-seller ranking against a test database, from saved sales to the rows that come
 * out. Sales are built by a helper that works out their totals, written as local rows or as rows
 * received from the cloud, and then read through the registered lists. The order matters: the
 * database and the role come first, then the sales, then the lists that load them, and last the
 * question.
 */
import { beforeEach, expect, it } from 'vitest'
import { type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { filasDeVenta } from '#features/sales/filasVenta'
import { ListaVentas } from '#features/sales/ListaVentas'
import { documentoAFilaLocal } from '#features/sales/ventaGuardada'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { articulosMasVendidos } from './articulosMasVendidos'

// Each test starts with a database opened anew and a role that sees everybody's sales; the second
// test changes that role on the way.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
})

/**
 * Builds a closed sale on that day of March 2025 (months count from 0).
 */
function venta(dia: number, items: object[], campos: Partial<DetalleVenta> = {}): DetalleVenta {
  const { ivaPorcentaje = 0, descuentoMonto = 0 } = campos
  const lineas = items.map(item => leerLineaDocumento({ ...item }))
  const aplicaIva = ivaPorcentaje > 0
  // Tax and discount must go through the totals, since the ranking tells what was paid, not the
  // list price.
  const totales = calcularTotales(lineas, { aplicaIva, tasaIva: ivaPorcentaje }, descuentoMonto)
  // The given fields come last, so a test can turn the closed sale into a cancelled one or a
  // quote.
  return {
    ...leerDocumentoVenta({ tipoDocumento: 'VENTA', estadoDocumento: 'CERRADA' }),
    idUuid: nuevoUuid(),
    fechaDocumento: new Date(2025, 2, dia),
    items: lineas,
    subtotal: totales.subtotal,
    ivaMonto: totales.iva,
    total: totales.total,
    ...campos,
  }
}

// Cancelled sales, quotes, joined notes and deposits have large quantities here, so that any of
// them slipping in would change the order or the sums.
it('adds up what was sold, by product, and leaves out what came to nothing', async () => {
  const clavo = { idArticulo: 7, nombreArticulo: 'Clavo', sku: 'C-1', precioUnitario: 2 }
  const libre = { nombreArticulo: 'Copia de llave', precioUnitario: 30 }
  await guardarEnEquipo(tx => {
    for (const una of [
      venta(
        10,
        [
          { ...clavo, cantidad: 3 },
          { ...libre, cantidad: 4 },
          { nombreArticulo: 'Huevo', precioUnitario: 42, tasaIva: 0, cantidad: 1 },
          // Money that goes back to whoever brings his old part.
          { nombreArticulo: 'DEPÓSITO CASCO: ALTERNADOR', precioUnitario: 300, cantidad: 9 },
        ],
        { ivaPorcentaje: 16 },
      ),
      venta(11, [{ ...clavo, cantidad: 2.5 }]),
      venta(11, [{ ...clavo, cantidad: 90 }], { estadoDocumento: 'CANCELADA' }),
      venta(11, [{ ...clavo, cantidad: 90 }], { tipoDocumento: 'COTIZACION' }),
      venta(12, [{ ...libre, nombreArticulo: 'COPIA DE LLAVE', cantidad: 1 }]),
      venta(15, [{ ...clavo, cantidad: 1 }]),
      // Notes of last month that were joined today.
      venta(16, [{ ...clavo, cantidad: 50 }], { unionDe: [nuevoUuid()] }),
    ])
      tx.guardar('venta_local', documentoAFilaLocal(una))
  })
  // The ranking awaits the catalogue's load by itself; that of the sales is awaited here.
  registrar('ListaArticulos', new ListaArticulos())
  await registrar('ListaVentas', new ListaVentas()).carga
  const desde = (dia: number) =>
    articulosMasVendidos({ desde: new Date(2025, 2, dia), hasta: new Date() }, 20)
  // Clavo: 3 × 2 with 16% tax is 6.96, plus 5 and 2 without tax, 13.96 for 6.5 pieces. The key
  // copy, written in two ways, is one product: 4 × 30 × 1.16 + 30 = 169.2. The egg has a rate of
  // its own, 0, and stays at 42. The array must match in length too, so a row for the deposit
  // would fail.
  expect(await desde(1)).toMatchObject([
    { nombre: 'Clavo', sku: 'C-1', cantidad: 6.5, pagado: 13.96 },
    { cantidad: 5, pagado: 169.2 },
    { nombre: 'Huevo', pagado: 42 },
  ])
  // Leaves the single piece of day 15; the 50 of the joined note on day 16 don't count.
  expect(await desde(15)).toMatchObject([{ cantidad: 1 }])
})

it('counts what another till sold, once what the cloud tells of a sale made here, and for a seller his own', async () => {
  const clavo = {
    idArticulo: asignarNumero('articulo', nuevoUuid()),
    nombreArticulo: 'Clavo',
    precioUnitario: 2,
  }
  const [aqui, alla] = [
    venta(10, [{ ...clavo, cantidad: 3 }], { descuentoMonto: 1, usuarioCreador: 'beto' }),
    venta(11, [{ ...clavo, cantidad: 4 }], { descuentoMonto: 2, nombreUsuarioCreador: 'Ana' }),
  ]
  // The sale made here is saved twice, as a local row and as the cloud's rows; the other till's
  // comes from the cloud alone.
  await guardarEnEquipo(tx => {
    tx.guardar('venta_local', documentoAFilaLocal(aqui))
    for (const { tabla, id, campos } of [aqui, alla].flatMap(v => filasDeVenta(v)))
      tx.guardar('sync_hecho', { tabla, id, json: JSON.stringify({ id, ...campos }), updatedAt: '' })
  })
  registrar('ListaArticulos', new ListaArticulos())
  await registrar('ListaVentas', new ListaVentas()).carga
  const ranking = () => articulosMasVendidos({ desde: new Date(2025, 2, 1), hasta: new Date() }, 20)
  // 3 + 4 pieces, and (6 − 1) + (8 − 2) paid after the discounts. Counting the local sale twice
  // would give 10 pieces.
  expect(await ranking()).toMatchObject([{ cantidad: 7, pagado: 11 }])
  buscar('RolActual').fijarRol('VENDEDOR')
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  const vendedora = { idUsuario: 1, usuario: 'ana', rol: 'VENDEDOR' }
  sesion.abrirSesionNube('t', { ...vendedora, nombreCompleto: 'Ana' })
  // The sale with "Ana" as its creator's full name: 8 − 2 = 6.
  expect(await ranking()).toMatchObject([{ cantidad: 4, pagado: 6 }])
  // Also one whose account has no name.
  sesion.abrirSesionNube('t', { ...vendedora, usuario: 'beto' })
  // Without a full name, the user name finds the sale: 6 − 1 = 5.
  expect(await ranking()).toMatchObject([{ cantidad: 3, pagado: 5 }])
})
