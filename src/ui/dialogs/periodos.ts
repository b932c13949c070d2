import type { Periodo, SucursalPeriodo } from './preguntas'

const dia = (fecha: Date) => new Date(fecha.getFullYear(), fecha.getMonth(), fecha.getDate())

export const ANIO_EN_CURSO = 'Este año'

/** The quick choices of a period, as of a given day. */
export function periodosRapidos(hoy: Date): Record<string, Periodo> {
  const hasta = dia(hoy)
  return {
    [ANIO_EN_CURSO]: { desde: new Date(hoy.getFullYear(), 0, 1), hasta },
    'Año pasado': {
      desde: new Date(hoy.getFullYear() - 1, 0, 1),
      hasta: new Date(hoy.getFullYear() - 1, 11, 31),
    },
    'Últimos 90 días': { desde: new Date(hoy.getFullYear(), hoy.getMonth(), hoy.getDate() - 90), hasta },
    'Todo el historial': { desde: new Date(2000, 0, 1), hasta },
  }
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
