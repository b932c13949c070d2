/*
 * Asks what happened at the workshop when a delivery is closed: who received the part, how much
 * cash came back, and the old part and the sample where they were asked for. cierreDe makes the
 * form from the delivery, the dialog draws it, and saving passes the answers to cerrarEntrega.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { Interruptor } from '#ui/fields/Interruptor'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import type { Entrega } from './ListaEntregas'
import { cerrarEntrega } from './moverEntrega'

/**
 * Starts from the case where all went as planned: a delivery with 1250 to collect opens with
 * "1250.00", and both switches are on if they were asked for. What was not asked for has no switch
 * and is saved as false.
 */
export const cierreDe = (entrega: Entrega) =>
  new Formulario(
    {
      recibio: '',
      cobrado: entrega.porCobrar.toFixed(2),
      trajoCasco: entrega.pideCasco,
      muestraIgual: entrega.pideMuestra,
    },
    {
      campos: {
        recibio: {
          etiqueta: 'Nombre de quien recibió',
          obligatorio: 'Captura quién recibió la pieza en el taller.',
        },
        cobrado: { etiqueta: 'Efectivo cobrado', tipo: 'dinero', invalido: 'Escribe cuánto trae, 0 o más' },
      },
      // The amount is text in the form, so it is taken out of the answers and put back as a
      // number.
      guardar: ({ cobrado, ...datos }) =>
        cerrarEntrega(entrega, { ...datos, cobrado: leerDinero(cobrado) ?? 0 }),
    },
  )

interface PropsDialogo {
  entrega: Entrega
  cerrar: (entrega?: Entrega) => void
}

/** The rider is back: who took it, and what does he bring? */
export const DialogoEntregado = observer(({ entrega, cerrar }: PropsDialogo) => {
  // The initializer runs once, so what has been typed survives later renders.
  const [f] = useState(() => cierreDe(entrega))
  return (
    <DialogoFormulario
      de={f}
      titulo="Confirmar entrega en taller"
      subtitulo={entrega.taller}
      icono="where_to_vote_outlined"
      etiqueta="Cerrar entrega"
      cerrar={cerrar}
    >
      <Campos de={f} nombres={['recibio', 'cobrado']} />
      {entrega.pideCasco && (
        <Interruptor
          etiqueta="Trajo el casco usado de regreso"
          valor={f.datos.trajoCasco}
          alCambiar={valor => f.cambiar('trajoCasco', valor)}
        />
      )}
      {entrega.pideMuestra && (
        <Interruptor
          etiqueta="Coincidió con la muestra física"
          valor={f.datos.muestraIgual}
          alCambiar={valor => f.cambiar('muestraIgual', valor)}
        />
      )}
    </DialogoFormulario>
  )
})
