import { uuidDerivado } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal } from '#data/database/tiempo'
import { leerTexto } from '#data/database/valores'
import type { CambiosTabla } from '#data/sync/Cambios'
import type { Registro } from '#data/sync/Coleccion'
import { type CambioFila, cambioDeFila } from '#data/sync/filasPendientes'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { entradasDe } from './entradas'
import { leerEntrada } from './leerEntrada'
import type { Json, ParteOperacion } from './Registros'

/**
 * What the records of a table hold besides its columns: an entry of the business's configuration beside each row. Its UUID
 * follows from the row's, so that two stations that add something to a record write into one.
 */
export class MitadAparte {
  readonly #filas: ReturnType<typeof entradasDe>
  #porRegistro = new Map<string, Json>()

  constructor(
    private readonly entrada: string,
    /** Where each field stands in the entry. */
    private readonly columnas: Readonly<Record<string, string>>,
  ) {
    this.#filas = entradasDe(entrada)
  }

  /** All there are, a portion with each call of an answer; they hold once the last is called. None of them is a record. */
  async *leer(base: BaseAbierta): AsyncGenerator<() => []> {
    const { indice, donde } = this.#filas
    const sql = `SELECT ${indice.clave} clave, id, json FROM sync_hecho INDEXED BY ${indice.nombre}
      WHERE tabla = 'configuracion' AND ${indice.clave} > ? AND borradoEn IS NULL AND ${donde} ORDER BY ${indice.clave}`
    const leidas = new Map<string, Json>()
    for await (const filas of base.recorrer(sql, indice.desde))
      yield () => {
        for (const fila of filas) {
          const campos = this.#leerFila(fila)
          if (campos) leidas.set(leerTexto(campos.registro), campos)
        }
        return []
      }
    yield () => {
      this.#porRegistro = leidas
      return []
    }
  }

  /** The same of a few records alone, for whoever shows them before all have been read. */
  async soloDe(base: BaseAbierta, registros: readonly string[]): Promise<MitadAparte> {
    const suya = new MitadAparte(this.entrada, this.columnas)
    const filas = await base.consultar(
      `SELECT id, json FROM sync_hecho WHERE tabla = 'configuracion' AND borradoEn IS NULL
       AND id IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(registros.map(registro => uuidDerivado(this.entrada, registro)))],
    )
    for (const fila of filas) {
      const campos = this.#leerFila(fila)
      if (campos) suya.#porRegistro.set(leerTexto(campos.registro), campos)
    }
    return suya
  }

  #leerFila({ id, json }: FilaSql): Json | undefined {
    const campos = leerDocumento('configuracion', id, json)
    return campos && this.#filas.es(campos) ? leerEntrada(campos) : undefined
  }

  /** The row as if it had all columns itself. */
  completar(id: string, campos: Json): Json {
    const suya = this.#porRegistro.get(id)
    if (!suya) return campos
    // A sheet has eighty of them, and a shop twenty thousand sheets: only what is there is copied.
    const todo = { ...campos }
    for (const columna of Object.values(this.columnas))
      if (suya[columna] !== undefined) todo[columna] = suya[columna]
    return todo
  }

  /** The records of whose entries others may have changed something. */
  anotar({ guardadas, borradas }: CambiosTabla): string[] {
    const cambiados: string[] = []
    for (const [filas, borradaYa] of [[guardadas, false] as const, [borradas, true] as const])
      for (const fila of filas) {
        const campos = fila.tabla === 'configuracion' && this.#leerFila(fila)
        if (!campos) continue
        const registro = leerTexto(campos.registro)
        if (borradaYa || fila.borradoEn) this.#porRegistro.delete(registro)
        else this.#porRegistro.set(registro, this.#conVacios(registro, campos))
        cambiados.push(registro)
      }
    return cambiados
  }

  /** What was emptied is gone from the entry; what it has never told isn't: of that the row itself may know something. */
  #conVacios(registro: string, campos: Json): Json {
    const antes = Object.keys(this.#porRegistro.get(registro) ?? {})
    return { ...Object.fromEntries(antes.map(columna => [columna, null])), ...campos }
  }

  /** The record with what its entry holds now. */
  renovar<T extends Registro>(registro: T, leido: T): T {
    const suya = this.#porRegistro.get(registro.idUuid)
    const dichos = Object.keys(this.columnas).filter(
      campo => !suya || suya[this.columnas[campo]!] !== undefined,
    )
    return { ...registro, ...Object.fromEntries(dichos.map(campo => [campo, (leido as Json)[campo]])) }
  }

  /** What stands in the row, and what in the entry. */
  repartir(todo: Json): { fila: Json; aparte: Json } {
    const aparte = new Set(Object.values(this.columnas))
    const [fila, suyas]: [Json, Json] = [{}, {}]
    for (const [columna, valor] of Object.entries(todo)) (aparte.has(columna) ? suyas : fila)[columna] = valor
    return { fila, aparte: suyas }
  }

  /** Only what differs is written: on another station somebody may be adding the rest. */
  cambio(registro: string, antes: Json, ahora: Json): ParteOperacion | undefined {
    const id = uuidDerivado(this.entrada, registro)
    const [fila] = cambioDeFila({ tabla: 'configuracion', id }, antes, ahora)
    if (!fila) return undefined
    if (this.#porRegistro.has(registro)) return { enEquipo: () => {}, filas: [fila] }
    const campos = { ...fila.campos, registro, clave: this.#filas.claveDe(id), borrado_en: null }
    return {
      enEquipo: tx =>
        tx.guardar('sync_hecho', {
          tabla: 'configuracion',
          id,
          json: JSON.stringify({ ...campos, id }),
          updatedAt: isoLocal(),
        }),
      filas: [{ tabla: 'configuracion', id, campos }],
    }
  }

  /** With nothing as the time they stay. */
  baja(registros: readonly string[], borrado_en: string | null): CambioFila[] {
    return registros
      .filter(registro => this.#porRegistro.has(registro))
      .map(registro => ({
        tabla: 'configuracion',
        id: uuidDerivado(this.entrada, registro),
        campos: { borrado_en },
      }))
  }
}
