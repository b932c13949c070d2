import { medidaDeClave } from '#business/article/claveDeMedida'
import { articuloDeLinea } from './articuloDeLinea'
import type { LineaDocumento } from './LineaDocumento'

/** Whether it is cut off a roll, or comes with something that is. */
export const vendeMetros = (linea: LineaDocumento): boolean =>
  medidaDeClave(linea.claveUnidad) === 'METRO' ||
  [linea, ...(linea.componentesKit ?? [])].some(parte => articuloDeLinea(parte)?.unidadMedida === 'METRO')
