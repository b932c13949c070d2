/*
 * Draws a title picker and a name field side by side for any form whose data has both. Values are
 * read from the form and changes go back into it, so the component keeps no state of its own;
 * `observer` redraws it when they change.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { Desplegable } from '#ui/fields/Desplegable'
import { Campo } from '#ui/forms/Campo'
import { type Formulario, parteDe } from '#ui/forms/Formulario'
import { TITULOS } from './titulos'

interface ConNombre {
  titulo: string
  nombre: string
}

/**
 * The zero minimum lets the name column shrink below the width of its content instead of
 * overflowing.
 */
const Linea = styled('div')({
  display: 'grid',
  gridTemplateColumns: '114px minmax(0, 1fr)',
  gap: 12,
  // A phone would show half of the name.
  '@media (max-width: 599.95px)': { gridTemplateColumns: 'minmax(0, 1fr)' },
})

/** "Lic." and the name that it stands before. */
export const TituloYNombre = observer(function Campos<D extends ConNombre>({ de }: { de: Formulario<D> }) {
  // Narrowed to the two fields used here, so that `cambiar` and `campo` accept their names
  // whatever else `D` holds.
  const f: Formulario<ConNombre> = parteDe(de)
  return (
    <Linea>
      <Desplegable
        etiqueta="Título"
        valor={f.datos.titulo}
        opciones={TITULOS.map(titulo => ({ valor: titulo, etiqueta: titulo || 'Nada' }))}
        alCambiar={titulo => f.cambiar('titulo', titulo)}
      />
      <Campo
        de={f}
        campo="nombre"
        etiqueta="Nombre (opcional)"
        pista="Persona u organización con la que tratamos"
        mayusculas="todas"
      />
    </Linea>
  )
}) as <D extends ConNombre, R>(props: { de: Formulario<D, R> }) => React.ReactNode
