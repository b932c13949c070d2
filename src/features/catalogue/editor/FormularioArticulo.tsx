import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { useControlador } from '#nav/routes/pagina'
import { escribirRuta } from '#nav/routes/rutas'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { campoConCursor, enfocarCampo } from '#ui/fields/enfocarSiguiente'
import { useFormulario } from '#ui/forms/useFormulario'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { CamposPrincipales, type PropsCampos } from './CamposPrincipales'
import type { PrecargaArticulo } from './DatosArticulo'
import { EditorArticulo } from './EditorArticulo'

const ColumnaVenta = vistaPerezosa(async () => (await import('./columnasArticulo')).ColumnaVenta)
const ColumnaFicha = vistaPerezosa(async () => (await import('./columnasArticulo')).ColumnaFicha)

const Columnas = styled('div')(({ theme: { breakpoints } }) => ({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr)',
  gap: 14,
  alignItems: 'start',
  // The long name of a tag would push fields and switches out of the dialog.
  '& > div': { display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 14 },
  [breakpoints.up('md')]: { gridTemplateColumns: 'repeat(2, minmax(0, 1fr))' },
}))

/** A dialog begins small; all the rest of the product is one key away. */
export const masDatos = ({ completo, verTodo }: EditorArticulo) =>
  completo
    ? { ancho: 1180 }
    : {
        ancho: 520,
        otras: [{ etiqueta: 'Más datos', icono: 'unfold_more', alPresionar: () => verTodo() }],
        atajos: [{ tecla: 'F7', accion: () => verTodo(campoConCursor()), etiqueta: 'Más datos' }],
      }

interface PropsCuerpo extends PropsCampos {
  /** What the dialog begins with. */
  breve: ReactNode
  /** Above all that there is to know of the product. */
  antes?: ReactNode
}

/** A product in a dialog: its few main fields, or all of it in two columns. */
export const CuerpoArticulo = observer(({ editor, marco, breve, antes }: PropsCuerpo) => (
  <div ref={marco}>
    {editor.completo ? (
      <Columnas>
        <div>
          {antes}
          <ColumnaVenta editor={editor} marco={marco} />
        </div>
        <div>
          <ColumnaFicha editor={editor} />
        </div>
      </Columnas>
    ) : (
      breve
    )}
  </div>
))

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
    const deBolsa = precarga?.deBolsa
    useEffect(() => {
      if (deBolsa) editor.avisarPlu(deBolsa)
    }, [editor, deBolsa])
    const limpiar = () => {
      editor.limpiar()
      enfocarCampo(marco.current, 'nombre')
    }
    return (
      <MarcoDialogo
        titulo={editor.titulo}
        icono="inventory_2_outlined"
        cerrar={salir}
        principal={{ etiqueta: 'Guardar', icono: 'check', alPresionar: guardar }}
        {...masDatos(editor)}
        {...(editor.completo &&
          editor.sePuedeLimpiar && {
            otras: [{ etiqueta: 'Limpiar campos', icono: 'refresh', alPresionar: limpiar }],
          })}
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
