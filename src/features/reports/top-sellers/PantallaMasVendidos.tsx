import { styled } from '@mui/material/styles'
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { avisoError } from '#ui/dialogs/avisos'
import { ListaEsqueleto } from '#ui/lists/ListaEsqueleto'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { ANCHO_PAGINA } from '#ui/pantalla'
import { articulosMasVendidos, type ProductoMasVendido } from './articulosMasVendidos'
import { FilaMasVendido } from './FilaMasVendido'

const DIAS = 30
const TOPE = 20

const Lista = styled('ol')({
  margin: 0,
  padding: '8px 10px 0',
  listStyle: 'none',
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { padding: 0 },
  '& > li': { height: 42, '@media (pointer: coarse)': { height: 54 } },
})

class ControladorMasVendidos {
  cargando = false
  productos: readonly ProductoMasVendido[] = []

  constructor() {
    makeAutoObservable(this, { productos: observableRef }, { autoBind: true })
    void this.recargar()
  }

  async recargar() {
    this.cargando = true
    try {
      const desde = new Date()
      desde.setDate(desde.getDate() - DIAS)
      const productos = await articulosMasVendidos(desde, TOPE)
      runInAction(() => {
        this.productos = productos
      })
    } catch (error) {
      void avisoError('No se pudo calcular el ranking de ventas.', { titulo: 'Más vendidos', error })
    } finally {
      runInAction(() => {
        this.cargando = false
      })
    }
  }
}

/** The products that sold most in the last thirty days. */
export default observer(function PantallaMasVendidos() {
  const { cargando, productos, recargar } = useControlador(
    'ControladorMasVendidos',
    () => new ControladorMasVendidos(),
  )
  const conFoto = productos.some(({ imagen }) => imagen)
  return (
    <>
      <EncabezadoPagina
        titulo="Más vendidos"
        icono="leaderboard_outlined"
        acciones={[{ icono: 'refresh', etiqueta: 'Actualizar', alPresionar: recargar }]}
      />
      <CuerpoPagina
        titulo="Ranking de ventas"
        subtitulo={`Lo que más piezas vendió en los últimos ${DIAS} días.`}
        icono="leaderboard_outlined"
      >
        {cargando && productos.length === 0 && <ListaEsqueleto />}
        {!cargando && productos.length === 0 && (
          <TarjetaEstadoVacio
            icono="leaderboard_outlined"
            titulo="Sin ranking"
            mensaje="Aún no hay ventas cerradas para generar el ranking."
          />
        )}
        <Lista>
          {productos.map((producto, n) => (
            <li key={producto.idProducto ?? producto.nombre}>
              <FilaMasVendido producto={producto} puesto={n + 1} conFoto={conFoto} />
            </li>
          ))}
        </Lista>
      </CuerpoPagina>
    </>
  )
})
