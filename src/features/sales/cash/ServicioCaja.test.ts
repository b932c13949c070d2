import { runInAction } from 'mobx'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { documentoLocal, guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { pedirPermiso } from '#features/access/pedirPermiso'
import { leerPdf } from '#features/documents/pruebas'
import { RolActual } from '#nav/access/RolActual'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar, registrar } from '#registry'
import { ListaVentas } from '../ListaVentas'
import { documentoAFilaLocal } from '../ventaGuardada'
import { leerCorteCaja } from './CorteCaja'
import { pdfCorte } from './pdfCorte'
import { renglonesCaja, renglonesCorte } from './renglonesCaja'
import { ServicioCaja } from './ServicioCaja'

const hoy = (hora: number, minuto = 0) => new Date(2025, 2, 5, hora, minuto)
const ayer = new Date(2025, 2, 4, 20)
const AHORA = hoy(15)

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

beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  await registrar('ListaVentas', new ListaVentas()).carga
  const servicio = registrar('ServicioCaja', new ServicioCaja())
  await expect.poll(() => servicio.hayCifras).toBe(true)
})

const caja = (ahora = AHORA) => buscar('ServicioCaja').resumen(ahora)

it('counts the money of today, and what of it is still in the drawer', async () => {
  await vender(ayer, 1000)
  await vender(hoy(9), 100)
  await vender(hoy(10), 60, { formaPago: 'CREDITO' })
  await vender(hoy(10), 40, { formaPago: 'MIXTO', montoCredito: 15 })
  await vender(hoy(11), 500, { estadoDocumento: 'CANCELADA' })
  await vender(hoy(11), 700, { tipoDocumento: 'COTIZACION' })
  await anotar('abono_local', 'venta.abono', hoy(12), { idVenta: 1, body: { montoAbono: 50 } })
  await anotar('abono_local', 'venta.ajustar_saldo', hoy(12), { idVenta: 1, body: { montoAjuste: 9 } })
  await anotar('entrega_local', 'caja.entrega', hoy(13), {
    body: { fecha: '2025-03-05', montoEntregado: 80, montoReserva: 20 },
  })
  await anotar('entrega_local', 'caja.entrega', hoy(13), {
    body: { fecha: '2025-03-04', montoEntregado: 999 },
  })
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
  await preferencias.cambiar({ ultimoCorteIso: isoLocal(new Date(2025, 2, 3)) })
  expect(caja()).toMatchObject({ documentos: 3, cobrado: 310 })
  await preferencias.cambiar({ corteModo: 'diario' })
  expect(caja()).toMatchObject({ documentos: 2, cobrado: 300 })
})

it('tells a seller what he took himself', async () => {
  await vender(hoy(9), 100, { usuarioCreador: 'lupita' })
  await vender(hoy(9), 250, { usuarioCreador: 'ana' })
  await anotar('abono_local', 'venta.abono', hoy(12), { idUsuario: 4, body: { montoAbono: 30 } })
  await anotar('abono_local', 'venta.abono', hoy(12), { idUsuario: 5, body: { montoAbono: 70 } })
  const suya = buscar('ServicioCaja').resumen(AHORA, { quien: { idUsuario: 4, usuario: 'lupita' } })
  expect(suya).toMatchObject({ documentos: 1, cobrado: 130 })
})

it('counts a seller of this device as one person, whatever names him', async () => {
  const lupita = { idUsuario: -1, usuario: 'lupita' }
  await vender(hoy(9), 100, { idUsuarioCreador: -1, usuarioCreador: 'lupita' })
  await vender(hoy(10), 50, { usuarioCreador: 'lupita' })
  await anotar('entrega_local', 'caja.entrega', hoy(13), {
    ...lupita,
    body: { fecha: '2025-03-05', montoEntregado: 80 },
  })
  const gente = () => buscar('ServicioCaja').porUsuario(AHORA)
  await expect
    .poll(() => gente().map(({ usuario, resumen }) => [usuario, resumen.cobrado, resumen.saldo]))
    .toEqual([['lupita', 150, 70]])
})

it('asks for cash alone; card and transfer are shown beside it', async () => {
  await vender(hoy(9), 100)
  await vender(hoy(9), 300, { formaPago: 'TARJETA' })
  await vender(hoy(10), 90, { formaPago: 'TRANSFERENCIA' })
  const parte = (tipoCobro: string, monto: number) => ({ formaPagoSat: '', tipoCobro, monto })
  const partes = [parte('EFECTIVO', 20), parte('TARJETA_DEBITO', 30)]
  await vender(hoy(11), 50, { formaPago: 'MIXTO', partes })
  for (const metodoPago of ['EFECTIVO', 'TRANSFERENCIA'])
    await anotar('abono_local', 'venta.abono', hoy(12), { idVenta: 1, body: { montoAbono: 40, metodoPago } })
  expect(caja()).toMatchObject({
    contado: 540,
    abonos: 80,
    cobrado: 620,
    efectivo: 160,
    tarjeta: 330,
    transferencia: 130,
    pendiente: 160,
  })
})

it('has the figures of the day before all sales have been read', async () => {
  await vender(ayer, 1000)
  await vender(new Date(), 100)
  await anotar('abono_local', 'venta.abono', new Date(), { idVenta: 1, body: { montoAbono: 50 } })
  const recorrer = baseLocalAbierta()!.recorrer
  const espia = vi.spyOn(baseLocalAbierta()!, 'recorrer')
  // Only the payments of the day come; the list itself waits for the end of this test.
  let terminar = () => {}
  const fin = new Promise<void>(listo => {
    terminar = listo
  })
  espia.mockImplementation(async function* (this: BaseAbierta, ...pedido: Parameters<typeof recorrer>) {
    if (!pedido[0].includes('abono_local')) await fin
    yield* recorrer.apply(this, pedido)
  } as typeof recorrer)
  const recarga = buscar('ListaVentas').recargar()
  const servicio = new ServicioCaja()
  await expect.poll(() => servicio.hayCifras).toBe(true)
  expect(servicio.resumen(new Date())).toMatchObject({ documentos: 1, contado: 100, abonos: 50 })
  terminar()
  espia.mockRestore()
  await recarga
})

it('what another station took is in its own drawer', async () => {
  const fila = { id: nuevoUuid(), folio: 'B-1', estado: 'cerrada', total: 500, fecha_venta: isoUtc(hoy(9)) }
  await guardarEnEquipo(tx =>
    tx.guardar('sync_hecho', { tabla: 'ventas', id: fila.id, json: JSON.stringify(fila), updatedAt: '' }),
  )
  expect(buscar('ListaVentas').todos).toHaveLength(1)
  expect(caja()).toMatchObject({ documentos: 0, cobrado: 0 })
})

describe('a day and its cuts', () => {
  const permiso = async () => (await pedirPermiso('acc.ventas.ver_todas', { titulo: '', lineas: [] }))!
  const ahora = () => buscar('ServicioCaja').resumen(new Date())
  const entregar = (montoEntregado: number, montoReserva = 0) =>
    buscar('ServicioCaja').registrarEntrega({
      montoEntregado,
      montoReserva,
      detalleReserva: '',
      observaciones: '',
    })
  const gastar = (monto: number) =>
    buscar('ServicioCaja').registrarGasto({ monto, categoria: 'Hielo', concepto: '' })

  /** What is of the same millisecond as a cut belongs to the next one. */
  const unMomento = () => new Promise(seguir => setTimeout(seguir, 2))

  beforeEach(() => {
    registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  })

  it('hands over no more than there is, and pays expenses out of the reserve first', async () => {
    await vender(new Date(), 1000)
    await gastar(100)
    expect(ahora()).toMatchObject({ gastos: 100, pendiente: 900 })
    await expect(entregar(700, 200.02)).rejects.toThrow('puedes entregar hasta $900.00')
    await expect(entregar(0)).rejects.toThrow('Escribe cuánto entregas')
    await entregar(700, 200)
    expect(ahora()).toMatchObject({ entregado: 700, reserva: 200, pendiente: 0 })
    await gastar(50)
    expect(ahora()).toMatchObject({ gastos: 150, reserva: 150, pendiente: 0 })
    await gastar(170)
    expect(ahora()).toMatchObject({ reserva: 0, saldo: -20, pendiente: 0 })
    await expect(gastar(0)).rejects.toThrow('mayor que cero')
  })

  it('a second cut holds no money of the first, and both hold what the screens showed', async () => {
    await vender(new Date(Date.now() - 1000), 100.1, { usuarioCreador: 'lupita' })
    await vender(new Date(Date.now() - 900), 60, { formaPago: 'CREDITO' })
    await entregar(40.05)
    await unMomento()
    const antes = ahora()
    const servicio = buscar('ServicioCaja')
    const [primero, otro] = await Promise.allSettled([
      servicio.registrarCorte(await permiso()),
      servicio.registrarCorte(await permiso()),
    ])
    expect([primero.status, otro.status]).toEqual(['fulfilled', 'rejected'])
    const [corte] = servicio.cortes
    expect(renglonesCorte(corte!)).toEqual(renglonesCaja(antes))
    expect(corte).toMatchObject({ documentos: 2, cobrado: 100.1, pendiente: 60.05, totalImporte: 160.1 })
    expect(corte!.porUsuario.map(uno => [uno.usuario, uno.cobrado, uno.pendiente])).toEqual([
      ['lupita', 100.1, 100.1],
      ['administrador', 0, -40.05],
    ])
    expect(ahora()).toMatchObject({ documentos: 0, cobrado: 0, entregado: 0, pendiente: 0 })

    await vender(new Date(), 7)
    await unMomento()
    const segundo = await servicio.registrarCorte(await permiso())
    expect(segundo).toMatchObject({ documentos: 1, cobrado: 7, pendiente: 7 })
    expect(segundo.desde).toBe(corte!.cerradoEn)
    // After a restart the cuts are the same, and so is the period.
    const reabierto = new ServicioCaja()
    await expect.poll(() => reabierto.cargada).toBe(true)
    expect(reabierto.cortes).toEqual([segundo, corte])
    expect(reabierto.resumen(new Date()).cobrado).toBe(0)
  })

  it('takes expenses of the categories that the shop has in its account', async () => {
    const servicio = buscar('ServicioCaja')
    const pagar = () => servicio.registrarGasto({ monto: 20, categoria: 'Garrafones', concepto: '' })
    await expect(pagar()).rejects.toThrow('Elige una categoría de gasto')
    runInAction(() => {
      buscar('EstadoSesion').token = 'uno'
    })
    const nube = vi.spyOn(ClienteApi.prototype, 'get')
    nube.mockResolvedValue({ items: [' Garrafones ', 'Hielo', '', 7, 'x'.repeat(41)] })
    await servicio.leerCategorias()
    expect(servicio.categorias.slice(-3)).toEqual(['Otros', 'Garrafones', '7'])
    await pagar()
    nube.mockRejectedValue(new Error('no line'))
    await servicio.leerCategorias()
    expect(servicio.categorias).toContain('Garrafones')
    vi.restoreAllMocks()
  })

  it('money given back for a sale of an earlier cut leaves the drawer of today', async () => {
    const servicio = buscar('ServicioCaja')
    await vender(new Date(Date.now() - 1000), 80)
    const [venta] = buscar('ListaVentas').todos
    expect(servicio.devolucionPor(venta!)).toBeUndefined()
    await servicio.registrarCorte(await permiso())
    const devolucion = servicio.devolucionPor(venta!)!
    await guardarEnEquipo(tx => tx.guardar('caja_mov_local', devolucion))
    await expect.poll(() => ahora()).toMatchObject({ gastos: 80, saldo: -80 })
  })
})

it('the cut is on paper to the cent', async () => {
  const corte = leerCorteCaja({
    idUuid: nuevoUuid(),
    folio: 57,
    fecha: '2026-03-05',
    cerradoEn: '2026-03-05T18:05:00',
    nombreUsuarioCierre: 'Ana Ruiz',
    documentos: 3,
    ...{
      contado: 1250.5,
      totalCredito: 60,
      cobrado: 1250.5,
      efectivo: 1000.25,
      tarjeta: 250.25,
      pendiente: 1000.25,
    },
    porUsuario: [{ idUsuario: '7', nombre: 'Lupita', documentos: 3, cobrado: 1250.5 }, 1],
  })
  const [pagina] = await leerPdf(await pdfCorte(corte))
  for (const texto of [
    'C-57',
    '2026-03-05 6:05 p. m.',
    'Ana Ruiz',
    'Con tarjeta  $250.25',
    'A entregar (efectivo)  $1,000.25',
    'Lupita  3',
  ])
    expect(pagina!.texto).toContain(texto)
})
