/*
 * Runs several tills of one simulated shop that sync late, and checks that they end up with the
 * same money. The first test does random steps at two tills and books each in a plain notebook of
 * drawers, debts, balances and notes; after a full sync every till must say what the notebook
 * says. The other tests play out single conflicts with fixed sums: double payments, reductions
 * made at two tills, and a cancellation that meets a correction. They share the helpers that open
 * tills, sell on credit to one customer and read her accounts.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { Azar } from '#bench/Azar'
import { estaAnulado, METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { esCredito, estaCancelada, type ResumenVenta } from '#business/document/DocumentoVenta'
import { type FormaPagoElegida, SIN_PAGO } from '#business/document/FormaPagoElegida'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { nuevaTienda } from './equipos'

/** `PASOS=2000 SEMILLA=3 npx vitest run saldoEnDosCajas` makes it a longer year. */
const PASOS = Number(process.env.PASOS ?? 120)
/**
 * The choices come from one sequence, so adding or moving a single draw changes the run that a
 * seed gives from there on.
 */
const azar = new Azar(Number(process.env.SEMILLA ?? 1))
/**
 * The position in this list is the till's number in the notebook: `en`, Pago.caja and cajon all
 * count by it. The names themselves go to cancelarVenta.
 */
const CAJAS = ['mostrador', 'norte'] as const
const GENTE = ['Ana', 'Beto', 'Carmen'] as const
/**
 * An empty permit that fits whatever type the operations ask for. The last test needs a name and a
 * time in it, and makes its own.
 */
const permiso = {} as never

// The random test fakes the clock; without this the tests after it would run on a date that stands
// still.
afterEach(() => vi.useRealTimers())

/**
 * Imports only when called, so nothing of these modules is loaded before a till asks for it. All
 * exports land in one flat object, where the later of two equal names wins.
 */
const traer = async () => ({
  ...(await import('#features/accounts/enCinta')),
  ...(await import('#features/accounts/saldoFavor')),
  ...(await import('#features/customers/ServicioClientes')),
  ...(await import('#features/pos/pagarConSaldoFavor')),
  ...(await import('#features/sales/registrarAbono')),
  ...(await import('#features/sales/changes/ajustarSaldo')),
  ...(await import('#features/sales/changes/anularAbono')),
  ...(await import('#features/sales/changes/cambiarFormaPago')),
  ...(await import('#features/sales/changes/cancelarVenta')),
  ...(await import('#features/sales/changes/guardarCredito')),
  ...(await import('#features/sales/history/textosHistorial')),
  ...(await import('#features/modules/exchanges/anularCambio')),
  ...(await import('#features/modules/exchanges/ListaCambios')),
  ...(await import('#features/modules/exchanges/loQueTiene')),
  ...(await import('#features/modules/exchanges/diferenciaDe')),
  ...(await import('#features/modules/exchanges/registrarCambio')),
  ...(await import('#features/reports/income/estadoResultados')),
  ...(await import('#business/document/cobros')),
  ...(await import('#data/ledger/leerLibro')),
  ...(await import('#data/ledger/revisarLibro')),
  ...(await import('#data/settings/ListaSucursales')),
  // As the page offers it; of a sale there is one of the same name.
  reembolsable: (await import('#features/accounts/saldoFavor')).porDevolver,
  registrar: (await import('#registry')).registrar,
})
const abrir = (tienda: ReturnType<typeof nuevaTienda>, nombre: string) => tienda.equipo({ nombre, traer })
type Caja = Awaited<ReturnType<typeof abrir>>

it(`${PASOS} steps at two tills that hear late of one another leave in drawers, debts, balances and papers what a notebook says`, async () => {
  // Only Date is faked, so real timers still fire and awaited work can't get stuck. Months count
  // from 0, which makes this 1 October, 8:00.
  vi.useFakeTimers({ now: new Date(2026, 9, 1, 8), toFake: ['Date'] })
  const tienda = nuevaTienda()
  const cajas: Caja[] = []
  for (const nombre of CAJAS) cajas.push(await abrir(tienda, nombre))
  // Two rounds are needed: in the first one the first till syncs before the second has sent
  // anything, and hears of it only in the next.
  const alDia = async () => {
    for (const caja of [...cajas, ...cajas]) await caja.sincronizar()
  }
  const [primera, segunda] = cajas as [Caja, Caja]
  await primera.crearArticulo('Clavo', 10)
  for (const nombreCliente of GENTE)
    await primera.obtenerServicioClientes().crearClienteLocal({ nombreCliente, creditoCliente: 500 })
  await alDia()
  // Each till needs its list of branches registered and loaded before the second one adds a branch
  // and moves there.
  for (const caja of cajas) await caja.registrar('ListaSucursales', new caja.ListaSucursales()).carga
  const sucursales = segunda.buscar('ListaSucursales')
  // From here on the second till works in a branch of its own, so the two tills also differ in
  // where their sales belong.
  const { idUuid: norte } = await sucursales.guardar(sucursales.nuevo({ nombre: 'Norte', activa: true }))
  await segunda.buscar('PreferenciasApp').cambiar({ sucursalOperativa: norte })
  await alDia()

  // The notebook: each payment with the drawer that has it.
  interface Pago {
    /**
     * Position in CAJAS of the till whose drawer took the money.
     */
    caja: number
    /**
     * Cash only; a payment by card or transfer is noted as 0, since no drawer has it.
     */
    efectivo: number
  }
  interface Nota {
    quien: string
    total: number
    fiado: boolean
    /**
     * The payment made with the sale. Its deSaldo stays as it was that day, while the note's own
     * falls when a balance payment is undone; comparar needs both.
     */
    alVender: Pago & { deSaldo: number }
    /** What of it hasn't been taken back. */
    deSaldo: number
  }
  // Holds only sales that aren't cancelled. `una` looks here too, so a note that was cancelled at
  // one till isn't picked at the other before it hears.
  const notas = new Map<string, Nota>()
  // By payment id, filled by abonar alone. Balance spent at the sale isn't in it, so look at the
  // method before looking here.
  const abonos = new Map<string, Pago>()
  const cajon = CAJAS.map(() => 0)
  const deben: Record<string, number> = Object.fromEntries(GENTE.map(nombre => [nombre, 0]))
  const aFavor: Record<string, number> = { ...deben }
  // Rounds after each sum, so that fractions such as those of 0.1 + 0.2 don't pile up over many
  // steps and spoil an exact comparison.
  const mas = <K extends string | number>(donde: Record<K, number>, que: K, monto: number) => {
    donde[que] = redondear2(donde[que] + monto)
  }
  /** Nobody changes at one till what the other has just changed without telling, nor spends a balance twice. */
  let deOtro = new Map<string, number>()
  // The first till to ask for a sale or a customer gets it until the map is replaced after a full
  // sync. Asking is already claiming, even if the step then does nothing. If till 0 asks for Ana,
  // till 1 gets false for her until then.
  const mio = (que: string, en: number) => {
    const de = deOtro.get(que) ?? en
    deOtro.set(que, de)
    return de === en
  }

  const pagar = (total: number): FormaPagoElegida => {
    const pago = { formaPagoSat: '01', terminacionTarjeta: '', folioPago: '' }
    // Three times in four, and for less than 1, all of it goes by one method.
    if (azar.entero(0, 3) || total < 1)
      return { ...pago, tipoCobro: azar.uno(['EFECTIVO', 'TARJETA_DEBITO', 'TRANSFERENCIA']) }
    // The second part is what remains, so both add up: 100 gives 33.33 in cash and 66.67 by card.
    const parte = redondear2(total / 3)
    const partes = [
      { formaPagoSat: '01', tipoCobro: 'EFECTIVO', monto: parte },
      { formaPagoSat: '28', tipoCobro: 'TARJETA_DEBITO', monto: redondear2(total - parte) },
    ]
    return { ...pago, tipoCobro: 'MIXTO', partes }
  }
  // Relies on pagar putting the cash part first.
  const enEfectivo = ({ partes, tipoCobro }: FormaPagoElegida, total: number) =>
    partes ? partes[0]!.monto : tipoCobro === 'EFECTIVO' ? total : 0
  const documento = (caja: Caja, quien: string, aCredito: boolean) => {
    const { idArticulo } = caja.articulo('Clavo')
    const precioUnitario = azar.entero(100, 9999) / 100
    const lineas = [
      {
        ...leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario }),
        cantidad: azar.entero(1, 5),
      },
    ]
    const iva = { aplicaIva: azar.entero(0, 2) > 0, tasaIva: 16 }
    // One time in three a seventh of the total is taken off: 70 comes down by 10. The discount is
    // worked out on the total with tax, if there is any.
    const rebaja = azar.entero(0, 2) ? 0 : redondear2(calcularTotales(lineas, iva).total / 7)
    return {
      uuid: nuevoUuid(),
      lineas,
      totales: calcularTotales(lineas, iva, rebaja),
      aCredito,
      idCliente: caja.cliente(quien).idCliente,
      nombreCliente: quien,
      descripcion: '',
      notas: '',
    }
  }
  // Draws from what this till knows, which may be out of date. If the other till has claimed the
  // sale drawn, no second one is tried and the step comes to nothing.
  const una = (caja: Caja, en: number, sirve: (venta: ResumenVenta) => boolean = () => true) => {
    const venta = azar.uno(
      caja.ventas.todos.filter(v => !estaCancelada(v) && notas.has(v.idUuid) && sirve(v)),
    )
    return venta && mio(venta.idUuid, en) ? venta : undefined
  }
  // The list gives summaries; payments and what the corrections need come with the loaded sale.
  const completa = async (caja: Caja, { idUuid }: { idUuid: string }) =>
    (await caja.buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  const conCambio = (caja: Caja, { idUuid }: ResumenVenta) =>
    caja.obtenerCambios().por('venta', idUuid).length > 0

  // Each task works at one till and then books by hand what it should have changed. What is read
  // from the sale for the notebook must be read before the operation changes it.
  const tareas: Record<string, (caja: Caja, en: number) => Promise<unknown>> = {
    async vender(caja, en) {
      const quien = azar.uno(GENTE)
      const fiado = azar.entero(0, 3) === 0
      const nuevo = documento(caja, quien, fiado)
      const { total } = nuevo.totales
      // A credit sale doesn't claim the customer, as it spends none of his balance. With 30 in
      // favour and a total of 100, deSaldo is 30 and resto 70.
      const deSaldo = fiado || !mio(quien, en) ? 0 : Math.min(caja.cliente(quien).saldoFavor, total)
      const resto = redondear2(total - deSaldo)
      // When the balance covers everything there is no other payment to draw, so SIN_PAGO stands
      // in for it.
      const pago = fiado
        ? undefined
        : { ...(resto ? pagar(resto) : SIN_PAGO), ...(deSaldo > 0 && { aFavor: deSaldo }) }
      const venta = await caja.buscar('ServicioVentas').crearVenta(nuevo, pago)
      const efectivo = pago ? enEfectivo(pago, resto) : 0
      notas.set(venta.idUuid, { quien, total, fiado, deSaldo, alVender: { caja: en, efectivo, deSaldo } })
      mas(cajon, en, efectivo)
      if (fiado) mas(deben, quien, total)
      if (!deSaldo) return
      // Spending the balance is a second operation after the sale, and must leave nothing pending
      // on it.
      expect((await caja.pagarConSaldoFavor(venta, true)).saldoPendiente).toBe(0)
      mas(aFavor, quien, -deSaldo)
    },
    // Claims nobody: a deposit only adds, so both tills may take one from the same customer
    // without hearing of each other.
    async depositar(caja, en) {
      const quien = azar.uno(GENTE)
      const monto = azar.entero(100, 30_000) / 100
      await caja.registrarSaldoFavor(caja.cliente(quien), {
        tipo: 'DEPOSITO',
        monto,
        metodoPago: 'EFECTIVO',
        nota: '',
      })
      mas(aFavor, quien, monto)
      mas(cajon, en, monto)
    },
    async reembolsar(caja, en) {
      const quien = azar.uno(GENTE)
      // Gives back all that the till says can be returned, and asks only if the customer is this
      // till's.
      const monto = mio(quien, en) ? await caja.reembolsable(caja.cliente(quien)) : 0
      if (!monto) return
      await caja.registrarSaldoFavor(caja.cliente(quien), {
        tipo: 'REEMBOLSO',
        monto,
        metodoPago: 'EFECTIVO',
        nota: '',
      })
      mas(aFavor, quien, -monto)
      mas(cajon, en, -monto)
    },
    async abonar(caja, en) {
      const venta = una(caja, en, v => v.saldoPendiente > 0.01)
      if (!venta) return
      // All of the debt or half of it, so that some notes stay partly paid for later steps.
      const monto = azar.entero(0, 1) ? venta.saldoPendiente : redondear2(venta.saldoPendiente / 2)
      const metodoPago = azar.uno(['EFECTIVO', 'TRANSFERENCIA'])
      const { idUuid } = await caja.registrarAbono(venta, { monto, metodoPago })
      const efectivo = metodoPago === 'EFECTIVO' ? monto : 0
      abonos.set(idUuid, { caja: en, efectivo })
      mas(deben, venta.nombreCliente, -monto)
      mas(cajon, en, efectivo)
    },
    async quitarAbono(caja, en) {
      const venta = una(caja, en)
      const abono = venta && azar.uno((await completa(caja, venta)).abonos.filter(a => !estaAnulado(a)))
      if (!abono || !mio(venta.nombreCliente, en)) return
      await caja.anularAbono(abono, permiso)
      mas(deben, venta.nombreCliente, abono.montoAbono)
      // Money goes back from the drawer of the till that undoes the payment, wherever it was
      // taken. A balance payment touches no drawer and returns to the customer's balance below.
      if (abono.metodoPago !== METODO_SALDO_FAVOR) return mas(cajon, en, -abonos.get(abono.idUuid)!.efectivo)
      mas(aFavor, venta.nombreCliente, abono.montoAbono)
      // Only the note's own figure falls; alVender.deSaldo keeps what was spent on the day of the
      // sale.
      notas.get(venta.idUuid)!.deSaldo -= abono.montoAbono
    },
    async cancelar(caja, en) {
      const elegida = una(caja, en)
      if (!elegida || !mio(elegida.nombreCliente, en)) return
      const venta = await completa(caja, elegida)
      if (await caja.fallaAlCancelar(venta)) return
      // Who was paid gives it back, or whoever cancels it.
      const alla = azar.entero(0, 1) === 1
      await caja.cancelarVenta(venta, permiso, new Set(alla ? CAJAS : []))
      const { quien, alVender, deSaldo } = notas.get(venta.idUuid)!
      // Payments already undone gave their money back then, and balance payments return through
      // deSaldo; counting either here would give it back twice.
      const suyos = venta.abonos.filter(a => !estaAnulado(a) && a.metodoPago !== METODO_SALDO_FAVOR)
      for (const pago of [alVender, ...suyos.map(({ idUuid }) => abonos.get(idUuid)!)])
        mas(cajon, alla ? pago.caja : en, -pago.efectivo)
      // This is the debt as loaded before the cancellation. Payments made earlier were already
      // taken from it.
      mas(deben, quien, -venta.saldoPendiente)
      mas(aFavor, quien, deSaldo)
      notas.delete(venta.idUuid)
    },
    /** The money is where it was sold. */
    async corregirPago(caja, en) {
      const venta = una(caja, en, v => !caja.fallaAlCambiarPago(v))
      if (!venta) return
      const { alVender } = notas.get(venta.idUuid)!
      const cobrado = redondear2(venta.total - alVender.deSaldo)
      const pago = pagar(cobrado)
      await caja.cambiarFormaPago(await completa(caja, venta), pago, permiso)
      // Books the difference in the drawer of the sale, not in that of the till that corrects it.
      // From 90 in cash to a split with 30 in cash, that drawer gets -60.
      mas(cajon, alVender.caja, enEfectivo(pago, cobrado) - alVender.efectivo)
      alVender.efectivo = enEfectivo(pago, cobrado)
    },
    async cambiarNota(caja, en) {
      // Notes with an exchange on them are left alone, because the new document replaces all the
      // lines.
      const venta = una(caja, en, v => caja.creditoEditable(v) && !conCambio(caja, v))
      if (!venta) return
      const nuevo = documento(caja, venta.nombreCliente, true)
      const { total } = nuevo.totales
      // What is already paid must fit in the new total: of 100 with 40 pending, 60 is paid, so
      // anything below 60 is skipped.
      if (total < venta.total - venta.saldoPendiente) return
      await caja.guardarCredito(await completa(caja, venta), nuevo, permiso)
      mas(deben, venta.nombreCliente, total - venta.total)
      notas.get(venta.idUuid)!.total = total
    },
    async devolver(caja, en) {
      const elegida = una(caja, en)
      if (!elegida || !mio(elegida.nombreCliente, en)) return
      const venta = await completa(caja, elegida)
      const [pieza] = caja.loQueTiene(venta)
      const entra = pieza && { ...pieza, cantidad: 1 }
      const forma = azar.uno(['efectivo', 'transferencia', 'abono_cuenta_taller'] as const)
      // Asks the application first whether this return is allowed, given what is still owed, and
      // drops the step if it objects.
      if (!entra || caja.fallaDelTicket({ venta, entra, forma }, await caja.debeEnCinta(venta))) return
      const { idUuid: cliente, nombreCliente } = { ...caja.cliente(venta.nombreCliente) }
      const nada = { danada: false, motivo: 'No le quedó', vehiculo: '', autorizo: '' }
      await caja.registrarCambio({
        idUuid: nuevoUuid(),
        venta,
        entra,
        forma,
        cliente,
        nombreCliente,
        ...nada,
      })
      // A piece that only comes in gives a negative difference, so the sign is turned to get what
      // the customer receives. A transfer changes neither drawer nor balance, and the note keeps
      // its total.
      const monto = -caja.diferenciaDe(entra)
      if (forma === 'abono_cuenta_taller') mas(aFavor, nombreCliente, monto)
      else if (forma === 'efectivo') mas(cajon, en, -monto)
    },
    async anularDevolucion(caja, en) {
      const cambio = azar.uno(caja.obtenerCambios().todos)
      // Needs both the sale and the customer, since undoing a return may take back balance that
      // the other till could be spending.
      if (!cambio || !mio(cambio.idVenta, en) || !mio(cambio.nombreCliente, en)) return
      const monto = -caja.diferenciaDe(cambio.entro[0])
      const enSaldo = cambio.forma === 'abono_cuenta_taller'
      // If 40 was credited and 25 is left, the rest is spent; undoing it would put the balance
      // below zero, so the step is skipped.
      if (enSaldo && monto > caja.cliente(cambio.nombreCliente).saldoFavor) return
      await caja.anularCambio(cambio, permiso)
      if (enSaldo) mas(aFavor, cambio.nombreCliente, -monto)
      else if (cambio.forma === 'efectivo') mas(cajon, en, monto)
    },
    // Books nothing: a cut moves money from pending to reserve at most, and dichoPor adds the two.
    cortar: caja => caja.buscar('ServicioCaja').registrarCorte(permiso),
  }

  // Gathers what one till says, each figure from the service or report that shows it, in the very
  // shape that comparar builds from the notebook.
  const dichoPor = async (caja: Caja) => {
    const servicio = caja.buscar('ServicioCaja')
    const { total } = servicio.cuentas(new Date())
    // Starts at midnight of the day the run begins and ends now, so it takes in every sale however
    // long the run lasts.
    const mes = { desde: new Date(2026, 9, 1), hasta: new Date() }
    const { vendido } = await caja.leerEstadoResultados(mes)
    // The last line of each customer's statement has to match his debt, which is read elsewhere.
    // No lines at all count as 0.
    const cuentas = await Promise.all(
      GENTE.map(
        async quien => (await caja.leerEstadoCuenta('cliente', caja.cliente(quien).idUuid)).at(-1)?.saldo,
      ),
    )
    return {
      cajon: redondear2(total.pendiente + total.reserva),
      deben: Object.fromEntries(GENTE.map(quien => [quien, redondear2(caja.cliente(quien).deudaCliente)])),
      cuentas: cuentas.map(saldo => redondear2(saldo ?? 0)),
      aFavor: Object.fromEntries(GENTE.map(quien => [quien, caja.cliente(quien).saldoFavor])),
      vendido,
      deSaldo: Object.fromEntries(
        caja.ventas.todos
          .filter(venta => !estaCancelada(venta) && !esCredito(venta))
          .map(venta => [venta.idUuid, caja.pagadoConSaldo(venta)]),
      ),
      libro: await caja.revisarLibro(),
    }
  }
  /** Of all cuts, and what is open. */
  const enCortes = (cifra: 'credito' | 'saldoFavor') =>
    redondear2(
      cajas.reduce((suma, caja) => {
        // Starts from what is open at this till and adds its cuts one by one, so a figure mustn't
        // change when a cut closes it.
        const servicio = caja.buscar('ServicioCaja')
        const { total } = servicio.cuentas(new Date())
        return servicio.cortes.reduce((todo, corte) => todo + corte[cifra], suma + total[cifra])
      }, 0),
    )
  const comparar = async (donde: string) => {
    const vivas = [...notas]
    const suma = (de: (nota: (typeof vivas)[number][1]) => number) =>
      redondear2(vivas.reduce((total, [, nota]) => total + de(nota), 0))
    // Debts, balances and sales must be the same at both tills; only the drawer is each one's own.
    for (const [en, caja] of cajas.entries())
      expect(await dichoPor(caja), `${donde}, ${CAJAS[en]}`).toEqual({
        cajon: cajon[en],
        deben,
        aFavor,
        libro: [],
        cuentas: GENTE.map(quien => deben[quien]),
        vendido: suma(({ total }) => total),
        deSaldo: Object.fromEntries(
          vivas.flatMap(([uuid, { fiado, deSaldo }]) => (fiado ? [] : [[uuid, redondear2(deSaldo)]])),
        ),
      })
    const deSaldo = suma(nota => nota.deSaldo)
    // Credit notes count in full and cash sales with the balance spent on them. Take a credit note
    // of 100 and a cash sale with 30 from balance: the cuts say 30 in saldoFavor and 130 - 30 =
    // 100 in credito. Once those 30 are undone, they say 0 and 130.
    const aCuenta = suma(({ fiado, total, alVender }) => (fiado ? total : alVender.deSaldo))
    expect([enCortes('saldoFavor'), enCortes('credito')], donde).toEqual([
      deSaldo,
      redondear2(aCuenta - deSaldo),
    ])
    // Both words for cash count as one here, and sorting takes away the order in which each till
    // lists its sales.
    const papeles = cajas.map(caja =>
      caja.ventas.todos
        .map(v => `${v.folio} ${caja.textoFormaPago(v).replace('EFECTIVO', 'CONTADO')}`)
        .sort(),
    )
    expect(papeles[1], donde).toEqual(papeles[0])
  }

  // Both tills start with a cut. The number passed doesn't matter, as cortar ignores it.
  for (const caja of cajas) await tareas.cortar!(caja, 0)
  const nombres = Object.keys(tareas).filter(tarea => tarea !== 'cortar')
  const hechas: string[] = []
  for (let paso = 1; paso <= PASOS; paso++) {
    vi.setSystemTime(Date.now() + azar.entero(1, 120) * 60_000)
    const en = azar.entero(0, 1)
    // About one step in 25 is a cut. Sales and deposits are listed again to come up more often, so
    // that there is enough to pay, correct and cancel.
    const tarea = azar.entero(0, 24) ? azar.uno([...nombres, 'vender', 'vender', 'depositar']) : 'cortar'
    hechas.push(`${CAJAS[en]} ${tarea}`)
    await tareas[tarea]!(cajas[en]!, en)
    // Sometimes one till syncs alone. Claims stay in force then, because the other one may not
    // have heard yet.
    if (azar.entero(0, 5) === 0) await cajas[azar.entero(0, 1)]!.sincronizar()
    // Compares about one step in eight, and always after the last one.
    if (azar.entero(0, 7) && paso < PASOS) continue
    await alDia()
    // Claims may be dropped only once both tills have heard everything; earlier, one could change
    // what it knows only in its old state.
    deOtro = new Map()
    // Emptying the list as it is printed leaves in the message just the steps since the last
    // comparison that held.
    await comparar(`step ${paso}: ${hechas.splice(0).join(', ')}`)
  }
}, 300_000)

it('what a customer paid beyond his debt becomes a balance once, though two tills need it at the same time', async () => {
  const tienda = nuevaTienda()
  const cajas: Caja[] = []
  for (const nombre of CAJAS) cajas.push(await abrir(tienda, nombre))
  const [una, otra] = cajas as [Caja, Caja]
  const alDia = async () => {
    for (const caja of [...cajas, ...cajas]) await caja.sincronizar()
  }
  await una.crearArticulo('Clavo', 10)
  await una.obtenerServicioClientes().crearClienteLocal({ nombreCliente: 'Ana', creditoCliente: 500 })
  await alDia()
  const { idUuid } = await fiar(una, 100)
  await alDia()
  // Both tills collect the same 100 without hearing of each other, so Ana has paid 200 on a debt
  // of 100 and 100 is hers.
  for (const caja of cajas)
    await caja.registrarAbono(caja.ventas.porUuid(idUuid)!, { monto: 100, metodoPago: 'EFECTIVO' })
  await alDia()

  await una.registrarSaldoFavor(una.cliente('Ana'), {
    tipo: 'DEPOSITO',
    monto: 10,
    metodoPago: 'EFECTIVO',
    nota: '',
  })
  // The other till spends 30 of that balance before it hears of the deposit of 10. In the end 100
  // + 10 - 30 = 80 must be left; an excess turned into balance twice would give 180.
  const nota = await fiar(otra, 30)
  await otra.registrarAbono(nota, { monto: 30, metodoPago: METODO_SALDO_FAVOR })
  await alDia()
  for (const caja of cajas)
    expect([caja.cliente('Ana').saldoFavor, caja.cliente('Ana').deudaCliente]).toEqual([80, 0])
})

/** Sells a nail to Ana on credit. */
function fiar(caja: Caja, precioUnitario: number) {
  // Without tax, so the total of the note is the price itself and the sums in the tests can be
  // done in the head.
  const lineas = [leerLineaDocumento({ nombreArticulo: 'Clavo', precioUnitario, cantidad: 1 })]
  return caja.buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas,
    totales: calcularTotales(lineas, { aplicaIva: false, tasaIva: 16 }),
    aCredito: true,
    idCliente: caja.cliente('Ana').idCliente,
    nombreCliente: 'Ana',
    descripcion: '',
    notas: '',
  })
}

/** Ana owes this much on a note that both tills know, and a phone that hears of all else at once. */
async function conNota(total: number) {
  // Opens three tills, syncs them once the note exists, and hands out actions that don't sync.
  // What two tills do between there and `cuentas` is therefore done without knowing of each other.
  const tienda = nuevaTienda()
  const cajas: Caja[] = []
  for (const nombre of [...CAJAS, 'teléfono']) cajas.push(await abrir(tienda, nombre))
  const alDia = async () => {
    for (const caja of [...cajas, ...cajas, ...cajas]) await caja.sincronizar()
  }
  const [una, otra] = cajas as [Caja, Caja]
  await una.obtenerServicioClientes().crearClienteLocal({ nombreCliente: 'Ana', creditoCliente: 500 })
  const { idUuid } = await fiar(una, total)
  await alDia()
  return {
    una,
    otra,
    idUuid,
    // Looks the note up at the till that acts, so the reduction starts from what that till knows
    // at the moment.
    quitar: (caja: Caja, monto: number) =>
      caja.ajustarSaldo(caja.ventas.porUuid(idUuid)!, { monto, sube: false, motivo: 'Amigo' }, permiso),
    pagar: (caja: Caja, monto: number) =>
      caja.registrarAbono(caja.ventas.porUuid(idUuid)!, { monto, metodoPago: 'EFECTIVO' }),
    /** What she owes, and what the shop owes her, as each of them has it. */
    async cuentas() {
      // Syncs before it reads, and gives one pair of debt and balance for each till, the phone
      // included.
      await alDia()
      return cajas.map(caja => [caja.cliente('Ana').deudaCliente, caja.cliente('Ana').saldoFavor])
    },
  }
}

const enTodas = (cuenta: number[]) => [cuenta, cuenta, cuenta]

it('what is taken off a note that another till has cancelled gives a customer nothing that he never paid', async () => {
  const { una, otra, idUuid, quitar, cuentas } = await conNota(40)
  // The reduction and the cancellation both take the same 40 away. Counted as money they would
  // leave 40 in favour, but nothing was paid.
  await quitar(una, 40)
  await otra.cancelarVenta((await otra.buscar('ServicioVentas').cargarVentaLocal(idUuid))!, permiso)
  expect(await cuentas()).toEqual(enTodas([0, 0]))
})

it.each([
  { total: 40, una: 40, otra: 40, queda: [0, 0] },
  { total: 40, una: 25, otra: 40, queda: [0, 0] },
  { total: 50, una: 40, otra: 30, queda: [10, 0] },
])('of a note of $total one till takes off $una, the other $otra: nobody paid that', async caso => {
  // In each row the debt left is the total less the larger reduction: 50 with 40 and 30 taken off
  // leaves 10. The two together exceed the note, and the excess must not become balance.
  const { una, otra, quitar, cuentas } = await conNota(caso.total)
  await quitar(una, caso.una)
  await quitar(otra, caso.otra)
  expect(await cuentas()).toEqual(enTodas(caso.queda))
})

it.each([
  { como: 'a till that knew of neither collects all of it', sabida: false, paga: 100, queda: [0, 30] },
  { como: 'both tills collect the rest', sabida: true, paga: 70, queda: [0, 70] },
])('twice something is taken off a note, and $como: what he paid beyond is his', async caso => {
  // Both reductions leave 70 to pay. If the other till doesn't know, it collects 100, which is 30
  // too much; if both know and each collects 70, one of the two payments is too much.
  const { una, otra, quitar, pagar, cuentas } = await conNota(100)
  await quitar(una, 10)
  await quitar(una, 20)
  if (caso.sabida) {
    // The order counts: the till that made the reductions sends them first, so the other has them
    // when its turn comes.
    for (const caja of [una, otra]) await caja.sincronizar()
    await pagar(una, 70)
  }
  await pagar(otra, caso.paga)
  expect(await cuentas()).toEqual(enTodas(caso.queda))
})

// Reductions of 10 and 30 bring the note to 60, and 90 was paid, so 30 goes to her balance. Unlike
// a reduction, this excess is real money.
it('what one till takes off a note stays off, though another one had collected the rest: he did pay that', async () => {
  const { una, otra, quitar, pagar, cuentas } = await conNota(100)
  await quitar(una, 10)
  await pagar(una, 90)
  await quitar(otra, 30)
  expect(await cuentas()).toEqual(enTodas([0, 30]))
})

it('one till alone takes off what it likes: nothing of it is put back, whatever else changes on the note', async () => {
  const { una, idUuid, quitar, cuentas } = await conNota(100)
  const nota = () => una.ventas.porUuid(idUuid)!
  await una.ajustarSaldo(nota(), { monto: 50, sube: true, motivo: 'Flete' }, permiso)
  // Read while the surcharge is the only entry on the note, since the reductions that follow add
  // entries of their own.
  const flete = una.ventas.abonosDe(nota())[0]!.abono
  await quitar(una, 80)
  await quitar(una, 70)
  // The note went from 100 to 150, 70 and 0; without the 50 of the surcharge, more is taken off
  // than it ever was. The debt must stop at 0, and the surcharge must be the only entry undone.
  await una.anularAbono(flete, permiso)
  const [[debe]] = (await cuentas()) as [number[]]
  expect(debe).toBe(0)
  expect(una.ventas.abonosDe(nota()).filter(({ abono }) => estaAnulado(abono)).length).toBe(1)
})

it('a sale that one till corrects while another one cancels it names both, at each of them', async () => {
  const tienda = nuevaTienda()
  const cajas: Caja[] = []
  for (const nombre of [...CAJAS, 'teléfono']) cajas.push(await abrir(tienda, nombre))
  const [una, otra] = cajas as [Caja, Caja]
  const alDia = async () => {
    for (const caja of [...cajas, ...cajas, ...cajas]) await caja.sincronizar()
  }
  const lineas = [leerLineaDocumento({ nombreArticulo: 'Clavo', precioUnitario: 40, cantidad: 1 })]
  const pago = { ...SIN_PAGO, tipoCobro: 'EFECTIVO', formaPagoSat: '01' }
  const totales = calcularTotales(lineas, { aplicaIva: false, tasaIva: 16 })
  const deNadie = { nombreCliente: '', descripcion: '', notas: '', aCredito: false }
  const { idUuid } = await una
    .buscar('ServicioVentas')
    .crearVenta({ uuid: nuevoUuid(), lineas, totales, ...deNadie }, pago)
  await alDia()
  const venta = async (caja: Caja) => (await caja.buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  // Each correction keeps the name in its permit, which is how the test can tell who did what; the
  // hours put the two in order.
  const de = (constancia: string, hora: string) => ({ fecha: `2026-10-01T${hora}:00Z`, constancia }) as never
  const conTarjeta = { ...pago, tipoCobro: 'TARJETA_DEBITO', formaPagoSat: '28' }
  await una.cambiarFormaPago(await venta(una), conTarjeta, de('Ana', '10:00'))
  // This till cancels without having heard of the change of payment, so each of them holds only
  // its own correction until the sync.
  await otra.cancelarVenta(await venta(otra), de('Beto', '11:00'))
  await alDia()
  // All three tills, also the one that did neither, must list both corrections, with the earlier
  // one first.
  for (const caja of cajas)
    expect((await venta(caja)).cambios?.map(({ que, constancia }) => [que, constancia])).toEqual([
      ['Forma de pago: Efectivo → Tarjeta', 'Ana'],
      ['Cancelada', 'Beto'],
    ])
})
