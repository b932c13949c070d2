import { observer } from 'mobx-react-lite'
import { Seccion } from '../pages/Seccion'
import type { Formulario } from './Formulario'

/** Above the fields of what saves itself, while it can't: why, and that nobody has to do it again. */
export const PorQueSinGuardar = observer(({ f }: { f: Pick<Formulario<object>, 'tocado' | 'sinGuardar'> }) =>
  f.tocado && f.sinGuardar ? (
    <Seccion titulo="Sin guardar" icono="warning_amber_rounded">
      <span>{f.sinGuardar}</span>
      <span>Se intenta de nuevo por sí solo. No cierres el programa hasta que diga "Guardado".</span>
    </Seccion>
  ) : null,
)
