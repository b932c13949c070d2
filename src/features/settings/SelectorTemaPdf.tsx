/*
 * Shows a group of radio buttons for the colours of printed documents and saves the choice as the
 * preference pdfTema. The first choice follows the type of business, the others each stand for a
 * fixed palette. What is marked comes from the stored preference: a click saves through
 * PreferenciasApp, and the observer draws the group again once the preference has changed. No
 * choice is held in the component itself.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { colorCss } from '#data/settings/colorArgb'
import { type PaletaDocumento, paletaAutomatica, paletas } from '#data/settings/PaletaDocumento'
import { marca } from '#nav/keyboard/marcas'
import { buscar } from '#registry'
import { intentar } from '#ui/dialogs/intentar'
import { Icono } from '#ui/text/Icono'

/**
 * The radio button is invisible but stretched over its whole label, so it still takes clicks and
 * keyboard focus. What the user sees of its state is drawn on the label through :has(:checked) and
 * :has(:focus-visible). Hiding the input with display: none would take it out of the tab order.
 */
const Grupo = styled('fieldset')(({ theme: { palette } }) => ({
  margin: 0,
  padding: 0,
  border: 0,
  display: 'flex',
  flexWrap: 'wrap',
  gap: 8,
  '& label': {
    position: 'relative',
    display: 'flex',
    alignItems: 'center',
    gap: 10,
    minHeight: 40,
    padding: '4px 14px 4px 8px',
    borderRadius: 20,
    boxShadow: `inset 0 0 0 1px ${palette.marca.contornoCampo}`,
    cursor: 'pointer',
    '@media (pointer: coarse)': { minHeight: 48, borderRadius: 24 },
    '&:has(:checked)': {
      boxShadow: `inset 0 0 0 2px ${palette.primary.main}`,
      backgroundColor: palette.marca.suave,
      color: palette.marca.enSuave,
      '& small': { color: 'inherit' },
    },
    '&:has(:focus-visible)': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 2 },
  },
  '& .automatica': {
    flexBasis: '100%',
    borderRadius: 12,
    padding: '10px 14px',
    '& .icono': { marginLeft: 'auto' },
  },
  '& input': { position: 'absolute', opacity: 0, inset: 0, margin: 0, cursor: 'inherit' },
  '& small': { display: 'block', color: palette.text.secondary },
  '& .icono': { color: palette.primary.main },
}))

/** Both colours of a palette in one round sign. */
const Muestra = ({ colorPrincipal, colorAcento }: PaletaDocumento) => (
  <span
    aria-hidden
    style={{
      width: 26,
      height: 26,
      flexShrink: 0,
      borderRadius: '50%',
      border: '1px solid #ffffff80',
      background: `linear-gradient(135deg, ${colorCss(colorPrincipal)} 50%, ${colorCss(colorAcento)} 50%)`,
    }}
  />
)

/** The colours of printed documents: one of eight palettes, or whatever suits the type of business. */
export const SelectorTemaPdf = observer(function SelectorTemaPdf() {
  const preferencias = buscar('PreferenciasApp')
  // Worked out at each render, so the automatic choice can name and show the palette that it
  // amounts to for the business right now.
  const automatica = paletaAutomatica(buscar('ServicioModulos').giro)
  // The automatic choice comes first and the rest keep the order of paletas. Both kinds have the
  // same shape, which lets one loop draw them.
  const opciones = [
    { clave: '', paleta: automatica },
    ...paletas.map(paleta => ({ clave: paleta.clave, paleta })),
  ]
  // A radio button is checked by comparing its key with pdfTema, so the mark moves when the
  // preference changes and not by the click alone. The automatic label takes a row of its own and
  // names its present palette in small print.
  return (
    <Grupo aria-label="Tema de color">
      {opciones.map(({ clave, paleta }) => (
        <label key={clave} className={clave ? undefined : 'automatica'}>
          <input
            type="radio"
            name="tema-pdf"
            {...marca('casilla', paleta.nombre)}
            checked={preferencias.pdfTema === clave}
            onChange={() => void intentar(() => preferencias.cambiar({ pdfTema: clave }))}
          />
          <Muestra {...paleta} />
          {clave ? (
            paleta.nombre
          ) : (
            <span>
              Automático (según giro)
              <small>Ahora: {paleta.nombre}</small>
            </span>
          )}
          {!clave && !preferencias.pdfTema && <Icono nombre="check" tamano={20} />}
        </label>
      ))}
    </Grupo>
  )
})
