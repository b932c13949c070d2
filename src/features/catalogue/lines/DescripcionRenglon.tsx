import { styled } from '@mui/material/styles'
import { useMemo, useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { textoPlanoDescripcion } from '#business/article/textoDescripcion'
import { enRenglones } from '#ui/text/recorte'

const Texto = styled('button')(({ theme: { palette } }) => ({
  display: 'block',
  width: '100%',
  padding: 0,
  fontSize: 13,
  lineHeight: 1.3,
  textAlign: 'start',
  color: palette.text.secondary,
  overflowWrap: 'anywhere',
  '& > span': enRenglones(2),
  '&[aria-expanded=true] > span': { display: 'block', whiteSpace: 'pre-line' },
}))

/** What the catalogue says of a line's product: its beginning, and by a tap all of it. */
export function DescripcionRenglon({ articulo }: { articulo: Articulo | undefined }) {
  const [entera, setEntera] = useState(false)
  const descripcion = articulo?.descripcion
  const texto = useMemo(() => textoPlanoDescripcion(descripcion), [descripcion])
  if (!texto) return null
  return (
    <Texto
      type="button"
      // Keys go from figure to figure.
      tabIndex={-1}
      aria-expanded={entera}
      onClick={() => setEntera(!entera)}
    >
      <span>{texto}</span>
    </Texto>
  )
}
