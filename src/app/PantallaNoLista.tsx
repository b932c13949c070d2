/*
 * Tells the visitor that there is nothing to see at this address, and offers the way back. Whether
 * the route is listed among the known places decides between the two texts.
 */
import { buscarPagina, tituloDeRuta } from '#nav/routes/lugares'
import { regresar } from '#nav/routes/navegador'
import { useRuta } from '#nav/routes/pagina'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'

/**
 * For a route that is listed but has no page to load.
 */
const NO_LISTA = {
  icono: 'construction_rounded',
  titulo: 'Esta pantalla aún no está lista.',
  mensaje: 'Lo demás sigue funcionando como siempre.',
}
/**
 * For a route that buscarPagina doesn't find.
 */
const NO_EXISTE = {
  icono: 'link_off',
  titulo: 'Esta pantalla no existe.',
  mensaje: 'La dirección está mal escrita o es de otra versión.',
}

/** In place of a page that isn't built yet, and behind an address that nobody knows. */
export default function PantallaNoLista() {
  const { nombre } = useRuta()
  // Only the first letter is raised for the heading; the rest of the title stays as it is.
  const titulo = tituloDeRuta(nombre)
  return (
    <>
      <EncabezadoPagina titulo={titulo.charAt(0).toUpperCase() + titulo.slice(1)} />
      <CuerpoPagina>
        <TarjetaEstadoVacio
          {...(buscarPagina(nombre) ? NO_LISTA : NO_EXISTE)}
          textoBoton="Volver"
          iconoBoton="arrow_back_rounded"
          alPulsar={() => regresar(undefined, { rutaAlterna: '/' })}
        />
      </CuerpoPagina>
    </>
  )
}
