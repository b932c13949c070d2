import { TarjetaEstadoVacio } from '../lists/TarjetaEstadoVacio'
import { caminoACuenta } from './caminoACuenta'
import { EncabezadoPagina } from './EncabezadoPagina'

interface PropsSinCuenta {
  /** Of the page. */
  titulo: string
  icono: string
  /** What somebody with an account does here … */
  que: string
  /** … and why it takes one. */
  mensaje: string
}

/** In place of a page that only the cloud can fill: the way to an account. */
export const PaginaSinCuenta = ({ titulo, icono, que, mensaje }: PropsSinCuenta) => (
  <>
    <EncabezadoPagina titulo={titulo} icono={icono} />
    <main style={{ display: 'contents' }}>
      <TarjetaEstadoVacio icono={icono} titulo={que} mensaje={mensaje} {...caminoACuenta()} />
    </main>
  </>
)
