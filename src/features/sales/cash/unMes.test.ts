/*
 * Plays a random but repeatable month in a shop and keeps a second, much simpler set of accounts
 * beside the real services. Each step moves the clock, picks a user, runs one task against the
 * services and writes the same event by hand into running totals: cash in the drawer, the open
 * page, debts, balances in favour and sales. After the step both accounts must agree to the cent,
 * so a failure names the step and task that parted them. A cut compares the page, then starts a
 * new one, while the drawer and the debts carry on. The end rereads the ledger, the income report
 * and a fresh cash service.
 */
import { afterEach, expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { efectoEnSaldo, estaAnulado, METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { type FormaCobro, formaDeCobro, pagadoConSaldo, textoFormaPago } from '#business/document/cobros'
import { estaCancelada, fiado, type ResumenVenta } from '#business/document/DocumentoVenta'
import { anticipoDe } from '#business/document/EncargoVenta'
import { type FormaPagoElegida, SIN_PAGO } from '#business/document/FormaPagoElegida'
import { type LineaDocumento, leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { anulados, seAnula } from '#business/drawer/MovimientoCaja'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { leerEstadoCuenta } from '#data/ledger/leerLibro'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { debeEnCinta } from '#features/accounts/enCinta'
import { porDevolver, reembolsable, registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { anularCambio } from '#features/modules/exchanges/anularCambio'
import { diferenciaDe } from '#features/modules/exchanges/diferenciaDe'
import { obtenerCambios } from '#features/modules/exchanges/ListaCambios'
import { loQueTiene } from '#features/modules/exchanges/loQueTiene'
import { fallaDelTicket, registrarCambio } from '#features/modules/exchanges/registrarCambio'
import { pagarConSaldoFavor } from '#features/pos/pagarConSaldoFavor'
import { abrirCaja } from '#features/pos/pruebas'
import { leerEstadoResultados } from '#features/reports/income/estadoResultados'
import { buscar, registrar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { ajustarSaldo } from '../changes/ajustarSaldo'
import { anularAbono, conSuDescuento } from '../changes/anularAbono'
import { cambiarFormaPago, fallaAlCambiarPago } from '../changes/cambiarFormaPago'
import { cancelarVenta, consecuencias, fallaAlCancelar } from '../changes/cancelarVenta'
import { creditoEditable, guardarCredito } from '../changes/guardarCredito'
import { fallaAlUnir, unirNotas } from '../changes/unirNotas'
import { liquidarVentas, registrarAbono } from '../registrarAbono'
import type { NuevoDocumento } from '../ServicioVentas'
import { sumarVentas } from '../sumarVentas'
import { renglonesCajon, renglonesEntrega } from './renglonesCaja'
import { ServicioCaja } from './ServicioCaja'

/** `PASOS=5000 SEMILLA=7 npx vitest run unMes` makes it another month, with more to do. */
const PASOS = Number(process.env.PASOS ?? 400)
const FORMAS = ['EFECTIVO', 'TARJETA_DEBITO', 'TRANSFERENCIA'] as const
/**
 * The third entry is nobody signed in, so movements without a user also have to add up in the
 * figures for each person.
 */
const GENTE = [
  { idUsuario: -1, usuario: 'lupita', nombreCompleto: 'Lupita', rol: 'ADMINISTRADOR' },
  { idUsuario: -2, usuario: 'memo', nombreCompleto: 'Memo', rol: 'ADMINISTRADOR' },
  undefined,
]

/**
 * All chance comes from this one number, so the same seed and step count repeat the month. Adding,
 * removing or reordering a draw changes everything that follows it.
 */
let semilla = Number(process.env.SEMILLA ?? 1)
/**
 * Gives a whole number from 0 to hasta - 1. From seed 1 the state becomes 1015568748, about 0.236
 * of 2^32, so n(4) gives 0 and n(100) gives 23.
 */
const n = (hasta: number) => {
  semilla = (Math.imul(semilla, 1664525) + 1013904223) >>> 0
  return Math.floor((semilla / 2 ** 32) * hasta)
}
/**
 * An empty list gives undefined, which the tasks take as nothing to do; it still uses up a draw.
 */
const una = <T>(lista: readonly T[]): T | undefined => lista[n(lista.length)]
/**
 * An empty object stands for the consent, so operations that read constancia from it get
 * undefined.
 */
const permiso = <C extends string>() => ({}) as Permiso<C>

/** What a shopkeeper writes down since the last cut. The money itself knows no cuts. */
const paginaNueva = () => ({
  documentos: 0,
  contado: 0,
  credito: 0,
  saldoFavor: 0,
  anticipo: 0,
  abonos: 0,
  tarjeta: 0,
  transferencia: 0,
  entradas: 0,
  gastos: 0,
  devoluciones: 0,
  devueltoBanco: 0,
  entregado: 0,
})

// Runs after a failed test too, so the pretended date doesn't leak into others.
afterEach(() => vi.useRealTimers())

it(`${PASOS} steps of a month leave in the drawer, on the slate and in each cut what a plain notebook says`, async () => {
  // Only Date is faked. Real timers keep running, so asynchronous work that waits on them can
  // still finish.
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(new Date(2026, 9, 1, 8))
  // A sale takes at most 4 pieces, so a million in stock outlasts even a long run. Ana has a
  // credit limit of 1000 and Beto none, which matters when a balance is refunded.
  const { articulo, cliente, ventas } = await abrirCaja({
    articulos: [{ nombre: 'Clavo', stock: 1e6 }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }, { nombreCliente: 'Beto' }],
  })
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await caja.lectura
  const servicio = buscar('ServicioVentas')

  let pagina = paginaNueva()
  // The cash that should be in the drawer. A cut doesn't reset it; quedo keeps what it held at the
  // last one.
  let cajon = 0
  let quedo = 0
  const deben = { Ana: 0, Beto: 0 }
  const aFavor = { Ana: 0, Beto: 0 }
  let vendido = 0
  // Rounds after every sum, so that thousands of small float errors don't build up and break the
  // exact comparisons.
  const mas = <T extends object>(donde: T, que: keyof T, monto: number) => {
    donde[que] = redondear2((donde[que] as number) + monto) as T[keyof T]
  }
  // Cash goes to the drawer and the rest to its column on the page. A negative amount undoes a
  // payment as if it hadn't come in.
  const entra = (forma: FormaCobro, monto: number) => {
    if (forma === 'EFECTIVO') cajon = redondear2(cajon + monto)
    else mas(pagina, forma === 'TARJETA' ? 'tarjeta' : 'transferencia', monto)
  }
  // Money handed back is an event of its own: it adds to a column of returns and leaves the
  // original income as it was. Cash also leaves the drawer.
  const regresa = (forma: FormaCobro, monto: number) => {
    if (forma === 'EFECTIVO') cajon = redondear2(cajon - monto)
    mas(pagina, forma === 'EFECTIVO' ? 'devoluciones' : 'devueltoBanco', monto)
  }

  /** How each sale was paid, and what came in since the last cut. */
  const pagos = new Map<string, { forma: FormaCobro; monto: number }[]>()
  // Holds the ids of sales and of payments alike. It decides whether undoing one erases it from
  // the open page or writes down a return, and it is emptied at each cut; conSuSaldo is not.
  let deEsteCorte = new Set<string>()
  /** Payments by which a balance paid what the same page has as sold. */
  const conSuSaldo = new Set<string>()
  // Moves an amount from credit to balance in favour without changing what the page has as sold. A
  // negative amount moves it back.
  const pagarConSaldo = (monto: number) => {
    mas(pagina, 'credito', -monto)
    mas(pagina, 'saldoFavor', monto)
  }

  // One time in four a total of 2 or more is split. For 10.00 the parts are 3.33 in cash and 6.67
  // by card; taking the second as the remainder keeps the sum exact.
  const pagar = (total: number): FormaPagoElegida => {
    const tipoCobro = una(FORMAS)!
    const pago = { formaPagoSat: '01', terminacionTarjeta: '', folioPago: '', tipoCobro }
    if (n(4) || total < 2) return pago
    const parte = redondear2(total / 3)
    const partes = [
      { formaPagoSat: '01', tipoCobro: 'EFECTIVO', monto: parte },
      { formaPagoSat: '28', tipoCobro: 'TARJETA_DEBITO', monto: redondear2(total - parte) },
    ]
    return { ...pago, tipoCobro: 'MIXTO', partes }
  }
  const partesDe = ({ tipoCobro, partes }: FormaPagoElegida, total: number) =>
    (partes ?? [{ tipoCobro, monto: total }]).map(parte => ({
      forma: formaDeCobro(parte.tipoCobro),
      monto: parte.monto,
    }))
  // The total is worked out first without a discount, because one time in three the discount is a
  // share of it, from a half down to a tenth.
  const conRebaja = (lineas: readonly LineaDocumento[], iva: { aplicaIva: boolean; tasaIva: number }) => {
    const { total } = calcularTotales(lineas, iva)
    return calcularTotales(lineas, iva, n(3) ? 0 : redondear2(total / (2 + n(9))))
  }
  // Prices run from 1.00 to 100.98 and quantities from 0.001 to 4 pieces, so some totals are tiny
  // and rounding gets a hard trial.
  const nuevo = (nombre: string, aCredito: boolean): NuevoDocumento => {
    const { idArticulo } = articulo('Clavo')
    const precioUnitario = 1 + n(9999) / 100
    const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario })
    const lineas = [{ ...linea, cantidad: (1 + n(4000)) / 1000 }]
    return {
      uuid: nuevoUuid(),
      lineas,
      totales: conRebaja(lineas, { aplicaIva: n(3) > 0, tasaIva: 16 }),
      idCliente: cliente(nombre).idCliente,
      nombreCliente: nombre,
      descripcion: '',
      notas: '',
      aCredito,
    }
  }
  const completa = async ({ idUuid }: ResumenVenta) => (await servicio.cargarVentaLocal(idUuid))!
  const quien = (venta: ResumenVenta) => venta.nombreCliente as 'Ana' | 'Beto'
  const conCambio = ({ idUuid }: ResumenVenta) => obtenerCambios().por('venta', idUuid).length > 0

  // Each task picks something it may act on, and returns with the notebook untouched if there is
  // nothing. Otherwise it calls the real service and books the effect by hand, without copying the
  // service's results where it can work them out.
  const tareas: Record<string, () => Promise<unknown>> = {
    async vender() {
      const documento = nuevo(una(['Ana', 'Beto'])!, n(3) === 0)
      const { total } = documento.totales
      const suyo = documento.nombreCliente as 'Ana' | 'Beto'
      // Put aside earlier, and paid in part.
      const anticipo = n(5) ? 0 : redondear2(total / 5)
      if (anticipo)
        Object.assign(documento, {
          encargo: { tipo: 'apartado', id: nuevoUuid(), titulo: 'Apartado', anticipo },
        })
      // The balance covers at most what the advance leaves. With a total of 100, an advance of 20
      // and 30 in favour, 30 comes from the balance and 50 is paid now; the page gets 50, 20 and
      // 30 in three columns.
      const deSaldo = documento.aCredito || n(2) ? 0 : Math.min(aFavor[suyo], redondear2(total - anticipo))
      const resto = redondear2(total - deSaldo - anticipo)
      const conSaldo = deSaldo > 0 && { aFavor: deSaldo }
      // A credit sale has no payment at all, while one fully covered by advance and balance has
      // SIN_PAGO. The undefined is what later sends resto to credit and to the debt.
      const pago = documento.aCredito ? undefined : { ...(resto ? pagar(resto) : SIN_PAGO), ...conSaldo }
      const cotizacion = n(4) ? undefined : await servicio.guardarCotizacion(documento)
      const venta = cotizacion
        ? await servicio.confirmarCotizacion(cotizacion, documento, pago)
        : await servicio.crearVenta(documento, pago)
      deEsteCorte.add(venta.idUuid)
      pagina.documentos++
      vendido = redondear2(vendido + total)
      mas(pagina, pago ? 'contado' : 'credito', resto)
      mas(pagina, 'anticipo', anticipo)
      if (!pago) return mas(deben, quien(venta), resto)
      const partes = resto ? partesDe(pago, resto) : []
      pagos.set(venta.idUuid, partes)
      for (const { forma, monto } of partes) entra(forma, monto)
      if (!deSaldo) return
      // The sale has to exist before the balance can pay it. Its payment ids are kept so that
      // undoing one later also corrects the page.
      const pagada = await pagarConSaldoFavor(venta, true)
      expect(pagada.saldoPendiente).toBe(0)
      mas(aFavor, suyo, -deSaldo)
      mas(pagina, 'saldoFavor', deSaldo)
      for (const { idUuid } of pagada.abonos) conSuSaldo.add(idUuid)
    },
    async abonar() {
      const venta = una(ventas.todos.filter(v => v.saldoPendiente > 0.01 && !estaCancelada(v)))
      if (!venta) return
      // Two times in three half is paid, with at least 0.01 so that a tiny balance doesn't give a
      // payment of zero.
      const monto = n(3) ? Math.max(0.01, redondear2(venta.saldoPendiente / 2)) : venta.saldoPendiente
      const deSaldo = aFavor[quien(venta)] >= monto
      const metodoPago = deSaldo ? METODO_SALDO_FAVOR : una(FORMAS)!
      const uuid = nuevoUuid()
      // The discount can't exceed what the payment leaves owed, so a payment in full carries none.
      const descuento = n(3) ? 0 : redondear2(Math.min(5, venta.saldoPendiente - monto))
      // Pressed twice.
      await Promise.allSettled(
        [0, 1].map(() => registrarAbono(venta, { monto, descuento, permiso: permiso(), metodoPago, uuid })),
      )
      // Booked once though it was sent twice: both calls share a uuid and must count as one
      // payment. allSettled hides a refusal of either call, so a lost or doubled payment shows up
      // in the comparison after the step.
      mas(deben, quien(venta), -monto - descuento)
      if (deSaldo) {
        mas(aFavor, quien(venta), -monto)
        // No money moves here. If the sale belongs to an earlier cut, its credit was counted there
        // and this page stays as it is.
        if (!deEsteCorte.has(venta.idUuid)) return
        conSuSaldo.add(uuid)
        return pagarConSaldo(monto)
      }
      deEsteCorte.add(uuid)
      mas(pagina, 'abonos', monto)
      entra(formaDeCobro(metodoPago), monto)
    },
    async cancelar() {
      const elegida = una(ventas.todos)
      const venta = elegida && (await completa(elegida))
      if (!venta || (await fallaAlCancelar(venta))) return
      await cancelarVenta(venta, permiso())
      // A sale of the open page is taken out of its columns; an older one stays in its own cut,
      // and its money goes down as returned now.
      const deHoy = deEsteCorte.has(venta.idUuid)
      vendido = redondear2(vendido - venta.total)
      if (deHoy) pagina.documentos--
      const pagado = pagos.get(venta.idUuid)
      const anticipo = anticipoDe(venta)
      if (deHoy) mas(pagina, 'anticipo', -anticipo)
      if (!pagado) {
        mas(pagina, 'credito', anticipo - venta.total)
        mas(deben, quien(venta), -venta.saldoPendiente)
      } else {
        const enDinero = pagado.reduce((suma, { monto }) => suma + monto, 0)
        if (deHoy) mas(pagina, 'contado', -enDinero)
        // What neither money nor the advance covered comes off credit, whatever the cut. In a sale
        // of 100 with 50 paid, 20 in advance and 30 from the balance this gives -30, and
        // devolverAbono then puts the 30 back and lowers saldoFavor instead.
        mas(pagina, 'credito', enDinero + anticipo - venta.total)
        mas(deben, quien(venta), -venta.saldoPendiente)
      }
      for (const { forma, monto } of pagado ?? [])
        (deHoy ? (f: FormaCobro, m: number) => entra(f, -m) : regresa)(forma, monto)
      // Payments already voided were given back before, and adjustments brought no money, so
      // neither is returned.
      const abonos = venta.abonos.filter(a => !estaAnulado(a) && a.tipoMovimiento !== 'AJUSTE')
      for (const abono of abonos) devolverAbono(abono, quien(venta))
      const enDinero = abonos.filter(a => a.metodoPago !== METODO_SALDO_FAVOR)
      const devuelto = redondear2(enDinero.reduce((suma, { montoAbono }) => suma + montoAbono, 0))
      if (devuelto) expect(consecuencias(venta)).toContain(`Tiene ${formatearDinero(devuelto)} en abonos`)
    },
    async quitarAbono() {
      const pago = una(
        ventas.abonos.filter(p => !estaAnulado(p.abono) && p.abono.tipoMovimiento !== 'AJUSTE'),
      )
      const venta = pago && ventas.porUuid(pago.uuidVenta)
      if (!venta || estaCancelada(venta)) return
      // Summed before voiding, since the discount given with a payment goes with it: undoing 50
      // paid with 5 off makes the customer owe 55 more.
      const rebajas = conSuDescuento(pago.abono).reduce((suma, a) => suma + a.montoDescuento, 0)
      await anularAbono(pago.abono, permiso())
      mas(deben, quien(venta), pago.abono.montoAbono + rebajas)
      devolverAbono(pago.abono, quien(venta))
    },
    async corregirPago() {
      const venta = una(ventas.todos.filter(v => !fallaAlCambiarPago(v)))
      if (!venta) return
      // Only the part collected as money can change its form; credit and the advance stay out.
      const cobrado = redondear2(venta.total - fiado(venta) - anticipoDe(venta))
      const pago = pagar(cobrado)
      await cambiarFormaPago(await completa(venta), pago, permiso())
      // The old parts are taken out before pagos is overwritten, as it is the only record of them.
      // Both old and new go on the open page.
      for (const { forma, monto } of pagos.get(venta.idUuid)!) entra(forma, -monto)
      pagos.set(venta.idUuid, partesDe(pago, cobrado))
      for (const { forma, monto } of partesDe(pago, cobrado)) entra(forma, monto)
    },
    async cambiarCredito() {
      const venta = una(ventas.todos.filter(uno => creditoEditable(uno) && !conCambio(uno)))
      const documento = venta && nuevo(venta.nombreCliente, true)
      // The new total may not fall below what was already paid. With a total of 80 and 30 pending,
      // 50 is paid, so a note of 45 is skipped and one of 60 lowers debt, credit and sales by 20.
      if (!documento || documento.totales.total < venta.total - venta.saldoPendiente) return
      await guardarCredito(await completa(venta), documento, permiso())
      const diferencia = redondear2(documento.totales.total - venta.total)
      mas(deben, quien(venta), diferencia)
      mas(pagina, 'credito', diferencia)
      vendido = redondear2(vendido + diferencia)
    },
    async unir() {
      const dos = [una(ventas.todos), una(ventas.todos)].flatMap(venta => venta ?? [])
      // The first test also covers an empty list, where both are undefined.
      if (dos[0] === dos[1] || fallaAlUnir(dos) || dos.some(conCambio)) return
      // Nothing is booked: joining two notes must leave debts, drawer, page and sales as they
      // were.
      await unirNotas(await Promise.all(dos.map(completa)))
    },
    async ajustar() {
      const venta = una(ventas.todos.filter(creditoEditable))
      if (!venta) return
      const monto = una([0.01, 7.5])!
      await ajustarSaldo(venta, { monto, sube: true, motivo: 'Flete' }, permiso())
      // Only the debt moves. An adjustment is neither a sale nor money, so the page and vendido
      // stay the same.
      mas(deben, quien(venta), monto)
    },
    async rebajar() {
      const venta = una(ventas.todos.filter(v => v.saldoPendiente > 1 && !estaCancelada(v)))
      if (!venta) return
      const monto = redondear2(venta.saldoPendiente / 3)
      await ajustarSaldo(venta, { monto, sube: false, motivo: 'Error' }, permiso())
      mas(deben, quien(venta), -monto)
    },
    async quitarAjuste() {
      const pago = una(
        ventas.abonos.filter(
          p => !estaAnulado(p.abono) && p.abono.tipoMovimiento === 'AJUSTE' && p.uuidVenta,
        ),
      )
      const venta = pago && ventas.porUuid(pago.uuidVenta)
      if (!venta || estaCancelada(venta)) return
      const efecto = efectoEnSaldo(pago.abono)
      // Removing an increase larger than what is left would put the sale below zero: with 7.50
      // added and 5.00 pending, it is skipped.
      if (efecto > venta.saldoPendiente) return
      await anularAbono(pago.abono, permiso())
      mas(deben, quien(venta), -efecto)
    },
    async anularMovimiento() {
      const abiertos = caja.delPeriodo(new Date())
      const fuera = anulados(abiertos)
      // Leaves out movements already voided and those that belong to another document, which is
      // the one to undo.
      const uno = una(abiertos.filter(m => seAnula(m) && !fuera.has(m.idUuid) && m.documento === m.idUuid))
      if (!uno) return
      await caja.anular(uno)
      // efectivo carries its sign. For an expense of 3.00 it is -3.00, so subtracting it puts 3.00
      // back in the drawer and adding it takes 3.00 off gastos.
      cajon = redondear2(cajon - uno.efectivo)
      mas(pagina, uno.tipo === 'salida' ? 'gastos' : 'entregado', uno.efectivo)
    },
    async liquidar() {
      const nombre = una(['Ana', 'Beto'] as const)!
      const suyas = ventas.todos.filter(
        v => quien(v) === nombre && v.saldoPendiente > 0.009 && !estaCancelada(v),
      )
      if (!suyas.length) return
      const metodoPago = una(FORMAS)!
      const hechos = await liquidarVentas(suyas, { uuid: nuevoUuid(), metodoPago })
      // One settlement makes a payment for each sale it reaches. Each id is kept, so that voiding
      // one before the cut erases it instead of counting as a return.
      for (const { idUuid, abono } of hechos) {
        deEsteCorte.add(idUuid)
        mas(pagina, 'abonos', abono.montoAbono)
        entra(formaDeCobro(metodoPago), abono.montoAbono)
        mas(deben, nombre, -abono.montoAbono)
      }
    },
    async anticipar() {
      const nombre = una(['Ana', 'Beto'] as const)!
      const metodoPago = formaDeCobro(una(FORMAS)!)
      const monto = 1 + n(30_000) / 100
      await registrarSaldoFavor(cliente(nombre), { tipo: 'DEPOSITO', monto, metodoPago, nota: '' })
      mas(aFavor, nombre, monto)
      entra(metodoPago, monto)
      // A cash deposit counts as an entry to the drawer; by card or transfer it counts among the
      // payments as well as in its bank column.
      mas(pagina, metodoPago === 'EFECTIVO' ? 'entradas' : 'abonos', monto)
    },
    async reembolsar() {
      const nombre = una(['Ana', 'Beto'] as const)!
      // Debt above the credit limit holds back the balance. If Ana owes 1200 and has 300 in
      // favour, 200 is held and 100 can go back; Beto has no limit, so his whole debt counts.
      const debeDeMas = Math.max(0, deben[nombre] - (nombre === 'Ana' ? 1000 : 0))
      const monto = redondear2(Math.max(0, aFavor[nombre] - debeDeMas))
      expect(reembolsable(cliente(nombre))).toBe(monto)
      if (!monto) return
      const metodoPago = una(['EFECTIVO', 'TRANSFERENCIA'] as const)!
      const reembolso = { tipo: 'REEMBOLSO', metodoPago, nota: '' } as const
      // What he has left here since he was last given credit wasn't for that.
      const libre = await porDevolver(cliente(nombre))
      expect(libre).toBeGreaterThanOrEqual(monto)
      await expect(
        registrarSaldoFavor(cliente(nombre), { ...reembolso, monto: libre + 0.01 }),
      ).rejects.toThrow()
      await registrarSaldoFavor(cliente(nombre), { ...reembolso, monto })
      mas(aFavor, nombre, -monto)
      regresa(metodoPago, monto)
    },
    /** He brings some of it back. */
    async devolver() {
      const elegida = una(ventas.todos.filter(uno => !estaCancelada(uno)))
      const venta = elegida && (await completa(elegida))
      const [pieza] = venta ? loQueTiene(venta) : []
      if (!venta || !pieza) return
      const forma = una(['efectivo', 'transferencia', 'abono_cuenta_taller'] as const)!
      // Half is rounded up to a thousandth, so 0.003 gives 0.002 and 0.001 stays whole instead of
      // becoming zero. The name hides the outer entra inside this task.
      const entra = { ...pieza, cantidad: n(3) ? Math.ceil(pieza.cantidad * 500) / 1000 : pieza.cantidad }
      if (fallaDelTicket({ venta, entra, forma }, await debeEnCinta(venta))) return
      // Goods coming in give a negative difference, so the sign is turned to get what the customer
      // receives.
      const monto = -diferenciaDe(entra)
      const nada = { danada: n(2) > 0, motivo: 'No le quedó', vehiculo: '', autorizo: '' }
      const suyo = { cliente: cliente(venta.nombreCliente).idUuid, nombreCliente: venta.nombreCliente }
      await registrarCambio({ idUuid: nuevoUuid(), venta, entra, forma, ...nada, ...suyo })
      if (forma === 'abono_cuenta_taller') mas(aFavor, quien(venta), monto)
      else regresa(forma === 'efectivo' ? 'EFECTIVO' : 'TRANSFERENCIA', monto)
    },
    async anularDevolucion() {
      const cambio = una(obtenerCambios().todos)
      if (!cambio) return
      const monto = -diferenciaDe(cambio.entro[0])
      const de = cambio.nombreCliente as 'Ana' | 'Beto'
      const enSaldo = cambio.forma === 'abono_cuenta_taller'
      // Credit from the return may have been spent since, and undoing it would leave the balance
      // below zero.
      if (enSaldo && monto > aFavor[de]) return
      await anularCambio(cambio, permiso())
      if (enSaldo) return mas(aFavor, de, -monto)
      if (cambio.forma === 'efectivo') {
        mas(pagina, 'entradas', monto)
        cajon = redondear2(cajon + monto)
      } else {
        mas(pagina, 'abonos', monto)
        entra('TRANSFERENCIA', monto)
      }
    },
    async gastar() {
      const monto = 1 + n(500) / 100
      await caja.registrarGasto({ monto, categoria: 'Hielo', concepto: '' })
      cajon = redondear2(cajon - monto)
      mas(pagina, 'gastos', monto)
    },
    async entregar() {
      const { pendiente } = caja.resumen(new Date())
      const montoEntregado = redondear2(pendiente / 2)
      if (montoEntregado < 0.01) return
      // The reserve only sets cash apart. Of 100 pending, 50 handed over and 20 reserved lower the
      // drawer by 50, not 70.
      const montoReserva = n(2) ? redondear2(pendiente / 5) : 0
      await caja.registrarEntrega({ montoEntregado, montoReserva, detalleReserva: '', observaciones: '' })
      cajon = redondear2(cajon - montoEntregado)
      mas(pagina, 'entregado', montoEntregado)
    },
    /** The owner takes out what expenses left of the reserve, too. */
    async vaciarCaja() {
      const montoEntregado = caja.enCaja(new Date())
      if (montoEntregado < 0.01) return
      const todo = { montoEntregado, montoReserva: 0, conReserva: true }
      await caja.registrarEntrega({ ...todo, detalleReserva: '', observaciones: '' })
      cajon = 0
      mas(pagina, 'entregado', montoEntregado)
    },
    async cortar() {
      // Taken before the cut, to show that the new one goes first and the older ones stay
      // unchanged.
      const anteriores = caja.cortes
      const corte = await caja.registrarCorte(permiso())
      expect(corte).toMatchObject({ ...pagina, anterior: quedo })
      expect(redondear2(corte.pendiente + corte.reserva)).toBe(cajon)
      // On screen and paper one can add it up.
      const enColumna = renglonesCajon(corte).reduce((suma, { monto }) => suma + monto, 0)
      expect(redondear2(enColumna)).toBe(corte.pendiente)
      // The first two rows must add up to the third, and the signed rows after it must lead from
      // there to the cash pending.
      const [contado, abonos, cobrado, ...otros] = renglonesEntrega(corte, true).map(({ monto }) => monto)
      expect(redondear2(contado! + abonos!)).toBe(cobrado)
      expect(redondear2(otros.reduce((suma, monto) => suma + monto, cobrado!))).toBe(corte.pendiente)
      expect(caja.cortes).toEqual([corte, ...anteriores])
      pagina = paginaNueva()
      // Cash left in the drawer opens the next page as anterior, so a cut doesn't empty it.
      quedo = cajon
      deEsteCorte = new Set()
    },
  }
  function devolverAbono(
    { idUuid, metodoPago, montoAbono }: { idUuid: string; metodoPago: string; montoAbono: number },
    de: 'Ana' | 'Beto',
  ) {
    // A payment made from the balance goes back to the balance, not to the drawer. The page
    // changes only if the payment had been moved out of credit there.
    if (metodoPago === METODO_SALDO_FAVOR) {
      if (conSuSaldo.has(idUuid)) pagarConSaldo(-montoAbono)
      return mas(aFavor, de, montoAbono)
    }
    if (!deEsteCorte.has(idUuid)) return regresa(formaDeCobro(metodoPago), montoAbono)
    mas(pagina, 'abonos', -montoAbono)
    entra(formaDeCobro(metodoPago), -montoAbono)
  }

  const comunes = ['vender', 'vender', 'vender', 'abonar', 'abonar']
  // Every task but the cut appears once, plus six more sales and four more payments: 7 and 5
  // chances in 29, so there is enough for the others to work on.
  const nombres = [...Object.keys(tareas).filter(tarea => tarea !== 'cortar'), ...comunes, ...comunes]
  // Until the first cut the sales of each day stand by themselves.
  await tareas.cortar!()

  for (let paso = 1; paso <= PASOS; paso++) {
    // With 400 steps the clock advances from 1 to 216 minutes each time, about 30 days in all.
    vi.setSystemTime(Date.now() + (1 + n(2 * 60 * 24 * (30 / PASOS))) * 60_000)
    buscar('EstadoSesion').activarUsuarioLocal(una(GENTE))
    const tarea = n(25) ? una(nombres)! : 'cortar'
    await tareas[tarea]!()
    const donde = `step ${paso}: ${tarea}`
    const { total, personas } = caja.cuentas(new Date())
    const debe = (nombre: string) => redondear2(cliente(nombre).deudaCliente)
    expect({ ...total, cajon: redondear2(total.pendiente + total.reserva) }, donde).toMatchObject({
      ...pagina,
      anterior: quedo,
      cajon,
    })
    expect({ Ana: debe('Ana'), Beto: debe('Beto') }, donde).toEqual(deben)
    const tiene = (nombre: string) => cliente(nombre).saldoFavor
    expect({ Ana: tiene('Ana'), Beto: tiene('Beto') }, donde).toEqual(aFavor)
    // The cash of each person, nobody included, has to add up to the whole.
    const deGente = personas.reduce((suma, { pendiente }) => suma + pendiente, 0)
    expect(redondear2(deGente), donde).toBe(total.pendiente)
    // The debt is reached a second way, from the notes, where a cancelled one owes nothing
    // whatever its balance says.
    const deNotas = ventas.todos.reduce((suma, v) => suma + (estaCancelada(v) ? 0 : v.saldoPendiente), 0)
    expect(redondear2(deNotas), donde).toBe(redondear2(deben.Ana + deben.Beto))
    expect(sumarVentas(ventas.todos).total, donde).toBe(vendido)
  }
  expect(await revisarLibro()).toEqual([])
  for (const nombre of ['Ana', 'Beto'] as const)
    expect((await leerEstadoCuenta('cliente', cliente(nombre).idUuid)).at(-1)?.saldo).toBeCloseTo(
      deben[nombre],
    )
  // Ends at the pretended now, since the steps may run past the last day of October.
  const mes = { desde: new Date(2026, 9, 1), hasta: new Date() }
  expect(await leerEstadoResultados(mes)).toMatchObject({ vendido })
  // Piece by piece nobody gets more back than he has paid.
  for (const { idUuid, total } of ventas.todos) {
    const devuelto = obtenerCambios()
      .por('venta', idUuid)
      .reduce((suma, { entro }) => suma - diferenciaDe(entro[0]), 0)
    expect(redondear2(devuelto)).toBeLessThanOrEqual(total)
  }
  // What a ticket says of how it was paid.
  for (const resumen of ventas.todos) {
    const partes = pagos.get(resumen.idUuid)
    // Credit sales have no entry in pagos, and a cancelled one has had its payments returned.
    if (!partes || estaCancelada(resumen)) continue
    const venta = await completa(resumen)
    const deSaldo = venta.abonos
      .filter(abono => !estaAnulado(abono) && abono.metodoPago === METODO_SALDO_FAVOR)
      .reduce((suma, { montoAbono }) => suma + montoAbono, 0)
    // The summary and the full sale must give the same figure, as screens may hold either.
    expect([pagadoConSaldo(resumen), pagadoConSaldo(venta)], textoFormaPago(venta)).toEqual([
      redondear2(deSaldo),
      redondear2(deSaldo),
    ])
  }
  // The program is started again.
  const despues = new ServicioCaja()
  await despues.lectura
  // A service that starts from stored data must reach the same totals as the one that lived
  // through the month.
  expect(despues.cuentas(new Date()).total).toEqual(caja.cuentas(new Date()).total)
}, 120_000)
