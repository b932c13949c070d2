/*
 * Builds the single form that creates and edits both tasks and series. Its start values come from
 * the given series, the given task or a new task, in that order. The field cuando then decides
 * what is saved: "repetir" writes a series and has its due tasks made, while the other choices
 * write one task with a fixed day. Saving returns the stored record, or undefined when the user
 * declines to reopen a settled task.
 */
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { sumarDias } from '#data/database/tiempo'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { Formulario } from '#ui/forms/Formulario'
import { contar } from '#ui/lists/NombreRegistros'
import { fechaIso } from '#ui/text/formato'
import { enColumnas, lugarDe } from '../ListaCitas'
import {
  diasDe,
  hacerTareasDeSeries,
  haTerminado,
  obtenerSeriesTareas,
  type SerieTareas,
} from '../ListaSeriesTareas'
import { momentoDe, obtenerListaTareas, type Tarea } from '../ListaTareas'

export interface OpcionesTarea {
  tarea?: Tarea
  serie?: SerieTareas
  /** What is already known of a new one. */
  nueva?: Partial<Tarea>
}

export type Cuando = 'hoy' | 'manana' | 'fecha' | 'repetir'

/**
 * Uses local time and pads both parts: five past seven gives "07:05".
 */
const horaHHMM = (momento: Date) =>
  `${String(momento.getHours()).padStart(2, '0')}:${String(momento.getMinutes()).padStart(2, '0')}`

/** From today on, the first of these days of the week. */
function primerDia(dias: readonly number[]): Date {
  const hoy = new Date()
  // Days run from 1 to 7 with Sunday as 7, while getDay gives Sunday as 0; the remainder makes
  // both agree. On a Wednesday (3) with days 1 and 5 the distances are 5 and 2, so Friday is
  // returned. The list must not be empty, or the minimum would be Infinity.
  return sumarDias(hoy, Math.min(...dias.map(dia => (dia + 7 - hoy.getDay()) % 7)))
}

/** How often it has made its task, for who sets how often it will. */
export const yaHechas = ({ hechas }: SerieTareas): string => `Ya se creó ${contar(hechas, ['vez', 'veces'])}`

export function nuevoFormularioTarea({ tarea, serie, nueva = {} }: OpcionesTarea) {
  const [tareas, series] = [obtenerListaTareas(), obtenerSeriesTareas()]
  const { yo } = obtenerListaUsuarios()
  // A new task belongs to the current user unless nueva says otherwise, as it is spread last. When
  // a series is edited this blank task still supplies the sheet and the date field.
  const vista = tarea ?? tareas.nuevo({ persona: yo, creador: yo, ...nueva })
  const de = serie ?? vista
  // Serves the start values only; saving reads the clock again.
  const ahora = new Date()
  const hoy = fechaIso(ahora)
  return new Formulario(
    {
      titulo: de.titulo,
      descripcion: de.descripcion,
      persona: de.persona,
      cuando: (serie ? 'repetir' : tarea || nueva.dia ? 'fecha' : 'hoy') as Cuando,
      fecha: momentoDe(vista) ?? sumarDias(ahora, tarea ? 0 : 2),
      hora: serie || tarea ? (momentoDe({ dia: hoy, hora: de.hora }) ?? ahora) : ahora,
      dias: serie ? diasDe(serie) : [ahora.getDay() || 7],
      limite: serie?.limite ?? 'INDEFINIDO',
      veces: String(serie?.veces || (serie?.hechas ?? 0) + 8),
      fin: momentoDe({ dia: serie?.fin ?? '', hora: '' }) ?? sumarDias(ahora, 30),
      hoja: vista.hoja,
      lugar: lugarDe(de),
    },
    {
      campos: { titulo: { etiqueta: 'Título', obligatorio: 'El título es obligatorio' } },
      revisar: ({ cuando, dias, limite, veces, fin }) => {
        // The remaining checks concern repetition alone; a single task has none here beyond its
        // required title.
        if (cuando !== 'repetir') return undefined
        // Has to come before the date check, as primerDia can't work without days.
        if (!dias.length) return { campo: 'dias', mensaje: 'Elige al menos un día para repetir' }
        // One that has made tasks may end now.
        if (limite === 'FECHA' && !serie?.hechas && fechaIso(fin) < fechaIso(primerDia(dias)))
          return { campo: 'fin', mensaje: 'No cae ningún día elegido antes de esta fecha' }
        if (limite !== 'REPETICIONES') return undefined
        // Whole numbers from 1 on, leading zeros allowed: "08" passes, while "0", "-1" and "2.5"
        // don't.
        if (!/^0*[1-9]\d*$/.test(veces.trim()))
          return { campo: 'veces', mensaje: 'Indica cuántas veces se repite (mín. 1)' }
        // It would end at once, and nobody would be told.
        return serie && Number(veces) <= serie.hechas && Number(veces) !== serie.veces
          ? { campo: 'veces', mensaje: `${yaHechas(serie)}: escribe un número mayor` }
          : undefined
      },
      guardar: async (datos, identidad): Promise<Tarea | SerieTareas | undefined> => {
        const { titulo, descripcion, persona, cuando, limite, hoja } = datos
        // Its form may have been open since yesterday.
        const ahora = new Date()
        const comun = {
          titulo,
          descripcion: descripcion.trim(),
          persona,
          hora: horaHHMM(datos.hora),
          ...enColumnas(datos.lugar),
        }
        if (cuando === 'repetir') {
          // Sorted, so that ticking the same days in another order doesn't count as a change
          // below: 5 and 1 give "1,5".
          const dias = datos.dias.toSorted().join(',')
          // Stored as ultima, it makes the series resume today. It only moves forward: on 10 March
          // an ultima of 2 March becomes 9 March, while one of 10 March stays, so today's task
          // isn't made twice.
          const ayer = fechaIso(sumarDias(ahora, -1))
          // What has other days, had ended or was a former colleague's begins today: nobody is late with what he hadn't to do.
          const empieza =
            serie &&
            (diasDe(serie).join() !== dias ||
              haTerminado(serie, ahora) ||
              obtenerListaUsuarios().seFue(serie.persona))
          // A limit that isn't in use is stored neutral, veces as 0 and fin as empty, so no
          // leftover of an earlier choice remains.
          const guardada = await series.guardar(
            {
              ...(serie ?? series.nuevo({ idUuid: identidad, inicio: fechaIso(ahora), creador: yo })),
              ...comun,
              ...(empieza && serie.ultima < ayer && { ultima: ayer }),
              dias,
              limite,
              veces: limite === 'REPETICIONES' ? Number(datos.veces) : 0,
              fin: limite === 'FECHA' ? fechaIso(datos.fin) : '',
            },
            serie,
          )
          // Runs after the save, so that a series due today has its task at once instead of
          // waiting for the next start or day.
          await hacerTareasDeSeries()
          return guardada
        }
        const dia = fechaIso({ hoy: ahora, manana: sumarDias(ahora, 1), fecha: datos.fecha }[cuando])
        // A settled task reopens only when its day changes: correcting the title leaves it
        // settled, moving it from the 10th to the 11th asks first.
        const seReabre = tarea !== undefined && tarea.estado !== 'PENDIENTE' && tarea.dia !== dia
        if (
          seReabre &&
          !(await confirmarSiNo(
            'Reprogramar tarea',
            'Esta tarea ya se liquidó. Al cambiar la fecha se reabrirá como pendiente. ¿Continuar?',
            { si: 'Sí, reprogramar' },
          ))
        )
          return undefined
        // The form's values override those of vista, and an existing task keeps its UUID.
        // Reopening also clears completadaEn, so the task no longer shows a settling date.
        return tareas.guardar(
          {
            ...vista,
            ...comun,
            ...(seReabre && { estado: 'PENDIENTE', completadaEn: undefined }),
            idUuid: tarea?.idUuid ?? identidad,
            dia,
            hoja,
          },
          tarea,
        )
      },
    },
  )
}

export type FormularioDeTarea = ReturnType<typeof nuevoFormularioTarea>
