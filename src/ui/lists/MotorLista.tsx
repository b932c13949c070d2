// biome-ignore-all lint/a11y/useSemanticElements: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/useFocusableInteractive: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/useAriaPropsSupportedByRole: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/noStaticElementInteractions: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/noNoninteractiveTabindex: a table of divs, since only the rows in view exist
import { styled } from '@mui/material/styles'
import { defaultRangeExtractor, observeElementRect, useVirtualizer } from '@tanstack/react-virtual'
import { observer } from 'mobx-react-lite'
import {
  type CSSProperties,
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type Ref,
  useEffect,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { intentar } from '../dialogs/intentar'
import { porTema } from '../porTema'
import { ElementoLista } from './ElementoLista'
import type { PropsListaVirtual } from './ListaVirtual'
import { useAlto, useColumnas } from './medidasLista'

type ClaveElemento = string | number

export interface PropsMotor<T> extends PropsListaVirtual<T> {
  /** Blank on an element, and a click with Shift or Ctrl; where nothing opens, Enter and any click. */
  alMarcar?: (elemento: T, hasta: boolean) => void
  marcado?: (elemento: T) => boolean
  /** The elements are rows of a table: header and footer stay in view, and take this much room. */
  tabla?: {
    altoEncabezado: number
    altoPie: number
    columnas: number
    estilo?: CSSProperties
    /** Arrow up on the first row. */
    alSubir: () => void
  }
}

const Marco = styled('div')(
  porTema(({ palette }) => ({
    position: 'relative',
    flex: '1 1 0',
    minHeight: 0,
    height: '100%',
    width: '100%',
    overflow: 'auto',
    overscrollBehavior: 'contain',
    // The browser must not correct the place of rows that are placed by us.
    overflowAnchor: 'none',
    '&.crece': { flex: 'none', height: 'auto' },
    '& .lienzo': { position: 'relative', width: '100%' },
    '& .lienzo > .renglon': {
      position: 'absolute',
      left: 0,
      right: 0,
      top: 0,
      display: 'grid',
      contain: 'layout style',
    },
    '& .elemento': { position: 'relative', minWidth: 0, outline: 'none' },
    '& .elemento.abre': { cursor: 'pointer' },
    // Over whatever the element draws.
    '& .elemento:focus-visible::after, &.guiada .elemento[data-actual]::after': {
      content: '""',
      position: 'absolute',
      inset: 0,
      borderRadius: 'var(--redondeo, 8px)',
      boxShadow: `inset 0 0 0 2px ${palette.marca.acento}`,
      pointerEvents: 'none',
    },
  })),
)

const INTERACTIVOS = 'a[href], button, input, select, textarea, label, [role=button], [contenteditable=true]'
const TABULABLES = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex="0"]'
const DE_TEXTO = /^(text|search|tel|url|email|password|number)$/

const tabulables = (elemento: Element) => [...elemento.querySelectorAll<HTMLElement>(TABULABLES)]

/**
 * What `ListaVirtual` and `TablaVirtual` have in common: draws the elements in view, and is one stop of the Tab key
 * in which arrows, Home, End, page keys and Enter do what they do in any list.
 */
function Motor<T>({
  etiqueta,
  elementos,
  clave,
  nombre,
  dibujar,
  alto,
  medir,
  anchoColumna,
  separacion = 0,
  alAbrir,
  alPulsarEnter = alAbrir,
  alMarcar,
  alRecorrer,
  marcado,
  reiniciarCon,
  guiada: guiadaSiempre = false,
  vacio,
  encabezado,
  pie,
  altoMaximo,
  alFinal,
  ref,
  tabla,
}: PropsMotor<T>) {
  const id = useId()
  const marco = useRef<HTMLDivElement>(null)
  const antes = useRef<HTMLDivElement>(null)
  const despues = useRef<HTMLDivElement>(null)
  const saliendo = useRef(false)
  const enfocarTrasDibujo = useRef<{ control: number }>(undefined)
  const [refEncabezado, altoMedido] = useAlto(!tabla && encabezado !== undefined)
  const altoEncabezado = tabla?.altoEncabezado ?? altoMedido
  const columnas = useColumnas(marco, anchoColumna, separacion)
  const total = elementos.length

  // The current element is known by its key: it stays current when others come or go.
  const [actual, setActual] = useState({ indice: 0, clave: undefined as ClaveElemento | undefined })
  const [guiada, setGuiada] = useState(guiadaSiempre)
  // What was searched for is found a moment later, as right after a start: Enter takes it then.
  const [eraGuiada, setEraGuiada] = useState(guiadaSiempre)
  if (eraGuiada !== guiadaSiempre) {
    setEraGuiada(guiadaSiempre)
    setGuiada(guiadaSiempre)
  }
  let indice = Math.min(actual.indice, total - 1)
  const enLugar = elementos[indice]
  if (actual.clave !== undefined && enLugar !== undefined && clave(enLugar) !== actual.clave) {
    const lugar = elementos.findIndex(elemento => clave(elemento) === actual.clave)
    if (lugar >= 0) indice = lugar
    // Gone for good: whoever is in its place is the current one now, and nobody searches again.
    setActual({ indice, clave: lugar >= 0 ? actual.clave : clave(enLugar) })
  }

  const renglones = columnas && Math.ceil(total / columnas)
  /**
   * The virtual list notices that its rows have another height by getting another function here. A height that was measured
   * belongs to its element: with another one before it, that stands elsewhere.
   */
  const medidos = medir && elementos
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  const getItemKey = useMemo(
    () => (renglon: number) => {
      const primero = medidos ? medidos[renglon * columnas] : undefined
      return primero ? clave(primero) : renglon
    },
    [alto, medidos, columnas],
  )
  const virtual = useVirtualizer<HTMLDivElement, HTMLDivElement>({
    count: renglones,
    getScrollElement: () => marco.current,
    getItemKey,
    estimateSize: () => alto,
    gap: separacion,
    overscan: columnas > 1 ? 2 : 4,
    scrollMargin: altoEncabezado,
    scrollPaddingStart: tabla?.altoEncabezado ?? 0,
    scrollPaddingEnd: tabla?.altoPie ?? 0,
    initialRect: { width: 0, height: 600 },
    // Under another page, and in a test without layout, it has no height: what was there stays.
    observeElementRect: (lista, avisar) =>
      observeElementRect(lista, medida => {
        if (medida.height > 0) avisar(medida)
      }),
    // The current one is always there, so that the keyboard never loses its place.
    rangeExtractor: rango => {
      const visibles = defaultRangeExtractor(rango)
      const fijo = Math.floor(indice / columnas)
      if (fijo < 0 || fijo >= renglones || visibles.includes(fijo)) return visibles
      return fijo < (visibles[0] ?? 0) ? [fijo, ...visibles] : [...visibles, fijo]
    },
  })

  const irA = (nuevo: number, control = -1, enfocar = true) => {
    const elemento = elementos[nuevo]
    if (elemento === undefined) return
    setActual({ indice: nuevo, clave: clave(elemento) })
    alRecorrer?.(elemento)
    virtual.scrollToIndex(Math.floor(nuevo / columnas), { align: 'auto' })
    if (enfocar) enfocarTrasDibujo.current = { control }
  }

  const elementoDe = (n: number) => marco.current?.querySelector<HTMLElement>(`[data-indice="${n}"]`)

  useLayoutEffect(() => {
    const pendiente = enfocarTrasDibujo.current
    const elemento = pendiente && elementoDe(indice)
    if (!elemento) return
    enfocarTrasDibujo.current = undefined
    const destino = (pendiente.control >= 0 && tabulables(elemento)[pendiente.control]) || elemento
    destino.focus({ preventScroll: true })
    if (destino instanceof HTMLInputElement && DE_TEXTO.test(destino.type)) destino.select()
  })

  const empezadaCon = useRef(reiniciarCon)
  // Before anybody who shows it asks for an element of the new list.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list starts again for this reason alone
  useLayoutEffect(() => {
    // Also runs when a tab that was hidden shows again.
    if (empezadaCon.current === reiniciarCon) return
    empezadaCon.current = reiniciarCon
    setActual({ indice: 0, clave: undefined })
    setGuiada(guiadaSiempre)
    virtual.scrollToOffset(0)
  }, [reiniciarCon])

  const ultimoVisible = virtual.range?.endIndex ?? 0
  const cerca = total > 0 && ultimoVisible >= renglones - 5
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each time that the end comes near
  useEffect(() => {
    if (cerca) alFinal?.()
  }, [cerca, total])

  /** Where a key leads from the current element. */
  const destino = (tecla: string): number | undefined => {
    const porPagina =
      Math.max(1, Math.floor((marco.current?.clientHeight ?? 0) / (alto + separacion)) - 1) * columnas
    const pasos: Record<string, number> = {
      ArrowDown: indice + columnas,
      ArrowUp: indice - columnas,
      PageDown: Math.min(indice + porPagina, total - 1),
      PageUp: Math.max(indice - porPagina, 0),
      ...(columnas > 1 && { ArrowRight: indice + 1, ArrowLeft: indice - 1 }),
    }
    const nuevo = pasos[tecla]
    if (nuevo === undefined) return undefined
    if (nuevo >= 0 && nuevo < total) return nuevo
    // In a picker the arrows go round.
    return guiadaSiempre && columnas === 1 ? (nuevo + total) % total : indice
  }

  useImperativeHandle(ref, () => ({
    mostrar(buscada) {
      const lugar = elementos.findIndex(elemento => clave(elemento) === buscada)
      if (lugar >= 0) irA(lugar, -1, false)
      return lugar >= 0
    },
    enfocar: () => irA(Math.max(indice, 0)),
    senalar() {
      setGuiada(true)
      return total > 0
    },
    tecla(evento) {
      const elemento = elementos[indice]
      if (evento.key === 'Enter') {
        const hacer = alPulsarEnter ?? alMarcar
        if (!guiada || elemento === undefined || !hacer) return false
        hacer(elemento, false)
        return true
      }
      const nuevo = /^(ArrowLeft|ArrowRight)$/.test(evento.key) ? undefined : destino(evento.key)
      if (nuevo === undefined || total === 0) return false
      // The first key only shows where one is.
      const aqui = guiada ? nuevo : indice
      irA(aqui, -1, false)
      setGuiada(true)
      // The focus stays in the field; this tells screen readers what the keys lead to.
      ;(evento.target as Element).setAttribute('aria-activedescendant', `${id}-${aqui}`)
      return true
    },
  }))

  const teclear = (evento: KeyboardEvent<HTMLDivElement>) => {
    const { key: tecla, target } = evento
    const elemento = (target as Element).closest<HTMLElement>('[data-indice]')
    if (!elemento || evento.defaultPrevented || evento.ctrlKey || evento.altKey || evento.metaKey) return
    const enElemento = target === elemento
    const controles = tabulables(elemento)

    if (tecla === 'Tab') {
      // One stop: from its first or last control the browser goes on outside of the list.
      const alBorde = evento.shiftKey ? enElemento : target === (controles.at(-1) ?? elemento)
      if (!alBorde) return
      saliendo.current = true
      ;(evento.shiftKey ? antes : despues).current?.focus({ preventScroll: true })
      saliendo.current = false
      return
    }
    if (!enElemento) {
      // Up and down lead from a field to the same field of the next element, as on a sheet of sums.
      const campo = target as HTMLInputElement
      const enLinea = campo.tagName === 'BUTTON' || (campo.tagName === 'INPUT' && campo.role !== 'combobox')
      if (!enLinea || (tecla !== 'ArrowDown' && tecla !== 'ArrowUp')) return
    }
    if (enElemento && (tecla === 'Enter' || tecla === ' ')) {
      const dato = elementos[indice]
      if (dato === undefined) return
      const hacer = tecla === 'Enter' ? alPulsarEnter : alAbrir
      if (alMarcar && (tecla === ' ' || !hacer)) alMarcar(dato, evento.shiftKey)
      else if (hacer) void intentar(hacer, dato)
      else return
      evento.preventDefault()
      return
    }
    if (tabla && enElemento && indice === 0 && tecla === 'ArrowUp') {
      evento.preventDefault()
      return tabla.alSubir()
    }
    const nuevo = tecla === 'Home' ? 0 : tecla === 'End' ? total - 1 : destino(tecla)
    if (nuevo === undefined) return
    evento.preventDefault()
    irA(nuevo, enElemento ? -1 : controles.indexOf(target as HTMLElement))
  }

  const pulsar = (evento: MouseEvent<HTMLDivElement>) => {
    const blanco = evento.target as Element
    const elemento = blanco.closest<HTMLElement>('[data-indice]')
    const dato = elemento && elementos[Number(elemento.dataset.indice)]
    if (!dato) return
    const control = blanco.closest(INTERACTIVOS)
    if (control && elemento.contains(control)) return
    const marca = !alAbrir || evento.shiftKey || evento.ctrlKey || blanco.closest('[data-marcar]')
    if (alMarcar && marca) return alMarcar(dato, evento.shiftKey)
    // Whoever marks a text with the mouse wants the text.
    if (String(getSelection()) === '') void intentar(alAbrir, dato)
  }

  const enfocado = (evento: FocusEvent<HTMLDivElement>) => {
    const elemento = (evento.target as Element).closest<HTMLElement>('[data-indice]')
    const nuevo = Number(elemento?.dataset.indice ?? -1)
    const dato = elementos[nuevo]
    if (dato !== undefined && nuevo !== indice) setActual({ indice: nuevo, clave: clave(dato) })
  }

  const entrar = () => {
    if (!saliendo.current && total > 0) irA(Math.max(indice, 0))
  }
  const borde = (refBorde: Ref<HTMLDivElement>) => <div ref={refBorde} tabIndex={0} onFocus={entrar} />

  const renglon = ({ index, start }: { index: number; start: number }) => {
    const desde = index * columnas
    return (
      <div
        key={clave(elementos[desde]!)}
        ref={medir ? virtual.measureElement : undefined}
        data-index={index}
        role={tabla ? 'presentation' : 'row'}
        aria-rowindex={tabla ? undefined : index + 1}
        className="renglon"
        style={{
          transform: `translateY(${start - altoEncabezado}px)`,
          height: medir ? undefined : alto,
          gridTemplateColumns: `repeat(${columnas}, minmax(0, 1fr))`,
          columnGap: separacion,
        }}
      >
        {elementos.slice(desde, desde + columnas).map((elemento, n) => (
          <ElementoLista
            key={clave(elemento)}
            id={`${id}-${desde + n}`}
            elemento={elemento}
            indice={desde + n}
            actual={desde + n === indice}
            enTabla={Boolean(tabla)}
            abre={Boolean(alAbrir || alMarcar)}
            marcado={marcado?.(elemento)}
            nombre={nombre}
            dibujar={dibujar}
          />
        ))}
      </div>
    )
  }

  return (
    <Marco
      ref={marco}
      className={`${guiada ? 'guiada' : ''}${altoMaximo === undefined ? '' : ' crece'}`}
      style={altoMaximo === undefined ? undefined : { maxHeight: altoMaximo }}
      onKeyDown={teclear}
      onClick={pulsar}
      onFocus={enfocado}
    >
      {encabezado && !tabla && <div ref={refEncabezado}>{encabezado}</div>}
      {total > 0 && borde(antes)}
      {(total > 0 || tabla) && (
        <div
          role="grid"
          aria-label={etiqueta}
          aria-rowcount={tabla ? total + 1 : renglones}
          aria-colcount={tabla?.columnas ?? columnas}
          aria-multiselectable={alMarcar && true}
          style={tabla?.estilo}
        >
          {tabla && encabezado}
          <div role="presentation" className="lienzo" style={{ height: virtual.getTotalSize() }}>
            {total > 0 && virtual.getVirtualItems().map(renglon)}
          </div>
          {tabla && pie}
        </div>
      )}
      {total > 0 && borde(despues)}
      {total === 0 && vacio}
      {!tabla && pie}
    </Marco>
  )
}

export const MotorLista = observer(Motor) as typeof Motor
