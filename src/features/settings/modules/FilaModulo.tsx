/*
 * Draws one module as a card with its sign, switch, title and a line on its state. The card keeps
 * no state of its own: it reads the switch through the controller, and a change goes back the same
 * way.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ModuloCatalogo } from '#nav/access/modulos'
import { tieneMosaico } from '#nav/routes/lugares'
import { Interruptor } from '#ui/fields/Interruptor'
import { porTema } from '#ui/porTema'
import { RADIO_TARJETA } from '#ui/temas'
import { Icono } from '#ui/text/Icono'
import type { ControladorModulos } from './ControladorModulos'

/**
 * Being a `label`, the card passes a click anywhere on it to the switch inside. The styles for
 * "on" hang on `:has(:checked)`, so they need a real checkable input in there. `--vivo` is the
 * module's colour with its lightness limited for contrast: a lightness of 0.4 rises to 0.75 in the
 * dark theme and stays 0.4 in the light one, where 0.52 is the most.
 */
const Ficha = styled('label')(
  porTema(({ palette }) => ({
    display: 'grid',
    gridTemplateColumns: 'auto minmax(0, 1fr)',
    gridTemplateRows: 'auto 1fr auto',
    alignItems: 'start',
    gap: '6px 8px',
    minHeight: 118,
    padding: '12px 10px 10px 12px',
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: RADIO_TARJETA,
    background: palette.background.paper,
    cursor: 'pointer',
    '--vivo': `oklch(from var(--color) ${palette.mode === 'dark' ? 'max(l, 0.75)' : 'min(l, 0.52)'} c h)`,
    '@media (hover: hover)': { '&:hover': { borderColor: palette.marca.acento } },
    '& .signo': {
      display: 'grid',
      placeItems: 'center',
      width: 38,
      height: 38,
      borderRadius: 11,
      background: palette.marca.campo,
      color: palette.text.secondary,
      transition: 'background-color 150ms',
    },
    '&:has(:checked) .signo': {
      background: `color-mix(in srgb, var(--vivo) ${palette.mode === 'dark' ? 22 : 14}%, transparent)`,
      color: 'var(--vivo)',
    },
    '& .llave': { justifySelf: 'end', marginTop: -2 },
    '& strong, & small': { gridColumn: '1 / -1', overflowWrap: 'anywhere' },
    '& strong': { fontSize: 14, fontWeight: 600, lineHeight: 1.25 },
    '& small': { fontSize: 13, color: palette.text.secondary },
    '&:has(:checked) small': { color: palette.primary.main, fontWeight: 600 },
  })),
)

/**
 * The order decides: a module with `sinCaptura` says so whether it is on or off.
 */
function estado({ clave, tarjetaInicio, sinCaptura }: ModuloCatalogo, encendido: boolean): string {
  if (sinCaptura) return 'Solo consulta: todavía no se puede registrar nada'
  if (!encendido) return 'Apagado'
  // The home screen is mentioned only if the catalogue gives the module a card and a place really
  // has a tile for it.
  return tarjetaInicio && tieneMosaico(clave) ? 'Visible en inicio' : 'Activo'
}

/** One module with its switch; the whole card is the switch. */
export const FilaModulo = observer(
  ({ modulo, controlador }: { modulo: ModuloCatalogo; controlador: ControladorModulos }) => {
    const { titulo, icono, color } = modulo
    const encendido = controlador.encendido(modulo)
    return (
      <Ficha style={{ ['--color' as string]: color }}>
        <span className="signo">
          <Icono nombre={icono} tamano={22} />
        </span>
        <span className="llave">
          <Interruptor
            solo
            etiqueta={titulo}
            valor={encendido}
            alCambiar={() => controlador.alternar(modulo)}
          />
        </span>
        <strong>{titulo}</strong>
        <small>{estado(modulo, encendido)}</small>
      </Ficha>
    )
  },
)
