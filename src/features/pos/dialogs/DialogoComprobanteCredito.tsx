/*
 * Asks which papers a credit customer gets and hands the answer to `cerrar`. Buttons and keys
 * share the same handlers, and a scan is passed on through `alEscanear` instead of being taken as
 * an answer.
 */
import { useAtajos } from '#nav/keyboard/useAtajos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'

export type SalidaComprobanteCredito = 'ticket' | 'carta' | 'ambos'

interface Propiedades {
  /**
   * Called without a value when the question is put off, which is no choice of paper.
   */
  cerrar: (papeles?: SalidaComprobanteCredito) => void
  /** The next customer is there already: his articles answer the question. */
  alEscanear: (codigo: string) => void
}

/** One key answers, and none is needed by whoever scans on. */
export function DialogoComprobanteCredito({ cerrar, alEscanear }: Propiedades) {
  // Returns a handler and closes nothing yet, so it can be called while rendering.
  const elegir = (papeles: SalidaComprobanteCredito) => () => cerrar(papeles)
  const [ticket, carta] = [elegir('ticket'), elegir('carta')]
  // The list of keys is empty because 1 and 2 are given to the frame below; this call is here for
  // the scanner.
  useAtajos(26, [], { alEscanear })
  return (
    <MarcoDialogo
      titulo="Comprobante de compra a crédito"
      cerrar={() => cerrar()}
      ancho={540}
      porLeer="siempre"
      cancelar="Más tarde [Esc]"
      otras={[
        { etiqueta: 'Ticket [1]', alPresionar: ticket },
        { etiqueta: 'Carta [2]', alPresionar: carta },
      ]}
      principal={{ etiqueta: 'Ambos [Enter]', alPresionar: elegir('ambos') }}
      atajos={[
        { tecla: '1', accion: ticket, etiqueta: 'Ticket' },
        { tecla: '2', accion: carta, etiqueta: 'Carta' },
      ]}
    >
      ¿Qué documento deseas generar para el cliente?
    </MarcoDialogo>
  )
}
