import LinearProgress, { type LinearProgressProps } from '@mui/material/LinearProgress'

interface PropsAvance extends Pick<LinearProgressProps, 'className' | 'color' | 'style' | 'aria-hidden'> {
  /** What goes on, for whoever doesn't see the bar. */
  etiqueta: string
  /** 0 to 1. As long as nobody knows it the bar only says that something goes on. */
  fraccion?: number
}

/** How far something long has come. */
export const BarraAvance = ({ etiqueta, fraccion, ...barra }: PropsAvance) => (
  <LinearProgress
    {...barra}
    aria-label={etiqueta}
    variant={fraccion === undefined ? 'indeterminate' : 'determinate'}
    value={fraccion === undefined ? undefined : Math.min(100, fraccion * 100)}
  />
)
