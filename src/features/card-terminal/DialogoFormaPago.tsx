import { useState } from 'react'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { EleccionPago, type OpcionesEleccion } from './EleccionPago'
import { SelectorFormaPago } from './SelectorFormaPago'

interface PropsFormaPago extends OpcionesEleccion {
  titulo?: string
  texto?: string
  cerrar: (pago?: FormaPagoElegida) => void
}

export function DialogoFormaPago({ titulo = 'Forma de pago', texto, cerrar, ...opciones }: PropsFormaPago) {
  const [eleccion] = useState(() => new EleccionPago(opciones))
  const continuar = () => {
    const pago = eleccion.confirmar()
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
      <SelectorFormaPago eleccion={eleccion} texto={texto} />
    </MarcoDialogo>
  )
}
