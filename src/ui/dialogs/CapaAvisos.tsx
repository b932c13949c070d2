import { keyframes, styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type CSSProperties, type FocusEvent, type PointerEvent, useEffect, useRef, useState } from 'react'
import { modoTeclas } from '#nav/keyboard/ModoTeclas'
import { capaDeArriba } from '#nav/routes/capas'
import { navegador } from '#nav/routes/navegador'
import { Boton } from '../fields/Boton'
import { BotonIcono } from '../fields/BotonIcono'
import { ANCHO_PAGINA, CON_TECLADO, conDedo } from '../pantalla'
import { velo } from '../temas'
import { Icono } from '../text/Icono'
import { enRenglones } from '../text/recorte'
import { TONOS_AVISO } from '../tonos'
import { avisos, type Banner } from './avisos'
import { sonarAviso } from './sonarAviso'

const vaciar = keyframes`to { transform: scaleX(0) }`
let sonado = 0
const FUERA_PX = 70
const ANCHO = 520
const SALIDA_MS = 180
const MIRADA_MS = 300

const Tarjeta = styled('div')(({ theme: { zIndex, breakpoints } }) => ({
  position: 'fixed',
  zIndex: zIndex.snackbar,
  // Over the header of the page and no lower: the tabs under it, a search and the first line stay in sight and in reach.
  top: 'env(safe-area-inset-top, 0px)',
  // The way back stays free …
  left: 56,
  right: 12,
  maxWidth: ANCHO,
  display: 'grid',
  gridTemplateColumns: 'auto 1fr auto auto',
  alignItems: 'center',
  columnGap: 12,
  boxSizing: 'border-box',
  minHeight: 50,
  padding: '1px 8px 1px 14px',
  overflow: 'hidden',
  borderRadius: 12,
  border: '1px solid #ffffff14',
  boxShadow: '0 10px 24px #00000047',
  touchAction: 'none',
  cursor: 'pointer',
  transition: 'transform 260ms cubic-bezier(0.215, 0.61, 0.355, 1), opacity 260ms',
  '--fuera': '-60%',
  '@starting-style': { transform: 'translateY(var(--fuera))', opacity: 0 },
  '& button': { color: 'inherit' },
  '& .MuiButton-root, & .MuiIconButton-root': { minHeight: 0, height: 40 },
  '& .MuiButton-root': { minWidth: 0, paddingInline: 8 },
  '&.saliendo': {
    transform: 'translateY(var(--fuera))',
    opacity: 0,
    transition: 'transform 180ms cubic-bezier(0.55, 0.055, 0.675, 0.19), opacity 180ms',
  },
  '& .medalla': { display: 'grid', placeItems: 'center', width: 30, height: 30, borderRadius: '50%' },
  '& .texto': {
    ...enRenglones(3),
    fontSize: 13,
    lineHeight: '15px',
    overflowWrap: 'anywhere',
  },
  '&.fijo .texto, &.abajo.presionado .texto': { WebkitLineClamp: 40 },
  '& .cuenta': {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    height: 3,
    opacity: 0.85,
    transformOrigin: 'left',
    // Its end closes the banner, so it also runs for whoever asked for less motion.
    animation: `${vaciar} linear forwards`,
    animationDuration: 'var(--dura) !important',
  },
  '&.conRaton:hover .cuenta, &.presionado .cuenta, &.conLetra .cuenta, &:focus-within .cuenta': {
    animationPlayState: 'paused',
  },
  // … and where there is room, the buttons of the page, too: it stands between them and the title.
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    left: 'clamp(300px, 24vw, 460px)',
    right: 'auto',
    width: ANCHO,
    margin: 0,
  },
  [breakpoints.down('sm')]: {
    right: 4,
    columnGap: 6,
    paddingLeft: 8,
    paddingRight: 2,
    '& .medalla': { width: 22, height: 22 },
  },
  // Where each article is told and the buttons above are needed for the next one: over the tabs at the foot, and over
  // the whole of them. Of a tab that half shows nobody knows what a finger meets.
  '&.abajo': {
    '--fuera': '60%',
    top: 'auto',
    bottom: 'max(env(safe-area-inset-bottom, 0px), var(--alto-recorrido, 0px))',
    left: 0,
    right: 0,
    minHeight: 60,
    maxWidth: 'none',
    borderRadius: '12px 12px 0 0',
    // They give way to a keyboard, and the bar with the total takes their place.
    [CON_TECLADO]: { bottom: 82 },
  },
  // Where no total stands, that is what one types into.
  '&.abajo.sin-total': { [CON_TECLADO]: { top: 2, bottom: 'auto' } },
}))

/** With less room its words would run over. */
const ANCHO_MINIMO = 280

type Lugar = 'conTotal' | 'enPestanas' | CSSProperties

/** Over what is needed least just now. */
function buscarLugar(): Lugar {
  // A menu or a list of choices reaches down to the foot of a phone.
  if (innerWidth < ANCHO_PAGINA && document.querySelector('.MuiPopover-root')) return {}
  if (capaDeArriba().some(capa => capa.querySelector('[data-avisos-abajo]'))) return 'conTotal'
  // A phone's header has but the title and its buttons, and they are needed more than the way to other pages.
  const pestanas = document.querySelector('nav[aria-label=Secciones]')
  if (innerWidth >= ANCHO_PAGINA) return lugarEnBarra()
  const enVentana = navegador.tope?.esPagina === false
  if (!enVentana && pestanas?.checkVisibility()) return 'enPestanas'
  if (document.querySelector('.con-teclado') || (enVentana && !llenaPantalla())) return {}
  return sobreElPie()
}

/** The header at the top of the screen: a smaller window has one, too, further down. */
const barraDeArriba = () =>
  capaDeArriba()
    .flatMap(capa => [...capa.querySelectorAll('header .barra')])
    .find(barra => barra.getBoundingClientRect().top < barra.clientHeight)

/** A window as large as a page has the same header, and its way out there. */
const llenaPantalla = () => barraDeArriba() !== undefined

/** So high is a notice of three lines: a tablet's buttons may end above it, right below the little that they belong to. */
const ALTO_AVISO = 76

/** Where no tabs stand: off the page's title, and off the buttons at its foot. */
function sobreElPie(): CSSProperties {
  const pies = capaDeArriba()
    .flatMap(capa => [...capa.querySelectorAll('footer, [data-pie]')])
    .filter(pie => pie.checkVisibility())
    .map(pie => pie.getBoundingClientRect())
    .filter(pie => pie.bottom > innerHeight - ALTO_AVISO)
  const bottom = innerHeight - Math.min(innerHeight, ...pies.map(pie => pie.top)) + 6
  return { top: 'auto', bottom, left: 6, right: 6, ['--fuera' as string]: '60%' }
}

/** The way to another page that a finger was meant for, and not the words over it. */
const pestanaDebajo = (x: number, y: number) =>
  document
    .elementsFromPoint(x, y)
    .map(uno => uno.closest<HTMLElement>('nav[aria-label=Secciones] button'))
    .find(Boolean)

/** Beside the title of the page, and off its buttons: what is covered can't be pressed. */
function lugarEnBarra(): CSSProperties {
  const barra = barraDeArriba()
  const [titulo, acciones] = ['h1', '.acciones'].map(parte =>
    barra?.querySelector(parte)?.getBoundingClientRect(),
  )
  if (!titulo || !acciones) return {}
  const hasta = acciones.left - 8
  // Where both are long it is the title that can wait.
  const desde = hasta - titulo.right - 12 < ANCHO_MINIMO ? titulo.left - 40 : titulo.right + 12
  const width = Math.min(ANCHO, hasta - desde)
  if (width < ANCHO_MINIMO) return {}
  const usual = Math.min(Math.max(300, innerWidth * 0.24), 460)
  return { left: Math.min(Math.max(usual, desde), hasta - width), width }
}

/** One that comes back was heard already. */
const useSonido = ({ id, tono }: Banner) =>
  useEffect(() => {
    if (id > sonado) sonarAviso(tono)
    sonado = Math.max(sonado, id)
  }, [id, tono])

/** Looks again while it stands there: whoever goes on to another page needs the buttons that are there. */
function useLugar() {
  const [lugar, setLugar] = useState(buscarLugar)
  useEffect(() => {
    const mirar = () =>
      setLugar(antes => {
        const ahora = buscarLugar()
        return JSON.stringify(ahora) === JSON.stringify(antes) ? antes : ahora
      })
    const reloj = setInterval(mirar, MIRADA_MS)
    return () => clearInterval(reloj)
  }, [])
  return lugar
}

interface AlSoltar {
  /** Pushed away … */
  alQuitar: () => void
  /** … or only touched. */
  alTocar: (evento: PointerEvent) => void
}

/** A banner goes with the finger that pushes it: to a side, or over the nearest edge. */
function useEmpujar(abajo: boolean, { alQuitar, alTocar }: AlSoltar) {
  const [presionado, setPresionado] = useState(false)
  // Under a mouse that only lies there, as after a click on the last one, it would stay for ever.
  const [conRaton, setConRaton] = useState(false)
  const [arrastre, setArrastre] = useState({ x: 0, y: 0 })
  const inicio = useRef({ x: 0, y: 0 })
  const tomar = (evento: PointerEvent) => {
    if ((evento.target as Element).closest('button')) return
    evento.currentTarget.setPointerCapture(evento.pointerId)
    inicio.current = { x: evento.clientX, y: evento.clientY }
    setPresionado(true)
  }
  const mover = (evento: PointerEvent) => {
    if (evento.movementX || evento.movementY) setConRaton(true)
    if (!presionado) return
    const x = evento.clientX - inicio.current.x
    const y = evento.clientY - inicio.current.y
    setArrastre(
      Math.abs(x) > Math.abs(y) ? { x, y: 0 } : { x: 0, y: abajo ? Math.max(0, y) : Math.min(0, y) },
    )
  }
  const soltar = (evento: PointerEvent) => {
    if (!presionado) return
    const { x, y } = arrastre
    setPresionado(false)
    if (Math.abs(x) > FUERA_PX || Math.abs(y) > FUERA_PX / 2) return alQuitar()
    setArrastre({ x: 0, y: 0 })
    if (Math.abs(x) + Math.abs(y) < 6) alTocar(evento)
  }
  return {
    presionado,
    conRaton,
    arrastre,
    manejo: { onPointerDown: tomar, onPointerMove: mover, onPointerUp: soltar, onPointerCancel: soltar },
  }
}

/** The bar that runs out is the banner's clock; without one it stays until somebody closes it. */
function useReloj(id: number) {
  const cuenta = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    avisos.reloj = { id, leidoMs: () => Number(cuenta.current?.getAnimations?.()[0]?.currentTime ?? 0) }
  }, [id])
  return cuenta
}

/** Whoever presses a button of a banner was typing somewhere: there he goes on, also after the dialog that it opens. */
function useDevolverFoco() {
  const deDonde = useRef<HTMLElement | null>(null)
  const manejo = {
    onFocus({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
      if (!currentTarget.contains(relatedTarget)) deDonde.current = relatedTarget as HTMLElement | null
    },
    onBlur({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
      if (!currentTarget.contains(relatedTarget)) deDonde.current = null
    },
  }
  // A finger wants no keyboard to come up.
  const devolver = () => !conDedo() && deDonde.current?.focus({ preventScroll: true })
  return [devolver, manejo] as const
}

/** "Proveedor creado" needs no "Proveedor" before it, nor "Sucursal creada" "Sucursales". */
const yaLoDice = (titulo: string, mensaje: string) => mensaje.startsWith(titulo.replace(/(?<=.{4})e?s$/, ''))

const BannerAviso = observer(({ banner }: { banner: Banner }) => {
  const { id, titulo, mensaje, tono, accion, segundos } = banner
  const [fijo, setFijo] = useState(false)
  const [saliendo, setSaliendo] = useState(false)
  const lugar = useLugar()
  const cuenta = useReloj(id)
  // A window that opens meanwhile has its buttons there.
  const abajo = typeof lugar === 'string' && navegador.tope?.esPagina !== false
  const { fondo, texto, acento, icono } = TONOS_AVISO[tono]
  const color = banner.color ?? acento
  const [devolverFoco, manejoFoco] = useDevolverFoco()
  useSonido(banner)

  const salir = () => {
    setSaliendo(true)
    devolverFoco()
    setTimeout(() => avisos.quitar(id), SALIDA_MS)
  }

  const { presionado, conRaton, arrastre, manejo } = useEmpujar(abajo, {
    alQuitar: () => avisos.quitar(id),
    alTocar: ({ clientX, clientY }) => {
      const pestana = abajo && pestanaDebajo(clientX, clientY)
      if (!pestana) return setFijo(true)
      avisos.quitar(id)
      pestana.click()
    },
  })

  return (
    <Tarjeta
      className={[
        abajo && 'abajo',
        lugar === 'enPestanas' && 'sin-total',
        fijo && 'fijo',
        presionado && 'presionado',
        conRaton && 'conRaton',
        // Its button has a letter now: it waits for that.
        modoTeclas.activo && 'conLetra',
        saliendo && 'saliendo',
      ]
        .filter(Boolean)
        .join(' ')}
      style={{
        ...(typeof lugar !== 'string' && lugar),
        background: fondo,
        color: texto,
        ...(presionado && {
          transform: `translate(${arrastre.x}px, ${arrastre.y}px)`,
          transition: 'none',
        }),
      }}
      {...manejo}
      {...manejoFoco}
    >
      <span className="medalla" style={{ background: velo(color, 0.16) }}>
        <Icono nombre={banner.icono ?? icono} tamano={20} color={color} />
      </span>
      <div className="texto">
        {titulo && !yaLoDice(titulo, mensaje) && <strong>{titulo} </strong>}
        {mensaje}
      </div>
      {accion && accion.mientras?.() !== false && (
        <span style={{ color }}>
          <Boton
            variante="texto"
            etiqueta={accion.etiqueta}
            // Some open a page, and end when that closes.
            alPresionar={() => {
              salir()
              return accion.alPresionar()
            }}
          />
        </span>
      )}
      <BotonIcono icono="close_rounded" etiqueta="Cerrar" tamano={18} alPresionar={salir} />
      {!fijo && (
        <span
          ref={cuenta}
          className="cuenta"
          style={{ background: color, ['--dura' as string]: `${segundos}s` }}
          onAnimationEnd={salir}
        />
      )}
    </Tarjeta>
  )
})

/** Where banners appear. The region is always there, so that screen readers hear what comes into it. */
export const CapaAvisos = observer(() => (
  <div role="status" aria-live="polite">
    {avisos.banner && <BannerAviso key={avisos.banner.id} banner={avisos.banner} />}
  </div>
))
