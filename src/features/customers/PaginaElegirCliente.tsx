import { useCallback, useEffect } from 'react'
import { reemplazarRuta } from '#nav/routes/navegador'
import { useRuta } from '#nav/routes/pagina'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { EncabezadoPagina, type PropsEncabezado } from '#ui/pages/EncabezadoPagina'

interface Props extends Pick<PropsEncabezado, 'titulo' | 'icono' | 'acciones'> {
  pregunta: string
  mensaje: string
  /** Asks who it is: the answer is what the page's address says of him. Always the same function. */
  alElegir: () => Promise<Readonly<Record<string, string>> | undefined>
}

/** In place of a customer's page that was opened without saying whose: asks, and goes on with him. */
export function PaginaElegirCliente({ pregunta, mensaje, alElegir, ...encabezado }: Props) {
  const { nombre } = useRuta()
  const elegir = useCallback(async () => {
    const consulta = await alElegir()
    if (consulta && nombre) void reemplazarRuta(nombre, { consulta })
  }, [nombre, alElegir])
  useEffect(() => void elegir(), [elegir])
  return (
    <>
      <EncabezadoPagina {...encabezado} />
      <TarjetaEstadoVacio
        icono="person_search_outlined"
        titulo={pregunta}
        mensaje={mensaje}
        textoBoton="Elegir cliente"
        alPulsar={elegir}
      />
    </>
  )
}
