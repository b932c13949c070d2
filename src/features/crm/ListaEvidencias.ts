/*
 * Keeps the photos attached to work sheets as cloud records, available through one registered
 * list. The column layout comes from `comoAdjuntos`, tied to the sheet's id, and a change to a
 * photo also involves its sheet.
 */
import { type AdjuntoComun, type AdjuntosComunes, comoAdjuntos } from '#data/media/AdjuntoComun'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'
import { obtenerListaHojas } from './ListaHojas'

declare module '#registry' {
  interface Servicios {
    ListaEvidencias: AdjuntosComunes
  }
}

class ListaEvidencias extends RegistrosNube<AdjuntoComun> {
  constructor() {
    super({
      tabla: 'crm_evidencias',
      aparte: 'crm.evidencia',
      tipo: 'evidencia_hoja',
      titulo: 'Foto de una hoja',
      ...comoAdjuntos('id_servicio'),
    })
  }

  /** Its sheet stays with it. */
  override cambio(foto: AdjuntoComun, vista?: AdjuntoComun): ParteOperacion | undefined {
    const parte = super.cambio(foto, vista)
    // Both parts are joined into one operation. If the base class finds nothing to change, it
    // returns undefined and the sheet isn't touched either.
    return parte && unirPartes([parte, obtenerListaHojas().conservar(foto.registro)])
  }
}

/** The photos of sheets, as all stations know of them. */
export const obtenerEvidencias = (): AdjuntosComunes =>
  obtener('ListaEvidencias', () => new ListaEvidencias())
