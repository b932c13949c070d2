import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { useOcupado } from '#ui/fields/useOcupado'
import { Icono } from '#ui/text/Icono'

interface PropsFila {
  titulo: string
  detalle?: string
  icono?: string
  /** In place of the icon. */
  inicio?: ReactNode
  /** An icon at the end, in place of the arrow of what opens something. */
  fin?: string
  /** May answer a promise: the row is busy until it ends. Missing: it only tells something. */
  alPresionar?: () => unknown
  /** What it would start runs already, begun elsewhere. */
  ocupada?: boolean
}

const Fila = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: 12,
  minHeight: 40,
  padding: '4px 0',
  '@media (pointer: coarse)': { minHeight: 48 },
  '& > .icono': { color: palette.text.secondary },
  '& .textos': { flex: 1, minWidth: 0 },
  '& small': {
    display: 'block',
    marginTop: 2,
    fontSize: 13,
    lineHeight: 1.35,
    color: palette.text.secondary,
  },
  // Its surface reaches beyond the text, which stays in line with the rows that only tell something.
  '&:is(button)': {
    width: 'calc(100% + 16px)',
    margin: '0 -8px',
    padding: '4px 8px',
    borderRadius: 10,
    textAlign: 'start',
    '@media (hover: hover)': { '&:hover': { background: palette.action.hover } },
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}` },
  },
}))

/** One row of a section that opens something, or only tells it. */
export function FilaOpcion({ titulo, detalle, icono, inicio, fin, alPresionar, ocupada }: PropsFila) {
  const [presionada, presionar] = useOcupado(ocupada ? undefined : alPresionar)
  const ocupado = presionada || ocupada
  const signo = inicio ?? (icono && <Icono nombre={icono} tamano={22} />)
  const contenido = (
    <>
      {ocupado && signo ? (
        <CircularProgress size={22} thickness={4.5} color="inherit" aria-hidden style={{ flexShrink: 0 }} />
      ) : (
        signo
      )}
      <span className="textos">
        {titulo}
        {detalle && <small>{detalle}</small>}
      </span>
    </>
  )
  if (!alPresionar)
    return (
      <Fila className="fila-seccion">
        {contenido}
        {fin && <Icono nombre={fin} tamano={20} />}
      </Fila>
    )
  return (
    <Fila
      as="button"
      className="fila-seccion"
      {...marca('tarjeta', titulo, icono)}
      aria-busy={ocupado || undefined}
      onClick={() => void presionar()}
    >
      {contenido}
      <Icono nombre={fin ?? 'chevron_right'} tamano={20} />
    </Fila>
  )
}
