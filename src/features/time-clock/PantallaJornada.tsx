/*
 * Draws the time clock in two columns: the staff, who tap their names to come or go, and the
 * latest shifts. Both work from the shifts of RelojChecador; presence and hours are worked out
 * from them at each drawing, not kept here. The page takes the current time once and hands it
 * down, so that all rows agree on which day and week it is. Administrators also see hours and get
 * menus for corrections.
 */
import { observer } from 'mobx-react-lite'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { perfilActual } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { ahora } from '#ui/ahora'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { mientrasSeLeen } from '#ui/pages/useRegistro'
import { accionesEmpleado } from './corregirJornada'
import { agregarEmpleado, checar, verMisHoras } from './dialogosJornada'
import type { EmpleadoJornada } from './EmpleadoJornada'
import { FilaTurno, leerTurno, nombreDeTurno } from './FilaTurno'
import {
  ETIQUETA_PRESENCIA,
  horasTrabajadas,
  porUltimaChecada,
  presenciaDe,
  type Turno,
  turnosPorPagar,
} from './turnos'

/**
 * Counts shifts, not single punches: coming and going together take one place.
 */
const ULTIMOS = 40
/**
 * Both lists give this to ListaVirtual as the height of a row, so a change of FilaLista's height
 * has to be followed here.
 */
const FILA = 56

/**
 * Only those present stand out; having left and not having come look alike and differ by their
 * label.
 */
const tono = { presente: 'exito', salio: 'normal', sin_registro: 'normal' } as const

const enHoras = (turnos: readonly Turno[]) => `${horasTrabajadas(turnos).toFixed(2)} h`

/** Everybody finds himself here, and comes or goes with his PIN. */
const Empleados = observer(({ turnos, momento }: { turnos: readonly Turno[]; momento: Date }) => {
  const activos = buscar('RelojChecador').plantilla
  const administra = perfilActual().administraUsuarios
  // Only an administrator gets the button. For others the spread of false adds no properties, and
  // the message stands alone.
  if (!activos.length)
    return (
      <TarjetaEstadoVacio
        icono="how_to_reg_outlined"
        titulo="Empleados"
        mensaje="Aún no hay empleados de jornada."
        {...(administra && { textoBoton: 'Alta de empleado', alPulsar: agregarEmpleado })}
      />
    )
  // Whoever doesn't administer users can look up hours, but gets no action that changes them.
  const menu = (empleado: EmpleadoJornada) =>
    administra
      ? accionesEmpleado(empleado)
      : [{ icono: 'schedule', etiqueta: 'Mis horas de la semana', alPresionar: () => verMisHoras(empleado) }]
  return (
    <ListaVirtual
      etiqueta="Empleados"
      elementos={activos}
      clave={({ idUuid }) => idUuid}
      nombre={({ nombre }) => nombre}
      alto={FILA}
      separacion={0}
      altoMaximo="60dvh"
      alAbrir={checar}
      dibujar={empleado => {
        // Runs for each row that is drawn and goes through all the shifts, so the cost grows with
        // both.
        const suyos = turnos.filter(({ idEmpleado }) => idEmpleado === empleado.idUuid)
        // Without administrator rights a row tells only that somebody is present; that he left or
        // never came is kept back.
        const presencia = presenciaDe(suyos, momento)
        // Last week is mentioned only if it has shifts; this week is shown even at 0.00 h.
        const { estaSemana, laPasada } = turnosPorPagar(suyos, momento)
        return (
          <FilaLista
            icono="person"
            titulo={empleado.nombre}
            datos={
              administra
                ? [
                    `Esta semana ${enHoras(estaSemana)}`,
                    laPasada.length > 0 && `la pasada ${enHoras(laPasada)}`,
                  ]
                : []
            }
            estado={administra || presencia === 'presente' ? ETIQUETA_PRESENCIA[presencia] : undefined}
            tono={tono[presencia]}
            menu={menu(empleado)}
          />
        )
      }}
    />
  )
})

/**
 * Compares the two clocks at the entrance only, in either direction: 9:00 at the till against 9:12
 * in the cloud gives 12. A punch that lacks one of the times counts as 0 and raises no warning.
 */
const minutosDesfase = ({ entrada: { horaEquipo, horaServidor } }: Turno) =>
  horaEquipo && horaServidor ? Math.abs(horaServidor.getTime() - horaEquipo.getTime()) / 60_000 : 0

/**
 * The entrance gives the key, since a shift has one from the start, while its exit may still be to
 * come.
 */
const Ultimos = ({ turnos }: { turnos: readonly Turno[] }) =>
  turnos.length ? (
    <ListaVirtual
      etiqueta="Últimas checadas"
      elementos={turnos}
      clave={({ entrada }) => entrada.idUuid}
      nombre={nombreDeTurno}
      alto={FILA}
      separacion={0}
      altoMaximo="60dvh"
      alAbrir={leerTurno}
      dibujar={turno => <FilaTurno turno={turno} />}
    />
  ) : (
    <p>Sin checadas todavía.</p>
  )

const TITULO = { titulo: 'Registro de jornada', icono: 'how_to_reg_outlined' }

/** The time clock on the counter. */
export default observer(function PantallaJornada() {
  const reloj = buscar('RelojChecador')
  const { empleados, checadas, plantilla } = reloj
  // Both are needed: punches without employees would show shifts with no names, and employees
  // without punches would all seem absent.
  const leido = empleados.cargada && checadas.cargada
  const estado = mientrasSeLeen(empleados, checadas)
  // The error page appears only if there is nothing to show. Once both lists have been read, a
  // later failure leaves them on the screen.
  if (!leido && estado === 'ilegible') return <PaginaSinRegistro {...TITULO} estado={estado} />
  // It stands on the counter day and night.
  const momento = ahora()
  const { turnos } = reloj
  // Sorting comes before cutting, or the forty kept might not be the latest.
  const ultimos = porUltimaChecada(turnos).slice(0, ULTIMOS)
  // Looks only at the shifts listed below, so the warning goes once the last one concerned drops
  // off the list. Exactly 10 minutes is still accepted.
  const conRelojMalo = ultimos.some(turno => minutosDesfase(turno) > 10)
  // With no staff yet these actions are left out, as the empty card in the first column already
  // offers to add somebody.
  const acciones =
    perfilActual().administraUsuarios && plantilla.length
      ? [
          {
            icono: 'schedule',
            etiqueta: 'Horas trabajadas',
            alPresionar: () => abrirRuta('/horas-trabajadas'),
          },
          { icono: 'person_add_outlined', etiqueta: 'Alta de empleado', alPresionar: agregarEmpleado },
        ]
      : []
  // Somebody may have come in at another till.
  const actualizar = accionActualizar('Registro de jornada')
  // The headings stand from the start and only the lists are replaced by skeletons, so the page
  // keeps its shape while reading.
  return (
    <PaginaColumnas
      {...TITULO}
      acciones={[...acciones, actualizar]}
      columna1={
        <Seccion titulo="Checar" icono="touch_app" subtitulo="Toca tu nombre y escribe tu PIN.">
          {leido ? <Empleados turnos={turnos} momento={momento} /> : <ListaEsqueleto />}
        </Seccion>
      }
      columna2={
        <Seccion
          titulo="Últimas checadas"
          icono="history"
          subtitulo={
            conRelojMalo ? 'El reloj de un equipo no coincide con el de la nube: revísalo.' : undefined
          }
        >
          {leido ? <Ultimos turnos={ultimos} /> : <ListaEsqueleto />}
        </Seccion>
      }
    />
  )
})
