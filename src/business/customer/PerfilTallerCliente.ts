import { baseLocalAbierta } from '#data/database/BaseLocal'
import { isoUtc } from '#data/database/tiempo'
import {
  leerEnteroFlexible,
  leerJson,
  leerObjetos,
  leerRealFlexible,
  leerTexto,
} from '#data/database/valores'

/** A vehicle or unit of a customer's fleet. */
export interface VehiculoFlotaCliente {
  readonly id: string
  readonly aliasUnidad: string
  readonly idVehiculoCatalogo?: string
  readonly placa: string
  readonly vin: string
  readonly anio?: number
  readonly motor: string
  readonly notas: string
}

/** What a parts shop keeps beside a customer: price level, discount and vehicles. */
export interface PerfilTallerCliente {
  readonly idCliente: number
  /** "publico", "mecanico", "taller", "flotilla" or "mayoreo". */
  readonly nivelPrecio: string
  readonly descuentoFijoPct: number
  readonly esTaller: boolean
  readonly diasCredito: number
  readonly mecanicosAutorizados: string
  readonly vehiculos: readonly VehiculoFlotaCliente[]
}

type Json = Record<string, unknown>

const leerVehiculoFlota = (json: Json): VehiculoFlotaCliente => ({
  id: leerTexto(json.id),
  aliasUnidad: leerTexto(json.aliasUnidad ?? json.alias_unidad),
  idVehiculoCatalogo: leerTexto(json.idVehiculoCatalogo ?? json.id_vehiculo_catalogo) || undefined,
  placa: leerTexto(json.placa),
  vin: leerTexto(json.vin),
  anio: leerEnteroFlexible(json.anio),
  motor: leerTexto(json.motor),
  notas: leerTexto(json.notas),
})

/** "Camioneta 3 · 2019 · ABC-123" */
export function etiquetaUnidad({
  aliasUnidad,
  anio,
  placa,
}: Pick<VehiculoFlotaCliente, 'aliasUnidad' | 'anio' | 'placa'>): string {
  return [aliasUnidad.trim(), anio, placa.trim().toUpperCase()].filter(Boolean).join(' · ') || 'Unidad'
}

export type DatosPerfilTaller = Omit<PerfilTallerCliente, 'idCliente'>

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

const soloVin = (texto: string) => texto.toUpperCase().replace(/[^0-9A-Z]/g, '')

const vehiculoFlotaAJson = (vehiculo: VehiculoFlotaCliente): Json => ({
  ...vehiculo,
  aliasUnidad: vehiculo.aliasUnidad.trim(),
  placa: vehiculo.placa.trim().toUpperCase(),
  vin: soloVin(vehiculo.vin),
  motor: vehiculo.motor.trim(),
  notas: vehiculo.notas.trim(),
})

/** A row of `cliente_refac_local`. */
export const perfilTallerAFila = (perfil: PerfilTallerCliente) => ({
  idCliente: perfil.idCliente,
  idEmpresa: 0,
  nivelPrecio: perfil.nivelPrecio,
  descuentoFijoPct: perfil.descuentoFijoPct,
  // Whoever gets the price of a workshop is one.
  esTaller: perfil.esTaller || perfil.nivelPrecio !== 'publico',
  diasCredito: perfil.diasCredito,
  mecanicosAutorizados: perfil.mecanicosAutorizados.trim(),
  jsonVehiculos: JSON.stringify(perfil.vehiculos.map(vehiculoFlotaAJson)),
  updatedAt: isoUtc(),
})

export function leerPerfilTaller(idCliente: number, fila: Json = {}): PerfilTallerCliente {
  return {
    idCliente,
    nivelPrecio: leerTexto(fila.nivelPrecio ?? 'publico'),
    descuentoFijoPct: leerRealFlexible(fila.descuentoFijoPct) ?? 0,
    esTaller: fila.esTaller === 1 || fila.esTaller === true,
    diasCredito: leerEnteroFlexible(fila.diasCredito) ?? 15,
    mecanicosAutorizados: leerTexto(fila.mecanicosAutorizados),
    vehiculos: leerObjetos(leerJson(fila.jsonVehiculos)).map(leerVehiculoFlota),
  }
}

/** The customer's profile; the usual one where nothing is stored. */
export async function cargarPerfilTaller(idCliente: number): Promise<PerfilTallerCliente> {
  const filas = await baseLocalAbierta()?.consultar(
    'SELECT * FROM cliente_refac_local WHERE idEmpresa = 0 AND idCliente = ? LIMIT 1',
    [idCliente],
  )
  return leerPerfilTaller(idCliente, filas?.[0])
}
