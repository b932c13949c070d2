import { esUuid } from '#data/database/ids'

function leerUrl(texto: string): URL | undefined {
  try {
    return new URL(texto)
  } catch {
    return undefined
  }
}

function leerEnlace(argumento: string): string | undefined {
  const texto = argumento
    .trim()
    .replace(/^"(.*)"$/s, '$1')
    .trim()
  const enlace = leerUrl(texto)
  if (!texto.startsWith('tiendorapv:') || !enlace) return undefined
  const { hostname, pathname } = enlace
  if (hostname !== 'crm-agenda') return `/${hostname || 'crm-agenda'}`
  const cita = pathname.split('/').find(Boolean) ?? ''
  return esUuid(cita) || Number(cita) > 0 ? `/crm-agenda?id=${cita}` : '/crm-agenda'
}

/** The page that a "tiendorapv:" link among the start arguments leads to; in the agenda to one appointment. */
export const leerEnlaceProfundo = (argumentos: readonly string[]): string | undefined =>
  argumentos.map(leerEnlace).find(Boolean)
