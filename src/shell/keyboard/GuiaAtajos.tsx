/*
 * Shows the sections of keys it is given in a dialog, one list for each section, and closes on
 * Escape, Enter or its buttons. `abrirGuia` gathers the sections before it opens the dialog, so
 * they are those of the screen below and don't include the keys registered here.
 */
import { styled } from '@mui/material/styles'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { abrirRuta } from '#nav/routes/navegador'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import type { SeccionGuiaAtajos } from './seccionesGuia'

/**
 * A description list wants the term before its details, so the markup has the text first; the
 * reversed row puts the keys on the left all the same.
 */
const Seccion = styled('section')(({ theme: { palette } }) => ({
  marginBottom: 12,
  padding: '12px 14px',
  border: `1px solid ${palette.marca.contorno}`,
  borderRadius: 12,
  background: palette.background.paper,
  '& h3': { margin: '0 0 8px', fontSize: 14 },
  '& dl': { display: 'grid', gap: 7, margin: 0, fontSize: 14 },
  '& dl > div': { display: 'flex', flexDirection: 'row-reverse', justifyContent: 'start', gap: 12 },
  '& dt': { flex: 1 },
  '& dd': { flexShrink: 0, minWidth: 118, margin: 0 },
  '& kbd': {
    padding: '2px 7px',
    border: `1px solid ${palette.marca.contornoCampo}`,
    borderRadius: 6,
    background: palette.marca.campo,
    font: '600 12px/1.3 Roboto, sans-serif',
    whiteSpace: 'nowrap',
  },
}))

/** All keys that work on the screen it was opened over. */
export function GuiaAtajos({
  secciones,
  cerrar,
}: {
  /**
   * The titles serve as React keys, so no two sections may share one; within a section the same
   * goes for keys and description taken together.
   */
  secciones: readonly SeccionGuiaAtajos[]
  cerrar: () => void
}) {
  const salir = { accion: cerrar, etiqueta: 'Cerrar guía', enBarra: false, alEscribir: true }
  useAtajos(
    30,
    [
      { tecla: 'Escape', ...salir },
      { tecla: 'Enter', ...salir },
    ],
    { titulo: 'Guía de atajos', ocultaBarra: true },
  )
  return (
    <MarcoDialogo
      titulo="Atajos de teclado (Windows)"
      icono="keyboard_outlined"
      cerrar={cerrar}
      cancelar="Cerrar (Esc)"
      otras={[
        {
          etiqueta: 'Centro de ayuda',
          icono: 'help_outline',
          // The guide is an entry in the navigator's stack, so it is told to go before the help
          // page is opened.
          alPresionar: () => {
            cerrar()
            void abrirRuta('/ayuda')
          },
        },
      ]}
      ancho={600}
    >
      {secciones.map(({ titulo, entradas }) => (
        <Seccion key={titulo}>
          <h3>{titulo}</h3>
          <dl>
            {entradas.map(([descripcion, teclas]) => (
              <div key={`${teclas} ${descripcion}`}>
                <dt>{descripcion}</dt>
                <dd>
                  <kbd>{teclas}</kbd>
                </dd>
              </div>
            ))}
          </dl>
        </Seccion>
      ))}
    </MarcoDialogo>
  )
}
