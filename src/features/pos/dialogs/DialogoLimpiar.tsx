/*
 * Asks what becomes of the current sale and answers 'en_espera', 'limpiar' or, when closed,
 * nothing. `conEspera` governs the button, the F6 key and the wording together, so holding can't
 * be chosen where it isn't offered. `notaCredito` changes only the text.
 */
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'

interface PropsLimpiar {
  /** It is a document that can be put aside. */
  conEspera: boolean
  /** Other lines for a credit sale. */
  notaCredito: boolean
  cerrar: (eleccion?: 'en_espera' | 'limpiar') => void
}

export function DialogoLimpiar({ conEspera, notaCredito, cerrar }: PropsLimpiar) {
  // Shared by the button and F6, so both give the same answer.
  const enEspera = () => cerrar('en_espera')
  return (
    <MarcoDialogo
      titulo="Nueva venta"
      ancho={520}
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Limpiar venta', alPresionar: () => cerrar('limpiar') }}
      otras={
        conEspera ? [{ etiqueta: 'Dejar en espera', icono: 'pause_rounded', alPresionar: enEspera }] : []
      }
      atajos={conEspera ? [{ tecla: 'F6', accion: enEspera, etiqueta: 'Dejar en espera' }] : []}
    >
      {notaCredito
        ? 'La nota a crédito queda como estaba: lo que cambiaste aquí no se guarda.'
        : `¿Deseas ${conEspera ? 'dejarla en espera o ' : ''}limpiar la venta actual?`}
    </MarcoDialogo>
  )
}
