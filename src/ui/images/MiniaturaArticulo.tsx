import { styled } from '@mui/material/styles'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'
import { Imagen } from './Imagen'

const Marco = styled('span')(
  porTema(({ palette }) => ({
    display: 'grid',
    placeItems: 'center',
    flexShrink: 0,
    borderRadius: 8,
    overflow: 'hidden',
    backgroundColor: palette.marca.campo,
    color: palette.marca.etiquetaCampo,
    '& img': { backgroundColor: '#fff' },
  })),
)

interface PropsMiniatura {
  url?: string
  lado: number
  /** Which screen shows it, for the console. */
  etiqueta?: string
}

/** The small picture of a product; a box where it has none. */
export const MiniaturaArticulo = ({ url, lado, etiqueta = 'Miniatura' }: PropsMiniatura) => (
  <Marco style={{ width: lado, height: lado }}>
    {url ? (
      <Imagen
        referencia={url}
        etiqueta={etiqueta}
        sustituto={<Icono nombre="broken_image_outlined" tamano={lado * 0.45} />}
      />
    ) : (
      <Icono nombre="inventory_2_outlined" tamano={lado * 0.45} />
    )}
  </Marco>
)
