import { elegirFecha } from '../dialogs/dialogos'
import { fechaCorta } from '../text/formato'
import { CampoElegido } from './CampoElegido'

interface PropsCampoFecha {
  etiqueta: string
  /** What its calendar is called, where the field's own name says too little by itself. */
  titulo?: string
  valor?: Date
  /** Where the calendar opens as long as there is none; without it at today. */
  propuesta?: Date
  alCambiar: (valor: Date | undefined) => void
  desde?: Date
  hasta?: Date
  /** It may be left out, and taken out again. */
  opcional?: boolean
  requerido?: boolean
  error?: string
  deshabilitado?: boolean
}

/** A day, picked in a calendar: by tap, Enter or blank. */
export function CampoFecha({
  etiqueta,
  titulo = etiqueta,
  valor,
  propuesta = new Date(),
  alCambiar,
  desde,
  hasta,
  opcional,
  ...campo
}: PropsCampoFecha) {
  const elegir = async () => {
    const fecha = await elegirFecha({ titulo, inicial: valor ?? propuesta, desde, hasta })
    if (fecha) alCambiar(fecha)
  }
  return (
    <CampoElegido
      {...campo}
      etiqueta={etiqueta}
      valor={fechaCorta(valor)}
      alElegir={elegir}
      alQuitar={opcional ? () => alCambiar(undefined) : undefined}
    />
  )
}
