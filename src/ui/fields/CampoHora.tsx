import { elegirHora } from '../dialogs/dialogos'
import { formatearHora } from '../text/formato'
import { CampoTexto } from './CampoTexto'

interface PropsCampoHora {
  etiqueta: string
  /** Its day stays as it is. */
  valor: Date
  alCambiar: (valor: Date) => void
  error?: string
  deshabilitado?: boolean
}

/** An hour of a day: by tap, Enter or blank. */
export function CampoHora({ etiqueta, valor, alCambiar, ...campo }: PropsCampoHora) {
  const elegir = async () => {
    const hora = await elegirHora({ titulo: etiqueta, inicial: valor })
    if (!hora) return
    const nuevo = new Date(valor)
    nuevo.setHours(hora.getHours(), hora.getMinutes(), 0, 0)
    alCambiar(nuevo)
  }
  return (
    <CampoTexto {...campo} etiqueta={etiqueta} valor={formatearHora(valor)} soloLectura alTocar={elegir} />
  )
}
