/*
 * Draws a square placeholder of side lado in the theme's field colours, with an icon half as wide
 * in its middle. The label sits on the frame, which screen readers get as one image.
 */
import { styled } from '@mui/material/styles'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'

const Marco = styled('span')(
  porTema(({ palette }) => ({
    display: 'inline-grid',
    placeItems: 'center',
    borderRadius: 12,
    backgroundColor: palette.marca.campo,
    color: palette.marca.etiquetaCampo,
    opacity: 0.92,
  })),
)

/** The square of an article that has no picture. */
export const ImagenArticuloVacia = ({ lado }: { lado: number }) => (
  <Marco role="img" aria-label="Sin imagen del artículo" style={{ width: lado, height: lado }}>
    <Icono nombre="inventory_2_outlined" tamano={lado * 0.5} />
  </Marco>
)
