import { tituloDeRuta } from '#nav/routes/lugares'
import { regresar } from '#nav/routes/navegador'
import { useRuta } from '#nav/routes/pagina'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'

/** In place of a page that isn't built yet. */
export default function PantallaNoLista() {
  const titulo = tituloDeRuta(useRuta().nombre)
  return (
    <>
      <EncabezadoPagina titulo={titulo.charAt(0).toUpperCase() + titulo.slice(1)} />
      <CuerpoPagina>
        <TarjetaEstadoVacio
          icono="construction_rounded"
          titulo="Esta pantalla aún no está lista."
          mensaje="Lo demás sigue funcionando como siempre."
          textoBoton="Volver"
          iconoBoton="arrow_back_rounded"
          alPulsar={() => regresar(undefined, { rutaAlterna: '/' })}
        />
      </CuerpoPagina>
    </>
  )
}
