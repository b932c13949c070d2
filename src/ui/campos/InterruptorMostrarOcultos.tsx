/*
 * A stateless icon button over hidden entries: icon and label follow `mostrados`, and a press
 * passes its opposite to `alCambiar`, so nothing changes until the parent hands the new value
 * back.
 */
import { BotonIcono } from './BotonIcono'

interface PropsMostrarOcultos {
  mostrados: boolean
  alCambiar: (mostrados: boolean) => unknown
  deshabilitado?: boolean
  /** "ocultas": for sucursales, ventas, notas. */
  femenino?: boolean
}

export function InterruptorMostrarOcultos({
  mostrados,
  alCambiar,
  deshabilitado,
  femenino,
}: PropsMostrarOcultos) {
  return (
    <BotonIcono
      icono={mostrados ? 'visibility' : 'visibility_off_outlined'}
      etiqueta={`${mostrados ? 'Ocultar' : 'Mostrar'} ${femenino ? 'ocultas' : 'ocultos'}`}
      alPresionar={() => alCambiar(!mostrados)}
      deshabilitado={deshabilitado}
    />
  )
}
