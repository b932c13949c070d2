/*
 * Draws the inside of an open dropdown: a search field, the options that match, and a button to
 * add a new one where `alta` is given. `useHalladas` holds the text, the filtered options and the
 * index that the keys are on, and the outer component shares that state between field and list.
 * The focus belongs in the search field, which sends its keys to `teclear`; the marked row is made
 * known through `aria-activedescendant`. A virtualizer puts only the rows near the visible part
 * into the page.
 */
import { styled } from '@mui/material/styles'
import { useVirtualizer } from '@tanstack/react-virtual'
import { type CSSProperties, type KeyboardEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { altoVisible, conDedo } from '../pantalla'
import { porTema } from '../porTema'
import { velo } from '../temas'
import { Icono } from '../text/Icono'
import { enRenglones } from '../text/recorte'
import { Boton } from './Boton'
import type { OpcionDesplegable } from './Desplegable'
import { prepararOpciones } from './filtrarOpciones'

/** From here on a list is searched rather than read. */
const MUCHAS = 9
/**
 * Row heights in pixels. Rows are not measured but given these heights as they are, so a change of
 * font or lines has to fit them: two lines of 14px at a line height of 1.25 take 35.
 */
const ALTO = 44
const ALTO_CON_DETALLE = 56

/**
 * A column with a limited height: the search keeps its place while `.opciones` alone scrolls. Rows
 * are absolute at the top and moved down by a transform, so they add neither height nor width to
 * the list.
 */
const Hoja = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    flexDirection: 'column',
    maxHeight: `min(400px, ${altoVisible(0.7)})`,
    fontSize: 14,
    '& .busqueda': {
      display: 'flex',
      alignItems: 'center',
      gap: 8,
      padding: '0 14px',
      borderBottom: `1px solid ${palette.divider}`,
    },
    // Out of sight it still takes the keys. Wider than the list it would push that aside.
    '& .busqueda.oculta': { position: 'absolute', insetInline: 0, opacity: 0, pointerEvents: 'none' },
    '& input': {
      flex: 1,
      minWidth: 0,
      height: 44,
      border: 0,
      outline: 'none',
      background: 'none',
      font: 'inherit',
      color: 'inherit',
      '&::placeholder': { color: palette.marca.etiquetaCampo, opacity: 1 },
    },
    '& .opciones': { overflow: 'auto', overscrollBehavior: 'contain', flex: '1 1 auto' },
    // What is drawn lies on top of each other and has no width: the longest of all gives it.
    '& .opciones::before': {
      content: 'attr(data-larga)',
      display: 'block',
      height: 0,
      padding: '0 48px 0 14px',
      overflow: 'hidden',
      fontWeight: 600,
      whiteSpace: 'nowrap',
    },
    '& [role=option]': {
      position: 'absolute',
      left: 0,
      right: 0,
      top: 0,
      display: 'flex',
      alignItems: 'center',
      gap: 10,
      padding: '0 14px',
      lineHeight: 1.25,
      cursor: 'pointer',
    },
    '& [role=option].actual': { backgroundColor: velo(palette.marca.acento, 0.16) },
    '& [aria-selected=true]': { fontWeight: 600 },
    '& [aria-disabled=true]': { color: palette.text.disabled, cursor: 'default' },
    '& .nombre': {
      flex: 1,
      minWidth: 0,
      ...enRenglones(2),
    },
    '& small': { display: 'block', color: palette.text.secondary, fontWeight: 400 },
    '& .nada': { margin: 0, padding: 16, color: palette.text.secondary },
  })),
)

/**
 * Leaves out `valor`, so a row needs no type parameter; whoever draws it compares the values and
 * passes `elegida`.
 */
interface PropsOpcion {
  id: string
  opcion: Omit<OpcionDesplegable<unknown>, 'valor'>
  /**
   * Counted from 1 among the options found. Read out as position and total, since the page holds
   * only some of the rows.
   */
  lugar: { numero: number; de: number }
  elegida: boolean
  /** The keys are on it. */
  actual: boolean
  style: CSSProperties
  alSenalar: () => void
  alElegir: () => void
}

/**
 * The pointer and the keys move the same mark. `actual ||` spares a state update for each movement
 * over a row that has it already. A click on a disabled row is reported too: `elegir` is what
 * turns it down.
 */
const Opcion = ({ id, opcion, lugar, elegida, actual, style, alSenalar, alElegir }: PropsOpcion) => (
  // biome-ignore lint/a11y/useKeyWithClickEvents: the search field takes the keys
  // biome-ignore lint/a11y/useFocusableInteractive: the search field keeps the focus
  <div
    id={id}
    role="option"
    aria-selected={elegida}
    aria-disabled={opcion.deshabilitada}
    aria-posinset={lugar.numero}
    aria-setsize={lugar.de}
    className={actual ? 'actual' : ''}
    style={style}
    onPointerMove={() => actual || alSenalar()}
    onClick={alElegir}
  >
    {opcion.icono && <Icono nombre={opcion.icono} tamano={20} />}
    <span className="nombre">
      {opcion.etiqueta}
      {opcion.detalle && <small>{opcion.detalle}</small>}
    </span>
    {elegida && <Icono nombre="check" tamano={20} />}
  </div>
)

interface PropsBusqueda {
  /** Of the list below. */
  id: string
  nombre: string
  texto: string
  /** Few options need no search: their field is there for the keys alone. */
  oculta: boolean
  /** Where the keys are. */
  actual: string | undefined
  alTeclear: (evento: KeyboardEvent) => void
  alCambiar: (texto: string) => void
}

function Busqueda({ id, nombre, texto, oculta, actual, alTeclear, alCambiar }: PropsBusqueda) {
  // Turns true with the first touch on the field and stays so while it is mounted; on a touch
  // device that switches `inputMode` from `none` to `search`.
  const [tocado, setTocado] = useState(false)
  return (
    <div className={`busqueda${oculta ? ' oculta' : ''}`}>
      <Icono nombre="search" tamano={20} />
      <input
        autoFocus
        data-enter-propio
        role="combobox"
        aria-expanded
        aria-autocomplete="list"
        aria-controls={id}
        aria-activedescendant={actual}
        aria-label={`Buscar en ${nombre}`}
        placeholder="Buscar"
        autoComplete="off"
        spellCheck={false}
        // A phone shows its keyboard only to somebody who asks for the search.
        inputMode={oculta || (conDedo() && !tocado) ? 'none' : 'search'}
        value={texto}
        onPointerDown={() => setTocado(true)}
        onKeyDown={alTeclear}
        onChange={evento => alCambiar(evento.target.value)}
      />
    </div>
  )
}

interface PropsOpciones<V> {
  id: string
  nombre: string
  opciones: readonly OpcionDesplegable<V>[]
  valor: V | undefined
  /** What was typed before the search could take it. */
  inicial: string
  alElegir: (opcion: OpcionDesplegable<V>) => void
  alta?: { etiqueta: string; alPresionar: (buscado: string) => unknown }
}

/** The options that are found, and the one on which the keys are. */
function useHalladas<V>(
  opciones: readonly OpcionDesplegable<V>[],
  { valor, inicial }: Pick<PropsOpciones<V>, 'valor' | 'inicial'>,
) {
  // The scrolling element, filled in by `Halladas` and read by the virtualizer.
  const lista = useRef<HTMLDivElement>(null)
  const [texto, setTexto] = useState(inicial)
  // Preparing the texts is the costly part, so it happens once per list and each key only filters.
  // A caller that builds a new `opciones` array with every render loses that.
  const buscar = useMemo(() => prepararOpciones(opciones), [opciones])
  const visibles = useMemo(() => buscar(texto), [buscar, texto])
  // Worked out on mounting only. A value that is not among the options found gives -1, which
  // becomes 0, the first row.
  const [actual, setActual] = useState(() =>
    Math.max(
      0,
      visibles.findIndex(opcion => opcion.valor === valor),
    ),
  )
  // Asked of all options, not of those found: one detail makes every row 56 high, and the height
  // doesn't jump while somebody searches.
  const conDetalle = useMemo(() => opciones.some(opcion => opcion.detalle), [opciones])
  const virtual = useVirtualizer({
    count: visibles.length,
    getScrollElement: () => lista.current,
    // In effect the exact height, because `Opcion` receives this size as its style.
    estimateSize: () => (conDetalle ? ALTO_CON_DETALLE : ALTO),
    initialRect: { width: 0, height: 400 },
    overscan: 6,
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, to show what is chosen
  useLayoutEffect(() => virtual.scrollToIndex(actual, { align: 'center' }), [])

  // Moves the mark and scrolls to it. Hovering uses `setActual` alone, so that the list doesn't
  // scroll under the pointer.
  const irA = (indice: number) => {
    // Stops at the ends instead of going round: with 5 found, PageDown on index 2 asks for 10 and
    // gets 4; ArrowUp on 0 asks for -1 and gets 0.
    const nuevo = Math.min(visibles.length - 1, Math.max(0, indice))
    setActual(nuevo)
    virtual.scrollToIndex(nuevo)
  }
  const buscarTexto = (nuevo: string) => {
    setTexto(nuevo)
    irA(0)
  }
  // The last `inicial` that was taken over. When the prop changes, the text is replaced during
  // rendering, so React renders again before anything outdated is painted; without this comparison
  // it would do so endlessly.
  const [escrito, setEscrito] = useState(inicial)
  if (escrito !== inicial) {
    setEscrito(inicial)
    setTexto(inicial)
    setActual(0)
  }
  return { lista, texto, buscarTexto, visibles, actual, setActual, irA, virtual }
}

interface PropsHalladas<V>
  extends Pick<PropsOpciones<V>, 'id' | 'nombre' | 'opciones' | 'valor' | 'alElegir'> {
  halladas: ReturnType<typeof useHalladas<V>>
}

function Halladas<V>({ id, nombre, opciones, valor, alElegir, halladas }: PropsHalladas<V>) {
  const { lista, visibles, actual, setActual, virtual } = halladas
  // The longest label by number of characters, the earlier one on a tie. It comes from all
  // options, so the list keeps its width while the search narrows it; the stylesheet draws it with
  // no height through `data-larga`.
  const larga = useMemo(
    () => opciones.reduce((una, { etiqueta }) => (etiqueta.length > una.length ? etiqueta : una), ''),
    [opciones],
  )
  return (
    <div
      ref={lista}
      className="opciones"
      role="listbox"
      id={`${id}-lista`}
      aria-label={nombre}
      data-larga={larga}
      tabIndex={-1}
    >
      <div role="presentation" style={{ height: virtual.getTotalSize(), position: 'relative' }}>
        {virtual.getVirtualItems().map(({ index, start, size }) => {
          // The index counts within the options found. `teclear` and `aria-activedescendant` use
          // the same numbering, so the row's id must be built from it as well.
          const opcion = visibles[index]
          return (
            opcion && (
              <Opcion
                key={String(opcion.valor)}
                id={`${id}-${index}`}
                opcion={opcion}
                lugar={{ numero: index + 1, de: visibles.length }}
                elegida={opcion.valor === valor}
                actual={index === actual}
                style={{ height: size, transform: `translateY(${start}px)` }}
                alSenalar={() => setActual(index)}
                alElegir={() => alElegir(opcion)}
              />
            )
          )
        })}
      </div>
    </div>
  )
}

export function OpcionesDesplegable<V extends string | number | boolean>({
  id,
  nombre,
  opciones,
  valor,
  inicial,
  alElegir,
  alta,
}: PropsOpciones<V>) {
  // Called here and not in `Halladas`, because the search field needs the same text, index and
  // options.
  const halladas = useHalladas(opciones, { valor, inicial })
  const { texto, buscarTexto, visibles, actual, irA } = halladas
  // Clicks, Enter and Tab all pass through here, so a disabled option, or none at all, is turned
  // down in one place.
  const elegir = (opcion: OpcionDesplegable<V> | undefined) => {
    if (opcion && !opcion.deshabilitada) alElegir(opcion)
  }

  const teclear = (evento: KeyboardEvent) => {
    // Where each key leads, before `irA` limits it. Home and End belong to the list only while
    // nothing is typed; afterwards they move the cursor within the text.
    const pasos: Record<string, number> = {
      ArrowDown: actual + 1,
      ArrowUp: actual - 1,
      PageDown: actual + 8,
      PageUp: actual - 8,
      ...(texto === '' && { Home: 0, End: visibles.length - 1 }),
    }
    const destino = pasos[evento.key]
    // Compared with `undefined` because 0 is a valid destination. Enter with nothing found offers
    // the typed text to `alta`, if there is one; otherwise Enter and Tab choose the marked row.
    if (destino !== undefined) irA(destino)
    else if (evento.key === 'Enter' && alta && !visibles.length) alta.alPresionar(texto.trim())
    else if (evento.key === 'Enter' || evento.key === 'Tab') elegir(visibles[actual])
    else return
    // Reached only by keys that were handled here, even if nothing could be chosen: Tab then
    // doesn't leave the field. The others returned before and go on into the text.
    evento.preventDefault()
  }

  // With 8 options the search is hidden until a letter is typed, and hides again once the text is
  // empty; with 9 it shows from the start.
  return (
    <Hoja>
      <Busqueda
        id={`${id}-lista`}
        nombre={nombre}
        texto={texto}
        oculta={opciones.length < MUCHAS && texto === ''}
        actual={visibles.length > 0 ? `${id}-${actual}` : undefined}
        alTeclear={teclear}
        alCambiar={buscarTexto}
      />
      {visibles.length === 0 && (
        <p className="nada">{opciones.length ? 'No encontramos coincidencias' : 'Todavía no hay ninguno'}</p>
      )}
      <Halladas
        id={id}
        nombre={nombre}
        opciones={opciones}
        valor={valor}
        alElegir={elegir}
        halladas={halladas}
      />
      {alta && (
        <Boton
          variante="texto"
          icono="add"
          etiqueta={alta.etiqueta}
          alPresionar={() => alta.alPresionar(texto.trim())}
        />
      )}
    </Hoja>
  )
}
