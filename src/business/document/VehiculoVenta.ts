import { leerEnteroFlexible, leerObjeto, leerTexto } from '#data/database/valores'

/** The vehicle that a sale or a search is for. */
export interface VehiculoVenta {
  readonly idVehiculo: string
  /** As shown: make, model, year. */
  readonly etiquetaVehiculo: string
  readonly anio?: number
  readonly posicion: string
  readonly placa: string
  readonly vin: string
}

/** From JSON, or from what was typed; too long texts are cut. */
export function leerVehiculoVenta(valor: unknown): VehiculoVenta {
  const json = leerObjeto(valor)
  const texto = (clave: string, maximo: number) => leerTexto(json[clave]).trim().slice(0, maximo)
  const anio = leerEnteroFlexible(json.anio)
  return {
    idVehiculo: texto('idVehiculo', 80),
    etiquetaVehiculo: texto('etiquetaVehiculo', 180),
    anio: anio !== undefined && anio >= 1950 && anio <= 2100 ? anio : undefined,
    posicion: texto('posicion', 40),
    placa: texto('placa', 12).toUpperCase(),
    vin: texto('vin', 17).toUpperCase(),
  }
}

export const SIN_VEHICULO = leerVehiculoVenta(undefined)

export const vehiculoVentaAJson = (vehiculo: VehiculoVenta) => ({ ...vehiculo, anio: vehiculo.anio ?? null })

export const tieneDatosVehiculo = ({ idVehiculo, etiquetaVehiculo, vin, placa }: VehiculoVenta) =>
  Boolean(idVehiculo || etiquetaVehiculo || vin || placa)

/** Whether both are the same car; what it is called, or which side of it a part is for, counts for nothing. */
export const mismoVehiculoVenta = (uno: VehiculoVenta, otro: VehiculoVenta) =>
  (['idVehiculo', 'anio', 'placa', 'vin'] as const).every(campo => uno[campo] === otro[campo])

/** "ABC-123 ABC123": who looks for a plate seldom types its hyphens. */
export const placaBuscable = (placa: string): string => {
  const seguida = placa.replace(/[\s-]+/g, '')
  return seguida === placa ? placa : `${placa} ${seguida}`
}
