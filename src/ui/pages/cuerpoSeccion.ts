/** Fields of a section stand apart; rows to press, switch or copy are tall enough by themselves. */
export const cuerpoSeccion = {
  display: 'flex',
  flexDirection: 'column',
  gap: 12,
  // A frame may stand around the row, as that of a wrong field.
  '& > :is(.fila-seccion, :has(> .fila-seccion:last-child)) + :is(.fila-seccion, :has(> .fila-seccion:first-child))':
    {
      marginTop: -12,
    },
} as const
