/*
 * Shows one work sheet in three tabs: the work done, its data and the materials. The page first
 * waits for the sheet, its long texts and the lists it depends on, checks whether the user may see
 * it, and only then mounts the editor. There `useEdicionHoja` joins the form, the material lines
 * and the control over who is working on the sheet, and the tabs share that one form. Closing and
 * the PDF go through `alDia`, which takes in and saves what is typed before it acts on the stored
 * record.
 */
import { styled } from '@mui/material/styles'
import { when } from 'mobx'
import { observer } from 'mobx-react-lite'
import { Fragment, useEffect, useLayoutEffect, useState } from 'react'
import { obtenerUniones } from '#business/article/ListaUniones'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { CapturaRenglones } from '#features/catalogue/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { regresar } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { Par } from '#ui/fields/Par'
import { tomarFoto } from '#ui/files/tomarFoto'
import { EstadoGuardado } from '#ui/forms/EstadoGuardado'
import { PorQueSinGuardar } from '#ui/forms/PorQueSinGuardar'
import { useFormulario } from '#ui/forms/useFormulario'
import { FilaLista } from '#ui/lists/FilaLista'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { BarraGuardar } from '#ui/pages/BarraGuardar'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Pestanas } from '#ui/pages/Pestanas'
import { Seccion } from '#ui/pages/Seccion'
import { mientrasSeLeen, useRegistro } from '#ui/pages/useRegistro'
import { conDedo } from '#ui/pantalla'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { esParaMi, nombreEncargado, veEquipo } from '../exigirSuyo'
import { camposVisibles, tituloFicha } from '../fichasTecnicas'
import { dondeEsta, nombrarDocumento } from '../ListaDocumentosHoja'
import { estaCerrada, type Hoja, obtenerListaHojas, obtenerMaterialesHoja } from '../ListaHojas'
import { obtenerListaTareas } from '../ListaTareas'
import { queFalta, sinCobrar, textoMateriales } from '../sinCobrar'
import { puedeCrearTareas } from '../tasks/accionesTarea'
import { abrirDetalleTarea } from '../tasks/DetalleTarea'
import { abrirFormularioTarea } from '../tasks/FormularioTarea'
import { cuandoTexto, estadoTarea } from '../tasks/textosTarea'
import { cerrarHoja, eliminarHoja, reabrirHoja, tomarControl, verPdfHoja } from './accionesHoja'
import { CampoDeFicha } from './CampoDeFicha'
import { ControlHoja } from './ControlHoja'
import { DatosHoja } from './DatosHoja'
import { DocumentosHoja } from './DocumentosHoja'
import { EdicionHoja, MATERIALES_COBRADOS } from './EdicionHoja'
import { fotosDe } from './evidenciasHoja'
import { MaterialesSinCobrar } from './MaterialesSinCobrar'
import { ParaQuien } from './ParaQuien'
import { Evidencias, Firmas, Informe } from './TrabajoHoja'
import { useDocumentos } from './useDocumentos'

/**
 * `minHeight: 0` lets this flex child become smaller than its content, so a long list of lines
 * can't push the save bar below it out of the page.
 */
const Lineas = styled('main')({
  display: 'flex',
  flex: '1 1 0',
  minHeight: 0,
  padding: '12px 16px',
})

/**
 * Lists the tasks whose `hoja` is this sheet's uuid; tapping the row and pressing its button both
 * open the detail. A new task starts linked to the sheet and named after it: "Bomba" gives
 * "Seguimiento: Bomba", while a sheet without a title leaves the task's title empty instead of a
 * bare prefix.
 */
const Tareas = observer(({ hoja }: { hoja: Hoja }) => {
  const tareas = obtenerListaTareas().por('hoja', hoja.idUuid)
  return (
    <Seccion titulo="Tareas vinculadas" icono="checklist_rtl_outlined">
      {tareas.length === 0 && <small>Sin tareas ligadas a esta hoja</small>}
      {tareas.map(tarea => (
        <FilaLista
          key={tarea.idUuid}
          icono={tarea.estado === 'PENDIENTE' ? 'pending_actions' : 'task_alt'}
          titulo={tarea.titulo}
          datos={[cuandoTexto(tarea), nombreEncargado(tarea.persona)]}
          {...estadoTarea(tarea)}
          alTocar={() => abrirDetalleTarea(tarea)}
          botonesFijos
          botones={[
            {
              icono: 'open_in_new',
              etiqueta: `Ver ${tarea.titulo}`,
              alPresionar: () => abrirDetalleTarea(tarea),
            },
          ]}
          completa
        />
      ))}
      {puedeCrearTareas() && (
        <div>
          <Boton
            icono="add"
            etiqueta="Nueva tarea de esta hoja"
            alPresionar={() =>
              abrirFormularioTarea({
                nueva: {
                  hoja: hoja.idUuid,
                  titulo: hoja.titulo && `Seguimiento: ${hoja.titulo}`,
                },
              })
            }
          />
        </div>
      )}
    </Seccion>
  )
})

/** A sheet with all that is typed in it: it is saved by itself while somebody works on it. */
function useEdicionHoja(hoja: Hoja) {
  // Made before the edit, which receives it: the form and the notices on the page must go by the
  // same control.
  const control = useControlador('ControlHoja', () => new ControlHoja(hoja.idUuid))
  const { f, renglones, seGuardaSola, tomarEscrito } = useControlador(
    'EdicionHoja',
    () => new EdicionHoja(hoja, {}, control),
  )
  const id = hoja.idUuid
  // The list's record is newer than the prop after a save. The prop serves where the list no
  // longer holds the sheet, for instance while the page is being left after a deletion.
  const actual = obtenerListaHojas().porUuid(id) ?? hoja
  const { marco, guardar, salir } = useFormulario(f, {
    titulo: 'Hoja de trabajo',
    sinFin: true,
    guardaSolo: seGuardaSola,
    asentar: tomarEscrito,
    // Saved, the work goes on.
    alGuardar: () => avisarHecho('Hoja guardada'),
  })
  /** With what is typed in it. */
  const alDia = async (hacer: (hoja: Hoja) => Promise<void>) => {
    // Takes in a material still standing in the entry fields. An answer here is the text of what
    // is missing: it is shown, and neither the save nor the action runs.
    const falta = await tomarEscrito()
    if (falta) return mostrarAviso('Materiales', falta)
    // Pressed while it is being saved, it waits for that.
    await when(() => !f.guardando)
    // A form that can't be edited skips the save and goes on, so the PDF of a closed sheet can
    // still be made. A save that fails stops here, and the action never sees half of the data.
    if (f.tocado && f.puedeEditar && !(await f.guardar())) return
    // Read again, because the save may have put a new record in the list; `actual` is still the
    // one of the render in which the button was pressed.
    await hacer(obtenerListaHojas().porUuid(id) ?? actual)
  }
  // Checked before `alDia`, so that nothing is saved or closed while somebody else has control of
  // the sheet.
  const cerrar = () =>
    control.ocupadaPor
      ? mostrarAviso('Cerrar hoja', `La está usando ${control.ocupadaPor}. Toma el control primero.`)
      : alDia(cerrarHoja)
  // `seGuarda` is true for an exact `true` alone. Any other answer of `seGuardaSola` counts as not
  // saving by itself, and the editor then shows the save bar once something has been changed.
  return {
    f,
    renglones,
    control,
    actual,
    marco,
    guardar,
    salir,
    alDia,
    cerrar,
    tomarEscrito,
    seGuarda: seGuardaSola() === true,
  }
}

/**
 * Builds the header's actions from the edit; an entry whose condition fails becomes a falsy value
 * in the list. Close and reopen depend on the same `estaCerrada`, so one of the two is offered at
 * a time.
 */
const accionesDeHoja = ({
  f,
  control,
  actual,
  alDia,
  cerrar,
}: ReturnType<typeof useEdicionHoja>): Acciones => [
  f.puedeEditar &&
    conDedo() && {
      icono: 'photo_camera_outlined',
      etiqueta: 'Tomar foto',
      // Photos hang on the sheet's uuid and not on the form, so this doesn't go through `alDia`.
      alPresionar: () => tomarFoto(fotosDe(actual.idUuid)),
    },
  !estaCerrada(actual) && {
    icono: 'lock_outlined',
    etiqueta: 'Cerrar hoja',
    estilo: 'destacado',
    alPresionar: cerrar,
  },
  { icono: 'picture_as_pdf_outlined', etiqueta: 'PDF reporte', alPresionar: () => alDia(verPdfHoja) },
  estaCerrada(actual) && {
    icono: 'lock_open',
    etiqueta: 'Reabrir hoja',
    alPresionar: async () => {
      await reabrirHoja(actual)
      // Whoever opens it next reads who works on it.
      await control.renovar()
    },
  },
  {
    icono: 'delete_outlined',
    etiqueta: 'Eliminar',
    enMenu: true,
    // The page is left only after `eliminarHoja` confirms; otherwise the sheet stays open as it
    // was.
    alPresionar: async () => {
      if (await eliminarHoja(actual)) regresar(undefined, { rutaAlterna: '/hojas-trabajo' })
    },
  },
]

/**
 * Lays the shared edit out over the tabs. What is typed is read from `f`, what is stored from
 * `actual`: a change of type in the data tab therefore alters the work tab at once, before any
 * save.
 */
const Editor = observer(({ hoja }: { hoja: Hoja }) => {
  const edicion = useEdicionHoja(hoja)
  const { f, renglones, control, actual, marco, guardar, salir, alDia, cerrar, tomarEscrito, seGuarda } =
    edicion
  const id = hoja.idUuid
  // All else is saved by itself.
  const barra = f.tocado && !seGuarda && (
    <BarraGuardar guardar={guardar} salir={salir} puedeEditar={f.puedeEditar} />
  )
  // One element for the first two tabs; the materials tab shows its own remarks at the foot of its
  // lines.
  const avisos = <Avisos f={f} hoja={actual} control={control} />
  return (
    <Pestanas
      titulo={actual.titulo || 'Hoja de trabajo'}
      icono="assignment_outlined"
      aviso={<EstadoGuardado f={f} seGuarda={seGuarda} />}
      acciones={accionesDeHoja(edicion)}
      pestanas={[
        {
          clave: 'trabajo',
          etiqueta: 'Trabajo',
          // Signatures are left out for a sheet of type COTIZACION, and the tasks where that
          // module isn't in use. The button to close disappears together with the right to edit.
          contenido: () => (
            <CuerpoColumnas
              marco={marco}
              introduccion={avisos}
              columna1={
                <>
                  <ParaQuien f={f} hoja={actual} />
                  <Informe f={f} hoja={id} />
                  <Evidencias f={f} hoja={id} />
                </>
              }
              columna2={
                <>
                  {f.datos.tipo !== 'COTIZACION' && <Firmas f={f} hoja={id} />}
                  <DocumentosHoja hoja={actual} puedeEditar={f.puedeEditar} alDia={alDia} />
                  {moduloEnUso('tareas') && <Tareas hoja={actual} />}
                  {f.puedeEditar && <Finalizar alCerrar={cerrar} />}
                </>
              }
              barra={barra}
            />
          ),
        },
        {
          clave: 'datos',
          etiqueta: 'Datos y ficha',
          falla: f.falla?.campo === 'titulo' ? f.falla : undefined,
          // A failure is handed to the tab that holds its field: `titulo` marks this one, `lineas`
          // the materials. Without that, somebody on another tab wouldn't see where the save got
          // stuck.
          contenido: () => (
            <CuerpoColumnas
              marco={marco}
              introduccion={avisos}
              columna1={<DatosHoja f={f} />}
              columna2={<Ficha f={f} hoja={id} />}
              barra={barra}
            />
          ),
        },
        {
          clave: 'materiales',
          etiqueta: 'Materiales',
          falla: f.falla?.campo === 'lineas' ? f.falla : undefined,
          cuenta: renglones.todos.length,
          // The lines need the whole width, so this tab does without the two columns and puts
          // `marco` and the save bar in place itself.
          contenido: () => (
            <>
              <Lineas ref={marco}>
                <Materiales f={f} renglones={renglones} hoja={actual} tomarEscrito={tomarEscrito} />
              </Lineas>
              {barra}
            </>
          ),
        },
      ]}
    />
  )
})

/**
 * What the parts below share: the form with what is typed, and the sheet as it is stored.
 */
interface PropsParte {
  f: EdicionHoja['f']
  hoja: Hoja
}

/** Why it isn't saved, isn't charged yet or can't be changed. */
const Avisos = observer(({ f, hoja, control }: PropsParte & { control: ControlHoja }) => {
  // A closed sheet is announced before one in use: taking control of it wouldn't make it editable,
  // so that button isn't offered then. `MaterialesSinCobrar` stands outside this choice, since
  // materials can also reach a closed sheet.
  const { ocupadaPor } = control
  return (
    <>
      <PorQueSinGuardar f={f} />
      <MaterialesSinCobrar hoja={hoja} />
      {estaCerrada(hoja) ? (
        <Seccion titulo="Hoja cerrada: solo lectura hasta reabrir" icono="lock_outlined">
          {null}
        </Seccion>
      ) : (
        ocupadaPor && (
          <Seccion titulo={`La está usando ${ocupadaPor}`} icono="person_outlined">
            <div>
              <Boton etiqueta="Tomar control" alPresionar={() => tomarControl(control)} />
            </div>
          </Seccion>
        )
      )}
    </>
  )
})

/**
 * A second way to close, at the end of the work; it runs the same `cerrar` as the button in the
 * header, with the same checks.
 */
const Finalizar = ({ alCerrar }: { alCerrar: () => unknown }) => (
  <Seccion titulo="Finalizar" icono="task_alt">
    <small>Lo que escribes se guarda solo.</small>
    <Boton icono="lock_outlined" etiqueta="Cerrar hoja" variante="tonal" alPresionar={alCerrar} />
  </Seccion>
)

/**
 * The fields are worked out from the type and the data typed so far, so they can come and go while
 * somebody fills them in. A field with a `parte` opens a new group, and its heading spans the
 * whole grid so that the pairs below stay aligned.
 */
const Ficha = observer(({ f, hoja }: { f: EdicionHoja['f']; hoja: string }) => (
  <Seccion titulo={tituloFicha(f.datos.tipo, f.datos)} icono="fact_check">
    <Par>
      {camposVisibles(f.datos.tipo, f.datos).map(campo => (
        <Fragment key={campo.clave}>
          {campo.parte && <h3 style={{ gridColumn: '1 / -1', margin: 0, fontSize: 14 }}>{campo.parte}</h3>}
          <CampoDeFicha f={f} campo={campo} hoja={hoja} />
        </Fragment>
      ))}
    </Par>
  </Seccion>
))

type PropsMateriales = PropsParte & Pick<EdicionHoja, 'renglones' | 'tomarEscrito'>

/**
 * Captures the material lines and shows beside each one the documents it is in. With 3 on the line
 * and 2 in a quote it says "2 en" and the quote's name; once the document covers the whole
 * quantity, the name alone. The lines are locked when the form is, and also as soon as `venta` is
 * set, even if the sheet is still open.
 */
const Materiales = observer(({ f, renglones, hoja, tomarEscrito }: PropsMateriales) => {
  // Taken from the stored sheet, while the total at the foot follows the lines being edited; the
  // two can differ until the next save.
  const faltan = sinCobrar(hoja)
  // `tomarEscrito` is a dependency of the layout effect below, so it has to remain the same
  // function between renders: a new one would run the clean-up and take in a half-typed line.
  const documentos = useDocumentos(hoja)
  /** Whoever adds something later sees what is still to be quoted or sold. */
  const enDocumentos = ({ clave, cantidad }: Renglon) =>
    dondeEsta(hoja, documentos, clave)
      .map(({ documento, cantidad: suyas }) =>
        suyas < cantidad
          ? `${formatearCantidad(suyas)} en ${nombrarDocumento(documento)}`
          : nombrarDocumento(documento),
      )
      .join(' · ')
  // Before the form is saved for the last time.
  useLayoutEffect(() => () => void tomarEscrito(), [tomarEscrito])
  return (
    <CapturaRenglones
      de={renglones}
      titulo="Materiales"
      detalle={renglon => <span className="datos">{enDocumentos(renglon)}</span>}
      precio="Precio"
      conImporte
      soloLectura={!f.puedeEditar || hoja.venta !== ''}
      vacio="Busca o escanea lo que se usó, o escribe la mano de obra."
      falla={f.falla?.campo === 'lineas' ? f.falla.mensaje : undefined}
      pie={
        <>
          {faltan.length > 0 && (
            <small>
              Sin {queFalta(hoja)}: {textoMateriales(faltan)}{' '}
            </small>
          )}
          {hoja.venta && !estaCerrada(hoja) && <small>{MATERIALES_COBRADOS} </small>}
          Total materiales: {formatearDinero(renglones.importe)}
        </>
      }
    />
  )
})

/** Its report is read when it is opened: no list shows it. Read once, the page stays; unread, it would look as if nobody wrote one. */
function useTextos(hoja: Hoja | undefined): boolean {
  // Answers whether the page may show the sheet's texts, and asks for them if the list holds the
  // record without them. With no sheet there is nothing to wait for, and the answer is true.
  const lista = obtenerListaHojas()
  const falta = hoja !== undefined && !lista.estaCompleto(hoja.idUuid)
  // Keeps the uuid and not a plain yes, so that a sheet read earlier doesn't count for another one
  // opened in the same component.
  const [leida, setLeida] = useState<string>()
  useEffect(() => {
    // If the reading fails `leida` isn't set: the notice appears and the page goes on waiting
    // instead of showing an empty report.
    if (hoja && falta)
      lista.completar([hoja]).then(
        () => setLeida(hoja.idUuid),
        error => mostrarAviso('Hoja de trabajo', 'No se pudo leer: ábrela otra vez', { error }),
      )
  }, [lista, hoja, falta])
  // Having been read once is enough, even if the list later holds the record as incomplete again;
  // otherwise the editor would be unmounted in the middle of the work.
  return !falta || leida === hoja?.idUuid
}

/** One sheet: what was done, with what, and who signed for it. */
export default observer(function PantallaHoja() {
  const lista = obtenerListaHojas()
  // Either the sheet itself or a state that says why there is none; the `typeof` checks below tell
  // the two apart, and the state goes on to the page without a record.
  const hoja = useRegistro(lista)
  const conTextos = useTextos(typeof hoja === 'object' ? hoja : undefined)
  const materiales = obtenerMaterialesHoja()
  const uniones = obtenerUniones()
  // All are asked for, so that all are read.
  const listos = [materiales, uniones].map(({ cargada }) => cargada).every(Boolean) && conTextos
  if (typeof hoja !== 'object' || !listos)
    return (
      <PaginaSinRegistro
        titulo="Hoja de trabajo"
        estado={typeof hoja === 'object' ? mientrasSeLeen(materiales, uniones) : hoja}
        rutaAlterna="/hojas-trabajo"
      />
    )
  // Somebody else's is as if it weren't there.
  if (!esParaMi(hoja.persona) && !veEquipo('pag.crm.hojas.equipo'))
    return <PaginaSinRegistro titulo="Hoja de trabajo" estado="perdido" rutaAlterna="/hojas-trabajo" />
  // Reached only with texts and materials read, so the edit starts from the complete sheet and not
  // from one whose report looks empty.
  return <Editor hoja={hoja} />
})
