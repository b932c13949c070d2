export interface Punto {
  latitud: number
  longitud: number
}

/** A point, and what it is called. */
export interface Lugar extends Punto {
  etiqueta: string
}

/** Where a map begins that knows no better: the middle of Mexico City. */
export const CENTRO_DE_SIEMPRE: Punto = { latitud: 19.4326, longitud: -99.1332 }

/** About a metre: closer points are the same place. */
export const textoCoordenadas = ({ latitud, longitud }: Punto): string =>
  `${latitud.toFixed(5)}, ${longitud.toFixed(5)}`

/** "19.4326, -99.1332", also parted by a blank or a semicolon. */
export function interpretarCoordenadas(texto: string): Punto | undefined {
  const partes = /^(-?\d{1,2}(?:\.\d+)?)\s*[, ]\s*(-?\d{1,3}(?:\.\d+)?)$/.exec(
    texto.trim().replaceAll(';', ','),
  )
  if (!partes) return undefined
  const [latitud, longitud] = [Number(partes[1]), Number(partes[2])]
  return Math.abs(latitud) <= 90 && Math.abs(longitud) <= 180 ? { latitud, longitud } : undefined
}

/** What the place of the device is called, before its coordinates. */
export const MI_UBICACION = 'Mi ubicación · '

/** The address under which the map knows a place; empty where it is only a point. */
export const direccionDelMapa = (lugar: Lugar | undefined): string =>
  !lugar || lugar.etiqueta.startsWith(MI_UBICACION) || interpretarCoordenadas(lugar.etiqueta)
    ? ''
    : lugar.etiqueta.trim()

const MAXIMO = 80

/** As long as a search field shows. */
export const recortarEtiqueta = (texto: string): string =>
  texto.length > MAXIMO ? `${texto.slice(0, MAXIMO - 3)}…` : texto
