import { columna, type RegistroDe } from '#data/records/columna'

const enMayusculas = (texto: string) => texto.trim().toUpperCase()

/** A vehicle or unit of a customer's fleet. */
const COLUMNAS_VEHICULO = {
  id: columna.texto(),
  aliasUnidad: columna.texto('alias_unidad'),
  idVehiculoCatalogo: columna.texto('id_vehiculo_catalogo'),
  placa: { ...columna.texto(), escribir: enMayusculas },
  vin: { ...columna.texto(), escribir: (vin: string) => vin.toUpperCase().replace(/[^0-9A-Z]/g, '') },
  anio: columna.numeroOpcional(),
  motor: columna.texto(),
  notas: columna.texto(),
}

export const COLUMNAS_PERFIL = {
  /** UUID of the customer. */
  cliente: columna.referencia(),
  nivelPrecio: columna.opcion(['publico', 'mecanico', 'taller', 'flotilla', 'mayoreo'], 'nivel_precio'),
  descuentoFijoPct: columna.numero('descuento_fijo_pct'),
  esTaller: columna.siNo('es_taller'),
  diasCredito: columna.numero('dias_credito'),
  mecanicosAutorizados: columna.texto('mecanicos_autorizados'),
  vehiculos: columna.lista(COLUMNAS_VEHICULO),
}

/** What a parts shop keeps beside a customer: price level, term, who may buy for him, and his vehicles. */
export type PerfilTallerCliente = RegistroDe<typeof COLUMNAS_PERFIL>
export type VehiculoFlotaCliente = PerfilTallerCliente['vehiculos'][number]
export type DatosPerfilTaller = Omit<PerfilTallerCliente, 'idUuid' | 'cliente'>

/** Of whom nothing is kept. */
export const SIN_PERFIL: DatosPerfilTaller = {
  nivelPrecio: 'publico',
  descuentoFijoPct: 0,
  esTaller: false,
  diasCredito: 15,
  mecanicosAutorizados: '',
  vehiculos: [],
}

/** "ABC-123 (Camioneta 3)": where a customer is told from others by it. */
export function placaConAlias({ placa, aliasUnidad }: Pick<VehiculoFlotaCliente, 'placa' | 'aliasUnidad'>) {
  const [suya, alias] = [placa.trim(), aliasUnidad.trim()]
  return suya && alias && alias !== suya ? `${suya} (${alias})` : suya || alias
}

/** What it is called beside its plate: one that was registered by that alone has no other name. */
export const nombreUnidad = ({ aliasUnidad, placa }: Pick<VehiculoFlotaCliente, 'placa' | 'aliasUnidad'>) =>
  aliasUnidad.trim().toUpperCase() === placa.trim().toUpperCase() ? '' : aliasUnidad.trim()

/** "Camioneta 3 · 2019 · ABC-123" */
export function etiquetaUnidad({
  aliasUnidad,
  anio,
  placa,
}: {
  aliasUnidad: string
  anio?: number
  placa: string
}): string {
  const nombre = nombreUnidad({ aliasUnidad, placa })
  return [nombre, anio, placa.trim().toUpperCase()].filter(Boolean).join(' · ') || 'Unidad'
}

export const NIVELES_PRECIO = [
  { valor: 'publico', etiqueta: 'Público general' },
  { valor: 'mecanico', etiqueta: 'Mecánico frecuente' },
  { valor: 'taller', etiqueta: 'Taller afiliado' },
  { valor: 'flotilla', etiqueta: 'Flotilla / Transporte' },
  { valor: 'mayoreo', etiqueta: 'Mayoreo' },
] as const

export const PLAZOS_CREDITO = [
  { valor: 0, etiqueta: 'Contado (0 días)' },
  { valor: 7, etiqueta: '7 días' },
  { valor: 15, etiqueta: '15 días' },
  { valor: 30, etiqueta: '30 días' },
  { valor: 45, etiqueta: '45 días' },
] as const
