/*
 * Shows one shift as a row of a list, and opens the same facts for reading in full. Both take
 * their name and details from the same two functions, so they can't tell different stories.
 */
import { observer } from 'mobx-react-lite'
import { perfilActual } from '#nav/access/permisos'
import { buscar } from '#registry'
import { FilaLista } from '#ui/lists/FilaLista'
import { leerFila } from '#ui/lists/leerFila'
import { fechaCorta, formatearHora } from '#ui/text/formato'
import { accionesTurno } from './corregirJornada'
import { horasTrabajadas, type Turno } from './turnos'

/**
 * Shifts outlive the record of their employee, so a missing one gets a text instead of an error.
 */
export const nombreDeTurno = ({ idEmpleado }: Turno): string =>
  buscar('RelojChecador').empleados.porUuid(idEmpleado)?.nombre ?? 'Empleado dado de baja'

/**
 * The date is that of the entrance, also when the shift ends after midnight. Without an exit only
 * one hour is shown, with no dash.
 */
const datosDe = ({ entrada, salida }: Turno) => {
  const anoto = entrada.anotadaPor || salida?.anotadaPor
  return [
    fechaCorta(entrada.horaEquipo),
    [entrada, salida].flatMap(una => (una ? formatearHora(una.horaEquipo) : [])).join(' – '),
    anoto && `anotó ${anoto}`,
  ]
}

export const leerTurno = (turno: Turno) => leerFila(nombreDeTurno(turno), datosDe(turno))

/** When somebody came and went. */
export const FilaTurno = observer(({ turno }: { turno: Turno }) => {
  // A forgotten exit is asked for first, as such a shift would otherwise read as still working.
  const { salida, olvidada } = turno
  return (
    <FilaLista
      titulo={nombreDeTurno(turno)}
      datos={datosDe(turno)}
      estado={
        olvidada ? 'Olvidó su salida' : salida ? `${horasTrabajadas([turno]).toFixed(2)} h` : 'Trabajando'
      }
      tono={olvidada ? 'aviso' : salida ? 'normal' : 'exito'}
      menu={perfilActual().administraUsuarios ? accionesTurno(turno) : []}
    />
  )
})
