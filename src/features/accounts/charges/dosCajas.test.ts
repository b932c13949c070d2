/*
 * Plays two tills and their cloud through charges, corrections and lost connections, and checks
 * that they agree in the end. `abrir` gives both tills the same rent agreement; the tests then
 * move the clock, cut a line and synchronize in a chosen order. That order matters: a till that
 * went first has to go again to hear what the other one sent after it. Only `Date` is faked, so
 * timers and waiting go on in real time.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'

afterEach(() => void vi.useRealTimers())

/**
 * Says yes when `cobrarVencidos` asks whether to go on.
 */
const siempre = async () => true
/**
 * The modules are imported when this is called, not when the tests load. Each till is made with
 * it, so that `primera.cobrarVencidos` and `otra.cobrarVencidos` work on separate tills.
 */
const traer = async () => ({
  ...(await import('./cobrarCadaDia')),
  ...(await import('./ListaCargosAuto')),
  ...(await import('../tape/leerCargo')),
  ...(await import('../tape/RenglonCinta')),
  ...(await import('../tape/renglones')),
  ...(await import('../tape/subgrupos')),
  ...(await import('../moverDeuda')),
  ...(await import('#data/sync/MonitorConexion')),
  ...(await import('#features/customers/ServicioClientes')),
  registrar: (await import('#registry')).registrar,
})

type Caja = Awaited<ReturnType<typeof abrir>>['otra']

/** Ana owes rent from the first of February on, and two tills know it. */
async function abrir() {
  // The clock is set before anything is created, so that the agreement dates from the day before
  // its first charge.
  vi.useFakeTimers({ now: new Date('2026-01-31T10:00'), toFake: ['Date'] })
  const tienda = nuevaTienda()
  const cajas = [await tienda.equipo({ traer }), await tienda.equipo({ traer })] as const
  const [primera, otra] = cajas
  await primera.obtenerServicioClientes().crearClienteLocal({ nombreCliente: 'Ana', creditoCliente: 9000 })
  const cargos = primera.obtenerCargosAuto()
  await cargos.carga
  const { idUuid } = await cargos.guardar(
    cargos.nuevo({
      cliente: primera.cliente('Ana').idUuid,
      grupo: 'Renta',
      monto: 300,
      concepto: 'renta',
      captura: '300 renta',
      diaMes: 1,
      diaSemana: 1,
      inicio: '2026-02-01',
    }),
  )
  // The first till sends customer and agreement, then the other one fetches them; the other way
  // round it would know neither.
  for (const caja of cajas) await caja.sincronizar()
  // `cargo` looks the agreement up at each call, so it gives the present state and not the one of
  // this moment.
  return { tienda, primera, otra, cargo: () => cargos.porUuid(idUuid)! }
}

it.each([
  ['was off that day', false],
  ['is new, and has heard of the charge alone', true],
])('a till that %s leaves a line as another one has put it right', async (_, esNueva) => {
  const { tienda, primera, ...una } = await abrir()
  let { otra } = una
  // The first till charges 300 and corrects it to 350 while the other one hears nothing of it.
  vi.setSystemTime(new Date('2026-02-01T10:00'))
  await primera.cobrarVencidos(siempre)
  const [renglon] = await primera.leerRenglones(primera.cliente('Ana'))
  await primera.corregirRenglon(renglon!, primera.leerCargo('350 renta y agua'), 'no baja')
  await primera.sincronizar()

  vi.setSystemTime(new Date('2026-02-03T08:00'))
  let seCorta = esNueva
  if (esNueva) {
    // Bound, because the spy below takes the place of the method and still has to call the real
    // one.
    const linea = tienda.nube.linea.bind(tienda.nube)
    vi.spyOn(tienda.nube, 'linea').mockImplementation(estado => {
      const nube = linea(estado)
      return {
        ...nube,
        // Only fetching `abonos` fails, so the new till learns of the agreement but not of the
        // line already charged. `seCorta` is read at each call, which lets the test mend the line
        // later without removing the spy.
        bajar: (tabla, ...desde) =>
          seCorta && tabla === 'abonos' ? Promise.reject(new Error('sin red')) : nube.bajar(tabla, ...desde),
      }
    })
    otra = await tienda.equipo({ traer })
    await otra.sincronizar()
  }
  // Not knowing the line, this till charges February 1 itself, on the 3rd. One is right, as the
  // next falls due in March.
  expect(await otra.cobrarVencidos(siempre)).toBe(1)
  seCorta = false
  for (const caja of [otra, primera, otra]) await caja.sincronizar()
  // One line of 350 has to be left, not 650 in two, and with the time of the first charge, not of
  // the late one.
  for (const caja of [primera, otra]) {
    expect(caja.cliente('Ana').deudaCliente).toBe(350)
    expect(await caja.leerRenglones(caja.cliente('Ana'))).toMatchObject([
      { monto: 350, concepto: 'renta y agua', fecha: new Date('2026-02-01T10:00') },
    ])
  }
})

it('a till charges in the morning what was agreed on elsewhere the night before', async () => {
  const { primera, otra, cargo } = await abrir()
  // Only the first till sends this change; the other one still has 300 when the morning begins.
  await primera.obtenerCargosAuto().guardar({ ...cargo(), monto: 350 }, cargo())
  await primera.sincronizar()
  vi.setSystemTime(new Date('2026-02-01T08:00'))
  const monitor = otra.registrar('MonitorConexion', new otra.MonitorConexion())
  Object.assign(monitor, { activo: true, enLinea: true, revisada: true })
  const terminar = otra.cobrarCadaDia()
  // The reaction does not wait for its own work, so the test waits until a debt appears. Charging
  // before listening to the others would give 300.
  await vi.waitUntil(() => otra.cliente('Ana').deudaCliente)
  terminar()
  expect(otra.cliente('Ana').deudaCliente).toBe(350)
})

it.each([
  ['amount', '350 luz', undefined],
  ['VAT', undefined, true],
])(
  'of two corrections the later one holds, though the other, of its %s, comes last',
  async (_, texto, conIva) => {
    const { primera, otra } = await abrir()
    const a = (hora: string) => vi.setSystemTime(new Date(`2026-02-01T${hora}`))
    const corregir = async (caja: typeof otra, texto: string) => {
      const [renglon] = await caja.leerRenglones(caja.cliente('Ana'))
      await caja.corregirRenglon(renglon!, caja.leerCargo(texto), 'no baja')
    }
    a('08:00')
    await primera.cobrarVencidos(siempre)
    await corregir(primera, '300 renta')
    for (const caja of [primera, otra]) await caja.sincronizar()
    // What this till changes at 09:00 stays on it until 12:00, when the correction of 11:00 has
    // long gone up.
    otra.linea.sinRed = true
    a('09:00')
    if (texto) await corregir(otra, texto)
    if (conIva) await otra.cambiarIva(otra.cliente('Ana'), 'Renta', true, 'sube')
    a('11:00')
    await corregir(primera, '400 renta')
    await primera.sincronizar()
    a('12:00')
    otra.linea.sinRed = false
    // The older change arrives last on purpose: the time of the change has to decide, not that of
    // its arrival. So 400 without VAT holds on both.
    for (const caja of [otra, primera]) await caja.sincronizar()
    for (const caja of [primera, otra]) {
      expect(caja.cliente('Ana').deudaCliente).toBe(400)
      expect(await caja.leerRenglones(caja.cliente('Ana'))).toMatchObject([
        { monto: 400, iva: 0, concepto: 'renta', captura: '400 renta' },
      ])
    }
  },
)

// Each case names the cloud table and brings a function that writes a line or, with `corrige`,
// corrects it under the same id.
it.each<[string, string, (caja: Caja, monto: number, id: string, corrige: boolean) => Promise<unknown>]>([
  [
    'a tape',
    'abonos',
    async (caja, monto, id, corrige) => {
      const cargo = { ...caja.leerCargo(`${monto} renta`), grupo: 'Renta', id }
      if (!corrige) return caja.agregarRenglon(caja.cliente('Ana'), cargo)
      const [renglon] = await caja.leerRenglones(caja.cliente('Ana'))
      return caja.corregirRenglon(renglon!, cargo, 'no baja')
    },
  ],
  [
    'a debt',
    'movimientos_deuda',
    (caja, monto, id, corrige) => {
      const norte = { idUuid: 'norte', nombre: 'Norte', esProveedor: true }
      return corrige
        ? caja.corregirDeuda(norte, id, { monto }, {} as never)
        : caja.cargarDeuda(norte, { monto, uuid: id }, {} as never)
    },
  ],
])(
  'a line of %s that goes up again, as its answer got lost, undoes no correction',
  async (_, tabla, escribir) => {
    const { tienda, primera, otra } = await abrir()
    const id = nuevoUuid()
    await escribir(otra, 300, id, false)
    // The line reaches the cloud but the till never learns so, and sends it again later.
    otra.linea.sinRespuesta = true
    await otra.sincronizar()
    otra.linea.sinRespuesta = false
    await primera.sincronizar()
    await escribir(primera, 400, id, true)
    await primera.sincronizar()
    // The second sending is later than the correction to 400, yet must not bring back 300 or add a
    // second line.
    vi.setSystemTime(new Date('2026-01-31T12:00'))
    await otra.sincronizar()
    expect(tienda.nube.vivas(tabla)).toMatchObject([{ id, monto: 400 }])
  },
)
