/*
 * Turns somebody's last report into what is shown of him: its age, whether he is online, a short
 * text, and a colour. `estaEnLinea` weighs age against a threshold that grows with his interval,
 * and `textoPresencia` builds on it with the same `ahora`, so text and state agree.
 */
import { formatearHora } from '#ui/text/formato'
import { horaComun } from '../horaComun'
import type { Ubicacion } from '../Ubicacion'

/**
 * The position in this list is what is computed for a person: another order or length gives people
 * other colours.
 */
const COLORES = [
  '#E53935',
  '#1E88E5',
  '#43A047',
  '#FB8C00',
  '#8E24AA',
  '#00897B',
  '#6D4C41',
  '#3949AB',
  '#C0CA33',
  '#D81B60',
  '#00ACC1',
  '#F4511E',
] as const

function colorPreferido(persona: string): number {
  let suma = 0
  // For "ab": 97, then (97 * 31 + 98) % 9973 = 3105, and 3105 % 12 picks index 9.
  for (const letra of persona) suma = (suma * 31 + letra.charCodeAt(0)) % 9973
  return suma % COLORES.length
}

/** One for each, the same on every device: only where there are more people than colours do two share one. */
export function coloresDe(personas: readonly string[]): ReadonlyMap<string, string> {
  const colores = new Map<string, string>()
  const usados = new Set<number>()
  // Whoever comes first gets his preferred colour, so the order must not depend on the caller.
  for (const persona of personas.toSorted()) {
    // With all colours taken, the search below would never end.
    if (usados.size === COLORES.length) usados.clear()
    let cual = colorPreferido(persona)
    while (usados.has(cual)) cual = (cual + 1) % COLORES.length
    usados.add(cual)
    colores.set(persona, COLORES[cual]!)
  }
  return colores
}

const EQUIPOS: Record<string, { icono: string; nombre: string }> = {
  TABLET: { icono: 'tablet_android', nombre: 'Tablet' },
  MOVIL: { icono: 'smartphone', nombre: 'Celular' },
}

export const equipoDe = (ubicacion?: Ubicacion) =>
  EQUIPOS[ubicacion?.equipo ?? ''] ?? { icono: 'smartphone', nombre: '' }

/** Seconds since he was last heard of. A clock that runs ahead makes nobody newer than now. */
export const edadDe = ({ ms }: Ubicacion, ahora = horaComun()): number =>
  Math.max(0, Math.floor((ahora - ms) / 1000))

/** After so many seconds of silence something is wrong. */
export const umbralDe = ({ intervalo }: Ubicacion): number =>
  Math.min(Math.max(3 * (intervalo >= 1 ? intervalo : 60) + 15, 90), 1800)

/**
 * Comparing with undefined keeps 0 a valid coordinate.
 */
export const tienePosicion = (
  ubicacion?: Ubicacion,
): ubicacion is Ubicacion & { latitud: number; longitud: number } =>
  ubicacion?.latitud !== undefined && ubicacion.longitud !== undefined

/**
 * The position check comes first and rules out undefined for the rest. Silence exactly as long as
 * the threshold still counts as online.
 */
export const estaEnLinea = (ubicacion?: Ubicacion, ahora = horaComun()): boolean =>
  tienePosicion(ubicacion) && ubicacion.compartiendo && edadDe(ubicacion, ahora) <= umbralDe(ubicacion)

const dos = (numero: number) => String(numero).padStart(2, '0')

export function ultimoReporte({ ms }: Ubicacion): string {
  const fecha = new Date(ms)
  return `${dos(fecha.getDate())}/${dos(fecha.getMonth() + 1)}/${fecha.getFullYear()} ${formatearHora(fecha)}`
}

export function textoPresencia(ubicacion?: Ubicacion, ahora = horaComun()): string {
  if (!tienePosicion(ubicacion)) return 'Sin posición'
  if (!estaEnLinea(ubicacion, ahora)) return `Offline · última ${ultimoReporte(ubicacion)}`
  const edad = edadDe(ubicacion, ahora)
  return edad < 60 ? `Hace ${edad}s` : `Hace ${Math.floor(edad / 60)} min`
}
