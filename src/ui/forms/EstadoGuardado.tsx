import { observer } from 'mobx-react-lite'
import type { Formulario } from './Formulario'

interface Props {
  f: Pick<Formulario<object>, 'tocado' | 'puedeEditar' | 'sinGuardar'>
  /** Whether all of it is saved by itself just now: else its bar asks for that. */
  seGuarda: boolean
}

/** Beside the title of what saves itself: whoever puts the phone away knows that nothing is lost. */
export const EstadoGuardado = observer(({ f, seGuarda }: Props) => {
  if (!f.puedeEditar || !seGuarda) return null
  const falla = f.tocado && f.sinGuardar
  return (
    <small
      role="status"
      style={{ whiteSpace: 'nowrap', ...(falla ? { fontWeight: 700 } : { opacity: 0.75 }) }}
    >
      {falla ? 'Sin guardar' : f.tocado ? 'Guardando…' : 'Guardado'}
    </small>
  )
})
