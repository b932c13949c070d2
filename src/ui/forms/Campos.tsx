import { Campo } from './Campo'
import type { NombreDeTexto } from './camposDeTexto'
import type { Formulario } from './Formulario'

interface PropsCampos<D extends object, R> {
  de: Formulario<D, R>
  nombres: readonly NombreDeTexto<D>[]
}

/** Text fields that the form itself describes, one under the other. */
export const Campos = <D extends object, R>({ de, nombres }: PropsCampos<D, R>) =>
  nombres.map(nombre => {
    const { obligatorio, invalido, ...campo } = de.campos[nombre] ?? {}
    return <Campo key={nombre} de={de} campo={nombre} requerido={Boolean(obligatorio)} {...campo} />
  })
