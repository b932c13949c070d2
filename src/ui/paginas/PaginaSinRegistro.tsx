import { regresar } from '#nav/routes/navegador'
import { ListaEsqueleto } from '#ui/listas/ListaEsqueleto'
import { TarjetaEstadoVacio } from '#ui/listas/TarjetaEstadoVacio'
import { CuerpoPagina } from './CuerpoPagina'
import { EncabezadoPagina, type PropsEncabezado } from './EncabezadoPagina'

interface PropsSinRegistro extends Pick<PropsEncabezado, 'titulo' | 'icono'> {
  /** What `useRegistro` answered. */
  estado: 'cargando' | 'perdido'
  /** Where to go when there is nothing to go back to: mostly the list. */
  rutaAlterna?: string
}

/** In place of a page whose record is still being read, or is gone. */
export const PaginaSinRegistro = ({ estado, rutaAlterna = '/', ...encabezado }: PropsSinRegistro) => (
  <>
    <EncabezadoPagina {...encabezado} />
    <CuerpoPagina>
      {estado === 'cargando' ? (
        <ListaEsqueleto />
      ) : (
        <TarjetaEstadoVacio
          icono="search_off_rounded"
          titulo="Este registro ya no está"
          mensaje="Se borró, o es de otro negocio."
          textoBoton="Regresar"
          alPulsar={() => regresar(undefined, { rutaAlterna })}
        />
      )}
    </CuerpoPagina>
  </>
)
