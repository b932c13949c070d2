/*
 * Shows an outcome in a small alert dialog with a single button. The tone chooses icon, colour and
 * sound, while the button and three keys lead to the same `cerrar`. The caller decides whether it
 * is open: it is drawn open for as long as it is mounted.
 */
import Dialog from '@mui/material/Dialog'
import { styled } from '@mui/material/styles'
import { useEffect, useId } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { Boton } from '../fields/Boton'
import { Icono } from '../text/Icono'
import type { TonoAviso } from '../tonos'
import { SOBRE_TONO, TONOS_AVISO } from '../tonos'
import { sonarAviso } from './sonarAviso'

/**
 * `--tono` comes from the inline style of the paper. The hover state is named too, or MUI's own
 * hover colour would replace the tone under the pointer.
 */
const Marco = styled(Dialog)(({ theme: { palette } }) => ({
  '& .papel': { width: 360, borderRadius: 16, padding: '28px 16px 16px', textAlign: 'center' },
  '& h2': { margin: '16px 8px 8px', fontSize: 20, fontWeight: 700, lineHeight: 1.25 },
  '& p': {
    margin: '0 8px 24px',
    color: palette.text.secondary,
    whiteSpace: 'pre-line',
    overflowWrap: 'anywhere',
  },
  '& .icono': { margin: '0 auto' },
  '& .MuiButton-contained, & .MuiButton-contained:hover': {
    backgroundColor: 'var(--tono)',
    color: SOBRE_TONO,
  },
}))

interface PropsDialogoAviso {
  titulo: string
  mensaje: string
  tono: TonoAviso
  boton?: string
  cerrar: () => void
}

/** What something ended in. It waits until it has been read. */
export function DialogoAviso({ titulo, mensaje, tono, boton = 'Aceptar', cerrar }: PropsDialogoAviso) {
  const id = useId()
  const { color, icono } = TONOS_AVISO[tono]
  // Sounds once on appearing and again if the tone changes, but not at every redraw.
  useEffect(() => sonarAviso(tono), [tono])
  // F2 has index 1, so it alone gets `enBarra: false`; it closes the dialog like the other two.
  useAtajos(
    30,
    ['Enter', 'F2', 'Escape'].map((tecla, lugar) => ({
      tecla,
      accion: cerrar,
      etiqueta: boton,
      alEscribir: true,
      enBarra: lugar !== 1,
    })),
    { titulo },
  )
  // No `onClose` is given, so a click on the backdrop does nothing.
  return (
    <Marco
      open
      role="alertdialog"
      aria-labelledby={id}
      aria-describedby={`${id}m`}
      slotProps={{ paper: { className: 'papel', style: { ['--tono' as string]: color } } }}
    >
      <Icono nombre={icono} tamano={56} color={color} />
      <h2 id={id}>{titulo}</h2>
      <p id={`${id}m`}>{mensaje}</p>
      <Boton variante="relleno" ancho autoFocus etiqueta={boton} alPresionar={cerrar} />
    </Marco>
  )
}
