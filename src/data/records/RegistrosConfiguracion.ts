import { claveDeConfiguracion } from '#data/database/indices'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import type { Registro } from '#data/sync/Coleccion'
import type { Json, OpcionesRegistros } from './Registros'
import { RegistrosNube } from './RegistrosNube'

interface OpcionesConfiguracion<T> extends OpcionesRegistros<T> {
  /** What the keys of these entries begin with: "refacciones.ficha". The record's UUID follows. */
  entrada: string
}

/** As an SQL text: those that hold a quote never get here by accident. */
const literal = (texto: string) => `'${texto.replaceAll("'", "''")}'`

/** Some writers put everything into one column. */
const enColumna = (valor: unknown): Json => leerObjeto(typeof valor === 'string' ? leerJson(valor) : valor)

/**
 * Records for which the cloud has no table, and which all stations need: each is an entry of the business's configuration,
 * with a column for each value, so that two stations may change one each. Only the entries of this kind are read.
 *
 *     const cargos = new RegistrosConfiguracion<Cargo>({ entrada: 'cobranza.cargo', tipo: 'cargo', nombre, ...describir(COLUMNAS) })
 */
export class RegistrosConfiguracion<T extends Registro> extends RegistrosNube<T> {
  constructor({ entrada, leer, escribir, ...resto }: OpcionesConfiguracion<T>) {
    const inicio = `${entrada}.`
    super({
      ...resto,
      tabla: 'configuracion',
      es: ({ clave }) => leerTexto(clave).startsWith(inicio),
      indice: { nombre: 'idx_sync_hecho_clave', clave: claveDeConfiguracion, desde: inicio },
      // "/" comes right after ".".
      donde: `${claveDeConfiguracion} < ${literal(`${entrada}/`)}`,
      leer: (campos, numero) => leer({ ...enColumna(campos.valor), ...campos }, numero),
      escribir: (registro): Json => ({ ...escribir(registro), clave: `${inicio}${registro.idUuid}` }),
    })
  }
}
