import { styled } from '@mui/material/styles'
import { porTema } from '../porTema'
import { RADIO_CONTROL } from '../temas'

/**
 * The frame of a text field: what stands before the text and after it (`junto`), and a border above all (`borde`). Not the
 * toolkit's own: each letter that is typed draws all of it anew, and on a cheap phone that is seen.
 */
export const CajaCampo = styled('div')(
  porTema(({ palette, typography }) => ({
    ...typography.body1,
    position: 'relative',
    display: 'flex',
    alignItems: 'center',
    boxSizing: 'border-box',
    width: '100%',
    borderRadius: RADIO_CONTROL,
    backgroundColor: palette.marca.entrada,
    color: palette.text.primary,
    fontSize: 14,
    '& > input, & > textarea': {
      flex: '1 1 0',
      minWidth: 0,
      width: '100%',
      height: 44,
      margin: 0,
      padding: '11px 14px',
      boxSizing: 'border-box',
      border: 0,
      outline: 0,
      borderRadius: 'inherit',
      background: 'none',
      color: 'inherit',
      font: 'inherit',
      lineHeight: 1.35,
      letterSpacing: 'inherit',
      textOverflow: 'ellipsis',
    },
    '& > textarea': { height: 'auto', fieldSizing: 'content', resize: 'none', overflowY: 'auto' },
    '& > ::placeholder': { color: palette.marca.etiquetaCampo, opacity: 1 },
    '& > .junto': {
      display: 'flex',
      alignItems: 'center',
      flexShrink: 0,
      marginLeft: 10,
      maxHeight: '2em',
      whiteSpace: 'nowrap',
      color: palette.action.active,
    },
    '& > input ~ .junto, & > textarea ~ .junto': { margin: '0 6px 0 8px' },
    '& > .junto + input, & > .junto + textarea': { paddingLeft: 4 },
    '&.termina > input, &.termina > textarea': { paddingRight: 4 },
    '& > .borde': {
      position: 'absolute',
      inset: 0,
      pointerEvents: 'none',
      border: `1px solid ${palette.marca.contornoCampo}`,
      borderRadius: 'inherit',
    },
    '&:hover > .borde': { borderColor: palette.marca.etiquetaCampo },
    '& > :focus ~ .borde': { borderWidth: 2, borderColor: palette.marca.acento },
    '& > [aria-invalid=true] ~ .borde': { borderColor: palette.error.main },
    '& > :disabled': { color: palette.text.disabled, WebkitTextFillColor: 'currentColor', cursor: 'default' },
    '& > :disabled ~ .borde': { borderColor: palette.action.disabled },
    '&.numero > input': { fontVariantNumeric: 'tabular-nums' },
    '&.compacto': {
      fontSize: 13,
      '& > input': { padding: '6px 10px', height: 34 },
      '@media (pointer: coarse)': { fontSize: 16, '& > input': { height: 44 } },
    },
    '&.fijo': { backgroundColor: palette.marca.campo, '& > .borde': { borderStyle: 'dashed' } },
    '&.abre, &.abre > input': { cursor: 'pointer' },
  })),
)
