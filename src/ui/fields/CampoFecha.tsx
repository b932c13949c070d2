import { elegirFecha } from '../dialogs/dialogos'
import { fechaCorta } from '../text/formato'
import { BotonIcono } from './BotonIcono'
import { CampoTexto } from './CampoTexto'

interface PropsCampoFecha {
  etiqueta: string
  valor?: Date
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
  valor,
  alCambiar,
  desde,
  hasta,
  opcional,
  ...campo
}: PropsCampoFecha) {
  const elegir = async () => {
    const fecha = await elegirFecha({ titulo: etiqueta, inicial: valor ?? new Date(), desde, hasta })
    if (fecha) alCambiar(fecha)
  }
  return (
    <CampoTexto
      {...campo}
      etiqueta={etiqueta}
      valor={fechaCorta(valor)}
      soloLectura
      alTocar={elegir}
      final={
        opcional &&
        valor && (
          <BotonIcono
            icono="close"
            etiqueta={`Quitar ${etiqueta}`}
            tamano={18}
            alPresionar={() => alCambiar(undefined)}
          />
        )
      }
    />
  )
}
