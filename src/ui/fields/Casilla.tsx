import Checkbox from '@mui/material/Checkbox'
import { marca } from '#nav/keyboard/marcas'
import { intentar } from '../dialogs/intentar'
import { FilaMarcable } from '../lists/FilaMarcable'
import type { PropsInterruptor } from './Interruptor'

interface PropsCasilla extends PropsInterruptor {
  /** Some of what it stands for is ticked. */
  parcial?: boolean
  /** Nothing goes on until it is ticked: there the focus is led. */
  falta?: boolean
}

/** A box to tick, where several are chosen; a setting takes `Interruptor`. */
export function Casilla({
  etiqueta,
  valor,
  alCambiar,
  deshabilitado,
  solo,
  parcial,
  falta,
  ...fila
}: PropsCasilla) {
  const caja = (
    <Checkbox
      checked={valor}
      indeterminate={parcial}
      disabled={deshabilitado}
      onChange={evento => void intentar(alCambiar, evento.target.checked)}
      slotProps={{ input: { 'aria-label': etiqueta, 'aria-invalid': falta, ...marca('casilla', etiqueta) } }}
      sx={{ margin: solo ? 0 : '-4px 0 -4px -9px' }}
    />
  )
  if (solo) return caja
  return <FilaMarcable {...fila} etiqueta={etiqueta} deshabilitada={deshabilitado} inicio={caja} />
}
