import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { PropsCampos } from './CamposPrincipales'
import type { EditorArticulo } from './EditorArticulo'

const ColumnaVenta = vistaPerezosa(async () => (await import('./columnasArticulo')).ColumnaVenta)
const ColumnaFicha = vistaPerezosa(async () => (await import('./columnasArticulo')).ColumnaFicha)

const Columnas = styled('div')(({ theme: { breakpoints } }) => ({
  display: 'grid',
  gap: 14,
  alignItems: 'start',
  '& > div': { display: 'grid', gap: 14, minWidth: 0 },
  [breakpoints.up('md')]: { gridTemplateColumns: 'repeat(2, minmax(0, 1fr))' },
}))

/** A dialog begins small; all the rest of the product is one key away. */
export const masDatos = ({ completo, verTodo }: EditorArticulo) =>
  completo
    ? { ancho: 1180 }
    : {
        ancho: 520,
        otras: [{ etiqueta: 'Más datos', icono: 'unfold_more', alPresionar: verTodo }],
        atajos: [{ tecla: 'F7', accion: verTodo, etiqueta: 'Más datos' }],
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
