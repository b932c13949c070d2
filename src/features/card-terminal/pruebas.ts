import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { entrarDePrueba } from '#data/sync/pruebas'
import { buscar, registrar } from '#registry'
import { CobrosAbiertos } from './charge/CobrosAbiertos'
import { ServicioMercadoPago } from './ServicioMercadoPago'

export const TERMINAL = 'PAX_A910__1'

/** For tests: a shop that charges by one terminal, "Mostrador", with a stand-in of the cloud. */
export async function tiendaConTerminal() {
  const nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(nube.url)
  registrar('MonitorConexion', new MonitorConexion()).enLinea = true
  const servicio = registrar('ServicioMercadoPago', new ServicioMercadoPago())
  registrar('CobrosAbiertos', new CobrosAbiertos())
  await servicio.guardarConfig({
    accessToken: 'secreto-1234',
    webhookSecret: '',
    activo: true,
    modoPrueba: true,
  })
  await servicio.buscarTerminales()
  await servicio.cambiarTerminal(TERMINAL, { alias: 'Mostrador', activo: true })
  await servicio.leerConfig()
  return nube
}

/** The program starts again: only what was written down is known. */
export const reiniciarCobros = () => registrar('CobrosAbiertos', new CobrosAbiertos())

export const abiertos = () => buscar('CobrosAbiertos')
