/*
 * Draws the wizard step with a search field, a grid of radio cards for the types of business, and
 * a footer with the ways back and on. The search text is local to the step, while the chosen type
 * belongs to the controller: cards and digit keys hand a key to its `seleccionarGiro`, and the
 * observer redraws the cards from its `giro`. F2, Enter, the search field and the footer button
 * share `continuar`, which weighs the chosen type against the cards that the search leaves
 * visible.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { Boton } from '#ui/fields/Boton'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { porTema } from '#ui/porTema'
import { Icono } from '#ui/text/Icono'
import { filtrarGiros, type Giro, giros } from '../giros'
import type { ControladorAsistente } from './ControladorAsistente'
import { CuerpoPaso, PiePaso } from './piezas'

const Rejilla = styled('div')({
  display: 'grid',
  gridTemplateColumns: '1fr 1fr',
  gap: 10,
  '@media (min-width: 572px)': { gridTemplateColumns: '1fr 1fr 1fr' },
})

/**
 * The label wraps a transparent radio that is stretched over the whole card, so the browser's own
 * input takes taps, focus and arrow keys. `position: relative` is what keeps that input within its
 * card. How a chosen or focused card looks follows from the state of the input through `:has()`.
 */
const Tarjeta = styled('label')(
  porTema(({ palette }) => ({
    position: 'relative',
    display: 'flex',
    flexDirection: 'column',
    justifyContent: 'space-between',
    gap: 10,
    minHeight: 136,
    padding: 12,
    borderRadius: 12,
    boxShadow: `inset 0 0 0 1px ${palette.marca.contorno}`,
    background: palette.background.paper,
    cursor: 'pointer',
    '@media (hover: hover)': { '&:hover': { boxShadow: `inset 0 0 0 1px ${palette.marca.acento}` } },
    '&:has(:checked)': {
      background: palette.marca.suave,
      color: palette.marca.enSuave,
      boxShadow: `inset 0 0 0 2px ${palette.primary.main}`,
    },
    '&:has(:focus-visible)': { outline: `2px solid ${palette.text.primary}`, outlineOffset: 2 },
    '& input': { position: 'absolute', inset: 0, margin: 0, opacity: 0, cursor: 'inherit' },
    '& .arriba': { display: 'flex', justifyContent: 'space-between' },
    '& .arriba > .icono': { color: palette.primary.main },
    // The same hue, but never too dark or too pale for the theme.
    '& .signo': {
      '--vivo': `oklch(from var(--color) ${palette.mode === 'dark' ? 'max(l, 0.75)' : 'min(l, 0.55)'} c h)`,
      display: 'grid',
      placeItems: 'center',
      width: 36,
      height: 36,
      borderRadius: 10,
      background: 'color-mix(in srgb, var(--vivo) 14%, transparent)',
      color: 'var(--vivo)',
    },
    '& .titulo': { display: 'block', fontWeight: 700, lineHeight: 1.15 },
    '& .lema': {
      display: 'block',
      marginTop: 3,
      fontSize: 13,
      lineHeight: 1.2,
      color: palette.text.secondary,
    },
    '&:has(:checked) .lema': { color: 'inherit' },
  })),
)

/**
 * A radio that is already checked fires no change event, so the click handler is set only on the
 * chosen card; set on all of them, it would report a tap on another card twice. The colour of the
 * type enters as `--color`, from which the styles above derive a readable shade.
 */
const TarjetaGiro = ({ giro, elegido, alElegir }: { giro: Giro; elegido: boolean; alElegir: () => void }) => (
  <Tarjeta>
    <input
      type="radio"
      name="giro"
      checked={elegido}
      onChange={alElegir}
      // Once more: its modules and products as they were proposed.
      onClick={elegido ? alElegir : undefined}
      aria-label={`${giro.titulo}. ${giro.lema}`}
      {...marca('casilla', giro.titulo, giro.icono)}
    />
    <span className="arriba">
      <span className="signo" style={{ ['--color' as string]: giro.color }}>
        <Icono nombre={giro.icono} tamano={20} />
      </span>
      {elegido && <Icono nombre="check_circle" tamano={20} />}
    </span>
    <span>
      <span className="titulo">{giro.titulo}</span>
      <span className="lema">{giro.lema}</span>
    </span>
  </Tarjeta>
)

/** What kind of business it is. */
export const PasoGiro = observer(({ asistente }: { asistente: ControladorAsistente }) => {
  const [busqueda, setBusqueda] = useState('')
  // Null while nothing matches, because the grid isn't drawn then; the effect below also finds
  // nothing when the search hides the checked card. It depends on `giro` alone, so that typing in
  // the search doesn't lose the focus to a card.
  const rejilla = useRef<HTMLDivElement>(null)
  const { giro } = asistente
  const visibles = filtrarGiros(busqueda)
  /** Nobody goes on with a type that the search hides: what he sees is what he means. */
  const continuar = () => {
    // With «papeleria» chosen and only «ferreteria» left by the search, this hands over
    // `ferreteria` instead of going to step 3.
    const [primero] = visibles
    // Nothing matches, so there is nothing to choose: the search is emptied and the step stays.
    if (!primero) return setBusqueda('')
    if (visibles.some(({ clave }) => clave === giro)) return asistente.irAPaso(3)
    asistente.seleccionarGiro(primero.clave)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: the arrows go on from the type that is chosen, also by its number
  useEffect(() => rejilla.current?.querySelector<HTMLElement>(':checked')?.focus(), [giro])

  // The digits count through the full list, not through what the search leaves: index 0 gets "1",
  // index 8 gets "9", and a tenth type has no key. So a digit means the same type whatever is
  // typed in the search.
  useAtajos(11, [
    ...giros.slice(0, 9).map(({ clave, titulo, enLista = titulo }, i) => ({
      tecla: String(i + 1),
      accion: () => asistente.seleccionarGiro(clave),
      etiqueta: enLista,
    })),
    { tecla: 'F2', accion: continuar, etiqueta: 'Continuar' },
    { tecla: 'Enter', accion: continuar, etiqueta: 'Continuar' },
  ])
  return (
    <>
      <CuerpoPaso>
        <header>
          <h1>¿Cuál es el giro de tu negocio?</h1>
          <p>Preparamos los módulos y un catálogo inicial pensado para ti.</p>
        </header>
        <CampoBuscador valor={busqueda} alCambiar={setBusqueda} pista="Buscar giro…" alEnviar={continuar} />
        {visibles.length > 0 ? (
          <Rejilla ref={rejilla} role="radiogroup" aria-label="Giro del negocio">
            {visibles.map(uno => (
              <TarjetaGiro
                key={uno.clave}
                giro={uno}
                elegido={uno.clave === giro}
                alElegir={() => asistente.seleccionarGiro(uno.clave)}
              />
            ))}
          </Rejilla>
        ) : (
          <p style={{ textAlign: 'center' }}>No hay giros que coincidan con «{busqueda.trim()}».</p>
        )}
      </CuerpoPaso>
      <PiePaso>
        <Boton icono="arrow_back" etiqueta="Atrás" alPresionar={() => asistente.irAPaso(1)} />
        <Boton variante="relleno" icono="arrow_forward" etiqueta="Continuar" alPresionar={continuar} />
      </PiePaso>
    </>
  )
})
