/*
 * Shows one task in a modal, with its notes, its linked work sheet and the buttons that move or
 * finish it. Body and buttons are rendered apart and get only the id, so each looks the task up
 * again and follows changes to it, even its deletion. They share one `NotaEnCurso`, the draft of a
 * note. Moving or finishing goes through `yCerrar`, which waits for the outcome, saves the draft
 * and then closes the modal.
 */
import { observer } from 'mobx-react-lite'
import { folioDeUuid } from '#data/database/ids'
import { seLeOfrece } from '#nav/routes/lugares'
import { useEsperarAMedias } from '#nav/routes/pagina'
import { mostrarModalConAcciones } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { FilaLista } from '#ui/lists/FilaLista'
import { abrirComoLlegar, hayComoLlegar } from '#ui/maps/comoLlegar'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { formatearFechaHora } from '#ui/text/formato'
import { esParaMi, nombreEncargado, veEquipo } from '../exigirSuyo'
import { lugarDe } from '../ListaCitas'
import { clienteDeHoja, obtenerListaHojas, tituloDeHoja } from '../ListaHojas'
import { obtenerListaTareas, puedeCambiarTarea, puedeCambiarTareas, type Tarea } from '../ListaTareas'
import {
  desvincularHoja,
  liquidar,
  NotaEnCurso,
  pasarTarea,
  puedeLiquidar,
  reprogramar,
  vincularHoja,
} from './accionesTarea'
import { abrirFormularioTarea } from './FormularioTarea'
import { cuandoTexto } from './textosTarea'

/**
 * The draft lives in `nota`, outside the component, so that `yCerrar` can save it as well.
 * `escribir` and `guardar` are handed over without their object and must keep their own `this`. A
 * draft of mere spaces leaves the button disabled.
 */
const Notas = observer(({ tarea, nota }: { tarea: Tarea; nota: NotaEnCurso }) => (
  <Seccion titulo="Notas" icono="notes">
    {tarea.notas.length === 0 && <small>Sin notas aún</small>}
    {tarea.notas.map(({ id, texto, nombre, creadaEn }) => (
      <FilaLista key={id} titulo={texto} datos={[nombre, formatearFechaHora(creadaEn)]} completa />
    ))}
    <CampoTexto etiqueta="Agregar nota" lineas={2} valor={nota.texto} alCambiar={nota.escribir} />
    <div>
      <Boton
        etiqueta="Guardar nota"
        icono="add_comment"
        deshabilitado={!nota.texto.trim()}
        alPresionar={nota.guardar}
      />
    </div>
  </Seccion>
))

/**
 * Opening the sheet and changing the link hang on separate rights: somebody may change the link of
 * his task and yet be unable to open a colleague's sheet. Where `abrir` is undefined, both the tap
 * on the row and its button fall away.
 */
const HojaDeTarea = observer(({ tarea }: { tarea: Tarea }) => {
  const hojas = obtenerListaHojas()
  // Can be undefined although `tarea.hoja` is set, when the list does not have that sheet. The row
  // then offers to link one instead of to change or unlink it.
  const suya = tarea.hoja ? hojas.porUuid(tarea.hoja) : undefined
  // From a reminder it may be open before them.
  const sinHoja = tarea.hoja && !hojas.cargada ? 'Cargando…' : 'Sin hoja vinculada'
  // A colleague's opens only for who sees them all.
  const abrir =
    suya && (esParaMi(suya.persona) || veEquipo('pag.crm.hojas.equipo'))
      ? () => abrirRegistro('/crm-servicio-detalle', suya)
      : undefined
  const cambia = puedeCambiarTarea(tarea)
  return (
    <FilaLista
      icono="assignment_outlined"
      titulo={suya ? `Hoja #${folioDeUuid(suya.idUuid)}: ${tituloDeHoja(suya)}` : sinHoja}
      datos={suya && [clienteDeHoja(suya)]}
      alTocar={abrir}
      botonesFijos
      botones={[
        abrir && { icono: 'open_in_new', etiqueta: 'Abrir hoja', alPresionar: abrir },
        cambia && {
          icono: suya ? 'swap_horiz' : 'link',
          etiqueta: suya ? 'Cambiar hoja' : 'Vincular hoja',
          alPresionar: () => vincularHoja(tarea),
        },
        cambia &&
          suya && {
            icono: 'link_off',
            etiqueta: 'Desvincular hoja',
            alPresionar: () => desvincularHoja(tarea),
          },
      ]}
      completa
    />
  )
})

/**
 * `nota` has to be the same object for body and buttons, or a button would save a different draft
 * from the one being typed.
 */
interface PropsDetalle {
  id: string
  nota: NotaEnCurso
  cerrar: () => void
}

/** With what was done it is over, and so is the note that somebody wrote meanwhile. */
async function yCerrar(hacer: Promise<boolean>, { nota, cerrar }: PropsDetalle) {
  // False means that the change did not take place, so the modal stays open with the draft
  // untouched. A rejected promise ends here too, before anything is saved or closed.
  if (!(await hacer)) return
  // Awaited before `cerrar`, so that saving is over when the modal comes to its own `alCerrar`,
  // which is `nota.preguntar`. It is called even when nobody wrote a note, so `guardar` has to
  // cope with an empty text.
  await nota.guardar()
  cerrar()
}

/** To another day, or among those that are done. */
const sePasa = (tarea: Tarea) => tarea.estado === 'PENDIENTE' && puedeCambiarTarea(tarea)

const Detalle = observer((props: PropsDetalle) => {
  const { id, nota } = props
  const tarea = obtenerListaTareas().porUuid(id)
  // Hooks must run in the same order on every render, so this one stands before the early return
  // and allows for a task that is gone.
  useEsperarAMedias(nota.texto.trim() !== '', `Nota · ${tarea?.titulo ?? 'Tarea'}`)
  if (!tarea) return <p>Esta tarea ya no existe: se eliminó mientras la veías.</p>
  const { persona, descripcion } = tarea
  const lugar = lugarDe(tarea)
  const cuando = cuandoTexto(tarea)
  // Undefined for a finished task or one that the user may not change; the row then loses both its
  // tap and the hint about it.
  const mover = sePasa(tarea) ? () => yCerrar(reprogramar(tarea), props) : undefined
  return (
    <div style={{ display: 'grid', gap: 12 }}>
      <Seccion titulo="Tarea" icono="checklist_rtl_outlined">
        <FilaLista
          icono="schedule"
          titulo={cuando ? `Programada: ${cuando}` : 'Sin fecha'}
          datos={[`Asignado: ${nombreEncargado(persona)}`, mover && 'Toca para cambiar fecha y hora']}
          alTocar={mover}
          completa
        />
        {descripcion && <p style={{ margin: 0, whiteSpace: 'pre-wrap' }}>{descripcion}</p>}
        {lugar && hayComoLlegar() && (
          <div>
            <Boton
              etiqueta="Abrir en Maps"
              icono="directions_outlined"
              alPresionar={() => abrirComoLlegar(lugar, 'Tarea')}
            />
          </div>
        )}
        {seLeOfrece('/crm-servicio-detalle') && <HojaDeTarea tarea={tarea} />}
      </Seccion>
      <Notas tarea={tarea} nota={nota} />
    </div>
  )
})

const Botones = observer((props: PropsDetalle) => {
  const { id, cerrar } = props
  const tarea = obtenerListaTareas().porUuid(id)
  // A task that is gone, finished or not the user's to change leaves nothing but closing. This
  // button calls `cerrar` directly, without saving the draft, which leaves it to the modal's
  // `alCerrar`. Finishing needs `puedeLiquidar` besides, so the other three buttons can appear
  // without it.
  if (!tarea || !sePasa(tarea)) return <Boton etiqueta="Cerrar" alPresionar={cerrar} />
  return (
    <>
      <Boton
        etiqueta="Pendiente (hoy)"
        variante="texto"
        alPresionar={() => yCerrar(pasarTarea(tarea, 'hoy'), props)}
      />
      <Boton
        etiqueta="Para mañana"
        variante="texto"
        alPresionar={() => yCerrar(pasarTarea(tarea, 'manana'), props)}
      />
      <Boton etiqueta="Fecha / hora" alPresionar={() => yCerrar(reprogramar(tarea), props)} />
      {puedeLiquidar() && (
        <Boton
          etiqueta="Liquidar"
          icono="check"
          variante="relleno"
          alPresionar={() => yCerrar(liquidar(tarea), props)}
        />
      )}
    </>
  )
})

/** One task with its notes, and all that is done with it from day to day. */
export function abrirDetalleTarea({ idUuid, titulo }: Tarea): Promise<void> {
  // Made once for each opening and not inside a component, so rendering again does not lose what
  // was typed.
  const nota = new NotaEnCurso(idUuid)
  // The title is a function so that it follows a renamed task; the title from the opening serves
  // once the task is gone.
  return mostrarModalConAcciones<void>(
    () => obtenerListaTareas().porUuid(idUuid)?.titulo ?? titulo,
    cerrar => <Detalle id={idUuid} nota={nota} cerrar={() => cerrar()} />,
    cerrar => <Botones id={idUuid} nota={nota} cerrar={() => cerrar()} />,
    {
      icono: 'checklist_rtl_outlined',
      alCerrar: nota.preguntar,
      // Looks the task up anew, so that the form gets its present state and not the one from the
      // opening. Unlike the buttons below, editing does not ask whether the task is still pending.
      acciones: () => {
        const tarea = obtenerListaTareas().porUuid(idUuid)
        return [
          tarea &&
            puedeCambiarTareas() &&
            puedeCambiarTarea(tarea) && {
              icono: 'edit_outlined',
              etiqueta: 'Editar tarea',
              // Does not go through `yCerrar`: the detail stays open under the form, with its
              // draft.
              alPresionar: () => abrirFormularioTarea({ tarea }),
            },
        ]
      },
    },
  )
}
