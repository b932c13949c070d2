import { afterEach, expect, test, vi } from 'vitest'
import { Azar } from '#bench/Azar'
import { NubeInsegura } from '../NubeInsegura'
import { Libreta } from './Libreta'

/** `PASOS=2000 SEMILLAS=7,8 CAJAS=4 npx vitest run mesEnDosSucursales` makes it other months, with more to do. */
const PASOS = Number(process.env.PASOS ?? 150)
const SEMILLAS = (process.env.SEMILLAS ?? '1,2').split(',').map(Number)
const CAJAS = Number(process.env.CAJAS ?? 3)
const MES = 30 * 24 * 60

// Each till brings the whole program along.
vi.setConfig({ testTimeout: 600_000 })
afterEach(() => void vi.useRealTimers())

type Modulos = typeof import('./puestoDelMes')
/** Never whole minutes: papers of one day are told apart by the moment at which they were made. */
const pasar = (minutos: number) => vi.setSystemTime(Date.now() + minutos * 60_000 + 7)

const deCajas: Modulos[] = []
/** A till has modules of its own, as if it were another machine; the next month finds them there. */
async function modulosDe(caja: number): Promise<Modulos> {
  vi.resetModules()
  deCajas[caja] ??= await import('./puestoDelMes')
  return deCajas[caja]
}

test.each(SEMILLAS)(
  'a month with every kind of sale, purchase and correction at several tills in two branches is what a notebook says (%i)',
  async semilla => {
    const azar = new Azar(semilla)
    const nube = new NubeInsegura(() => 0)
    nube.fallas = 0
    const libreta = new Libreta(CAJAS)
    const modulos: Modulos[] = []
    for (let caja = 0; caja < CAJAS; caja++) modulos.push(await modulosDe(caja))
    // Records know their time by their numbers, which never go back: other tests may have been ahead.
    const antes = Math.max(...modulos.map(({ fechaDeUuid, nuevoUuid }) => fechaDeUuid(nuevoUuid()).getTime()))
    vi.useFakeTimers({ now: antes, toFake: ['Date'] })
    const desde = new Date()
    const puestos: Awaited<ReturnType<Modulos['abrirPuesto']>>[] = []
    for (const [caja, { abrirPuesto }] of modulos.entries())
      puestos.push(await abrirPuesto(nube, libreta, azar, caja))
    const alDia = async () => {
      for (const { equipo } of [...puestos, ...puestos]) await equipo.sincronizar()
      libreta.alDia()
    }
    await puestos[0]!.surtir()
    await alDia()
    const hacer = puestos.map((puesto, caja) => modulos[caja]!.actos(puesto))
    const comparar = async (donde: string) => {
      for (const [caja, { compararLibreta }] of modulos.entries())
        await compararLibreta(puestos[caja]!, donde)
    }
    for (const [caja, puesto] of puestos.entries()) {
      await puesto.operarEn(puesto.sucursales[caja % 2]!)
      // Until the first cut nobody keeps books of a drawer.
      await hacer[caja]!.cortar!()
      for (let vez = 0; vez < 3; vez++) {
        pasar(1)
        await hacer[caja]!.recibir!()
      }
    }
    await alDia()

    const nombres = [...Object.keys(hacer[0]!), 'vender', 'vender', 'recibir', 'recibir']
    const hechas: string[] = []
    for (let paso = 1; paso <= PASOS; paso++) {
      pasar(azar.entero(1, (2 * MES) / PASOS))
      const puesto = azar.uno(puestos)
      if (azar.entero(0, 9) === 0) await puesto.operarEn(azar.uno(puesto.sucursales))
      const acto = azar.uno(nombres)
      hechas.push(`${puesto.caja + 1} ${acto}`)
      await hacer[puesto.caja]![acto]!().catch(causa => {
        throw new Error(`${hechas.join(', ')}: ${causa}`, { cause: causa })
      })
      if (azar.entero(0, 5) === 0) await azar.uno(puestos).equipo.sincronizar()
      if (azar.entero(0, 7) && paso < PASOS) continue
      await alDia()
      // A day begins, and what is owed by then is written down at whatever till.
      await azar.uno(hacer).cobrarRentas!()
      libreta.cobrarRentas()
      await alDia()
      await comparar(`step ${paso}: ${hechas.splice(0).join(', ')}`)
    }

    for (const { revisarLibro, leerCuentas, leerEstadoResultados } of modulos) {
      expect(await revisarLibro()).toEqual([])
      const dias = { desde, hasta: new Date() }
      const cuentas = await leerCuentas(dias)
      const { retenido } = await leerEstadoResultados(dias)
      const enTodos = (lugares: Record<string, unknown>) => [...new Set(Object.values(lugares))]
      expect({
        vendido: enTodos(cuentas.vendido),
        costo: enTodos(cuentas.costo),
        ganancias: enTodos(cuentas.ganancia).length,
        merma: enTodos(cuentas.merma),
        gastos: enTodos(cuentas.gastos),
        cintas: enTodos(cuentas.cintas),
        retenido,
        malSumados: cuentas.malSumados,
      }).toEqual({
        vendido: [libreta.vendido],
        costo: [libreta.costo],
        ganancias: 1,
        merma: [libreta.merma],
        gastos: [libreta.gastos],
        cintas: [libreta.ganadoEnCintas],
        retenido: libreta.retenido,
        malSumados: [],
      })
    }
  },
)
