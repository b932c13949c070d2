import { BotonIcono } from './BotonIcono'
import { CampoTexto, type PropsCampoTexto } from './CampoTexto'

interface PropsElegido
  extends Pick<
    PropsCampoTexto,
    'valor' | 'pista' | 'icono' | 'ayuda' | 'error' | 'deshabilitado' | 'requerido'
  > {
  etiqueta: string
  /** Opens what it is chosen from: by tap, Enter or blank. */
  alElegir: () => unknown
  /** Takes it out again, where it may be left out. */
  alQuitar?: () => unknown
}

/** A field whose text nobody types: it tells what was chosen elsewhere. */
export const CampoElegido = ({ alElegir, alQuitar, ...campo }: PropsElegido) => (
  <CampoTexto
    {...campo}
    soloLectura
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
