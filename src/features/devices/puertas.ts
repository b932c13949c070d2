/** What other features may ask of the devices at the counter. */
import { abrirPantallaCliente, haySegundaPantalla } from './display/abrirPantallaCliente'
import { mostrarAlCliente } from './display/mostrarAlCliente'
import { pesarArticulo } from './scale/pesarArticulo'
import { obtenerServicioBascula } from './scale/ServicioBascula'

export { abrirPantallaCliente, haySegundaPantalla, mostrarAlCliente, obtenerServicioBascula, pesarArticulo }
