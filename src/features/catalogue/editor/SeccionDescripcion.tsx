/*
 * Shows a product's description inside the product editor and lets it be written in place. The
 * text lives in the form's data: the HTML editor sends each change there through cambiar, and the
 * preview reads it back from the same place. The only state kept here is whether the preview or
 * the editor is on screen.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { Boton } from '#ui/fields/Boton'
import { Seccion } from '#ui/pages/Seccion'
import { EditorHtml } from '#ui/rich-text/EditorHtml'
import { TextoHtml } from '#ui/text/TextoHtml'
import type { EditorArticulo } from './EditorArticulo'
import { guardarImagen } from './imagenesDescripcion'

/**
 * A long description scrolls within 180 px instead of pushing the sections below it out of reach.
 */
const Vista = styled('div')({ maxHeight: 180, overflowY: 'auto' })

export const SeccionDescripcion = observer(({ editor: { formulario: f } }: { editor: EditorArticulo }) => {
  // Pressing the button sets this, and nothing here takes it back, so the editor stays until the
  // section is unmounted.
  const [editando, setEditando] = useState(false)
  const { descripcion } = f.datos
  const editar = (
    <Boton
      icono={descripcion ? 'edit_outlined' : 'add'}
      etiqueta={descripcion ? 'Editar descripción' : 'Escribir descripción'}
      variante="texto"
      alPresionar={() => setEditando(true)}
    />
  )
  return (
    <Seccion titulo="Descripción" icono="description_outlined">
      {editando ? (
        <EditorHtml
          valor={descripcion}
          alCambiar={html => f.cambiar('descripcion', html)}
          guardarImagen={guardarImagen}
          etiqueta="Descripción"
          autoFocus
        />
      ) : (
        <>
          {descripcion && (
            <Vista>
              <TextoHtml texto={descripcion} />
            </Vista>
          )}
          {editar}
        </>
      )}
    </Seccion>
  )
})
