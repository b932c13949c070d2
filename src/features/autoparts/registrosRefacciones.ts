import { leerBandera, leerEnteroFlexible, leerObjeto, leerTexto } from '#data/database/valores'

/** One vehicle that a product fits. */
export interface AplicacionVehicular {
  readonly id: string
  readonly idArticulo: number
  readonly idVehiculo: string
  readonly posicion: string
  /** Missing years follow the vehicle's own. */
  readonly anioDesde?: number
  readonly anioHasta?: number
  readonly notas: string
}

/** A code under which others sell the same part. */
export interface CodigoEquivalente {
  readonly id: string
  readonly idArticulo: number
  readonly tipo: string
  readonly marcaReferencia: string
  readonly codigo: string
}

/** One vehicle of the shop's own list. */
export interface VehiculoCatalogo {
  readonly id: string
  readonly segmento: string
  readonly marca: string
  readonly modelo: string
  readonly anioDesde: number
  readonly anioHasta: number
  readonly motor: string
  readonly versionSubmodelo: string
  readonly activo: boolean
}

const enMayusculas = (valor: unknown) => leerTexto(valor).trim().toUpperCase()

export function leerAplicacionVehicular(valor: unknown): AplicacionVehicular {
  const json = leerObjeto(valor)
  return {
    id: leerTexto(json.id),
    idArticulo: leerEnteroFlexible(json.idArticulo) ?? 0,
    idVehiculo: leerTexto(json.idVehiculo ?? json.id_vehiculo),
    posicion: leerTexto(json.posicion ?? 'unica'),
    anioDesde: leerEnteroFlexible(json.anioDesde ?? json.anio_desde),
    anioHasta: leerEnteroFlexible(json.anioHasta ?? json.anio_hasta),
    notas: leerTexto(json.notas).trim(),
  }
}

export function leerCodigoEquivalente(valor: unknown): CodigoEquivalente {
  const json = leerObjeto(valor)
  return {
    id: leerTexto(json.id),
    idArticulo: leerEnteroFlexible(json.idArticulo) ?? 0,
    tipo: leerTexto(json.tipo ?? 'intercambio'),
    marcaReferencia: enMayusculas(json.marcaReferencia ?? json.marca_referencia),
    codigo: enMayusculas(json.codigo),
  }
}

export function leerVehiculoCatalogo(valor: unknown): VehiculoCatalogo {
  const json = leerObjeto(valor)
  return {
    id: leerTexto(json.id),
    segmento: leerTexto(json.segmento ?? 'auto_camioneta'),
    marca: enMayusculas(json.marca),
    modelo: enMayusculas(json.modelo),
    anioDesde: leerEnteroFlexible(json.anioDesde ?? json.anio_desde) ?? 2000,
    anioHasta: leerEnteroFlexible(json.anioHasta ?? json.anio_hasta) ?? 2000,
    motor: enMayusculas(json.motor),
    versionSubmodelo: enMayusculas(json.versionSubmodelo ?? json.version_submodelo),
    activo: json.activo == null || leerBandera(json.activo),
  }
}
