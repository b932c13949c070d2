/*
 * Shows a report on the screen: its summary as pairs of label and value, its notes in one line,
 * then a table for each section. Columns with the format enBlanco are left out, and totals appear
 * only where there are rows. Sections are keyed by their title, so two of the same title, or two
 * without one, would share a key.
 */
import { styled } from '@mui/material/styles'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { TablaVirtual } from '#ui/lists/TablaVirtual'
import { conMiles } from '#ui/text/formato'

/**
 * Cells may hold anything; a row whose _resaltar is exactly true is highlighted.
 */
type Fila = Readonly<Record<string, unknown>>

/**
 * The tables get their greatest height from --alto, so the media query can change it without a
 * render. In a window 900px high it is 600px, or 680px from a width of 980px on; on a narrow
 * screen 500px high it stays at 260px instead of shrinking to 200px.
 */
const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 12,
  // What stands over and under a table: the filters, and the program's own bars.
  '--alto': 'max(260px, 100vh - 300px)',
  '@media (min-width: 980px)': { '--alto': 'calc(100vh - 220px)' },
  '& dl': { display: 'flex', flexWrap: 'wrap', gap: '8px 28px', margin: 0 },
  '& dt': { fontSize: 13, color: palette.text.secondary },
  '& dd': { margin: 0, fontSize: 18, fontWeight: 700, fontVariantNumeric: 'tabular-nums' },
  '& h2': { margin: 0, fontSize: 15, fontWeight: 700 },
  '& .notas': { fontSize: 13, color: palette.text.secondary },
  '& .vacio': { display: 'block', padding: 14 },
  '& section': { display: 'grid', gap: 8, minWidth: 0 },
}))

/** A report on the screen, as it will be on paper. What is filled in by hand has no place here. */
export const VistaReporte = ({ reporte }: { reporte: DocumentoReporte }) => (
  <Marco>
    {reporte.resumen && reporte.resumen.length > 0 && (
      <dl>
        {reporte.resumen.map(([etiqueta, valor]) => (
          <div key={etiqueta}>
            <dt>{etiqueta}</dt>
            <dd>{conMiles(valor)}</dd>
          </div>
        ))}
      </dl>
    )}
    {reporte.notas && reporte.notas.length > 0 && <span className="notas">{reporte.notas.join(' · ')}</span>}
    {reporte.secciones.map(({ titulo, columnas, filas, totales }) => (
      <section key={titulo ?? ''}>
        {titulo && <h2>{titulo}</h2>}
        <TablaVirtual<Fila>
          etiqueta={titulo ?? reporte.titulo}
          columnas={columnas.filter(({ formato }) => formato !== 'enBlanco')}
          filas={filas}
          clave={fila => filas.indexOf(fila)}
          principal="nombre"
          totales={filas.length ? totales : undefined}
          resaltada={fila => fila._resaltar === true}
          altoMaximo="var(--alto)"
          vacio={<span className="vacio">Nada que mostrar con estos filtros</span>}
        />
      </section>
    ))}
  </Marco>
)
