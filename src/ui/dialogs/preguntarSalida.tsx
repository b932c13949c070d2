/*
 * Asks what to do with unsaved input and only reports the choice; acting on it is left to the
 * caller. The main button and closing the dialog both end without a value, while F2 gives the same
 * answer as "Guardar".
 */
import { abrirDialogo } from './dialogos'
import { MarcoDialogo } from './MarcoDialogo'

/**
 * Staying has no word here, so callers must treat `undefined` as "don't leave".
 */
type Salida = 'guardar' | 'salir'

/** Asked of whoever leaves a form with something typed; nothing means that he stays. */
export const preguntarSalida = (hecho = 'lo que escribiste'): Promise<Salida | undefined> =>
  abrirDialogo<Salida>(cerrar => (
    <MarcoDialogo
      titulo="Hay cambios sin guardar"
      icono="edit_note_rounded"
      ancho={520}
      cerrar={() => cerrar()}
      sinSalida
      atajos={[{ tecla: 'F2', accion: () => cerrar('guardar'), etiqueta: 'Guardar' }]}
      principal={{ etiqueta: 'Seguir editando', alPresionar: () => cerrar() }}
      otras={[
        { etiqueta: 'Guardar', alPresionar: () => cerrar('guardar') },
        { etiqueta: 'Salir sin guardar', alPresionar: () => cerrar('salir'), destructiva: true },
      ]}
    >
      Si sales ahora se pierde {hecho}.
    </MarcoDialogo>
  ))
