/*
 * Asks for one day on a calendar and answers with the start of that day, so there is no accept
 * button and the frame only offers the way out.
 */
import { DateCalendar } from '@mui/x-date-pickers/DateCalendar'
import { inicioDelDia } from '#data/database/tiempo'
import { MarcoDialogo } from '../MarcoDialogo'
import type { Cerrar, OpcionesFecha } from '../preguntas'
import { ProveedorFechas } from './ProveedorFechas'

/** A tap on a day is the answer. */
export function DialogoFecha({
  titulo = 'Elige una fecha',
  inicial = new Date(),
  desde = new Date(2000, 0, 1),
  hasta = new Date(2100, 0, 1),
  cerrar,
}: OpcionesFecha & { cerrar: Cerrar<Date> }) {
  // An initial date outside the limits opens on the nearest one: with the defaults, a day in 1999
  // becomes 1 January 2000.
  const dentro = inicial < desde ? desde : inicial > hasta ? hasta : inicial
  const elegir = (dia: Date | null, estado?: string) => {
    // The calendar also reports changes of year or month; only 'finish' means a day was picked.
    if (dia && estado === 'finish') cerrar(inicioDelDia(dia))
  }
  return (
    <MarcoDialogo titulo={titulo} cerrar={cerrar} cancelar="Cancelar" ancho={360} sinMargen>
      <ProveedorFechas>
        <DateCalendar autoFocus defaultValue={dentro} minDate={desde} maxDate={hasta} onChange={elegir} />
      </ProveedorFechas>
    </MarcoDialogo>
  )
}
