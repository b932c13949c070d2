/*
 * Draws the GPS console of this device: actions in the header, the tracker's state, a row of days,
 * and below it either the log or the comparison with the cloud. The state lives in a ConsolaGps,
 * whose methods serve as handlers, and the components are observers, so a change there redraws
 * them. Mounting starts the reading, and unmounting ends the following of new entries. The
 * comparison action needs a permission and turns into the way back while a comparison is shown.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { tienePermiso } from '#nav/access/permisos'
import { marca } from '#nav/keyboard/marcas'
import { useControlador } from '#nav/routes/pagina'
import { contar } from '#ui/lists/NombreRegistros'
import { useAlFinal } from '#ui/lists/useAlFinal'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { Terminal } from '#ui/text/Terminal'
import type { EstadoFijo } from '../tracking/DiarioGps'
import { obtenerRastreadorGps } from '../tracking/RastreadorGps'
import { ConsolaGps, detalleFijo, horaFijo, lineaDiferencia, resumen } from './ConsolaGps'
import { CLASES_DIFERENCIA, type ClaseDiferencia } from './compararGps'

/** A day in real time has 17,000: nobody reads them here, and a phone would draw them for seconds. */
const RENGLONES = 800

/**
 * Typed as a Record over the states, so a new state without a colour doesn't compile.
 */
const COLORES: Record<EstadoFijo, string> = {
  enviado: '#66BB6A',
  capturado: '#FFB74D',
  filtrado: '#4FC3F7',
  prueba: '#66BB6A',
  error: '#EF5350',
  permiso: '#FF8A65',
  calor: '#FF8A65',
  enfriado: '#4FC3F7',
}
const COLORES_DIFERENCIA: Record<ClaseDiferencia, string> = {
  grave: '#FF5555',
  pendiente: '#FFB86C',
  soloNube: '#8BE9FD',
  desfase: '#FF79C6',
}

/**
 * Rows keep their height and scroll sideways, so many days stay in one row. Touch screens get
 * buttons at least 44 pixels high instead of 36.
 */
const Marco = styled(Terminal)({
  '& .fila': { display: 'flex', gap: 8, flexShrink: 0, padding: '6px 10px', overflowX: 'auto' },
  '& .estado': { color: '#00FF41' },
  '& .fila > button': {
    minHeight: 36,
    padding: '4px 12px',
    border: '1px solid #666',
    borderRadius: 18,
    whiteSpace: 'nowrap',
    '@media (pointer: coarse)': { minHeight: 44 },
    '&[aria-pressed=true]': { color: '#00FF41', borderColor: '#00FF41' },
    '&:focus-visible': { outline: '2px solid #fff' },
  },
})

/**
 * Rendered only while comparacion is set, which the non-null assertion relies on. A pressed button
 * means that its kind is shown. The summary counts the whole comparison, while the list takes the
 * filtered differences and draws the first 800; the message about no discrepancies therefore also
 * appears when the existing ones are all hidden.
 */
const Diferencias = observer(({ consola }: { consola: ConsolaGps }) => (
  <>
    <div className="fila">{resumen(consola.comparacion!)}</div>
    <div className="fila">
      {(Object.keys(CLASES_DIFERENCIA) as ClaseDiferencia[]).map(clase => (
        <button
          key={clase}
          type="button"
          aria-pressed={!consola.ocultas.includes(clase)}
          onClick={() => consola.mostrarClase(clase)}
          {...marca('boton', CLASES_DIFERENCIA[clase])}
        >
          {CLASES_DIFERENCIA[clase]}
        </button>
      ))}
    </div>
    <section className="renglones" aria-label="Diferencias">
      {consola.diferencias.length > RENGLONES && (
        <pre>Las primeras {RENGLONES}. Al copiar y compartir van todas.</pre>
      )}
      {consola.diferencias.slice(0, RENGLONES).map(diferencia => (
        <pre
          key={`${diferencia.clase}${diferencia.ms}`}
          style={{ color: COLORES_DIFERENCIA[diferencia.clase] }}
        >
          {lineaDiferencia(diferencia)}
        </pre>
      ))}
      {!consola.diferencias.length && 'Sin discrepancias en los filtros activos.'}
    </section>
  </>
))

/** What became of each position of this device, for whoever has to find out why somebody isn't seen. */
export default observer(function PantallaConsolaGps() {
  const consola = useControlador('ConsolaGps', () => new ConsolaGps())
  // Reading these fields here, inside the observer, is what makes a change to one of them redraw
  // the page.
  const { fijos, comparacion, dias, dia, leida, falla } = consola
  // fijos is a new array after each change, so the hook gets a new value to react to.
  const { lista, sigue, alternar, alDesplazar } = useAlFinal<HTMLElement>(fijos)
  // abrir returns the function that ends its subscription, and React calls that as the cleanup.
  useEffect(() => consola.abrir(), [consola])
  // Of a long log the last 800 entries are drawn: with 1000, the first 200 are left out, though
  // the count above still says 1000. An empty log has three cases: a failure shows its message, an
  // unfinished read says that it is loading, and a finished one says that there is nothing. A
  // failure can also stand beneath entries, when a repeated read went wrong.
  return (
    <>
      <EncabezadoPagina
        titulo="Consola GPS"
        icono="gps_fixed"
        acciones={[
          { icono: 'my_location', etiqueta: 'Probar captura ahora', alPresionar: consola.probar },
          tienePermiso('mod.monitoreo') &&
            (comparacion
              ? { icono: 'terminal', etiqueta: 'Ver capturas', alPresionar: consola.verCapturas }
              : {
                  icono: 'compare_arrows',
                  etiqueta: 'Comparar dispositivo vs nube',
                  alPresionar: consola.comparar,
                }),
          { icono: 'content_copy', etiqueta: 'Copiar todo', alPresionar: consola.copiar },
          { icono: 'share_outlined', etiqueta: 'Compartir texto', alPresionar: consola.compartirTexto },
          { icono: 'table_view_outlined', etiqueta: 'CSV del día', alPresionar: consola.compartirCsv },
          { icono: 'delete_outlined', etiqueta: 'Limpiar', alPresionar: consola.limpiar },
        ]}
      />
      <Marco>
        <div className="fila" role="status">
          {obtenerRastreadorGps().estado}
        </div>
        <div className="fila estado">
          Tiendora&gt; gps | día: {dia} | {contar(fijos.length, ['línea', 'líneas'])} | auto-scroll:{' '}
          {sigue ? 'ON' : 'OFF'}
        </div>
        <div className="fila">
          <button type="button" aria-pressed={sigue} onClick={alternar} {...marca('boton', 'Auto-scroll')}>
            Auto-scroll
          </button>
          {dias.map(otro => (
            <button
              key={otro}
              type="button"
              aria-pressed={otro === dia}
              onClick={() => {
                // Another day is read from its end, too.
                if (!sigue) alternar()
                // A failed read ends up in falla and is shown from there, so the promise isn't
                // awaited.
                void consola.elegirDia(otro)
              }}
              {...marca('boton', otro)}
            >
              {otro}
            </button>
          ))}
        </div>
        {comparacion ? (
          <Diferencias consola={consola} />
        ) : (
          <section ref={lista} className="renglones" aria-label="Posiciones" onScroll={alDesplazar}>
            {fijos.length > RENGLONES && <pre>Las últimas {RENGLONES}. Al copiar y compartir van todas.</pre>}
            {fijos.slice(-RENGLONES).map(fijo => (
              <pre key={fijo.id}>
                {horaFijo(fijo)} <strong style={{ color: COLORES[fijo.estado] }}>[{fijo.estado}]</strong>{' '}
                {detalleFijo(fijo)}
              </pre>
            ))}
            {falla && <pre>{falla}</pre>}
            {!fijos.length && !leida && !falla && <pre>Cargando…</pre>}
            {!fijos.length && leida && !falla && (
              <pre>
                Sin registros GPS este día.{'\n'}Con sesión abierta las capturas aparecen aquí en vivo.
              </pre>
            )}
          </section>
        )}
      </Marco>
    </>
  )
})
