/*
 * Draws the tasks page: tabs over the filtered lists of ControladorTareas, with recurring series
 * below the scheduled tasks and, for those who may see the team, below the team's. A row opens the
 * task's detail, or the debts page if it stands for a debt. Creating goes through the form, asks
 * the controller on which tab the result belongs, writes that tab into the entry's query and then
 * marks the new row. A notice that leads here opens its task once the list has loaded.
 */
import { observer } from 'mobx-react-lite'
import { type RefObject, useRef } from 'react'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { abrirRuta } from '#nav/routes/navegador'
import { useControlador, useEntrada } from '#nav/routes/pagina'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { hoy } from '#ui/hoy'
import { AreaLista } from '#ui/lists/AreaLista'
import { FilaLista } from '#ui/lists/FilaLista'
import type { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import { leerFila } from '#ui/lists/leerFila'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { mostrarHecho, mostrarNuevo } from '#ui/lists/mostrarNuevo'
import { contar } from '#ui/lists/NombreRegistros'
import { PanelLista } from '#ui/lists/PanelLista'
import { Pestanas } from '#ui/pages/Pestanas'
import { Seccion } from '#ui/pages/Seccion'
import { formatearHora } from '#ui/text/formato'
import { esParaMi, nombreEncargado, veEquipo } from '../exigirSuyo'
import { haTerminado, type SerieTareas } from '../ListaSeriesTareas'
import { momentoDe, obtenerListaTareas, puedeCambiarTareas } from '../ListaTareas'
import { useDeAviso } from '../useDeAviso'
import { desactivarSerie, liquidar, puedeCrearTareas, puedeLiquidar } from './accionesTarea'
import { ControladorTareas, PESTANAS_TAREAS, type Pendiente } from './ControladorTareas'
import { abrirDetalleTarea } from './DetalleTarea'
import { abrirFormularioTarea } from './FormularioTarea'
import { datosTarea, diasTexto, diaTexto, estadoTarea, horaTexto, limiteTexto } from './textosTarea'

/**
 * A row may stand for a debt instead of a task; its idUuid then goes to the debts page as the id,
 * as there is no task detail to open.
 */
const abrir = (tarea: Pendiente) =>
  tarea.deuda ? abrirRuta('/deudas/cinta', { consulta: { id: tarea.idUuid } }) : abrirDetalleTarea(tarea)

const FilaTarea = observer(({ tarea, conPersona }: { tarea: Pendiente; conPersona?: boolean }) => {
  const { titulo, persona, deuda } = tarea
  const pendiente = tarea.estado === 'PENDIENTE'
  const { estado, tono } = estadoTarea(tarea)
  const hora = horaTexto(tarea)
  // The hour takes the place of the state only for a pending task that isn't late. One due today
  // at 09:00 shows 09:00 there; once its day is over it shows "Atrasada", and the hour moves to
  // the line of details.
  const conHora = tono === 'normal' && hora !== ''
  return (
    <FilaLista
      icono={deuda ? 'payments_outlined' : pendiente ? 'pending_actions' : 'task_alt'}
      titulo={titulo}
      datos={[!conHora && hora, conPersona && nombreEncargado(persona), ...datosTarea(tarea)]}
      cifra={diaTexto(tarea)}
      estado={deuda ? 'Deuda' : conHora ? hora : estado}
      tono={tono}
      botonesFijos
      botones={[
        pendiente &&
          !deuda &&
          puedeLiquidar() && {
            icono: 'check_circle_outlined',
            etiqueta: 'Liquidar',
            // liquidar asks for confirmation and checks the permission again, so the button needs
            // no dialog of its own.
            alPresionar: () => liquidar(tarea),
          },
      ]}
    />
  )
})

const SIN_TAREAS = {
  titulo: 'Sin tareas por ahora',
  mensaje: 'Las tareas pendientes y seguimientos aparecerán aquí.',
}
const SIN_PROGRAMAR = {
  titulo: 'Sin tareas programadas ni series activas',
  mensaje: 'Programa recordatorios o series recurrentes para tu equipo.',
}

interface PropsTareas {
  lista: ListaFiltrada<Pendiente>
  /**
   * Adds the name of the person in charge to each row; only the team tab sets it.
   */
  conPersona?: boolean
  vacio: () => typeof SIN_TAREAS
  alCrear: () => unknown
  refLista: RefObject<ManejoLista | null>
}

/**
 * The button of the empty state appears only with the permission to create; without it the spread
 * adds nothing and just the text remains.
 */
const Tareas = observer(({ lista, conPersona, vacio, alCrear, refLista }: PropsTareas) => (
  <PanelLista
    lista={lista}
    refLista={refLista}
    registros={['tarea', 'tareas']}
    pista="Buscar por título, notas o persona"
    nombre={({ titulo }) => titulo}
    completas
    dibujar={tarea => <FilaTarea tarea={tarea} conPersona={conPersona} />}
    alAbrir={abrir}
    vacio={{
      icono: 'checklist',
      ...vacio(),
      ...(puedeCrearTareas() && { textoBoton: 'Nueva tarea', alPulsar: alCrear }),
    }}
  />
))

/**
 * A series may have no title; the row and the read-only view share this substitute.
 */
const tituloDe = ({ titulo }: SerieTareas) => titulo || 'Serie recurrente'

/**
 * A series whose person has left the team counts as paused, unless it has ended: "Terminada" wins
 * over "En pausa".
 */
const enPausa = (serie: SerieTareas) =>
  !haTerminado(serie, hoy()) && obtenerListaUsuarios().seFue(serie.persona)

/**
 * For a paused series the advice to assign it to somebody else replaces the limit, so the two are
 * never shown together.
 */
const datosDe = (serie: SerieTareas) => [
  serie.persona ? obtenerListaUsuarios().nombreDe(serie.persona) : 'Sin asignar',
  enPausa(serie) ? 'Ya no está en el equipo: asígnala a alguien más' : limiteTexto(serie),
  serie.descripcion,
]

const FilaSerie = observer(({ serie }: { serie: SerieTareas }) => {
  const pausada = enPausa(serie)
  // Only the hour matters; the date is there because momentoDe builds a moment from a day and an
  // hour, and it is never shown.
  const aLas = formatearHora(momentoDe({ dia: '2000-01-01', hora: serie.hora }))
  return (
    <FilaLista
      icono="repeat"
      titulo={tituloDe(serie)}
      datos={datosDe(serie)}
      cifra={diasTexto(serie)}
      estado={haTerminado(serie, hoy()) ? 'Terminada' : pausada ? 'En pausa' : aLas}
      tono={pausada ? 'aviso' : undefined}
      menu={[
        puedeCambiarTareas() && {
          icono: 'event_busy_outlined',
          etiqueta: 'Desactivar serie',
          alPresionar: () => desactivarSerie(serie),
        },
      ]}
      // How often it still comes stands at the end.
      completa
    />
  )
})

/**
 * Without the permission to change tasks, the series' texts are shown for reading instead of its
 * form.
 */
const abrirSerie = (serie: SerieTareas) =>
  puedeCambiarTareas() ? abrirFormularioTarea({ serie }) : leerFila(tituloDe(serie), datosDe(serie))

interface PropsSeries {
  titulo: string
  /**
   * A function rather than an array, so that the list is read inside Series, whose observer then
   * follows its changes.
   */
  leer: () => readonly SerieTareas[]
  /** Nothing stands over them. */
  solas?: boolean
  refLista?: RefObject<ManejoLista | null>
}

/**
 * With no series the whole section is left out, heading included. Standing alone it may grow to
 * 65dvh; under a task list it stops at 280 and scrolls.
 */
const Series = observer(({ titulo, leer, solas, refLista }: PropsSeries) => {
  const series = leer()
  return series.length ? (
    <Seccion titulo={titulo} icono="repeat" accesorio={contar(series.length, ['serie', 'series'])}>
      <ListaVirtual
        ref={refLista}
        etiqueta={titulo}
        elementos={series}
        clave={({ idUuid }) => idUuid}
        nombre={({ titulo: nombre }) => nombre}
        alto={54}
        medir
        altoMaximo={solas ? '65dvh' : 280}
        dibujar={serie => <FilaSerie serie={serie} />}
        alAbrir={abrirSerie}
      />
    </Seccion>
  ) : null
})

/**
 * The page may be opened from a notice before the tasks have loaded, and looking the task up then
 * would miss it. A task that doesn't exist and one the user may not see end in the same message.
 */
async function abrirDeAviso(id: string) {
  const lista = obtenerListaTareas()
  await lista.carga
  const tarea = lista.porUuid(id)
  if (tarea && (esParaMi(tarea.persona) || veEquipo('pag.tareas.equipo'))) return abrirDetalleTarea(tarea)
  await mostrarAviso('Tareas', 'No se encontró la tarea del aviso')
}

/** What is to be done: today, later, by whom, and what comes again. */
export default observer(function PantallaTareas() {
  const de = useControlador('ControladorTareas', () => new ControladorTareas())
  const entrada = useEntrada()
  useDeAviso(abrirDeAviso)
  // Tasks and series are separate lists with a handle each; crear marks its result through the one
  // that fits.
  const filas = useRef<ManejoLista>(null)
  const series = useRef<ManejoLista>(null)
  const crear = async () => {
    const hecha = await abrirFormularioTarea()
    // The form was left without a result, so tab and lists stay as they are.
    if (!hecha) return
    // A missing or unknown tab in the query counts as "hoy", the first one.
    const abierta = PESTANAS_TAREAS.find(una => una === entrada.consulta.pestana) ?? 'hoy'
    const pestana = de.pestanaDe(hecha, abierta)
    // The tab is set before the row is marked, so that the marking concerns the list the user is
    // being taken to. The rest of the query is kept.
    entrada.fijarDestino({ ...entrada.consulta, pestana }, entrada.argumentos)
    // The form returns a task or a series; only a series has dias, which tells them apart.
    if ('dias' in hecha) mostrarNuevo(hecha.idUuid, series)
    else mostrarHecho(hecha, de[pestana], filas)
  }
  const alta = { etiqueta: 'Nueva tarea', alPresionar: crear }
  const crea = puedeCrearTareas()
  // A hook has to run on every render, so without the permission it gets an empty list instead of
  // being skipped.
  useAtajos(10, crea ? [{ tecla: 'F4', etiqueta: alta.etiqueta, accion: alta.alPresionar }] : [], {
    titulo: 'Tareas',
  })
  /** Who has only series to see isn't told that there is nothing. */
  const soloSeries = () => {
    // While loading, after a failure or with a filter set, the task list stays, as it has
    // something of its own to show. A search without hits, for example, must not make the search
    // field vanish.
    const { cargando, falla, filtrada, visibles } = de.programados
    return !cargando && !falla && !filtrada && !visibles.length && de.series.length > 0
  }
  const pestana = (clave: string, etiqueta: string, lista: ListaFiltrada<Pendiente>, conPersona = false) => ({
    clave,
    etiqueta,
    // The key decides what joins the task list: "programados" adds the series, and hides the tasks
    // when there are only series; "equipo" adds the series of people who are gone.
    contenido: () => (
      <AreaLista>
        {!(clave === 'programados' && soloSeries()) && (
          <Tareas
            lista={lista}
            refLista={filas}
            conPersona={conPersona}
            alCrear={crear}
            vacio={() => (clave === 'programados' ? SIN_PROGRAMAR : SIN_TAREAS)}
          />
        )}
        {clave === 'programados' && (
          <Series titulo="Series recurrentes" leer={() => de.series} solas={soloSeries()} refLista={series} />
        )}
        {clave === 'equipo' && <Series titulo="Series de quien ya no está" leer={() => de.seriesSinDueno} />}
      </AreaLista>
    ),
  })
  return (
    <Pestanas
      titulo="Tareas"
      icono="checklist_rtl_outlined"
      acciones={[crea && { icono: 'add', estilo: 'principal', ...alta }]}
      pestanas={[
        pestana('hoy', 'Hoy', de.hoy),
        pestana('pendientes', 'Pendientes', de.pendientes),
        pestana('programados', 'Programados', de.programados),
        pestana('historial', 'Historial', de.historial),
        veEquipo('pag.tareas.equipo') && pestana('equipo', 'Equipo', de.equipo, true),
      ]}
    />
  )
})
