import type { ReactNode } from 'react'
import { Boton } from '../fields/Boton'
import { BarraAccionesInferior } from './BarraAccionesInferior'

interface PropsBarra {
  /** Both come from `useFormulario`. */
  guardar: () => Promise<void>
  salir: () => Promise<void>
  etiqueta?: string
  icono?: string
  /** What a long form comes to, in sight wherever one is in it. */
  total?: ReactNode
  /** Without the right to change anything there is only the way out. */
  puedeEditar?: boolean
}

/** "Cancelar" and "Guardar" at the lower edge of a form. */
export const BarraGuardar = ({
  guardar,
  salir,
  etiqueta = 'Guardar',
  icono = 'save_outlined',
  total,
  puedeEditar = true,
}: PropsBarra) => (
  <BarraAccionesInferior alCancelar={salir}>
    {total && (
      <strong style={{ marginLeft: 'auto', fontSize: 18, fontVariantNumeric: 'tabular-nums' }}>
        {total}
      </strong>
    )}
    {puedeEditar && <Boton variante="relleno" icono={icono} etiqueta={etiqueta} alPresionar={guardar} />}
  </BarraAccionesInferior>
)
