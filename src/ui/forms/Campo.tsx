import { observer } from 'mobx-react-lite'
import { CampoTexto, type PropsCampoTexto } from '../fields/CampoTexto'
import { MarcoResaltado } from '../pages/MarcoResaltado'
import type { NombreDeTexto } from './camposDeTexto'
import type { Formulario } from './Formulario'

interface PropsCampo<D extends object>
  extends Omit<PropsCampoTexto, 'valor' | 'alCambiar' | 'error' | 'soloLectura'> {
  de: Formulario<D>
  campo: NombreDeTexto<D>
  /** In place of just keeping it, where other fields depend on it. */
  alCambiar?: (valor: string) => void
}

function Texto<D extends object>({ de, campo, pista, alCambiar, ...texto }: PropsCampo<D>) {
  const error = de.falla?.campo === campo ? de.falla.mensaje : undefined
  return (
    <MarcoResaltado clave={campo} resaltado={Boolean(error)}>
      <CampoTexto
        {...texto}
        pista={de.puedeEditar ? pista : ''}
        valor={de.datos[campo] as string}
        alCambiar={alCambiar ?? (valor => de.cambiar(campo, valor as D[typeof campo]))}
        error={error}
        soloLectura={!de.puedeEditar}
      />
    </MarcoResaltado>
  )
}

/** A text field of a form: its value, its fault and the frame that leads to it. */
export const Campo = observer(Texto) as typeof Texto
