import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { formatearFechaHora } from '#ui/text/formato'
import type { BorradorPrecarga } from './borradorPrecarga'

/** Whether a review that was left half-way goes on now; who only closes the question is asked again the next time. */
export const preguntarPrecarga = ({ lineas, guardadoEn }: BorradorPrecarga) =>
  abrirDialogo<'continuar' | 'descartar'>(cerrar => (
    <MarcoDialogo
      titulo="Precarga sin terminar"
      cerrar={() => cerrar()}
      cancelar="Después"
      principal={{ etiqueta: 'Continuar', alPresionar: () => cerrar('continuar') }}
      otras={[{ etiqueta: 'Descartar', alPresionar: () => cerrar('descartar') }]}
    >
      Tienes una precarga de {lineas.length} línea(s) guardada el {formatearFechaHora(guardadoEn)}. ¿Quieres
      continuarla?
    </MarcoDialogo>
  ))
