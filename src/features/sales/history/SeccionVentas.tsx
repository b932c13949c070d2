/*
 * Lays out the sales page: a heading, a launcher with shortcuts and, on wide screens, the figures
 * of the day, and beside or below it the history. The shortcuts come from a fixed table that is
 * filtered on every render by what the user may open, so a change of permissions needs no further
 * step here. The history panel gets no props and keeps its own view of things through its
 * controller.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { SinConexion } from '#features/sync-status/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { perfilActual, puedeVer, tieneAlguno, tienePermiso, veTodasLasVentas } from '#nav/access/permisos'
import { marca } from '#nav/keyboard/marcas'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { hoy } from '#ui/hoy'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { ACOSTADO, ANCHO_PAGINA, usePantallaAncha } from '#ui/pantalla'
import { pista } from '#ui/pistas'
import { RADIO_CONTROL, RADIO_TARJETA } from '#ui/temas'
import { formatearDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { ventasDeHoy } from '../ventasDeHoy'
import { PanelHistorialVentas } from './PanelHistorialVentas'

/**
 * One shortcut of the launcher. To add one, a row in the table below is enough.
 */
interface EntradaLanzador {
  titulo: string
  /** What it is for, to whoever rests on it. */
  explicacion: string
  /**
   * Drawn on the button and also handed to marca together with the title.
   */
  icono: string
  /**
   * Serves twice: seLeOfrece decides by it whether the shortcut is shown at all, and a press opens
   * it in a tab.
   */
  ruta: string
  /**
   * Either true or absent; it only changes the look, by adding a class to the button.
   */
  destacada?: true
  /**
   * A further condition on top of seLeOfrece. Without it the shortcut counts as visible, so "Más
   * vendidos" depends on its route alone. It is a function so that permissions are asked when the
   * page is drawn and not once when the module loads.
   */
  visible?: () => boolean
}

// biome-ignore format: a table
const ENTRADAS: readonly EntradaLanzador[] = [
  { titulo: 'Nueva venta', explicacion: 'Crear documento', icono: 'add_shopping_cart_outlined', ruta: '/crear-venta', destacada: true, visible: () => tienePermiso('pag.ventas.crear') },
  { titulo: 'Productos', explicacion: 'Catálogo y carrito', icono: 'search', ruta: '/listar-articulos', visible: () => puedeVer('articulos') },
  { titulo: 'Abonos', explicacion: 'Notas y pagos a crédito', icono: 'payments_outlined', ruta: '/cobranza/abonar', visible: () => moduloEnUso('cobranza') && (perfilActual().cobra || tieneAlguno(['pag.ventas.cobranza'])) },
  { titulo: 'Más vendidos', explicacion: 'Analítica básica', icono: 'trending_up', ruta: '/mas-vendidos' },
  { titulo: 'Configuración', explicacion: 'Inventario, pie y colores', icono: 'tune', ruta: '/configuracion-ventas' },
]

/** What a user may do here, and what opens. */
const entradasLanzador = (): EntradaLanzador[] =>
  ENTRADAS.filter(({ ruta, visible }) => seLeOfrece(ruta) && (visible?.() ?? true))

/**
 * The launcher takes the height it needs and the list gets the rest. The minmax(0, 1fr) and
 * minHeight: 0 matter: without them a grid row grows with its content, and a long list would
 * stretch the page instead of scrolling inside its own area. From ANCHO_PAGINA on, the launcher
 * becomes a column of 220px at the left and scrolls up and down; below that it is one strip that
 * scrolls sideways, where flexShrink: 0 keeps the buttons from being squeezed.
 */
const Area = styled('main')(({ theme: { palette } }) => ({
  flex: '1 1 0',
  minHeight: 0,
  display: 'grid',
  gridTemplateRows: 'auto minmax(0, 1fr)',
  gridTemplateColumns: 'minmax(0, 1fr)',
  gap: 10,
  padding: '10px 10px 0',
  '& .lanzador': { display: 'flex', alignItems: 'center', gap: 8, overflowX: 'auto', scrollbarWidth: 'none' },
  '& .entrada': {
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    flexShrink: 0,
    minHeight: 44,
    padding: '6px 14px',
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 22,
    background: palette.background.paper,
    color: palette.text.primary,
    fontSize: 14,
    fontWeight: 600,
    textAlign: 'start',
    '@media (hover: hover)': { '&:hover': { borderColor: palette.marca.acento } },
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 1 },
  },
  '& .entrada .icono': { color: palette.primary.main },
  '& .entrada.destacada, & .entrada.destacada .icono': {
    background: palette.primary.main,
    color: palette.primary.contrastText,
  },
  '& .folio': { flexShrink: 0, paddingRight: 6 },
  // There the list needs the height; all of them are on the home page, too.
  [ACOSTADO]: { gridTemplateRows: 'minmax(0, 1fr)', paddingTop: 6, '& .lanzador': { display: 'none' } },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    gridTemplateRows: 'minmax(0, 1fr)',
    gridTemplateColumns: '220px minmax(0, 1fr)',
    gap: 16,
    padding: '10px 16px 0',
    '& .lanzador': { flexDirection: 'column', alignItems: 'stretch', overflowY: 'auto' },
    '& .entrada': { borderRadius: RADIO_CONTROL, gap: 10 },
  },
}))

const Hoy = styled('div')(({ theme: { palette } }) => ({
  padding: '12px 16px',
  borderRadius: RADIO_TARJETA,
  border: `1px solid ${palette.marca.contorno}`,
  background: palette.marca.suave,
  color: palette.marca.enSuave,
  fontSize: 13,
  '& strong': { display: 'block', fontSize: 26, fontWeight: 800, letterSpacing: -0.6, lineHeight: 1.2 },
}))

/** How the day goes: the shop's, or a seller's own. */
const VentasDeHoy = observer(() => {
  // Until the list is loaded an ellipsis stands for the sum and the count is left out, so that a
  // total of zero is not taken for a day without sales.
  const { cargada } = buscar('ListaVentas')
  const { documentos, total } = ventasDeHoy(hoy())
  // The heading says whose sales these are, by the same permission that lets a user see
  // everybody's. After loading, 0 documents read "0 ventas" and 1 reads "1 venta".
  return (
    <Hoy>
      {veTodasLasVentas() ? 'Ventas de hoy' : 'Mis ventas de hoy'}
      <strong>{cargada ? formatearDinero(total) : '…'}</strong>
      {cargada && (documentos === 1 ? '1 venta' : `${documentos} ventas`)}
    </Hoy>
  )
})

/** Where the work with sales begins: what to do next, beside what was sold. */
export const SeccionVentas = observer(() => {
  // On narrow screens the figures of the day are not drawn, which leaves the strip to the
  // shortcuts.
  const ancha = usePantallaAncha()
  return (
    <>
      <EncabezadoPagina titulo="Historial" icono="receipt_long_rounded" aviso={<SinConexion />} />
      <Area>
        <div className="lanzador">
          {ancha && <VentasDeHoy />}
          {entradasLanzador().map(entrada => (
            <button
              key={entrada.titulo}
              type="button"
              className={entrada.destacada ? 'entrada destacada' : 'entrada'}
              {...marca('boton', entrada.titulo, entrada.icono)}
              {...pista(entrada.explicacion)}
              onClick={() => void abrirRuta(entrada.ruta, { enPestana: true })}
            >
              <Icono nombre={entrada.icono} tamano={22} />
              {entrada.titulo}
            </button>
          ))}
        </div>
        <PanelHistorialVentas />
      </Area>
    </>
  )
})

/** Also a page, for who comes by its address. */
export default SeccionVentas
