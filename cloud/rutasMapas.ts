/*
 * Stands in for map services with a fixed list of towns and drawn tiles, keeping no state between
 * requests. Search and reverse lookup both read LUGARES and return its first matches in list
 * order. The directions page keeps just digits, dots, commas and hyphens of the destination, so no
 * markup gets into its HTML.
 */
import { dibujarTesela } from './dibujarTesela'
import { Rechazo } from './Rechazo'
import type { Abiertas } from './rutas'

/** Enough towns to search among. */
const LUGARES = [
  ['Centro Histórico, Ciudad de México', 19.4326, -99.1332],
  ['Coyoacán, Ciudad de México', 19.3467, -99.1617],
  ['Toluca de Lerdo, Estado de México', 19.2826, -99.6557],
  ['Santiago de Querétaro, Querétaro', 20.5888, -100.3899],
  ['San Juan del Río, Querétaro', 20.3889, -99.9961],
  ['San Juan de los Lagos, Jalisco', 21.2459, -102.3304],
  ['Guadalajara, Jalisco', 20.6736, -103.344],
  ['Monterrey, Nuevo León', 25.6866, -100.3161],
  ['Puebla de Zaragoza, Puebla', 19.0414, -98.2063],
  ['Mérida, Yucatán', 20.9674, -89.5926],
] as const

/**
 * NFD parts a letter from its accent, which is then dropped: "Querétaro" and "queretaro" compare
 * equal.
 */
const plano = (texto: string) => texto.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()

const GRADOS_DE_UN_LUGAR = 0.2

/** What a map, a search for places and a guide by road answer elsewhere. Nobody signs in for it. */
export const rutasMapas: Abiertas = {
  'GET /mapas/tile/:z/:y/:x': ({ partes }) => {
    const [z, x, y] = [partes.z, partes.x, partes.y].map(Number) as [number, number, number]
    // A zoom level has 2 ** z tiles a side, so at z = 3 both numbers run from 0 to 7. Text that is
    // no number becomes NaN and fails.
    const cabe = (numero: number) => Number.isInteger(numero) && numero >= 0 && numero < 2 ** z
    if (!cabe(x) || !cabe(y) || z > 20) throw new Rechazo(404, 'no_encontrado')
    return dibujarTesela(z, x, y)
  },
  'GET /lugares/search': ({ consulta }) =>
    LUGARES.filter(([nombre]) => plano(nombre).includes(plano(consulta.get('q') ?? '')))
      .slice(0, Number(consulta.get('limit') ?? 6))
      .map(([display_name, lat, lon]) => ({ display_name, lat: String(lat), lon: String(lon) })),
  'GET /lugares/reverse': ({ consulta }) => {
    const [latitud, longitud] = [Number(consulta.get('lat')), Number(consulta.get('lon'))]
    // The first entry within 0.2 degrees wins, not the nearest: a point in Coyoacán lies 0.0859
    // and 0.0285 from Centro Histórico, which comes first.
    const cerca = LUGARES.find(
      ([, lat, lon]) =>
        Math.abs(lat - latitud) < GRADOS_DE_UN_LUGAR && Math.abs(lon - longitud) < GRADOS_DE_UN_LUGAR,
    )
    return cerca ? { display_name: cerca[0] } : { error: 'Unable to geocode' }
  },
  'GET /maps/dir/': ({ consulta }) =>
    `<!doctype html><meta charset="utf-8"><p>Cómo llegar a ${(consulta.get('destination') ?? '').replace(/[^\d.,-]/g, '')}</p>`,
}
