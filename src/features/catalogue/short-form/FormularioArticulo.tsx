/*
 * Shows the short product form in a dialog. nuevoFormularioArticulo builds the state,
 * useFormulario ties saving and leaving to it, and CamposArticulo draws the fields with that same
 * state and the frame that useFormulario gives.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { useFormulario } from '#ui/campos/useFormulario'
import { MarcoDialogo } from '#ui/dialogos/MarcoDialogo'
import type { Articulo } from '../Articulo'
import type { PrecargaArticulo } from '../puertas'
import { CamposArticulo } from './CamposArticulo'
import { nuevoFormularioArticulo, tituloFormulario } from './formularioArticulo'

interface PropsFormulario {
  articulo?: Articulo
  precarga?: PrecargaArticulo
  cerrar: (articulo?: Articulo) => void
}

/** Adds or changes a product while the customer waits. */
export const FormularioArticulo = observer(({ articulo, precarga, cerrar }: PropsFormulario) => {
  const de = useControlador('FormularioArticulo', () => nuevoFormularioArticulo(articulo, precarga))
  // Leaving calls cerrar with no argument, while a save uses it as alGuardar, so the caller can
  // tell the two apart by the product.
  const { marco, guardar, salir } = useFormulario(de, { alGuardar: cerrar, cerrar: () => cerrar() })
  return (
    <MarcoDialogo
      titulo={tituloFormulario(articulo)}
      icono="inventory_2_outlined"
      ancho={520}
      hoja
      cerrar={salir}
      principal={{ etiqueta: 'Guardar', icono: 'check', alPresionar: guardar }}
    >
      <CamposArticulo de={de} marco={marco} articulo={articulo} />
    </MarcoDialogo>
  )
})
