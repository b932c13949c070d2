/*
 * Draws a number between two buttons that lower and raise it. It holds no state: the screen passes
 * the value, changes it in the callbacks and passes the new one back.
 */
import { styled } from '@mui/material/styles'
import { porTema } from '../porTema'
import { velo } from '../temas'
import { formatearCantidad } from '../text/formato'
import { BotonIcono } from './BotonIcono'

interface PropsAjustador {
  /** What the value counts: "Cantidad". */
  etiqueta: string
  /**
   * Shown through formatearCantidad in a polite live region, so a screen reader tells the new
   * value while the focus stays on the button.
   */
  valor: number
  /** Limits are the screen's: one that can't go on leaves its action out. */
  alDisminuir?: () => unknown
  alAumentar?: () => unknown
}

/**
 * Only enabled buttons get the accent colour, so one that can't go on looks different.
 */
const Pastilla = styled('div')(
  porTema(({ palette }) => ({
    display: 'inline-flex',
    alignItems: 'center',
    padding: 3,
    border: `1px solid ${palette.marca.contornoCampo}`,
    borderRadius: 30,
    '& output': { minWidth: 44, padding: '0 6px', textAlign: 'center', fontWeight: 700 },
    '& button:enabled': { color: palette.primary.main, backgroundColor: velo(palette.marca.acento, 0.12) },
  })),
)

/** A value between "less" and "more". */
export function AjustadorValor({ etiqueta, valor, alDisminuir, alAumentar }: PropsAjustador) {
  return (
    <Pastilla role="group" aria-label={etiqueta}>
      <BotonIcono icono="remove" etiqueta="Disminuir" tamano={20} alPresionar={alDisminuir} />
      <output aria-live="polite">{formatearCantidad(valor)}</output>
      <BotonIcono icono="add" etiqueta="Aumentar" tamano={20} alPresionar={alAumentar} />
    </Pastilla>
  )
}
