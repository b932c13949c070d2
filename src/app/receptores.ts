import { recibirMovimientosCaja } from '#business/drawer/moverCaja'
import { juntarReceptores, type Receptores } from '#data/sync/Receptor'
import { recibirArticulos, recibirConfiguracion } from '#features/catalogue/recibirArticulos'
import { recibirClientes } from '#features/customers/recibirClientes'
import { recibirCotizaciones } from '#features/sales/cotizacionesComunes'
import { recibirAbonos, recibirVentas } from '#features/sales/recibirVentas'
import { recibirMovimientosEnvases } from '#features/warehouse/containers/envases'

/** Who takes in what other stations did, by table of the cloud. All other tables are kept as they come. */
export const receptores: Receptores = {
  configuracion: juntarReceptores(recibirConfiguracion, recibirCotizaciones),
  productos: recibirArticulos,
  clientes: recibirClientes,
  ventas: recibirVentas,
  abonos: recibirAbonos,
  movimientos_caja: recibirMovimientosCaja,
  movimientos_envases: recibirMovimientosEnvases,
}
