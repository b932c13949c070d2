import { Campo, type CamposDeTexto, type PropsCampo } from './Campo'
import type { Formulario } from './Formulario'

type TablaCampos<D extends object> = {
  readonly [campo in CamposDeTexto<D>]?: Omit<PropsCampo<D>, 'de' | 'campo'>
}

/** Text fields of a form, one under the other: by name, what `Campo` is to know of each. */
export const Campos = <D extends object>({ de, campos }: { de: Formulario<D>; campos: TablaCampos<D> }) =>
  Object.entries<Omit<PropsCampo<D>, 'de' | 'campo'> | undefined>(campos).map(([campo, props]) => (
    <Campo key={campo} de={de} campo={campo as CamposDeTexto<D>} {...props} />
  ))
