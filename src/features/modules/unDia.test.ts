/*
 * Plays a shop's day of random trades on the real services and keeps a notebook of plain variables
 * beside them. Each task does one thing in the program, such as a sale, a layaway, an exchange or
 * a parked car, and enters what should follow from it in the notebook. After each step revisar
 * compares drawer, stock, debts, balances and the producer's share with the notebook. A seed
 * decides the draws, so a failure names a step that can be reached again. The tasks share one till
 * and run strictly one after the other.
 */
import { expect, it } from 'vitest'
import { Azar } from '#bench/Azar'
import type { Permiso } from '#business/consent/pedirPermiso'
import { type FormaPagoElegida, SIN_PAGO } from '#business/document/FormaPagoElegida'
import { precioSinIva } from '#business/price/precioConIva'
import { guardarCampana } from '#business/price/pruebas'
import { redondear2, redondear6 } from '#data/database/valores'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { obtenerCascos } from '#features/autoparts/cores/ListaCascos'
import { recibirCasco } from '#features/autoparts/cores/recibirCasco'
import { fichaDePrueba } from '#features/autoparts/pruebas'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { cobrarEncargo } from '#features/pos/puertas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { registrarAbono } from '#features/sales/registrarAbono'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { buscar, registrar } from '#registry'
import { cuentaDe } from './consignment/cuentaDe'
import { liquidar as liquidarProductor } from './consignment/liquidar'
import { nuevaConsignacion } from './consignment/nuevaConsignacion'
import { encargos as deMostrador, obtenerEncargos } from './counter-orders/ListaEncargos'
import { pasarA } from './counter-orders/moverEncargo'
import { nuevoEncargo } from './counter-orders/nuevoEncargo'
import { Despachador } from './dispatch/counter/Despachador'
import { totalDeNota } from './dispatch/ListaNotas'
import { EditorCambio } from './exchanges/EditorCambio'
import { apartados as deRopa, obtenerApartados } from './layaway/ListaApartados'
import { nuevoApartado } from './layaway/nuevoApartado'
import { obtenerBoletos } from './parking/ListaBoletos'
import { obtenerTarifas } from './parking/Tarifa'
import { ControladorPatio } from './parking/yard/ControladorPatio'

/** `PASOS=1000 SEMILLAS=7,8 npx vitest run modules/unDia` makes them other days, with more to do. */
const PASOS = Number(process.env.PASOS ?? 200)
/**
 * Each seed is a test of its own, with its own day.
 */
const SEMILLAS = (process.env.SEMILLAS ?? '26,46').split(',').map(Number)
/**
 * Stands in for a consent that nobody is asked for; the kind follows from where it is passed.
 */
const permiso = <C extends string>() => ({ via: 'derecho', fecha: '' }) as unknown as Permiso<C>

/** What the customer pays, with and without the offer. */
const ESTANTE = {
  Vestido: { paga: 1000, iva: 16 },
  Foco: { paga: 99.99, iva: 16, oferta: 89.99 },
  Clavo: { paga: 48, iva: 16 },
  Leche: { paga: 30, iva: 0, oferta: 27 },
  // Who brings no old one leaves a deposit.
  Alternador: { paga: 2000, iva: 16 },
  // Some are the shop's own, all others a producer's.
  Mango: { paga: 100, iva: 0, oferta: 90 },
} satisfies Record<string, { paga: number; iva: 0 | 16; oferta?: number }>
type Producto = keyof typeof ESTANTE
const PRODUCTOS = Object.keys(ESTANTE) as Producto[]
/**
 * For each alternator, tax included.
 */
const DEPOSITO = 300
/**
 * Percent that the shop keeps: of 1000 sold for the producer, 800 are his.
 */
const COMISION = 20
const SUYOS = 30
const DEL_PRODUCTOR = 5000

const NOMBRES = ['Ana', 'Beto'] as const
type Nombre = (typeof NOMBRES)[number]

/**
 * One line of goods with the price agreed at the time, which later offers don't touch. The
 * quantity shrinks as pieces are exchanged.
 */
interface Renglon {
  readonly que: Producto | 'Bomba' | 'Estancia'
  readonly paga: number
  /** What the customer has of it by now. */
  cantidad: number
  /** The producer's. */
  readonly ajeno?: boolean
}
/**
 * A sale as the notebook knows it, with what is needed to undo it: the cash that came in, the
 * debt, the balance used and the lines.
 */
interface Nota {
  readonly renglones: Renglon[]
  readonly total: number
  readonly descuento: number
  readonly quien?: Nombre
  efectivo: number
  debe: number
  /** Paid with what the customer had left here. */
  readonly deSaldo?: number
  /** What has been paid for it in any way, and not given back for old parts. */
  pagado: number
  /** Something of it came back: it can't be cancelled any more. */
  fija?: boolean
  /** What waits again when it is cancelled. */
  readonly reabrir?: () => unknown
}
/**
 * A layaway or an order not yet delivered. Its goods still count as stock; only the advance has
 * moved.
 */
interface Pendiente {
  readonly id: string
  readonly quien: Nombre
  readonly renglones: readonly Renglon[]
  readonly anticipo: number
}

const importe = (renglones: readonly Renglon[]) =>
  redondear2(renglones.reduce((suma, { paga, cantidad }) => suma + paga * cantidad, 0))

it.each(SEMILLAS)(
  'a day of small trades agrees with a notebook (%s)',
  async semilla => {
    // Choices come from this one source, so an extra draw anywhere changes all that follows for
    // the same seed.
    const azar = new Azar(semilla)
    // True once in so many times on average.
    const uno = (cada: number) => azar.entero(1, cada) === 1
    // Takes the entry out of the list, so that it can't be delivered and cancelled as well. An
    // empty list gives undefined, and the tasks then do nothing.
    const sacarUno = <T>(lista: T[]): T | undefined => lista.splice(azar.entero(0, lista.length - 1), 1)[0]
    // Stock and credit are far beyond what a day of the usual length uses up. Nails allow
    // decimals, since they are asked for in quarters.
    const { caja, articulo, cliente, ventas } = await abrirCaja({
      articulos: PRODUCTOS.map(nombre => ({
        nombre,
        stock: nombre === 'Mango' ? SUYOS : 5000,
        precioVenta: precioSinIva(ESTANTE[nombre].paga),
        precioCompra: 10,
        tasaIva: ESTANTE[nombre].iva ? '16' : '0',
        permiteDecimales: nombre === 'Clavo',
      })),
      clientes: NOMBRES.map(nombreCliente => ({ nombreCliente, creditoCliente: 1e9 })),
      modulos: {
        promociones: true,
        apartado: true,
        encargos_mostrador: true,
        cambios: true,
        cascos_cambio: true,
        despachador: true,
        consignacion: true,
        cobro_estacionamiento: true,
      },
    })
    const cajas = registrar('ServicioCaja', new ServicioCaja())
    await cajas.lectura
    registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
    // The file takes the deposit without tax, while the notebook reckons with the 300 that the
    // customer pays.
    await fichaDePrueba(articulo('Alternador'), {
      requiere_casco: true,
      importe_casco: precioSinIva(DEPOSITO),
    })
    const patio = new ControladorPatio()
    // The tasks look into these lists without waiting, so they have to be loaded first.
    await Promise.all([obtenerCascos().carga, obtenerBoletos().carga, obtenerTarifas().carga])
    const proveedores = registrar('ListaProveedores', new ListaProveedores())
    const { idUuid: proveedor } = await proveedores.guardar(proveedores.nuevo({ nombre: 'DON CHON' }))
    const { f: deMango, renglones: mangos } = nuevaConsignacion()
    for (const [campo, valor] of Object.entries({ folio: 'M-1', proveedor, comision: `${COMISION}` }))
      deMango.cambiar(campo as 'folio', valor)
    mangos.agregar(articulo('Mango'), DEL_PRODUCTOR)
    const consignacion = (await deMango.guardar())!

    // Here the notebook begins. Mangoes count together, 30 of the shop and 5000 of the producer,
    // as the article has a single stock.
    const hay = Object.fromEntries(PRODUCTOS.map(que => [que, 5000])) as Record<Producto, number>
    hay.Mango = SUYOS + DEL_PRODUCTOR
    // How many of the mangoes left are the shop's own; the next variable is the money taken for
    // the producer's.
    let propios = SUYOS
    let vendidoAjeno = 0
    let cajon = 0
    const deben: Record<Nombre, number> = { Ana: 0, Beto: 0 }
    const aFavor: Record<Nombre, number> = { Ana: 0, Beto: 0 }
    const ofertas = new Set<Producto>()
    const notas = new Map<string, Nota>()
    const apartados: Pendiente[] = []
    const encargos: Pendiente[] = []
    // Each entry is the very function that will charge that dispatch note.
    const despachos: (() => Promise<unknown>)[] = []
    const autos: [id: string, paga: number][] = []
    const cascos: { readonly nota: Nota; readonly venta: string; faltan: number }[] = []

    // Rounded after each entry, so that fractions of a cent don't pile up over the day. Money
    // given back comes in as a negative amount.
    const cobrado = (monto: number) => {
      cajon = redondear2(cajon + monto)
    }
    const sumarA = (cuenta: Record<Nombre, number>, quien: Nombre, monto: number) => {
      cuenta[quien] = redondear2(cuenta[quien] + monto)
    }
    // A product without an offer falls back to its normal price.
    const precio = (que: Producto) => {
      const { paga, oferta = paga }: { paga: number; oferta?: number } = ESTANTE[que]
      return ofertas.has(que) ? oferta : paga
    }
    const esProducto = (que: Renglon['que']): que is Producto => que in ESTANTE
    /** Out of the shop, or back into it. */
    const mover = ({ que, ajeno, paga }: Renglon, cantidad: number) => {
      // A pump made to order and a parking stay were never on the shelf. For the rest a negative
      // quantity goes out: 3 of the producer's mangoes at 100 leave as -3 and add 300 to his
      // sales.
      if (!esProducto(que)) return
      hay[que] = redondear6(hay[que] + cantidad)
      if (ajeno) vendidoAjeno = redondear2(vendidoAjeno - paga * cantidad)
      else if (que === 'Mango') propios += cantidad
    }
    // The shop's own mangoes go first. With 2 of them left, a sale of 5 becomes one line of 2 and
    // one of 3 for the producer. Other products keep a single line, because the empty part is
    // filtered out.
    const sacar = (renglones: readonly Renglon[]): Renglon[] =>
      renglones.flatMap(renglon => {
        const suyos = renglon.que === 'Mango' ? Math.min(propios, renglon.cantidad) : renglon.cantidad
        const partes = [
          { ...renglon, cantidad: suyos },
          { ...renglon, cantidad: renglon.cantidad - suyos, ajeno: true },
        ].filter(({ cantidad }) => cantidad > 0)
        for (const parte of partes) mover(parte, -parte.cantidad)
        return partes
      })
    // Two draws, but the same product twice makes one line. Nails come in quarters from 0.25 to
    // 7.5, the rest in 1 to 7 pieces.
    const pedir = (de: readonly Producto[] = PRODUCTOS): Renglon[] =>
      [...new Set([azar.uno(de), azar.uno(de)])].map(que => ({
        que,
        paga: precio(que),
        cantidad: que === 'Clavo' ? azar.entero(1, 30) / 4 : azar.entero(1, 7),
      }))
    // Cash two times out of three. The second value is the answer to the payment window, as a pair
    // of its name and its result.
    const formaDePago = () => {
      const enEfectivo = !uno(3)
      const forma = enEfectivo
        ? { formaPagoSat: '01', tipoCobro: 'EFECTIVO' }
        : { formaPagoSat: '28', tipoCobro: 'TARJETA_DEBITO' }
      return { enEfectivo, respuesta: ['forma-de-pago', { ...SIN_PAGO, ...forma }] as [string, unknown] }
    }
    const completa = async (uuid: string) => (await buscar('ServicioVentas').cargarVentaLocal(uuid))!

    /** Charges what is open on the till. */
    const cobrar = async (
      pedidos: readonly Renglon[],
      {
        quien,
        descuento = 0,
        anticipo = 0,
        deposito = 0,
        reabrir,
      }: Partial<Record<'descuento' | 'anticipo' | 'deposito', number>> & Pick<Nota, 'quien' | 'reabrir'>,
    ) => {
      // The till must agree before anything is charged. Two alternators at 2000 with their
      // deposits make 4600; an advance lowers what is left to pay, not the total.
      const total = redondear2(importe(pedidos) + deposito - descuento)
      const falta = redondear2(total - anticipo)
      expect([caja.actual.totales.total, caja.actual.porPagar]).toEqual([total, falta])
      // Credit needs a known customer and something left to pay.
      const aCredito = quien !== undefined && falta > 0 && uno(3)
      if (aCredito) await caja.cambiarFormaPago('CREDITO')
      const { enEfectivo, respuesta } = formaDePago()
      // A credit sale asks in a dialog whether to use the balance, so that answer is needed
      // whenever there is one, also for a no.
      const conSaldo = aCredito && aFavor[quien] > 0
      // In the window of a cash sale it pays what it can, and he the rest.
      const usaSaldo = quien !== undefined && falta > 0 && aFavor[quien] > 0 && uno(2)
      // No more of the balance than the sale still needs. Where it covers everything, no form of
      // payment is chosen.
      const deSaldo = usaSaldo ? Math.min(aFavor[quien], falta) : 0
      const forma = deSaldo === falta ? SIN_PAGO : (respuesta[1] as FormaPagoElegida)
      const alContado: [string, unknown] = deSaldo ? [respuesta[0], { ...forma, aFavor: deSaldo }] : respuesta
      // The answers must match the windows that open: the kind of sale for credit, the payment for
      // a cash sale, and none where the advance has paid it all.
      const respuestas: [string, unknown][] = aCredito ? [['tipo-de-venta', true]] : falta ? [alContado] : []
      if (conSaldo) respuestas.push(['dialogo', usaSaldo])
      // The sale waits for its windows, so it has to run side by side with the answers.
      const [venta] = await Promise.all([caja.cobrarVenta(), responder(...respuestas)])
      const debe = aCredito ? redondear2(falta - deSaldo) : 0
      // On credit with a total of 1000, an advance of 300 and 200 from the balance, 500 are owed
      // and 500 count as paid. The advance isn't part of the cash here, since it was entered when
      // it was given.
      const nota: Nota = {
        renglones: sacar(pedidos),
        total,
        descuento,
        quien,
        reabrir,
        efectivo: !aCredito && enEfectivo ? redondear2(falta - deSaldo) : 0,
        debe,
        deSaldo,
        pagado: redondear2(total - debe),
      }
      cobrado(nota.efectivo)
      if (quien) {
        sumarA(deben, quien, debe)
        sumarA(aFavor, quien, -deSaldo)
      }
      notas.set(venta!.idUuid, nota)
      return { nota, venta: venta!.idUuid }
    }

    // Only an advance given back in cash changes the drawer; the other two answers leave it alone.
    const cancelarPendiente = async (anticipo: number, cancelar: () => Promise<unknown>) => {
      const forma = azar.uno(['EFECTIVO', 'TARJETA', 'nada'])
      await Promise.all([cancelar(), responder(['dialogo', forma])])
      if (forma === 'EFECTIVO') cobrado(-anticipo)
    }

    // The keys are drawn by name further down. A task that finds nothing to work on returns, and
    // the check after it must still hold.
    const tareas: Record<string, () => Promise<unknown>> = {
      async vender() {
        const quien = uno(3) ? undefined : azar.uno(NOMBRES)
        const conDescuento = uno(5)
        // A discount of 1.50 goes off the whole sale, and then only these three products are
        // drawn.
        const pedidos = pedir(conDescuento ? ['Foco', 'Clavo', 'Leche'] : PRODUCTOS)
        for (const { que, cantidad } of pedidos) await caja.agregarArticulo(articulo(que), cantidad)
        if (quien) caja.actual.comprador.fijarCliente(cliente(quien))
        const descuento = conDescuento ? 1.5 : 0
        caja.actual.fijarDescuento(String(descuento))
        await cobrar(pedidos, { quien, descuento })
      },
      async venderConCasco() {
        const quien = azar.uno(NOMBRES)
        const cantidad = azar.entero(1, 3)
        await caja.piezas.agregar(articulo('Alternador'), cantidad, { casco: true })
        caja.actual.comprador.fijarCliente(cliente(quien))
        const pedidos: Renglon[] = [{ que: 'Alternador', paga: precio('Alternador'), cantidad }]
        // The spread copies the reference to the note, so what changes here later is also seen
        // through notas.
        cascos.push({
          ...(await cobrar(pedidos, { quien, deposito: DEPOSITO * cantidad })),
          faltan: cantidad,
        })
      },
      async traerCasco() {
        // A cancelled sale has left notas, and its old parts are no longer expected.
        const casco = azar.uno(cascos.filter(({ faltan, venta }) => faltan > 0 && notas.has(venta)))
        if (!casco) return
        const { nota, venta } = casco
        const cantidad = azar.entero(1, casco.faltan)
        // While something is owed the deposit goes to the account, not out of the drawer.
        const forma = nota.debe > 0 || uno(3) ? 'saldo_favor' : 'efectivo'
        const traido = { cantidad, porPieza: DEPOSITO, forma, condicion: 'reconstruible', notas: '' } as const
        await recibirCasco(
          obtenerCascos().pendientes.find(({ idVenta }) => idVenta === venta)!,
          traido,
          permiso(),
        )
        const monto = DEPOSITO * cantidad
        casco.faltan -= cantidad
        nota.fija = true
        // Cash leaves the drawer. Otherwise it depends on what was paid: with 4600 owed and
        // nothing paid, one old part lowers the debt to 4300; with enough paid, the 300 become a
        // balance.
        if (forma === 'efectivo') cobrado(-monto)
        else if (monto > nota.pagado) {
          // What he never paid is no longer owed.
          nota.debe = redondear2(nota.debe - monto)
          // Leaves before the last line, because nothing that had been paid was given back.
          return sumarA(deben, nota.quien!, -monto)
        } else sumarA(aFavor, nota.quien!, monto)
        nota.pagado = redondear2(nota.pagado - monto)
      },
      // Pays the whole debt of one sale in cash. The amount joins the cash of the note, so a later
      // cancellation gives it back as well.
      async abonar() {
        const [uuid, nota] = azar.uno([...notas].filter(([, { debe }]) => debe > 0)) ?? []
        if (!uuid || !nota) return
        await registrarAbono(ventas.porUuid(uuid)!, { monto: nota.debe, metodoPago: 'EFECTIVO' })
        cobrado(nota.debe)
        sumarA(deben, nota.quien!, -nota.debe)
        nota.efectivo = redondear2(nota.efectivo + nota.debe)
        nota.pagado = redondear2(nota.pagado + nota.debe)
        nota.debe = 0
      },
      async cancelar() {
        const [uuid, nota] = azar.uno([...notas]) ?? []
        if (!uuid || !nota) return
        const cancelada = cancelarVenta(await completa(uuid), permiso())
        // A sale of which something came back must refuse, and the notebook stays as it was.
        if (nota.fija) return expect(cancelada).rejects.toThrow()
        await cancelada
        notas.delete(uuid)
        for (const renglon of nota.renglones) mover(renglon, renglon.cantidad)
        // Just the cash comes out of the drawer; debt and used balance are undone on the
        // customer's account.
        cobrado(-nota.efectivo)
        if (nota.quien) {
          sumarA(deben, nota.quien, -nota.debe)
          sumarA(aFavor, nota.quien, nota.deSaldo ?? 0)
        }
        // A layaway, order, dispatch note or parked car waits again and may be charged once more.
        nota.reabrir?.()
      },

      async apartar() {
        const quien = azar.uno(NOMBRES)
        const pedidos = pedir()
        const { f, renglones } = nuevoApartado()
        for (const { que, cantidad } of pedidos) renglones.agregar(articulo(que), cantidad)
        const total = importe(pedidos)
        // One in five pays everything at once, so that delivery has nothing left to charge; the
        // others give 21 to 90 percent.
        const anticipo = uno(5) ? total : redondear2(total * (azar.entero(21, 90) / 100))
        f.cambiar('cliente', cliente(quien).idUuid)
        f.cambiar('anticipo', `${anticipo}`)
        const { enEfectivo, respuesta } = formaDePago()
        const [apartado] = await Promise.all([f.guardar(), responder(respuesta)])
        expect(apartado!.total).toBe(total)
        if (enEfectivo) cobrado(anticipo)
        // The lines keep today's prices, which must still hold at delivery if an offer has come or
        // gone by then.
        apartados.push({ id: apartado!.idUuid, quien, renglones: pedidos, anticipo })
      },
      async entregarApartado() {
        const suyo = sacarUno(apartados)
        if (!suyo) return
        const { id, quien, renglones, anticipo } = suyo
        // Puts the layaway on the till; the helper below then charges what the advance left open.
        await deRopa.cobrar(obtenerApartados().porUuid(id)!)
        await cobrar(renglones, { quien, anticipo, reabrir: () => apartados.push(suyo) })
      },
      async cancelarApartado() {
        const suyo = sacarUno(apartados)
        if (suyo)
          await cancelarPendiente(suyo.anticipo, () => deRopa.cancelar(obtenerApartados().porUuid(suyo.id)!))
      },

      async encargar() {
        const quien = azar.uno(NOMBRES)
        const que = azar.uno(['Bomba', 'Alternador', 'Foco'] as const)
        // A price of its own from 1.00 to 900.00, whatever the shelf says.
        const pedido: Renglon = { que, paga: azar.entero(100, 90_000) / 100, cantidad: azar.entero(1, 4) }
        const anticipo = uno(4) ? 0 : redondear2(importe([pedido]) / 2)
        const f = nuevoEncargo()
        f.cambiar('cliente', cliente(quien).idUuid)
        f.cambiar('pieza', que)
        // The pump isn't an article of the shop and is ordered by its name alone.
        if (esProducto(que)) f.cambiar('articulo', articulo(que).idUuid)
        f.cambiar('cantidad', `${pedido.cantidad}`)
        f.cambiar('precio', `${pedido.paga}`)
        f.cambiar('anticipo', `${anticipo}`)
        const { enEfectivo, respuesta } = formaDePago()
        // Without an advance no payment window opens, and an unused answer would be left over.
        const [encargo] = await Promise.all([f.guardar(), responder(...(anticipo ? [respuesta] : []))])
        if (enEfectivo) cobrado(anticipo)
        encargos.push({ id: encargo!.idUuid, quien, renglones: [pedido], anticipo })
      },
      async entregarEncargo() {
        const suyo = sacarUno(encargos)
        if (!suyo) return
        const encargo = obtenerEncargos().porUuid(suyo.id)!
        // An order still "solicitado" has to be received before it can be charged. One that came
        // back through a cancelled sale may be past that.
        await deMostrador.cobrar(
          encargo.estado === 'solicitado' ? await pasarA('recibido')(encargo) : encargo,
        )
        await cobrar(suyo.renglones, { ...suyo, reabrir: () => encargos.push(suyo) })
      },
      async cancelarEncargo() {
        const suyo = sacarUno(encargos)
        if (suyo)
          await cancelarPendiente(suyo.anticipo, () =>
            deMostrador.cancelar(obtenerEncargos().porUuid(suyo.id)!),
          )
      },

      async despachar() {
        const pedidos = pedir()
        const de = new Despachador()
        de.f.cambiar('despachador', 'Rosa')
        for (const { que, cantidad } of pedidos) await de.renglones.agregar(articulo(que), cantidad)
        const nota = (await de.f.guardar())!
        de.alCerrar()
        expect(totalDeNota(nota)).toBe(importe(pedidos))
        const { idUuid: id, folio, renglones: lineas } = nota
        // Puts itself back on the list when its sale is cancelled. The prices stay those of the
        // moment of dispatch.
        const cobrarla = async () => {
          await cobrarEncargo({ encargo: { tipo: 'nota_despacho', id, titulo: `Nota ${folio}` }, lineas })
          await cobrar(pedidos, { reabrir: () => despachos.push(cobrarla) })
        }
        despachos.push(cobrarla)
      },
      cobrarDespacho: async () => sacarUno(despachos)?.(),

      async estacionar() {
        // Minutes parked and what they should cost: 5 are free, 40 cost 25 and 140 cost 55.
        const [minutos, paga] = azar.uno([
          [5, 0],
          [40, 25],
          [140, 55],
        ] as const)
        await patio.registrarEntrada()
        const boleto = patio.ultima!
        // The entry is moved into the past, which saves the wait.
        await obtenerBoletos().guardar(
          { ...boleto, entrada: new Date(Date.now() - minutos * 60_000) },
          boleto,
        )
        autos.push([boleto.idUuid, paga])
      },
      async salir() {
        const auto = sacarUno(autos)
        if (!auto) return
        const [id, paga] = auto
        patio.elegir(obtenerBoletos().porUuid(id)!)
        const { enEfectivo, respuesta } = formaDePago()
        // The exit's sale isn't taken from its result but found as the one that wasn't there
        // before.
        const antes = new Set(ventas.todos.map(({ idUuid }) => idUuid))
        await Promise.all([patio.cobrarSalida(), responder(...(paga ? [respuesta] : []))])
        const nuevas = ventas.todos.filter(({ idUuid }) => !antes.has(idUuid))
        // A free stay must leave no sale at all.
        expect(nuevas.map(({ total }) => total)).toEqual(paga ? [paga] : [])
        if (!paga) return
        const efectivo = enEfectivo ? paga : 0
        cobrado(efectivo)
        notas.set(nuevas[0]!.idUuid, {
          renglones: [{ que: 'Estancia', paga, cantidad: 1 }],
          total: paga,
          descuento: 0,
          efectivo,
          debe: 0,
          pagado: paga,
          reabrir: () => autos.push(auto),
        })
      },

      /** For something dearer or cheaper, or for his money. */
      async cambiar() {
        // Hides the imported orders within this task. Parking can't be exchanged, and a discounted
        // sale is taken only with a single line.
        const deMostrador = [...notas].filter(
          ([, { renglones, descuento }]) =>
            renglones[0]!.que !== 'Estancia' && (!descuento || renglones.length === 1),
        )
        const [uuid, nota] = azar.uno(deMostrador) ?? []
        if (!uuid || !nota) return
        const editor = new EditorCambio()
        await editor.leerTicket(uuid)
        // The editor must offer just as much as the customer still has after earlier exchanges.
        expect(editor.piezas.reduce((suma, { cantidad }) => suma + cantidad, 0)).toBe(
          nota.renglones.reduce((suma, { cantidad }) => suma + cantidad, 0),
        )
        const pieza = azar.uno(editor.piezas)
        // There may be no piece left, when all of them came back before.
        if (!pieza) return
        // Spreads the discount over the price. Two bulbs at 99.99 less 1.50 cost 198.48, so one is
        // worth 99.24.
        const parte = nota.descuento ? nota.total / (nota.total + nota.descuento) : 1
        // The same product can stand in several lines, bought at different prices or from
        // different owners. Name, lot and price paid together find the line that the editor means.
        const suyo = nota.renglones.find(
          ({ que, cantidad, ajeno = false, paga }) =>
            cantidad > 0 &&
            que.toUpperCase() === pieza.nombre.toUpperCase() &&
            ajeno === Boolean(pieza.mercancia[0]?.lote) &&
            redondear2(paga * parte) === redondear2(pieza.precio),
        )!
        // Of nails less than one may be left, such as 0.25.
        const cuantas = Math.min(1, pieza.cantidad)
        editor.devolver(pieza, cuantas)
        const vale = redondear2(suyo.paga * parte * cuantas)
        // A damaged piece doesn't go back on the shelf. Mangoes are left out of this.
        const danada = suyo.que !== 'Mango' && uno(5)
        editor.f.cambiar('danada', danada)
        const nuevo = uno(3) ? undefined : azar.uno(PRODUCTOS)
        if (nuevo) await editor.elegir('sale', articulo(nuevo))
        // Another one of the same is his for what he paid.
        const cuesta = !nuevo ? 0 : nuevo === suyo.que ? redondear2(suyo.paga * parte) : precio(nuevo)
        // Above zero the customer pays, below zero he gets money. A bulb of 99.99 for a dress of
        // 1000 costs him 900.01 more; for milk at 30 he gets 69.99 back.
        const diferencia = redondear2(cuesta - vale)
        expect(editor.diferencia).toBe(diferencia)
        // Where the sale is still owed it goes to the account. A sale without a customer has no
        // account and no debt, so it is settled in cash.
        const aCuenta = nota.debe > 0 || (nota.quien !== undefined && uno(4))
        editor.f.cambiar('forma', aCuenta ? 'abono_cuenta_taller' : 'efectivo')
        const { enEfectivo, respuesta } = formaDePago()
        const [cambio] = await Promise.all([
          editor.f.guardar(),
          responder(...(diferencia > 0 ? [respuesta] : [])),
        ])
        expect(cambio, editor.f.falla?.mensaje).toBeDefined()
        nota.fija = true
        suyo.cantidad = redondear6(suyo.cantidad - cuantas)
        // The new one goes out before the other one is back on the shelf.
        if (nuevo) nota.renglones.push(...sacar([{ que: nuevo, paga: cuesta, cantidad: 1 }]))
        if (!danada) mover(suyo, cuantas)
        // Money back goes to the balance or out of the drawer. What the customer adds reaches the
        // drawer only if he pays in cash.
        if (diferencia < 0 && aCuenta) sumarA(aFavor, nota.quien!, -diferencia)
        else if (diferencia < 0 || enEfectivo) cobrado(diferencia)
      },

      async ofrecer() {
        // Turns the offer on, or off if it was on. Ten percent off gives the offer prices listed
        // at the top: 89.99, 27 and 90.
        const que = azar.uno(['Foco', 'Leche', 'Mango'] as const)
        const activa = !ofertas.has(que)
        if (activa) ofertas.add(que)
        else ofertas.delete(que)
        const idsProductos = [articulo(que).idUuid]
        await guardarCampana(que, { alcance: 'productos', idsProductos, valor: 10, apagada: !activa })
      },
    }

    // One comparison for everything, so a failure shows each figure that is off at once, under the
    // name of the step.
    const revisar = async (donde: string) => {
      // While the producer is unpaid, the drawer is the sum of these two figures; once he has his
      // money, the first alone must match it.
      const { pendiente, reserva } = cajas.resumen(new Date())
      const { vendido, neto } = await cuentaDe(consignacion)
      expect(
        {
          cajon: redondear2(pendiente + reserva),
          hay: Object.fromEntries(PRODUCTOS.map(que => [que, articulo(que).stock])),
          deben: Object.fromEntries(NOMBRES.map(quien => [quien, cliente(quien).deudaCliente])),
          aFavor: Object.fromEntries(NOMBRES.map(quien => [quien, cliente(quien).saldoFavor])),
          productor: [vendido, neto],
        },
        donde,
      ).toEqual({
        cajon,
        hay,
        deben,
        aFavor,
        productor: [vendidoAjeno, redondear2(vendidoAjeno * (1 - COMISION / 100))],
      })
    }
    // Enough to give money back all day.
    await caja.agregarArticulo(articulo('Vestido'), 1000)
    // A thousand dresses at 1000 in cash. This sale isn't in notas, so no task can cancel or
    // exchange it and take the money away again.
    await Promise.all([
      caja.cobrarVenta(),
      responder(['forma-de-pago', { ...SIN_PAGO, formaPagoSat: '01', tipoCobro: 'EFECTIVO' }]),
    ])
    // Entered by hand, as this sale went past the helper that keeps the notebook.
    hay.Vestido -= 1000
    cobrado(1_000_000)

    // Listed again to be drawn more often: sales three times as often as most tasks, exchanges
    // twice.
    const nombres = [...Object.keys(tareas), 'vender', 'vender', 'cambiar']
    for (let paso = 1; paso <= PASOS; paso++) {
      const tarea = azar.uno(nombres)
      // Says which step broke and keeps the first error as its cause.
      await tareas[tarea]!().catch(error => {
        throw new Error(`step ${paso}: ${tarea}`, { cause: error })
      })
      // The till is closed once halfway, after step 100 of 200. It comes before the check, which
      // must find the same money on either side of it.
      if (paso === Math.ceil(PASOS / 2)) await cajas.registrarCorte(permiso())
      await revisar(`step ${paso}: ${tarea}`)
    }
    // Read before paying, for this is the amount that leaves the drawer.
    const cuenta = await cuentaDe(consignacion)
    await liquidarProductor(consignacion, 'efectivo', cuenta, permiso())
    cobrado(-cuenta.neto)
    expect(redondear2(cajas.resumen(new Date()).pendiente)).toBe(cajon)
    // Beyond the notebook, the ledger's own check must have nothing to report.
    expect(await revisarLibro()).toEqual([])
  },
  120_000,
)
