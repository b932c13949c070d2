import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { MarcoResaltado } from '../pages/MarcoResaltado'
import type { Formulario } from './Formulario'

interface DeCampo<V> {
  valor: V
  alCambiar: (valor: V) => void
  error?: string
  deshabilitado?: boolean
}

interface PropsMarcoDeCampo<D extends object, C extends keyof D & string> {
  de: Formulario<D>
  campo: C
  /** Any control: what it takes of its field is handed to it. */
  children: (campo: DeCampo<D[C]>) => ReactNode
}

function Marco<D extends object, C extends keyof D & string>({
  de,
  campo,
  children,
}: PropsMarcoDeCampo<D, C>) {
  const error = de.falla?.campo === campo ? de.falla.mensaje : undefined
  return (
    <MarcoResaltado clave={campo} resaltado={Boolean(error)}>
      {children({
        valor: de.datos[campo],
        alCambiar: valor => de.cambiar(campo, valor),
        error,
        deshabilitado: !de.puedeEditar || undefined,
      })}
    </MarcoResaltado>
  )
}

/** Joins a control that isn't a text (a list, a switch, a telephone) with its field of a form. */
export const MarcoDeCampo = observer(Marco) as typeof Marco
