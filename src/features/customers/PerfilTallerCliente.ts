/*
 * Reads what is kept on this device about a customer of a parts shop, from two places: a row in
 * the local base and a JSON text among the preferences. cargarPerfilTaller fetches both and
 * leerPerfilTaller joins them; the vehicles are JSON inside the row. What is absent takes a
 * default, so a customer with nothing stored still gets a whole profile.
 */
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { leerEnteroFlexible, leerObjeto, leerRealFlexible, leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'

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

/**
 * Text that can't be parsed, the empty one included, gives undefined instead of an error, so one
 * damaged value costs only its own part of the profile.
 */
function decodificar(texto: unknown): unknown {
  try {
    return JSON.parse(leerTexto(texto))
  } catch {
    return undefined
  }
}

/**
 * Two fields may be stored under either of two spellings; the first is preferred unless it is null
 * or absent. An empty catalogue id becomes undefined, as the field is optional.
 */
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

/**
 * With an empty row and no extras this gives the level "publico", a discount of 0, no workshop, 15
 * days of credit and no vehicles. The defaults replace only null and undefined, so a number read
 * as 0 stays 0.
 */
function leerPerfilTaller(idCliente: number, fila: Json, extras: Json = {}): PerfilTallerCliente {
  // Parsed JSON may be anything: what isn't an array counts as no vehicles, and entries that are
  // null or plain values are dropped before their fields are read.
  const vehiculos = decodificar(fila.jsonVehiculos)
  return {
    idCliente,
    nivelPrecio: leerTexto(fila.nivelPrecio ?? 'publico'),
    descuentoFijoPct: leerRealFlexible(fila.descuentoFijoPct) ?? 0,
    esTaller: fila.esTaller === 1 || fila.esTaller === true,
    diasCredito: leerEnteroFlexible(extras.diasCredito) ?? 15,
    mecanicosAutorizados: leerTexto(extras.mecanicosAutorizados),
    vehiculos: (Array.isArray(vehiculos) ? vehiculos : [])
      .filter(uno => typeof uno === 'object' && uno !== null)
      .map(leerVehiculoFlota),
  }
}

/** The customer's profile; the usual one where nothing is stored. */
export async function cargarPerfilTaller(idCliente: number): Promise<PerfilTallerCliente> {
  // With no base open this is undefined, and the profile is made from the defaults and the
  // preferences.
  const filas = await baseLocalAbierta()?.consultar(
    'SELECT * FROM cliente_refac_local WHERE idEmpresa = 0 AND idCliente = ? LIMIT 1',
    [idCliente],
  )
  const extras = decodificar(plataforma().preferencias.leer(`refac.cliente.meta.0.${idCliente}`))
  return leerPerfilTaller(idCliente, filas?.[0] ?? {}, leerObjeto(extras))
}
