import { EtiquetaColor } from '#ui/text/EtiquetaColor'
import { type ResultadoFitPieza, textoFitPieza } from './FitVehiculo'

const ASPECTO = {
  compatible: { color: '#388E3C', icono: 'check_circle_outline' },
  revisarNotas: { color: '#FF8F00', icono: 'sticky_note_2_outlined' },
  universal: { color: '#607D8B', icono: 'all_inclusive' },
  ajena: { color: '#E53935', icono: 'car_crash_outlined' },
}

interface PropsMarca {
  fit: ResultadoFitPieza
  /**
   * Where there is no room to say that notes are to be looked at, but for the notes; and none for a word on each part of a list
   * in which all fit.
   */
  corta?: boolean
}

/** Whether a part fits the vehicle in question; nothing where nobody knows. */
export const MarcaFit = ({ fit, corta }: PropsMarca) => {
  const texto = (corta && fit.notas) || textoFitPieza(fit)
  return fit.estado && texto ? (
    <EtiquetaColor
      {...ASPECTO[fit.estado]}
      texto={texto}
      titulo={fit.notas || undefined}
      soloSigno={corta && fit.estado === 'compatible'}
    />
  ) : null
}
