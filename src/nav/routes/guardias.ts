import { moduloApagado } from '#nav/access/moduloEnUso'
import { esAdministrador, perfilActual, tieneAlguno } from '#nav/access/permisos'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional, estaRegistrado } from '#registry'
import type { Consulta } from './Entrada'
import { escribirRuta, esRutaPrevia, esRutaShell, leerRuta } from './rutas'

/**
 * What stands before a page. A list of keys lets in whoever holds one of them, an empty one only administrators; a module, who has it on.
 * `sesion` comes first, so that the page asked for before signing in is remembered.
 */
export type Guardia =
  | 'sesion'
  | 'impresora'
  | 'configuracionIa'
  | 'menuVentas'
  | 'redLocal'
  | { claves: readonly string[] }
  | { modulo: string }

export interface Destino {
  nombre: string
  consulta: Consulta
  argumentos?: unknown
}

/** Nothing lets through; otherwise where to go instead. `negada`: the user may not see the page asked for. */
type Desvio = { a: string; argumentos?: unknown; negada?: boolean } | undefined

let rutaPendiente: string | undefined

/** Keeps the page that somebody wanted before signing in. */
export function recordarRutaPendiente(ruta: string): void {
  const sinAlmohadilla = ruta.trim().replace(/^#/, '')
  if (!sinAlmohadilla) return
  const completa = sinAlmohadilla.startsWith('/') ? sinAlmohadilla : `/${sinAlmohadilla}`
  const { nombre, consulta } = leerRuta(completa)
  if (esRutaShell(nombre) && !consulta.tab) return
  if (esRutaPrevia(nombre)) return
  rutaPendiente = completa
}

/** The page on which whoever comes in will begin. */
export const paginaDeEntrada = (): string => leerRuta(rutaPendiente ?? '/').nombre

/** Gives it back once. */
export function tomarRutaPendiente(): string | undefined {
  const ruta = rutaPendiente
  rutaPendiente = undefined
  return ruta
}

function revisarSesion({ nombre, consulta }: Destino): Desvio {
  if (nombre === '/arranque' || nombre === '/auth-usuarios') return
  const sesion = buscarOpcional('EstadoSesion')
  if (!sesion?.tieneSesion) {
    recordarRutaPendiente(escribirRuta(nombre, consulta))
    return { a: sesion?.resuelta ? '/auth-usuarios' : '/arranque' }
  }
  if (!esRutaShell(nombre) && !estaRegistrado('EstadoPestanasVentas')) {
    recordarRutaPendiente(escribirRuta(nombre, consulta))
    return { a: '/arranque' }
  }
}

function revisar(guardia: Guardia, { nombre, consulta }: Destino): Desvio {
  if (typeof guardia === 'object') {
    const admitido =
      'modulo' in guardia ? !moduloApagado(guardia.modulo) : esAdministrador() || tieneAlguno(guardia.claves)
    return admitido ? undefined : { a: '/', negada: true }
  }
  switch (guardia) {
    case 'sesion':
      return revisarSesion({ nombre, consulta })
    case 'impresora':
      return { a: '/modulo-impresoras-bluetooth' }
    case 'configuracionIa': {
      const { rol, esSuperAdmin } = perfilActual()
      return esSuperAdmin || rol === 'ADMINISTRADOR' ? undefined : { a: '/', negada: true }
    }
    case 'redLocal':
      return plataforma().sinRedLocal && { a: '/', negada: true }
    case 'menuVentas':
      return { a: '/', argumentos: consulta.tab?.trim() ? { tab: consulta.tab } : undefined }
  }
}

/** The first guard that sends the user elsewhere decides. */
export function revisarGuardias(guardias: readonly Guardia[], destino: Destino): Desvio {
  for (const guardia of guardias) {
    const desvio = revisar(guardia, destino)
    if (desvio) return desvio
  }
}
