import { abrirDialogo } from '../dialogs/dialogos'
import { vistaPerezosa } from '../vistaPerezosa'
import type { PropsSelectorRegistro } from './SelectorRegistro'

const SelectorRegistro = vistaPerezosa(
  async () => (await import('./SelectorRegistro')).SelectorRegistro<object>,
)

/**
 * Lets the user pick one record of a list by typing or with the arrows; nothing when he leaves. With `alCrear` what
 * isn't there yet can be added on the way: it gets what was searched for, and its answer is picked.
 */
export function elegirRegistro<T extends object>({
  busqueda = '',
  ...opciones
}: Omit<PropsSelectorRegistro<T>, 'cerrar'> & { busqueda?: string }): Promise<T | undefined> {
  opciones.lista.buscar(busqueda)
  return abrirDialogo<T>(
    cerrar => (
      <SelectorRegistro
        {...(opciones as unknown as PropsSelectorRegistro<object>)}
        cerrar={cerrar as (registro?: object) => void}
      />
    ),
    'elegir-registro',
  )
}
