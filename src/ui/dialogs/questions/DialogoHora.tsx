/*
 * Asks for a time through a typed field and a clock in columns. Both write to the same state, so a
 * change in one shows in the other, and accepting hands over the whole Date, not just hours and
 * minutes.
 */
import { MultiSectionDigitalClock } from '@mui/x-date-pickers/MultiSectionDigitalClock'
import { TimeField } from '@mui/x-date-pickers/TimeField'
import { useState } from 'react'
import { MarcoDialogo } from '../MarcoDialogo'
import type { Cerrar, OpcionesHora } from '../preguntas'
import { ProveedorFechas } from './ProveedorFechas'

export function DialogoHora({
  titulo = 'Elige la hora',
  inicial = new Date(),
  cerrar,
}: OpcionesHora & { cerrar: Cerrar<Date> }) {
  const [hora, setHora] = useState<Date | null>(inicial)
  // A field that is cleared or half typed gives null or an Invalid Date, whose getTime() is NaN.
  // Either one disables the accept button.
  const valida = hora && !Number.isNaN(hora.getTime())
  return (
    <MarcoDialogo
      titulo={titulo}
      cerrar={cerrar}
      ancho={320}
      principal={{ etiqueta: 'Aceptar', alPresionar: () => valida && cerrar(hora), deshabilitada: !valida }}
    >
      <ProveedorFechas>
        <TimeField label="Hora" fullWidth size="small" value={hora} onChange={setHora} ampm />
        <MultiSectionDigitalClock
          value={valida ? hora : null}
          onChange={setHora}
          ampm
          sx={{ marginTop: 1 }}
        />
      </ProveedorFechas>
    </MarcoDialogo>
  )
}
