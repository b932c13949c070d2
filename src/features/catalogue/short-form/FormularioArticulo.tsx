import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { MarcoDialogo } from '#ui/dialogos/MarcoDialogo'
import type { Articulo } from '../Articulo'
import type { PrecargaArticulo } from '../puertas'
import { CamposArticulo, useCamposArticulo } from './CamposArticulo'
import { ControladorFormularioArticulo } from './ControladorFormularioArticulo'

interface PropsFormulario {
  articulo?: Articulo
  precarga?: PrecargaArticulo
  cerrar: (articulo?: Articulo) => void
}

/** Adds or changes a product while the customer waits. */
export const FormularioArticulo = observer(({ articulo, precarga, cerrar }: PropsFormulario) => {
  const formulario = useControlador(
    'ControladorFormularioArticulo',
    () => new ControladorFormularioArticulo(articulo, precarga),
  )
  const { campos, guardar } = useCamposArticulo(formulario, cerrar)
  return (
    <MarcoDialogo
      titulo={formulario.titulo}
      icono="inventory_2_outlined"
      ancho={520}
      hoja
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Guardar', icono: 'check', alPresionar: guardar }}
    >
      <CamposArticulo formulario={formulario} campos={campos} />
    </MarcoDialogo>
  )
})
