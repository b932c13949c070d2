/*
 * Draws the ranking of best-selling products as a numbered list, with a count above it. A Consulta
 * held by the page's controller runs leerRanking, which asks articulosMasVendidos for the days and
 * the limit set here; the answer comes back already filtered, sorted and cut, so the page derives
 * just the place and the bar of each row. The role counts twice through deQuien: it picks the
 * title here and, inside the query, whose sales are added up.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { accionActualizar } from '#features/sync-status/accionActualizar'
import { useControlador } from '#nav/routes/pagina'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Consulta } from '#ui/lists/Consulta'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { ALTO_FILA_DEDO } from '#ui/lists/medidasLista'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { ANCHO_PAGINA, usePantallaAncha } from '#ui/pantalla'
import { porTema } from '#ui/porTema'
import { Icono } from '#ui/text/Icono'
import { ultimosDias } from '#ui/ultimosDias'
import { articulosMasVendidos, deQuien } from './articulosMasVendidos'
import { FilaMasVendido } from './FilaMasVendido'

/**
 * Goes into the query and into the texts of the page, so the days that are named stay those that
 * were asked for.
 */
const DIAS = 30
const TOPE = 20

/**
 * Rows have a fixed height, and a taller one where the pointer is a finger. From ANCHO_PAGINA up
 * the list drops its own padding.
 */
const Lista = styled('ol')({
  margin: 0,
  padding: '8px 10px 0',
  listStyle: 'none',
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { padding: 0 },
  '& > li': { height: 42, '@media (pointer: coarse)': { height: ALTO_FILA_DEDO } },
})

const Cuantos = styled('p')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    margin: 0,
    padding: '10px 12px 0',
    fontWeight: 600,
    '& > .icono': { color: palette.primary.main },
    [`@media (min-width: ${ANCHO_PAGINA}px)`]: { padding: '0 0 8px' },
  })),
)

/**
 * The days are worked out on each call and not once when the module loads, so a reload asks for
 * the days as they stand then.
 */
const leerRanking = () => articulosMasVendidos(ultimosDias(DIAS), TOPE)

/** The products that sold most in the last thirty days. */
export default observer(function PantallaMasVendidos() {
  // Until the first answer there is no value; the empty list lets the code below count and map
  // without asking.
  const {
    valor: productos = [],
    cargando,
    falla,
    recargar,
  } = useControlador('ConsultaMasVendidos', () => new Consulta(leerRanking))
  const ancha = usePantallaAncha()
  const conFoto = productos.some(({ articulo }) => articulo?.imagenUrl)
  // The skeleton and the empty card need an empty list, so a reload leaves the rows in place, and
  // a failure can stand above them. The first row has the largest quantity, which losMasVendidos
  // keeps above zero, so it can divide the others: 10 pieces against 40 give a bar of 0.25.
  return (
    <>
      <EncabezadoPagina
        titulo={deQuien() ? 'Mis más vendidos' : 'Más vendidos'}
        icono="leaderboard_outlined"
        acciones={[accionActualizar('Más vendidos', recargar)]}
      />
      <CuerpoPagina
        titulo="Ranking de ventas"
        subtitulo={`Productos con mayor rotación en los últimos ${DIAS} días, ordenados por cantidad vendida.`}
      >
        {cargando && productos.length === 0 && <ListaEsqueleto />}
        {falla && <CajaAviso tono="error">{falla}</CajaAviso>}
        {!cargando && !falla && productos.length === 0 && (
          <TarjetaEstadoVacio
            icono="leaderboard_outlined"
            titulo="Sin ranking"
            mensaje="Aún no hay ventas cerradas para generar el ranking."
          />
        )}
        {productos.length > 0 && (
          <Cuantos>
            <Icono nombre="leaderboard_outlined" tamano={20} />
            {`${productos.length} producto${productos.length === 1 ? '' : 's'} en el top`}
            {/* On a wide page that stands above it. */}
            {!ancha && ` · últimos ${DIAS} días`}
          </Cuantos>
        )}
        <Lista>
          {productos.map((producto, n) => (
            <li key={producto.clave}>
              <FilaMasVendido
                producto={producto}
                puesto={n + 1}
                parte={producto.cantidad / productos[0]!.cantidad}
                conFoto={conFoto}
              />
            </li>
          ))}
        </Lista>
      </CuerpoPagina>
    </>
  )
})
