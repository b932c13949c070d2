import { elegirFecha } from '#ui/dialogos/dialogos'
import { fechaCorta } from '#ui/textos/formato'
import { BotonIcono } from './BotonIcono'
import { CampoTexto } from './CampoTexto'

interface PropsCampoFecha {
  etiqueta: string
  /** A moment as it is stored, or nothing. */
  valor: string
  alCambiar: (valor: string) => void
  desde?: Date
  hasta?: Date
  /** It may be left out, and taken out again. */
  opcional?: boolean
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
    const inicial = valor ? new Date(valor) : new Date()
    const fecha = await elegirFecha({ titulo: etiqueta, inicial, desde, hasta })
    if (fecha) alCambiar(fecha.toISOString())
  }
  return (
    <CampoTexto
      {...campo}
      etiqueta={etiqueta}
      valor={valor && fechaCorta(new Date(valor))}
      soloLectura
      alTocar={elegir}
      final={
        opcional &&
        valor && (
          <BotonIcono
            icono="close"
            etiqueta={`Quitar ${etiqueta}`}
            tamano={18}
            alPresionar={() => alCambiar('')}
          />
        )
      }
    />
  )
}
