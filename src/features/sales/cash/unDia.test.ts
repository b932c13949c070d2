/*
 * Plays a random day in a shop and keeps a second, much simpler set of books beside it. Each step
 * draws a task from tareas, carries it out through the real services and writes into libreta what
 * should have changed. After each step the drawer's summary and the customers' debts must equal
 * libreta, and the open notes must add up to those debts. pagos and deEsteCorte remember how sales
 * were paid and what belongs to the running cut, which decides what a later cancellation or
 * correction may undo.
 */
import { expect, it } from 'vitest'
import { estaAnulado } from '#business/document/AbonoVenta'
import { type FormaCobro, formaDeCobro } from '#business/document/cobros'
import { estaCancelada, type ResumenVenta } from '#business/document/DocumentoVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { revisarLibro } from '#data/ledger/revisarLibro'
import type { Permiso } from '#features/access/pedirPermiso'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar, registrar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { ajustarSaldo } from '../changes/ajustarSaldo'
import { anularAbono } from '../changes/anularAbono'
import { cambiarFormaPago, fallaAlCambiarPago } from '../changes/cambiarFormaPago'
import { cancelarVenta, consecuencias, fallaAlCancelar } from '../changes/cancelarVenta'
import { creditoEditable, guardarCredito } from '../changes/guardarCredito'
import { fallaAlUnir, unirNotas } from '../changes/unirNotas'
import { registrarAbono } from '../registrarAbono'
import type { NuevoDocumento } from '../ServicioVentas'
import { ServicioCaja } from './ServicioCaja'

/** `PASOS=500 npx vitest run unDia` makes it a long day. */
const PASOS = Number(process.env.PASOS ?? 300)
const FORMAS = ['EFECTIVO', 'TARJETA_DEBITO', 'TRANSFERENCIA'] as const

let semilla = Number(process.env.SEMILLA ?? 1)
/**
 * Draws a whole number from 0 to hasta - 1. The same SEMILLA gives the same row of draws, so
 * adding or moving a call changes the whole day after it.
 */
const n = (hasta: number) => {
  semilla = (Math.imul(semilla, 1664525) + 1013904223) >>> 0
  return Math.floor((semilla / 2 ** 32) * hasta)
}
/**
 * An empty list gives undefined, which the tasks take as nothing to do.
 */
const una = <T>(lista: readonly T[]): T | undefined => lista[n(lista.length)]
const permiso = <C extends string>() => ({}) as Permiso<C>
const unMomento = () => new Promise(seguir => setTimeout(seguir, 2))

it(`${PASOS} steps of a day leave in the drawer and on the slate what a plain notebook says`, async () => {
  const { articulo, cliente, ventas } = await abrirCaja({
    articulos: [{ nombre: 'Clavo', stock: 1e6 }],
    clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }],
  })
  const caja = registrar('ServicioCaja', new ServicioCaja())
  // The drawer loads on its own time, and no step may run before it is ready.
  await expect.poll(() => caja.cargada).toBe(true)
  const servicio = buscar('ServicioVentas')

  /** What a shopkeeper would write down: money in the drawer, money by the bank, and who owes how much. */
  const libreta = { EFECTIVO: 0, TARJETA: 0, TRANSFERENCIA: 0, Ana: 0, Beto: 0 }
  // Rounded at each entry, so that the comparison after a step can be exact.
  const anotar = (donde: keyof typeof libreta, monto: number) => {
    libreta[donde] = redondear2(libreta[donde] + monto)
  }
  /** How each sale was paid, and what came in on it since the last cut. */
  const pagos = new Map<string, { forma: FormaCobro; monto: number }[]>()
  // Holds the ids of sales and of payments alike, until a cut empties it.
  const deEsteCorte = new Set<string>()

  const pagar = (total: number): FormaPagoElegida => {
    const tipoCobro = una(FORMAS)!
    const pago = { formaPagoSat: '01', terminacionTarjeta: '', folioPago: '', tipoCobro }
    if (n(4) || total < 2) return pago
    // The second part is what the first leaves over, so no cent is lost: 10 becomes 3.33 in cash
    // and 6.67 by card.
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
  // Prices run from 1.00 to 100.98 and quantities from 0.001 to 4, with tax in two of three cases,
  // so that rounding is put to work.
  const nuevo = (nombre: string, aCredito: boolean): NuevoDocumento => {
    const { idArticulo } = articulo('Clavo')
    const linea = leerLineaDocumento({
      idArticulo,
      nombreArticulo: 'Clavo',
      precioUnitario: 1 + n(9999) / 100,
    })
    const lineas = [{ ...linea, cantidad: (1 + n(4000)) / 1000 }]
    const totales = calcularTotales(lineas, { aplicaIva: n(3) > 0, tasaIva: 16 })
    const { idCliente } = cliente(nombre)
    return {
      uuid: nuevoUuid(),
      lineas,
      totales,
      idCliente,
      nombreCliente: nombre,
      descripcion: '',
      notas: '',
      aCredito,
    }
  }
  const completa = async ({ idUuid }: ResumenVenta) => (await servicio.cargarVentaLocal(idUuid))!
  const quien = (venta: ResumenVenta) => venta.nombreCliente as 'Ana' | 'Beto'

  const tareas: Record<string, () => Promise<unknown>> = {
    async vender() {
      const documento = nuevo(una(['Ana', 'Beto'])!, n(3) === 0)
      const { total } = documento.totales
      const pago = documento.aCredito ? undefined : pagar(total)
      const cotizacion = n(4) ? undefined : await servicio.guardarCotizacion(documento)
      const venta = cotizacion
        ? await servicio.confirmarCotizacion(cotizacion, documento, pago)
        : await servicio.crearVenta(documento, pago)
      deEsteCorte.add(venta.idUuid)
      // A sale on credit moves no money and gets no entry in pagos; cancelar knows it by that.
      if (!pago) return anotar(quien(venta), total)
      pagos.set(venta.idUuid, partesDe(pago, total))
      for (const { forma, monto } of partesDe(pago, total)) anotar(forma, monto)
    },
    async abonar() {
      const venta = una(ventas.todos.filter(v => v.saldoPendiente > 0.01 && !estaCancelada(v)))
      if (!venta) return
      const monto = n(3) ? Math.max(0.01, redondear2(venta.saldoPendiente / 2)) : venta.saldoPendiente
      const metodoPago = una(FORMAS)!
      // Both calls below carry this id, so they must count as one payment. Either may fail, and
      // the notebook takes the amount once.
      const uuid = nuevoUuid()
      // Pressed twice.
      await Promise.allSettled([0, 1].map(() => registrarAbono(venta, { monto, metodoPago, uuid })))
      deEsteCorte.add(uuid)
      anotar(quien(venta), -monto)
      anotar(formaDeCobro(metodoPago), monto)
    },
    async cancelar() {
      const elegida = una(ventas.todos)
      const venta = elegida && (await completa(elegida))
      if (!venta || fallaAlCancelar(venta)) return
      await cancelarVenta(venta, permiso())
      // An adjustment changed what was owed without bringing money, so there is nothing to give
      // back for it.
      const abonos = venta.abonos.filter(a => !estaAnulado(a) && a.tipoMovimiento !== 'AJUSTE')
      const devuelto = redondear2(abonos.reduce((suma, { montoAbono }) => suma + montoAbono, 0))
      if (devuelto) expect(consecuencias(venta)).toContain(`Tiene ${formatearDinero(devuelto)} en abonos`)
      // Only the part still open leaves the debt; what was paid left it when the payment was
      // noted.
      if (!pagos.has(venta.idUuid)) anotar(quien(venta), -venta.saldoPendiente)
      for (const { metodoPago, montoAbono } of abonos) anotar(formaDeCobro(metodoPago), -montoAbono)
      // What the bank took for an earlier cut is no money of this one.
      for (const { forma, monto } of pagos.get(venta.idUuid) ?? [])
        if (forma === 'EFECTIVO' || deEsteCorte.has(venta.idUuid)) anotar(forma, -monto)
    },
    async quitarAbono() {
      // Adjustments are not drawn here, as ajustar does not add their ids to deEsteCorte.
      const pago = una(ventas.abonos.filter(p => !estaAnulado(p.abono) && deEsteCorte.has(p.idUuid)))
      const venta = pago && ventas.porUuid(pago.uuidVenta)
      if (!venta || estaCancelada(venta)) return
      await anularAbono(pago.abono, permiso())
      anotar(quien(venta), pago.abono.montoAbono)
      anotar(formaDeCobro(pago.abono.metodoPago), -pago.abono.montoAbono)
    },
    async corregirPago() {
      const venta = una(ventas.todos.filter(v => deEsteCorte.has(v.idUuid) && !fallaAlCambiarPago(v)))
      if (!venta) return
      const pago = pagar(venta.total)
      await cambiarFormaPago(await completa(venta), pago)
      // The old payment is taken out whole before the new one goes in. This needs an entry in
      // pagos, so it relies on fallaAlCambiarPago turning down sales on credit.
      for (const { forma, monto } of pagos.get(venta.idUuid)!) anotar(forma, -monto)
      pagos.set(venta.idUuid, partesDe(pago, venta.total))
      for (const { forma, monto } of partesDe(pago, venta.total)) anotar(forma, monto)
    },
    async cambiarCredito() {
      const venta = una(ventas.todos.filter(creditoEditable))
      const documento = venta && nuevo(venta.nombreCliente, true)
      // The new total may not be less than what was already paid. A note of 50 with 20 open has 30
      // paid, so a new total of 25 is skipped, while one of 80 adds 30 to the debt.
      if (!documento || documento.totales.total < venta.total - venta.saldoPendiente) return
      await guardarCredito(await completa(venta), documento)
      anotar(quien(venta), documento.totales.total - venta.total)
    },
    async unir() {
      const dos = [una(ventas.todos), una(ventas.todos)].flatMap(venta => venta ?? [])
      // Also ends the task when there are no sales at all, as both places are then undefined.
      if (dos[0] === dos[1] || fallaAlUnir(dos)) return
      // Nothing is noted: two notes made one must leave both the debt and the drawer as they were.
      await unirNotas(await Promise.all(dos.map(completa)))
    },
    async ajustar() {
      const venta = una(ventas.todos.filter(creditoEditable))
      if (!venta) return
      await ajustarSaldo(venta, { monto: 0.01, sube: true, motivo: 'Flete' }, permiso())
      anotar(quien(venta), 0.01)
    },
    async gastar() {
      const monto = 1 + n(500) / 100
      await caja.registrarGasto({ monto, categoria: 'Hielo', concepto: '' })
      anotar('EFECTIVO', -monto)
    },
    async entregar() {
      const { pendiente } = caja.resumen(new Date())
      const montoEntregado = redondear2(pendiente / 2)
      // Also true when more was spent than taken and pendiente is below zero.
      if (montoEntregado < 0.01) return
      const montoReserva = n(2) ? redondear2(pendiente / 5) : 0
      await caja.registrarEntrega({ montoEntregado, montoReserva, detalleReserva: '', observaciones: '' })
      // The reserve is not noted because that cash stays in the drawer; the check after each step
      // adds it to saldo. Of 100, 50 are handed over and perhaps 20 set aside, and the notebook
      // loses 50.
      anotar('EFECTIVO', -montoEntregado)
    },
    async cortar() {
      await unMomento()
      const antes = caja.resumen(new Date())
      const corte = await caja.registrarCorte(permiso())
      // The cut has to record the very figures the summary showed just before it.
      expect([corte.cobrado, corte.pendiente, corte.documentos]).toEqual([
        antes.cobrado,
        antes.pendiente,
        antes.documentos,
      ])
      // Debts outlive a cut, so Ana and Beto keep theirs. pagos stays as well, since an older sale
      // can still be cancelled.
      Object.assign(libreta, { EFECTIVO: 0, TARJETA: 0, TRANSFERENCIA: 0 })
      deEsteCorte.clear()
      await unMomento()
    },
  }
  const comunes = ['vender', 'vender', 'vender', 'abonar', 'abonar']
  // Of the 20 entries 7 are vender and 5 abonar, with one for each other task, so that there are
  // enough notes to work on. Cuts are left out, as they come at each 60th step.
  const nombres = [...Object.keys(tareas).filter(tarea => tarea !== 'cortar'), ...comunes, ...comunes]

  for (let paso = 1; paso <= PASOS; paso++) {
    const tarea = paso % 60 === 0 ? 'cortar' : una(nombres)!
    await tareas[tarea]!()
    const { saldo, reserva, tarjeta, transferencia } = caja.resumen(new Date())
    const visto = {
      EFECTIVO: redondear2(saldo + reserva),
      TARJETA: tarjeta,
      TRANSFERENCIA: transferencia,
      Ana: redondear2(cliente('Ana').deudaCliente),
      Beto: redondear2(cliente('Beto').deudaCliente),
    }
    expect(visto, `step ${paso}: ${tarea}`).toEqual(libreta)
    // Adds up the notes themselves, apart from the debt kept with each customer, so the two cannot
    // drift apart unnoticed.
    const deben = ventas.todos.reduce((suma, v) => suma + (estaCancelada(v) ? 0 : v.saldoPendiente), 0)
    expect(redondear2(deben), `step ${paso}: ${tarea}`).toBe(redondear2(libreta.Ana + libreta.Beto))
  }
  expect(await revisarLibro()).toEqual([])
}, 120_000)
