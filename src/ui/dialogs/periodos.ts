import { inicioDelDia, sumarDias } from '#data/database/tiempo'
import { fechaDiaMes } from '../text/formato'
import type { OpcionesPeriodo, Periodo, SucursalPeriodo } from './preguntas'

const ANIO_EN_CURSO = 'Este año'
const ULTIMOS_90 = 'Últimos 90 días'

/** The quick choices of a period, as of a given day. */
export function periodosRapidos(hoy: Date): Record<string, Periodo> {
  const hasta = inicioDelDia(hoy)
  return {
    [ANIO_EN_CURSO]: { desde: new Date(hoy.getFullYear(), 0, 1), hasta },
    'Año pasado': {
      desde: new Date(hoy.getFullYear() - 1, 0, 1),
      hasta: new Date(hoy.getFullYear() - 1, 11, 31),
    },
    [ULTIMOS_90]: { desde: sumarDias(hoy, -90), hasta },
    'Todo el historial': { desde: new Date(2000, 0, 1), hasta },
  }
}

/** Where nobody has chosen yet: this year, which on its first days would leave out what people ask for then. */
export function periodoUsual(hoy: Date): Periodo {
  const { [ANIO_EN_CURSO]: anio, [ULTIMOS_90]: ultimos } = periodosRapidos(hoy)
  return anio!.desde < ultimos!.desde ? anio! : ultimos!
}

/** The part of a period that can be chosen. */
export const dentroDe = (
  { desde, hasta }: Periodo,
  limites: NonNullable<OpcionesPeriodo['limites']> = {},
): Periodo => ({
  desde: limites.desde && desde < limites.desde ? limites.desde : desde,
  hasta: limites.hasta && hasta > limites.hasta ? limites.hasta : hasta,
})

/** "26 dic → 2 ene", and a year where one would take it for another one: of all last year, "1 ene → 31 dic 2026". */
export function textoPeriodo({ desde, hasta }: Periodo, hoy: Date): string {
  const conAnio = (fecha: Date, dicho: boolean) =>
    `${fechaDiaMes(fecha)}${dicho ? ` ${fecha.getFullYear()}` : ''}`
  const unAnioDespues = new Date(desde.getFullYear() + 1, desde.getMonth(), desde.getDate())
  const esDeEste = hasta.getFullYear() === hoy.getFullYear()
  return `${conAnio(desde, hasta >= unAnioDespues)} → ${conAnio(hasta, !esDeEste)}`
}

/** A new start pushes an end that would lie before it. */
export const conDesde = (periodo: Periodo, desde: Date): Periodo => ({
  desde,
  hasta: periodo.hasta < desde ? desde : periodo.hasta,
})

export const sucursalesOfrecidas = (sucursales: readonly SucursalPeriodo[]) =>
  sucursales.filter(({ id, eliminado }) => (id ?? 0) >= 1 && eliminado?.trim().toUpperCase() !== 'S')

/** `undefined` among the chosen stands for sales without a branch. */
export function resumenSucursales(
  todas: boolean,
  elegidas: ReadonlySet<number | undefined>,
  sucursales: readonly SucursalPeriodo[],
): string {
  if (todas) return 'Todas las sucursales'
  if (elegidas.size === 0) return 'Sin sucursales'
  if (elegidas.size > 1) return `${elegidas.size} sucursales`
  const [id] = elegidas
  return id === undefined
    ? 'Sin sucursal'
    : nombreSucursal(sucursales.find(s => s.id === id) ?? { id, nombre: '' })
}

export const nombreSucursal = ({ id, nombre }: SucursalPeriodo) => nombre.trim() || `Sucursal #${id}`
