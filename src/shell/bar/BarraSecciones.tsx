import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { obtenerCarritoLocal } from '#features/catalogue/CarritoLocal'
import { abrirCarrito } from '#features/catalogue/cart/abrirCarrito'
import { BotonCarrito } from '#features/catalogue/list/BotonCarrito'
import { navegador } from '#nav/routes/navegador'
import { pestanasVentas, type VentasShellTab } from '#nav/routes/pestanasVentas'
import { esRutaShell } from '#nav/routes/rutas'
import { buscar } from '#registry'
import { conCajaDePatio, pestanaPermitida } from '#shell/EstadoPestanasVentas'
import { abrirPantallasSegundoPlano } from '#shell/pendientes'
import { ACOSTADO, CON_TECLADO, DE_ESCRITORIO, usePantallaAncha, usePantallaAngosta } from '#ui/pantalla'
import { velo } from '#ui/temas'
import { BarraAtajos } from './BarraAtajos'
import { BotonSeccion } from './BotonSeccion'
import { ALTO_BARRA } from './medidasBarra'

const Marco = styled('nav')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'stretch',
  flexShrink: 0,
  height: 60,
  padding: '0 4px',
  borderTop: `1px solid ${velo(palette.marca.acento, 0.14)}`,
  background: `linear-gradient(to right, ${palette.marca.banda.join(', ')})`,
  '& > .pestanas': { display: 'flex', flex: '4 1 0' },
  '& > .pestanas > *': { flex: '1 1 0' },
  '& .atajos': { display: 'flex', alignItems: 'center', flex: '1 1 0', minWidth: 0, overflowX: 'auto' },
  '& .atajos > button': { width: 92, flexShrink: 0 },
  '& hr': {
    width: 1,
    height: 26,
    margin: '0 6px',
    border: 0,
    alignSelf: 'center',
    background: velo(palette.marca.acento, 0.24),
  },
  // Below a form that covers its page it stays in sight, and leads nowhere.
  '&[inert] > *': { opacity: 0.4 },
  // Beside a cart the longest word gets what the short ones leave.
  '& .fondo': { display: 'grid', flex: '1 1 0', minWidth: 'max-content' },
  '& .carrito': { display: 'grid', placeItems: 'center', width: 48 },
  // On a phone that shows all of it larger the last ones would lie beside the screen.
  '@media (max-width: 319.95px)': { zoom: 0.8 },
  '@media (min-width: 768px)': {
    '& > .pestanas, & .fondo': { flex: 'none' },
    '& > .pestanas > *, & .fondo': { flex: 'none', width: 96 },
  },
  [ACOSTADO]: {
    height: 42,
    '& > .pestanas > *, & .fondo': { width: 116 },
  },
  [CON_TECLADO]: { display: 'none' },
  // The keys of the page share its row.
  [DE_ESCRITORIO]: {
    alignItems: 'center',
    flexShrink: 0,
    height: ALTO_BARRA,
    padding: '0 4px 0 6px',
    background: palette.marca.barra,
    '& > .pestanas > *, & .atajos > button': { width: 'auto' },
    '& .atajos': { flex: 'none' },
    '& .fondo, & .carrito': { width: 'auto' },
  },
  // … and are needed more than the words of what is pressed now and then.
  [`${DE_ESCRITORIO} and (max-width: 1439.95px)`]: {
    '& .atajos > button:last-of-type, & .fondo': { '& .letrero': { display: 'none' } },
  },
  // Of three and more pinned ones only the words fit: a sign alone tells nobody where it leads.
  [`${DE_ESCRITORIO} and (max-width: 1279.95px)`]: {
    '& .atajos:has(> button:nth-of-type(4)) > button:not(:last-of-type)': {
      padding: '0 6px',
      '& .pildora': { display: 'none' },
    },
  },
}))

// biome-ignore format: a table
const PESTANAS: Record<VentasShellTab, { etiqueta: string; icono: string; iconoActivo: string }> = {
  inicio: { etiqueta: 'Inicio', icono: 'home_outlined', iconoActivo: 'home' },
  venta: { etiqueta: 'Historial', icono: 'point_of_sale_outlined', iconoActivo: 'point_of_sale' },
  productos: { etiqueta: 'Productos', icono: 'search', iconoActivo: 'search' },
  crearVenta: { etiqueta: 'Crear', icono: 'add_shopping_cart_outlined', iconoActivo: 'add_shopping_cart' },
}

const CAJA_PATIO = { etiqueta: 'Caja', icono: 'local_parking', iconoActivo: 'local_parking' }

/** Half-done screens, with their number. */
const BotonPantallasFondo = observer(() => {
  const { length } = buscar('ServicioPendientes').lista
  return (
    <BotonSeccion
      etiqueta="Pendientes"
      pista="Pantallas en segundo plano (F12)"
      icono="filter_none_outlined"
      tecla="F12"
      insignia={length > 9 ? '9+' : length > 0 ? String(length) : ''}
      alPresionar={abrirPantallasSegundoPlano}
    />
  )
})

/** Products gathered for a sale; the catalogue itself shows its cart beside the search. */
const Carrito = observer(() => {
  const { unidades } = obtenerCarritoLocal()
  const ancha = usePantallaAncha()
  const { pagina, shell } = navegador
  const enCatalogo =
    pagina?.nombre === '/listar-articulos' ||
    (pagina === shell && buscar('EstadoPestanasVentas').pestanaActual === 'productos')
  if (enCatalogo || pestanaPermitida('productos') !== 'productos') return null
  return (
    <div className="carrito">
      <BotonCarrito piezas={unidades} senal={unidades} tamano={ancha ? 34 : 44} alPresionar={abrirCarrito} />
    </div>
  )
})

const Secciones = observer(() => {
  const estado = buscar('EstadoPestanasVentas')
  const angosta = usePantallaAngosta()
  const enShell = esRutaShell(navegador.rutaActual)
  return (
    <>
      <div className="pestanas">
        {pestanasVentas.map((tab, indice) => {
          if (pestanaPermitida(tab) !== tab) return null
          const { etiqueta, icono, iconoActivo } =
            tab === 'crearVenta' && conCajaDePatio() ? CAJA_PATIO : PESTANAS[tab]
          const actual = enShell && estado.pestanaActual === tab
          const tecla = `Ctrl+${indice + 1}`
          return (
            <BotonSeccion
              key={tab}
              etiqueta={etiqueta}
              pista={`${etiqueta} (${tecla})`}
              tecla={tecla}
              icono={actual ? iconoActivo : icono}
              actual={actual}
              alPresionar={() => estado.cambiarSeccionShell(indice)}
            />
          )
        })}
      </div>
      {!angosta && <BarraAtajos />}
      <div className="fondo">
        <BotonPantallasFondo />
      </div>
      <Carrito />
    </>
  )
})

/** At the foot of every page: the tabs of the shell, what the user has pinned, and what he left half done. */
export const BarraSecciones = observer(() => (
  <Marco aria-label="Secciones" inert={!navegador.tope?.esPagina}>
    <Secciones />
  </Marco>
))
