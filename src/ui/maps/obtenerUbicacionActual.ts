import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { plataforma } from '#platform/Plataforma'
import type { ErrorUbicacion } from '#platform/Ubicacion'
import { type Lugar, MI_UBICACION, type Punto, textoCoordenadas } from './lugar'

const ESPERA_MS = 12_000
/** Whoever was there longer ago is somewhere else by now. */
const EDAD_MS = 600_000

const MENSAJES: Record<string, string> = {
  apagada: 'Activa el GPS del dispositivo',
  negada: 'Sin permiso de ubicación',
}
const SIN_SENAL = 'El GPS no devolvió coordenadas. Sal un momento al aire libre o espera e intenta de nuevo.'

const comoLugar = ({ latitud, longitud }: Punto): Lugar => ({
  latitud,
  longitud,
  etiqueta: MI_UBICACION + textoCoordenadas({ latitud, longitud }),
})

/** Where this device is now. What keeps it from telling is told in words. */
export async function obtenerUbicacionActual(): Promise<Lugar> {
  const { ubicacion } = plataforma()
  try {
    return comoLugar(await ubicacion.actual(ESPERA_MS))
  } catch (error) {
    const { falla } = error as ErrorUbicacion
    const ultima = falla === 'negada' ? undefined : await ubicacion.ultima(EDAD_MS)
    if (!ultima) throw new ErrorExplicado(MENSAJES[falla] ?? SIN_SENAL)
    return comoLugar(ultima)
  }
}
