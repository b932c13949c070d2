/*
 * Checks the cash summary against a test database, with the clock held at 15:00 on 5 March 2025.
 * Each test saves sales, payments and handovers as local rows, lets the registered services pick
 * them up through their table subscriptions, and compares what `resumen` returns. The preferences
 * are registered before the sales list because that looks them up while it loads.
 */
import { beforeEach, expect, it } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { documentoLocal, guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { buscar, registrar } from '#registry'
import { type DetalleVenta, leerDocumentoVenta } from './DocumentoVenta'
import { ListaVentas } from './ListaVentas'
import { ServicioCaja } from './ServicioCaja'
import { documentoAFilaLocal } from './ventaGuardada'

/**
 * Months count from 0, so the 2 is March.
 */
const hoy = (hora: number, minuto = 0) => new Date(2025, 2, 5, hora, minuto)
const ayer = new Date(2025, 2, 4, 20)
const AHORA = hoy(15)

/**
 * `campos` is spread last, so a test can override what a plain closed-form sale would have, its
 * type and state included.
 */
const vender = (fecha: Date, total: number, campos: Partial<DetalleVenta> = {}) =>
  guardarEnEquipo(tx => {
    const idUuid = nuevoUuid()
    const venta = leerDocumentoVenta({ idUuid, folio: idUuid.slice(-6), tipoDocumento: 'VENTA', total })
    tx.guardar('venta_local', documentoAFilaLocal({ ...venta, fechaDocumento: fecha, ...campos }))
  })

const anotar = (tabla: string, tipo: string, fecha: Date, payload: Record<string, unknown>) =>
  guardarEnEquipo(tx =>
    tx.guardar(tabla, { ...documentoLocal(tipo, nuevoUuid(), '', payload), createdAt: isoLocal(fecha) }),
  )

// The list has finished loading before a test writes anything, so every sale reaches it as a
// change and not by the first read.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  await registrar('ListaVentas', new ListaVentas()).carga
  registrar('ServicioCaja', new ServicioCaja())
})

const caja = (ahora = AHORA) => buscar('ServicioCaja').resumen(ahora)

// Three sales count: 100, 60 and 40. At once came 100 + 0 + 25 = 125, on credit 60 + 15 = 75. With
// the payment of 50 that makes 175 collected, and 175 - 80 - 20 leaves 75.
it('counts the money of today, and what of it is still in the drawer', async () => {
  await vender(ayer, 1000)
  await vender(hoy(9), 100)
  await vender(hoy(10), 60, { formaPago: 'CREDITO' })
  await vender(hoy(10), 40, { formaPago: 'MIXTO', montoCredito: 15 })
  await vender(hoy(11), 500, { estadoDocumento: 'CANCELADA' })
  await vender(hoy(11), 700, { tipoDocumento: 'COTIZACION' })
  await anotar('abono_local', 'venta.abono', hoy(12), { idVenta: 1, body: { montoAbono: 50 } })
  // An adjustment lowers a debt without bringing money, so the 9 must not show up in `abonos`.
  await anotar('abono_local', 'venta.ajustar_saldo', hoy(12), { idVenta: 1, body: { montoAjuste: 9 } })
  await anotar('entrega_local', 'caja.entrega', hoy(13), {
    body: { fecha: '2025-03-05', montoEntregado: 80, montoReserva: 20 },
  })
  // Noted down today but dated yesterday: the date in the body decides, so the 999 stays out.
  await anotar('entrega_local', 'caja.entrega', hoy(13), {
    body: { fecha: '2025-03-04', montoEntregado: 999 },
  })
  // Handovers are read again by a query that nobody here can await, hence the polling.
  await expect.poll(() => caja().entregado).toBe(80)
  expect(caja()).toMatchObject({
    documentos: 3,
    contado: 125,
    credito: 75,
    abonos: 50,
    cobrado: 175,
    reserva: 20,
    pendiente: 75,
  })
})

it('starts anew with each cut, and goes on over midnight until the next', async () => {
  await vender(ayer, 10)
  await vender(hoy(9), 100)
  await vender(hoy(11), 200)
  const preferencias = buscar('PreferenciasApp')
  await preferencias.cambiar({ ultimoCorteIso: isoLocal(hoy(10)) })
  expect(caja()).toMatchObject({ documentos: 1, cobrado: 200, desde: hoy(10) })
  // A cut two days back takes in yesterday's sale as well: 10 + 100 + 200 = 310.
  await preferencias.cambiar({ ultimoCorteIso: isoLocal(new Date(2025, 2, 3)) })
  expect(caja()).toMatchObject({ documentos: 3, cobrado: 310 })
  // In daily mode the older cut no longer matters and yesterday's 10 drops out.
  await preferencias.cambiar({ corteModo: 'diario' })
  expect(caja()).toMatchObject({ documentos: 2, cobrado: 300 })
})

// Sales are matched by user name and payments by user number: 100 from lupita and 30 from number 4
// make 130.
it('tells a seller what he took himself', async () => {
  await vender(hoy(9), 100, { usuarioCreador: 'lupita' })
  await vender(hoy(9), 250, { usuarioCreador: 'ana' })
  await anotar('abono_local', 'venta.abono', hoy(12), { idUsuario: 4, body: { montoAbono: 30 } })
  await anotar('abono_local', 'venta.abono', hoy(12), { idUsuario: 5, body: { montoAbono: 70 } })
  const suya = buscar('ServicioCaja').resumen(AHORA, { idUsuario: 4, usuario: 'lupita' })
  expect(suya).toMatchObject({ documentos: 1, cobrado: 130 })
})
