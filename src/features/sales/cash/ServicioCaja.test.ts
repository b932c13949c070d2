/*
 * Takes the drawer through sales, expenses, deliveries, cancellations and cuts on a test database,
 * and compares its figures after each step. Before each test the base, the session and the
 * services are made anew, with the clock standing at eight in the morning. The short helpers act
 * through the registered services, `son` moves the clock, and `caja` reads the totals of that
 * moment. `reabrir` puts a new `ServicioCaja` in the place of the old one, so a test can tell what
 * was stored from what was just in memory. The last tests read the printed cut and upgrade an
 * older database file.
 */
import { runInAction } from 'mobx'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { movimientoDesdeFila } from '#business/drawer/MovimientoCaja'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { DE_COPIA, exigirBase } from '#data/database/BaseLocal'
import { esquema, esquemaDe } from '#data/database/esquema'
import { nuevoUuid } from '#data/database/ids'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { redondear2 } from '#data/database/valores'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { CambiosEnTransaccion } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { documentoLocal, guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { leerPdf } from '#features/documents/pruebas'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { cancelarVenta } from '../changes/cancelarVenta'
import { ListaVentas } from '../ListaVentas'
import { ServicioVentas } from '../ServicioVentas'
import { documentoAFilaLocal } from '../ventaGuardada'
import { avisarCajaDeCopia } from './avisarCajaDeCopia'
import { avisarCajaNueva } from './avisarCajaNueva'
import { leerCorteCaja } from './CorteCaja'
import { obtenerCierres } from './ListaCierres'
import { pdfCorte } from './pdfCorte'
import { pdfTicketCorte } from './pdfTicketCorte'
import { pago, vender } from './pruebas'
import { recordatorioCorte } from './recordatorioCorte'
import { renglonesCaja, renglonesCajon } from './renglonesCaja'
import { resumirCaja } from './resumirCaja'
import { ServicioCaja } from './ServicioCaja'

/**
 * Months count from 0, so this is 5 March 2025, in local time; `hoy(9, 30)` is half past nine.
 */
const hoy = (hora: number, minuto = 0) => new Date(2025, 2, 5, hora, minuto)
const ayer = new Date(2025, 2, 4, 20)
/**
 * Stands for a permission that was granted: nobody is asked, and just the type tells it from any
 * other object.
 */
const permiso = <C extends string>() => ({}) as Permiso<C>

/**
 * The default is worked out at each call, so it follows the clock that `son` has set.
 */
const caja = (ahora = new Date()) => buscar('ServicioCaja').resumen(ahora)
/**
 * `mas` comes last and adds what few tests need: a `uuid` for saving again, `conReserva` or
 * `deAntes`.
 */
const entregar = (montoEntregado: number, montoReserva = 0, mas = {}) =>
  buscar('ServicioCaja').registrarEntrega({
    montoEntregado,
    montoReserva,
    detalleReserva: '',
    observaciones: '',
    ...mas,
  })
const gastar = (monto: number) =>
  buscar('ServicioCaja').registrarGasto({ monto, categoria: 'Hielo', concepto: '' })
/** As the cloud, and all that adds expenses up, has them. */
async function gastosDeNube(): Promise<number[]> {
  // Each row of the outbox holds the changes of one operation as JSON. Read in the order of `id`,
  // an expense that was taken back shows as two amounts, not as one that is gone.
  const filas = await exigirBase().consultar<{ payloadJson: string }>(
    'SELECT payloadJson FROM outbox ORDER BY id',
  )
  return filas
    .flatMap(({ payloadJson }): CambioFila[] => JSON.parse(payloadJson).filas)
    .flatMap(({ tabla, campos }) => (tabla === 'movimientos_caja' ? Number(campos.monto) : []))
}
const cortar = () => buscar('ServicioCaja').registrarCorte(permiso())
const son = (fecha: Date) => vi.setSystemTime(fecha)

/** The program is started again. */
async function reabrir() {
  // The former instance still has its figures in memory; the new one must find them in the base.
  // Without waiting for `lectura` a test would compare a drawer that is still being read.
  const servicio = registrar('ServicioCaja', new ServicioCaja())
  await servicio.lectura
  return servicio
}

beforeEach(async () => {
  await abrirBaseDePrueba()
  // Just `Date` stands still. Timers go on, as several tests wait with `setTimeout` or
  // `vi.waitFor`.
  vi.useFakeTimers({ toFake: ['Date'] })
  son(hoy(8))
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  await registrar('ListaVentas', new ListaVentas()).carga
  registrar('ServicioVentas', new ServicioVentas())
  await reabrir()
})
afterEach(() => vi.useRealTimers())

it('a cut that was saved is made, though its date could not be noted among the settings', async () => {
  await vender(100)
  // Fails the one write to the settings that follows the cut. The cut is in the base by then, so
  // it has to be reported as made, and its 100 open the next period as `anterior`.
  vi.spyOn(buscar('PreferenciasApp'), 'cambiar').mockRejectedValueOnce(new Error('disco lleno'))
  expect(await cortar()).toMatchObject({ folio: 1, cobrado: 100 })
  expect(caja()).toMatchObject({ cobrado: 0, anterior: 100 })
})

it('what is in the drawer is handed over once, and a delivery is taken back once, also by an impatient press', async () => {
  await vender(1000)
  // Neither waits for the other. The second must be checked against what the first has left, which
  // is nothing, and not against the 1,000 that both saw when they began.
  const entregas = await Promise.allSettled([entregar(1000), entregar(1000)])
  expect(entregas.map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
  expect(caja().pendiente).toBe(0)
  const entrega = buscar('ServicioCaja').movimientos.find(({ tipo }) => tipo === 'entrega')!
  // The second call is no error, but changes nothing: counted twice, it would leave 2,000 in the
  // drawer.
  await Promise.all([1, 2].map(() => buscar('ServicioCaja').anular(entrega)))
  expect(caja().pendiente).toBe(1000)
})

it('shows the sales of today, and all cash that nobody has handed over', async () => {
  son(ayer)
  await vender(1000)
  son(hoy(9))
  await vender(100)
  await vender(60, '')
  await vender(300, 'TARJETA_CREDITO')
  const parte = (tipoCobro: string, monto: number) => ({ formaPagoSat: '', tipoCobro, monto })
  const partes = [parte('EFECTIVO', 20), parte('TARJETA_DEBITO', 30)]
  await vender(50, { ...pago('MIXTO'), partes })
  await cancelarVenta(await vender(500), permiso())
  // Four sales count, as the one of 500 was cancelled. Paid at once are 100, 300 and the 50 in two
  // parts, which makes 450; the 60 are credit. Cash is 100 + 20, cards 300 + 30. The 1,000 of
  // yesterday stay out of today's sales but are still in the drawer: 1,000 + 120 to hand over.
  const esperado = {
    documentos: 4,
    contado: 450,
    credito: 60,
    cobrado: 450,
    efectivo: 120,
    tarjeta: 330,
    anterior: 1000,
    pendiente: 1120,
  }
  expect(caja()).toMatchObject(esperado)
  // Home shows it before anybody has read the sales.
  const lista = buscar('ListaVentas')
  // With no list in the registry, the new drawer has to get the same figures from what it stored
  // itself.
  registrar('ListaVentas', undefined as never)
  expect((await reabrir()).resumen(new Date())).toMatchObject(esperado)
  registrar('ListaVentas', lista)
})

it('follows the common setting until the first cut here, which holds over midnight', async () => {
  son(ayer)
  await vender(10)
  const preferencias = buscar('PreferenciasApp')
  await preferencias.cambiar({ ultimoCorteIso: isoLocal(hoy(10)) })
  son(hoy(9))
  await vender(100)
  son(hoy(11))
  await vender(200)
  // The setting puts the start at ten, so the 100 sold at nine are out and the 200 sold at eleven
  // are in.
  expect([caja().cobrado, buscar('ServicioCaja').desde(hoy(11))]).toEqual([200, hoy(10)])
  await cortar()
  await vender(7)
  await preferencias.cambiar({ corteModo: 'diario' })
  son(new Date(2025, 2, 6, 9))
  await vender(1)
  // 7 sold after the cut and 1 on the next day. Once the till has a cut of its own, midnight
  // doesn't begin a new period, not even where the shop cuts daily.
  expect(caja().cobrado).toBe(8)
})

it('what nobody handed over is still there after midnight and in the first cut', async () => {
  let hora = 12
  // One step an hour, as the order decides who pays: the expense of 30 comes before the reserve
  // and is paid from the cash, the one of 20 comes after it and leaves 80 of the 100.
  for (const paso of [() => vender(1000), () => gastar(30), () => entregar(500, 100), () => gastar(20)]) {
    son(new Date(2025, 1, 27, hora++))
    await paso()
  }
  son(ayer)
  const venta = await vender(300)
  // The first day leaves 1000 - 30 - 500 - 100 = 370 free and 80 reserved. Yesterday's 300 make
  // that 670 to hand over, and `anterior` is both together, 750.
  const quedo = { anterior: 750, pendiente: 670, reserva: 80 }
  son(hoy(9))
  const { total, personas } = buscar('ServicioCaja').cuentas(new Date())
  expect(total).toMatchObject({ documentos: 0, cobrado: 0, ...quedo })
  expect((await reabrir()).cuentas(new Date())).toMatchObject({ total, personas })
  await vender(50)
  await cancelarVenta(venta, permiso())
  const corte = await cortar()
  // The sale of 300 was yesterday's, so giving it back lowers today's cash and leaves `anterior`
  // alone: 750 + 50 - 300 - 80 = 420. The next period then opens with 420 + 80 = 500.
  expect(corte).toMatchObject({ cobrado: 50, anterior: 750, devoluciones: 300, pendiente: 420, reserva: 80 })
  expect((await reabrir()).resumen(new Date())).toMatchObject({ anterior: 500, pendiente: 420, reserva: 80 })
})

it('each start goes on from what earlier days left, also where the clock had gone back to one of them', async () => {
  // Each reading is a new start of the program, so whatever a start carries over is put to the
  // test each time.
  const anterior = async () => (await reabrir()).resumen(new Date()).anterior
  const anteayer = new Date(2025, 2, 3, 12)
  son(anteayer)
  await vender(100)
  son(ayer)
  expect(await anterior()).toBe(100)
  await vender(10)
  await entregar(30)
  son(hoy(9))
  // 100 + 10 - 30. Asked twice, because a second start on the same day must not add the earlier
  // days again.
  expect([await anterior(), await anterior()]).toEqual([80, 80])
  son(anteayer)
  await vender(7)
  son(hoy(10))
  // The 7 were sold with the clock back on a day that had been carried over already. They still
  // have to be found: 80 + 7.
  expect(await anterior()).toBe(87)
})

it('reminds of the cut that the owner wants each day, where there is money to count', async () => {
  // The hour is handed in, so the evening can be asked about while the clock stands at eleven in
  // the morning.
  const debidos = async (hora: Date) => (await recordatorioCorte(hora)).map(({ titulo }) => titulo)
  son(hoy(11))
  await buscar('PreferenciasApp').cambiar({ corteModo: 'diario' })
  expect(await debidos(hoy(21))).toEqual([])
  await vender(100)
  expect(await debidos(hoy(21))).toEqual(['Corte diario pendiente'])
  await cortar()
  expect(await debidos(hoy(21))).toEqual([])
})

it('tells a seller what he took himself, whatever names him', async () => {
  const sesion = buscar('EstadoSesion')
  const lupita = { idUsuario: -1, usuario: 'lupita', rol: 'VENDEDOR' }
  await vender(1000)
  sesion.activarUsuarioLocal({ ...lupita, nombreCompleto: 'Lupita' })
  await vender(100)
  await entregar(80)
  const servicio = buscar('ServicioCaja')
  // Asked without the full name, which the session had: the user name is enough to find what is
  // hers. Of her 100 she handed over 80.
  expect(servicio.resumen(new Date(), lupita)).toMatchObject({ documentos: 1, cobrado: 100, pendiente: 20 })
  // Her delivery comes off her own share; the 1,000 that the owner took stay whole.
  expect(servicio.cuentas(new Date()).personas.map(({ nombre, pendiente }) => [nombre, pendiente])).toEqual([
    ['Dueño', 1000],
    ['Lupita', 20],
  ])
})

it('knows the owner again once he has an account, and nobody else by his session', async () => {
  // Laid out like a JWT, whose claims are in the middle part, in base64. The other two parts are
  // left empty.
  const token = `.${btoa(JSON.stringify({ rol: 'dueno' }))}.`
  await vender(100)
  buscar('EstadoSesion').abrirSesionNube(token, {
    idUsuario: 9,
    usuario: 'juan@x.mx',
    nombreCompleto: 'Juan',
    rol: 'ADMINISTRADOR',
  })
  await vender(20)
  const lupita = { idUsuario: -1, usuario: 'lupita', nombreCompleto: 'Lupita', rol: 'VENDEDOR' }
  buscar('EstadoSesion').activarUsuarioLocal(lupita, token)
  await vender(3)
  // The 100 sold before the account and the 20 sold with it are one person's, under the newer
  // name. Lupita works with the same token and still has her own line: the token alone doesn't
  // make her the owner.
  expect(
    buscar('ServicioCaja')
      .cuentas(new Date())
      .personas.map(({ nombre, pendiente }) => [nombre, pendiente]),
  ).toEqual([
    ['Juan', 120],
    ['Lupita', 3],
  ])
})

it('what another station took is in its own drawer', async () => {
  // Written among the facts that came by sync, and not sold through `vender`: the list of sales
  // has to show it, while the drawer must not count it.
  const fila = { id: nuevoUuid(), folio: 'B-1', estado: 'cerrada', total: 500, fecha_venta: isoUtc(hoy(9)) }
  await guardarEnEquipo(tx =>
    tx.guardar('sync_hecho', { tabla: 'ventas', id: fila.id, json: JSON.stringify(fila), updatedAt: '' }),
  )
  expect(buscar('ListaVentas').todos).toHaveLength(1)
  expect(caja()).toMatchObject({ documentos: 0, cobrado: 0 })
})

it('says once that a till which was set up anew has its sales, but not their money', async () => {
  const deOtra = (hora: number) => {
    const fila = {
      id: nuevoUuid(),
      folio: 'B-1',
      estado: 'cerrada',
      total: 500,
      fecha_venta: isoUtc(hoy(hora)),
    }
    return guardarEnEquipo(tx =>
      tx.guardar('sync_hecho', { tabla: 'ventas', id: fila.id, json: JSON.stringify(fila), updatedAt: '' }),
    )
  }
  // Now is ten o'clock. A sale of eleven is later than the set-up and says nothing; one of seven
  // shows that there was business before; the one of six would show it too, but it has been said
  // by then.
  son(hoy(10))
  // What another till sells from now on was never in this drawer.
  for (const [hora, espera] of [
    [11, undefined],
    [7, 'Esta caja empieza en $0.00'],
    [6, undefined],
  ] as const) {
    // Emptied first, or the banner of the round before would pass for an answer in this one.
    avisos.vaciar()
    const soltar = avisarCajaNueva()
    await deOtra(hora)
    // A banner that should come can be waited for. That none comes can't, so the other rounds give
    // it 50 ms to turn up.
    await (espera
      ? vi.waitFor(() => expect(avisos.banner?.titulo).toBe(espera))
      : new Promise(seguir => setTimeout(seguir, 50)))
    expect(avisos.banner?.titulo).toBe(espera)
    soltar()
  }
})

it('says how much is missing where this till’s data have gone back to a copy, and its sales came from the cloud', async () => {
  son(ayer)
  await vender(10)
  son(hoy(10))
  await vender(116)
  const origenActual = { origenEquipoId: 'esta' }
  // Gives the till its own id, by which the rows from the cloud below are told apart into those of
  // `esta` and those of `otra`.
  registrar('ServicioRedLocal', { config: { modo: 'nubeDirecto' }, origenActual } as never)
  registrar('ServicioSincronizacion', { alDia: true } as never)
  const deNube = (total: number, equipo: string, mas = {}) => ({
    id: nuevoUuid(),
    folio: 'A',
    estado: 'cerrada',
    forma_pago: 'efectivo',
    fecha_venta: isoUtc(hoy(9)),
    total,
    origen_equipo_id: equipo,
    ...mas,
  })
  await guardarEnEquipo(tx => {
    tx.guardar('sync_estado', { clave: DE_COPIA, valor: '1' })
    const filas = [
      ...[deNube(116, 'esta'), deNube(116.5, 'esta'), deNube(50, 'esta', { forma_pago: 'tarjeta' })],
      ...[deNube(70, 'esta', { estado: 'cancelada' }), deNube(900, 'otra')],
      // After the copy was made, and long before: that one was never in this drawer.
      deNube(200, 'esta', { fecha_venta: isoUtc(new Date(2025, 2, 4, 21)) }),
      deNube(800, 'esta', { fecha_venta: isoUtc(new Date(2025, 2, 4, 9)) }),
    ]
    for (const fila of filas)
      tx.guardar('sync_hecho', { tabla: 'ventas', id: fila.id, json: JSON.stringify(fila), updatedAt: '' })
    // Of the three payments made from this, one counts: in cash and taken by this till.
    const abono = (forma_pago: string, equipo: string, fecha = hoy(9)) => ({
      id: nuevoUuid(),
      tipo: 'abono',
      monto: 40,
      fecha_abono: isoUtc(fecha),
      forma_pago,
      origen_equipo_id: equipo,
    })
    for (const fila of [abono('efectivo', 'esta'), abono('tarjeta', 'esta'), abono('efectivo', 'otra')])
      tx.guardar('sync_hecho', { tabla: 'abonos', id: fila.id, json: JSON.stringify(fila), updatedAt: '' })
    // What a producer was paid: this till has told the cloud, which has booked it by itself, too.
    const pagado = { tipo: 'salida', monto: 30, fecha_movimiento: isoUtc(hoy(9)), origen_equipo_id: 'esta' }
    for (const fila of [
      { categoria: 'Consignación', id_registro: nuevoUuid() },
      { categoria: 'consignacion' },
    ]) {
      // The same 30, paid out once but noted twice, under two spellings of the category and with
      // an `id_registro` in just one of them. It may come off the cash only once.
      const json = JSON.stringify({ ...pagado, ...fila })
      tx.guardar('sync_hecho', { tabla: 'movimientos_caja', id: nuevoUuid(), json, updatedAt: '' })
    }
  })
  const diceUnaVez = async (titulo: string) => {
    // The first watch must speak and the second, with the same data, be silent. Each gets its 100
    // ms, and ends before the next begins.
    for (const esperado of [titulo, undefined]) {
      avisos.vaciar()
      const soltar = avisarCajaDeCopia()
      await new Promise(seguir => setTimeout(seguir, 100))
      expect(avisos.banner?.titulo).toBe(esperado)
      soltar()
    }
  }
  // Cash sales of this till make 116 + 116.50 + 200, the payment adds 40 and the 30 paid out come
  // off: 442.50. The cloud's 116 isn't the local sale of the same amount, which was made at
  // another hour. Cards, the cancelled sale, the other till and the 800 from before the copy stay
  // out.
  await diceUnaVez('En la caja hay $442.50 más de lo que dice')

  // A cut that was made after the copy has counted all that, and left 40 of it; 20 were handed over since.
  const cierres = obtenerCierres()
  const corte = { cerradoEn: isoLocal(hoy(9, 30)), pendiente: 40 }
  const deAqui = { equipo: 'esta', fecha: hoy(9, 30) }
  await cierres.guardar(cierres.nuevo({ ...deAqui, tipo: 'corte', corte: JSON.stringify(corte) }))
  await cierres.guardar(cierres.nuevo({ ...deAqui, tipo: 'entrega', fecha: hoy(9, 40), monto: 20 }))
  // Set once more, as the notice has been given for the copy above and would stay silent.
  await guardarEnEquipo(tx => tx.guardar('sync_estado', { clave: DE_COPIA, valor: '1' }))
  // The cut left 40 and 20 were handed over, so 20 remain, and the 116 sold at ten come on top:
  // 136. The till itself says 126, since it still counts the 10 of yesterday, which were already
  // in that cut.
  await diceUnaVez('En la caja hay $10.00 más de lo que dice')
})

describe('a day and its cuts', () => {
  it('hands over no more than there is, and pays expenses out of the reserve first', async () => {
    await vender(1000)
    await gastar(100)
    expect(caja()).toMatchObject({ gastos: 100, pendiente: 900 })
    // What is set aside leaves the free cash just like what is handed over: 700 + 200.02 is two
    // cents more than the 900 there are.
    await expect(entregar(700, 200.02)).rejects.toThrow('puedes entregar hasta $900.00')
    await expect(entregar(0)).rejects.toThrow('Escribe cuánto entregas')
    await entregar(700, 200, { detalleReserva: 'Gasolina', observaciones: 'A Luis' })
    expect(caja()).toMatchObject({ entregado: 700, reserva: 200, pendiente: 0 })
    await obtenerCierres().carga
    expect(obtenerCierres().todos).toMatchObject([{ monto: 700, reserva: 200, nota: 'Gasolina · A Luis' }])
    await gastar(50)
    // The 50 come out of the reserve, so what is to be handed over doesn't move.
    expect(caja()).toMatchObject({ gastos: 150, reserva: 150, pendiente: 0 })
    await gastar(170)
    // The reserve pays 150 of the 170. The other 20 come from a drawer with nothing free, and the
    // total shows them as missing instead of stopping at zero.
    expect(caja()).toMatchObject({ reserva: 0, pendiente: -20 })
    await expect(gastar(0)).rejects.toThrow('mayor que cero')
  })

  it('hands over what expenses left of the reserve, also after a cut, but only if that is meant', async () => {
    await vender(1000)
    await entregar(800, 200)
    await gastar(50)
    await cortar()
    await vender(30)
    // The reserve has 150 left and the new sale brought 30. Without `conReserva` just the 30 can
    // be taken, with it all 180.
    await expect(entregar(180)).rejects.toThrow('puedes entregar hasta $30.00')
    await expect(entregar(180.02, 0, { conReserva: true })).rejects.toThrow('puedes entregar hasta $180.00')
    const uuid = nuevoUuid()
    // Pressed twice.
    for (const _ of [1, 2]) await entregar(130, 0, { conReserva: true, uuid })
    // The free 30 go first and the reserve gives the other 100, which leaves it 50. The second
    // press has the same `uuid` and adds nothing.
    expect(caja()).toMatchObject({ entregado: 130, reserva: 50, pendiente: 0 })
    // The lines that the screen shows, with their signs, must come to the same as `pendiente`.
    // Rounded, as adding decimals can leave a tiny rest.
    expect(redondear2(renglonesCajon(caja()).reduce((suma, { monto }) => suma + monto, 0))).toBe(0)
    const servicio = buscar('ServicioCaja')
    await servicio.anular(servicio.movimientos.find(({ idUuid }) => idUuid === uuid)!)
    expect(caja()).toMatchObject({ entregado: 0, reserva: 150, pendiente: 30 })
  })

  it('an expense or a delivery that was typed wrong is taken back, as if it had never been', async () => {
    const servicio = buscar('ServicioCaja')
    const anular = async (tipo: string) => {
      const movimiento = servicio.movimientos.find(uno => uno.tipo === tipo)!
      // Pressed twice.
      for (const _ of [1, 2]) await servicio.anular(movimiento)
      return movimiento
    }
    buscar('EstadoSesion').activarUsuarioLocal({
      idUsuario: -1,
      usuario: 'lupita',
      nombreCompleto: 'Lupita',
      rol: 'VENDEDOR',
    })
    await vender(1000)
    buscar('EstadoSesion').activarUsuarioLocal()
    const antes = servicio.cuentas(new Date())
    await gastar(800)
    expect(caja()).toMatchObject({ gastos: 800, pendiente: 200 })
    const gasto = await anular('salida')
    // 1,500 and a reserve of 100 are 600 more than the 1,000 there are. `deAntes` books those 600
    // as money that came in, so the drawer ends at zero and not below.
    await entregar(1500, 100, { deAntes: true })
    expect(caja()).toMatchObject({ entradas: 600, entregado: 1500, pendiente: 0 })
    await anular('entrega')
    // Compared both in memory and after a new start: the undoing has to be stored, too.
    for (const caja of [servicio, await reabrir()]) {
      const { total, personas } = caja.cuentas(new Date())
      expect({ total, personas }).toEqual({ total: antes.total, personas: antes.personas })
    }
    // Nothing is deleted from what goes to the cloud; a second line with the opposite sign cancels
    // the first. Two presses made one such line.
    expect(await gastosDeNube()).toEqual([800, -800])
    await cortar()
    // The cut has counted its movements, and changing one afterwards would make it disagree with
    // its own figures.
    await expect(buscar('ServicioCaja').anular(gasto)).rejects.toThrow('Ya está en un corte')
  })

  it('what a cut leaves opens the next period, until it is handed over', async () => {
    await vender(3767.7)
    await gastar(80)
    await entregar(1000)
    const primero = await cortar()
    // 3767.70 - 80 - 1000. The expense lowers the cash, but not `contado`, which is what was sold.
    expect(primero).toMatchObject({ folio: 1, contado: 3767.7, pendiente: 2687.7 })
    expect(caja()).toMatchObject({ documentos: 0, cobrado: 0, anterior: 2687.7, pendiente: 2687.7 })
    await expect(entregar(2687.72)).rejects.toThrow('puedes entregar hasta $2,687.70')
    await vender(211.6)
    // 2687.70 left by the cut and 211.60 sold since, read from the base by a new start.
    expect((await reabrir()).resumen(new Date()).pendiente).toBe(2899.3)
    await entregar(2687.7)
    expect(caja()).toMatchObject({ cobrado: 211.6, entregado: 2687.7, pendiente: 211.6 })
    expect(await cortar()).toMatchObject({ folio: 2, cobrado: 211.6, anterior: 2687.7, pendiente: 211.6 })
    // Newest first, so the first cut is now the second. The delivery of its money belongs to the
    // next period and hasn't changed it.
    expect(buscar('ServicioCaja').cortes[1]).toEqual(primero)
  })

  it('a cut holds what the screens showed, and is made once', async () => {
    await vender(100.1)
    await vender(60, '')
    await entregar(40.05)
    // Taken before the cut, which empties the period it is compared with.
    const antes = buscar('ServicioCaja').cuentas(new Date())
    // Both start at once. Had the second gone through, there would be an empty cut behind the real
    // one.
    const [primero, otro] = await Promise.allSettled([cortar(), cortar()])
    expect([primero.status, otro.status]).toEqual(['fulfilled', 'rejected'])
    const [corte] = buscar('ServicioCaja').cortes
    expect(renglonesCaja(corte!)).toEqual(renglonesCaja(antes.total))
    // 100.10 - 40.05 is the cash left. `totalImporte` has the credit sale in it as well, `cobrado`
    // doesn't.
    expect(corte).toMatchObject({ documentos: 2, cobrado: 100.1, pendiente: 60.05, totalImporte: 160.1 })
    expect(corte!.porUsuario).toMatchObject(antes.personas)
    const reabierto = await reabrir()
    // The cut comes back the same, while its movements aren't read again: the drawer keeps those
    // of the open period.
    expect([reabierto.cortes, reabierto.movimientos]).toEqual([[corte], []])
  })

  it('counts what was sold with a clock that had stood still', async () => {
    await cortar()
    // Years before the cut that was just made. By its date the sale would belong to a period that
    // is closed, and its money would be in no cut at all.
    son(new Date(2010, 0, 1))
    await vender(50)
    expect((await reabrir()).resumen(new Date()).cobrado).toBe(50)
    son(hoy(20))
    expect(await cortar()).toMatchObject({ cobrado: 50, pendiente: 50 })
  })

  it('money given back for a sale of an earlier cut is a movement of today', async () => {
    const [venta, conTarjeta] = [await vender(80), await vender(30, 'TARJETA_DEBITO')]
    const corte = await cortar()
    await cancelarVenta(venta, permiso())
    await cancelarVenta(conTarjeta, permiso())
    // The 80 that the cut left are given back out of the drawer, which brings it to zero. The 30
    // go back by the bank and don't touch the cash, and neither of them is an expense or a
    // negative sale.
    expect(caja()).toMatchObject({
      contado: 0,
      gastos: 0,
      devoluciones: 80,
      devueltoBanco: 30,
      pendiente: 0,
    })
    expect(buscar('ServicioCaja').cortes).toEqual([corte])
  })

  it('before the first cut, money of other days is handed over without spoiling today', async () => {
    await vender(18.5)
    await expect(entregar(2687.7)).rejects.toThrow('puedes entregar hasta $18.50')
    // 18.50 were sold here and the rest is from before the till kept count. With `deAntes` the
    // difference is let in, so today's figures don't go below zero.
    await entregar(2687.7, 0, { deAntes: true })
    expect(caja().pendiente).toBe(0)
    await cortar()
    // With nothing in the drawer, 5 are still accepted, and they don't eat into the 10 sold next:
    // the limit named below is the full $10.00. By then `deAntes` doesn't lift it any more.
    await expect(entregar(5)).resolves.toBeUndefined()
    await vender(10)
    await expect(entregar(11, 0, { deAntes: true })).rejects.toThrow('puedes entregar hasta $10.00')
  })

  it('notes once what is saved again, and says so where its amount was changed since', async () => {
    await vender(100)
    // The `uuid` tells a repeated save from a new one. The same amounts pass silently and are
    // booked once; another amount under the same `uuid` is refused, as it would otherwise seem
    // saved.
    const [gasto, entrega] = [nuevoUuid(), nuevoUuid()]
    const pagar = (monto: number) =>
      buscar('ServicioCaja').registrarGasto({ monto, categoria: 'Hielo', concepto: '', uuid: gasto })
    await pagar(20)
    await pagar(20)
    await expect(pagar(30)).rejects.toThrow('ya se había guardado')
    await entregar(50, 10, { uuid: entrega })
    await entregar(50, 10, { uuid: entrega })
    await expect(entregar(60, 10, { uuid: entrega })).rejects.toThrow('ya se había guardado')
    // 100 - 20 - 50 - 10: each of the repeated saves counted once.
    expect(caja()).toMatchObject({ gastos: 20, entregado: 50, reserva: 10, pendiente: 20 })
  })

  it('takes expenses of the categories that the shop has in its account', async () => {
    const servicio = buscar('ServicioCaja')
    const pagar = () => servicio.registrarGasto({ monto: 20, categoria: 'Garrafones', concepto: '' })
    await expect(pagar()).rejects.toThrow('Elige una categoría de gasto')
    // MobX state is changed within an action; with a token the session counts as connected to an
    // account.
    runInAction(() => {
      buscar('EstadoSesion').token = 'uno'
    })
    const nube = vi.spyOn(ClienteApi.prototype, 'get')
    // The cloud also tells under which names money was given back.
    nube.mockResolvedValue({ items: [' Garrafones ', 'Hielo', '', 7, 'x'.repeat(41), 'Saldo a favor'] })
    await servicio.leerCategorias()
    // Names are trimmed and the 7 becomes text. "Hielo" isn't added after the till's own
    // categories, and the empty name, the one of 41 characters and "Saldo a favor" are left out.
    expect(servicio.categorias.slice(-3)).toEqual(['Otros', 'Garrafones', '7'])
    await pagar()
    nube.mockRejectedValue(new Error('no line'))
    await servicio.leerCategorias()
    // A reading that failed leaves the categories of the last good one, so the till can go on
    // booking without a connection.
    expect(servicio.categorias).toContain('Garrafones')
    vi.restoreAllMocks()
  })
})

it('the cut is on paper to the cent', async () => {
  // The figures needn't agree with each other: the paper has to print what the cut holds, without
  // working it out again. The stray 1 among the users checks that a damaged entry doesn't keep the
  // cut from being read.
  const corte = leerCorteCaja({
    idUuid: nuevoUuid(),
    folio: 57,
    fecha: '2026-03-05',
    cerradoEn: '2026-03-05T18:05:00',
    nombreUsuarioCierre: 'Ana Ruiz',
    documentos: 3,
    contado: 1250.5,
    totalCredito: 60,
    cobrado: 1250.5,
    efectivo: 1000.25,
    tarjeta: 250.25,
    anterior: 99.5,
    devoluciones: 12,
    pendiente: 1000.25,
    porUsuario: [{ idUsuario: '7', nombre: 'Lupita', documentos: 3, cobrado: 1250.5 }, 1],
  })
  const [pagina] = await leerPdf(await pdfCorte(corte))
  for (const texto of [
    'C-57',
    '2026-03-05 6:05 p. m.',
    'Ana Ruiz',
    'Crédito  $60.00',
    'Con tarjeta  $250.25',
    'Ya había en la caja  $99.50',
    'Devoluciones  -$12.00',
    'A entregar (efectivo)  $1,000.25',
    'Lupita  3',
  ])
    expect(pagina!.texto).toContain(texto)

  // All of it has to fit on a single page, so `otras` stays empty.
  const [ticket, ...otras] = await leerPdf(await pdfTicketCorte(corte))
  expect([Math.round(ticket!.ancho), otras]).toEqual([162, []])
  for (const texto of ['C-57', 'Ana Ruiz', 'A entregar (efectivo)  $1,000.25', 'Lupita · 3 documentos'])
    expect(ticket!.texto).toContain(texto)
})

it('goes on with the open period of a file from before movements were kept', async () => {
  // SQLite asks the clock itself.
  vi.useRealTimers()
  const { bases } = await plataformaDePrueba()
  // Made with the tables of an older schema, and filled as they were then: sales and payments, but
  // no movements of the drawer.
  const vieja = await bases.abrir('tienda.db', esquemaDe(24))
  const parte = (tipoCobro: string, monto: number) => ({ formaPagoSat: '', tipoCobro, monto })
  const partes = [parte('EFECTIVO', 20), parte('TARJETA_DEBITO', 30), parte('DEPOSITO', 1)]
  const tx = new CambiosEnTransaccion()
  const venta = (total: number, formaPago: string, campos = {}) => {
    const json = { idUuid: nuevoUuid(), folio: 'A', tipoDocumento: 'VENTA', estadoDocumento: 'CERRADA' }
    const documento = leerDocumentoVenta({ ...json, total, formaPago, usuarioCreador: 'ana', ...campos })
    tx.guardar('venta_local', documentoAFilaLocal({ ...documento, fechaDocumento: new Date() }))
  }
  venta(100, 'CONTADO')
  venta(7, 'TARJETA')
  venta(51, 'MIXTO', { partes })
  venta(60, 'CREDITO')
  venta(1000, 'CONTADO', { estadoDocumento: 'CANCELADA' })
  for (const [metodoPago, montoAbono] of [
    ['TRANSFERENCIA', 4],
    ['EFECTIVO', 5],
    ['SALDO_FAVOR', 500],
  ])
    tx.guardar(
      'abono_local',
      documentoLocal('venta.abono', nuevoUuid(), '', { body: { metodoPago, montoAbono } }),
    )
  await vieja.transaccion(tx.sentencias)
  // Closed before it is opened with the current schema, as it is that second opening which
  // upgrades the file.
  await vieja.cerrar()

  const base = await bases.abrir('tienda.db', esquema)
  // Rows without a cut are the open period, which the upgrade has to build from the sales and
  // payments.
  const filas = await base.consultar('SELECT * FROM caja_mov_local WHERE corte IS NULL')
  // Cash is 100 + 20 + 5, cards 7 + 30, and transfers 1 + 4, since the deposit counts as one.
  // `contado` is 100 + 7 + 51 and `abonos` 4 + 5: the 500 paid from a customer's credit brought no
  // money, and the cancelled 1,000 are out.
  expect(resumirCaja(filas.map(movimientoDesdeFila)).total).toMatchObject({
    documentos: 4,
    contado: 158,
    credito: 60,
    efectivo: 125,
    tarjeta: 37,
    transferencia: 5,
    abonos: 9,
  })
})
