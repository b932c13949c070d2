import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { parteQueSeVe, type Recuadro } from '#nav/keyboard/parteQueSeVe'
import { recuadroDeAncla } from './buscarAncla'
import { type ControladorRecorridos, obtenerRecorridos } from './ControladorRecorridos'
import { colocarTarjeta } from './colocarTarjeta'
import { paginaActual } from './paginaActual'
import { SECCIONES } from './selectores'
import { TarjetaPasoRecorrido } from './TarjetaPasoRecorrido'

/** Pages move without telling. */
const MS_MIRADA = 150
/** Nobody holds a key for longer. */
const MS_TECLA = 500
const HOLGURA = 6
/** By then the page of a step has come, if nobody went elsewhere. */
const MS_LLEGADA = 2000

/** Above windows, below the letters that F8 puts on controls. */
const Capa = styled('div')(({ theme: { palette } }) => ({
  position: 'fixed',
  inset: 0,
  zIndex: 1650,
  pointerEvents: 'none',
  '& > svg': { position: 'absolute', width: '100%', height: '100%' },
  '& .sombra': { fill: '#000', fillOpacity: 0.62, fillRule: 'evenodd', transition: 'fill-opacity 200ms' },
  '& .sombra.fuera': { fillOpacity: 0 },
  '& .sombra.cierra': { pointerEvents: 'auto' },
  '& .aro': { fill: 'none', stroke: palette.marca.acento, strokeWidth: 3 },
  '& .borde': { fill: 'none', stroke: '#fff', strokeWidth: 2.2, strokeOpacity: 0.92 },
  '@media (prefers-reduced-motion: no-preference)': {
    '& .aro': { animation: 'recorrido-pulso 1.4s ease-in-out infinite alternate' },
  },
  '@keyframes recorrido-pulso': { to: { strokeWidth: 9, strokeOpacity: 0.25 } },
  '& > .tarjeta': {
    position: 'absolute',
    top: 0,
    left: 0,
    pointerEvents: 'auto',
    width: 'min(360px, 100vw - 28px)',
  },
}))

/**
 * What the card must leave free: where the total or a panel's buttons stand, what is being chosen, where somebody writes, and the
 * ticket with the way to its next line.
 */
const OCUPADOS = `${SECCIONES}, [aria-label="Teclas de esta pantalla"], .cierre, [data-control=botonPrimario], [role=listbox], .resultados, .captura [data-control=buscador], [aria-label=Partidas], :is(input, textarea):focus`

/** What it covers only where it would have to be folded: on a phone the total stands at the foot, too. */
const MEJOR_LIBRES = '[aria-label=Totales]'

function ocupados(tarjeta: Element | null, cuales: string): Recuadro[] {
  return [...document.querySelectorAll(cuales)]
    .filter(
      elemento => !elemento.closest('[inert]') && !tarjeta?.contains(elemento) && elemento.checkVisibility(),
    )
    .map(elemento => parteQueSeVe(elemento))
    .filter(({ left, top, right, bottom }) => right > left && bottom > top)
}

interface Vista {
  ancla?: Recuadro
  tambien?: Recuadro
  x: number
  y: number
  plegada: boolean
  /** The user has gone to another page: there the tour only offers the way back. */
  lejos: boolean
}

/** Looks where the control of the step is now, and finds the card a place beside it. */
function useVista(
  recorridos: ControladorRecorridos,
): [Vista | undefined, React.RefObject<HTMLDivElement | null>] {
  const [vista, setVista] = useState<Vista>()
  const marco = useRef<HTMLDivElement>(null)
  const { paso } = recorridos
  useEffect(() => {
    let altoEntero = 0
    let ultima = ''
    const inicio = performance.now()
    const mirar = () => {
      recorridos.revisar()
      if (recorridos.paso !== paso) return
      const tarjeta = marco.current
      const { width: ancho = 360, height: alto = 220 } = tarjeta?.getBoundingClientRect() ?? {}
      const estaPlegada = Boolean(tarjeta?.querySelector('.plegada'))
      if (!estaPlegada) altoEntero = alto
      const ventana = { ancho: innerWidth, alto: visualViewport?.height ?? innerHeight }
      const ancla = paso?.ancla ? recuadroDeAncla(paso.ancla) : undefined
      const libres = ocupados(tarjeta, OCUPADOS)
      const todos = [...libres, ...ocupados(tarjeta, MEJOR_LIBRES)]
      const colocar = (evitar: Recuadro[]) =>
        colocarTarjeta({ ancho, alto: altoEntero }, ventana, ancla, evitar)
      const ideal = colocar(todos)
      const entera = ideal.libre ? ideal : colocar(libres)
      const pagina = paginaActual()
      const ahora = performance.now()
      if (ancla || ahora - recorridos.llevadoEn < MS_LLEGADA) recorridos.pagina = pagina
      const lejos = Boolean(paso?.ancla) && pagina !== recorridos.pagina && ahora - inicio > MS_LLEGADA
      const plegada = lejos || !entera.libre
      const lugar = !plegada ? entera : colocarTarjeta({ ancho, alto: 48 }, ventana, ancla, todos)
      const tambien = paso?.tambien ? recuadroDeAncla(paso.tambien) : undefined
      const nueva: Vista = { ancla, tambien, x: lugar.x, y: lugar.y, plegada, lejos }
      const escrita = JSON.stringify(nueva)
      if (escrita !== ultima) setVista(nueva)
      ultima = escrita
    }
    mirar()
    const reloj = setInterval(mirar, MS_MIRADA)
    return () => clearInterval(reloj)
  }, [recorridos, paso])
  return [vista, marco]
}

/** On a free step the dimming goes once somebody begins: what he looks for would lie in the dark. */
function useEmpezo(clave: string | undefined): boolean {
  const [empezado, setEmpezado] = useState<string>()
  useEffect(() => {
    const desde = performance.now()
    const empezar = (evento: Event) => {
      // That key was pressed on the step before.
      if (evento.type === 'keyup' && performance.now() - desde < MS_TECLA) return
      setEmpezado(clave)
    }
    // Keys that the program takes for itself, as F2, are only heard of when they are let go.
    const sucesos = ['keydown', 'keyup', 'pointerdown']
    for (const suceso of sucesos) addEventListener(suceso, empezar, true)
    return () => {
      for (const suceso of sucesos) removeEventListener(suceso, empezar, true)
    }
  }, [clave])
  return empezado === clave
}

const RADIO = 14

/** A way around a rectangle with round corners. */
const vuelta = ({ x, y, width, height }: { x: number; y: number; width: number; height: number }) => {
  const r = Math.min(RADIO, width / 2, height / 2)
  const giro = (dx: number, dy: number) => `a${r} ${r} 0 0 1 ${dx} ${dy}`
  const [ancho, alto] = [width - 2 * r, height - 2 * r]
  return `M${x + r} ${y}h${ancho}${giro(r, r)}v${alto}${giro(-r, r)}h${-ancho}${giro(-r, -r)}v${-alto}${giro(r, -r)}Z`
}

const trazo = ({ left, top, right, bottom }: Recuadro, mas: number) => ({
  x: left - mas,
  y: top - mas,
  width: right - left + 2 * mas,
  height: bottom - top + 2 * mas,
  rx: RADIO,
})

const Paso = observer(({ recorridos }: { recorridos: ControladorRecorridos }) => {
  const [vista, marco] = useVista(recorridos)
  const { paso } = recorridos
  const empezo = useEmpezo(paso?.clave)
  // Behind a window it still sees what is done there.
  if (!paso || !vista || recorridos.oculto) return null
  const { ancla, tambien, x, y, plegada, lejos } = vista
  const hueco = ancla && trazo(ancla, HOLGURA)
  const cierra = paso.enInicio && hueco
  return (
    <Capa>
      <svg aria-hidden="true">
        <path
          className={`sombra${cierra ? ' cierra' : ''}${lejos || (empezo && !cierra) ? ' fuera' : ''}`}
          d={`M0 0H9999V9999H0Z${hueco ? vuelta(hueco) : ''}${hueco && tambien ? vuelta(trazo(tambien, 0)) : ''}`}
        />
        {ancla && <rect className="aro" {...trazo(ancla, HOLGURA + 2)} />}
        {hueco && <rect className="borde" {...hueco} />}
      </svg>
      <div ref={marco} className="tarjeta" style={{ transform: `translate(${x}px, ${y}px)` }}>
        <TarjetaPasoRecorrido recorridos={recorridos} plegada={plegada} conIrAhi={!ancla} lejos={lejos} />
      </div>
    </Capa>
  )
})

/** The step of the running tour, over whatever page is open. */
export const CapaRecorrido = observer(() => {
  const recorridos = obtenerRecorridos()
  return recorridos.recorrido ? createPortal(<Paso recorridos={recorridos} />, document.body) : null
})
