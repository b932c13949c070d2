/*
 * Lists the shifts of all employees with their hours, to be searched, filtered by employee or
 * forgotten exit, and made into a report. nuevaLista draws the shifts from the clock, and page,
 * footer and report work on that one list. The report takes what is visible when it is asked for,
 * so the filters count there too.
 */
import { observer } from 'mobx-react-lite'
import { reporteDeLista } from '#business/paper/reporteDeLista'
import { accionesReporte } from '#features/documents/puertas'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { formatearHora } from '#ui/text/formato'
import { FilaTurno, leerTurno, nombreDeTurno } from '../FilaTurno'
import { horasTrabajadas, minutosTrabajados, type Turno } from '../turnos'

const nuevaLista = () =>
  new ListaFiltrada<Turno>({
    // Shifts are worked out from the presses and have no loading of their own, so loading and
    // failure are those of checadas.
    fuente: () => {
      const { turnos, checadas } = buscar('RelojChecador')
      return { todos: turnos, cargada: checadas.cargada, falla: checadas.falla }
    },
    // Each shift has an entry, while its exit may be missing or be taken away.
    clave: ({ entrada }) => entrada.idUuid,
    texto: turno => [nombreDeTurno(turno)],
    fecha: ({ entrada }) => entrada.horaEquipo,
    filtros: [{ clave: 'sin_salida', etiqueta: 'Olvidó su salida', pasa: ({ olvidada }) => olvidada }],
    elecciones: [
      {
        clave: 'empleado',
        etiqueta: 'Empleado',
        todos: 'Todos los empleados',
        valor: nombreDeTurno,
        // Somebody whose record isn't there gets an empty id.
        id: ({ idEmpleado }) => buscar('RelojChecador').empleados.porUuid(idEmpleado)?.idUuid ?? '',
      },
    ],
  })

const reporte = (turnos: readonly Turno[]) =>
  reporteDeLista(turnos, {
    titulo: 'Horas trabajadas',
    nombreArchivo: 'horas_trabajadas',
    columnas: [
      { clave: 'empleado', etiqueta: 'Empleado', ancho: 2, valor: nombreDeTurno },
      { clave: 'dia', etiqueta: 'Día', formato: 'fecha', valor: ({ entrada }) => entrada.horaEquipo },
      { clave: 'entrada', etiqueta: 'Entrada', valor: ({ entrada }) => formatearHora(entrada.horaEquipo) },
      {
        clave: 'salida',
        etiqueta: 'Salida',
        // Open shifts are told apart: olvidada where the exit was forgotten, otherwise he is still
        // at work.
        valor: ({ salida, olvidada }) =>
          salida ? formatearHora(salida.horaEquipo) : olvidada ? 'Olvidada' : 'Trabajando',
      },
      // To the minute: what is rounded line by line doesn't add up.
      {
        clave: 'horas',
        etiqueta: 'Horas',
        formato: 'cantidad',
        suma: true,
        // Three shifts of 20 minutes give 0.333… each and add up to 1; rounded to 0.33 they would
        // make 0.99.
        valor: turno => minutosTrabajados([turno]) / 60,
      },
    ],
  })

/** What everybody has worked in a week, a fortnight or any other time: for whoever pays by the hour. */
export default observer(function PantallaHoras() {
  const lista = useControlador('ListaTurnos', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Horas trabajadas"
      icono="schedule"
      registros={['turno', 'turnos']}
      pista="Buscar empleado"
      nombre={nombreDeTurno}
      acciones={accionesReporte(() => reporte(lista.visibles), !lista.sinNada)}
      alAbrir={leerTurno}
      dibujar={turno => <FilaTurno turno={turno} />}
      pie={turnos => `${horasTrabajadas(turnos).toFixed(2)} h trabajadas`}
      vacio={{ mensaje: 'Aquí estarán las entradas y salidas de tus empleados.' }}
    />
  )
})
