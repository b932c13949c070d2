import CircularProgress from '@mui/material/CircularProgress'

/** In the middle of a box whose picture is on its way. */
export const GiroImagen = ({ tamano = 20, color = 'inherit' }: { tamano?: number; color?: string }) => (
  <span style={{ display: 'grid', placeItems: 'center', width: '100%', height: '100%', color }}>
    <CircularProgress size={tamano} thickness={4} color="inherit" aria-label="Cargando imagen" />
  </span>
)
