/** What other features may ask of the devices at the counter. */
import { buscarOpcional } from '#registry'
import { abrirPantallaCliente, haySegundaPantalla } from './display/abrirPantallaCliente'
import { pesarArticulo } from './scale/pesarArticulo'
import { obtenerServicioBascula } from './scale/ServicioBascula'

export { abrirPantallaCliente, haySegundaPantalla, obtenerServicioBascula, pesarArticulo }

/** What was weighed stayed out of the ticket: it still lies there to be sold. */
export const devolverCarga = () => buscarOpcional('ServicioBascula')?.devolverCarga()
