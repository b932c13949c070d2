import { observer } from 'mobx-react-lite'
import { Boton } from '../fields/Boton'

/** Whoever reads a list and writes it into the shop. */
interface DeLista {
  readonly ocupado: boolean
  pegar(): unknown
  deshacer(): unknown
}

/** What was copied elsewhere, in place of a file. */
export const BotonPegarLista = observer(({ de }: { de: DeLista }) => (
  <Boton
    etiqueta="Pegar lista"
    icono="content_paste"
    variante="contorno"
    deshabilitado={de.ocupado}
    alPresionar={de.pegar}
  />
))

export const BotonDeshacerUltima = observer(({ de }: { de: DeLista }) => (
  <Boton
    etiqueta="Deshacer última"
    icono="undo"
    variante="texto"
    deshabilitado={de.ocupado}
    alPresionar={de.deshacer}
  />
))
