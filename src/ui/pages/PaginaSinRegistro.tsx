import { useLayoutEffect } from 'react'
import { retenerTeclas } from '#nav/keyboard/retenerTeclas'
import { reemplazarRuta, regresar } from '#nav/routes/navegador'
import { ListaEsqueleto } from '../lists/ListaEsqueleto'
import { TarjetaEstadoVacio } from '../lists/TarjetaEstadoVacio'
import { CuerpoPagina } from './CuerpoPagina'
import { EncabezadoPagina, type PropsEncabezado } from './EncabezadoPagina'
import type { SinRegistro } from './useRegistro'

interface PropsSinRegistro extends Pick<PropsEncabezado, 'titulo' | 'icono'> {
  /** What `useRegistro` answered; nothing where the address names no record. */
  estado: SinRegistro | undefined
  /** Where to go when there is nothing to go back to: mostly the list. */
  rutaAlterna?: string
}

const PERDIDO = {
  icono: 'search_off_rounded',
  titulo: 'Este registro ya no está',
  mensaje: 'Se borró, o es de otro negocio.',
  textoBoton: 'Regresar',
}
/** Nobody knows whether it is there: it isn't said to be gone. */
const ILEGIBLE = {
  icono: 'error_outline',
  titulo: 'No se pudo leer',
  mensaje: 'Cierra y vuelve a abrir el programa.',
  textoBoton: 'Regresar',
}
const SIN_ELEGIR = {
  icono: 'touch_app_outlined',
  titulo: 'Falta elegir cuál',
  mensaje: 'Búscalo en su lista y ábrelo desde ahí.',
  textoBoton: 'Ir a la lista',
}

/** What takes longer may never come, and Escape has to lead away from it. */
const MS_PACIENCIA = 3000

/** What is typed meanwhile is for the record that comes. */
function Cargando() {
  useLayoutEffect(() => {
    const soltar = retenerTeclas()
    const limite = setTimeout(soltar, MS_PACIENCIA)
    return () => {
      clearTimeout(limite)
      soltar()
    }
  }, [])
  return (
    <>
      <p aria-hidden style={{ margin: '4px 10px 12px' }}>
        Cargando…
      </p>
      <ListaEsqueleto />
    </>
  )
}

/** In place of a page whose record is still being read, is gone, or hasn't been named. */
export const PaginaSinRegistro = ({ estado, rutaAlterna = '/', ...encabezado }: PropsSinRegistro) => (
  <>
    <EncabezadoPagina {...encabezado} />
    <CuerpoPagina>
      {estado === 'cargando' ? (
        <Cargando />
      ) : (
        <TarjetaEstadoVacio
          {...(estado === 'ilegible' ? ILEGIBLE : estado ? PERDIDO : SIN_ELEGIR)}
          alPulsar={() => (estado ? regresar(undefined, { rutaAlterna }) : void reemplazarRuta(rutaAlterna))}
        />
      )}
    </CuerpoPagina>
  </>
)
