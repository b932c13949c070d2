import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import type { Formulario } from '../forms/Formulario'
import { useFormulario } from '../forms/useFormulario'
import { MarcoDialogo, type PropsMarcoDialogo } from './MarcoDialogo'

interface PropsDialogo<D extends object, R> extends Omit<PropsMarcoDialogo, 'cerrar' | 'principal'> {
  de: Formulario<D, R>
  /** What its main button says. */
  etiqueta?: string
  /** A PIN is typed in it: none of it waits in the background, and whoever leaves is asked nothing. */
  secreto?: boolean
  /** Enter leads through all fields, and not only to those that must be filled in. */
  porPasos?: boolean
  /** With whatever was saved. */
  cerrar: (guardado?: R) => void
}

/** A form in a dialog: its fields one under the other. */
export const DialogoFormulario = observer(function Dialogo<D extends object, R>({
  de,
  etiqueta = 'Guardar',
  secreto = false,
  porPasos,
  cerrar,
  children,
  ...dialogo
}: PropsDialogo<D, R>) {
  const { marco, guardar, salir } = useFormulario(de, {
    alGuardar: cerrar,
    cerrar: () => cerrar(),
    titulo: dialogo.titulo,
    recordar: !secreto,
    porPasos,
  })
  return (
    <MarcoDialogo {...dialogo} cerrar={salir} principal={{ etiqueta, alPresionar: guardar }}>
      <div ref={marco} style={{ display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 12 }}>
        {children}
      </div>
    </MarcoDialogo>
  )
}) as <D extends object, R>(props: PropsDialogo<D, R>) => ReactNode
