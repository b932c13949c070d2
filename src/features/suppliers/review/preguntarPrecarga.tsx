import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { formatearFechaHora } from '#ui/text/formato'
import type { BorradorPrecarga } from './borradorPrecarga'

/**
 * Whether a review that was left half-way goes on now; who only closes the question is asked again the next time. `leerOtro`: another
 * document is about to take its place.
 */
export const preguntarPrecarga = (
  { lineas, guardadoEn }: BorradorPrecarga,
  { leerOtro = false }: { leerOtro?: boolean } = {},
) =>
  abrirDialogo<'continuar' | 'descartar'>(cerrar => (
    <MarcoDialogo
      titulo="Precarga sin terminar"
      cerrar={() => cerrar()}
      cancelar={leerOtro ? 'Cancelar' : 'Después'}
      principal={{ etiqueta: 'Continuar', alPresionar: () => cerrar('continuar') }}
      otras={[{ etiqueta: leerOtro ? 'Leer otro' : 'Descartar', alPresionar: () => cerrar('descartar') }]}
    >
      Tienes una precarga de {lineas.length} línea(s) guardada el {formatearFechaHora(guardadoEn)}. ¿Quieres
      continuarla?{leerOtro && ' Si lees otro documento, se pierde.'}
    </MarcoDialogo>
  ))
