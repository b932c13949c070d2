import { columna, type RegistroDe } from '#data/records/columna'

const TIPOS_VEHICULO = ['auto', 'moto', 'camioneta'] as const
export type TipoVehiculo = (typeof TIPOS_VEHICULO)[number]

export const COLUMNAS_BOLETO = {
  /** What people call it by. */
  folio: columna.texto(),
  placa: columna.mayusculas(),
  tipoVehiculo: columna.opcion(TIPOS_VEHICULO, 'tipo_vehiculo'),
  entrada: columna.fecha(),
  salida: columna.fecha(),
  importeCobrado: columna.numero('importe_cobrado'),
  formaPago: columna.clave('EFECTIVO', 'forma_pago'),
  boletoPerdido: columna.siNo('boleto_perdido'),
  estado: columna.opcion(['en_patio', 'pagado']),
  notas: columna.texto(),
  /** Each branch has a yard of its own. */
  sucursal: columna.referencia('id_sucursal'),
}

/** One vehicle's stay. */
export type Boleto = RegistroDe<typeof COLUMNAS_BOLETO>

export const ICONOS_VEHICULO: Record<TipoVehiculo, string> = {
  auto: 'directions_car',
  moto: 'two_wheeler',
  camioneta: 'local_shipping',
}

/** Its plate, or what it is where nobody noted one. */
export const nombreVehiculo = ({ placa, tipoVehiculo }: Boleto): string => placa || tipoVehiculo.toUpperCase()
