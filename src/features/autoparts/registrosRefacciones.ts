import { leerEnteroFlexible } from '#data/database/valores'
import { columna, type RegistroDe } from '#data/records/columna'

const anioDeModelo = (nombre: string) => ({
  ...columna.numero(nombre),
  leer: (valor: unknown) => leerEnteroFlexible(valor) ?? 2000,
})

export const COLUMNAS_VEHICULO = {
  segmento: columna.clave('auto_camioneta'),
  marca: columna.mayusculas(),
  modelo: columna.mayusculas(),
  anioDesde: anioDeModelo('anio_desde'),
  anioHasta: anioDeModelo('anio_hasta'),
  motor: columna.mayusculas(),
  versionSubmodelo: columna.mayusculas('version_submodelo'),
  /** Parts still name it. */
  oculto: columna.oculto(),
}
/** One vehicle of the shop's own list. */
export type VehiculoCatalogo = RegistroDe<typeof COLUMNAS_VEHICULO>

export const COLUMNAS_APLICACION = {
  idProducto: columna.referencia('id_producto'),
  idVehiculo: columna.referencia('id_vehiculo'),
  posicion: columna.clave('unica'),
  /** Missing years follow the vehicle's own. */
  anioDesde: columna.numeroOpcional('anio_desde'),
  anioHasta: columna.numeroOpcional('anio_hasta'),
  notas: columna.texto(),
}
/** One vehicle that a product fits. */
export type AplicacionVehicular = RegistroDe<typeof COLUMNAS_APLICACION>

export const COLUMNAS_EQUIVALENTE = {
  idProducto: columna.referencia('id_producto'),
  tipo: columna.clave('intercambio'),
  marcaReferencia: columna.mayusculas('marca_referencia'),
  codigo: columna.mayusculas(),
}
/** A code under which others sell the same part. */
export type CodigoEquivalente = RegistroDe<typeof COLUMNAS_EQUIVALENTE>
