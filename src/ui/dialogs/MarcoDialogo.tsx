import Dialog from '@mui/material/Dialog'
import { styled } from '@mui/material/styles'
import { type ReactNode, type RefObject, useCallback, useEffect, useId, useRef } from 'react'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { SOLO_NUMERO } from '#nav/keyboard/controlConFoco'
import { type AtajoTeclado, type PorLeer, useAtajos } from '#nav/keyboard/useAtajos'
import { useRetener } from '#nav/routes/pagina'
import { Boton } from '../fields/Boton'
import { cifrasLegibles } from '../fields/cifrasLegibles'
import { enfocarFaltante } from '../fields/enfocarSiguiente'
import { useOcupado } from '../fields/useOcupado'
import { type Acciones, accionesDe } from '../pages/accionesEncabezado'
import { conDedo } from '../pantalla'
import { Icono } from '../text/Icono'
import { desplazarConTeclas } from './desplazarConTeclas'
import { MenuMasOpciones } from './MenuMasOpciones'

interface AccionDialogo {
  etiqueta: string
  icono?: string
  /** May answer a promise: the dialog is busy until it ends. */
  alPresionar: () => unknown
  destructiva?: boolean
  deshabilitada?: boolean
}

export interface PropsMarcoDialogo {
  titulo: string
  subtitulo?: string
  icono?: string
  /** Escape, "Cancelar" and, where nothing can be lost, a click outside. */
  cerrar: () => void
  /** What the dialog is for; Enter and F2 do it. Without one the only button is "Cerrar". */
  principal?: AccionDialogo
  /** The word on the way out. */
  cancelar?: string
  /** Nothing is asked or typed, whatever can be done from here: a click outside leaves it, too. */
  seLee?: boolean
  /** Only its own buttons end it. */
  sinSalida?: boolean
  /** What its main button sends can't be called back: nobody leaves before there is an answer. */
  sinInterrumpir?: boolean
  otras?: Acciones<AccionDialogo>
  /** What else can be done from here, in a menu beside the title. The dialog closes first. */
  menu?: Acciones
  ancho?: number
  /** The body reaches to the edges, as lists do. */
  sinMargen?: boolean
  atajos?: readonly AtajoTeclado[]
  /** Keys answer it only once somebody can have read it. */
  porLeer?: PorLeer
  children?: ReactNode
}

/** Under which a long body goes on. */
const SOMBRA = { light: '#0b253a26', dark: '#00000073' }

const Marco = styled(Dialog)(({ theme: { breakpoints, palette } }) => ({
  // The card of a tour that explains it stands below.
  bottom: 'var(--recorrido-sobre-ventanas, 0px)',
  '& .papel': { margin: 24, width: 'calc(100% - 48px)', maxHeight: 'calc(100% - 48px)' },
  '& .papel > .titulo': {
    display: 'flex',
    alignItems: 'center',
    gap: 10,
    padding: '18px 20px 0',
    fontSize: 18,
  },
  '& h2': { margin: 0, font: 'inherit', fontWeight: 700, lineHeight: 1.25, overflowWrap: 'anywhere' },
  '& .papel > .titulo .icono': { color: palette.primary.main },
  '& .titulo > .menu': { margin: '-8px -8px -8px auto' },
  '& .papel > .subtitulo': {
    // A long body scrolls; it doesn't take the last line from this.
    flexShrink: 0,
    maxHeight: '40vh',
    padding: '4px 20px 0',
    overflowY: 'auto',
    fontSize: 13.5,
    whiteSpace: 'pre-line',
    overflowWrap: 'anywhere',
    color: palette.text.secondary,
  },
  '& .papel > .cuerpo': {
    padding: '16px 20px',
    overflowY: 'auto',
    scrollPadding: '44px 0 28px',
    flex: '1 1 auto',
    minHeight: 0,
  },
  '& .papel > .cuerpo.sin-margen': { padding: '10px 0' },
  // Where more follows below, the last line seen isn't the last one. Browsers that don't know this show no shadow.
  '@supports (container-type: scroll-state)': {
    '& .papel > .cuerpo': { containerType: 'scroll-state' },
    '& .papel > .cuerpo::after': {
      content: '""',
      display: 'block',
      position: 'sticky',
      bottom: 0,
      height: 28,
      margin: '-28px -20px 0',
      pointerEvents: 'none',
    },
    '& .papel > .cuerpo.sin-margen::after': { margin: '-28px 0 0' },
    '@container scroll-state(scrollable: bottom)': {
      '& .papel > .cuerpo::after': { background: `linear-gradient(transparent, ${SOMBRA[palette.mode]})` },
    },
  },
  '& .papel > .botones': {
    display: 'flex',
    flexWrap: 'wrap',
    justifyContent: 'end',
    gap: 8,
    padding: '4px 16px 16px',
  },
  '& .papel > .botones .otras': { display: 'flex', gap: 8, marginRight: 'auto' },
  '& form': { display: 'contents' },
  [breakpoints.down('sm')]: {
    // It comes up from the lower edge, under the thumb.
    '& .MuiDialog-container': { alignItems: 'end' },
    '& .papel': {
      margin: 0,
      width: '100%',
      maxWidth: '100% !important',
      maxHeight: '88%',
      borderRadius: '20px 20px 0 0',
      paddingBottom: 'env(safe-area-inset-bottom)',
    },
    // With each letter less is found: the field would run away from the thumb.
    '& .papel:has(.cuerpo input[data-control=buscador])': { minHeight: '75%' },
  },
}))

const CAMPO = 'input:not([readonly], [disabled], [type=checkbox], [type=radio]), textarea:not([readonly])'

/** Where something must be chosen is a place to begin, as a field to write in is. */
const POR_ELEGIR = ':is(button[role=combobox], input[aria-haspopup=dialog])[aria-required=true][value=""]'

/** What is wrong was said under its field: there it is put right. A figure is typed anew: 50 behind a 20 would be 2050. */
function enfocarFalla(papel: HTMLElement | null) {
  const puesto = papel?.querySelector<HTMLInputElement>(':focus[aria-invalid=true]')
  if (puesto) return puesto.matches(SOLO_NUMERO) ? puesto.select() : undefined
  papel?.querySelector<HTMLElement>(`:is(${CAMPO}, [type=checkbox])[aria-invalid=true]`)?.focus()
  // What concerns no field stands where there was room, which may be below what is seen of a long body.
  papel?.querySelector('.cuerpo [role=alert]')?.scrollIntoView({ block: 'center' })
}

const EN_CUERPO = '.cuerpo button'

/** Whoever opens a long text reads it from its beginning: a button far below would pull it up. */
function primeroDe(papel: Element, lugar: string): HTMLElement | undefined {
  const hallado = papel.querySelector<HTMLElement>(lugar)
  const fin = papel.querySelector('.cuerpo')?.getBoundingClientRect().bottom ?? 0
  const seVe = lugar !== EN_CUERPO || (hallado && hallado.getBoundingClientRect().bottom <= fin)
  return (seVe && hallado) || undefined
}

/** The first field has the focus, else the main button. It stands inside, since the dialog appears after its frame. */
function FocoInicial() {
  const aqui = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    const papel = aqui.current?.closest('.papel')
    if (!papel || papel.querySelector('.cuerpo :focus')) return
    // On a phone the keys would cover what there is to choose from: they come when somebody wants to search.
    const campos = conDedo() ? `:is(${CAMPO}):not([data-control=buscador])` : CAMPO
    const lugares = [
      `.cuerpo :is(${campos}, ${POR_ELEGIR})`,
      '.cuerpo [aria-current]',
      '.principal button',
      // The edge of a list leads to its current row.
      '.cuerpo :has(+ [role=grid])',
      EN_CUERPO,
      '.botones > button',
      'button',
    ]
    const meta = lugares.map(lugar => primeroDe(papel, lugar)).find(Boolean)
    meta?.focus()
  }, [])
  return <span ref={aqui} hidden />
}

/** A button may name its key; where keys are listed it would stand there twice. */
const sinTecla = (etiqueta: string) => etiqueta.replace(/ \[.+\]$/, '')
/** Nor does it mean anything to a thumb. */
const rotulo = (etiqueta: string) => (teclado.hayTeclado ? etiqueta : sinTecla(etiqueta))

/** Enter and F2 press the main button, Esc leaves. */
function useTeclas(
  { principal, cerrar, titulo, sinSalida, atajos = [], porLeer }: PropsMarcoDialogo,
  cancelar: string,
  papel: RefObject<HTMLElement | null>,
  aceptar: () => unknown,
) {
  useAtajos(
    25,
    [
      ...atajos,
      ...(principal
        ? [
            {
              tecla: 'Enter',
              accion: () => enfocarFaltante(papel.current) || aceptar(),
              etiqueta: sinTecla(principal.etiqueta),
              alEscribir: true,
            },
            {
              tecla: 'Enter',
              ctrl: true,
              accion: aceptar,
              etiqueta: sinTecla(principal.etiqueta),
              alEscribir: true,
              enBarra: false,
            },
            { tecla: 'F2', accion: aceptar, etiqueta: sinTecla(principal.etiqueta) },
          ]
        : []),
      {
        tecla: 'Escape',
        accion: cerrar,
        etiqueta: sinTecla(cancelar),
        alEscribir: true,
        enBarra: !sinSalida,
      },
    ],
    { titulo, porLeer },
  )
}

interface PropsBotones extends PropsMarcoDialogo {
  cancelar: string
  ocupado: boolean
  aceptar: () => unknown
}

const Botones = ({
  cerrar,
  principal,
  cancelar,
  sinSalida,
  sinInterrumpir,
  otras = [],
  ocupado,
  aceptar,
}: PropsBotones) => (
  <div className="botones">
    {otras.some(Boolean) && (
      <span className="otras">
        {accionesDe(otras).map(otra => (
          <Boton
            key={otra.etiqueta}
            variante="texto"
            {...otra}
            etiqueta={rotulo(otra.etiqueta)}
            destructivo={otra.destructiva}
            deshabilitado={otra.deshabilitada}
          />
        ))}
      </span>
    )}
    {!sinSalida && (
      <Boton
        variante="texto"
        etiqueta={rotulo(cancelar)}
        deshabilitado={sinInterrumpir && ocupado}
        alPresionar={cerrar}
      />
    )}
    {principal && (
      <span className="principal">
        <Boton
          variante="relleno"
          etiqueta={rotulo(principal.etiqueta)}
          icono={principal.icono}
          destructivo={principal.destructiva}
          deshabilitado={principal.deshabilitada}
          ocupado={ocupado}
          alPresionar={aceptar}
        />
      </span>
    )}
  </div>
)

/** The step back of a phone waits, too. */
function Retener({ mientras }: { mientras: RefObject<boolean> }) {
  const alRegresar = useCallback(() => mientras.current, [mientras])
  useRetener(alRegresar)
  return null
}

/** The frame of every dialog: title, body and buttons, with the keys and the focus where they belong. */
export function MarcoDialogo(props: PropsMarcoDialogo) {
  const { titulo, subtitulo, icono, principal, sinSalida, sinInterrumpir, menu = [] } = props
  const { ancho = 440, sinMargen, seLee } = props
  const { cancelar = principal ? 'Cancelar' : 'Cerrar', children } = props
  const id = useId()
  const listo = principal && !principal.deshabilitada
  const papel = useRef<HTMLDivElement>(null)
  const enviando = useRef(false)
  const cerrar = () => {
    if (!enviando.current) props.cerrar()
  }
  const [ocupado, aceptar] = useOcupado(
    listo
      ? async () => {
          if (!cifrasLegibles(papel.current)) return
          enviando.current = sinInterrumpir === true
          try {
            await principal.alPresionar()
          } finally {
            enviando.current = false
          }
          requestAnimationFrame(() => enfocarFalla(papel.current))
        }
      : undefined,
  )

  useTeclas({ ...props, cerrar }, cancelar, papel, aceptar)

  return (
    <Marco
      open
      aria-labelledby={id}
      onKeyDown={desplazarConTeclas}
      onClose={() => {
        if ((!principal || seLee) && !sinSalida) cerrar()
      }}
      slotProps={{ paper: { ref: papel, className: 'papel', sx: { maxWidth: ancho } } }}
    >
      <FocoInicial />
      {sinInterrumpir && <Retener mientras={enviando} />}
      <div className="titulo">
        {icono && <Icono nombre={icono} />}
        <h2 id={id}>{titulo}</h2>
        {menu.some(Boolean) && (
          <span className="menu">
            <MenuMasOpciones
              opciones={accionesDe(menu).map(opcion => ({
                ...opcion,
                alPresionar: () => {
                  cerrar()
                  return opcion.alPresionar?.()
                },
              }))}
            />
          </span>
        )}
      </div>
      {subtitulo && <div className="subtitulo">{subtitulo}</div>}
      <div className={`cuerpo${sinMargen ? ' sin-margen' : ''}`}>{children}</div>
      <Botones {...props} cerrar={cerrar} cancelar={cancelar} ocupado={ocupado} aceptar={aceptar} />
    </Marco>
  )
}
