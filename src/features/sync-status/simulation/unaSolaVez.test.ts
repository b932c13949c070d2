/*
 * Checks that each kind of change to money, goods or debts counts exactly once, however it is
 * repeated or interrupted. `CAMBIOS` describes every change by how to prepare it, how it is seen
 * and how it is done, and one block of tests runs them all through `dejar`, which returns the
 * difference between two counts of everything. The first test of each block records the expected
 * difference and the others compare theirs with it, so they have to run in order. Two tills, one
 * cloud and their growing history are shared by all tests, which is why differences are compared
 * and not totals.
 */
import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { redondear2 } from '#data/database/valores'
import { SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { nuevaTienda } from './equipos'

/**
 * Cast to never because never fits any parameter type, so this one permission can be given to all
 * the services that ask for one.
 */
const permiso = { via: 'derecho', fecha: '', constancia: '' } as never

/**
 * A function, so that none of these modules is loaded until it is called. Their exports are merged
 * into one object: if two modules exported the same name, the later one would silently win. From
 * the registry only `registrar` is taken.
 */
const traer = async () => ({
  ...(await import('#business/drawer/anticipos')),
  ...(await import('#business/goods/ListaLotes')),
  ...(await import('#business/goods/moverMercancia')),
  ...(await import('#data/database/BaseLocal')),
  ...(await import('#data/database/ids')),
  ...(await import('#data/sync/operaciones')),
  ...(await import('#features/accounts/charges/ListaCargosAuto')),
  ...(await import('#features/accounts/moverDeuda')),
  ...(await import('#features/accounts/saldoFavor')),
  ...(await import('#features/accounts/savings/ListaAhorros')),
  ...(await import('#features/accounts/savings/moverAhorro')),
  ...(await import('#features/accounts/tape/articuloDeRenglon')),
  ...(await import('#features/accounts/tape/facturarCinta')),
  ...(await import('#features/accounts/tape/RenglonCinta')),
  ...(await import('#features/accounts/tape/renglones')),
  ...(await import('#features/autoparts/cores/ListaCascos')),
  ...(await import('#features/autoparts/cores/recibirCasco')),
  ...(await import('#features/customers/ServicioClientes')),
  ...(await import('#features/modules/consignment/cuentaDe')),
  ...(await import('#business/goods/ListaConsignaciones')),
  ...(await import('#features/modules/consignment/liquidar')),
  ...(await import('#features/modules/counter-orders/ListaEncargos')),
  ...(await import('#features/modules/deliveries/ListaEntregas')),
  ...(await import('#features/modules/deliveries/moverEntrega')),
  ...(await import('#features/modules/exchanges/anularCambio')),
  ...(await import('#features/modules/exchanges/ListaCambios')),
  ...(await import('#features/modules/exchanges/loQueTiene')),
  ...(await import('#features/modules/exchanges/registrarCambio')),
  ...(await import('#features/modules/layaway/ListaApartados')),
  ...(await import('#features/sales/changes/ajustarSaldo')),
  ...(await import('#features/sales/changes/anularAbono')),
  ...(await import('#features/sales/changes/cancelarVenta')),
  ...(await import('#features/sales/payments/pagadoJunto')),
  ...(await import('#features/sales/registrarAbono')),
  ...(await import('#features/suppliers/ListaProveedores')),
  ...(await import('#features/suppliers/orders/PedidoProveedor')),
  ...(await import('#features/suppliers/orders/ServicioPedidosProveedor')),
  ...(await import('#features/warehouse/containers/envases')),
  ...(await import('#features/warehouse/counts/ListaConteos')),
  ...(await import('#features/warehouse/lots/cambiosLotes')),
  ...(await import('#features/warehouse/receipts/ServicioIngresos')),
  ...(await import('#features/warehouse/registrarAjusteStock')),
  ...(await import('#features/warehouse/returns/ServicioDevoluciones')),
  registrar: (await import('#registry')).registrar,
})
const modulos = { apartados: true, cambios: true, consignacion: true, lotes: true, cascos_cambio: true }
const abrir = (tienda: ReturnType<typeof nuevaTienda>, nombre: string) =>
  tienda.equipo({ nombre, modulos, traer })
type Caja = Awaited<ReturnType<typeof abrir>>

/**
 * The members run in this order: `preparar` gives an id, `ver` turns it into what a till shows,
 * and `hacer` acts on that. What was seen may be stale by the time `hacer` gets it, which is just
 * what some tests want.
 */
interface Cambio<V> {
  /** What is there to be changed. */
  preparar: (caja: Caja) => Promise<string>
  /** As whoever changes it sees it. */
  ver: (caja: Caja, id: string) => Promise<V> | V
  /** `uuid` is the same when he presses again. */
  hacer: (caja: Caja, visto: V, uuid: string) => Promise<unknown>
  /** Where it shows, beside debts, stock and drawers. */
  medir?: (caja: Caja) => Promise<number> | number
  /** Other tills know nothing of it. */
  soloAqui?: true
}
/**
 * Lets the compiler infer V for one entry and check `ver` against `hacer`, then drops it, so that
 * entries with different types fit in one record.
 */
const cambio = <V>(uno: Cambio<V>) => uno as Cambio<unknown>

const ana = (caja: Caja) => caja.cliente('Ana')
const clavo = (caja: Caja) => caja.articulo('Clavo')
/**
 * Takes the first supplier, which works because the setup creates just one. Another supplier in
 * the list could change whom the entries below deal with.
 */
const norte = (caja: Caja) => caja.buscar('ListaProveedores').todos[0]!
const acreedor = (caja: Caja) => ({ ...norte(caja), esProveedor: true })
const venta = async (caja: Caja, id: string) => (await caja.buscar('ServicioVentas').cargarVentaLocal(id))!

/**
 * Two pieces at 10 without IVA come to 20, and several entries rely on that total when they pay or
 * adjust a note. Each call makes a new uuid unless it is given one, so a repeated press has to
 * pass its own.
 */
function documento(caja: Caja, { aCredito = false, piezas = 2, uuid = caja.nuevoUuid() } = {}) {
  const { idArticulo, nombre: nombreArticulo } = clavo(caja)
  const linea = leerLineaDocumento({ idArticulo, nombreArticulo, precioUnitario: 10, cantidad: piezas })
  return {
    uuid,
    lineas: [linea],
    totales: calcularTotales([linea], { aplicaIva: false, tasaIva: 16 }),
    idCliente: ana(caja).idCliente,
    nombreCliente: 'Ana',
    descripcion: '',
    notas: '',
    aCredito,
  }
}

/**
 * A sale on credit is created without a form of payment, any other is paid in cash. Returns the id
 * alone, so that whoever needs the sale loads it afresh with `venta`.
 */
const vender = async (caja: Caja, como: { aCredito?: boolean; piezas?: number; uuid?: string } = {}) =>
  (
    await caja
      .buscar('ServicioVentas')
      .crearVenta(documento(caja, como), como.aCredito ? undefined : EN_EFECTIVO)
  ).idUuid

/**
 * Three pieces at a cost of 2, paid from the drawer and not on credit, so both stock and cash
 * move. An explicit undefined for `idUuid` also gets a new id, which lets a caller give only the
 * order.
 */
const ingreso = (caja: Caja, idUuid = caja.nuevoUuid(), idPedido?: string) =>
  caja.obtenerIngresos().crearIngreso(
    {
      idUuid,
      idProveedor: norte(caja).idUuid,
      ...SIN_PAPELES,
      conIva: true,
      aCredito: false,
      deCaja: true,
      fecha: new Date(),
      idPedido,
      lineas: [{ articulo: clavo(caja), cantidad: 3, costo: 2, nota: '' }],
    },
    permiso,
  )

/**
 * The supplier returns cash for two pieces at 5 and no debt is lowered, so the effect is on the
 * stock and the drawer.
 */
const devolucion = (caja: Caja, idUuid = caja.nuevoUuid()) =>
  caja.obtenerDevoluciones().registrar({
    idUuid,
    proveedor: norte(caja),
    motivo: '',
    referencia: '',
    descontarDeuda: false,
    enEfectivo: true,
    lineas: [{ articulo: clavo(caja), cantidad: 2, costo: 5, series: [] }],
  })

const pedidos = (caja: Caja) => caja.buscar('ServicioPedidosProveedor')
/**
 * Adds up what is still to come on the lines of all open orders. It serves as `medir`, since goods
 * on order are not in the counts of `cuentas`.
 */
const porLlegar = (caja: Caja) =>
  pedidos(caja)
    .abiertos.flatMap(pedido => pedidos(caja).lineasDe(pedido))
    .reduce((total, linea) => total + caja.porLlegar(linea), 0)
const pedir = async (caja: Caja) =>
  (await pedidos(caja).crear('', [{ articulo: clavo(caja), cantidad: 5 }], permiso)).idUuid

/** Rent that Ana owes from some day on. */
async function renta(caja: Caja): Promise<string> {
  const lista = caja.obtenerCargosAuto()
  // The list has to be loaded before anything is saved in it or looked up by `verRenta`, which
  // reads it without waiting.
  await lista.carga
  const { idUuid } = await lista.guardar(
    lista.nuevo({
      cliente: ana(caja).idUuid,
      grupo: 'Renta',
      monto: 45,
      concepto: 'renta',
      captura: '45 renta',
      diaMes: 5,
      diaSemana: 1,
      inicio: '2090-01-01',
    }),
  )
  return idUuid
}
const verRenta = (caja: Caja, id: string) => caja.obtenerCargosAuto().porUuid(id)!
/**
 * Months count from 0, so this is 5 January 2090: the first day 5 on or after the start that
 * `renta` sets, 1 January 2090.
 */
const PRIMERA = new Date(2090, 0, 5)

const pago = { metodo: 'EFECTIVO', fuente: 'CAJA', nota: '', grupo: '' } as const

/** A line on Ana's tape. */
async function renglon(caja: Caja, campos: { monto: number; metodoPago?: string }): Promise<string> {
  // The id is made here because the caller needs it later to find the line on the tape. A positive
  // amount is a charge, and a negative one with a form of payment is a payment.
  const id = caja.nuevoUuid()
  await caja.agregarRenglon(ana(caja), { ...campos, id, concepto: 'x', texto: 'x', grupo: 'Otros' })
  return id
}
/**
 * Reads the tape again on each call, so a till sees the line as it is there now. The line must
 * still be on the tape, otherwise the result is undefined despite its type.
 */
const verRenglon = async (caja: Caja, id: string) =>
  (await caja.leerRenglones(ana(caja))).find(uno => uno.id === id)!

const lote = async (caja: Caja) => {
  const lotes = caja.obtenerLotes()
  await lotes.carga
  const nuevo = lotes.nuevo({ articulo: clavo(caja).idUuid, cantidadEntrada: 6, costoUnitario: 2 })
  // The batch and the movement that brings its 6 pieces into stock go into one operation. Kept
  // apart, one could be written without the other, and the batch would disagree with the stock.
  await caja.registrarOperacion({
    tipo: 'lote.sync',
    descripcion: 'Lote',
    enEquipo: tx => lotes.cambio(nuevo)?.enEquipo(tx),
    filas: [
      ...(lotes.cambio(nuevo)?.filas ?? []),
      ...(
        await caja.moverMercancia([{ articulo: clavo(caja).idUuid, cantidad: 6, lote: nuevo.idUuid }], {
          documento: caja.nuevoUuid(),
          motivo: 'OTRO',
          nota: '',
        })
      ).filas,
    ],
  })
  return nuevo.idUuid
}
const verLote = (caja: Caja, id: string) => caja.obtenerLotes().porUuid(id)!

/**
 * Leaves one old part pending with a deposit of 300, the same quantity and amount that `CASCO`
 * gives back.
 */
const casco = async (caja: Caja) => {
  await caja.obtenerCascos().carga
  const { idUuid } = await caja.registrarCascoPendiente(
    {
      nombrePieza: 'Alternador',
      idCliente: ana(caja).idUuid,
      nombreCliente: 'Ana',
      cantidad: 1,
      importeDeposito: 300,
      folioVenta: '',
      notas: '',
    },
    permiso,
  )
  return idUuid
}
const CASCO = {
  cantidad: 1,
  porPieza: 300,
  forma: 'efectivo',
  condicion: 'reconstruible',
  notas: '',
} as const
const paraDevolver = { clave: 'acc.ventas.cancelar', via: 'derecho', fecha: '' } as never

/** Ana gets her money for one piece of a sale. */
async function devolverPieza(
  caja: Caja,
  vendida: Awaited<ReturnType<typeof venta>>,
  idUuid = caja.nuevoUuid(),
) {
  // The exchanges must be loaded before one is registered. The parameters follow the order of
  // `hacer`, so this function serves directly as one, and with its default uuid it also prepares
  // an exchange.
  await caja.obtenerCambios().carga
  // The empty list means no earlier exchanges are taken into account. The first line of the sale
  // is used, and further down its quantity is cut to 1, whatever was sold.
  const [entra] = caja.loQueTiene(vendida, [])
  return caja.registrarCambio({
    idUuid,
    venta: vendida,
    cliente: '',
    nombreCliente: 'Ana',
    entra: { ...entra!, cantidad: 1 },
    danada: false,
    forma: 'efectivo',
    motivo: 'x',
    vehiculo: '',
    autorizo: '',
  })
}

/** The drawer that has the money gives it back. */
const devolverEnEfectivo = (caja: Caja) =>
  caja.responder(['dialogo', 'EFECTIVO'], ...(caja === cajas[0] ? [] : [['dialogo', true] as [string, true]]))

/**
 * The keys become the names of the test blocks. Everything in here is a function that runs later,
 * so entries may use `cajas` and `prestamo`, which are declared further down.
 */
const CAMBIOS: Record<string, Cambio<unknown>> = {
  'a sale': cambio({
    // A new sale needs nothing beforehand, so `ver` ignores the id. Two presses have only the uuid
    // in common.
    preparar: async () => '',
    ver: () => undefined,
    hacer: (caja, _, uuid) => vender(caja, { uuid }),
    soloAqui: true,
  }),
  'a quote that becomes a sale': cambio({
    preparar: async caja => (await caja.buscar('ServicioVentas').guardarCotizacion(documento(caja))).idUuid,
    ver: venta,
    // The uuid of the press isn't used, and `documento` makes a new one each time. What ties two
    // presses together here is the quote they both confirm.
    hacer: (caja, visto) =>
      caja.buscar('ServicioVentas').confirmarCotizacion(visto, documento(caja), EN_EFECTIVO),
    soloAqui: true,
  }),
  'a balance that is put right': cambio({
    preparar: caja => vender(caja, { aCredito: true }),
    ver: venta,
    // The note is for 20 and is lowered by 20, so nothing is left of it to lower a second time.
    hacer: (caja, visto, uuid) =>
      caja.ajustarSaldo(visto, { monto: 20, sube: false, motivo: 'x', uuid }, permiso),
  }),
  'a debt that is noted': cambio({
    preparar: async () => '',
    ver: acreedor,
    hacer: (caja, visto, uuid) => caja.cargarDeuda(visto, { monto: 15, uuid }, permiso),
    soloAqui: true,
  }),
  'a layaway': cambio({
    preparar: async () => '',
    ver: () => undefined,
    // The down payment is only put together first and then handed to `guardar` with the layaway.
    // Both carry the same id, the uuid of the press, so pressing again repeats the pair.
    hacer: (caja, _, idUuid) => {
      const lista = caja.obtenerApartados()
      const anticipo = caja.cobrarAnticipo(idUuid, 60, EN_EFECTIVO, 'Apartado')
      return lista.guardar(lista.nuevo({ idUuid, anticipo: 60, total: 100 }), undefined, anticipo)
    },
    soloAqui: true,
  }),
  'a count that is closed': cambio({
    preparar: async caja => {
      const conteos = caja.obtenerConteos()
      const conteo = await conteos.crear('', '')
      const cuentas = { contados: 1, conDiferencia: 1 }
      // Two pieces fewer are counted than the stock says, so that closing the count has a
      // difference to post. A count that agreed would leave no trace, and the first test would
      // fail.
      await conteos.contar(conteo, clavo(caja).idUuid, clavo(caja).stock - 2, cuentas)
      return conteo.idUuid
    },
    ver: (caja, id) => caja.obtenerConteos().porUuid(id)!,
    hacer: (caja, visto) => caja.obtenerConteos().cerrar(visto),
    soloAqui: true,
  }),
  'a sale that is cancelled': cambio({
    preparar: caja => vender(caja),
    ver: venta,
    hacer: (caja, visto) => caja.cancelarVenta(visto, permiso),
  }),
  'a payment of all that is owed on a note': cambio({
    preparar: caja => vender(caja, { aCredito: true }),
    ver: venta,
    // Pays the whole 20 of the note, so a second payment would find nothing owed.
    hacer: (caja, visto, uuid) => caja.registrarAbono(visto, { monto: 20, metodoPago: 'EFECTIVO', uuid }),
  }),
  'a payment that is taken back': cambio({
    preparar: async caja => {
      // Pays 15 of the 20, so 5 are still owed when the payment is taken back.
      const id = await vender(caja, { aCredito: true })
      return (await caja.registrarAbono(await venta(caja, id), { monto: 15, metodoPago: 'EFECTIVO' })).idUuid
    },
    ver: (caja, id) => caja.ventas.abono(id)!.abono,
    hacer: (caja, visto) => caja.anularAbono(visto, permiso),
  }),
  'what was paid of several notes at once and is taken back': cambio({
    preparar: async caja => {
      // Two notes of 20 are settled in one go. The id of the first payment is enough, as `ver`
      // uses `pagadoJunto` to get from it to all that was paid together.
      const ids = [await vender(caja, { aCredito: true }), await vender(caja, { aCredito: true })]
      const notas = await Promise.all(ids.map(id => venta(caja, id)))
      const [pago] = await caja.liquidarVentas(notas, { metodoPago: 'EFECTIVO', uuid: caja.nuevoUuid() })
      return pago!.idUuid
    },
    ver: (caja, id) => caja.pagadoJunto(caja.ventas.abono(id)!.abono),
    hacer: (caja, visto) => caja.anularJuntos(visto, permiso),
  }),
  'a balance that is given back': cambio({
    preparar: async caja => {
      const deposito = { tipo: 'DEPOSITO', monto: 40, metodoPago: 'EFECTIVO', nota: '' } as const
      return (await caja.registrarSaldoFavor(ana(caja), deposito)).idUuid
    },
    ver: ana,
    // Refunds the whole balance that was shown, not a fixed sum. Once a run has emptied the
    // balance, the next one starts again from the deposit of 40, and the differences stay
    // comparable.
    hacer: (caja, visto, uuid) =>
      caja.registrarSaldoFavor(visto, {
        tipo: 'REEMBOLSO',
        monto: visto.saldoFavor,
        metodoPago: 'EFECTIVO',
        nota: '',
        uuid,
      }),
  }),
  'a deposit': cambio({
    preparar: async () => '',
    ver: ana,
    hacer: (caja, visto, uuid) =>
      caja.registrarSaldoFavor(visto, {
        tipo: 'DEPOSITO',
        monto: 30,
        metodoPago: 'EFECTIVO',
        nota: '',
        uuid,
      }),
    soloAqui: true,
  }),
  'a debt that is paid': cambio({
    preparar: async caja => {
      // Tops the debt up instead of adding a fixed sum, because other entries leave debts with the
      // same supplier. If 15 are owed, 55 are added, and the payment of 70 settles it all.
      await caja.cargarDeuda(acreedor(caja), { monto: 70 - norte(caja).deuda }, permiso)
      return ''
    },
    ver: acreedor,
    hacer: (caja, visto, uuid) => caja.pagarDeuda(visto, { ...pago, monto: 70, uuid }, permiso),
  }),
  'a payment to a supplier that is taken back': cambio({
    preparar: async caja => {
      // Made beforehand because `ver` needs the id of the payment, and the result of `pagarDeuda`
      // isn't used.
      const uuid = caja.nuevoUuid()
      await caja.cargarDeuda(acreedor(caja), { monto: 70 }, permiso)
      await caja.pagarDeuda(acreedor(caja), { ...pago, monto: 70, uuid }, permiso)
      return uuid
    },
    // Builds the movement by hand from the id. Amount and source must stay the same as in the
    // payment made by `preparar`.
    ver: (_, id) => ({ id, monto: 70, fuente: 'CAJA' }),
    hacer: (caja, visto) => caja.anularMovimientoDeuda(acreedor(caja), visto, permiso),
  }),
  'a charge on a tape that is taken away': cambio({
    preparar: caja => renglon(caja, { monto: 80 }),
    ver: verRenglon,
    hacer: (caja, visto) => caja.quitarRenglon(visto, permiso),
  }),
  'a payment on a tape that is taken away': cambio({
    preparar: async caja => {
      // The charge of 80 gives the payment of 50 something to pay. Only the id of the payment is
      // returned, so the charge stays on the tape.
      await renglon(caja, { monto: 80 })
      return renglon(caja, { monto: -50, metodoPago: 'EFECTIVO' })
    },
    ver: verRenglon,
    hacer: (caja, visto) => caja.quitarRenglon(visto, permiso),
  }),
  'goods that are found for a line': cambio({
    preparar: caja => renglon(caja, { monto: 80 }),
    ver: verRenglon,
    hacer: (caja, visto) => caja.ligarArticulo(visto, { articulo: clavo(caja), piezas: 3 }, permiso),
  }),
  'a layaway that is cancelled': cambio({
    preparar: async caja => {
      const lista = caja.obtenerApartados()
      const nuevo = lista.nuevo({ anticipo: 60, total: 100 })
      const anticipo = caja.cobrarAnticipo(nuevo.idUuid, 60, EN_EFECTIVO, 'Apartado')
      return (await lista.guardar(nuevo, undefined, anticipo)).idUuid
    },
    ver: (caja, id) => caja.obtenerApartados().porUuid(id)!,
    hacer: async (caja, visto) => {
      // Not awaited yet, because cancelling waits for the answers that `devolverEnEfectivo` gives
      // next. Awaiting it first would hang the test. Returning the promise afterwards still passes
      // a refusal on to the caller.
      const cancelado = caja.apartados.cancelar(visto)
      await devolverEnEfectivo(caja)
      return cancelado
    },
  }),
  'a part that was ordered and is cancelled': cambio({
    preparar: async caja => {
      const lista = caja.obtenerEncargos()
      const nuevo = lista.nuevo({ anticipo: 60, cantidad: 1, precio: 100 })
      const anticipo = caja.cobrarAnticipo(nuevo.idUuid, 60, EN_EFECTIVO, 'Encargo')
      return (await lista.guardar(nuevo, undefined, anticipo)).idUuid
    },
    ver: (caja, id) => caja.obtenerEncargos().porUuid(id)!,
    hacer: async (caja, visto) => {
      // Started first, answered next and only then waited for, as with the layaway.
      const cancelado = caja.encargos.cancelar(visto)
      await devolverEnEfectivo(caja)
      return cancelado
    },
  }),
  'a producer who is paid': cambio({
    preparar: async caja => {
      const lista = caja.obtenerConsignaciones()
      return (await lista.guardar(lista.nuevo({ folio: 'M-1', gastos: -90, fecha: new Date() }))).idUuid
    },
    // The account is worked out when the consignment is shown and given to `liquidar` as it was
    // then. After another till has paid, this till therefore still holds the old account.
    ver: async (caja, id) => {
      const consignacion = caja.obtenerConsignaciones().porUuid(id)!
      return { consignacion, cuenta: await caja.cuentaDe(consignacion) }
    },
    hacer: (caja, { consignacion, cuenta }) => caja.liquidar(consignacion, 'efectivo', cuenta, permiso),
  }),
  'a piece that comes back for its money': cambio({
    // With just one piece sold, nothing of the sale is left for a second return.
    preparar: caja => vender(caja, { piezas: 1 }),
    ver: venta,
    hacer: devolverPieza,
  }),
  'an exchange that is taken back': cambio({
    // Sells two pieces, takes one back for its money and returns the id of that exchange, which is
    // what gets undone.
    preparar: async caja => (await devolverPieza(caja, await venta(caja, await vender(caja)))).idUuid,
    ver: (caja, id) => caja.obtenerCambios().porUuid(id)!,
    hacer: (caja, visto) => caja.anularCambio(visto, permiso),
  }),
  'a receipt': cambio({
    preparar: async () => '',
    ver: () => undefined,
    hacer: (caja, _, uuid) => ingreso(caja, uuid),
    soloAqui: true,
  }),
  'a receipt that is cancelled': cambio({
    preparar: async caja => (await ingreso(caja)).idUuid,
    ver: (caja, id) => caja.obtenerIngresos().ingresos.porUuid(id)!,
    hacer: (caja, visto) => caja.obtenerIngresos().cancelarIngreso(visto, permiso),
  }),
  'goods that go back to a supplier': cambio({
    preparar: async () => '',
    ver: () => undefined,
    hacer: (caja, _, uuid) => devolucion(caja, uuid),
    soloAqui: true,
  }),
  'goods that he didn’t take after all': cambio({
    preparar: async caja => (await devolucion(caja)).idUuid,
    ver: (_, idUuid) => ({ idUuid }),
    hacer: (caja, visto) => caja.obtenerDevoluciones().cancelar(visto, permiso),
  }),
  'a stock that is put right': cambio({
    preparar: async () => '',
    ver: clavo,
    // The amount is a difference, not a new stock, so only the uuid tells a second press from a
    // second loss of 3 pieces.
    hacer: (caja, articulo, uuid) => caja.registrarAjusteStock([{ articulo, delta: -3 }], 'MERMA', { uuid }),
    soloAqui: true,
  }),
  'a batch that is spoilt': cambio({
    preparar: lote,
    ver: verLote,
    // Spoils all 6 pieces that `lote` brought in, so the batch has none left for a second time.
    hacer: (caja, visto) => caja.registrarMermaLote(visto, clavo(caja), 6, permiso),
  }),
  'an old part that is brought': cambio({
    preparar: casco,
    ver: (caja, id) => caja.obtenerCascos().porUuid(id)!,
    hacer: (caja, visto) => caja.recibirCasco(visto, CASCO, paraDevolver),
  }),
  'an old part that goes back to its customer': cambio({
    preparar: async caja => {
      const id = await casco(caja)
      // The old part has to be received before that can be undone. The id stays that of the
      // pending part all along.
      await caja.recibirCasco(caja.obtenerCascos().porUuid(id)!, CASCO, paraDevolver)
      return id
    },
    ver: (caja, id) => caja.obtenerCascos().porUuid(id)!,
    hacer: (caja, visto) => caja.deshacerRecepcion(visto, permiso),
  }),
  'containers that come back': cambio({
    preparar: async caja => {
      const lista = caja.obtenerEnvases()
      await lista.carga
      const envase = await lista.guardar(lista.nuevo({ nombre: 'Reja', deposito: 25 }))
      // One container goes out first, so that exactly one can come back. The movement has no uuid
      // of its own to recognise a second press by.
      await caja.registrarMovimientoEnvase(prestamo(caja, envase.idUuid, 'prestamo'))
      return envase.idUuid
    },
    ver: (caja, id) => prestamo(caja, id, 'devolucion'),
    hacer: (caja, visto) => caja.registrarMovimientoEnvase(visto),
  }),
  'an expense': cambio({
    preparar: async () => '',
    ver: () => ({ monto: 12, categoria: 'Otros', concepto: 'Hielo' }),
    hacer: (caja, gasto, uuid) => caja.buscar('ServicioCaja').registrarGasto({ ...gasto, uuid }),
    soloAqui: true,
  }),
  'cash that is handed over': cambio({
    preparar: async caja => {
      // Puts 9000 in cash in the drawer, so there is plenty to hand over 10 from. `ver` doesn't
      // need the id of the deposit.
      const deposito = { tipo: 'DEPOSITO', monto: 9000, metodoPago: 'EFECTIVO', nota: '' } as const
      return (await caja.registrarSaldoFavor(ana(caja), deposito)).idUuid
    },
    ver: () => ({ montoEntregado: 10, montoReserva: 0, detalleReserva: '', observaciones: '' }),
    hacer: (caja, entrega, uuid) => caja.buscar('ServicioCaja').registrarEntrega({ ...entrega, uuid }),
    soloAqui: true,
  }),
  'a cut of the drawer': cambio({
    preparar: async caja => {
      // A cut beforehand closes whatever earlier tests left in the drawer, so the cut being tested
      // covers just the one sale of 20 in every run.
      await caja.buscar('ServicioCaja').registrarCorte(permiso)
      return vender(caja)
    },
    ver: () => undefined,
    hacer: caja => caja.buscar('ServicioCaja').registrarCorte(permiso),
    // Reads what the first till has collected, so that the effect of the cut gets into the
    // comparison.
    medir: caja => caja.buscar('ServicioCaja').resumen(new Date()).cobrado,
    soloAqui: true,
  }),
  'goods that were ordered': cambio({
    preparar: pedir,
    ver: (_, id) => id,
    // The order is for 5 pieces and the receipt brings 3, so this is a partial delivery. `medir`
    // watches what is still to come.
    hacer: (caja, idPedido, uuid) => ingreso(caja, uuid, idPedido),
    medir: porLlegar,
    soloAqui: true,
  }),
  'goods that were ordered and go back': cambio({
    // The undefined makes `ingreso` choose a new id, while the receipt is still tied to the order
    // just made.
    preparar: async caja => (await ingreso(caja, undefined, await pedir(caja))).idUuid,
    ver: (caja, id) => caja.obtenerIngresos().ingresos.porUuid(id)!,
    hacer: (caja, visto) => caja.obtenerIngresos().cancelarIngreso(visto, permiso),
    medir: porLlegar,
  }),
  'a delivery to a workshop': cambio({
    preparar: async caja => {
      const lista = caja.obtenerEntregas()
      return (await lista.guardar(lista.nuevo({ taller: 'Ruiz', estado: 'en_ruta', porCobrar: 500 }))).idUuid
    },
    ver: (caja, id) => caja.obtenerEntregas().porUuid(id)!,
    hacer: (caja, visto) =>
      caja.cerrarEntrega(visto, { recibio: 'Beto', cobrado: 500, trajoCasco: false, muestraIgual: false }),
    // Adds up what was collected on all deliveries. One that was closed twice would show 1000 here
    // instead of 500.
    medir: caja => caja.obtenerEntregas().todos.reduce((total, { cobrado }) => total + cobrado, 0),
  }),
  'an automatic charge': cambio({
    preparar: renta,
    ver: verRenta,
    hacer: (caja, visto) => caja.cobrarFechas(visto, [PRIMERA]),
  }),
  'a charge that was made ahead and is undone': cambio({
    preparar: async caja => {
      const id = await renta(caja)
      await caja.cobrarFechas(verRenta(caja, id), [PRIMERA])
      return id
    },
    ver: verRenta,
    hacer: (caja, visto) => caja.deshacerAdelanto(visto, permiso),
  }),
  'a line that goes on an invoice': cambio({
    preparar: caja => renglon(caja, { monto: 80 }),
    ver: (_, id) => id,
    hacer: (caja, visto, uuid) => caja.apartarParaFactura(ana(caja), 'Otros', [visto], uuid),
    // Counts the sales that came from a tape among the synced rows. A second invoice for the same
    // line would show here even if the sums of money and goods stayed equal.
    async medir(caja) {
      const documentos = await caja
        .exigirBase()
        .consultar("SELECT id FROM sync_hecho WHERE tabla = 'ventas' AND json ->> '$.de_cinta'")
      return documentos.length
    },
  }),
  savings: cambio({
    preparar: async caja => {
      const lista = caja.obtenerAhorros()
      return (await lista.guardar(lista.nuevo({ nombre: 'Renta' }))).idUuid
    },
    ver: (caja, id) => caja.obtenerAhorros().porUuid(id)!,
    hacer: (caja, visto, uuid) => caja.moverAhorro(visto, 'deposito', { ...pago, monto: 35, uuid }, permiso),
    soloAqui: true,
  }),
}

/**
 * Declared below the table that uses it. That works because the entries call it only when a test
 * runs; a call while the table is being built would throw.
 */
const prestamo = (caja: Caja, id: string, tipo: 'prestamo' | 'devolucion') => ({
  envase: caja.obtenerEnvases().porUuid(id)!,
  parte: { columna: 'id_cliente' as const, id: ana(caja).idUuid },
  tipo,
  cantidad: 1,
  nota: '',
})

/** What there is of everything, in all drawers together. */
async function cuentas(cajas: readonly Caja[]): Promise<Record<string, number>> {
  // The ledger is read at the first till alone, so both tills have to be in sync before counting.
  // Rows that aren't valid are left out.
  const filas = await cajas[0]!
    .exigirBase()
    .consultar<{ cuenta: string; suma: number }>(
      'SELECT cuenta, SUM(cantidad) suma FROM libro WHERE vale = 1 GROUP BY cuenta',
    )
  // Unlike the ledger, the drawers are added up over all tills, so it doesn't matter which of them
  // took the money.
  const suma = (cifra: 'pendiente' | 'tarjeta' | 'transferencia') =>
    cajas.reduce((total, caja) => total + caja.buscar('ServicioCaja').resumen(new Date())[cifra], 0)
  return {
    ...Object.fromEntries(filas.map(fila => [fila.cuenta, redondear2(fila.suma)])),
    efectivo: redondear2(suma('pendiente')),
    banco: redondear2(suma('tarjeta') + suma('transferencia')),
  }
}

/**
 * Subtracts account by account. A missing account counts as 0, and accounts without a difference
 * are dropped: { a: 8, b: 20 } less { a: 10, b: 20 } gives { a: -2 }. An empty result therefore
 * means that nothing changed.
 */
const menos = (una: Record<string, number>, otra: Record<string, number>) =>
  Object.fromEntries(
    [...new Set([...Object.keys(una), ...Object.keys(otra)])].flatMap(clave => {
      const diferencia = redondear2((una[clave] ?? 0) - (otra[clave] ?? 0))
      return diferencia ? [[clave, diferencia]] : []
    }),
  )

/**
 * Filled once in `beforeAll` and shared by every test. Nothing is reset in between, so a test must
 * not count on fixed totals.
 */
let cajas: [Caja, Caja]
let nube: ReturnType<typeof nuevaTienda>['nube']

/**
 * Three rounds, because one is not enough: what the second till sends in a round reaches the first
 * only in the next, and anything that gives rise to must travel back.
 */
async function alDia() {
  for (const caja of [...cajas, ...cajas, ...cajas]) await caja.sincronizar()
}

/**
 * Waits until the lists of a till have been read from its database. The `ver` functions look
 * things up without waiting, so a list used by a new entry belongs here as well, or it could still
 * be empty after a reopening.
 */
const leer = (caja: Caja) =>
  Promise.all([
    caja.buscar('ListaArticulos').carga,
    caja.buscar('ListaClientes').carga,
    caja.buscar('ListaVentas').carga,
    caja.buscar('ServicioCaja').lectura,
    caja.buscar('ListaProveedores').carga,
    caja.obtenerApartados().carga,
    caja.obtenerEncargos().carga,
    caja.obtenerConsignaciones().carga,
    caja.obtenerCambios().carga,
    caja.obtenerCascos().carga,
    caja.obtenerEnvases().carga,
    caja.obtenerAhorros().carga,
    caja.obtenerLotes().carga,
    caja.obtenerIngresos().ingresos.carga,
    caja.obtenerDevoluciones().lineas.carga,
    caja.obtenerConteos().carga,
    caja.obtenerEntregas().carga,
    caja.obtenerCargosAuto().carga,
    pedidos(caja).carga,
  ])

beforeAll(async () => {
  const tienda = nuevaTienda()
  nube = tienda.nube
  cajas = [await abrir(tienda, 'mostrador'), await abrir(tienda, 'bodega')]
  const [caja] = cajas
  // Suppliers and their orders are registered by hand on both tills, before `norte` or `pedidos`
  // look them up.
  for (const una of cajas) {
    una.registrar('ListaProveedores', new una.ListaProveedores())
    una.registrar('ServicioPedidosProveedor', new una.ServicioPedidosProveedor())
  }
  await caja.crearArticulo('Clavo', 10)
  await caja.obtenerServicioClientes().crearClienteLocal({ nombreCliente: 'Ana', creditoCliente: 9000 })
  const proveedores = caja.buscar('ListaProveedores')
  await proveedores.guardar(proveedores.nuevo({ nombre: 'Norte' }))
  // Thirty pieces at 10 leave 300 in cash in the first drawer, from which later tests can pay.
  await vender(caja, { piezas: 30 })
  await alDia()
  for (const una of cajas) await leer(una)
}, 120_000)

// A test that fails before it restores its spy would otherwise leave the database of a shared till
// broken for the tests after it.
afterEach(() => vi.restoreAllMocks())

// Without a `medir` of its own an entry measures 0 before and after, so `suyo` drops out of the
// difference.
describe.each(Object.entries(CAMBIOS))('%s', (_que, { preparar, ver, hacer, soloAqui, medir = () => 0 }) => {
  /** What a way to do it leaves behind. */
  async function dejar(como: (caja: Caja, visto: unknown, uuid: string, id: string) => Promise<unknown>) {
    const [caja] = cajas
    const id = await preparar(caja)
    // Switched on only while the prepared things are synced. The first count is taken afterwards,
    // so anything this causes is already in `antes` and doesn't blur the result.
    caja.linea.repite = true
    await alDia()
    caja.linea.repite = false
    const contar = async () => ({ ...(await cuentas(cajas)), suyo: await medir(caja) })
    const antes = await contar()
    // One uuid is made for each run, and `como` decides how often it is used. What is seen is read
    // after the first count and before anything is done.
    await como(caja, await ver(caja, id), caja.nuevoUuid(), id)
    await alDia()
    return menos(await contar(), antes)
  }
  let esperado: Record<string, number>

  it('counts', async () => {
    esperado = await dejar(hacer)
    // A change that left no trace would make the comparisons in the other tests pass without
    // proving anything.
    expect(esperado).not.toEqual({})
  })

  it('counts once when it is pressed twice at the same instant', async () => {
    // The second press may be refused or may succeed without effect. Both are fine, so the
    // outcomes are ignored and only what is left behind is compared.
    const dejado = await dejar((caja, visto, uuid) =>
      Promise.allSettled([hacer(caja, visto, uuid), hacer(caja, visto, uuid)]),
    )
    expect(dejado).toEqual(esperado)
  })

  it.skipIf(soloAqui).each([
    { atrasado: false },
    // What was told of it before that arrives once more.
    { atrasado: true },
  ])(
    'counts once where another till did it while it was shown here, and tells so (%o)',
    async ({ atrasado }) => {
      let aqui: PromiseSettledResult<unknown> | undefined
      const dejado = await dejar(async (caja, visto, uuid, id) => {
        const otra = cajas[1]
        // The other till uses its own view and a uuid of its own. The repetition can't be
        // recognised by the uuid, only by the state of the thing itself.
        await hacer(otra, await ver(otra, id), otra.nuevoUuid())
        // Brings the other till's change here while `visto` still shows how things were before it.
        await alDia()
        if (atrasado) nube.repetir()
        if (atrasado) await alDia()
        ;[aqui] = await Promise.allSettled([hacer(caja, visto, uuid)])
      })
      // Both are compared in one go, so a failure shows the counts along with the outcome. The
      // reason may be anything except null or undefined.
      expect([dejado, aqui]).toEqual([esperado, { status: 'rejected', reason: expect.anything() }])
      // A message put together from a missing value would contain this word, and the user would
      // read it.
      expect(String((aqui as PromiseRejectedResult).reason)).not.toContain('undefined')
    },
  )

  it('counts once when it isn’t written the first time', async () => {
    const dejado = await dejar(async (caja, visto, uuid) => {
      // Only the first transaction fails. The retry uses the same `visto` and uuid, so anything
      // the failed attempt had left in memory would show up as a wrong count or a refusal.
      const transaccion = vi
        .spyOn(caja.exigirBase(), 'transaccion')
        .mockRejectedValueOnce(new Error('El disco está lleno'))
      await expect(hacer(caja, visto, uuid)).rejects.toThrow('disco')
      transaccion.mockRestore()
      await hacer(caja, visto, uuid)
    })
    expect(dejado).toEqual(esperado)
  })

  it('counts once when the power goes out as soon as it is written', async () => {
    const dejado = await dejar(async (caja, visto, uuid) => {
      await hacer(caja, visto, uuid)
      // Closed without syncing first, so after reopening the till knows only what had been written
      // to its own database. `leer` then fills the lists from it before the second press.
      await caja.buscar('BaseLocal').cerrar()
      await caja.buscar('BaseLocal').abrir()
      await leer(caja)
      // Whoever finds what he had typed presses again; anybody else is told.
      await Promise.allSettled([hacer(caja, visto, uuid)])
    })
    expect(dejado).toEqual(esperado)
  })

  it('belongs to its own business, or isn’t done, where another one is opened at that instant', async () => {
    let hecho: PromiseSettledResult<unknown> | undefined
    const dejado = await dejar(async (caja, visto, uuid) => {
      // The change starts first and the other business is opened while it is still under way.
      // Either may finish first, so the outcome is kept for the last check.
      const negocio = caja.buscar('BaseLocal')
      ;[hecho] = await Promise.allSettled([hacer(caja, visto, uuid), negocio.abrir('otro')])
      // At this point the database in use is that of the other business. Ledger, drawer and synced
      // rows must all be empty there, otherwise the change ended up in the wrong books.
      const otras = await caja
        .exigirBase()
        .consultar(
          'SELECT id FROM libro UNION ALL SELECT uuid FROM caja_mov_local UNION ALL SELECT id FROM sync_hecho',
        )
      expect(otras).toEqual([])
      // Goes back to the till's own business and reads its lists again, because `dejar` still has
      // to sync and count there.
      await negocio.abrir()
      await leer(caja)
    })
    // Two endings are allowed: done in full or refused without a trace. A refusal that still moved
    // something fails, and so does a success that moved only part.
    expect(dejado).toEqual(hecho?.status === 'fulfilled' ? esperado : {})
  })
})

it('goods that two tills find for one line leave the stock once, and again after they have come back', async () => {
  const [caja, otra] = cajas
  const id = await renglon(caja, { monto: 80 })
  await alDia()
  const hay = () => cajas.map(una => clavo(una).stock)
  const [habia] = hay() as [number]
  // Zero pieces means no article at all, which unlinks the goods from the line and brings them
  // back. The line is read anew each time, as the till in question knows it.
  const ligar = async (una: Caja, piezas = 0) =>
    una.ligarArticulo(
      await verRenglon(una, id),
      piezas ? { articulo: clavo(una), piezas } : undefined,
      permiso,
    )
  const quedan = async (piezas: number) => {
    await alDia()
    expect(hay()).toEqual([habia - piezas, habia - piezas])
  }
  // Both tills link 3 pieces before they sync, and the stock must fall by 3, not 6. The second
  // round shows that linking again after an undo counts anew and isn't taken for a repetition of
  // the first.
  for (let vez = 0; vez < 2; vez++) {
    await ligar(caja, 3)
    await ligar(otra, 3)
    await quedan(3)
    await ligar(otra)
    await quedan(0)
  }
  // Found anew by one of them, with other goods in between.
  for (const piezas of [3, 2, 3]) {
    // Each link replaces the one before it, so the stock stands 3, then 2, then 3 below the start,
    // and not 3, 5 and 8.
    await ligar(caja, piezas)
    await quedan(piezas)
  }
})
