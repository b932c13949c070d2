/*
 * Frames a control with its label above and a single note below. The control comes as `children`,
 * and the label reaches it through `id`, so both must carry the same one.
 */
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { porTema } from '../porTema'

interface PropsMarcoCampo {
  /** Of the control that the label belongs to. */
  id: string
  etiqueta?: string
  requerido?: boolean
  ayuda?: ReactNode
  error?: string
  children: ReactNode
}

const Marco = styled('div')(
  porTema(({ palette }) => ({
    minWidth: 0,
    width: '100%',
    '& > label': {
      display: 'block',
      marginBottom: 4,
      fontSize: 13,
      fontWeight: 600,
      lineHeight: 1.3,
      color: palette.text.secondary,
    },
    '& .requerido': { color: palette.error.main },
    '& .nota': { margin: '4px 14px 0', fontSize: 13, lineHeight: 1.35, color: palette.text.secondary },
    '& .falla': { color: palette.error.main, fontWeight: 500 },
  })),
)

/**
 * Derived from the id of the control, so that whoever draws the control can refer to its note:
 * `precio` gives `precio-ayuda`.
 */
export const idAyuda = (id: string) => `${id}-ayuda`

/** What stands around the control of every field: its label above, help or error below. */
export function MarcoCampo({ id, etiqueta = '', requerido, ayuda, error, children }: PropsMarcoCampo) {
  // A blank label draws no element. An error takes the place of the help. The live region stays in
  // the page even when empty, because screen readers announce what changes inside a region they
  // already know.
  return (
    <Marco>
      {etiqueta.trim() && (
        <label htmlFor={id}>
          {etiqueta}
          {requerido && (
            <span className="requerido" aria-hidden>
              {' *'}
            </span>
          )}
        </label>
      )}
      {children}
      <div id={idAyuda(id)} aria-live="polite">
        {error ? <p className="nota falla">{error}</p> : ayuda && <p className="nota">{ayuda}</p>}
      </div>
    </Marco>
  )
}
