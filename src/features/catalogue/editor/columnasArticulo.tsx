/*
 * Lays out the article editor as two columns of sections that share one editor object. Each
 * section receives that editor and works on it directly, so the columns hold no state and pass
 * nothing between them. They decide which sections appear, from the kind of article and from what
 * the editor says it supports. Changing the kind goes back through the editor, and the observers
 * draw again with the new choice.
 */
import { observer } from 'mobx-react-lite'
import { SeccionFicha } from '#features/autoparts/puertas'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Seccion } from '#ui/pages/Seccion'
import { SeccionProductosRelacionados } from '../relations/SeccionProductosRelacionados'
import { CamposPrincipales, type PropsCampos } from './CamposPrincipales'
import type { EditorArticulo } from './EditorArticulo'
import { SeccionClasificacion } from './SeccionClasificacion'
import { SeccionDescripcion } from './SeccionDescripcion'
import { SeccionEtiquetas, SeccionNotas, SeccionSat } from './SeccionesMenores'
import { SeccionFotos } from './SeccionFotos'
import { SeccionBascula, SeccionInventario } from './SeccionInventario'
import { SeccionPrecios } from './SeccionPrecios'
import { SeccionVariantes } from './SeccionVariantes'

interface Props {
  editor: EditorArticulo
}

/** What the counter asks of a product … */
export const ColumnaVenta = observer(({ editor, marco }: Props & Pick<PropsCampos, 'marco'>) => {
  // Read inside the render, because a MobX observer follows only what is read there; taken from
  // outside, a change of kind wouldn't redraw the column.
  const { esServicio } = editor.formulario.datos
  // A service loses the stock section, but the scale section depends on conBascula alone. The
  // selector works with text values, so its choice is turned back into a boolean for cambiarTipo.
  return (
    <>
      <Seccion
        titulo="Información general"
        icono={esServicio ? 'home_repair_service_outlined' : 'inventory_2_outlined'}
        subtitulo={
          esServicio
            ? 'Servicio sin inventario: siempre disponible, no descuenta stock'
            : 'Producto físico con control de inventario, códigos y almacén'
        }
        accesorio={
          <SelectorSegmentos
            etiqueta="Tipo de artículo"
            valor={esServicio ? 'servicio' : 'producto'}
            opciones={[
              { valor: 'producto', etiqueta: 'Producto' },
              { valor: 'servicio', etiqueta: 'Servicio' },
            ]}
            alCambiar={tipo => editor.cambiarTipo(tipo === 'servicio')}
          />
        }
      >
        <CamposPrincipales editor={editor} marco={marco} />
      </Seccion>
      <SeccionPrecios editor={editor} />
      {!esServicio && <SeccionInventario editor={editor} />}
      {editor.conBascula && <SeccionBascula editor={editor} />}
    </>
  )
})

/** … and what helps to find it, to tell of it and to invoice it. */
export const ColumnaFicha = observer(({ editor }: Props) => (
  <>
    <SeccionFotos editor={editor} />
    {!editor.formulario.datos.esServicio && <SeccionFicha de={editor.deFicha} articulo={editor.articulo} />}
    <SeccionClasificacion editor={editor} />
    <SeccionProductosRelacionados editor={editor} />
    {editor.conVariantes && <SeccionVariantes editor={editor} />}
    <SeccionDescripcion editor={editor} />
    <SeccionSat editor={editor} />
    <SeccionNotas editor={editor} />
    {!editor.formulario.datos.esServicio && <SeccionEtiquetas editor={editor} />}
  </>
))
