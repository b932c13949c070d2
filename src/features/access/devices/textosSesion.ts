/*
 * Turns one open session into the icon and the short Spanish texts that describe it on screen: its
 * origin, its device and role, its start and its latest activity. The functions keep no state and
 * don't call each other, so a caller may use them singly and in any order.
 */
import type { SesionPresente } from '#data/session/SesionPresente'
import { formatearHora } from '#ui/text/formato'

const ORIGENES: Record<string, [icono: string, etiqueta: string]> = {
  WEB: ['language', 'Web'],
  TABLET: ['tablet_android', 'Tablet'],
  MOVIL: ['smartphone', 'Celular'],
  ESCRITORIO: ['desktop_windows_outlined', 'Windows'],
}

/**
 * An origin missing from the table still gets an icon, but an empty label.
 */
export const iconoOrigen = ({ origen }: SesionPresente) => ORIGENES[origen]?.[0] ?? 'devices_other_outlined'
export const etiquetaOrigen = ({ origen }: SesionPresente) => ORIGENES[origen]?.[1] ?? ''

export const textoEquipo = ({ dispositivo, rol }: SesionPresente) =>
  [dispositivo, rol].filter(Boolean).join(' · ') || 'Sesión en la nube'

export const textoInicio = ({ iniciada }: SesionPresente) =>
  iniciada
    ? `${iniciada.getDate()}/${iniciada.getMonth() + 1}/${iniciada.getFullYear()} ${formatearHora(iniciada)}`
    : 'Inicio desconocido'

/**
 * Seconds are rounded down: online, 59 gives "59s" and 125 gives "2 min". Hours appear only for
 * inactive sessions, so 7200 reads "2 h" there but "120 min" online.
 */
export function textoActividad({ enLinea, segundosSinActividad: s }: SesionPresente): string {
  if (enLinea && s === undefined) return 'Online'
  if (s === undefined) return 'Sesión abierta sin actividad reciente'
  const minutos = `${Math.floor(s / 60)} min`
  if (enLinea) return `Online · hace ${s < 60 ? `${s}s` : minutos}`
  return `Inactiva · hace ${s >= 3600 ? `${Math.floor(s / 3600)} h` : minutos}`
}
