/*
 * Draws the agenda's calendar and turns clicks, keys and swipes into calls on its controller. The
 * chosen day, the format and the days on sight all live in that controller; here only the start of
 * a swipe and whether the last move came from the keyboard are remembered, in refs that cause no
 * rendering. Each day is an observer of its own that asks the controller for its appointments,
 * tasks and states. After a key has moved the day, an effect takes the focus along to the new
 * button.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type KeyboardEvent, type PointerEvent, useEffect, useRef } from 'react'
import { sumarDias } from '#data/database/tiempo'
import { marca } from '#nav/keyboard/marcas'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { contar } from '#ui/lists/NombreRegistros'
import { porTema } from '#ui/porTema'
import { DIAS_CORTOS } from '#ui/text/diasSemana'
import { fechaConAnio, fechaConDia, fechaIso } from '#ui/text/formato'
import type { ControladorAgenda } from './ControladorAgenda'

const FORMATOS = [
  { valor: 'mes', etiqueta: 'Mes' },
  { valor: 'quincena', etiqueta: '2 semanas' },
  { valor: 'semana', etiqueta: 'Semana' },
] as const

/**
 * Dots take their colour from --estado, which the state's class sets. The same class names serve
 * the days and the legend, so a new state needs its rule here.
 */
const Marco = styled('div')(
  porTema(({ palette }) => ({
    display: 'grid',
    gap: 10,
    '& .mes': { display: 'flex', alignItems: 'center', gap: 4 },
    '& .mes strong': { flex: 1, fontSize: 17 },
    '& .mes strong::first-letter': { textTransform: 'uppercase' },
    // A finger turns its pages; up and down it still scrolls.
    '& .dias': {
      touchAction: 'pan-y',
      display: 'grid',
      gridTemplateColumns: 'repeat(7, minmax(0, 1fr))',
      gap: 2,
    },
    '& .dias > span': { textAlign: 'center', fontSize: 13, color: palette.text.secondary },
    '& .dias > button': {
      position: 'relative',
      height: 46,
      borderRadius: 10,
      color: palette.text.primary,
      fontSize: 15,
      fontVariantNumeric: 'tabular-nums',
      '&:hover': { background: palette.action.hover },
      '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -2 },
    },
    '& .dias > .fuera': { color: palette.text.secondary },
    '& .dias > .hoy': { fontWeight: 700, boxShadow: `inset 0 0 0 1px ${palette.marca.acento}` },
    '& .dias > [aria-pressed=true]': {
      background: palette.marca.suave,
      color: palette.marca.enSuave,
      fontWeight: 700,
    },
    '& .punto': { width: 7, height: 7, borderRadius: '50%', background: 'var(--estado)' },
    '& .dias .punto': { position: 'absolute', bottom: 5, left: 'calc(50% - 3.5px)' },
    '& .pendiente': { '--estado': palette.marca.acento },
    '& .vencida': { '--estado': palette.warning.main },
    '& .completada': { '--estado': palette.success.main },
    '& .cancelada': { '--estado': palette.text.disabled },
    '& .leyenda': {
      display: 'flex',
      alignItems: 'center',
      flexWrap: 'wrap',
      gap: '4px 14px',
      fontSize: 13,
      color: palette.text.secondary,
    },
    '& .leyenda > span': { display: 'flex', alignItems: 'center', gap: 6 },
    '& .leyenda > :last-child': { marginLeft: 'auto' },
  })),
)

/** What matters most of a day is its colour. */
const ORDEN = ['vencida', 'pendiente', 'completada', 'cancelada'] as const
/**
 * The keys double as class names of the dots. Cancelled ones have a colour and a place in the
 * order above, but no entry here.
 */
const LEYENDA = { pendiente: 'Pendiente', vencida: 'Vencida', completada: 'Completada' }

/**
 * Steps in days: a row has seven, so up and down stay on the same weekday.
 */
const FLECHAS: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -7,
  ArrowDown: 7,
}

/** So far, and more sideways than up or down, a finger means the next page. */
const DESLIZA_PX = 48

/**
 * Gives the pointer handlers for the grid; pasar gets 1 for the next page and -1 for the one
 * before.
 */
function useDeslizar(pasar: (cuantas: 1 | -1) => void) {
  const inicio = useRef<{ x: number; y: number }>(undefined)
  return {
    onPointerDown: ({ pointerType, isPrimary, clientX: x, clientY: y }: PointerEvent) => {
      // A mouse, a pen or a second finger clears the start, so that lifting it turns no page.
      inicio.current = pointerType === 'touch' && isPrimary ? { x, y } : undefined
    },
    onPointerUp: ({ clientX, clientY }: PointerEvent) => {
      // Without a start the end stands in for it: the distance is 0 and nothing happens.
      const { x = clientX, y = clientY } = inicio.current ?? {}
      inicio.current = undefined
      const dx = clientX - x
      // From x 200 to 140 with 20 of height is -60: far enough, more sideways than not, and to the
      // left, so the next page. With 70 of height it would count as no swipe.
      if (Math.abs(dx) >= DESLIZA_PX && Math.abs(dx) > Math.abs(clientY - y)) pasar(dx < 0 ? 1 : -1)
    },
    // The browser cancels the pointer when it takes the gesture over for scrolling; the start must
    // not outlive that.
    onPointerCancel: () => {
      inicio.current = undefined
    },
  }
}

/** The days on sight with a dot on each that has something; arrows go from day to day. */
export const Calendario = observer(({ de }: { de: ControladorAgenda }) => {
  const marco = useRef<HTMLDivElement>(null)
  // Set by a key and read after the day has changed. It keeps a click, a swipe or the clock from
  // pulling the focus into the grid.
  const conFlechas = useRef(false)
  const elegido = fechaIso(de.dia)
  // The method can be handed over bare because the controller binds its own.
  const deslizar = useDeslizar(de.pasar)
  const alTeclear = (evento: KeyboardEvent) => {
    const paso = FLECHAS[evento.key]
    const pagina = { PageUp: -1, PageDown: 1 }[evento.key] as 1 | -1 | undefined
    // Other keys, Tab and Enter among them, keep what they do by themselves.
    if (!paso && !pagina) return
    // Arrows and page keys would scroll the page as well.
    evento.preventDefault()
    evento.stopPropagation()
    conFlechas.current = true
    if (paso) de.verDia(sumarDias(de.dia, paso))
    else if (pagina) de.pasar(pagina)
  }
  // Runs once the new day is rendered, which matters when the move has turned the page and its
  // button didn't exist before. The mark is cleared each time, so one key press moves the focus
  // once.
  useEffect(() => {
    if (conFlechas.current) marco.current?.querySelector<HTMLElement>(`[data-dia="${elegido}"]`)?.focus()
    conFlechas.current = false
  }, [elegido])
  // Leaves month and year of the date's text: "5 de marzo de 2026" becomes "marzo 2026".
  const mes = fechaConAnio(de.dia)
    .replace(/^\d+ de /, '')
    .replace(' de ', ' ')
  // Two weeks are announced as "Semana", too.
  const pagina = de.formato === 'mes' ? 'Mes' : 'Semana'
  return (
    <Marco>
      <div className="mes">
        <strong>{mes}</strong>
        <BotonIcono icono="chevron_left" etiqueta={`${pagina} anterior`} alPresionar={() => de.pasar(-1)} />
        <BotonIcono icono="chevron_right" etiqueta={`${pagina} siguiente`} alPresionar={() => de.pasar(1)} />
      </div>
      <SelectorSegmentos
        etiqueta="Cuánto se ve"
        valor={de.formato}
        opciones={FORMATOS}
        alCambiar={de.verFormato}
      />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrows move between its buttons */}
      <div className="dias" ref={marco} onKeyDown={alTeclear} {...deslizar}>
        {DIAS_CORTOS.map(nombre => (
          <span key={nombre}>{nombre}</span>
        ))}
        {de.dias.map(dia => (
          <Dia key={fechaIso(dia)} de={de} dia={dia} />
        ))}
      </div>
      <div className="leyenda">
        {Object.entries(LEYENDA).map(([estado, etiqueta]) => (
          <span key={estado}>
            <i className={`punto ${estado}`} />
            {etiqueta}
          </span>
        ))}
        <Boton variante="texto" icono="today" etiqueta="Hoy" alPresionar={() => de.verDia(new Date())} />
      </div>
    </Marco>
  )
})

/** One of them: who only hears the page learns how much there is, too. */
const Dia = observer(({ de, dia }: { de: ControladorAgenda; dia: Date }) => {
  const clave = fechaIso(dia)
  const citas = de.deDia(dia)
  const tareas = de.tareasDe(dia)
  const estados = de.estadosDe(dia)
  // One dot stands for the whole day: with a completed and an overdue entry it is "vencida", as
  // that comes first in ORDEN. A day with nothing has none.
  const estado = ORDEN.find(uno => estados.has(uno))
  // A count of 0 stays 0 here and is dropped from the label by the filter below.
  const cuantas = [
    citas.length && contar(citas.length, ['cita', 'citas']),
    tareas.length && contar(tareas.length, ['tarea', 'tareas']),
  ]
  const elegido = clave === fechaIso(de.dia)
  // Days of a neighbouring month are dimmed only in the month view. The controller renews ahora
  // every minute, so the mark of today moves on after midnight.
  const clases = [
    de.formato === 'mes' && dia.getMonth() !== de.dia.getMonth() && 'fuera',
    clave === fechaIso(de.ahora) && 'hoy',
  ]
  // Only the chosen day can be reached with Tab; from there the arrows go on. The effect in
  // Calendario finds the button by data-dia, so both must use the same fechaIso text.
  return (
    <button
      type="button"
      {...marca('tarjeta', fechaConDia(dia))}
      data-dia={clave}
      className={clases.filter(Boolean).join(' ')}
      aria-pressed={elegido}
      aria-label={[fechaConDia(dia), ...cuantas].filter(Boolean).join(', ')}
      tabIndex={elegido ? 0 : -1}
      onClick={() => de.verDia(dia)}
    >
      {dia.getDate()}
      {estado && <i className={`punto ${estado}`} />}
    </button>
  )
})
