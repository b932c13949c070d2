/*
 * Shows a settings page with instructions and one button, whose press runs `abrirPantallaCliente`:
 * that opens the customer's window, or tells the user when the browser kept it shut. The page
 * holds no state and doesn't follow whether the window is open, so each press asks for it again.
 */
import { Boton } from '#ui/fields/Boton'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { abrirPantallaCliente } from './abrirPantallaCliente'

/** How a second screen comes to face the customer. */
export default function PantallaPantallaCliente() {
  return (
    <PaginaColumnas
      titulo="Pantalla del cliente"
      icono="tv"
      columna1={
        <Seccion
          titulo="Segunda pantalla"
          icono="tv"
          subtitulo="El cliente ve lo que lleva, su total y su cambio. Ahí no se puede hacer nada más."
        >
          Abre la ventana, llévala a la pantalla que ve el cliente y ponla completa con F11.
          <Boton
            variante="relleno"
            icono="open_in_new"
            etiqueta="Abrir en otra ventana"
            alPresionar={abrirPantallaCliente}
          />
          Para que aparezca sola al prender el equipo, abre Tiendora también con --pantalla-cliente.
        </Seccion>
      }
    />
  )
}
