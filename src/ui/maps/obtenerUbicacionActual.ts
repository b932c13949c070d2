import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { plataforma } from '#platform/Plataforma'
import type { ErrorUbicacion } from '#platform/Ubicacion'
import type { Punto } from './lugar'

const ESPERA_MS = 12_000
/** Whoever was there longer ago is somewhere else by now. */
const EDAD_MS = 600_000

const MENSAJES: Record<string, string> = {
  apagada: 'Activa el GPS del dispositivo',
  negada: 'Sin permiso de ubicación',
}
const SIN_SENAL = 'El GPS no devolvió coordenadas. Sal un momento al aire libre o espera e intenta de nuevo.'

/** Where this device is now. What keeps it from telling is told in words. */
export async function obtenerUbicacionActual(): Promise<Punto> {
  const { ubicacion } = plataforma()
  try {
    const { latitud, longitud } = await ubicacion.actual(ESPERA_MS)
    return { latitud, longitud }
  } catch (error) {
    const { falla } = error as ErrorUbicacion
    const ultima = falla === 'negada' ? undefined : await ubicacion.ultima(EDAD_MS)
    if (!ultima) throw new ErrorExplicado(MENSAJES[falla] ?? SIN_SENAL)
    return { latitud: ultima.latitud, longitud: ultima.longitud }
  }
}
