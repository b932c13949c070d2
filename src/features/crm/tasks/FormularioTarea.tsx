/*
 * Presents the form that creates or edits a single task or a repeating series. The values live in
 * the form object from `nuevoFormularioTarea`, and the fields read `f.datos` and write through
 * `f.cambiar`. `cuando` steers the page: `fecha` brings up a date field, while `repetir` brings up
 * weekdays and a limit and hides the work sheet. After saving, `hecho` picks the message, which
 * depends on the connection and on what was saved. The caller of `abrirFormularioTarea` gets the
 * saved task or series, or undefined.
 */
import FormHelperText from '@mui/material/FormHelperText'
import { observer } from 'mobx-react-lite'
import { CampoPersona } from '#business/person/CampoPersona'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { inicioDelDia } from '#data/database/tiempo'
import { esperaInternet } from '#data/sync/operaciones'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirEmergente } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { elegirFecha } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { CampoElegido } from '#ui/fields/CampoElegido'
import { CampoFecha } from '#ui/fields/CampoFecha'
import { CampoHora } from '#ui/fields/CampoHora'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { Campos } from '#ui/forms/Campos'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { Seccion } from '#ui/pages/Seccion'
import { DIAS_CORTOS } from '#ui/text/diasSemana'
import { fechaConAnio, formatearHora } from '#ui/text/formato'
import { avisarPorSubir } from '../avisarPorSubir'
import { esParaMi } from '../exigirSuyo'
import { obtenerListaHojas, tituloDeHoja } from '../ListaHojas'
import type { SerieTareas } from '../ListaSeriesTareas'
import type { Tarea } from '../ListaTareas'
import { SeccionDestino } from '../SeccionDestino'
import { elegirHoja } from '../sheets/elegirHoja'
import { desactivarSerie } from './accionesTarea'
import {
  type Cuando,
  type FormularioDeTarea,
  nuevoFormularioTarea,
  type OpcionesTarea,
  yaHechas,
} from './nuevoFormularioTarea'

/**
 * `FormularioTarea` drops `repetir` from these when it edits a task.
 */
const CUANDO: readonly { valor: Cuando; etiqueta: string }[] = [
  { valor: 'hoy', etiqueta: 'Hoy' },
  { valor: 'manana', etiqueta: 'Mañana' },
  { valor: 'fecha', etiqueta: 'Fecha' },
  { valor: 'repetir', etiqueta: 'Repetir' },
]

/**
 * `REPETICIONES` calls for `veces` and `FECHA` for `fin`; `INDEFINIDO` needs no further field. `as
 * const` keeps the values as literal types, which the field `limite` can take.
 */
const LIMITES = [
  { valor: 'INDEFINIDO', etiqueta: 'Indefinido' },
  { valor: 'REPETICIONES', etiqueta: 'N veces' },
  { valor: 'FECHA', etiqueta: 'Hasta' },
] as const

/**
 * Weekdays are stored as their place in `DIAS_CORTOS` plus one, so the first is 1 and the third is
 * 3. They stay in the order of choosing: ticking the third and then the first gives [3, 1], and
 * unticking the third leaves [1]. For a series under way `veces` is the total, including those
 * already made: with 3 made, 8 leaves 5 to come. Clearing the end date is ignored, so the earlier
 * one stays.
 */
const Repeticion = observer(({ f, serie }: { f: FormularioDeTarea; serie?: SerieTareas }) => {
  const { dias, limite } = f.datos
  return (
    <>
      <MarcoDeCampo de={f} campo="dias">
        {({ error }) => (
          <fieldset style={{ display: 'flex', flexWrap: 'wrap', gap: 6, margin: 0, padding: 0, border: 0 }}>
            <legend style={{ marginBottom: 6 }}>Días de la semana</legend>
            {DIAS_CORTOS.map((etiqueta, i) => (
              <FichaFiltro
                key={etiqueta}
                etiqueta={etiqueta}
                activo={dias.includes(i + 1)}
                alCambiar={si => f.cambiar('dias', si ? [...dias, i + 1] : dias.filter(dia => dia !== i + 1))}
              />
            ))}
            {error && (
              <FormHelperText error role="alert" sx={{ flexBasis: '100%' }}>
                {error}
              </FormHelperText>
            )}
          </fieldset>
        )}
      </MarcoDeCampo>
      <SelectorSegmentos
        etiqueta="Límite de repetición"
        conRotulo
        valor={limite}
        opciones={LIMITES}
        alCambiar={valor => f.cambiar('limite', valor)}
      />
      {limite === 'REPETICIONES' && (
        <Campo
          de={f}
          campo="veces"
          etiqueta="Número de repeticiones"
          ayuda={
            serie?.hechas
              ? `${yaHechas(serie)}: termina al llegar a este número`
              : 'Ej. 8 = se crea 8 veces y termina'
          }
          tipo="entero"
        />
      )}
      {limite === 'FECHA' && (
        <MarcoDeCampo de={f} campo="fin">
          {({ alCambiar, ...resto }) => (
            <CampoFecha
              {...resto}
              etiqueta="Fecha límite"
              desde={new Date()}
              alCambiar={dia => dia && alCambiar(dia)}
            />
          )}
        </MarcoDeCampo>
      )}
      <small>Al liquidarla no vuelve a Hoy hasta el próximo día elegido.</small>
    </>
  )
})

/**
 * The form holds only the sheet's `idUuid`, and an empty text stands for no link. The title comes
 * from the list of sheets, so the field looks empty as long as the list does not have that sheet.
 */
const HojaDeTrabajo = observer(({ f }: { f: FormularioDeTarea }) => {
  const { hoja } = f.datos
  const suya = hoja ? obtenerListaHojas().porUuid(hoja) : undefined
  const elegir = async () => {
    const elegida = await elegirHoja('Vincular hoja de trabajo')
    // Leaving the picker without a choice keeps the sheet that was linked before.
    if (elegida) f.cambiar('hoja', elegida.idUuid)
  }
  return (
    <>
      <CampoElegido
        etiqueta="Hoja de trabajo (opcional)"
        pista="Sin vincular"
        icono="assignment_outlined"
        valor={suya ? tituloDeHoja(suya) : ''}
        alElegir={elegir}
      />
      {suya && (
        <div>
          <Boton etiqueta="Sin vincular" variante="texto" alPresionar={() => f.cambiar('hoja', '')} />
        </div>
      )}
    </>
  )
})

/**
 * `cerrar` without a value means that there is nothing saved to hand back.
 */
interface Props extends OpcionesTarea {
  cerrar: (guardada?: Tarea | SerieTareas) => void
}

/**
 * The label for an empty `persona` is passed for a series, and for a task only if it already had
 * nobody; a new task gets none.
 */
const FormularioTarea = observer(({ cerrar, ...opciones }: Props) => {
  // The form object is made from the options by this function and then holds the edits, so what is
  // typed does not go into `tarea` or `serie` themselves.
  const f = useControlador('FormularioTarea', () => nuevoFormularioTarea(opciones))
  const { tarea, serie, nueva } = opciones
  const { cuando, fecha, hora, persona } = f.datos
  // An existing task cannot be turned into a series here. For a series the whole selector is left
  // out further down, so its `cuando` cannot be switched.
  const modos = CUANDO.filter(({ valor }) => !tarea || valor !== 'repetir')
  // The order matters: an edited series or task keeps its own title, and `nueva` is looked at only
  // when neither is there.
  const titulo = serie
    ? 'Editar serie'
    : tarea
      ? 'Editar tarea'
      : nueva?.hoja
        ? 'Tarea de hoja'
        : 'Nueva tarea'
  const elegirCuando = async (valor: Cuando) => {
    // Set before the dialog opens, so the date field is there even if the dialog is dismissed or
    // not shown at all.
    f.cambiar('cuando', valor)
    // Whoever goes through them by the arrow keys may be on his way to the next one.
    if (valor !== 'fecha' || document.activeElement?.matches('[type=radio]:focus-visible')) return
    // Starts from the beginning of today rather than the present moment, so that today itself can
    // be chosen.
    const dia = await elegirFecha({
      titulo: 'Fecha de la tarea',
      inicial: fecha,
      desde: inicioDelDia(new Date()),
    })
    // A dismissed dialog gives no day; `fecha` then keeps its value while `cuando` stays at
    // `fecha`.
    if (dia) f.cambiar('fecha', dia)
  }
  // Offline is asked first, because the other messages would sound as if the change had already
  // been uploaded. In both halves editing comes before `cuando`, so the texts about a new task or
  // series are reached only without `serie` and `tarea`.
  const hecho = () => {
    if (esperaInternet()) {
      if (serie || tarea) return avisarPorSubir('Tarea', 'Cambio guardado offline; se subirá con internet')
      return avisarPorSubir(
        'Tarea',
        cuando === 'repetir'
          ? `Serie guardada sin conexión. Se subirá al tener internet (${formatearHora(hora)}, días elegidos).`
          : 'Guardada offline (con ubicación si la marcaste). Se subirá al tener internet.',
      )
    }
    if (serie) return avisarHecho('Serie actualizada')
    if (tarea) return avisarHecho('Tarea actualizada')
    if (cuando === 'repetir') return avisarHecho(`Se repetirá los días elegidos a las ${formatearHora(hora)}`)
    avisarHecho(
      esParaMi(persona) ? 'Tarea creada' : `Tarea creada para ${obtenerListaUsuarios().nombreDe(persona)}`,
    )
  }
  // The sheet and the hint about the agenda belong to single tasks and are hidden for `repetir`.
  // The start of a series gets `T00:00` added because JavaScript reads a bare ISO date as UTC,
  // which would show the day before in zones west of Greenwich; with a time it is read as local.
  return (
    <PaginaFormulario
      de={f}
      titulo={titulo}
      icono="checklist_rtl_outlined"
      etiqueta={tarea || serie ? 'Guardar cambios' : 'Guardar'}
      alGuardar={hecho}
      cerrar={cerrar}
      acciones={[
        serie && {
          icono: 'event_busy_outlined',
          etiqueta: 'Desactivar serie',
          // The form closes only if the series was really switched off, and with no value, so the
          // caller does not take it for a saved one. Otherwise it stays open with the edits in it.
          alPresionar: async () => {
            if (await desactivarSerie(serie)) cerrar()
          },
        },
      ]}
      columna1={
        <>
          <Seccion titulo="Tarea" icono="checklist_rtl_outlined">
            <Campos de={f} nombres={['titulo']} />
            <Campo de={f} campo="descripcion" etiqueta="Notas" lineas={3} />
            <MarcoDeCampo de={f} campo="persona">
              {campo => (
                <CampoPersona
                  {...campo}
                  etiqueta="Asignar a"
                  todos={serie ? 'Sin asignar' : tarea?.persona === '' ? 'Todos' : undefined}
                  ayuda={esParaMi(persona) ? undefined : 'Le llegará un aviso a la hora elegida'}
                />
              )}
            </MarcoDeCampo>
            {cuando !== 'repetir' && seLeOfrece('/hojas-trabajo') && <HojaDeTrabajo f={f} />}
          </Seccion>
          <Seccion titulo="Programar" icono="schedule">
            {!serie && (
              <SelectorSegmentos etiqueta="Cuándo" valor={cuando} opciones={modos} alCambiar={elegirCuando} />
            )}
            {cuando === 'fecha' && (
              <CampoFecha
                etiqueta="Fecha programada"
                valor={fecha}
                desde={inicioDelDia(new Date())}
                alCambiar={dia => dia && f.cambiar('fecha', dia)}
              />
            )}
            {cuando === 'repetir' && <Repeticion f={f} serie={serie} />}
            <CampoHora
              etiqueta={cuando === 'repetir' ? 'Hora cada día elegido' : 'Hora del recordatorio'}
              valor={hora}
              alCambiar={nuevaHora => f.cambiar('hora', nuevaHora)}
            />
            {cuando !== 'repetir' && seLeOfrece('/crm-agenda') && (
              <small>Se agregará también a la agenda con esa fecha y hora.</small>
            )}
            {serie?.inicio && <small>Desde el {fechaConAnio(new Date(`${serie.inicio}T00:00`))}</small>}
          </Seccion>
        </>
      }
      columna2={<SeccionDestino de={f} campo="lugar" titulo="Ubicación" etiqueta="Ubicación de la tarea" />}
    />
  )
})

/** Adds or changes a task, or the series that makes one again and again. */
export const abrirFormularioTarea = (
  opciones: OpcionesTarea = {},
): Promise<Tarea | SerieTareas | undefined> =>
  abrirEmergente<Tarea | SerieTareas>(cerrar => <FormularioTarea {...opciones} cerrar={cerrar} />, {
    tipo: 'modal',
    nombre: 'formulario-tarea',
  })
