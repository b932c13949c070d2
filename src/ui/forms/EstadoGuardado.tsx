import { observer } from 'mobx-react-lite'
import type { Formulario } from './Formulario'

interface Props {
  f: Pick<Formulario<object>, 'tocado' | 'puedeEditar'>
  /** Whether all of it is saved by itself just now: else its bar asks for that. */
  seGuarda: boolean
}

/** Beside the title of what saves itself: whoever puts the phone away knows that nothing is lost. */
export const EstadoGuardado = observer(({ f, seGuarda }: Props) =>
  f.puedeEditar && seGuarda ? (
    <small role="status" style={{ whiteSpace: 'nowrap', opacity: 0.75 }}>
      {f.tocado ? 'Guardando…' : 'Guardado'}
    </small>
  ) : null,
)
