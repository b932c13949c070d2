/*
 * Shows the appointments in three tabs: a calendar with the chosen day beside it, those still to
 * come, and those that are over. One ControladorAgenda is shared by all three and holds the chosen
 * day, whose agenda is shown and which appointment is marked; the components read it as observers
 * and redraw when it changes. Forms are opened through abrirCita, which hands what was saved back
 * to the controller, so that the agenda moves to it. Adding from the header, by key or from the
 * empty list of pending ones also leads to that list and shows the new row.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type RefObject, useRef } from 'react'
import { CampoPersona } from '#business/person/CampoPersona'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador, useEntrada } from '#nav/routes/pagina'
import { AreaLista } from '#ui/lists/AreaLista'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import type { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { mostrarNuevo } from '#ui/lists/mostrarNuevo'
import { contar } from '#ui/lists/NombreRegistros'
import { PanelLista } from '#ui/lists/PanelLista'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { Pestanas } from '#ui/pages/Pestanas'
import { Seccion } from '#ui/pages/Seccion'
import { ANCHO_PAGINA, usePantallaAngosta } from '#ui/pantalla'
import { fechaConAnio, fechaConDia, fechaIso } from '#ui/text/formato'
import { nombreEncargado } from '../exigirSuyo'
import { type Cita, contactoDe } from '../ListaCitas'
import { abrirDetalleTarea } from '../tasks/DetalleTarea'
import { estadoTarea, horaTexto } from '../tasks/textosTarea'
import { useDeAviso } from '../useDeAviso'
import { Calendario } from './Calendario'
import { ControladorAgenda } from './ControladorAgenda'
import { FilaCita } from './FilaCita'
import { abrirFormularioCita } from './FormularioCita'
import type { OpcionesCita } from './nuevoFormularioCita'

/**
 * Width in pixels of the calendar's column on a wide screen; below ANCHO_PAGINA the grid has one
 * column and the day stands under the calendar.
 */
const ANCHO_CALENDARIO = 420

/**
 * Scrolls by itself: minHeight 0 lets it become lower than its content, without which overflowY
 * would have nothing to scroll. In the same way minmax(0, 1fr) lets the column of the day become
 * narrower than a long title.
 */
const Dia = styled('main')({
  display: 'grid',
  alignContent: 'start',
  gap: 12,
  flex: '1 1 0',
  minHeight: 0,
  overflowY: 'auto',
  padding: '12px 10px',
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    gridTemplateColumns: `${ANCHO_CALENDARIO}px minmax(0, 1fr)`,
    alignItems: 'start',
    padding: '12px 16px',
  },
})

/**
 * Opens the form and, once something was saved, shows it in the agenda. It gives undefined when
 * the form ends without a saved appointment, and then the controller stays as it was.
 */
async function abrirCita(de: ControladorAgenda, opciones: OpcionesCita): Promise<Cita | undefined> {
  const guardada = await abrirFormularioCita(opciones)
  if (!guardada) return
  de.verCita(guardada)
  // Only a new one is listed. This lets one for tomorrow show in a pending list that is limited to
  // today; one that was edited is told apart by opciones.cita and leaves the list's filter in
  // charge.
  if (!opciones.cita) de.listar(guardada)
  return guardada
}

/**
 * Reads de.nueva when it is called, so the form starts from the day and the person that are shown
 * at that moment.
 */
const nueva = (de: ControladorAgenda) => abrirCita(de, { nueva: de.nueva })

/** Whose agenda is shown, for who may see that of others; among the filters of a list it looks like them. */
const DeQuien = observer(({ de, entreFiltros }: { de: ControladorAgenda; entreFiltros?: true }) =>
  de.puedeVerEquipo ? (
    <CampoPersona
      etiqueta={entreFiltros ? '' : 'Agenda de'}
      pista="Agenda de"
      compacto={entreFiltros}
      icono="groups"
      todos="Todos"
      mio="Mi agenda"
      valor={de.quien}
      alCambiar={quien => {
        // An empty value means everybody. The rows then say whose each one is, since their
        // conPersona is the negation of de.quien.
        de.quien = quien
      }}
    />
  ) : null,
)

/**
 * Lists the appointments of the chosen day and, below them, its tasks. Only the appointments are
 * in ListaVirtual, so the text for an empty list has to take the tasks into account by itself.
 */
const DiaElegido = observer(({ de }: { de: ControladorAgenda }) => {
  // This includes what began the day before and lasts over midnight. One from 23:30 on the 31st
  // that takes 120 minutes is also among those of the 1st, where sinFecha is false because it
  // began on another day.
  const citas = de.deDia(de.dia)
  // These decide what an empty list shows once all is read: nothing if there are tasks, a short
  // line for a past day, and a card with a button from today on. Past is judged by comparing ISO
  // dates as text, which sorts like the dates, so the hour plays no part and today never counts as
  // past.
  const tareas = de.tareasDe(de.dia)
  const editar = (cita: Cita) => abrirCita(de, { cita })
  return (
    <Seccion
      titulo={`Citas del ${fechaConDia(de.dia).replace(',', '')} de ${de.dia.getFullYear()}`}
      icono="event_outlined"
      accesorio={citas.length > 0 && contar(citas.length, ['cita', 'citas'])}
    >
      <ListaVirtual
        etiqueta={`Citas del ${fechaConAnio(de.dia)}`}
        elementos={citas}
        clave={({ idUuid }) => idUuid}
        nombre={({ titulo }) => titulo}
        alto={58}
        medir
        altoMaximo="none"
        dibujar={cita => (
          <FilaCita
            cita={cita}
            senalada={cita.idUuid === de.senalada}
            conPersona={!de.quien}
            sinFecha={fechaIso(cita.inicio) === fechaIso(de.dia)}
            alEditar={editar}
          />
        )}
        alAbrir={editar}
        vacio={
          de.cargada
            ? // A day with tasks isn't free, and a phone shows them without scrolling.
              tareas.length === 0 &&
              (fechaIso(de.dia) < fechaIso(de.ahora) ? (
                <small>Sin citas este día</small>
              ) : (
                <TarjetaEstadoVacio
                  icono="event_note_outlined"
                  titulo="Sin citas este día"
                  mensaje="Agenda una llamada, visita o seguimiento para esta fecha."
                  textoBoton="Nueva cita"
                  alPulsar={() => nueva(de)}
                />
              ))
            : de.pendientes.cargando && <ListaEsqueleto />
        }
      />
      {tareas.map(tarea => (
        <FilaLista
          key={tarea.idUuid}
          icono={tarea.estado === 'PENDIENTE' ? 'checklist_rtl_outlined' : 'task_alt'}
          titulo={tarea.titulo}
          datos={['Tarea', !de.quien && nombreEncargado(tarea.persona)]}
          cifra={horaTexto(tarea)}
          {...estadoTarea(tarea)}
          alTocar={() => abrirDetalleTarea(tarea)}
          botonesFijos
          botones={[
            {
              icono: 'open_in_new',
              etiqueta: `Ver tarea ${tarea.titulo}`,
              alPresionar: () => abrirDetalleTarea(tarea),
            },
          ]}
          completa
        />
      ))}
    </Seccion>
  )
})

/**
 * What differs between the two lists. The list of what is over has neither refLista nor a button
 * in vacio, because nothing is added to it from here.
 */
interface PropsTabla {
  de: ControladorAgenda
  lista: ListaFiltrada<Cita>
  refLista?: RefObject<ManejoLista | null>
  vacio: { icono: string; titulo: string; mensaje: string; textoBoton?: string; alPulsar?: () => unknown }
}

/**
 * One table serves both lists. It checks puedeVerEquipo although DeQuien does so too, since
 * otherwise an empty div would be left among the filters.
 */
const Citas = observer(({ de, lista, refLista, vacio }: PropsTabla) => {
  const editar = (cita: Cita) => abrirCita(de, { cita })
  return (
    <AreaLista>
      <PanelLista
        lista={lista}
        refLista={refLista}
        registros={['cita', 'citas']}
        pista="Buscar por título, contacto o lugar"
        nombre={cita => `${cita.titulo} ${contactoDe(cita)}`}
        completas
        dibujar={cita => (
          <FilaCita
            cita={cita}
            senalada={cita.idUuid === de.senalada}
            conPersona={!de.quien}
            alEditar={editar}
          />
        )}
        alAbrir={editar}
        controles={
          de.puedeVerEquipo && (
            <div style={{ maxWidth: 240 }}>
              <DeQuien de={de} entreFiltros />
            </div>
          )
        }
        vacio={vacio}
      />
    </AreaLista>
  )
})

/** Appointments: by day, those still to come, and those that are over. */
export default observer(function PantallaAgenda() {
  // A month fills a phone: who opens it there wants to know where to go today.
  const angosta = usePantallaAngosta()
  const de = useControlador('ControladorAgenda', () => new ControladorAgenda(angosta ? 'semana' : 'mes'))
  // The method is passed without its object, so it must stay bound to the controller. It takes the
  // id from a link, either the UUID or its number, then marks that appointment and goes to its
  // day.
  useDeAviso(de.senalar)
  const entrada = useEntrada()
  // Kept here and not in Citas because alta needs it whichever tab is open.
  const pendientes = useRef<ManejoLista>(null)
  // Shared by the header button, F4 and the empty pending list. The card of an empty day calls
  // nueva instead, so that whoever adds there stays on the calendar. If the form is given up,
  // neither the tab nor the list changes.
  const alta = async () => {
    const cita = await nueva(de)
    if (!cita) return
    // Among those that are over it would seem lost.
    if (entrada.consulta.pestana === 'historial')
      entrada.fijarDestino({ ...entrada.consulta, pestana: 'pendientes' }, entrada.argumentos)
    // Comes after the change of tab, and gets the ref rather than its current value, because the
    // pending list may not be mounted yet at this point.
    mostrarNuevo(cita.idUuid, pendientes)
  }
  useAtajos(10, [{ tecla: 'F4', etiqueta: 'Nueva cita', accion: alta }], { titulo: 'Agenda' })
  return (
    <Pestanas
      titulo={de.titulo}
      icono="event_note_outlined"
      acciones={[{ icono: 'add', etiqueta: 'Nueva cita', estilo: 'principal', alPresionar: alta }]}
      pestanas={[
        {
          clave: 'calendario',
          etiqueta: 'Calendario',
          icono: 'calendar_month_outlined',
          contenido: () => (
            <Dia>
              <Seccion titulo="Agenda" icono="calendar_month_outlined">
                <DeQuien de={de} />
                <Calendario de={de} />
              </Seccion>
              <DiaElegido de={de} />
            </Dia>
          ),
        },
        {
          clave: 'pendientes',
          etiqueta: 'Pendientes',
          icono: 'event_available_outlined',
          // The only list that gets the ref, since a new appointment is always shown here.
          contenido: () => (
            <Citas
              de={de}
              lista={de.pendientes}
              refLista={pendientes}
              vacio={{
                icono: 'event_available_outlined',
                titulo: 'Sin citas pendientes',
                mensaje: 'No hay seguimientos pendientes en este filtro.',
                textoBoton: 'Nueva cita',
                alPulsar: alta,
              }}
            />
          ),
        },
        {
          clave: 'historial',
          etiqueta: 'Historial',
          icono: 'history',
          // Offers no button when it is empty: an appointment that is added goes to the pending
          // ones, so this list would stay empty.
          contenido: () => (
            <Citas
              de={de}
              lista={de.historial}
              vacio={{
                icono: 'history',
                titulo: 'Sin historial de citas',
                mensaje: 'Las citas completadas o canceladas aparecerán aquí.',
              }}
            />
          ),
        },
      ]}
    />
  )
})
