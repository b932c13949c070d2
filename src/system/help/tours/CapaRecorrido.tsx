import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { parteQueSeVe, type Recuadro } from '#nav/keyboard/parteQueSeVe'
import { navegador } from '#nav/routes/navegador'
import { esRutaPrevia } from '#nav/routes/rutas'
import { buscarAncla, cuerpoDe, recuadroDeAncla } from './buscarAncla'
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
const ANCHO = 360
/** Until it has been measured. */
const ALTO = 220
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
    width: `min(${ANCHO}px, 100vw - 28px)`,
  },
  '& > .tarjeta.acoplada': { inset: 'auto 0 0', width: 'auto' },
}))

/** What somebody may press, fill or read off while the card is there. */
const OCUPADOS = `${SECCIONES}, button, a[href], input, textarea, select, [data-control], [role=tab], [role=row], [role=gridcell], [role=listbox], dl, .resultados, .cierre, [aria-label=Totales], [aria-label=Partidas] > li, [aria-label="Teclas de esta pantalla"]`

function ocupados(tarjeta: Element | null, cuales: string): Recuadro[] {
  const recortes = new Map<Element, Recuadro>()
  return [...document.querySelectorAll(cuales)]
    .filter(
      elemento => !elemento.closest('[inert]') && !tarjeta?.contains(elemento) && elemento.checkVisibility(),
    )
    .map(elemento => parteQueSeVe(cuerpoDe(elemento), recortes))
    .filter(({ left, top, right, bottom }) => right > left && bottom > top)
}

interface Vista {
  ancla?: Recuadro
  tambien?: Recuadro
  /** Where the card stands. Missing: the page leaves it a strip at its foot, since it would cover something everywhere. */
  sitio?: { x: number; y: number }
  /** There is no room for a strip, either: a phone shows its keyboard. */
  escondida: boolean
  /** The user has gone to another page: there the tour only offers the way back. */
  lejos: boolean
  /** A window is in front that its control isn't in: mostly the question that comes of pressing it. */
  detras: boolean
}

/** Looks where the control of the step is now, and finds the card a place beside it. */
function useVista(
  recorridos: ControladorRecorridos,
): [Vista | undefined, React.RefObject<HTMLDivElement | null>] {
  const [vista, setVista] = useState<Vista>()
  const marco = useRef<HTMLDivElement>(null)
  const { paso } = recorridos
  useEffect(() => {
    let alto = ALTO
    /** The page that leaves the card a strip. */
    let conFranja: string | undefined = ''
    let ultima = ''
    const inicio = performance.now()
    const mirar = () => {
      recorridos.revisar()
      if (recorridos.paso !== paso) return
      const tarjeta = marco.current
      const { width: ancho = 360, height } = tarjeta?.getBoundingClientRect() ?? {}
      if (height && !tarjeta?.classList.contains('acoplada')) alto = height
      const ventana = { ancho: innerWidth, alto: visualViewport?.height ?? innerHeight }
      const ancla = paso?.ancla ? recuadroDeAncla(paso.ancla) : undefined
      const pagina = paginaActual()
      const ahora = performance.now()
      if (ancla || ahora - recorridos.llevadoEn < MS_LLEGADA) recorridos.pagina = pagina
      const lejos = Boolean(paso?.ancla) && pagina !== recorridos.pagina && ahora - inicio > MS_LLEGADA
      // On the home screen nothing but its tile, or the way beside it, can be touched anyway.
      const evitar = ocupados(tarjeta, paso?.enInicio && !lejos ? SECCIONES : OCUPADOS)
      const { x, y, libre } = colocarTarjeta({ ancho: Math.min(ancho, ANCHO), alto }, ventana, ancla, evitar)
      // A page that has made room goes on doing so: all on it would move with each line of a ticket.
      if (!libre && !paso?.enInicio) conFranja = pagina
      const sitio = pagina === conFranja ? undefined : { x, y }
      const tambien = paso?.tambien ? recuadroDeAncla(paso.tambien) : undefined
      const escondida = !sitio && document.querySelector('.con-teclado') !== null
      const detras =
        navegador.tope?.esPagina === false && paso?.ancla !== undefined && !buscarAncla(paso.ancla)
      const nueva: Vista = { ancla, tambien, sitio, escondida, lejos, detras }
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
  // Nobody asked for it: it waits where its control is, and lies over no other page.
  const espera = vista?.lejos && recorridos.automatico
  const acoplada = vista !== undefined && !vista.sitio && !vista.escondida && !espera
  useLayoutEffect(() => {
    const { style } = document.documentElement
    const alto = `${(acoplada && marco.current?.offsetHeight) || 0}px`
    // Some windows hide it: they have the whole screen, and the page below them stays as it is.
    style.setProperty('--recorrido-sobre-ventanas', alto)
    if (!acoplada || marco.current) style.setProperty('--alto-recorrido', alto)
  })
  useEffect(
    () => () => {
      for (const medida of ['--recorrido-sobre-ventanas', '--alto-recorrido'])
        document.documentElement.style.removeProperty(medida)
    },
    [],
  )
  // Behind a window it still sees what is done there.
  if (!paso || !vista || vista.detras || espera || recorridos.oculto) return null
  const { ancla, tambien, sitio, escondida, lejos } = vista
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
      {!escondida && (
        <div
          ref={marco}
          className={sitio ? 'tarjeta' : 'tarjeta acoplada'}
          style={sitio && { transform: `translate(${sitio.x}px, ${sitio.y}px)` }}
        >
          <TarjetaPasoRecorrido recorridos={recorridos} acoplada={!sitio} conIrAhi={!ancla} lejos={lejos} />
        </div>
      )}
    </Capa>
  )
})

/** The step of the running tour, over whatever page is open. It waits at the entrance, and ends where somebody else comes in, or to another shop. */
export const CapaRecorrido = observer(() => {
  const recorridos = obtenerRecorridos()
  const sinSesion = esRutaPrevia(navegador.pagina?.nombre ?? '')
  const deOtro = !sinSesion && recorridos.deQuien !== claveUsuarioEmpresa()
  useEffect(() => {
    if (deOtro) recorridos.soltar()
  }, [recorridos, deOtro])
  return recorridos.recorrido && !sinSesion && !deOtro
    ? createPortal(<Paso recorridos={recorridos} />, document.body)
    : null
})
