import type { Registro } from '#data/sync/Coleccion'
import { entradasDe } from './entradas'
import type { Json, OpcionesRegistros } from './Registros'
import { RegistrosNube } from './RegistrosNube'

interface OpcionesConfiguracion<T> extends OpcionesRegistros<T> {
  /** What the keys of these entries begin with: "refacciones.ficha". The record's UUID follows. */
  entrada: string
}

/**
 * Records for which the cloud has no table, and which all stations need: each is an entry of the business's configuration,
 * with a column for each value, so that two stations may change one each. Only the entries of this kind are read.
 *
 *     const cargos = new RegistrosConfiguracion<Cargo>({ entrada: 'cobranza.cargo', tipo: 'cargo', nombre, ...describir(COLUMNAS) })
 */
export class RegistrosConfiguracion<T extends Registro> extends RegistrosNube<T> {
  constructor({ entrada, escribir, ...resto }: OpcionesConfiguracion<T>) {
    const { claveDe, ...filas } = entradasDe(entrada)
    super({
      ...resto,
      ...filas,
      escribir: (registro): Json => ({ ...escribir(registro), clave: claveDe(registro.idUuid) }),
    })
  }
}
