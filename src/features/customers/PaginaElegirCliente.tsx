import { useCallback, useEffect } from 'react'
import { reemplazarRuta } from '#nav/routes/navegador'
import { useRuta } from '#nav/routes/pagina'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { EncabezadoPagina, type PropsEncabezado } from '#ui/pages/EncabezadoPagina'
import { elegirCliente } from './elegirCliente'

interface Props extends Pick<PropsEncabezado, 'titulo' | 'icono'> {
  pregunta: string
  mensaje: string
  /** What the picker is called. */
  selector: string
}

/** In place of a customer's page that was opened without saying whose: asks, and goes on with him. */
export function PaginaElegirCliente({ pregunta, mensaje, selector, ...encabezado }: Props) {
  const { nombre } = useRuta()
  const elegir = useCallback(async () => {
    const cliente = await elegirCliente({ titulo: selector, puedeCrear: false })
    if (cliente && nombre) void reemplazarRuta(nombre, { consulta: { id: cliente.idUuid } })
  }, [nombre, selector])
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
