import { ErrorUbicacion, type FallaUbicacion, type Posicion, type Ubicacion } from '../Ubicacion'

const FALLAS: Record<number, FallaUbicacion> = { 1: 'negada', 2: 'apagada', 3: 'sinSenal' }

const leerPosicion = ({ coords, timestamp }: GeolocationPosition): Posicion => ({
  latitud: coords.latitude,
  longitud: coords.longitude,
  precision: coords.accuracy,
  ...(coords.speed !== null && Number.isFinite(coords.speed) && { velocidad: coords.speed }),
  ms: timestamp,
})
const leerFalla = ({ code }: GeolocationPositionError) => new ErrorUbicacion(FALLAS[code] ?? 'sinSenal')

const medir = (opciones: PositionOptions) =>
  new Promise<Posicion>((cumplir, rechazar) => {
    if (!navigator.geolocation) return rechazar(new ErrorUbicacion('apagada'))
    navigator.geolocation.getCurrentPosition(
      posicion => cumplir(leerPosicion(posicion)),
      falla => rechazar(leerFalla(falla)),
      opciones,
    )
  })

/** As the browser tells it; a page that nobody sees is told nothing. */
export const ubicacionNavegador: Ubicacion = {
  actual: limite => medir({ enableHighAccuracy: true, timeout: limite, maximumAge: 0 }),

  ultima: edad => medir({ timeout: 0, maximumAge: edad }).catch(() => undefined),

  seguir(alLlegar, alFallar) {
    if (!navigator.geolocation) {
      alFallar(new ErrorUbicacion('apagada'))
      return () => {}
    }
    const numero = navigator.geolocation.watchPosition(
      posicion => alLlegar(leerPosicion(posicion)),
      falla => alFallar(leerFalla(falla)),
      { enableHighAccuracy: true, maximumAge: 0 },
    )
    return () => navigator.geolocation.clearWatch(numero)
  },
}
