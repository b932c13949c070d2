/*
 * Draws a button with a label above a value, and hands the label and `valor` to `copiarCampo` on a
 * click. Its tints hang on one CSS variable, `--tono`: the styles set it to the primary colour of
 * the theme, and an inline style replaces it where `color` is given. `destacada` chooses the
 * larger, tinted form.
 */
import { styled } from '@mui/material/styles'
import { marca } from '#nav/keyboard/marcas'
import { copiarCampo } from '../dialogs/avisos'
import { porTema } from '../porTema'
import { RADIO_CONTROL, velo } from '../temas'
import type { PropsCopiable } from './FilaCopiable'
import { Icono } from './Icono'
import { enRenglones } from './recorte'

/**
 * `--letra` is worked out from `--tono` on this same element, so a tone set inline reaches it too.
 * The highlighted value may take two lines, as its nested rule is more specific than the plain
 * `.valor` one.
 */
const Ficha = styled('button')(
  porTema(({ palette }) => ({
    '--tono': palette.primary.main,
    // Colours are given as they look by day.
    '--letra': palette.mode === 'dark' ? 'color-mix(in srgb, var(--tono) 55%, #fff)' : 'var(--tono)',
    display: 'inline-flex',
    alignItems: 'center',
    gap: 8,
    maxWidth: 220,
    minHeight: 44,
    padding: '6px 10px',
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: RADIO_CONTROL,
    backgroundColor: velo(palette.background.paper, 0.72),
    color: palette.text.primary,
    textAlign: 'left',
    cursor: 'copy',
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}` },
    '& > .icono': { color: 'var(--letra)' },
    '& .copia': { color: palette.text.secondary },
    '& .cuerpo': { minWidth: 0 },
    '& .etiqueta': {
      display: 'block',
      fontSize: 13,
      fontWeight: 500,
      color: palette.text.secondary,
    },
    '& .valor': {
      fontSize: 18,
      fontWeight: 700,
      lineHeight: 1.2,
      fontVariantNumeric: 'tabular-nums',
      ...enRenglones(1),
      overflowWrap: 'anywhere',
    },
    '&.destacada': {
      maxWidth: 280,
      backgroundColor: 'color-mix(in srgb, var(--tono) 8%, transparent)',
      borderColor: 'color-mix(in srgb, var(--tono) 45%, transparent)',
      '& .valor': { fontSize: 26, color: 'var(--letra)', WebkitLineClamp: 2 },
    },
  })),
)

interface PropsFicha extends PropsCopiable {
  /**
   * A CSS colour that `color-mix` can take; left out or empty, the primary colour stays.
   */
  color?: string
  destacada?: boolean
}

/** A value that people ask for, as a chip; a click copies it. */
export function FichaCopiable({ etiqueta, valor, texto = valor, icono, color, destacada }: PropsFicha) {
  // The copy is of `valor` even where `texto` shows something else, such as a formatted figure.
  return (
    <Ficha
      {...marca('tarjeta', `Copiar ${etiqueta}`, icono)}
      type="button"
      className={destacada ? 'destacada' : ''}
      style={color ? ({ '--tono': color } as object) : undefined}
      onClick={() => void copiarCampo(etiqueta, valor)}
    >
      {icono && <Icono nombre={icono} tamano={destacada ? 18 : 15} />}
      <span className="cuerpo">
        <span className="etiqueta">{etiqueta}</span>
        <span className="valor">{texto}</span>
      </span>
      <Icono nombre="content_copy" tamano={13} className="copia" />
    </Ficha>
  )
}
