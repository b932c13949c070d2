/*
 * Dialog to register a pension or edit one. The form is built once from the given pension, or from
 * a new record filled with defaults, and holds the fee as text. Saving reads that text back into a
 * number, lays the fields over the record it started from and hands the result to the pension
 * list.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { Par } from '#ui/fields/Par'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { leerDinero } from '#ui/text/formato'
import { enUnMes, obtenerPensiones, type Pension } from '../Pension'

/**
 * Only what a new pension starts with. It can be overwritten in the form.
 */
const CUOTA = 1200

function nuevoFormulario(pension?: Pension) {
  const lista = obtenerPensiones()
  const ahora = new Date()
  // A new pension starts today and falls due a month later. The start date has no field in the
  // form, so it only reaches the list because saving spreads this record.
  const visto =
    pension ?? lista.nuevo({ cuotaMensual: CUOTA, fechaInicio: ahora, fechaVencimiento: enUnMes(ahora) })
  const { nombreCliente, telefono, placa, cajon, vehiculo, cuotaMensual, fechaVencimiento } = visto
  return new Formulario(
    {
      nombreCliente,
      telefono,
      placa,
      cajon,
      vehiculo,
      cuotaMensual: cuotaMensual.toFixed(2),
      fechaVencimiento,
    },
    {
      campos: {
        nombreCliente: { etiqueta: 'Cliente', obligatorio: 'Indica el cliente', autoFocus: !pension },
        telefono: { etiqueta: 'Teléfono', tipo: 'telefono', invalido: 'El teléfono tiene 10 dígitos' },
        placa: {
          etiqueta: 'Placa',
          mayusculas: 'todas',
          sinCorreccion: true,
          obligatorio: 'Indica la placa',
        },
        cajon: { etiqueta: 'Cajón' },
        vehiculo: { etiqueta: 'Vehículo / color' },
        cuotaMensual: {
          etiqueta: 'Cuota mensual',
          tipo: 'dinero',
          obligatorio: 'Escribe la cuota, o 0',
          invalido: 'Escribe la cuota, o 0',
        },
      },
      // Fields the form doesn't show come from visto, the typed ones replace them, and the fee
      // goes from "1200.00" back to 1200. The second argument is the record being edited, and
      // undefined for a new one.
      guardar: ({ cuotaMensual: cuota, ...datos }) =>
        lista.guardar({ ...visto, ...datos, cuotaMensual: leerDinero(cuota) ?? 0 }, pension),
      alFallar: 'No se pudo guardar la pensión',
    },
  )
}

interface PropsDialogo {
  pension?: Pension
  /**
   * Called without a pension when nothing was saved, which the caller takes as a cancel.
   */
  cerrar: (guardada?: Pension) => void
}

/** Who rents a space, for what, and until when it is paid. */
export const DialogoPension = observer(({ pension, cerrar }: PropsDialogo) => {
  // The initializer runs on the first render only, so later renders keep what has been typed. A
  // different pension needs a newly mounted dialog.
  const [de] = useState(() => nuevoFormulario(pension))
  return (
    <DialogoFormulario
      de={de}
      titulo={pension ? 'Editar pensión' : 'Nueva pensión'}
      icono="card_membership_outlined"
      ancho={480}
      cerrar={cerrar}
    >
      <Campos de={de} nombres={['nombreCliente', 'telefono']} />
      <Par>
        <Campos de={de} nombres={['placa', 'cajon']} />
      </Par>
      <Campos de={de} nombres={['vehiculo']} />
      <Par>
        <Campos de={de} nombres={['cuotaMensual']} />
        <MarcoDeCampo de={de} campo="fechaVencimiento">
          {campo => <CampoFecha {...campo} etiqueta="Vence el" />}
        </MarcoDeCampo>
      </Par>
    </DialogoFormulario>
  )
})
