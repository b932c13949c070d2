/*
 * Shows a picture cropped to a square of the given size, or an icon half as large when there is no
 * address or loading failed.
 */
import { styled } from '@mui/material/styles'
import { useState } from 'react'
import { Icono } from '#ui/Icono'

const Marco = styled('span')(({ theme: { palette } }) => ({
  display: 'grid',
  placeItems: 'center',
  flexShrink: 0,
  borderRadius: 10,
  overflow: 'hidden',
  backgroundColor: palette.marca.campo,
  color: palette.marca.etiquetaCampo,
  '& img': { width: '100%', height: '100%', objectFit: 'cover' },
}))

/** The small picture of an article; a box where it has none. */
export function FotoArticulo({ url, tamano }: { url: string | undefined; tamano: number }) {
  // Holds the address that failed instead of a yes or no, so a new url is tried at once without
  // any reset.
  const [rota, setRota] = useState<string>()
  return (
    <Marco style={{ width: tamano, height: tamano }}>
      {url && rota !== url ? (
        <img src={url} alt="" loading="lazy" onError={() => setRota(url)} />
      ) : (
        <Icono nombre={url ? 'broken_image_outlined' : 'inventory_2_outlined'} tamano={tamano / 2} />
      )}
    </Marco>
  )
}
