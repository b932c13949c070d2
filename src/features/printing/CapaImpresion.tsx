/*
 * Shows a bar at the bottom of the window with one row for each printer that somebody waits for.
 * The rows read the shared print queue, whose observable state redraws them as blocks go out, and
 * their button acts on that same queue. Apart from that, the PDF engine and reader are made ready
 * once, a little after mounting.
 */
import { keyframes, styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { prepararLectorPdf } from '#business/paper/lector'
import { prepararMotorPdf } from '#business/paper/motor'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { Boton } from '#ui/fields/Boton'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'
import { type ColaDeEquipo, colaImpresion } from './ColaImpresion'
import { hayImpresoraTickets } from './puertas'

/** A ticket that is out in a moment needs no bar. */
const aparecer = keyframes`from { opacity: 0; visibility: hidden }`

/**
 * `backwards` holds the hidden first frame through the 700 ms delay, so a queue that empties
 * sooner is unmounted before it was ever seen.
 */
const Barra = styled('div')(({ theme: { zIndex, palette } }) => ({
  position: 'fixed',
  zIndex: zIndex.snackbar,
  left: 12,
  right: 12,
  bottom: 'calc(env(safe-area-inset-bottom, 0px) + 76px)',
  maxWidth: 420,
  margin: '0 auto',
  borderRadius: 12,
  border: `1px solid ${palette.divider}`,
  background: palette.background.paper,
  boxShadow: '0 8px 24px #0004',
  animation: `${aparecer} 1ms 700ms backwards`,
  '& .cola': {
    display: 'grid',
    gridTemplateColumns: 'auto minmax(0, 1fr) auto',
    alignItems: 'center',
    gap: 12,
    padding: '8px 8px 8px 14px',
  },
  '& .titulo': { fontSize: 14, ...enUnRenglon },
  '& .MuiLinearProgress-root': { margin: '6px 0' },
  '& small': { color: palette.text.secondary },
}))

/**
 * Jobs can wait while none prints, as when the queue is just trying whether the printer answers. A
 * job being cancelled stays `actual` until its current block is written.
 */
function textoTrabajo({ actual }: ColaDeEquipo): string {
  if (!actual) return 'Preparando impresión…'
  const { datos, cancelacionPedida } = actual
  return cancelacionPedida ? `Cancelando ${datos.titulo}…` : `Imprimiendo ${datos.titulo}`
}

/** The first ticket then prints as fast as the tenth. Without a printer it would only hold up a phone for a second. */
async function preparar() {
  if (!hayImpresoraTickets()) return
  await prepararMotorPdf()
  await prepararLectorPdf()
}

/**
 * Cancelling covers the whole printer, the waiting jobs too, and not just the one named in the
 * row.
 */
const FilaCola = observer(({ cola }: { cola: ColaDeEquipo }) => (
  <div className="cola">
    <Icono nombre="print_outlined" tamano={22} />
    <div>
      <div className="titulo">{textoTrabajo(cola)}</div>
      <BarraAvance etiqueta="Avance de la impresión" fraccion={cola.actual?.progreso} />
      {cola.enEspera > 0 && <small>{cola.enEspera} más en cola</small>}
    </div>
    <Boton
      variante="texto"
      etiqueta="Cancelar"
      alPresionar={() => colaImpresion().cancelarTodo(cola.equipo)}
    />
  </div>
))

/** What the printers are busy with, over every page. */
export const CapaImpresion = observer(() => {
  useEffect(() => {
    // This is only a head start, so a failure is swallowed here.
    const reloj = setTimeout(() => preparar().catch(() => {}), 4000)
    return () => clearTimeout(reloj)
  }, [])
  // A printer with labels alone is left out. With one ticket waiting behind them its row appears,
  // names the labels and says "1 más en cola".
  const colas = colaImpresion().colas.filter(({ urge }) => urge)
  if (!colas.length) return null
  return (
    <Barra role="status">
      {colas.map(cola => (
        <FilaCola key={cola.equipo} cola={cola} />
      ))}
    </Barra>
  )
})
