import { BotonIcono } from './BotonIcono'
import { CampoTexto, type PropsCampoTexto } from './CampoTexto'

interface PropsElegido
  extends Pick<
    PropsCampoTexto,
    | 'valor'
    | 'pista'
    | 'icono'
    | 'ayuda'
    | 'error'
    | 'deshabilitado'
    | 'requerido'
    | 'conTeclas'
    | 'ilegible'
    | 'alCambiar'
    | 'alSalir'
    | 'alTeclear'
  > {
  etiqueta: string
  /** Opens what it is chosen from: by tap, Enter or blank. */
  alElegir: () => unknown
  /** Takes it out again, where it may be left out. */
  alQuitar?: () => unknown
}

/** It tells what was chosen elsewhere; with `conTeclas` that may be typed, too. */
export const CampoElegido = ({ alElegir, alQuitar, ...campo }: PropsElegido) => (
  <CampoTexto
    {...campo}
    soloLectura
    deNuevo={campo.conTeclas}
    alTocar={alElegir}
    final={
      alQuitar &&
      campo.valor &&
      !campo.deshabilitado && (
        <BotonIcono icono="close" etiqueta={`Quitar ${campo.etiqueta}`} tamano={18} alPresionar={alQuitar} />
      )
    }
  />
)
