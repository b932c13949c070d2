/*
 * Draws the page, or just the tab, through which a list is taken out of a spreadsheet. One
 * controller holds what was read, how far the import is and the actions, and the panel hands it to
 * the parts, which are MobX observers and so redraw as it changes. A list comes in by button, by
 * F3 or, where the import allows it, by pasting; it then shows as counts, notices, columns, errors
 * and a preview. Importing is a second step of its own, by button or F2. While progress is
 * reported, preview and columns are gone and the import button gives way to one that stops.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { BarraAvance } from '../dialogs/BarraAvance'
import { CajaAviso } from '../dialogs/CajaAviso'
import { Boton } from '../fields/Boton'
import { contar } from '../lists/NombreRegistros'
import { CuerpoPagina } from '../pages/CuerpoPagina'
import { EncabezadoPagina } from '../pages/EncabezadoPagina'
import { Seccion } from '../pages/Seccion'
import { ANCHO_PAGINA } from '../pantalla'
import { BotonesLista } from './BotonesLista'
import { ColumnasDelArchivo } from './ColumnasDelArchivo'
import { ControladorImportar } from './ControladorImportar'
import type { Importacion } from './importacion'
import { usePegarLista } from './usePegarLista'

/**
 * Limits what is drawn, not what is counted: of 53 errors, 50 are listed, a last line says "… y 3
 * más", and the status line still tells 53.
 */
const ERRORES = 50
/**
 * The preview is cut in the same way: 200 rows show 30 and "… y 170 más".
 */
const VISTA_PREVIA = 30

/**
 * `min(100%, 380px)` keeps a column from growing wider than a narrow screen. Two columns need 380
 * + 12 + 380 = 772 px inside the padding; with less than that they stack. From `ANCHO_PAGINA` on,
 * the grid drops its own padding.
 */
const Columnas = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fit, minmax(min(100%, 380px), 1fr))',
  alignItems: 'start',
  gap: 12,
  padding: 12,
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { padding: 0 },
  '& .botones': { display: 'flex', flexWrap: 'wrap', gap: 8 },
  '& p': { margin: 0 },
  '& ul': { margin: 0, padding: 0, listStyle: 'none' },
  '& li': { padding: '5px 0', borderTop: `1px solid ${palette.divider}`, overflowWrap: 'anywhere' },
  '& li:first-of-type': { borderTop: 0 },
  '& .lectura': { display: 'grid', gap: 12 },
  '& small': { display: 'block', fontSize: 13, color: palette.text.secondary },
}))

/** Any list of an area out of a spreadsheet. Nothing is written before the user has seen what would be. */
export const PaginaImportar = <F,>({ importacion }: { importacion: Importacion<F> }) => (
  <>
    <EncabezadoPagina titulo={importacion.titulo} icono="upload_file" />
    <PanelImportar importacion={importacion} />
  </>
)

/**
 * The parts never look into a row, so `unknown` does for its type, and one set of props serves
 * every kind of import.
 */
interface PropsParte {
  de: ControladorImportar<unknown>
  /**
   * Narrowed to the two fields that depend on no row type, which lets an `Importacion<F>` of any
   * `F` be passed.
   */
  importacion: Pick<Importacion<unknown>, 'ayuda' | 'sePega'>
}

/**
 * `leida` follows the good rows alone: a file that gave nothing but errors leaves it false.
 */
const DeDonde = observer(({ de: c, importacion }: PropsParte) => (
  <div className="botones">
    <Boton etiqueta="Descargar plantilla" icono="download" alPresionar={c.descargarPlantilla} />
    <BotonesLista
      de={c}
      etiqueta="Elegir archivo (Excel o CSV)"
      leida={c.lectura.filas.length > 0}
      sePega={importacion.sePega}
    />
  </div>
))

/** What was read so far, and how far it is brought in. */
const ComoVa = observer(({ de: c }: Pick<PropsParte, 'de'>) => {
  // Read inside the observer, so that MobX notes the use and redraws this part. `ocupado` and
  // `progreso` are separate: being busy shows the bar and disables importing, while only
  // `progreso` brings the text and the stop button.
  const { lectura, progreso } = c
  // `avisos` may be missing from a reading, hence the empty list. Further down, a fraction of 0 or
  // none reaches the bar as undefined, whereas the text counts it as 0 and rounds down: 0.378
  // reads as 37 %.
  const { filas, errores, formato, avisos = [] } = lectura
  return (
    <>
      {c.cortada && !c.ocupado && (
        <CajaAviso tono="aviso">
          {`La importación de «${c.cortada}» se cortó a la mitad. Elige otra vez el archivo para terminarla: lo que ya entró no se repite. O deshazla.`}
        </CajaAviso>
      )}
      {c.nombreArchivo && (
        <p>
          Archivo: {c.nombreArchivo}
          {formato && ` · ${formato}`}
        </p>
      )}
      {filas.length + errores.length > 0 && (
        <p role="status">
          <b>
            {contar(filas.length, ['fila lista', 'filas listas'])} · {errores.length} con error
          </b>
        </p>
      )}
      {avisos.map(aviso => (
        <CajaAviso key={aviso} tono="aviso">
          {aviso}
        </CajaAviso>
      ))}
      {c.ocupado && <BarraAvance etiqueta="Avance" fraccion={progreso?.fraccion || undefined} />}
      {c.leyendo && <small role="status">Leyendo el archivo…</small>}
      {progreso ? (
        <>
          <small role="status">
            {progreso.mensaje} {Math.floor(100 * (progreso.fraccion ?? 0))} %. Puedes seguir vendiendo.
          </small>
          <Boton
            etiqueta={progreso.cancelado ? 'Deteniendo…' : 'Detener'}
            icono="stop"
            deshabilitado={progreso.cancelado}
            alPresionar={progreso.cancelar}
          />
        </>
      ) : (
        filas.length > 0 && (
          <Boton
            etiqueta="Importar filas válidas"
            icono="check"
            variante="relleno"
            deshabilitado={c.ocupado}
            alPresionar={c.importar}
          />
        )
      )}
    </>
  )
})

/**
 * An error with a `fila` of 0 belongs to no row and shows its message alone. The key joins row and
 * message because one row may have several errors.
 */
const Errores = ({ errores }: { errores: readonly { fila: number; mensaje: string }[] }) => (
  <Seccion titulo="Errores" icono="error_outline">
    <ul>
      {errores.slice(0, ERRORES).map(({ fila, mensaje }) => (
        <li key={`${fila} ${mensaje}`}>{fila > 0 ? `Fila ${fila}: ${mensaje}` : mensaje}</li>
      ))}
      {errores.length > ERRORES && <li>… y {errores.length - ERRORES} más</li>}
    </ul>
  </Seccion>
)

/** The same as one tab of a page. */
export const PanelImportar = observer(<F,>({ importacion }: { importacion: Importacion<F> }) => {
  // The same controller goes to all parts below, so buttons, shortcuts and preview speak of one
  // reading. `observer` would lose the type parameter `F`; the cast after the component gives it
  // back to callers.
  const c = useControlador('ControladorImportar', () => ControladorImportar.de(importacion))
  const { lectura, progreso } = c
  const { filas, errores } = lectura
  // F2 is in the list only while `puedeImportar` holds; F3 is there throughout. Reading that flag
  // here makes the panel redraw, and the shortcuts change, when it turns.
  useAtajos(10, [
    { tecla: 'F3', accion: c.elegirArchivo, etiqueta: 'Elegir archivo' },
    ...(c.puedeImportar ? [{ tecla: 'F2', accion: c.importar, etiqueta: 'Importar' }] : []),
  ])
  // A hook has to run on every render, so an import that takes no pasting passes undefined instead
  // of leaving the call out.
  usePegarLista(importacion.sePega ? c.leerPegado : undefined)
  return (
    <CuerpoPagina>
      <Columnas>
        <Seccion titulo="Plantilla Excel" subtitulo={importacion.ayuda} icono="table_chart_outlined">
          <DeDonde de={c} importacion={importacion} />
          <ComoVa de={c} />
        </Seccion>
        {(lectura.columnas || errores.length > 0) && (
          <div className="lectura">
            {lectura.columnas && !progreso && (
              <ColumnasDelArchivo lectura={lectura} ocupado={c.ocupado} alElegir={c.usarColumna} />
            )}
            {errores.length > 0 && <Errores errores={errores} />}
          </div>
        )}
        {filas.length > 0 && !progreso && (
          <Seccion titulo="Vista previa" icono="visibility_outlined">
            <ul>
              {filas.slice(0, VISTA_PREVIA).map((fila, i) => {
                // Each import says itself how its row reads. This runs just for the rows drawn, at
                // most 30, and again on each redraw.
                const { titulo, detalle } = importacion.describir(fila)
                return (
                  // biome-ignore lint/suspicious/noArrayIndexKey: rows of a file have nothing else, and stay where they are
                  <li key={i}>
                    {titulo}
                    {detalle && <small>{detalle}</small>}
                  </li>
                )
              })}
              {filas.length > VISTA_PREVIA && <li>… y {filas.length - VISTA_PREVIA} más</li>}
            </ul>
          </Seccion>
        )}
      </Columnas>
    </CuerpoPagina>
  )
}) as <F>(props: { importacion: Importacion<F> }) => React.ReactElement
