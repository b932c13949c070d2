import { styled } from '@mui/material/styles'

/** Where tiles have more room than on a phone: a tablet held upright has it, too. */
export const CON_HOLGURA = '@container mosaicos (min-width: 600px)'

/**
 * Lays out `TarjetaMosaico`s by the room that it has: three in a row on a phone, as many as fit elsewhere. It must
 * stand in an `AreaMosaicos`.
 */
export const RejillaMosaicos = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(3, minmax(0, 1fr))',
  gap: 8,
  '& > *': { aspectRatio: '0.94', minWidth: 0 },
  '@container mosaicos (max-width: 299.95px)': { gridTemplateColumns: 'repeat(2, minmax(0, 1fr))' },
  // Whoever doesn't know what is behind a name reads it on a phone, too.
  '&.explicada': { gridTemplateColumns: 'minmax(0, 1fr)' },
  '&.explicada > *': { aspectRatio: 'auto', minHeight: 60 },
  [CON_HOLGURA]: {
    gridTemplateColumns: 'repeat(auto-fill, minmax(172px, 1fr))',
    gap: 10,
    '& > *': { aspectRatio: '0.96' },
    // Tiles that explain themselves lie down.
    '&.descrita, &.explicada': { gridTemplateColumns: 'repeat(auto-fill, minmax(290px, 1fr))' },
    '&.descrita > *, &.explicada > *': { aspectRatio: 'auto', minHeight: 64 },
  },
})

export const AreaMosaicos = styled('div')({ containerName: 'mosaicos', containerType: 'inline-size' })
