/*
 * Shows a photo under a canvas of marks, with a tool bar below, and turns pointer events into
 * calls on the `editor` it is given. That object holds the photo, the marks, the tool and the crop
 * rectangle; the observer components read them while rendering, and the marks are painted again
 * after each render of the main component. A pointer event goes through the zoom gestures first,
 * which count the fingers, and then to the editor in photo pixels. The photo is opened once on
 * mount, and a successful export ends in `cerrar` with the JPEG.
 */
import Slider from '@mui/material/Slider'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type PointerEvent, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useEsperarAMedias } from '#nav/routes/pagina'
import { avisoError } from '../../dialogs/avisos'
import { Boton } from '../../fields/Boton'
import { BotonIcono } from '../../fields/BotonIcono'
import { porTema } from '../../porTema'
import { Icono } from '../../text/Icono'
import { GiroImagen } from '../GiroImagen'
import { useGestosZoom } from '../useGestosZoom'
import { type Punto, SIN_ZOOM } from '../zoom'
import { dibujarAnotaciones } from './anotaciones'
import { COLORES, type EditorAnotacion } from './EditorAnotacion'

interface PropsEditor {
  editor: EditorAnotacion
  /**
   * Read on mount alone: other bytes passed in later don't open another photo.
   */
  bytes: Uint8Array
  /** With the finished picture as JPEG, or with nothing. */
  cerrar: (jpeg?: Uint8Array) => void
}

/**
 * `as const` keeps each `valor` a literal type, which `elegirHerramienta` and the comparisons
 * below rely on.
 */
const HERRAMIENTAS = [
  { valor: 'lapiz', etiqueta: 'Lápiz', icono: 'edit' },
  { valor: 'flecha', etiqueta: 'Flecha', icono: 'north_east' },
  { valor: 'circulo', etiqueta: 'Círculo', icono: 'circle_outlined' },
  { valor: 'recorte', etiqueta: 'Recortar', icono: 'crop' },
] as const

/**
 * `touchAction: 'none'` keeps the browser from taking a drag or pinch for itself, which would
 * cancel the pointer in the middle of a line. The sheet is positioned absolutely, so its size
 * can't push the table that it is measured from.
 */
const Marco = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    flexDirection: 'column',
    flex: '1 1 0',
    minHeight: 0,
    '& .mesa': {
      position: 'relative',
      flex: '1 1 0',
      minHeight: 0,
      margin: 8,
      overflow: 'hidden',
      touchAction: 'none',
      cursor: 'crosshair',
    },
    '& .hoja': { position: 'absolute', top: '50%', left: '50%' },
    '& .hoja canvas': { position: 'absolute', inset: 0, width: '100%', height: '100%' },
    '& .panel, & .barra': {
      display: 'flex',
      alignItems: 'center',
      gap: 6,
      padding: '6px 12px',
      borderTop: `1px solid ${palette.divider}`,
      backgroundColor: palette.background.paper,
    },
    '& .panel': { flexWrap: 'wrap', gap: 10, minHeight: 44, fontSize: 14 },
    '& .panel .grosor': { display: 'flex', alignItems: 'center', gap: 14, flex: '1 1 200px', maxWidth: 360 },
    '& .barra': { paddingBottom: 'max(6px, env(safe-area-inset-bottom))' },
    '& .herramientas': {
      display: 'flex',
      alignItems: 'center',
      gap: 4,
      flex: 1,
      minWidth: 0,
      overflowX: 'auto',
    },
    // On a phone all of them are in sight, and the way on below.
    '@media (max-width: 479.95px)': {
      '& .barra': { flexWrap: 'wrap', justifyContent: 'end' },
      '& .herramientas': { flexBasis: '100%', justifyContent: 'space-between' },
    },
    // The button has a ring in the colour in hand, and a line around it: white shows, too.
    '& .en-mano': {
      boxShadow: `inset 0 0 0 1px ${palette.marca.contornoCampo}, inset 0 0 0 5px var(--en-mano)`,
    },
    '& .color': {
      width: 32,
      height: 32,
      padding: 0,
      borderRadius: '50%',
      border: `1px solid ${palette.marca.contornoCampo}`,
      '&[aria-pressed=true]': { outline: `2.5px solid ${palette.primary.main}`, outlineOffset: 2 },
      '&:focus-visible': { outline: `2.5px solid ${palette.text.primary}`, outlineOffset: 2 },
    },
  })),
)

interface Marcas {
  foto: ImageBitmap
  /** Screen pixels for one of the photo, and of the screen itself. */
  escala: number
  /**
   * Canvas pixels for each CSS pixel, so that lines stay sharp on dense screens.
   */
  densidad: number
  trazos: Parameters<typeof dibujarAnotaciones>[1]
  /**
   * Set only while the crop tool is in hand; without it neither shade nor frame is drawn.
   */
  recorte?: EditorAnotacion['recorte']
}

/** All that was drawn, and around what will be cut out a shade. */
function dibujarMarcas(
  lienzo: CanvasRenderingContext2D,
  { foto, escala, densidad, trazos, recorte }: Marcas,
) {
  // Marks are kept in photo pixels, and this factor takes them to canvas pixels. A photo 4000 wide
  // shown at 400 has an `escala` of 0.1; with a `densidad` of 2, k is 0.2 and the canvas 800 wide.
  const k = escala * densidad
  // Replaces the transform instead of multiplying it, so that repeated drawing on the same context
  // doesn't add up.
  lienzo.setTransform(k, 0, 0, k, 0, 0)
  lienzo.clearRect(0, 0, foto.width, foto.height)
  dibujarAnotaciones(lienzo, trazos)
  if (!recorte) return
  const { izquierda, arriba, derecha, abajo } = recorte
  const caja = [izquierda, arriba, derecha - izquierda, abajo - arriba] as const
  lienzo.fillStyle = '#00000099'
  lienzo.beginPath()
  lienzo.rect(0, 0, foto.width, foto.height)
  lienzo.rect(...caja)
  // With the even-odd rule the inner rectangle counts twice and stays clear, while the rest of the
  // photo is darkened.
  lienzo.fill('evenodd')
  // The order matters: the wider white line goes first and the coloured one over it, which leaves
  // half a pixel of white on either side, so the frame shows on dark and light photos.
  for (const [color, grosor] of [
    ['#fff', 2.5],
    [COLORES[0], 1.5],
  ] as const) {
    lienzo.strokeStyle = color
    // Divided because the transform multiplies it again: at an `escala` of 0.1, 2.5 becomes 25
    // photo pixels, which are 2.5 on the screen before any zoom.
    lienzo.lineWidth = grosor / escala
    lienzo.strokeRect(...caja)
  }
}

/**
 * The same panel first asks for a drag and offers the button once there is a rectangle;
 * `aria-live` has the change of text read out.
 */
const PanelRecorte = observer(({ editor }: { editor: EditorAnotacion }) => (
  <div className="panel" data-pie aria-live="polite">
    {editor.recorte ? 'Ajusta el área y pulsa Aplicar' : 'Arrastra para marcar el área a recortar'}
    {editor.recorte && (
      <Boton
        variante="texto"
        etiqueta="Aplicar"
        ocupado={editor.ocupado}
        alPresionar={editor.aplicarRecorte}
      />
    )}
  </div>
))

/**
 * The colours serve as React keys, so they have to differ from one another. The slider's type also
 * allows a pair of values; the cast holds because `value` is a single number.
 */
const PanelTrazo = observer(({ editor }: { editor: EditorAnotacion }) => (
  <div className="panel" data-pie>
    {COLORES.map((color, n) => (
      <button
        key={color}
        {...marca('boton', `Color ${n + 1}`)}
        type="button"
        className="color"
        style={{ backgroundColor: color }}
        aria-label={`Color ${n + 1}`}
        aria-pressed={color === editor.color}
        onClick={() => editor.elegirColor(color)}
      />
    ))}
    <div className="grosor">
      <Icono nombre="line_weight" />
      <Slider
        aria-label="Grosor"
        min={1}
        max={16}
        value={editor.grosor}
        onChange={(_, grosor) => editor.elegirGrosor(grosor as number)}
      />
      {Math.round(editor.grosor)}
    </div>
  </div>
))

const Herramientas = observer(({ editor }: { editor: EditorAnotacion }) => {
  const { herramienta, trazos, color } = editor
  // The colour goes down as a CSS variable, which the ring of `.en-mano` reads; the cast is there
  // because React's style type doesn't know custom properties.
  return (
    <div className="herramientas" style={{ ['--en-mano' as string]: color }}>
      {HERRAMIENTAS.map(({ valor, etiqueta, icono }) => (
        <BotonIcono
          key={valor}
          icono={icono}
          etiqueta={etiqueta}
          estilo={valor === herramienta ? 'tonal' : 'normal'}
          encendido={valor === herramienta}
          alPresionar={() => editor.elegirHerramienta(valor)}
        />
      ))}
      {herramienta !== 'recorte' && (
        <BotonIcono
          icono="palette"
          etiqueta="Color y grosor"
          className="en-mano"
          encendido={editor.panelVisible}
          alPresionar={editor.alternarPanel}
        />
      )}
      <BotonIcono
        icono="undo"
        etiqueta="Deshacer"
        deshabilitado={trazos.length === 0}
        alPresionar={editor.deshacer}
      />
      <BotonIcono
        icono="delete_outlined"
        etiqueta="Borrar anotaciones"
        deshabilitado={trazos.length === 0}
        alPresionar={editor.borrar}
      />
    </div>
  )
})

/** The photo and above it the marks, as large as there is room for. */
function useLienzos(editor: EditorAnotacion, lugar: RefObject<HTMLElement | null>) {
  const [mesa, setMesa] = useState({ ancho: 0, alto: 0 })
  const fondo = useRef<HTMLCanvasElement>(null)
  const marcas = useRef<HTMLCanvasElement>(null)
  const { foto, recorte } = editor
  // The line still being drawn comes last, so it is painted over the finished ones.
  const trazos = editor.trazoActual ? [...editor.trazos, editor.trazoActual] : editor.trazos
  // Measures before the first paint, then at every change of size. The table is rendered even
  // while the photo loads, so the ref is already set here.
  useLayoutEffect(() => {
    const elemento = lugar.current!
    const medir = () => setMesa({ ancho: elemento.clientWidth, alto: elemento.clientHeight })
    medir()
    const vigia = new ResizeObserver(medir)
    vigia.observe(elemento)
    return () => vigia.disconnect()
  }, [lugar])

  /** Screen pixels for one of the photo. */
  const escala = foto ? Math.min(mesa.ancho / foto.width, mesa.alto / foto.height) : 0
  // A photo of 4000 by 3000 in a table of 800 by 900 gets the smaller of 0.2 and 0.3, so the sheet
  // is 800 by 600. Both sides are 0 until there is a photo.
  const ancho = (foto?.width ?? 0) * escala
  const alto = (foto?.height ?? 0) * escala
  const densidad = globalThis.devicePixelRatio || 1

  // The photo is drawn once, the marks above it with every move of the pen.
  useLayoutEffect(() => {
    // This canvas has the photo's own size and CSS shrinks it, so a resized window needs no new
    // drawing.
    if (foto) fondo.current?.getContext('2d')?.drawImage(foto, 0, 0)
  }, [foto])
  // Has no dependency list on purpose: a canvas is emptied when its width or height changes, so
  // the marks must be painted again after any render that may have done that.
  useLayoutEffect(() => {
    const lienzo = marcas.current?.getContext('2d')
    if (!lienzo || !foto) return
    dibujarMarcas(lienzo, {
      foto,
      escala,
      densidad,
      trazos,
      recorte: editor.herramienta === 'recorte' ? recorte : undefined,
    })
  })
  return { fondo, marcas, ancho, alto, densidad }
}

/** Who draws with one finger moves the photo with two. */
function usePluma(
  editor: EditorAnotacion,
  gestos: ReturnType<typeof useGestosZoom>,
  marcas: RefObject<HTMLCanvasElement | null>,
) {
  const { foto } = editor
  // The measured box already includes zoom and shift, so neither has to be undone by hand. A photo
  // 4000 wide that appears 1600 wide gives a k of 2.5, and a pointer 160 from its left edge lands
  // at x = 400. Call it only when there is a photo, as the canvas doesn't exist before.
  const enFoto = ({ clientX, clientY }: PointerEvent): Punto => {
    const { left, top, width } = marcas.current!.getBoundingClientRect()
    const k = (foto?.width ?? 1) / width
    return { x: (clientX - left) * k, y: (clientY - top) * k }
  }
  const bajar = (evento: PointerEvent) => {
    const dedos = gestos.bajar(evento)
    // A second finger turns the gesture into a zoom, so the editor is told to let go and no line
    // starts.
    if (dedos > 1) editor.soltar()
    // The count is 0 for a mouse button other than the main one.
    if (dedos !== 1 || !foto) return
    // Keeps moves and the release coming here when the pointer leaves the table.
    evento.currentTarget.setPointerCapture(evento.pointerId)
    editor.bajar(enFoto(evento))
  }
  const mover = (evento: PointerEvent) => {
    gestos.mover(evento)
    // A mouse also moves with no button down, and a second finger isn't primary; neither may draw.
    if (evento.isPrimary && evento.buttons > 0 && foto) editor.mover(enFoto(evento))
  }
  const levantar = (evento: PointerEvent) => {
    gestos.soltar(evento)
    if (evento.isPrimary) editor.levantar()
  }
  return { onPointerDown: bajar, onPointerMove: mover, onPointerUp: levantar, onPointerCancel: levantar }
}

/** Marks a photo with lines, arrows and circles, and crops it. */
export const EditorAnotacionFoto = observer(({ editor, bytes, cerrar }: PropsEditor) => {
  useEsperarAMedias(editor.tocado, 'Foto con anotaciones')
  // Changes just the CSS transform of the sheet; marks and canvas sizes don't depend on it.
  const [zoom, setZoom] = useState(SIN_ZOOM)
  const lugar = useRef<HTMLDivElement>(null)
  const gestos = useGestosZoom(lugar, { zoom, alCambiar: setZoom, rueda: true, unDedoMueve: false })
  const { fondo, marcas, ancho, alto, densidad } = useLienzos(editor, lugar)
  const pluma = usePluma(editor, gestos, marcas)
  const { foto } = editor
  const recorta = editor.herramienta === 'recorte'

  // biome-ignore lint/correctness/useExhaustiveDependencies: a photo is opened once
  useEffect(() => {
    // The message is awaited before closing, so the user learns why the editor goes away.
    editor.abrir(bytes).catch(async error => {
      await avisoError('No se pudo abrir la imagen.', { titulo: 'Anotación', error })
      cerrar()
    })
  }, [])

  const usar = async () => {
    const jpeg = await editor.exportar()
    // When the export yields nothing the editor stays open with its marks.
    if (jpeg) cerrar(jpeg)
  }
  useAtajos(21, [
    { tecla: 'z', ctrl: true, accion: editor.deshacer, etiqueta: 'Deshacer' },
    { tecla: 'F2', accion: usar, etiqueta: 'Usar' },
  ])

  // The sheet's corner starts at the middle of the table and the first translate centres it. The
  // shift stands before the scale, so it stays in screen pixels, counted from the middle as the
  // gestures count.
  return (
    <Marco>
      <div ref={lugar} className="mesa" {...pluma}>
        {foto ? (
          <div
            className="hoja"
            style={{
              width: ancho,
              height: alto,
              transform: `translate(-50%, -50%) translate(${zoom.x}px, ${zoom.y}px) scale(${zoom.escala})`,
            }}
          >
            <canvas ref={fondo} width={foto.width} height={foto.height} role="img" aria-label="Foto" />
            <canvas ref={marcas} width={ancho * densidad} height={alto * densidad} aria-hidden />
          </div>
        ) : (
          <GiroImagen tamano={40} />
        )}
      </div>
      {recorta && <PanelRecorte editor={editor} />}
      {editor.panelVisible && !recorta && <PanelTrazo editor={editor} />}
      <div className="barra" data-pie>
        <Herramientas editor={editor} />
        <Boton
          variante="relleno"
          etiqueta="Usar"
          icono="check"
          deshabilitado={!foto || editor.ocupado}
          alPresionar={usar}
        />
      </div>
    </Marco>
  )
})
