/*
 * Builds the sale tasks of one till in a simulated month: selling, quoting, collecting,
 * cancelling, correcting and joining notes. A task picks goods or a note through the Puesto,
 * awaits the real operation, and then books the same effect by hand in the shared Libreta and
 * through the Puesto's helpers for goods, cash and debt. The order matters: an operation that is
 * rejected must not be booked as done. A task that finds nothing fit to work on returns early and
 * books nothing. Notes stored by a sale are what the later tasks look for.
 */
import { estaAnulado, METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { calcularTotales } from '#business/document/totales'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { pagarConSaldoFavor } from '#features/pos/pagarConSaldoFavor'
import { anularAbono } from '#features/sales/changes/anularAbono'
import { cambiarFormaPago } from '#features/sales/changes/cambiarFormaPago'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { guardarCredito } from '#features/sales/changes/guardarCredito'
import { fallaAlUnir, unirNotas } from '#features/sales/changes/unirNotas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { buscar } from '#registry'
import { cobrarEnCaja } from './cobrarEnCaja'
import { centavos, type Nota } from './Libreta'
import { type Puesto, permiso } from './Puesto'
import { CLIENTES, type Cliente, REBAJADA, TODAS } from './surtido'

/**
 * Quotes and pieces added to a note are drawn from this list, because cambiarNota only takes notes
 * whose pieces have no series.
 */
const SIN_SERIE = TODAS.filter(clase => clase !== 'TALADRO')

/** Sales, what is paid on them, and all that is put right of them later, at whatever till. */
export const ventas = (p: Puesto) => {
  const { libreta, azar, cada, caja } = p
  const suma = (movidas: Nota['movidas']) => libreta.importe(movidas)
  /** Nobody else spends what he left here. */
  const suyo = (quien: Cliente) => libreta.mio(`saldo ${quien}`, caja)
  // Finds a note of this till that still owes something and that the Puesto calls editable;
  // callers may narrow it further with their own condition.
  const editable = (sirve: (nota: Nota) => boolean = () => true) =>
    p.mia(libreta.notas, (nota, uuid) => nota.debe > 0 && p.esEditable(uuid) && sirve(nota))

  return {
    async vender() {
      const una = p.tomar()
      // The second piece is of another class than the first, so one sale never draws the same
      // class twice.
      const otra = una && p.tomar(TODAS.filter(clase => clase !== una.clase))
      const rebaja = cada(4) && { pagada: REBAJADA }
      const movidas = [una, otra].flatMap(movida => (movida ? { ...movida, ...rebaja } : []))
      if (!movidas.length) return
      const [quien, aCredito, total] = [azar.uno(CLIENTES), cada(2), suma(movidas)]
      const nuevo = p.documento(movidas, quien, aCredito)
      const hay = libreta.aFavor[quien]
      // The last test asks whether the balance is this till's, so that is asked only when balance
      // would really be spent. With 30 in favour and a sale of 100, 30 comes from the balance and
      // p.pago is asked for the other 70.
      const deSaldo = !aCredito && hay > 0 && cada(2) && suyo(quien) ? Math.min(hay, total) : 0
      const { efectivo: monto, como } = p.pago(centavos(total - deSaldo))
      const vendida: DetalleVenta = await buscar('ServicioVentas').crearVenta(
        nuevo,
        aCredito ? undefined : { ...como, ...(deSaldo && { aFavor: deSaldo }) },
      )
      const venta = deSaldo ? await pagarConSaldoFavor(vendida, true) : vendida
      // On credit deSaldo is 0, so the balance stays as it was.
      libreta.aFavor[quien] = centavos(hay - deSaldo)
      for (const { clase, series } of movidas)
        if (series.length)
          await obtenerSeries().vender({ articulo: p.articulo(clase), series, mesesGarantia: 0 }, venta)
      // A cash sale gets one entry even if none of it was in cash, and a credit sale gets none.
      // corregirPago relies on that single entry.
      const efectivo = aCredito ? [] : [{ caja, monto }]
      libreta.notas.set(venta.idUuid, {
        movidas,
        quien,
        total,
        aCredito,
        deSaldo,
        caja,
        efectivo,
        debe: aCredito ? total : 0,
        cascos: 0,
        traidos: 0,
      })
      libreta.tocar(venta.idUuid, caja)
      p.vender(movidas)
      for (const { monto } of efectivo) p.efectivo(monto)
      if (aCredito) p.deber(quien, total)
    },
    /** What it would cost; he may come back to any till. */
    async cotizar() {
      const movida = p.tomar(SIN_SERIE)
      if (!movida) return
      const { clase, talla, cantidad } = movida
      const quien = azar.uno(CLIENTES)
      const { idUuid } = await buscar('ServicioVentas').guardarCotizacion(p.documento([movida], quien, false))
      libreta.cotizaciones.set(idUuid, { quien, clase, talla, cantidad })
      libreta.tocar(idUuid, caja)
    },
    async cobrarCotizacion() {
      const [uuid, cotizada] = p.mia(libreta.cotizaciones) ?? []
      if (!uuid || !cotizada) return
      const { quien, clase, talla, cantidad } = cotizada
      // The quote kept only class, size and quantity, so the pieces are chosen anew. If that
      // fails, the quote stays in the notebook for another attempt.
      const movidas = p.repartir(clase, talla, cantidad)
      if (!movidas) return
      await p.equipo.retomar(uuid)
      await cobrarEnCaja(p, { movidas, quien })
      libreta.cotizaciones.delete(uuid)
    },
    async cancelar() {
      // Notes with something in traidos are left out. If balance was spent on the note, the
      // customer's balance must also be this till's, since cancelling raises it.
      const [uuid, nota] = p.mia(libreta.notas, ({ traidos }) => !traidos) ?? []
      if (!uuid || !nota || (nota.deSaldo && !suyo(nota.quien))) return
      // Who was paid gives it back, or whoever cancels it.
      const alla = cada(2)
      // Names the drawers from their position, the first being "caja 1". The full set or an empty
      // one tells cancelarVenta which drawers may give back their own money.
      const cajas = libreta.cajones.map((_, i) => `caja ${i + 1}`)
      await cancelarVenta(await p.completa(uuid), permiso, new Set(alla ? cajas : []))
      libreta.notas.delete(uuid)
      p.vender(nota.movidas, -1)
      p.depositarCascos(-nota.cascos)
      // With 40 taken at the first till and 25 at the second, cancelling at the second takes 40
      // and 25 from their own drawers, or all 65 from the second.
      for (const pago of nota.efectivo) p.efectivo(-pago.monto, alla ? pago.caja : caja)
      p.deber(nota.quien, -nota.debe)
      libreta.aFavor[nota.quien] = centavos(libreta.aFavor[nota.quien] + nota.deSaldo)
      const apartado = nota.apartado && libreta.apartados.get(nota.apartado)
      if (!apartado) return
      // A note that came from an apartado opens it again, and it now counts as touched by this
      // till.
      apartado.estado = 'abierto'
      libreta.tocar(nota.apartado!, caja)
    },
    async abonar() {
      const [uuid, nota] = editable() ?? []
      if (!uuid || !nota) return
      const monto = cada(2) ? nota.debe : centavos(nota.debe / 2)
      const { quien } = nota
      // The balance pays only if it covers the whole amount; it is never mixed with another method
      // here.
      const conSaldo = libreta.aFavor[quien] >= monto && suyo(quien)
      const metodoPago = conSaldo ? METODO_SALDO_FAVOR : azar.uno(['EFECTIVO', 'TRANSFERENCIA'])
      const venta = buscar('ListaVentas').porUuid(uuid)!
      const { idUuid } = await registrarAbono(venta, { monto, metodoPago })
      nota.debe = centavos(nota.debe - monto)
      p.deber(quien, -monto)
      if (conSaldo) {
        nota.deSaldo = centavos(nota.deSaldo + monto)
        libreta.aFavor[quien] = centavos(libreta.aFavor[quien] - monto)
      }
      const efectivo = metodoPago === 'EFECTIVO' ? monto : 0
      // A payment without cash is entered too, with 0, so that quitarAbono can tell by its id that
      // the note has payments.
      nota.efectivo = [...nota.efectivo, { abono: idUuid, caja, monto: efectivo }]
      p.efectivo(efectivo)
    },
    async quitarAbono() {
      const conAbono = ({ efectivo, deSaldo }: Nota) => deSaldo > 0 || efectivo.some(({ abono }) => abono)
      const [uuid, nota] = p.mia(libreta.notas, conAbono) ?? []
      if (!uuid || !nota || (nota.deSaldo && !suyo(nota.quien))) return
      // Drawn from the stored sale and not from the notebook, so a balance payment made at the
      // sale can come up as well. Undoing that one makes a cash sale owe again.
      const abono = azar.uno((await p.completa(uuid)).abonos.filter(uno => !estaAnulado(uno)))
      await anularAbono(abono, permiso)
      const { montoAbono } = abono
      nota.debe = centavos(nota.debe + montoAbono)
      p.deber(nota.quien, montoAbono)
      if (abono.metodoPago === METODO_SALDO_FAVOR) {
        nota.deSaldo = centavos(nota.deSaldo - montoAbono)
        libreta.aFavor[nota.quien] = centavos(libreta.aFavor[nota.quien] + montoAbono)
      }
      // Balance payments made at the sale have no entry under their id, hence the 0.
      p.efectivo(-(nota.efectivo.find(pago => pago.abono === abono.idUuid)?.monto ?? 0))
      nota.efectivo = nota.efectivo.filter(pago => pago.abono !== abono.idUuid)
    },
    /** The money is where it was sold. */
    async corregirPago() {
      // Leaves out notes that balance paid in full and those with later payments, so the one entry
      // left is the payment made at the sale.
      const alContado = (nota: Nota) =>
        !nota.debe &&
        !nota.aCredito &&
        !nota.apartado &&
        nota.deSaldo < nota.total &&
        nota.efectivo.length === 1
      const [uuid, nota] = p.mia(libreta.notas, alContado) ?? []
      if (!uuid || !nota) return
      const { efectivo: ahora, como } = p.pago(centavos(nota.total - nota.deSaldo))
      await cambiarFormaPago(await p.completa(uuid), como, permiso)
      // Only the difference moves, in the drawer of the sale. From 100 in cash to 0 in cash, that
      // drawer gets -100.
      p.efectivo(ahora - nota.efectivo[0]!.monto, nota.caja)
      nota.efectivo = [{ caja: nota.caja, monto: ahora }]
    },
    /** Pieces come back, or others are added, wherever this till stands by now. */
    async cambiarNota() {
      const [uuid, nota] =
        editable(({ movidas }) => movidas.every(({ series, pagada }) => !series.length && !pagada)) ?? []
      if (!uuid || !nota) return
      const anterior = await p.completa(uuid)
      const nueva = cada(2) ? p.tomar(SIN_SERIE) : undefined
      const [primera, ...resto] = nota.movidas
      // Without a new piece the first line loses one unit, and disappears when it had just one.
      const quedan = nueva
        ? [...nota.movidas, nueva]
        : [{ ...primera!, cantidad: primera!.cantidad - 1 }, ...resto].filter(({ cantidad }) => cantidad > 0)
      const total = suma(quedan)
      // The new total may not fall below what is already paid. With a total of 100 and 40 owed, 60
      // is paid, so a new total of 50 is refused.
      if (!quedan.length || total < nota.total - nota.debe) return
      // Items and movidas are matched by position, so both must be in the same order.
      const conservadas = anterior.items.flatMap((item, i) => {
        const cantidad = nueva || i ? item.cantidad : item.cantidad - 1
        // A set has its pieces in it.
        const { componentesKit } = p.renglon({ ...nota.movidas[i]!, cantidad })
        return cantidad > 0 ? { ...item, cantidad, componentesKit } : []
      })
      const lineas = [...conservadas, ...(nueva ? [p.renglon(nueva)] : [])]
      const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 })
      await guardarCredito(anterior, { ...p.documento([], nota.quien, true), lineas, totales }, permiso)
      p.vender(nota.movidas, -1)
      p.vender(quedan)
      p.deber(nota.quien, total - nota.total)
      // The debt moves by as much as the total: 100 with 40 owed, changed to 130, leaves 70 owed.
      Object.assign(nota, { movidas: quedan, debe: centavos(nota.debe + total - nota.total), total })
    },
    async unir() {
      // Both draws can give the same note, and a note can't be joined with itself.
      const [una, otra] = [editable(), editable()]
      if (!una || !otra || una[0] === otra[0]) return
      const dos = await Promise.all([una, otra].map(([uuid]) => p.completa(uuid)))
      if (fallaAlUnir(dos)) return
      const unida = await unirNotas(dos)
      const suyas = [una[1], otra[1]]
      for (const [uuid] of [una, otra]) libreta.notas.delete(uuid)
      // Adds one figure of both notes. Debts of 40 and 50 give a joined note that owes 90.
      const total = (cual: 'total' | 'debe' | 'deSaldo') =>
        centavos(suyas.reduce((suma, nota) => suma + nota[cual], 0))
      // The joined note has a new id, so both old entries are gone by now. What isn't listed
      // below, such as the customer, is taken from the first note.
      libreta.notas.set(unida.idUuid, {
        ...suyas[0]!,
        movidas: suyas.flatMap(({ movidas }) => movidas),
        efectivo: suyas.flatMap(({ efectivo }) => efectivo),
        total: total('total'),
        debe: total('debe'),
        deSaldo: total('deSaldo'),
      })
      libreta.tocar(unida.idUuid, caja)
    },
  }
}
