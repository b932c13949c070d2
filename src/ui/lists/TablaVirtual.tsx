// biome-ignore-all lint/a11y/useSemanticElements: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/useFocusableInteractive: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/useAriaPropsSupportedByRole: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/noStaticElementInteractions: a table of divs, since only the rows in view exist
// biome-ignore-all lint/a11y/noNoninteractiveTabindex: a table of divs, since only the rows in view exist
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import {
  type CSSProperties,
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  type RefObject,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { marca } from '#nav/keyboard/marcas'
import { conDedo } from '../pantalla'
import { porTema } from '../porTema'
import { velo } from '../temas'
import { anchoCifra } from '../text/anchoCifra'
import { conMiles } from '../text/formato'
import { Icono } from '../text/Icono'
import { enRenglones, enUnRenglon } from '../text/recorte'
import { alineacionColumna, type FormatoColumna, textoCelda } from './celdas'
import type { ManejoLista } from './ManejoLista'
import { MotorLista } from './MotorLista'

export interface ColumnaTabla<T> {
  etiqueta: string
  /** Where a row holds its value, unless `valor` tells it. */
  clave: string
  /** Decides text and alignment; "texto" where missing. */
  formato?: FormatoColumna
  /** Its share of the width; 1 where missing. */
  ancho?: number
  /** Never narrower than this. */
  anchoMinimo?: number
  valor?: (fila: T) => unknown
  /** Draws the cell itself. */
  dibujar?: (fila: T) => ReactNode
}

interface SeleccionTabla {
  claves: ReadonlySet<string | number>
  /** Gets a new set. */
  alCambiar: (claves: ReadonlySet<string | number>) => void
}

interface PropsTablaVirtual<T> {
  /** Its name for screen readers: "Movimientos". */
  etiqueta: string
  columnas: readonly ColumnaTabla<T>[]
  filas: readonly T[]
  clave: (fila: T) => string | number
  /** Key of the column that heads a row on a phone, where it isn't the first one. */
  principal?: string
  /** Names one row; the text of its first column where missing. */
  nombre?: (fila: T) => string
  /** Click or Enter. Controls inside a row keep their own clicks. */
  alAbrir?: (fila: T) => unknown
  /** A first column of boxes; the blank key marks a row, Shift all up to it. */
  seleccion?: SeleccionTabla
  /** A last row that stays in view, by column key. */
  totales?: Readonly<Record<string, unknown>>
  resaltada?: (fila: T) => boolean
  /** Rows whose text may take several lines. */
  medir?: boolean
  /** A change of it, as of the search text, starts the table from its top again. */
  reiniciarCon?: unknown
  vacio?: ReactNode
  /** Grows with its rows up to this height; without it the table fills the room it stands in. */
  altoMaximo?: number | string
  /** Near the end: time to fetch more. */
  alFinal?: () => void
  ref?: Ref<ManejoLista>
}

const ALTO_FILA = 38
const ALTO_FILA_DEDO = 44
const ALTO_ENCABEZADO = 40
const ANCHO_CASILLA = 44
/** What the sums take below the cards … */
const ALTO_RESUMEN = 80
/** … of the height that both may have. */
const sobreResumen = (alto: number | string | undefined) =>
  alto === undefined
    ? undefined
    : `calc(${typeof alto === 'number' ? `${alto}px` : alto} - ${ALTO_RESUMEN}px)`
/** What a digit takes at most, and what stands beside the text of a cell. */
const ANCHO_DIGITO = 8.1
const AIRE_CELDA = 16
/** Below this width a row is read as a card. */
const ANCHO_DE_TABLA = 560

const ANCHOS: Record<FormatoColumna, number> = {
  texto: 120,
  entero: 72,
  cantidad: 84,
  moneda: 108,
  porcentaje: 76,
  fecha: 96,
  fechaHora: 136,
  enBlanco: 60,
  foto: 60,
}

const Marco = styled('div')(
  porTema(({ palette }) => ({
    '--redondeo': '0',
    display: 'flex',
    flexDirection: 'column',
    flex: '1 1 auto',
    minHeight: 0,
    height: '100%',
    width: '100%',
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 12,
    overflow: 'hidden',
    backgroundColor: palette.background.paper,
    fontSize: 14,
    '&.crece': { flex: 'none', height: 'auto' },
    '& .linea': {
      display: 'grid',
      gridTemplateColumns: 'var(--columnas)',
      alignItems: 'center',
      padding: '0 6px',
    },
    '& .celda': {
      padding: '0 8px',
      ...enUnRenglon,
    },
    // A long name goes on in a second line, for which a row has room.
    '& .fila .left.texto': {
      ...enRenglones(2),
      whiteSpace: 'normal',
      overflowWrap: 'anywhere',
      lineHeight: '17px',
    },
    '& .right': { textAlign: 'right', fontVariantNumeric: 'tabular-nums' },
    '& .encabezado, & .totales': {
      position: 'sticky',
      zIndex: 1,
      height: ALTO_ENCABEZADO,
      backgroundColor: palette.marca.campo,
      fontWeight: 600,
    },
    '& .encabezado': { top: 0, fontSize: 13, color: palette.text.secondary },
    '& .totales': { bottom: 0, borderTop: `1px solid ${palette.divider}` },
    '& .encabezado button': {
      display: 'inline-flex',
      alignItems: 'center',
      gap: 2,
      maxWidth: '100%',
      minHeight: 32,
      padding: '0 4px',
      margin: '0 -4px',
      borderRadius: 6,
      '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -2 },
      '&:hover': { color: palette.text.primary },
    },
    '& .todas button': { width: '100%', margin: 0, padding: 0 },
    '& .todas .casilla': { width: '100%' },
    '& .elemento': { height: '100%', borderBottom: `1px solid ${palette.divider}` },
    '& .elemento.abre:hover': { backgroundColor: velo(palette.marca.acento, 0.07) },
    '& .elemento[aria-selected=true]': { backgroundColor: velo(palette.marca.acento, 0.14) },
    '& .resaltada': { fontWeight: 600, backgroundColor: palette.marca.campo },
    '& .fila': { height: '100%', minHeight: ALTO_FILA },
    '&.varias .fila .celda': {
      display: 'block',
      whiteSpace: 'normal',
      padding: '8px',
      overflowWrap: 'anywhere',
    },
    '& .casilla': { display: 'flex', justifyContent: 'center', color: palette.text.secondary },
    '& [aria-selected=true] .casilla': { color: palette.primary.main },
    '& .ficha': { display: 'flex', alignItems: 'center', gap: 8, padding: '10px 14px' },
    '& .ficha .cuerpo': { flex: 1, minWidth: 0 },
    '& .ficha .titulo': { display: 'flex', gap: 12, fontWeight: 600 },
    '& .ficha .titulo > :first-of-type': { flex: 1, minWidth: 0, overflowWrap: 'anywhere' },
    '& .ficha.resumen': {
      flexShrink: 0,
      borderTop: `1px solid ${palette.divider}`,
      backgroundColor: palette.marca.campo,
    },
    // Any sum beside a name reads as its price, unless it says what it is.
    '& .ficha .importe': { flexShrink: 0, textAlign: 'right', fontVariantNumeric: 'tabular-nums' },
    '& .ficha .importe small': {
      display: 'block',
      fontSize: 13,
      fontWeight: 400,
      color: palette.text.secondary,
    },
    '& .ficha .datos': {
      display: 'flex',
      flexWrap: 'wrap',
      gap: '2px 14px',
      marginTop: 3,
      fontSize: 13,
      color: palette.text.secondary,
    },
    '& .ficha .datos b': { fontWeight: 500, color: palette.text.primary },
  })),
)

const valorDe = <T,>(columna: ColumnaTabla<T>, fila: T): unknown =>
  columna.valor ? columna.valor(fila) : (fila as Record<string, unknown>)[columna.clave]
const textoDe = <T,>(columna: ColumnaTabla<T>, fila: T) =>
  textoCelda(valorDe(columna, fila), columna.formato ?? 'texto')
const contenido = <T,>(columna: ColumnaTabla<T>, fila: T) => columna.dibujar?.(fila) ?? textoDe(columna, fila)
const lado = <T,>({ formato = 'texto' }: ColumnaTabla<T>) => `celda ${alineacionColumna(formato)}`

const Casilla = ({ marcada }: { marcada: boolean }) => (
  <span className="casilla" data-marcar>
    <Icono nombre={marcada ? 'check_box' : 'check_box_outline_blank'} tamano={22} />
  </span>
)

/** Unknown until the first measure, which comes before anything is painted. */
function useAngosta(marco: RefObject<HTMLElement | null>): boolean | undefined {
  const [angosta, setAngosta] = useState<boolean>()
  useLayoutEffect(() => {
    const elemento = marco.current
    if (!elemento) return
    // Under another page it has no width, and will come back as it was.
    const medirAncho = () =>
      setAngosta((antes = false) =>
        elemento.clientWidth === 0 ? antes : elemento.clientWidth < ANCHO_DE_TABLA,
      )
    medirAncho()
    const vigia = new ResizeObserver(medirAncho)
    vigia.observe(elemento)
    return () => vigia.disconnect()
  }, [marco])
  return angosta
}

/** What marks one row, several, and all. */
function useMarcas<T>({ seleccion, filas, clave }: PropsTablaVirtual<T>) {
  const ultimaMarcada = useRef<string | number>(undefined)
  if (!seleccion) return undefined
  const { claves, alCambiar } = seleccion
  const todas = filas.length > 0 && filas.every(fila => claves.has(clave(fila)))
  return {
    todas,
    tiene: (fila: T) => claves.has(clave(fila)),
    marcar(fila: T, hasta: boolean) {
      const id = clave(fila)
      const nuevas = new Set(claves)
      const desde = hasta ? filas.findIndex(otra => clave(otra) === ultimaMarcada.current) : -1
      if (desde >= 0) {
        const aqui = filas.indexOf(fila)
        for (const otra of filas.slice(Math.min(desde, aqui), Math.max(desde, aqui) + 1))
          nuevas.add(clave(otra))
      } else if (!nuevas.delete(id)) nuevas.add(id)
      ultimaMarcada.current = id
      alCambiar(nuevas)
    },
    marcarTodas() {
      const nuevas = new Set(claves)
      for (const fila of filas) {
        if (todas) nuevas.delete(clave(fila))
        else nuevas.add(clave(fila))
      }
      alCambiar(nuevas)
    },
  }
}

type Marcas<T> = ReturnType<typeof useMarcas<T>>

/** How the columns share the room. */
function useAnchos<T>({ columnas, filas, totales, seleccion }: PropsTablaVirtual<T>) {
  /** Half a sum would be another one: its column is as wide as the longest. */
  // biome-ignore lint/correctness/useExhaustiveDependencies: columns are mostly written in place, new with every drawing; the length stands for a list changed in place
  const anchosDinero = useMemo(() => {
    const anchos = new Map<string, number>()
    for (const columna of columnas) {
      if (columna.formato !== 'moneda') continue
      let mayor = Math.abs(Number(totales?.[columna.clave])) || 0
      for (const fila of filas) {
        const cifra = Math.abs(Number(valorDe(columna, fila)))
        if (cifra > mayor) mayor = cifra
      }
      anchos.set(columna.clave, anchoCifra(textoCelda(mayor, 'moneda')) * ANCHO_DIGITO + AIRE_CELDA)
    }
    return anchos
  }, [filas, filas.length, totales])

  const minimo = ({ anchoMinimo, clave, formato = 'texto' }: ColumnaTabla<T>) =>
    Math.max(anchoMinimo ?? ANCHOS[formato], anchosDinero.get(clave) ?? 0)
  const casilla = seleccion ? ANCHO_CASILLA : 0
  return {
    '--columnas': [
      ...(casilla ? [`${casilla}px`] : []),
      ...columnas.map(columna => `minmax(${minimo(columna)}px, ${columna.ancho ?? 1}fr)`),
    ].join(' '),
    minWidth: columnas.reduce((suma, columna) => suma + minimo(columna), casilla) + 12,
  } as CSSProperties
}

interface PropsEncabezado<T> {
  columnas: readonly ColumnaTabla<T>[]
  marcas: Marcas<T>
  alBajar: () => void
}

function Encabezado<T>({ columnas, marcas, alBajar }: PropsEncabezado<T>) {
  /** The header belongs to the same stop of the Tab key. */
  const teclear = (evento: KeyboardEvent<HTMLDivElement>) => {
    if (evento.key !== 'ArrowDown') return
    alBajar()
    evento.preventDefault()
  }
  return (
    <div role="row" aria-rowindex={1} className="linea encabezado" onKeyDown={teclear}>
      {marcas && (
        <div role="columnheader" className="todas">
          <button
            type="button"
            tabIndex={-1}
            {...marca('casilla', 'Marcar todo')}
            aria-label={marcas.todas ? 'Quitar todas las marcas' : 'Marcar todo'}
            onClick={marcas.marcarTodas}
          >
            <Casilla marcada={marcas.todas} />
          </button>
        </div>
      )}
      {columnas.map(columna => (
        <div key={columna.clave} role="columnheader" className={lado(columna)}>
          {columna.etiqueta}
        </div>
      ))}
    </div>
  )
}

const totalDe = <T,>(
  totales: PropsTablaVirtual<T>['totales'],
  { clave, formato = 'texto' }: ColumnaTabla<T>,
) => conMiles(textoCelda(totales?.[clave], formato))

const pieDe = <T,>({ columnas, totales, seleccion }: PropsTablaVirtual<T>) =>
  totales && (
    <div role="row" className="linea totales">
      {seleccion && <span />}
      {columnas.map(columna => (
        <div key={columna.clave} role="gridcell" className={lado(columna)}>
          {totalDe(totales, columna)}
        </div>
      ))}
    </div>
  )

const dibujarFila =
  <T,>({ columnas, resaltada }: PropsTablaVirtual<T>, marcas: Marcas<T>) =>
  (fila: T) => (
    <div role="presentation" className={`linea fila${resaltada?.(fila) ? ' resaltada' : ''}`}>
      {marcas && (
        <div role="gridcell">
          <Casilla marcada={marcas.tiene(fila)} />
        </div>
      )}
      {columnas.map(columna => (
        <div
          key={columna.clave}
          role="gridcell"
          className={columna.dibujar ? lado(columna) : `${lado(columna)} texto`}
        >
          {contenido(columna, fila)}
        </div>
      ))}
    </div>
  )

const columnaPrincipal = <T,>({ columnas, principal }: PropsTablaVirtual<T>) =>
  columnas.find(columna => columna.clave === principal) ?? columnas[0]

/** What a small card says, of a row or of all of them. */
function cuerpoFicha<T>(props: PropsTablaVirtual<T>, dato: (columna: ColumnaTabla<T>) => ReactNode) {
  const primera = columnaPrincipal(props)
  const resto = props.columnas.filter(columna => columna !== primera)
  const importe = resto.findLast(columna => columna.formato === 'moneda')
  return (
    <div className="cuerpo">
      <div className="titulo">
        {primera && <span>{dato(primera)}</span>}
        {importe && (
          <span className="importe">
            {dato(importe)}
            <small>{importe.etiqueta}</small>
          </span>
        )}
      </div>
      <div className="datos">
        {resto.map(columna => {
          const valor = columna !== importe && dato(columna)
          return (
            valor && (
              <span key={columna.clave}>
                {columna.etiqueta} <b>{valor}</b>
              </span>
            )
          )
        })}
      </div>
    </div>
  )
}

/** A row as a small card. */
const dibujarFicha =
  <T,>(props: PropsTablaVirtual<T>, marcas: Marcas<T>) =>
  (fila: T) => (
    <div className={`ficha${props.resaltada?.(fila) ? ' resaltada' : ''}`}>
      {marcas && <Casilla marcada={marcas.tiene(fila)} />}
      {cuerpoFicha(props, columna => contenido(columna, fila))}
    </div>
  )

/** Rows in columns under a fixed header. Where there is no room for columns each row is a small card. */
function Tabla<T>(props: PropsTablaVirtual<T>) {
  const { etiqueta, columnas, filas, clave, nombre, alAbrir, totales, medir, altoMaximo, ref } = props
  const marco = useRef<HTMLDivElement>(null)
  const lista = useRef<ManejoLista>(null)
  const angosta = useAngosta(marco)
  const marcas = useMarcas(props)
  const estilo = useAnchos(props)
  const primera = columnaPrincipal(props)
  useImperativeHandle(ref, () => lista.current!)

  const comunes = {
    ref: lista,
    etiqueta,
    elementos: filas,
    clave,
    nombre: nombre ?? ((fila: T) => (primera ? textoDe(primera, fila) : '')),
    alAbrir,
    alMarcar: marcas?.marcar,
    marcado: marcas?.tiene,
    reiniciarCon: props.reiniciarCon,
    vacio: props.vacio,
    altoMaximo,
    alFinal: props.alFinal,
  }
  return (
    <Marco ref={marco} className={`${medir ? 'varias' : ''}${altoMaximo === undefined ? '' : ' crece'}`}>
      {angosta === undefined ? null : angosta ? (
        <>
          <MotorLista
            {...comunes}
            altoMaximo={totales ? sobreResumen(altoMaximo) : altoMaximo}
            dibujar={dibujarFicha(props, marcas)}
            alto={68}
            medir
          />
          {totales && (
            <div className="ficha resumen">{cuerpoFicha(props, columna => totalDe(totales, columna))}</div>
          )}
        </>
      ) : (
        <MotorLista
          {...comunes}
          dibujar={dibujarFila(props, marcas)}
          alto={conDedo() ? ALTO_FILA_DEDO : ALTO_FILA}
          medir={medir}
          encabezado={
            <Encabezado columnas={columnas} marcas={marcas} alBajar={() => lista.current?.enfocar()} />
          }
          pie={pieDe(props)}
          tabla={{
            altoEncabezado: ALTO_ENCABEZADO,
            altoPie: totales ? ALTO_ENCABEZADO : 0,
            columnas: columnas.length + (marcas ? 1 : 0),
            estilo,
            alSubir: () =>
              marco.current?.querySelector<HTMLElement>('.encabezado button')?.focus({ preventScroll: true }),
          }}
        />
      )}
    </Marco>
  )
}

export const TablaVirtual = observer(Tabla) as typeof Tabla
