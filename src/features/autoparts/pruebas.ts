/*
 * Fills the shop's lists so that a test can start from known vehicles and parts; both helpers load
 * the lists before they write, and the saved vehicle's id is what a part's applications refer to.
 */
import type { Articulo } from '#business/article/Articulo'
import type { DatosFicha } from '#business/article/FichaRefaccion'
import { registrarOperacion } from '#data/sync/operaciones'
import { idDeAplicacion, obtenerRefacciones } from './IndiceRefacciones'
import type { AplicacionVehicular, VehiculoCatalogo } from './registrosRefacciones'

/** For tests: adds a vehicle to the shop's list. */
export async function vehiculoDePrueba(datos: Partial<VehiculoCatalogo>): Promise<VehiculoCatalogo> {
  const { vehiculos } = obtenerRefacciones()
  await obtenerRefacciones().cargar()
  return vehiculos.guardar(vehiculos.nuevo({ anioDesde: 2000, anioHasta: 2010, ...datos }))
}

/** For tests: what is known of a part, and the vehicles that it fits. */
export async function fichaDePrueba(
  articulo: Articulo,
  ficha: Partial<DatosFicha>,
  sirve: readonly (Partial<AplicacionVehicular> & Pick<AplicacionVehicular, 'idVehiculo'>)[] = [],
): Promise<void> {
  const refacciones = obtenerRefacciones()
  await refacciones.cargar()
  const cambio = refacciones.cambioFicha(articulo, ficha)
  // `cambioFicha` may give back nothing; then no operation is registered, yet the vehicles below
  // are still saved.
  if (cambio) await registrarOperacion({ tipo: 'articulo.actualizar', descripcion: '', ...cambio })
  for (const una of sirve) {
    // The defaults come before `...una`, which may override them, and the id is worked out from
    // the finished `datos`.
    const datos = { idProducto: articulo.idUuid, posicion: 'unica', notas: '', ...una }
    await refacciones.aplicaciones.guardar({ idUuid: idDeAplicacion(datos), ...datos })
  }
}
