import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { useControlador } from '#nav/routes/pagina'
import { escribirRuta } from '#nav/routes/rutas'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { useFormulario } from '#ui/forms/useFormulario'
import { CamposPrincipales } from './CamposPrincipales'
import { CuerpoArticulo, masDatos } from './CuerpoArticulo'
import type { PrecargaArticulo } from './DatosArticulo'
import { EditorArticulo } from './EditorArticulo'

interface PropsFormulario {
  articulo?: Articulo
  precarga?: PrecargaArticulo
  completo?: boolean
  cerrar: (articulo?: Articulo) => void
}

/** What else is known of a new one has no place in an address: then there is no such page. */
function paginaDe(
  articulo?: Articulo,
  { datos, deRenglon, ...conocido }: PrecargaArticulo = {},
): string | undefined {
  if (datos || deRenglon) return undefined
  return escribirRuta('/agregar-articulo', articulo ? { id: articulo.idUuid } : conocido)
}

/** Adds or changes a product while the customer waits. */
export const FormularioArticulo = observer(
  ({ articulo, precarga, completo: deUnaVez, cerrar }: PropsFormulario) => {
    const editor = useControlador(
      'EditorArticulo',
      () => new EditorArticulo(articulo, precarga, { completo: deUnaVez }),
    )
    const { marco, guardar, salir } = useFormulario(editor.formulario, {
      alGuardar: cerrar,
      cerrar: () => cerrar(),
      titulo: editor.titulo,
      pagina: paginaDe(articulo, precarga),
      porPasos: editor.completo,
    })
    return (
      <MarcoDialogo
        titulo={editor.titulo}
        icono="inventory_2_outlined"
        cerrar={salir}
        principal={{ etiqueta: 'Guardar', icono: 'check', alPresionar: guardar }}
        {...masDatos(editor)}
      >
        <CuerpoArticulo
          editor={editor}
          marco={marco}
          breve={<CamposPrincipales editor={editor} marco={marco} />}
        />
      </MarcoDialogo>
    )
  },
)
