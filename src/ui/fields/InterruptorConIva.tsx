/*
 * Draws a chip that works as a switch for whether a price carries its tax. It keeps no state:
 * colours, icon and explanation follow `conIva`, and a press hands the opposite value to
 * `alCambiar` through `intentar`, so the chip looks the same until the parent passes the new
 * value.
 */
import Chip from '@mui/material/Chip'
import { marca } from '#nav/keyboard/marcas'
import { intentar } from '../dialogs/intentar'
import { pista } from '../pistas'
import { Icono } from '../text/Icono'

/** Beside a price: whether it was typed with the tax in it. */
export function InterruptorConIva({
  conIva,
  alCambiar,
}: {
  conIva: boolean
  alCambiar: (conIva: boolean) => unknown
}) {
  // One text for both the hint and the description that is read out, so the two can't differ.
  const explicacion = conIva ? 'Incluye IVA: se guarda sin IVA' : 'Toca si el precio ya trae IVA'
  return (
    <Chip
      {...marca('interruptor', 'c/IVA')}
      {...pista(explicacion)}
      clickable
      role="switch"
      aria-checked={conIva}
      aria-description={explicacion}
      label="c/IVA"
      variant={conIva ? 'filled' : 'outlined'}
      icon={<Icono nombre={conIva ? 'check_circle' : 'radio_button_unchecked'} tamano={14} />}
      onClick={() => void intentar(alCambiar, !conIva)}
      sx={
        conIva
          ? {
              '&&': { backgroundColor: 'primary.main', color: 'primary.contrastText' },
              '& .icono': { color: 'inherit' },
            }
          : { '&&': { backgroundColor: 'transparent', borderColor: 'marca.contornoCampo' } }
      }
    />
  )
}
