import { useState } from 'react'
import type { Permiso } from '#business/consent/pedirPermiso'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { Campo } from '#ui/forms/Campo'
import { formatearDinero } from '#ui/text/formato'
import type { CobroTerminal } from '../CobroTerminal'
import { formularioReembolso, porReembolsar } from './formularioReembolso'

interface PropsReembolso {
  cobro: CobroTerminal
  /** What it was for, and whether to give it back. */
  texto: string
  permiso: Permiso
  /** What is his of it; missing: all that is left. */
  monto?: number
  cerrar: (cobro?: CobroTerminal) => void
}

export function DialogoReembolso({ cobro, texto, permiso, monto, cerrar }: PropsReembolso) {
  const [formulario] = useState(() => formularioReembolso(cobro, permiso, monto))
  return (
    <DialogoFormulario
      de={formulario}
      titulo="Reembolsar en Mercado Pago"
      etiqueta="Reembolsar"
      cancelar="No reembolsar"
      // Nothing of it waits for another day.
      secreto
      cerrar={cerrar}
    >
      <div>{texto}</div>
      <div>Disponible para reembolsar: {formatearDinero(porReembolsar(cobro))}</div>
      <Campo de={formulario} campo="monto" etiqueta="Monto a reembolsar" tipo="dinero" autoFocus />
    </DialogoFormulario>
  )
}
