/*
 * Shows the payment form selector in a dialog and hands the confirmed choice to cerrar.
 * EleccionPago holds the choice and checks it; the selector edits that same object.
 */
import { useState } from 'react'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { EleccionPago, type OpcionesEleccion } from './EleccionPago'
import { type PropsSelector, SelectorFormaPago } from './SelectorFormaPago'

export interface PropsFormaPago extends OpcionesEleccion, Omit<PropsSelector, 'eleccion'> {
  titulo?: string
  /**
   * Called without a payment when the dialog is cancelled.
   */
  cerrar: (pago?: FormaPagoElegida) => void
}

export function DialogoFormaPago({
  titulo = 'Forma de pago',
  texto,
  sinFactura,
  cerrar,
  ...opciones
}: PropsFormaPago) {
  // Built once, on the first render, so that later renders keep what was typed.
  const [eleccion] = useState(() => new EleccionPago(opciones))
  const continuar = () => {
    const pago = eleccion.confirmar()
    // With no answer the dialog stays open and eleccion.error says what is missing.
    if (pago) cerrar(pago)
  }
  return (
    <MarcoDialogo
      titulo={titulo}
      ancho={520}
      cerrar={() => cerrar()}
      cancelar="Cancelar [Esc]"
      principal={{ etiqueta: 'Continuar [Enter]', alPresionar: continuar }}
    >
      <SelectorFormaPago eleccion={eleccion} texto={texto} sinFactura={sinFactura} />
    </MarcoDialogo>
  )
}
