import type { Claves, Registro } from '#data/sync/Coleccion'
import { ListaEnMemoria } from '#data/sync/ListaEnMemoria'
import { type Operacion, registrarOperacion } from '#data/sync/operaciones'

export type Json = Record<string, unknown>

export interface OpcionesRegistros<T> {
  /** The kind of record: its numbers, its operations ("proveedor.guardar"). */
  tipo: string
  /** How people know a record. */
  nombre: (registro: T) => string
  /** From what is stored; `numero` is the record's own for life. Nothing for a row that makes no record. */
  leer: (campos: Json, numero: number) => T | undefined
  /** All that is stored of it. */
  escribir: (registro: T) => Json
  /** By which other keys records are found, see `por`. */
  claves?: Claves<T>
}

/** Parts of an operation that writes records; others may join them. */
export type ParteOperacion = Required<Pick<Operacion, 'enEquipo' | 'filas'>>

export class ErrorRegistroBorrado extends Error {
  override name = 'ErrorRegistroBorrado'
  constructor(nombre: string) {
    super(`${nombre || 'Este registro'} ya no existe: se eliminó mientras lo editabas.`)
  }
}

const POR_LOTE = 500

/** All records of one kind: read once, when somebody first asks, and in step with the database from then on. */
export abstract class Registros<T extends Registro> extends ListaEnMemoria<T> {
  protected constructor(protected readonly de: OpcionesRegistros<T>) {
    super(de.tipo, de.claves ?? {}, { alPedir: true })
  }

  /** Those found by one of `claves`. */
  override por(clave: string, valor: unknown): T[] {
    return super.por(clave, valor)
  }

  /**
   * Saves a new record, or a changed one. With `visto`, the record as the user saw it, only what he changed is written:
   * what changed meanwhile stays. The answer is the record as it stands now.
   */
  async guardar(registro: T, visto?: T): Promise<T> {
    await this.carga
    const parte = this.cambio(registro, visto)
    if (parte) await this.registrar('guardar', [registro], parte)
    return this.porUuid(registro.idUuid) ?? registro
  }

  /** Many at once, as a file brings them. */
  async guardarVarios(registros: readonly T[]): Promise<void> {
    await this.carga
    for (let i = 0; i < registros.length; i += POR_LOTE) {
      const lote = registros.slice(i, i + POR_LOTE)
      await this.registrar('guardar', lote, unirPartes(lote.flatMap(registro => this.cambio(registro) ?? [])))
    }
  }

  async borrar(registros: readonly T[]): Promise<void> {
    for (let i = 0; i < registros.length; i += POR_LOTE) {
      const lote = registros.slice(i, i + POR_LOTE)
      await this.registrar('borrar', lote, this.baja(lote))
    }
  }

  /** What `guardar` writes, for an operation that does more than that; nothing when nothing changed. */
  abstract cambio(registro: T, visto?: T): ParteOperacion | undefined

  /** What `borrar` writes. */
  abstract baja(registros: readonly T[]): ParteOperacion

  private async registrar(que: 'guardar' | 'borrar', registros: readonly T[], parte: ParteOperacion) {
    const [primero] = registros
    if (!primero) return
    const uno = registros.length === 1
    await registrarOperacion({
      tipo: `${this.de.tipo}.${que}`,
      descripcion: uno ? this.de.nombre(primero) : `${this.de.nombre(primero)} y ${registros.length - 1} más`,
      ...(uno && { registro: primero.idUuid }),
      ...parte,
    })
  }
}

/** Several changes as one, for an operation that writes records of several kinds. */
export const unirPartes = (partes: readonly ParteOperacion[]): ParteOperacion => ({
  enEquipo: tx => {
    for (const parte of partes) parte.enEquipo(tx)
  },
  filas: partes.flatMap(parte => parte.filas),
})
