import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type ReactNode, type RefObject, useEffect, useRef } from 'react'
import { avisoPrimeraDescarga } from '#data/sync/avisoCatalogo'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { CajaAviso } from '../dialogs/CajaAviso'
import { CampoBuscador } from '../fields/CampoBuscador'
import type { Acciones } from '../pages/accionesEncabezado'
import { ACOSTADO, conDedo, usePantallaAngosta } from '../pantalla'
import { formatearCantidad } from '../text/formato'
import { Icono } from '../text/Icono'
import { BarraFiltros, BotonMarcar, tieneFiltros } from './BarraFiltros'
import { type AccionMarcados, BarraMarcados } from './BarraMarcados'
import { PeriodoYOrden } from './EleccionesLista'
import { FilasCompletas } from './FilaLista'
import { ListaEsqueleto } from './ListaEsqueleto'
import type { ListaFiltrada } from './ListaFiltrada'
import type { ManejoLista } from './ManejoLista'
import { MotorLista } from './MotorLista'
import { ALTO_FILA_DEDO } from './medidasLista'
import { contar, type NombreRegistros } from './NombreRegistros'
import { type ColumnaTabla, TablaVirtual } from './TablaVirtual'
import { type PropsEstadoVacio, TarjetaEstadoVacio } from './TarjetaEstadoVacio'

interface PropsBase<T extends object, O extends string> {
  lista: ListaFiltrada<T, O>
  registros: NombreRegistros
  /** What the search finds by: "Buscar por nombre, teléfono o RFC". */
  pista: string
  /** Names one record, for screen readers and letter hints. */
  nombre: (registro: T) => string
  /** Click or Enter. */
  alAbrir?: (registro: T) => unknown
  /** Enter, where a click only chooses. */
  alPulsarEnter?: (registro: T) => unknown
  /** The keyboard went to this row: time to show it in a preview. */
  alRecorrer?: (registro: T) => void
  /** Enter in the search field where no row is chosen; without it the first row opens. */
  alEnviar?: (texto: string) => unknown
  /** Takes what a scanner reads, wherever the cursor is; without it the search does, while the cursor is there. */
  alEscanear?: (codigo: string) => unknown
  /** Near the end of the rows: time to fetch more. */
  alFinal?: () => void
  /** What can be done with several at once: with it rows can be marked. */
  accionesMarcados?: Acciones<AccionMarcados<T>>
  /** Rows are marked there from the start: the filters stay. Elsewhere the actions take their place, so that no row moves under the pointer. */
  filtrosAlMarcar?: boolean
  /** Sums at the foot of the list, and of the marked ones: "Saldo $1,200.00". What isn't one, as a hint, stands in a `<small>`. */
  pie?: (registros: readonly T[]) => ReactNode
  /** Nothing yet: what will be here, and the way to the first one. */
  vacio: Partial<PropsEstadoVacio> & { mensaje: string }
  /** A way on where a search finds nothing, as "Agregar «x»". */
  sinResultados?: ReactNode
  /** In place of the search field. */
  buscador?: ReactNode
  /** Buttons beside it, and a line under both. */
  juntoABuscador?: ReactNode
  bajoBuscador?: ReactNode
  /** Controls of its own beside the filters. */
  controles?: ReactNode
  /** Rarely wanted ones: on a wide page they and the choices stand behind "Más filtros"; `true` for just the choices. */
  masControles?: ReactNode
  /** The list itself, for a search field of one's own. */
  refLista?: React.RefObject<ManejoLista | null>
}

interface PropsTarjetas<T> {
  /** Draws one record, mostly with `FilaLista`. */
  dibujar: (registro: T) => ReactNode
  /** Height of a row; 42 where missing, and at least 54 for fingers. */
  alto?: number
  /** Where rows are read without opening them: each is as high as its text. */
  completas?: boolean
  /** A heading wherever another group begins, as a day: what a record belongs to, and how that is headed. */
  grupos?: { de: (registro: T) => unknown; dibujar: (registro: T) => ReactNode }
}

interface PropsTabla<T> {
  columnas: readonly ColumnaTabla<T>[]
  totales?: (registros: readonly T[]) => Readonly<Record<string, unknown>>
}

export type PropsPanelLista<T extends object, O extends string = string> = PropsBase<T, O> &
  (PropsTarjetas<T> | PropsTabla<T>)

const ALTO_CABEZA = 28

const Marco = styled('div')(({ theme: { palette } }) => ({
  // Of the mark that the keyboard leaves on a row.
  '--redondeo': '0',
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 0',
  gap: 6,
  minWidth: 0,
  minHeight: 0,
  '& > .mando': {
    display: 'flex',
    flexDirection: 'column',
    gap: 6,
    flexShrink: 0,
    // What the page is about: read once, and then no louder than the rows.
    '& > small': { padding: '0 4px', fontSize: 13, color: palette.text.secondary },
    // Search and filters beside each other: of a list on a low screen there would be half a row left.
    [ACOSTADO]: {
      flexFlow: 'row wrap',
      '& > *': { flex: '1 0 100%', minWidth: 0, order: 1 },
      '& > .arriba': { flex: '2 1 260px', order: 0 },
      '& > .arriba:has(> :nth-child(4))': { flexBasis: '100%' },
      '& > [role=toolbar]': { flex: '3 1 300px', order: 0 },
    },
  },
  '& .arriba': {
    display: 'flex',
    alignItems: 'center',
    flexWrap: 'wrap',
    gap: 8,
    '& > .campo': { flex: '1 1 0', minWidth: 0 },
    // Among so many others it has a row to itself where they would leave it no room for a word.
    '&:has(> :nth-child(6)) > .campo': { flexBasis: 'calc((720px - 100%) * 999)' },
  },
  // A table inside lays out its rows itself.
  '& .fila:not(.linea)': { display: 'flex', alignItems: 'center', minWidth: 0 },
  '& .fila:not(.linea) > :last-child': { flex: '1 1 0', minWidth: 0 },
  '& .fila.crece > :last-child': { minHeight: 'var(--alto)', borderBottom: `1px solid ${palette.divider}` },
  '& .fila > [data-marcar]': {
    display: 'flex',
    alignItems: 'center',
    flexShrink: 0,
    width: 36,
    height: '100%',
    padding: '0 4px 0 10px',
    borderBottom: `1px solid ${palette.divider}`,
    background: palette.background.paper,
    color: palette.text.secondary,
  },
  // As high as its row, however high that is.
  '& .fila.crece > [data-marcar]': { alignSelf: 'stretch', height: 'auto' },
  // It can't be marked beside the others.
  '& .fila:has(> [data-marcar]:empty) > :last-child': { opacity: 0.55 },
  '& .fila > [data-marcar]:empty': { background: 'none' },
  '& [aria-selected=true] [data-marcar]': { color: palette.primary.main },
  // The mark of the keyboard is for the row, not for the heading over it.
  '&&& .elemento:has(> .cabeza)::after': { top: ALTO_CABEZA },
  '& .cabeza': {
    display: 'flex',
    alignItems: 'end',
    justifyContent: 'space-between',
    gap: 12,
    height: ALTO_CABEZA,
    padding: '0 12px 4px 6px',
    fontSize: 13.5,
    color: palette.text.secondary,
    whiteSpace: 'nowrap',
    '& strong': { color: palette.text.primary, overflow: 'hidden', textOverflow: 'ellipsis' },
    '& strong::first-letter': { textTransform: 'uppercase' },
  },
  '& > .pie': {
    display: 'flex',
    justifyContent: 'space-between',
    alignItems: 'baseline',
    gap: 16,
    minHeight: 24,
    padding: '0 4px 3px',
    color: palette.text.secondary,
    fontVariantNumeric: 'tabular-nums',
    '&, & small': { fontSize: 13, fontWeight: 400 },
    '& > :first-child': { flexShrink: 0 },
    // What all of them come to is what one looks for here.
    '& > .sumas': {
      fontSize: 16,
      fontWeight: 600,
      lineHeight: 1.3,
      color: palette.text.primary,
      textAlign: 'right',
    },
    '& small': { color: palette.text.secondary },
  },
}))

const ALTO_FILA = 42
const ENTRADAS = 'input, textarea, select, [contenteditable=true]'

/** Whoever types a letter means the search, whether the keyboard is in the list or nowhere. */
function seEscribe({ key, ctrlKey, altKey, metaKey, target }: KeyboardEvent, marco: HTMLElement | null) {
  if (key.length !== 1 || key === ' ' || ctrlKey || altKey || metaKey || !marco?.offsetParent) return false
  const donde = target as Element
  // A page that has just opened has the keyboard itself.
  return donde.contains(marco) || (marco.contains(donde) && !donde.closest(ENTRADAS))
}

/** Letters typed anywhere in the list begin a search. */
function useLetrasBuscan(marco: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const alTeclear = (evento: KeyboardEvent) => {
      if (!seEscribe(evento, marco.current)) return
      marco.current?.querySelector<HTMLInputElement>('input[data-control=buscador]')?.select()
    }
    document.addEventListener('keydown', alTeclear)
    return () => document.removeEventListener('keydown', alTeclear)
  }, [marco])
}

type PropsFilas<T extends object, O extends string> = PropsPanelLista<T, O> & {
  manejo: RefObject<ManejoLista | null>
  /** Of one row. */
  altoFila: number
  angosta: boolean
}

/** What was found, as a table or row by row. */
const Filas = observer(function Filas<T extends object, O extends string>(props: PropsFilas<T, O>) {
  const { lista, registros, nombre, alAbrir, accionesMarcados = [], vacio, altoFila, angosta } = props
  const { visibles, marcando } = lista
  const marcable = accionesMarcados.some(Boolean)
  const comunes = {
    ref: props.manejo,
    etiqueta: registros[1],
    clave: lista.clave,
    nombre,
    // While rows are being marked, a click marks.
    alAbrir: marcando ? undefined : alAbrir,
    reiniciarCon: lista.vuelta,
    vacio: <Vacia lista={lista} vacio={vacio} otra={props.sinResultados} />,
  }
  if ('columnas' in props)
    return (
      <TablaVirtual
        {...comunes}
        columnas={props.columnas}
        filas={visibles}
        totales={visibles.length ? props.totales?.(visibles) : undefined}
        seleccion={
          marcable && (marcando || !angosta)
            ? { claves: lista.marcados, alCambiar: lista.fijarMarcados }
            : undefined
        }
      />
    )

  const { grupos, dibujar, completas = false } = props
  /** What stands over a row because the one before belongs to another group. */
  const cabeza = (registro: T, indice: number) => {
    if (!grupos || (indice > 0 && grupos.de(visibles[indice - 1]!) === grupos.de(registro))) return null
    return <div className="cabeza">{grupos.dibujar(registro)}</div>
  }
  return (
    <MotorLista
      {...comunes}
      elementos={visibles}
      alPulsarEnter={marcando ? undefined : props.alPulsarEnter}
      alto={altoFila}
      medir={completas || Boolean(grupos)}
      alRecorrer={props.alRecorrer}
      alFinal={props.alFinal}
      alMarcar={marcable ? lista.marcar : undefined}
      marcado={marcando ? lista.estaMarcado : undefined}
      dibujar={(registro, _, indice) => (
        <>
          {cabeza(registro, indice)}
          <div
            className={completas ? 'fila crece' : 'fila'}
            style={completas ? undefined : { height: altoFila }}
          >
            {marcando && (
              <span data-marcar>
                {!lista.fallaAlMarcar(registro) && (
                  <Icono
                    nombre={lista.estaMarcado(registro) ? 'check_box' : 'check_box_outline_blank'}
                    tamano={22}
                  />
                )}
              </span>
            )}
            <FilasCompletas value={completas}>{dibujar(registro)}</FilasCompletas>
          </div>
        </>
      )}
    />
  )
}) as <T extends object, O extends string>(props: PropsFilas<T, O>) => ReactNode

type PropsMando<T extends object, O extends string> = PropsBase<T, O> & {
  manejo: RefObject<ManejoLista | null>
  angosta: boolean
}

/** The search, and all that narrows it down; while rows are being marked, what can be done with them. */
const Mando = observer(function Mando<T extends object, O extends string>(props: PropsMando<T, O>) {
  const { lista, registros, pista, alAbrir, alEscanear, accionesMarcados = [], manejo, angosta } = props
  const { visibles, marcando } = lista
  /** Nothing that could be filtered or put in order. */
  const vacia = lista.sinNada && !lista.cargando && !lista.filtrada
  const marcable = accionesMarcados.some(Boolean)
  const conMarcas = marcando && marcable
  // A phone has room for it beside the search only where nothing else wants it.
  const marcarAbajo = angosta && (tieneFiltros(lista, angosta) || Boolean(props.controles))

  /** Enter in the search field: opens the first one, or marks it where rows are being marked. */
  const enviar = (texto: string) => {
    const primero = visibles[0]
    if (!primero) return undefined
    if (!marcando) return alAbrir?.(primero)
    return texto.trim() ? lista.marcar(primero) : undefined
  }
  return (
    <div className="mando">
      <div className="arriba">
        <div className="campo">
          {props.buscador ?? (
            <search data-enter-propio={alEscanear && ''}>
              <CampoBuscador
                valor={lista.busqueda}
                alCambiar={lista.buscar}
                alEnviar={props.alEnviar ?? enviar}
                alEscanear={alEscanear}
                pista={pista}
                lista={manejo}
                autoFocus={!angosta}
                compacto
              />
            </search>
          )}
        </div>
        {!angosta && !vacia && <PeriodoYOrden lista={lista} />}
        {props.juntoABuscador}
        {marcable && !marcarAbajo && !vacia && <BotonMarcar lista={lista} />}
      </div>
      {props.bajoBuscador}
      {conMarcas && (
        <BarraMarcados lista={lista} registros={registros} acciones={accionesMarcados} pie={props.pie} />
      )}
      {(!conMarcas || props.filtrosAlMarcar) && (!vacia || props.controles) && (
        <BarraFiltros
          lista={lista}
          uno={registros[0]}
          angosta={angosta}
          marcable={marcable && marcarAbajo && !conMarcas}
          controles={props.controles}
          masControles={props.masControles}
        />
      )}
    </div>
  )
}) as <T extends object, O extends string>(props: PropsMando<T, O>) => ReactNode

/** A search, its filters and what they find; `PaginaLista` puts the bar of a page over it. */
export const PanelLista = observer(function PanelLista<T extends object, O extends string>(
  props: PropsPanelLista<T, O>,
) {
  const { lista, registros, pie, alEscanear } = props
  const propia = useRef<ManejoLista>(null)
  const manejo = props.refLista ?? propia
  const marco = useRef<HTMLDivElement>(null)
  const angosta = usePantallaAngosta()
  const { visibles } = lista
  const alto = Math.max(('alto' in props && props.alto) || ALTO_FILA, conDedo() ? ALTO_FILA_DEDO : 0)

  useAtajos(10, [], { activo: Boolean(alEscanear), alEscanear })
  const quitarMarcas = () => lista.fijarMarcando(false)
  useAtajos(
    11,
    // In the search field, too, once that is empty: it would leave the page and lose them.
    [{ tecla: 'Escape', accion: quitarMarcas, etiqueta: 'Quitar marcas', alEscribir: true }],
    { titulo: 'Marcados', activo: lista.marcando },
  )
  useLetrasBuscan(marco)

  return (
    <Marco ref={marco} style={{ ['--alto' as string]: `${alto}px` }}>
      <Mando {...props} manejo={manejo} angosta={angosta} />
      {lista.cargando ? (
        <ListaEsqueleto alto={alto} />
      ) : (
        <Filas {...props} manejo={manejo} altoFila={alto} angosta={angosta} />
      )}
      {/* What was there before looks as if it were all there is. */}
      {visibles.length > 0 && lista.falla && (
        <CajaAviso tono="error">Puede faltar algo. {lista.falla}</CajaAviso>
      )}
      {visibles.length > 0 && (
        <div className="pie">
          <span>
            {contar(visibles.length, registros)}
            {lista.hayMas && ', y más antiguos'}
          </span>
          <span className="sumas">{!lista.hayMas && pie?.(visibles)}</span>
        </div>
      )}
    </Marco>
  )
}) as <T extends object, O extends string>(props: PropsPanelLista<T, O>) => ReactNode

interface PropsVacia<T extends object, O extends string> {
  lista: ListaFiltrada<T, O>
  vacio: PropsPanelLista<T, O>['vacio']
  otra: ReactNode
}

/** Why there is nothing to see, and the way out. */
const Vacia = observer(function Vacia<T extends object, O extends string>({
  lista,
  vacio,
  otra,
}: PropsVacia<T, O>) {
  const { busqueda, falla, reintentar } = lista
  if (falla)
    return (
      <TarjetaEstadoVacio
        icono="error_outline"
        titulo="No se pudo leer la lista"
        mensaje={falla}
        textoBoton={reintentar && 'Reintentar'}
        alPulsar={reintentar}
      />
    )
  if (!lista.filtrada || lista.sinNada)
    return (
      <TarjetaEstadoVacio
        {...vacio}
        icono={vacio.icono ?? 'inbox_outlined'}
        titulo={avisoPrimeraDescarga() ?? vacio.titulo ?? 'Aún no hay nada aquí'}
      />
    )
  const buscado = busqueda.trim()
  const filtro = buscado ? undefined : lista.filtros.find(uno => uno.sinNada && lista.tiene(uno))
  if (filtro?.sinNada && filtro.grupo)
    return (
      <TarjetaEstadoVacio
        icono="task_alt"
        titulo={filtro.sinNada}
        mensaje="Lo demás está en los otros filtros."
      />
    )
  const { fueraDeFiltros: fuera } = lista
  if (fuera > 0)
    return (
      <TarjetaEstadoVacio
        icono="filter_alt_outlined"
        titulo={
          fuera === 1 ? 'Hay 1 fuera de los filtros' : `Hay ${formatearCantidad(fuera)} fuera de los filtros`
        }
        mensaje={`«${buscado}» sí está en la lista.`}
        textoBoton="Quitar filtros"
        iconoBoton="filter_alt_off_outlined"
        alPulsar={lista.quitarFiltros}
      />
    )
  return (
    <>
      <TarjetaEstadoVacio
        icono="search_off"
        titulo="Sin resultados"
        mensaje={
          buscado ? `Nada coincide con «${buscado}».` : (filtro?.sinNada ?? 'Nada pasa por estos filtros.')
        }
        textoBoton="Quitar búsqueda y filtros"
        iconoBoton="filter_alt_off_outlined"
        alPulsar={lista.limpiar}
      />
      {otra}
    </>
  )
}) as <T extends object, O extends string>(props: PropsVacia<T, O>) => ReactNode
