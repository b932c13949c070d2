/*
 * Turns the savings pots and debts of a day into at most one reminder each. Each source first
 * checks that its module is in use and the local database is open, then loads its lists, picks
 * what is due and has a pure function word it; no text means no reminder. The sum of today's debts
 * is shared between calls in a module variable, as the sources are asked again and again.
 */
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { duranteElDia, type FuenteRecordatorios } from '#features/notifications/Recordatorio'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar } from '#registry'
import { fechaIso, formatearDinero } from '#ui/text/formato'
import { primerCargo } from './charges/fechasCargo'
import { obtenerAcreedores, titularPorUuid } from './debts/ListaAcreedores'
import { deudasQueVencenEn } from './debts/VencimientosDeuda'
import { type Ahorro, esPropio, obtenerAhorros } from './savings/ListaAhorros'

interface Texto {
  readonly titulo: string
  readonly cuerpo: string
}

const VISTOS = 3

/** The first three, and how many more there are. */
const enumerar = (nombres: readonly string[]): string =>
  nombres.slice(0, VISTOS).join(' · ') + (nombres.length > VISTOS ? ` y ${nombres.length - VISTOS} más` : '')

type AhorroHoy = Pick<Ahorro, 'nombre' | 'meta' | 'saldo' | 'montoRecordatorio'>

/**
 * One pot gets a sentence with its amounts, several get just their names, and none gives
 * undefined, from which the caller makes an empty list.
 */
export function avisoAhorrosHoy(ahorros: readonly AhorroHoy[]): Texto | undefined {
  const nombres = ahorros.map(({ nombre }) => nombre.trim() || 'tu ahorro')
  const [primero] = ahorros
  if (!primero) return undefined
  if (ahorros.length > 1)
    return { titulo: `Hoy toca ahorrar en ${ahorros.length} ahorros`, cuerpo: enumerar(nombres) }
  const { meta, saldo, montoRecordatorio } = primero
  const cuanto = montoRecordatorio > 0 ? ` ${formatearDinero(montoRecordatorio)}` : ''
  // Half a cent of tolerance keeps rounding remains from being announced. A pot without a goal has
  // meta 0, so the difference isn't positive and the sentence falls away.
  const falta = meta - saldo > 0.005 ? ` Te faltan ${formatearDinero(meta - saldo)} para tu meta.` : ''
  return { titulo: `Hoy toca ahorrar: ${nombres[0]}`, cuerpo: `Guarda${cuanto} en «${nombres[0]}».${falta}` }
}

export function avisoDeudasHoy(deudas: readonly { nombre: string; debe: number }[]): Texto | undefined {
  // Largest first, so that the three names that enumerar shows are the biggest debts. The total
  // below still counts all of them.
  const deben = deudas.filter(({ debe }) => debe > 0.005).toSorted((una, otra) => otra.debe - una.debe)
  const nombres = deben.map(({ nombre }) => nombre.trim() || 'Deuda')
  const montos = deben.map(({ debe }) => formatearDinero(debe))
  if (!deben.length) return undefined
  if (deben.length === 1)
    return {
      titulo: `Hoy vence: ${nombres[0]}`,
      cuerpo: `${nombres[0]} por ${montos[0]}. Toca para ver tus deudas.`,
    }
  const total = deben.reduce((suma, { debe }) => suma + debe, 0)
  return {
    titulo: `Hoy vencen ${deben.length} deudas · ${formatearDinero(total)}`,
    cuerpo: enumerar(nombres.map((nombre, i) => `${nombre} ${montos[i]}`)),
  }
}

/** Whether somebody wants to be told on that day to put something aside. */
export function tocaAhorrar(
  { frecuencia, diaRecordatorio: dia }: Pick<Ahorro, 'frecuencia' | 'diaRecordatorio'>,
  fecha: Date,
): boolean {
  if (!frecuencia) return false
  const semanal = frecuencia === 'SEMANAL'
  // Twice a month is asked as two monthly days: 1 gives 1 and 16, 15 gives 15 and 30.
  const dias = frecuencia === 'QUINCENAL' ? [dia, dia + 15] : [dia]
  return dias.some(diaMes => {
    // The same number serves as weekday or as day of the month, depending on the rhythm, so it is
    // passed as both.
    const ritmo = { frecuencia: semanal ? 'SEMANAL' : 'MENSUAL', diaMes, diaSemana: dia } as const
    // It is due when the first charge counted from this date falls on the date itself. Comparing
    // ISO dates leaves the time of day out.
    return fechaIso(primerCargo(ritmo, fecha)) === fechaIso(fecha)
  })
}

const recordatorioAhorros: FuenteRecordatorios = async ahora => {
  if (!moduloEnUso('ahorros') || !baseLocalAbierta()) return []
  const ahorros = obtenerAhorros()
  await ahorros.carga
  const aviso = avisoAhorrosHoy(ahorros.activos.filter(uno => esPropio(uno) && tocaAhorrar(uno, ahora)))
  return aviso ? [{ clave: 'ahorros', ruta: '/ahorros', ...duranteElDia(ahora), ...aviso }] : []
}

/** Adding up debts takes the database a while; a till has better things to do every half minute. */
const ENTRE_SUMAS_MS = 300_000
/**
 * Holds the result as it was returned, before anybody awaits it, so calls that follow shortly
 * share one sum.
 */
let sumadas: { clave: string; cuando: number; deudas: ReturnType<typeof deudasQueVencenEn> } | undefined

function deudasDe(dia: string) {
  if (dia !== fechaIso(new Date())) return deudasQueVencenEn(dia)
  // With day and company in the key, neither midnight nor a change of company can bring up the
  // sums of another.
  const clave = `${dia} ${buscar('BaseLocal').claveEmpresa}`
  const hace = Date.now() - (sumadas?.cuando ?? 0)
  // A negative age means that the clock was set back; without that check the old sum could stay
  // for much longer than five minutes.
  if (sumadas?.clave !== clave || hace < 0 || hace > ENTRE_SUMAS_MS)
    sumadas = { clave, cuando: Date.now(), deudas: deudasQueVencenEn(dia) }
  return sumadas.deudas
}

const recordatorioDeudas: FuenteRecordatorios = async ahora => {
  const dia = duranteElDia(ahora)
  // Before the day's moment nothing is due yet, so the database isn't asked at all.
  if (!moduloEnUso('deudas') || !baseLocalAbierta() || ahora < dia.momento) return []
  const deudas = await deudasDe(fechaIso(ahora))
  if (deudas.length) await Promise.all([obtenerAcreedores().carga, buscar('ListaProveedores').carga])
  const aviso = avisoDeudasHoy(
    deudas.map(({ de, debe }) => {
      // Whoever isn't found gets a debt of 0, and avisoDeudasHoy drops him.
      const titular = titularPorUuid(de)
      // A payment that names no subgroup has paid it, too.
      return { nombre: titular?.nombre ?? '', debe: Math.min(debe, titular?.deuda ?? 0) }
    }),
  )
  return aviso ? [{ clave: 'deudas', ruta: '/deudas', ...dia, ...aviso }] : []
}

export const recordatoriosDeCuentas: readonly FuenteRecordatorios[] = [
  recordatorioAhorros,
  recordatorioDeudas,
]
