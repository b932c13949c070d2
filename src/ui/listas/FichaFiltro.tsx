/*
 * Draws a filter as a chip that can be pressed on and off; the state belongs to the caller, and a
 * press only asks for the opposite one through `intentar`.
 */
import Chip from '@mui/material/Chip'
import { marca } from '#nav/keyboard/marcas'
import { intentar } from '#ui/dialogos/intentar'
import { Icono } from '#ui/textos/Icono'

interface PropsFiltro {
  etiqueta: string
  activo: boolean
  /**
   * Gets the state wanted, not the present one.
   */
  alCambiar: (activo: boolean) => unknown
  icono?: string
  deshabilitado?: boolean
}

/** A filter that is on or off, as a chip. */
export function FichaFiltro({ etiqueta, activo, alCambiar, icono, deshabilitado }: PropsFiltro) {
  // While on, the check mark takes the place of the filter's own icon.
  const signo = activo ? 'check' : icono
  return (
    <Chip
      {...marca('interruptor', etiqueta, icono)}
      clickable
      aria-pressed={activo}
      label={etiqueta}
      color={activo ? 'primary' : 'default'}
      icon={signo ? <Icono nombre={signo} tamano={16} /> : undefined}
      disabled={deshabilitado}
      onClick={() => void intentar(alCambiar, !activo)}
    />
  )
}
