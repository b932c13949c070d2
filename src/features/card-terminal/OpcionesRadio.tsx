/*
 * Draws a group of native radio inputs as rows, each with a number badge, a title and an optional
 * detail. The choice is held by the caller: it comes in as `valor`, a change goes out through
 * `alElegir`, and a row looks chosen once the new value is passed back down. The styles follow the
 * inputs' own `:checked` and `:focus-visible`, so no class has to track the choice. The badge just
 * shows its number; no key is bound here.
 */
import { styled } from '@mui/material/styles'
import { marca } from '#nav/keyboard/marcas'

/**
 * The input is made transparent, not `display: none`, because it must still take focus and the
 * arrow keys. It also has to stay before the badge in the markup: `~` matches later siblings only.
 */
const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 4,
  '& label': {
    display: 'flex',
    alignItems: 'center',
    gap: 12,
    minHeight: 44,
    padding: '6px 12px 6px 8px',
    border: '1px solid transparent',
    borderRadius: 12,
    cursor: 'pointer',
  },
  '& label:hover': { backgroundColor: palette.action.hover },
  '& label:has(:focus-visible)': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 1 },
  '& label:has(:checked)': {
    backgroundColor: palette.marca.suave,
    color: palette.marca.enSuave,
    borderColor: palette.marca.acento,
    fontWeight: 700,
  },
  '& input': { position: 'absolute', opacity: 0, pointerEvents: 'none' },
  '& .tecla': {
    display: 'grid',
    placeItems: 'center',
    width: 28,
    height: 28,
    borderRadius: 8,
    fontWeight: 700,
    backgroundColor: palette.marca.campo,
    color: palette.text.secondary,
  },
  '& :checked ~ .tecla': { backgroundColor: palette.primary.main, color: palette.primary.contrastText },
  '& small': { display: 'block', fontWeight: 400 },
}))

interface PropsOpciones {
  /**
   * Read out as the group's name and also used as the `name` of its radios, so two groups with the
   * same label in one form would act as one.
   */
  etiqueta: string
  /**
   * Should equal the `valor` of one option; otherwise no row is checked and `autoFocus` has
   * nowhere to land.
   */
  valor: string
  /** `numero` is the key that chooses it. */
  opciones: readonly { valor: string; titulo: string; detalle?: string; icono?: string; numero: number }[]
  alElegir: (valor: string) => void
  /** The arrows go through them at once. */
  autoFocus?: boolean
}

/** One of a few, each with its number. */
export const OpcionesRadio = ({ etiqueta, valor: elegido, opciones, alElegir, autoFocus }: PropsOpciones) => (
  <Marco role="radiogroup" aria-label={etiqueta}>
    {opciones.map(({ valor, titulo, detalle, icono, numero }) => (
      <label key={valor}>
        <input
          type="radio"
          name={etiqueta}
          checked={valor === elegido}
          autoFocus={autoFocus && valor === elegido}
          onChange={() => alElegir(valor)}
          {...marca('casilla', titulo, icono)}
        />
        <span className="tecla">{numero}</span>
        <span>
          {titulo}
          {detalle && <small>{detalle}</small>}
        </span>
      </label>
    ))}
  </Marco>
)
