/** Fields of a section stand apart; rows to press, switch or copy are tall enough by themselves. */
export const cuerpoSeccion = {
  display: 'flex',
  flexDirection: 'column',
  gap: 12,
  // A frame may stand around the row, as that of a wrong field.
  '& > :is(.renglon, :has(> .renglon:last-child)) + :is(.renglon, :has(> .renglon:first-child))': {
    marginTop: -12,
  },
} as const
