/*
 * Draws the system console as a terminal-like page with its actions above it. Entries and text
 * come from the registered `ConsolaSistema`; as an observer the page redraws when the entries it
 * read change. `useAlFinal` is given those entries and hands back the list ref, the scroll handler
 * and the auto-scroll state that buttons and status line share. Each entry goes through
 * `formatEntry` and is then split again for colouring, so the screen keeps the wording of that
 * formatter.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { urlBaseNube } from '#data/cloud/urls'
import { isoLocal } from '#data/database/tiempo'
import { buscar } from '#registry'
import { avisarHecho, copiarTexto } from '#ui/dialogs/avisos'
import { entregarArchivo } from '#ui/files/entregarArchivo'
import { contar } from '#ui/lists/NombreRegistros'
import { useAlFinal } from '#ui/lists/useAlFinal'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { Terminal } from '#ui/text/Terminal'
import { type AppConsoleEntry, formatEntry } from './AppConsoleEntry'

/**
 * Keyed by an entry's `level`, so a new level needs a colour here as well.
 */
const COLORES = { error: '#EF5350', warning: '#FFB74D', info: '#4FC3F7' } as const

const Marco = styled(Terminal)({
  '& .estado': { padding: '8px 12px', color: '#00FF41', borderBottom: '1px solid #2A2A2A' },
  '& .vacia': { display: 'grid', placeContent: 'center', height: '100%', textAlign: 'center' },
})

/** What kind of entry it is stands out; the text behind it may say "[ERROR]", too. */
function Renglon({ entrada }: { entrada: AppConsoleEntry }) {
  // Splits `[09:04:07] [ERROR] [A] falló` into `[09:04:07] `, `[ERROR]` and ` [A] falló`. The
  // anchor makes sure that only the leading label is coloured, and the `s` flag lets the rest run
  // over the line breaks of a trace. Text of another shape gives three empty strings, so the row
  // is blank instead of throwing.
  const [, hora = '', etiqueta = '', resto = ''] = /^(\S+ )(\[\w+\])(.*)$/s.exec(formatEntry(entrada)) ?? []
  return (
    <pre>
      {hora}
      <strong style={{ color: COLORES[entrada.level] }}>{etiqueta}</strong>
      {resto}
    </pre>
  )
}

/**
 * Milliseconds for which the promise of `descargar` stays pending after the delivery, successful
 * or not. The wait itself blocks nothing; it counts through whoever awaits that promise.
 */
const MS_DOBLE = 500

async function descargar() {
  // A local time such as `2025-03-05T10:00:00.000` becomes `20250305_100000`: the cut drops the
  // fraction, and the colons go because Windows forbids them in file names.
  const momento = isoLocal().slice(0, 19).replace(/[-:]/g, '').replace('T', '_')
  const nombre = `tiendora_consola_${momento}.txt`
  const bytes = new TextEncoder().encode(buscar('ConsolaSistema').fullText)
  if (await entregarArchivo({ nombre, tipo: 'text/plain', bytes }, undefined, 'Tiendora consola del sistema'))
    avisarHecho(`Archivo listo: ${nombre}`, 'Consola')
  // It is done at once, and two quick presses are one wish.
  await new Promise(seguir => setTimeout(seguir, MS_DOBLE))
}

/** What failed, now and in earlier runs, for whoever has to find out why. */
export default observer(function PantallaConsola() {
  const consola = buscar('ConsolaSistema')
  const { entries } = consola
  const { lista, sigue, alternar, irAlInicio, irAlFinal, alDesplazar } = useAlFinal<HTMLDivElement>(entries)
  return (
    <>
      <EncabezadoPagina
        titulo="Consola del sistema"
        icono="terminal_outlined"
        acciones={[
          { icono: 'download', etiqueta: 'Descargar TXT', estilo: 'destacado', alPresionar: descargar },
          {
            icono: 'content_copy',
            etiqueta: 'Copiar todo',
            // Reads `fullText` on the press, not while drawing, so entries that came in between
            // are copied too.
            alPresionar: () => copiarTexto(consola.fullText, 'Consola completa copiada'),
          },
          {
            icono: 'vertical_align_top',
            etiqueta: 'Ir al inicio',
            alPresionar: irAlInicio,
          },
          { icono: 'vertical_align_bottom', etiqueta: 'Ir al final', alPresionar: irAlFinal },
          {
            icono: sigue ? 'play_circle_outlined' : 'pause_circle_outlined',
            etiqueta: 'Auto-scroll',
            alPresionar: alternar,
          },
          { icono: 'delete_outline', etiqueta: 'Limpiar', alPresionar: () => consola.clear() },
        ]}
      />
      <Marco>
        <div className="estado">
          Tiendora&gt; consola | {consola.modo} | API: {urlBaseNube() || 'sin nube'} |{' '}
          {contar(entries.length, ['línea', 'líneas'])} | auto-scroll: {sigue ? 'ON' : 'OFF'}
        </div>
        <div
          className="renglones"
          ref={lista}
          onScroll={alDesplazar}
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
          tabIndex={0}
          role="log"
          aria-label="Registros"
        >
          {entries.length ? (
            entries.map(entrada => <Renglon key={entrada.id} entrada={entrada} />)
          ) : (
            <div className="vacia">
              Sin fallos registrados
              <br />
              (en release solo se guardan WARN/ERROR)
            </div>
          )}
        </div>
      </Marco>
    </>
  )
})
