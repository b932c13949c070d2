import { lunesDe, sumarDias } from '#data/database/tiempo'
import type { Checada } from './Checada'

/** From coming to going. */
export interface Turno {
  readonly idEmpleado: string
  readonly entrada: Checada
  /** Nothing while somebody is here, or where he forgot it. */
  readonly salida?: Checada
  /** Nobody works so long: he forgot to say that he went. It counts no hours. */
  readonly olvidada: boolean
}

const MINUTO = 60_000
/** After that an arrival isn't a late departure. */
const MAXIMO = 16 * 60 * MINUTO

const hora = ({ horaEquipo }: Checada) => horaEquipo?.getTime() ?? 0

const mismoDia = (una: Checada, otra: Checada) =>
  una.horaEquipo?.toDateString() === otra.horaEquipo?.toDateString()

/**
 * Two arrivals in a row: two tills without a line to each other may both have taken him for arriving. If he is told to leave later
 * on, or it is another day, he has just come; else it was then that he left.
 */
const llegoOtraVez = (entrada: Checada, checada: Checada, siguiente: Checada | undefined) =>
  !mismoDia(entrada, checada) || (siguiente?.tipo === 'salida' && hora(siguiente) - hora(checada) <= MAXIMO)

/** Of one employee, his punches in order. What a till took each for counts, as far as that makes sense. */
function turnosDeUno(checadas: readonly Checada[], ahora: Date): Turno[] {
  const turnos: Turno[] = []
  const anotar = (entrada: Checada, salida?: Checada, olvidada = !salida) =>
    turnos.push({ idEmpleado: entrada.idEmpleado, entrada, ...(salida && { salida }), olvidada })
  let abierta: Checada | undefined
  for (const [i, checada] of checadas.entries()) {
    const sale = checada.tipo === 'salida'
    const dentro = abierta && hora(checada) - hora(abierta) <= MAXIMO
    if (abierta && dentro && (sale || !llegoOtraVez(abierta, checada, checadas[i + 1]))) {
      anotar(abierta, checada)
      abierta = undefined
      continue
    }
    if (abierta) anotar(abierta)
    if (sale) anotar(checada)
    abierta = sale ? undefined : checada
  }
  if (abierta) anotar(abierta, undefined, ahora.getTime() - hora(abierta) > MAXIMO)
  return turnos
}

/** The newest first. */
export function turnosDe(checadas: readonly Checada[], ahora = new Date()): Turno[] {
  const deCadaUno = new Map<string, Checada[]>()
  const enOrden = [...checadas].sort((a, b) => hora(a) - hora(b) || (a.idUuid < b.idUuid ? -1 : 1))
  for (const checada of enOrden) {
    const suyas = deCadaUno.get(checada.idEmpleado)
    if (suyas) suyas.push(checada)
    else deCadaUno.set(checada.idEmpleado, [checada])
  }
  return [...deCadaUno.values()]
    .flatMap(suyas => turnosDeUno(suyas, ahora))
    .sort((a, b) => hora(b.entrada) - hora(a.entrada))
}

/** Whoever has just come or gone stands first. */
export const porUltimaChecada = (turnos: readonly Turno[]): Turno[] =>
  turnos.toSorted((a, b) => hora(b.salida ?? b.entrada) - hora(a.salida ?? a.entrada))

/** Whose shift is still open at that moment; by all that he punched until then. */
export function turnoAbierto(checadas: readonly Checada[], momento: Date): Turno | undefined {
  const [ultimo] = turnosDe(
    checadas.filter(checada => hora(checada) < momento.getTime()),
    momento,
  )
  return ultimo && !ultimo.salida && !ultimo.olvidada ? ultimo : undefined
}

/**
 * Whoever forgets to punch is taken for coming where he goes, for the rest of that day. Once that is put right at `momento`, these of
 * his punches say the opposite of what they were taken for.
 */
export function porVoltear(suyas: readonly Checada[], momento: Date): Checada[] {
  const despues = suyas
    .filter(una => hora(una) > momento.getTime() && una.horaEquipo?.toDateString() === momento.toDateString())
    .sort((a, b) => hora(a) - hora(b))
  const [siguiente] = despues
  const sale = siguiente && turnoAbierto(suyas, siguiente.horaEquipo!) !== undefined
  return siguiente && (siguiente.tipo === 'salida') !== sale ? despues : []
}

/** The first time after he came that a clock showed this hour; nothing where nobody works so long. */
export function salidaA({ horaEquipo }: Checada, reloj: Date): Date | undefined {
  if (!horaEquipo) return undefined
  const salida = new Date(horaEquipo)
  salida.setHours(reloj.getHours(), reloj.getMinutes(), 0, 0)
  if (salida <= horaEquipo) salida.setDate(salida.getDate() + 1)
  return salida.getTime() - horaEquipo.getTime() <= MAXIMO ? salida : undefined
}

export const minutosTrabajados = (turnos: readonly Turno[]): number =>
  turnos.reduce(
    (suma, { entrada, salida }) => suma + (salida ? Math.trunc((hora(salida) - hora(entrada)) / MINUTO) : 0),
    0,
  )

/** Whole minutes, as hours with two decimals. */
export const horasTrabajadas = (turnos: readonly Turno[]): number =>
  Math.round((minutosTrabajados(turnos) / 60) * 100) / 100

/** A night shift belongs to the week in which it began. */
export const turnosDeSemana = (turnos: readonly Turno[], fecha: Date): Turno[] => {
  const desde = lunesDe(fecha)
  const hasta = sumarDias(desde, 7)
  return turnos.filter(
    ({ entrada: { horaEquipo } }) => horaEquipo && horaEquipo >= desde && horaEquipo < hasta,
  )
}

/** This week's shifts, and those of the one that is paid on Monday. */
export function turnosPorPagar(turnos: readonly Turno[], ahora: Date) {
  const lunes = lunesDe(ahora)
  const anterior = sumarDias(lunes, -7)
  return { estaSemana: turnosDeSemana(turnos, ahora), laPasada: turnosDeSemana(turnos, anterior) }
}

/** Hours a week that the law allows: two less each year until 2030. */
export const limiteLegalSemanal = (anio: number): number => Math.min(48, Math.max(40, 48 - (anio - 2026) * 2))

type EstadoLimite = 'normal' | 'cerca_limite' | 'limite_excedido'

export function estadoLimiteLegal(anio: number, horas: number): EstadoLimite {
  const limite = limiteLegalSemanal(anio)
  if (horas > limite) return 'limite_excedido'
  return horas >= 0.9 * limite ? 'cerca_limite' : 'normal'
}

export const AVISO_LIMITE: Readonly<Record<EstadoLimite, string>> = {
  normal: 'Dentro del límite legal',
  cerca_limite: 'Cerca del límite legal de la semana',
  limite_excedido: 'Pasó el límite legal de la semana',
}

type Presencia = 'presente' | 'salio' | 'sin_registro'

export const ETIQUETA_PRESENCIA: Readonly<Record<Presencia, string>> = {
  presente: 'Llegó, no ha salido',
  salio: 'Ya salió',
  sin_registro: 'Sin registro hoy',
}

/** By somebody's own shifts, the newest first. Who came last night and is still here is here. */
export function presenciaDe([ultimo]: readonly Turno[], ahora: Date): Presencia {
  if (!ultimo || ultimo.olvidada) return 'sin_registro'
  if (!ultimo.salida) return 'presente'
  return ultimo.salida.horaEquipo?.toDateString() === ahora.toDateString() ? 'salio' : 'sin_registro'
}
