/*
 * Simulates one shop with two devices, the till "Mostrador" and the phone "Teléfono", and checks
 * which cash drawer moves when something paid at the till is taken back elsewhere. `PAGADO` pairs
 * ways to pay with ways to undo them; `conPagado` sets up both devices, pays at the till and
 * syncs. The tests then undo the payment, answer the question of whose drawer it is, sync again
 * and compare the pending cash of both drawers or the notices shown. What one device did is
 * unknown to the other until `alDia` has run.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { otraCajaDe } from '#business/drawer/cajaDeCobro'
import { SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { nuevaTienda } from './equipos'

const permiso = {} as never
// Only `Date` is faked, so `setTimeout` still runs in real time and `revisadas` can wait. The
// start at eight in the morning leaves room to add an hour within the same day.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 9, 1, 8), toFake: ['Date'] }))
afterEach(() => vi.useRealTimers())
/**
 * The spreads put all exports into one object, where a later name would overwrite an equal earlier
 * one. That is why the two `anular` and the two `cancelar` get names of their own.
 */
const traer = async () => ({
  ...(await import('#data/database/ids')),
  ...(await import('#data/settings/ListaSucursales')),
  ...(await import('#features/accounts/moverDeuda')),
  ...(await import('#features/modules/exchanges/ListaCambios')),
  ...(await import('#features/modules/exchanges/loQueTiene')),
  ...(await import('#features/modules/exchanges/registrarCambio')),
  ...(await import('#features/suppliers/ListaProveedores')),
  ...(await import('#features/warehouse/receipts/ControladorIngreso')),
  ...(await import('#features/warehouse/receipts/ServicioIngresos')),
  ...(await import('#features/warehouse/returns/ServicioDevoluciones')),
  anularDeuda: (await import('#features/accounts/debts/anular')).anular,
  cancelarIngreso: (await import('#features/warehouse/receipts/cancelarIngreso')).cancelar,
  cancelarDevolucion: (await import('#features/warehouse/returns/cancelarDevolucion')).cancelar,
  anularCambio: (await import('#features/modules/exchanges/pedirAnular')).anular,
  registrar: (await import('#registry')).registrar,
})
const abrir = (tienda: ReturnType<typeof nuevaTienda>, nombre: string) =>
  tienda.equipo({ nombre, modulos: { cambios: true }, traer })
type Caja = Awaited<ReturnType<typeof abrir>>

/**
 * Read anew from the device at hand, so it needs the supplier that `conPagado` saves, and on the
 * phone a sync before that.
 */
const norte = (caja: Caja) => ({ ...caja.buscar('ListaProveedores').todos[0]!, esProveedor: true })
const clavo = (caja: Caja) => caja.articulo('Clavo')

/**
 * Sells one piece for 40 in cash and takes it back for cash with nothing going out. The drawer
 * ends at 40 - 40 = 0, and undoing the exchange leaves the 40 of the sale, hence `deja: 40` below.
 */
async function devolverClavo(caja: Caja) {
  const { idArticulo, nombre: nombreArticulo } = clavo(caja)
  const lineas = [leerLineaDocumento({ idArticulo, nombreArticulo, precioUnitario: 40, cantidad: 1 })]
  const venta = await caja.buscar('ServicioVentas').crearVenta(
    {
      uuid: caja.nuevoUuid(),
      lineas,
      totales: calcularTotales(lineas, { aplicaIva: false, tasaIva: 16 }),
      nombreCliente: '',
      descripcion: '',
      notas: '',
      aCredito: false,
    },
    EN_EFECTIVO,
  )
  await caja.obtenerCambios().carga
  const [entra] = caja.loQueTiene(venta, [])
  return caja.registrarCambio({
    idUuid: caja.nuevoUuid(),
    venta,
    cliente: '',
    nombreCliente: '',
    entra: { ...entra!, cantidad: 1 },
    danada: false,
    forma: 'efectivo',
    motivo: 'x',
    vehiculo: '',
    autorizo: '',
  })
}

/** What is paid at the till, and how somebody takes it back; `deja` is what of it doesn't move that money. */
const PAGADO: Record<
  string,
  { pagar: (caja: Caja) => Promise<unknown>; quitar: (caja: Caja) => Promise<unknown>; deja?: number }
> = {
  'a payment to a supplier': {
    // The debt has to be there before it can be paid: 40 are charged first, then 40 leave the
    // drawer.
    async pagar(caja) {
      await caja.cargarDeuda(norte(caja), { monto: 40 }, permiso)
      const pago = { metodo: 'EFECTIVO', fuente: 'CAJA', monto: 40 } as const
      await caja.pagarDeuda(norte(caja), pago, permiso)
    },
    async quitar(caja) {
      // The id comes from the database of the device that takes the payment back, so on the phone
      // the entry must have arrived by sync.
      const [{ id }] = (await caja.base.consultar<{ id: string }>(
        "SELECT id FROM libro WHERE tipo = 'PAGO'",
      )) as [{ id: string }]
      const movimiento = { id, cantidad: -40, tipo: 'PAGO', fuente: 'CAJA', captura: '', nota: '' }
      return caja.anularDeuda(norte(caja), movimiento as never)
    },
  },
  'a receipt of goods': {
    pagar: caja =>
      caja.obtenerIngresos().crearIngreso(
        {
          ...SIN_PAPELES,
          idProveedor: norte(caja).idUuid,
          conIva: true,
          aCredito: false,
          deCaja: true,
          fecha: new Date(),
          lineas: [{ articulo: clavo(caja), cantidad: 4, costo: 10, nota: '' }],
        },
        permiso,
      ),
    quitar: async caja => {
      const { ingresos, lineas } = caja.obtenerIngresos()
      await Promise.all([ingresos.carga, lineas.carga])
      return caja.cancelarIngreso(ingresos.todos[0]!)
    },
  },
  'what a supplier gave for goods': {
    pagar: caja =>
      caja.obtenerDevoluciones().registrar({
        proveedor: norte(caja),
        motivo: '',
        referencia: '',
        descontarDeuda: false,
        enEfectivo: true,
        lineas: [{ articulo: clavo(caja), cantidad: 4, costo: 10, series: [] }],
      }),
    quitar: async caja => {
      await caja.obtenerDevoluciones().lineas.carga
      return caja.cancelarDevolucion(caja.obtenerDevoluciones().todas[0]!)
    },
  },
  'what a customer got for goods': {
    pagar: devolverClavo,
    quitar: async caja => {
      await caja.obtenerCambios().carga
      return caja.anularCambio(caja.obtenerCambios().todos[0]!)
    },
    deja: 40,
  },
}

/** What came before this has been looked at: timers end in their order, however slow the machine is. */
const revisadas = () => new Promise(seguir => setTimeout(seguir, 700))

async function conPagado(pagar: (caja: Caja) => Promise<unknown>) {
  const tienda = nuevaTienda()
  const cajas = [await abrir(tienda, 'Mostrador'), await abrir(tienda, 'Teléfono')] as const
  const [caja, telefono] = cajas
  const alDia = async () => {
    // Two rounds, because the till syncs first: what the phone sends in round one reaches the till
    // in round two.
    for (const una of [...cajas, ...cajas]) await una.sincronizar()
  }
  for (const una of cajas) {
    una.registrar('ListaProveedores', new una.ListaProveedores())
    una.registrar('ListaSucursales', new una.ListaSucursales())
  }
  await caja.crearArticulo('Clavo', 40)
  const proveedores = caja.buscar('ListaProveedores')
  await proveedores.guardar(proveedores.nuevo({ nombre: 'Norte' }))
  await pagar(caja)
  await alDia()
  // Pending cash as each device sees its own drawer, always in the order till, phone.
  const cajones = () => cajas.map(una => una.buscar('ServicioCaja').resumen(new Date()).pendiente)
  return { caja, telefono, alDia, cajones }
}

// Four payments times two answers make eight tests; `alla` true means that the phone names the
// till's drawer.
it.each(Object.entries(PAGADO).flatMap(([que, uno]) => [true, false].map(alla => ({ que, ...uno, alla }))))(
  '$que, taken back on the phone, moves the drawer that is named (the till’s: $alla)',
  async ({ pagar, quitar, deja = 0, alla }) => {
    const { caja, telefono, alDia, cajones } = await conPagado(pagar)
    const [pagado] = cajones()
    // Long after: whoever hears of it then has money that moved later than it was taken back.
    await Promise.all([quitar(telefono), telefono.responder([MODAL_COMPLETO, true], ['dialogo', alla])])
    vi.setSystemTime(Date.now() + 3_600_000)
    await alDia()
    await revisadas()
    // For a supplier payment `pagado` is -40 and `deja` 0: naming the till gives [0, 0], naming
    // the phone [-40, 40]. For the customer's return they are 0 and 40, so it is [40, 0] or [0,
    // 40].
    expect(cajones()).toEqual(alla ? [deja, 0] : [pagado, deja - pagado!])
    for (const una of [caja, telefono]) expect(una.ultimoAviso() ?? '').not.toContain('otra caja')
  },
)

it.each(Object.entries(PAGADO).flatMap(([que, uno]) => [true, false].map(alla => ({ que, ...uno, alla }))))(
  '$que, taken back at two tills that hear nothing of one another: they are told, unless one drawer has it all (the till’s: $alla)',
  async ({ pagar, quitar, alla }) => {
    const { caja, telefono, alDia } = await conPagado(pagar)
    // Undoing and answering run side by side, since the first waits for the second. The till gets
    // no answer about drawers to give, as the money left its own.
    await Promise.all([quitar(caja), caja.responder([MODAL_COMPLETO, true])])
    vi.setSystemTime(Date.now() + 3_600_000)
    await Promise.all([quitar(telefono), telefono.responder([MODAL_COMPLETO, true], ['dialogo', alla])])
    await alDia()
    await revisadas()
    const avisos = `${caja.ultimoAviso()} ${telefono.ultimoAviso()}`
    const dosVeces = /\$40\.00 (entraron|salieron) aquí y también en otra caja/
    // If the phone named the till's drawer, both undoings concern one drawer and nobody is told.
    // Otherwise two drawers moved 40 each for one payment, and either device may carry the notice,
    // so both texts are searched. `avisos` is also the failure message.
    expect(dosVeces.test(avisos), avisos).toBe(!alla)
  },
)

it.each([true, false])(
  'a receipt that is typed again on the phone is paid out of the drawer that has its money again (the till’s: %s)',
  async alla => {
    const { pagar, quitar } = PAGADO['a receipt of goods']!
    const { caja, telefono, alDia, cajones } = await conPagado(pagar)
    expect(cajones()).toEqual([-40, 0])
    // Taken while the 4 pieces of the first receipt are on the shelf; cancelling them and
    // receiving 3 leaves one fewer.
    const habia = clavo(caja).stock
    await Promise.all([quitar(telefono), telefono.responder([MODAL_COMPLETO, true], ['dialogo', alla])])
    // Whether or not the till has heard of it by then.
    if (alla) await alDia()
    const otraVez = new telefono.ControladorIngreso()
    await otraVez.repetir(telefono.obtenerIngresos().ingresos.todos[0]!.idUuid)
    otraVez.renglones.cambiar(otraVez.renglones.todos[0]!, { cantidad: 3 })
    expect(await otraVez.f.guardar()).toMatchObject({ totalCosto: 30 })
    await alDia()
    // With the till named, its drawer goes -40 + 40 - 30 = -30. Otherwise the till stays at -40
    // and the phone has 40 - 30 = 10.
    expect(cajones()).toEqual(alla ? [-30, 0] : [-40, 10])
    expect(clavo(caja).stock).toBe(habia - 1)
  },
)

// No sync happens between the three steps on the phone, so it must know by itself that the retyped
// receipt was paid from the till. The till's drawer goes -40 + 40 - 40 + 40 = 0.
it('a receipt that the till has paid for the phone, cancelled there before anybody has heard of it, gives the till its money again', async () => {
  const { pagar, quitar } = PAGADO['a receipt of goods']!
  const { telefono, alDia, cajones } = await conPagado(pagar)
  // A function rather than one promise, because both cancellations ask again.
  const aLaCaja = () => telefono.responder([MODAL_COMPLETO, true], ['dialogo', true])
  await Promise.all([quitar(telefono), aLaCaja()])
  const otraVez = new telefono.ControladorIngreso()
  await otraVez.repetir(telefono.obtenerIngresos().ingresos.todos[0]!.idUuid)
  const nuevo = await otraVez.f.guardar()
  await Promise.all([telefono.cancelarIngreso(nuevo!), aLaCaja()])
  await alDia()
  expect(cajones()).toEqual([0, 0])
})

it('a till that nobody has named is another one all the same: without its name nobody was asked', () => {
  expect(otraCajaDe({ origenEquipoId: 'mostrador', origenNombre: '' })).toBe('Otra caja')
})
