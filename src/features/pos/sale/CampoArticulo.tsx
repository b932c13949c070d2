/*
 * Draws the search field of the till and, under it, what was found. The state lives in the
 * BuscadorVenta that is passed in: letters, scans and arrow keys go to it, and the list reads the
 * query, the results and the highlighted place back from it. PiezasVenta adds what a shop for
 * parts needs, such as hints and lost sales. Field, buttons, list and rows are separate observers,
 * so that a letter draws as little as possible. The list is left out while somebody types in
 * another field of the page.
 */
import { styled } from '@mui/material/styles'
import { computed } from 'mobx'
import { observer } from 'mobx-react-lite'
import {
  type KeyboardEvent,
  type MouseEvent,
  type Ref,
  type RefObject,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { existenciaDe } from '#business/goods/apartadas'
import { avisoCatalogo } from '#data/sync/avisoCatalogo'
import { PistasVehiculo } from '#features/autoparts/puertas'
import { conFicha } from '#features/catalogue/ListaFichasKit'
import { seFactura } from '#features/invoicing/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { marca } from '#nav/keyboard/marcas'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { ANCHO_PAGINA, altoVisible, conDedo } from '#ui/pantalla'
import { AvisoSinTeclado } from '#ui/scanner/AvisoSinTeclado'
import { BotonEscanear } from '#ui/scanner/BotonEscanear'
import { formatearDinero } from '#ui/text/formato'
import { enRenglones } from '#ui/text/recorte'
import type { BuscadorVenta, ResultadoBusquedaVenta } from '../BuscadorVenta'
import { BotonCasco, BotonesPieza, DatosPieza } from '../parts/FilaPieza'
import type { PiezasVenta } from '../parts/PiezasVenta'

/**
 * The frame is positioned from ANCHO_PAGINA on, and there the list is as wide as the field. Below
 * that width it isn't, so the list is placed by the next positioned element further out; this is
 * how it gets wider than the field. Giving the frame a position on a phone would narrow the list.
 */
const Marco = styled('div')(({ theme: { palette, zIndex } }) => ({
  flex: '1 1 260px',
  minWidth: 0,
  // More exact than the field's own, or whichever style came last would win.
  '& .caja-campo': { fontSize: 17, '& > input': { height: 52 } },
  '& .resultados': {
    position: 'absolute',
    zIndex: zIndex.appBar,
    top: 'calc(100% + 6px)',
    left: 10,
    right: 10,
    maxHeight: `min(${altoVisible(0.55)}, ${altoVisible(1)} - 136px)`,
    overflowY: 'auto',
    padding: 6,
    borderRadius: 12,
    border: `1px solid ${palette.marca.contorno}`,
    backgroundColor: palette.marca.dialogo,
    boxShadow: '0 12px 32px #00000033',
  },
  '& ul': { margin: 0, padding: 0, listStyle: 'none' },
  '& .fila': { display: 'flex', alignItems: 'center', gap: 4, borderRadius: 12 },
  '& .fila > :last-child:not(.resultado)': { display: 'flex', alignItems: 'center', flexShrink: 0 },
  '@media (max-width: 599.95px)': {
    '& .fila:has(.MuiButton-root)': { flexWrap: 'wrap', justifyContent: 'end' },
    '& .fila .resultado': { flex: '1 1 0' },
    '& .fila:has(.MuiButton-root) .resultado': { flexBasis: '100%' },
  },
  '& .pistas': {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 6,
    padding: '4px 6px 8px',
    fontSize: 13,
  },
  '& .resultado': {
    display: 'grid',
    gridTemplateColumns: '44px minmax(0, 1fr) auto',
    alignItems: 'center',
    gap: 12,
    width: '100%',
    padding: '6px 12px 6px 6px',
    borderRadius: 12,
    textAlign: 'start',
  },
  '& .fila:hover': { backgroundColor: palette.action.hover },
  '& .fila:has([aria-current=true])': { backgroundColor: palette.marca.suave, color: palette.marca.enSuave },
  '& .nombre': {
    fontWeight: 600,
    ...enRenglones(2),
  },
  '& .datos': { fontSize: 13, color: 'color-mix(in srgb, currentColor 80%, transparent)' },
  // A phone needs the room for what tells two products apart.
  '@media (max-width: 767.95px)': { '& .sat': { display: 'none' }, '& .nombre': enRenglones(4) },
  '& .agotado': { color: palette.error.main, fontWeight: 600 },
  '& .precio': { fontSize: 16, fontWeight: 700, fontVariantNumeric: 'tabular-nums' },
  // On a phone the results take the whole width.
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { position: 'relative', '& .resultados': { left: 0, right: 0 } },
  '& .nota': { margin: '4px 8px 6px', fontSize: 13.5, color: palette.text.secondary },
  '& .vacio': { display: 'grid', gap: 10, justifyItems: 'start', padding: 12 },
  // In line with the buttons above it.
  '& .vacio + .MuiButton-root': { margin: '-2px 0 12px 12px' },
}))

/**
 * lugar is the index within the results. It is compared with buscador.resaltado, so both must
 * count from the same list.
 */
type PropsResultado = ResultadoBusquedaVenta &
  Pick<PropsCampo, 'buscador' | 'piezas' | 'precioDe'> & { lugar: number }

/** Pressed by a mouse or a finger, they leave the cursor in the field for the next article. */
const sinFoco = { tabIndex: -1, onMouseDown: (evento: MouseEvent) => evento.preventDefault() }

/** Under which the tax authority knows it: whoever wants an invoice may ask. */
const clavesSat = ({ claveProdServ, claveUnidad }: Pick<Articulo, 'claveProdServ' | 'claveUnidad'>) =>
  claveProdServ.trim() && ` · SAT ${[claveProdServ, claveUnidad].filter(clave => clave.trim()).join(' ')}`

/** It stays as it is drawn while the next letter finds the same. */
const Resultado = observer((propiedades: PropsResultado) => {
  // A result is either an article or a kit. The exclamation marks below rely on this: where there
  // is no article, there must be a kit.
  const { articulo, kit, buscador, piezas, precioDe, lugar } = propiedades
  // Made anew from the props, so that the controller and precioDe get the result without what the
  // row needs for drawing. It is another object on each render and can't be compared by identity.
  const resultado = articulo ? { articulo } : { kit: kit! }
  // Turns the highlighted place into a yes or no for this row. When the highlight goes from 2 to
  // 3, the rows 2 and 3 change their answer and are drawn again; row 7 still says no and stays as
  // it is.
  const senalado = computed(() => buscador.resaltado === lugar).get()
  const nombre = articulo?.nombre ?? kit?.nombreKit ?? ''
  const { sku } = articulo ?? kit!
  // Set for an article that counts as a part, and it decides the buttons beside the row. A part
  // gets BotonesPieza, another article gets BotonCasco where deposits are in use, and a kit gets
  // neither.
  const pieza = articulo && piezas.esPieza(articulo) ? articulo : undefined
  const fila = useRef<HTMLLIElement>(null)
  // The cursor stays in the field while the arrow keys move the highlight, so the browser wouldn't
  // scroll the list by itself. A row that is in view already doesn't move.
  useEffect(() => {
    if (senalado) fila.current?.scrollIntoView({ block: 'nearest' })
  }, [senalado])
  // The tax keys are shown where invoices are made. A kit goes through conFicha first, because
  // clavesSat expects the keys on the object itself.
  return (
    <li className="fila" ref={fila}>
      <button
        type="button"
        aria-current={senalado}
        className="resultado"
        onClick={() => void buscador.elegir(resultado)}
        {...sinFoco}
        {...marca('tarjeta', nombre)}
      >
        <RetratoArticulo articulo={articulo} nombre={nombre} lado={44} />
        <span>
          <span className="nombre">{nombre}</span>
          <span className="datos">
            {sku.trim() && `SKU ${sku} · `}
            {articulo ? <Existencia articulo={articulo} /> : 'Kit'}
            {articulo && <DatosPieza articulo={articulo} piezas={piezas} />}
            {seFactura() && <span className="sat">{clavesSat(articulo ?? conFicha(kit!))}</span>}
          </span>
        </span>
        <span className="precio">{formatearDinero(precioDe(resultado))}</span>
      </button>
      {pieza && (
        <BotonesPieza articulo={pieza} piezas={piezas} alAgregar={() => void buscador.agregarYa(resultado)} />
      )}
      {articulo && !pieza && piezas.conDepositos && <BotonCasco articulo={articulo} piezas={piezas} />}
    </li>
  )
})

/**
 * An observer of its own, so that a change of stock needn't draw the whole row. A service shows a
 * word instead of a number. The warning colour goes by articulo.stock, at 0 as well as below it,
 * while the number comes from existenciaDe.
 */
const Existencia = observer(({ articulo }: { articulo: Articulo }) =>
  articulo.esServicio ? (
    'Servicio'
  ) : (
    <span className={articulo.stock <= 0 ? 'agotado' : undefined}>Stock {existenciaDe(articulo)}</span>
  ),
)

/**
 * Controllers and prices come from the parent. CampoArticulo keeps precioDe and agregarLibre for
 * the list and spreads the rest into the field, so a new property reaches the field unless it is
 * taken out there.
 */
interface PropsCampo {
  buscador: BuscadorVenta
  piezas: PiezasVenta
  /** What this customer pays for it. */
  precioDe: (resultado: ResultadoBusquedaVenta) => number
  /** Sells what the catalogue lacks. */
  agregarLibre: () => unknown
  /**
   * Handed on to the text field, so that the parent can reach the input itself.
   */
  refCampo: Ref<HTMLInputElement>
  /** Keys of an empty field: they work on the chosen line. */
  alTeclearVacio: (tecla: string) => boolean
  /** What can be typed here, where that isn't what the till says of itself. */
  pista?: string
}

type PropsResultados = Pick<PropsCampo, 'buscador' | 'piezas' | 'precioDe' | 'agregarLibre'>

/** What the catalogue lacks, though it may have something like it. */
const VenderloIgual = observer(
  ({ buscador, agregarLibre }: Pick<PropsCampo, 'buscador' | 'agregarLibre'>) => (
    <>
      {puedeEditarArticulos() && (
        <Boton
          // Below something like it that stands out already.
          variante={buscador.nota ? 'texto' : 'tonal'}
          icono="add"
          etiqueta="Crear artículo nuevo"
          alPresionar={() => buscador.crearArticulo()}
        />
      )}
      {buscador.noHallado && (
        <Boton
          variante="texto"
          icono="edit_note_rounded"
          etiqueta="Vender como producto libre"
          alPresionar={agregarLibre}
        />
      )}
    </>
  ),
)

/**
 * Puts the blocks under the field in order: hints, notes, results, then what to do when nothing
 * fits. A query that piezas.busqueda.identifica accepts isn't reported as without matches, nor
 * offered as a lost sale.
 */
const Resultados = observer(({ buscador, piezas, precioDe, agregarLibre }: PropsResultados) => {
  const { consulta } = buscador
  // Leaves before anything else is read. With an empty query the list depends on consulta alone
  // and isn't drawn again when other parts of the search change.
  if (!consulta) return null
  const { resultados, sinCoincidencias } = buscador
  // A text while the catalogue is still coming in, else empty. As long as it is there, neither a
  // new article nor a free product is offered: what was looked for may be on its way, and would
  // then exist twice.
  const llegando = avisoCatalogo()
  // Kits get the prefix 'kit-' in their key, so kit k1 becomes 'kit-k1' and can't be confused with
  // the id of an article. With stable keys React keeps the rows that the next letter finds again.
  return (
    <div className="resultados">
      {piezas.busqueda.hayPistas && (
        <div className="pistas">
          <PistasVehiculo de={piezas.busqueda} para="ticket" />
        </div>
      )}
      {buscador.nota && <p className="nota">{buscador.nota}</p>}
      {buscador.leyendo && (
        <p className="nota" role="status">
          {buscar('ListaArticulos').falla ?? 'Abriendo el catálogo: en un momento verás todo lo que hay.'}
        </p>
      )}
      {resultados.length > 0 && (
        <ul aria-label="Resultados de búsqueda">
          {resultados.map((resultado, i) => (
            <Resultado
              key={resultado.articulo?.idUuid ?? `kit-${resultado.kit?.idKit}`}
              {...resultado}
              buscador={buscador}
              piezas={piezas}
              precioDe={precioDe}
              lugar={i}
            />
          ))}
        </ul>
      )}
      {sinCoincidencias && !piezas.busqueda.identifica(consulta) && (
        <div className="vacio">
          {llegando ? `${llegando} Aún puede llegar` : 'Sin coincidencias para'} «{consulta}»
          {!llegando && <VenderloIgual buscador={buscador} agregarLibre={agregarLibre} />}
        </div>
      )}
      {buscador.nota && !llegando && <VenderloIgual buscador={buscador} agregarLibre={agregarLibre} />}
      {piezas.activas && buscador.falta && !piezas.busqueda.identifica(consulta) && (
        <Boton
          variante="texto"
          icono="playlist_remove"
          etiqueta="Registrar como venta perdida"
          alPresionar={() => piezas.registrarVentaPerdida()}
        />
      )}
    </div>
  )
})

/**
 * Stands at the end of the field. The button to clear it comes and goes with the text; the one to
 * scan stays.
 */
const Botones = observer(({ buscador }: Pick<PropsCampo, 'buscador'>) => {
  // Just whether there is text, not which. From 'f' to 'fo' the answer remains true, so these
  // buttons are drawn again when the first letter comes or the last one goes, and not in between.
  const escrito = computed(() => buscador.texto !== '').get()
  return (
    <>
      <AvisoSinTeclado />
      {escrito && (
        <BotonIcono icono="close" etiqueta="Limpiar búsqueda" tamano={20} alPresionar={buscador.limpiar} />
      )}
      <BotonEscanear seguido titulo="Escanear artículo" alLeer={buscador.escanear} />
    </>
  )
})

/** The only part that each letter draws anew. */
const Escritura = observer(
  ({ buscador, piezas, refCampo, alTeclearVacio, pista }: Omit<PropsCampo, 'precioDe' | 'agregarLibre'>) => {
    // Reading the text here is what ties this component to each letter. Read in CampoArticulo, it
    // would draw the whole frame anew.
    const { texto } = buscador
    // React skips an element that is the same object as before. Without the memo each letter would
    // hand the field a new one.
    const botones = useMemo(() => <Botones buscador={buscador} />, [buscador])
    // Sorts the keys in a fixed order: arrows for the results, Escape for the text, and what is
    // left for the parent if the field is empty. A key that nobody uses returns early and does
    // what it does in any input.
    const teclear = (evento: KeyboardEvent<HTMLElement>) => {
      const { key } = evento
      // Combinations with these keys are left to the browser and to shortcuts elsewhere. Shift
      // isn't among them.
      if (evento.ctrlKey || evento.altKey || evento.metaKey) return
      // 1 for down, -1 for up and undefined for other keys. Both numbers count as true in the test
      // below, which a step of 0 would not.
      const paso = { ArrowDown: 1, ArrowUp: -1 }[key]
      // Without results the arrows fall through. In an empty field they then reach alTeclearVacio;
      // with text in it they move nothing. Escape clears a text first, so a second Escape is the
      // one that the parent gets.
      if (paso && buscador.resultados.length > 0) buscador.mover(paso)
      else if (key === 'Escape' && texto) buscador.limpiar()
      else if (texto || !alTeclearVacio(key)) return
      // Reached when the key was used. Without this an arrow that moves the highlight would also
      // move the cursor within the text.
      evento.preventDefault()
      // Keeps handlers further out from acting on the same key, or one Escape could clear the
      // field and do something else as well.
      evento.stopPropagation()
    }
    // The cursor isn't put into the field by itself where conDedo() holds. A hint from the parent
    // goes before both texts of the till, even an empty one, since ?? gives way just to null and
    // undefined.
    return (
      <CampoTexto
        valor={texto}
        alCambiar={buscador.escribir}
        alTeclear={teclear}
        alEnviar={buscador.enviar}
        pista={
          pista ??
          (piezas.activas
            ? 'Buscar pieza, número de parte, VIN o placa'
            : 'Buscar artículo o kit por nombre, SKU o código')
        }
        icono="search"
        control="buscador"
        sinCorreccion
        autoFocus={!conDedo()}
        refCampo={refCampo}
        final={botones}
      />
    )
  },
)

/** Whether somebody types in another field of the page: what was found would lie over it. */
function useOtroCampo(marco: RefObject<HTMLElement | null>): boolean {
  // The last field that got the cursor decides, not the present focus: leaving a field for nothing
  // in particular changes nothing.
  const [otro, setOtro] = useState(false)
  useEffect(() => {
    // Follows focusin, which bubbles up to the document while focus doesn't, so one listener hears
    // of all fields on the page.
    const mirar = ({ target }: FocusEvent) => {
      // A dialog lies above the page, so typing in it says nothing about this field. The answer
      // stays as it was, and the results are still there when the dialog closes.
      if (!(target instanceof HTMLElement) || target.closest('[role=dialog], [role=alertdialog]')) return
      // Anything within the frame brings the results back, its buttons included. Outside it an
      // input or textarea hides them, but a button doesn't: pressing one elsewhere leaves the list
      // open.
      if (marco.current?.contains(target)) setOtro(false)
      else if (target.matches('input, textarea')) setOtro(true)
    }
    // Whoever comes back from another tab had typed there; by now the cursor may be here again.
    setOtro(false)
    document.addEventListener('focusin', mirar)
    // Must get the same function that was added, or the listener would stay on the document after
    // the field is gone.
    return () => document.removeEventListener('focusin', mirar)
  }, [marco])
  return otro
}

/** Where everything is typed and scanned, with what was found under it. */
export const CampoArticulo = observer(({ precioDe, agregarLibre, ...campo }: PropsCampo) => {
  // Encloses both the field and the list, so a focus on a result counts as being here and doesn't
  // close the list under the finger.
  const marco = useRef<HTMLDivElement>(null)
  // Hiding takes the list out of the page but leaves the search in buscador alone. Back in the
  // field, the user finds the same query and results without typing again.
  const enOtro = useOtroCampo(marco)
  return (
    <Marco ref={marco}>
      <Escritura {...campo} />
      {!enOtro && (
        <Resultados
          buscador={campo.buscador}
          piezas={campo.piezas}
          precioDe={precioDe}
          agregarLibre={agregarLibre}
        />
      )}
    </Marco>
  )
})
