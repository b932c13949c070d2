import { type AdjuntosComunes, comoAdjuntos } from '#data/media/AdjuntoComun'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaEvidencias: AdjuntosComunes
  }
}

/** The photos of sheets, as all stations know of them. */
export const obtenerEvidencias = (): AdjuntosComunes =>
  obtener(
    'ListaEvidencias',
    () =>
      new RegistrosNube({
        tabla: 'crm_evidencias',
        aparte: 'crm.evidencia',
        tipo: 'evidencia_hoja',
        titulo: 'Foto de una hoja',
        ...comoAdjuntos('id_servicio'),
      }),
  )
