import { medidaDeClave } from '#business/article/claveDeMedida'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { articuloDeLinea } from './articuloDeLinea'

/** Whether it is cut off a roll, or comes with something that is. */
export const vendeMetros = (linea: LineaDocumento): boolean =>
  medidaDeClave(linea.claveUnidad) === 'METRO' ||
  [linea, ...(linea.componentesKit ?? [])].some(parte => articuloDeLinea(parte)?.unidadMedida === 'METRO')
