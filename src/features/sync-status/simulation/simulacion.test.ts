/*
 * Lets several simulated tills do random work against a cloud that fails, then heals everything
 * and demands that all of them agree. A test opens tills with abrirPuestos, trabajar starts the
 * random steps, and comprobar syncs in rounds and compares what each till shows with sums made
 * afresh from the rows of the cloud. Cloud, tills and steps draw from one generator made of the
 * seed, so an extra draw anywhere changes all that follows in that run. The order counts: work has
 * to be over before the cloud is healed, and tills are closed only after the last comparison.
 */
import { describe, expect, test } from 'vitest'
import { cuentasNube } from './cuentasNube'
import { NubeInsegura } from './NubeInsegura'
import { abrirPuestos, azar, compararCuentas, HORA, type Puesto, reloj } from './pruebas'
import { nombrarUnidos, sumasNube, ventasRevueltas } from './sumasNube'

/** The till died meanwhile … */
const AL_MORIR =
  /est[aá] cerrada|Servicio no registrado|No tienes permiso|Solo el dueño|No hay base local|se abrieron otros datos/
/** … or somebody else was faster. */
const ESPERADAS =
  /ya no existe|ya no está abierta|sólo debe|mayor a cero|Solo (notas|se pueden)|ya abonó|aún no llegan|en su saldo a favor|a su favor|Hay mercancía en esa|Hay existencias bajo cero|No hay saldos|Ya se está haciendo un corte|no se puede fusionar|ya se había (cobrado|cancelado|eliminado|anulado)|Ya está en un corte|cambió mientras tanto|supera lo que tienes|No se puede cambiar la forma de pago|excede el saldo disponible|Sólo se pueden devolver/

/**
 * Steps of the whole run, not of each till: with three tills and 150 steps each one gets about 50.
 */
const PASOS = Number(process.env.PASOS_SIMULACION ?? 150)
/** They don't go on contradicting each other. */
const RONDAS = 12
/** Those that ever failed stay. */
const ELEGIDAS = process.env.SEMILLAS_SIMULACION?.split(',').map(Number)
/**
 * Seeds given from outside replace the lists of all tests here, not only this one, as each falls
 * back to its own list with ELEGIDAS first.
 */
const SEMILLAS = ELEGIDAS ?? [7, 10, 306, 422, 428, 430]

/** They work, each thing as it comes, several at once. */
async function trabajar(
  n: ReturnType<typeof azar>,
  puestos: readonly Puesto[],
  {
    enRed = false,
    cintas = false,
    dinero = false,
    cotizaciones = false,
    uniones = false,
    bajas = false,
  } = {},
) {
  // Unexpected errors are gathered, not thrown, so the run goes on to its end and shows them
  // together.
  const fallas: unknown[] = []
  let enVuelo: Promise<unknown>[] = []
  for (let paso = 0; paso < PASOS; paso++) {
    const { caja, linea, hora } = puestos[n(puestos.length)]!
    const hacer = (tarea: () => Promise<unknown>) => {
      // Has to be read before the task starts: a message of AL_MORIR is pardoned only if the till
      // died after that. With the count taken later, a death during the task would look like an
      // old one.
      const { muertes } = caja
      // Not awaited here, so tasks of several steps overlap. Since the catch takes every
      // rejection, waiting for them later can't stop the run halfway.
      enVuelo.push(
        reloj.run(hora, tarea).catch(error => {
          const esperada =
            ESPERADAS.test(String(error)) || (caja.muertes > muertes && AL_MORIR.test(String(error)))
          if (!esperada) fallas.push(error)
        }),
      )
    }
    // Nobody changes at one till what was done at the other a moment ago.
    if (enRed) for (const uno of puestos) uno.hora.desfase += 6000
    // One draw decides for all branches that compare it. Without options 0 to 69 is work, 70 to 93
    // syncing, 94 and 95 switch the network, 96 moves the clock by up to four hours either way, 97
    // kills the till, and 98 and 99 do nothing. With dinero the numbers below 50 go to money and
    // 50 to 69 stay ordinary work.
    const suerte = n(100)
    // An option that is off draws no number, as && stops before n. So a run without it keeps the
    // sequence its seed always gave.
    if (uniones && n(10) === 0) hacer(() => caja.unir())
    else if (bajas && n(5) === 0) hacer(() => caja.ordenarCatalogo())
    else if (dinero && suerte < 50) hacer(() => caja.trabajarConDinero({ aparte: true }))
    else if (cotizaciones && n(2)) hacer(() => caja.cotizar())
    else if (cintas && n(3) === 0) hacer(() => caja.anotarEnCinta())
    else if (suerte < 70) hacer(() => caja.trabajar())
    else if (suerte < 94) hacer(() => (enRed && n(2) ? caja.intercambiar() : caja.sincronizar()))
    else if (suerte < 96) {
      linea.sinRed = !linea.sinRed
      if (!linea.sinRed) caja.alVolverInternet()
    } else if (suerte < 97) hora.desfase += (n(9) - 4) * HORA
    else if (suerte < 98) await reloj.run(hora, () => caja.morir())
    // About every third step waits for all that is under way; between two such waits tasks pile up
    // and get into each other's way.
    if (n(3) === 0) {
      await Promise.all(enVuelo)
      enVuelo = []
    }
  }
  // What is still under way may yet fail, and must not go on working while comprobar compares.
  await Promise.all(enVuelo)
  expect(fallas).toEqual([])
}

/** When all is well again, all tills and the cloud have the same. */
async function comprobar(nube: NubeInsegura, puestos: readonly Puesto[], { bajas = false } = {}) {
  nube.sanar()
  // A till that hears of a message which undid something tells it once more, and the others answer that: it ends when all were silent twice.
  for (let [ronda, calladas] = [0, 0]; ronda < 5 || (calladas < 2 && ronda < RONDAS); ronda++) {
    // One after the other: what a later till sends can reach an earlier one in the next round at
    // the soonest, so one round is never enough.
    for (const { caja, linea, hora } of puestos) {
      linea.sinRed = false
      // Whatever waits for another attempt is due.
      hora.desfase += 2 * HORA
      await reloj.run(hora, () => caja.sincronizar({ bajar: true }))
    }
    const colas = await Promise.all(puestos.map(({ caja }) => caja.enCola()))
    // A single waiting message at any till starts the count again. If the last one is seen after
    // the fifth round, the sixth and seventh have to be silent, and it ends after seven. After
    // twelve rounds it ends anyway, and a queue that isn't empty then fails below.
    calladas = colas.flat().length ? 0 : calladas + 1
  }

  const fotos = await Promise.all(puestos.map(({ caja }) => caja.foto()))
  const { stock, deudas, vendido } = sumasNube(nube)
  for (const foto of fotos) {
    expect(foto.enCola).toEqual([])
    expect(foto.errores).toEqual([])
    expect(foto.notasDobles).toEqual([])
    // The fourth value of each day is what counts; all days together have to give the total of the
    // closed sales in the cloud.
    expect(foto.vendido.dias.reduce((suma, [, , , pagado]) => suma + pagado, 0)).toBeCloseTo(vendido, 2)
    // Nothing lies under a product that nobody sees.
    expect(
      bajas
        ? []
        : [...stock.keys()].filter(id => !(id in foto.articulos) && Math.abs(stock.get(id)!) > 0.001),
    ).toEqual([])
    // Wherever it lies.
    for (const [id, { existencias }] of Object.entries(foto.articulos))
      expect(
        existencias.reduce((suma, una) => suma + una, 0),
        id,
      ).toBeCloseTo(stock.get(id) ?? 0, 3)
    // A customer without any row that moves his debt is missing in the sums and has to owe zero.
    for (const [id, [, , deuda]] of Object.entries(foto.clientes))
      expect(deuda, id).toBeCloseTo(deudas.get(id) ?? 0, 2)
    // Being right against the cloud isn't enough: whatever else the picture holds has to be the
    // same as at the first till.
    expect(foto).toEqual(fotos[0])
  }
  expect(ventasRevueltas(nube)).toEqual([])
  const enNube = new Set(nube.vivas('ventas').map(fila => fila.id))
  for (const { caja } of puestos) {
    expect([...caja.confirmadas].filter(id => !enNube.has(id))).toEqual([])
    expect(caja.numerosRotos()).toEqual([])
  }
  // For a caller whose tills didn't all take part, so that he can look for the sales of the absent
  // one.
  return enNube
}

/**
 * Three tills and their cloud work, lose answers, get them twice, die, and are off for days. In the end all of them have the
 * same, each thing once.
 */
test.each(SEMILLAS)('tills and cloud agree in the end (%i)', async semilla => {
  const n = azar(semilla)
  const nube = new NubeInsegura(n)
  const puestos = await abrirPuestos(n, nube)
  await trabajar(n, puestos)
  await comprobar(nube, puestos)
  for (const { caja } of puestos) await caja.cerrar()
})

test.each(ELEGIDAS ?? [3, 11, 25])(
  'what is typed on tapes at three tills is one tape, and one debt, in the end (%i)',
  async semilla => {
    const n = azar(semilla)
    const nube = new NubeInsegura(n)
    const puestos = await abrirPuestos(n, nube)
    await trabajar(n, puestos, { cintas: true })
    await comprobar(nube, puestos)
    for (const { caja } of puestos) await caja.cerrar()
  },
)

test.each(ELEGIDAS ?? [1, 2, 3])(
  'a quote that three tills change, sell and cancel is one quote or one sale in the end (%i)',
  async semilla => {
    const n = azar(semilla)
    const nube = new NubeInsegura(n)
    const puestos = await abrirPuestos(n, nube)
    await trabajar(n, puestos, { cotizaciones: true })
    await comprobar(nube, puestos)
    for (const { caja } of puestos) await caja.cerrar()
  },
)

test.each(SEMILLAS)(
  'tills that also tell each other agree, though their server never comes back (%i)',
  async semilla => {
    const n = azar(semilla)
    const nube = new NubeInsegura(n)
    const puestos = await abrirPuestos(n, nube, { enRed: true })
    await trabajar(n, puestos, { enRed: true })
    // The first till drops out here and is never synced again; only the others go on to comprobar.
    const [servidor, ...quedan] = puestos
    const fallas = nube.fallas
    nube.fallas = 0
    for (const { caja, linea, hora } of quedan) {
      linea.sinRed = true
      // Cut off from the cloud, they can only pass on what they have among themselves, before
      // comprobar gives them their network back.
      for (let vez = 0; vez < 3; vez++) await reloj.run(hora, () => caja.intercambiar())
    }
    nube.fallas = fallas
    const enNube = await comprobar(nube, quedan)
    // Sales the lost till holds as confirmed must be in the cloud without its help.
    expect([...servidor!.caja.confirmadas].filter(id => !enNube.has(id))).toEqual([])
    for (const { caja } of puestos) await caja.cerrar()
  },
)

describe.each([
  {
    que: 'products that some till joins are one at all of them in the end, with all that was done with each',
    semillas: [1, 2, 3],
    trabajo: { uniones: true },
    prueba: {},
  },
  {
    que: 'products that go and come back while others change them are the same at all tills in the end',
    semillas: [1, 2],
    trabajo: { bajas: true },
    prueba: { bajas: true },
  },
])('$que', ({ semillas, trabajo, prueba }) => {
  // Each seed runs with and without the tills' own network, so three seeds make six runs.
  test.each(
    (ELEGIDAS ?? semillas).flatMap(semilla => [
      { semilla, enRed: false },
      { semilla, enRed: true },
    ]),
  )('%o', async ({ semilla, enRed }) => {
    const n = azar(semilla)
    const nube = new NubeInsegura(n)
    const puestos = await abrirPuestos(n, nube, { enRed })
    await trabajar(n, puestos, { enRed, ...trabajo })
    await comprobar(nube, puestos, prueba)
    for (const { caja } of puestos) await caja.cerrar()
  })
})

test.each(ELEGIDAS ?? [2, 4, 6])('… also where only their own network joins them (%i)', async semilla => {
  const n = azar(semilla)
  const nube = new NubeInsegura(n)
  nube.fallas = 0
  // One clock for all tills, so moving it once moves it for everybody.
  const hora = { desfase: 0 }
  const puestos = await abrirPuestos(n, nube, { enRed: true, hora })
  for (const { linea } of puestos) linea.sinRed = true
  const intercambiar = async () => {
    for (const { caja } of puestos) await reloj.run(hora, () => caja.intercambiar())
  }
  for (let paso = 0; paso < PASOS; paso++) {
    hora.desfase += 6000
    const { caja } = puestos[n(puestos.length)]!
    // Four times of five the catalogue is changed, else news is exchanged. Each step is awaited,
    // so nothing overlaps here.
    await reloj.run(hora, async () => void (await (n(5) ? caja.ordenarCatalogo() : caja.intercambiar())))
  }
  for (let ronda = 0; ronda < 3; ronda++) await intercambiar()
  const fotos = await Promise.all(puestos.map(({ caja }) => caja.foto()))
  // No till ever reached the cloud, so they can only be compared with each other.
  for (const { articulos } of fotos) expect(articulos).toEqual(fotos[0]!.articulos)
  for (const { caja } of puestos) await caja.cerrar()
})

test.each([
  ...SEMILLAS.map(semilla => ({ semilla, uniones: false })),
  ...(ELEGIDAS ?? [2, 720_009, 720_079]).map(semilla => ({ semilla, uniones: true })),
])(
  'reports of tills that sell, collect and receive while they are apart tell the same in the end (%o)',
  async ({ semilla, uniones }) => {
    const n = azar(semilla)
    const nube = new NubeInsegura(n)
    const puestos = await abrirPuestos(n, nube)
    const { caja, hora } = puestos[0]!
    await reloj.run(hora, () => caja.surtir())
    const { fallas } = nube
    nube.fallas = 0
    // The first till, which has the goods, comes first in the list and sends them before the
    // others fetch. Failures are off meanwhile, or some would start without a catalogue.
    for (const { caja, hora } of puestos) await reloj.run(hora, () => caja.sincronizar({ bajar: true }))
    // Nobody sells before he sees something.
    for (const { caja, hora } of puestos) await reloj.run(hora, caja.leidas)
    nube.fallas = fallas
    await trabajar(n, puestos, { dinero: true, uniones })
    await comprobar(nube, puestos)
    // Rewrites the rows of the cloud itself, so it has to wait until no till syncs any more. After
    // it cuentasNube can add up by product without following unions.
    nombrarUnidos(nube)
    const dias = { desde: new Date(2020, 0, 1), hasta: new Date(2100, 0, 1) }
    const plano = cuentasNube(nube, '2020-01-01', '2100-01-01')
    const cuentas = await Promise.all(
      puestos.map(({ caja, hora }) => reloj.run(hora, () => caja.leerCuentas(dias))),
    )
    for (const suyas of cuentas) compararCuentas(suyas, plano, sumasNube(nube).stock)
    for (const { caja } of puestos) await caja.cerrar()
  },
)
