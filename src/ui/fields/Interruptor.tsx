/*
 * Draws an on/off setting that holds no state: the switch shows `valor`, and a flip only asks for
 * a change through `alCambiar`. The same switch is returned either bare or at the end of a
 * `FilaMarcable` row.
 */
import Switch from '@mui/material/Switch'
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { intentar } from '../dialogs/intentar'
import { FilaMarcable } from '../lists/FilaMarcable'
import { porTema } from '../porTema'

/**
 * `Casilla` extends these props, so a change here reaches the tick box, too.
 */
export interface PropsInterruptor {
  etiqueta: string
  valor: boolean
  /**
   * May return a promise: the call runs through `intentar`, which deals with its failure.
   */
  alCambiar: (valor: boolean) => unknown
  /** A second line that says what it does. */
  detalle?: ReactNode
  icono?: string
  deshabilitado?: boolean
  /** The control alone; its label stays for screen readers. */
  solo?: boolean
}

const Llave = styled(Switch)(
  porTema(({ palette }) => ({
    marginRight: -6,
    '& .MuiSwitch-track': { backgroundColor: palette.marca.etiquetaCampo, opacity: 0.6 },
    '& .MuiSwitch-switchBase.Mui-focusVisible .MuiSwitch-thumb': {
      outline: `2px solid ${palette.text.primary}`,
      outlineOffset: 1,
    },
  })),
)

/** A setting that is on or off, as a whole row. */
export function Interruptor({ etiqueta, valor, alCambiar, deshabilitado, solo, ...fila }: PropsInterruptor) {
  const llave = (
    <Llave
      checked={valor}
      disabled={deshabilitado}
      onChange={evento => void intentar(alCambiar, evento.target.checked)}
      slotProps={{
        input: {
          role: 'switch',
          'aria-label': etiqueta,
          ...marca('interruptor', etiqueta),
        },
      }}
    />
  )
  // Bare, the switch leaves out whatever is in `fila`, so `detalle` and `icono` have no effect
  // here.
  if (solo) return llave
  return <FilaMarcable {...fila} etiqueta={etiqueta} deshabilitada={deshabilitado} final={llave} />
}
