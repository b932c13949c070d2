import { distancia } from '../distancias'
import type { PuntoGps } from '../PuntoGps'
import type { Fijo } from '../tracking/DiarioGps'

export const CLASES_DIFERENCIA = {
  grave: 'Falta en la nube',
  pendiente: 'Por enviar',
  soloNube: 'Solo en la nube',
  desfase: 'En otro lugar',
} as const
export type ClaseDiferencia = keyof typeof CLASES_DIFERENCIA

export interface Diferencia {
  clase: ClaseDiferencia
  ms: number
  latitud: number
  longitud: number
  /** Metres between the two. */
  metros?: number
}

export interface Comparacion {
  equipo: number
  enviados: number
  nube: number
  /** Per cent of what was sent. */
  entrega: number
  diferencias: readonly Diferencia[]
}

/** Farther apart they aren't the same place. */
const MISMO_LUGAR_M = 15
/** Rows keep whole seconds. */
const segundo = (ms: number) => Math.round(ms / 1000)

type FijoConLugar = Fijo & Required<Pick<Fijo, 'latitud' | 'longitud'>>
const conLugar = (fijo: Fijo): fijo is FijoConLugar =>
  fijo.latitud !== undefined && fijo.longitud !== undefined

/** What this device noted of a day, beside what the cloud has of it: each position is known by its own time. */
export function compararGps(fijos: readonly Fijo[], nube: readonly PuntoGps[]): Comparacion {
  const propios = fijos
    .filter(conLugar)
    .filter(({ estado }) => estado === 'enviado' || estado === 'capturado')
  const enNube = new Map(nube.map(punto => [segundo(punto.ms), punto]))
  const vistos = new Set<number>()
  const diferencias: Diferencia[] = []
  let entregados = 0
  for (const { ms, latitud, longitud, estado } of propios) {
    // A device that is asked anew may tell the same position once more.
    const suyo = enNube.get(segundo(ms))
    vistos.add(segundo(ms))
    const metros = suyo && distancia(suyo, { latitud, longitud })
    if (suyo && estado === 'enviado') entregados++
    if (!suyo)
      diferencias.push({ clase: estado === 'enviado' ? 'grave' : 'pendiente', ms, latitud, longitud })
    else if (metros! > MISMO_LUGAR_M) diferencias.push({ clase: 'desfase', ms, latitud, longitud, metros })
  }
  for (const [momento, { ms, latitud, longitud }] of enNube)
    if (!vistos.has(momento)) diferencias.push({ clase: 'soloNube', ms, latitud, longitud })
  const enviados = propios.filter(({ estado }) => estado === 'enviado').length
  return {
    equipo: propios.length,
    enviados,
    nube: nube.length,
    entrega: enviados ? (entregados * 100) / enviados : nube.length ? 0 : 100,
    diferencias,
  }
}
