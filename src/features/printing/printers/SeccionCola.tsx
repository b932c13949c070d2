/*
 * Shows the jobs of the shared print queue, newest position first, with their state, progress and
 * actions. SeccionCola reads the lists from colaImpresion() and draws one Trabajo for each job;
 * cancelling and retrying go back to the same queue, which changes the jobs. Since the rows are
 * observers, progress on one job can redraw its row without redrawing the whole list.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { Boton } from '#ui/fields/Boton'
import { Seccion } from '#ui/pages/Seccion'
import { Icono } from '#ui/text/Icono'
import { colaImpresion, type TrabajoImpresion } from '../ColaImpresion'

/**
 * Indexed directly by trabajo.estado, so each state of a job needs an entry here.
 */
const ICONOS = {
  enCola: 'schedule_rounded',
  imprimiendo: 'print_outlined',
  terminado: 'check_rounded',
  cancelado: 'block_rounded',
  error: 'error_outline_rounded',
} as const

/**
 * The order of the tests matters. Waiting and printing are settled first; then aMedias goes before
 * the error and the final states, so a job that stopped partway says where it stopped, whether it
 * failed or was cancelled. While printing, a pending cancellation replaces the percentage;
 * otherwise a progreso of 0.456 reads 46%.
 */
function textoEstado(trabajo: TrabajoImpresion): string {
  const { estado, cancelacionPedida, progreso, mensajeError, aMedias, parada } = trabajo
  if (estado === 'enCola') return 'En cola'
  if (estado === 'imprimiendo')
    return cancelacionPedida ? 'Cancelando…' : `Imprimiendo ${Math.round(progreso * 100)}%`
  if (aMedias) return `Se detuvo en ${parada}`
  if (estado === 'error') return `Error: ${mensajeError}`
  return estado === 'terminado' ? 'Terminado' : 'Cancelado'
}

const Lista = styled('ul')(({ theme: { palette } }) => ({
  margin: 0,
  padding: 0,
  listStyle: 'none',
  '& li': { display: 'flex', alignItems: 'center', gap: 12, padding: '6px 0' },
  '& li > div': { flex: 1, minWidth: 0 },
  '& small': { display: 'block', color: palette.text.secondary },
  '& .titulo::first-letter': { textTransform: 'uppercase' },
  '& .icono': { color: palette.text.secondary },
}))

/**
 * The cancel button goes away once cancellation is requested, though the job may still be active,
 * so it can't be asked for twice from here. The retry button exists only when reintento has text,
 * and that text is its label.
 */
const Trabajo = observer(({ trabajo }: { trabajo: TrabajoImpresion }) => (
  <li>
    <Icono nombre={ICONOS[trabajo.estado]} tamano={22} />
    <div>
      <div className="titulo">{trabajo.datos.titulo}</div>
      <small>
        {textoEstado(trabajo)} · {trabajo.datos.destino}
      </small>
      {trabajo.estado === 'imprimiendo' && (
        <BarraAvance etiqueta={trabajo.datos.titulo} fraccion={trabajo.progreso} />
      )}
    </div>
    {trabajo.activo && !trabajo.cancelacionPedida && (
      <Boton variante="texto" etiqueta="Cancelar" alPresionar={() => colaImpresion().cancelar(trabajo)} />
    )}
    {trabajo.reintento && (
      <Boton
        variante="texto"
        etiqueta={trabajo.reintento}
        alPresionar={() => void colaImpresion().reintentar(trabajo)}
      />
    )}
  </li>
))

/** What waits for the printer, and what became of the last jobs. */
export const SeccionCola = observer(() => {
  // Rows are reversed for display, but their keys count from the oldest: with three jobs the
  // newest has key 3 and the oldest key 1. A fourth job added at the end takes key 4 and the
  // others keep theirs, whereas a plain index would shift every row.
  const { trabajos, activos, cancelarTodo, limpiarTerminados } = colaImpresion()
  return (
    <Seccion titulo="Cola de impresión" icono="receipt_long_outlined" subtitulo="Trabajos pendientes.">
      {trabajos.length === 0 && 'Lo que se imprime aparece aquí y se puede cancelar.'}
      <Lista>
        {trabajos.toReversed().map((trabajo, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: jobs have no name of their own, and their rows no state
          <Trabajo key={trabajos.length - i} trabajo={trabajo} />
        ))}
      </Lista>
      {trabajos.length > 0 && (
        <div style={{ display: 'flex', gap: 8 }}>
          {activos.length > 0 && <Boton etiqueta="Cancelar todo" alPresionar={() => cancelarTodo()} />}
          <Boton variante="texto" etiqueta="Limpiar" alPresionar={limpiarTerminados} />
        </div>
      )}
    </Seccion>
  )
})
