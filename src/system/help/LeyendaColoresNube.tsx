/*
 * Lists the colours of the cloud indicator with a name and an explanation each. The dots take
 * their colour from `COLORES_NUBE`, so only the words are kept here.
 */
import { styled } from '@mui/material/styles'
import { COLORES_NUBE } from '#features/sync-status/estadoSync'

/**
 * `as const` keeps the keys literal, which lets them index `COLORES_NUBE` with type checking. Rows
 * appear in this order.
 */
const LEYENDA = [
  ['verde', 'Verde', 'En línea y al día: la nube y este equipo están sincronizados.'],
  ['ambar', 'Ámbar', 'Sin internet: puedes seguir vendiendo; al recuperar red se sube solo.'],
  ['azul', 'Azul', 'Sincronizando o actualizando la app: espera a que termine.'],
  ['cian', 'Cian', 'Hay cambios pendientes por subir a la nube.'],
  ['rojo', 'Rojo', 'Error al sincronizar o al actualizar: toca el ícono de nube para ver el detalle.'],
] as const

/**
 * `dd` is put in the second column by hand; placed automatically it would fall under the dot, in
 * the 14px column.
 */
const Lista = styled('dl')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 10,
  margin: 0,
  fontSize: 14,
  '& > div': { display: 'grid', gridTemplateColumns: '14px 1fr', gap: '0 10px' },
  '& i': { width: 14, height: 14, marginTop: 3, borderRadius: 7 },
  '& dt': { fontWeight: 700 },
  '& dd': { gridColumn: 2, margin: 0, color: palette.text.secondary },
}))

/** What the top bar says by its colour. */
export const LeyendaColoresNube = () => (
  <Lista>
    {LEYENDA.map(([clave, nombre, descripcion]) => (
      <div key={clave}>
        <i style={{ background: COLORES_NUBE[clave].color }} />
        <dt>{nombre}</dt>
        <dd>{descripcion}</dd>
      </div>
    ))}
  </Lista>
)
