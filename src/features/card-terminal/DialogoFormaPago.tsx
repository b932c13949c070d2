import { useState } from 'react'
import { MarcoDialogo } from '#ui/dialogos/MarcoDialogo'
import { EleccionPago, type OpcionesEleccion } from './EleccionPago'
import type { FormaPagoElegida } from './FormaPagoElegida'
import { SelectorFormaPago } from './SelectorFormaPago'

interface PropsFormaPago extends OpcionesEleccion {
  texto?: string
  cerrar: (pago?: FormaPagoElegida) => void
}

export function DialogoFormaPago({ texto, cerrar, ...opciones }: PropsFormaPago) {
  const [eleccion] = useState(() => new EleccionPago(opciones))
  const continuar = () => {
    const pago = eleccion.confirmar()
    if (pago) cerrar(pago)
  }
  return (
    <MarcoDialogo
      titulo="Forma de pago"
      ancho={520}
      hoja
      cerrar={() => cerrar()}
      cancelar="Cancelar [Esc]"
      principal={{ etiqueta: 'Continuar [Enter]', alPresionar: continuar }}
    >
      <SelectorFormaPago eleccion={eleccion} texto={texto} />
    </MarcoDialogo>
  )
}
