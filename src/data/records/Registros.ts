import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { redondear2, redondear6 } from '#data/database/valores'
import { CON_LUGAR } from '#data/ledger/cuentasDeArticulo'
import { SumasLibro } from '#data/ledger/SumasLibro'
import type { CambiosTabla } from '#data/sync/Cambios'
import type { Claves, Registro } from '#data/sync/Coleccion'
import { ListaEnMemoria } from '#data/sync/ListaEnMemoria'
import { type Operacion, registrarOperacion } from '#data/sync/operaciones'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { turnoDeCuentas } from './deUnoEnUno'
import { ErrorExplicado } from './ErrorExplicado'

export type Json = Record<string, unknown>

export interface OpcionesRegistros<T> {
  /** The kind of record: its numbers, its operations ("proveedor.guardar"). */
  tipo: string
  /** What people call this kind: "Apartado". They read it where a change waits for its upload. */
  titulo: string
  /** How people know a record. */
  nombre: (registro: T) => string
  /** By what those to choose from stand in line; mostly their name. */
  orden?: (registro: T) => string
  /** From what is stored; `numero` is the record's own for life. Mostly `describir` tells how, see `columna`. */
  leer: (campos: Json, numero: number) => T
  /** All that is stored of it. */
  escribir: (registro: T) => Json
  /** Which fields stand in an entry of the configuration, and under what names; see `aparte` of `RegistrosNube`. */
  camposAparte?: Readonly<Record<string, string>>
  /** Which fields are sums of the ledger, and of which account: { deuda: 'proveedor' }. */
  saldos?: Readonly<Record<string, string>>
  /** By which other keys records are found, see `por`. */
  claves?: Claves<T>
  /** Hundreds of thousands that nobody calls by a number: they get none. */
  sinNumero?: true
}

/** Parts of an operation that writes records; others may join them. */
export type ParteOperacion = Required<Pick<Operacion, 'enEquipo' | 'filas'>>

/** Or nothing: a change that changes nothing, a condition that doesn't hold. */
export type Parte = ParteOperacion | false | undefined

export class ErrorRegistroBorrado extends ErrorExplicado {
  override name = 'ErrorRegistroBorrado'
  constructor(nombre: string) {
    super(`${nombre || 'Este registro'} ya no existe: se eliminó mientras lo editabas.`)
  }
}

const POR_LOTE = 500

/** All records of one kind: read once, when somebody first asks, and in step with the database from then on. */
export abstract class Registros<T extends Registro> extends ListaEnMemoria<T> {
  private readonly saldos: readonly (readonly [campo: string, sumas: SumasLibro])[]

  protected constructor(protected readonly de: OpcionesRegistros<T>) {
    super(de.tipo, de.claves ?? {})
    this.saldos = Object.entries(de.saldos ?? {}).map(([campo, cuenta]) => [
      campo,
      new SumasLibro(cuenta, CON_LUGAR.includes(cuenta) ? redondear6 : redondear2),
    ])
    if (this.saldos.length) this.seguir('libro_sumas', cambios => this.alCambiarSaldos(cambios))
  }

  /** Those that nobody has hidden, in order: what there is to choose from. */
  get activos(): readonly T[] {
    const { nombre, orden = nombre } = this.de
    return this.todos.filter(({ oculto }) => !oculto).sort((a, b) => orden(a).localeCompare(orden(b), 'es'))
  }

  /** One that isn't saved yet. */
  nuevo(datos: Partial<T> = {}): T {
    return { ...this.hacer(datos.idUuid ?? nuevoUuid(), {}), ...datos }
  }

  /** The record that a row holds. */
  protected hacer(id: string, campos: Json): T {
    const { tipo, leer, sinNumero } = this.de
    return this.conSaldos(leer({ ...campos, id }, sinNumero ? 0 : asignarNumero(tipo, id)))
  }

  private conSaldos(registro: T): T {
    if (!this.saldos.length) return registro
    const sumas = this.saldos.map(([campo, sumas]) => [campo, sumas.de(registro.idUuid)])
    return { ...registro, ...Object.fromEntries(sumas) }
  }

  private alCambiarSaldos(cambios: CambiosTabla) {
    this.ponerSaldos(this.saldos.flatMap(([, sumas]) => sumas.anotar(cambios)))
  }

  protected override async leerSumas(base: BaseAbierta) {
    const cambiados = []
    for (const [, sumas] of this.saldos) cambiados.push(...(await sumas.leer(base)))
    this.ponerSaldos(cambiados)
  }

  private ponerSaldos(uuids: readonly string[]) {
    this.poner([...new Set(uuids)].flatMap(uuid => this.porUuid(uuid) ?? []).map(uno => this.conSaldos(uno)))
  }

  protected override async *leerRegistros(base: BaseAbierta) {
    for (const [, sumas] of this.saldos) await sumas.leer(base)
    yield* this.leerFilas(base)
  }

  protected abstract leerFilas(base: BaseAbierta): AsyncIterable<() => readonly T[]>

  /** Those found by one of `claves`. */
  override por(clave: string, valor: unknown): T[] {
    return super.por(clave, valor)
  }

  /**
   * Saves a new record, or a changed one. With `visto`, the record as the user saw it, only what he changed is written:
   * what changed meanwhile stays. `ademas` is saved together with it, or neither is: money that moves, records of another
   * kind. The answer is the record as it stands now.
   */
  async guardar(registro: T, visto?: T, ademas?: Parte): Promise<T> {
    await this.carga
    const partes = [this.cambio(registro, visto), ademas].filter(parte => !!parte)
    if (partes.length) await this.registrar('guardar', [registro], unirPartes(partes))
    return this.porUuid(registro.idUuid) ?? registro
  }

  /** Many at once, as a file brings them. */
  async guardarVarios(registros: readonly T[]): Promise<void> {
    await this.carga
    for (let i = 0; i < registros.length; i += POR_LOTE) {
      const lote = registros.slice(i, i + POR_LOTE)
      await this.registrar('guardar', lote, unirPartes(lote.map(registro => this.cambio(registro))))
    }
  }

  /**
   * The record as it stands by now, for what can be done with it once, as giving a deposit back. Refused where it isn't as the user
   * saw it any more: while he was asked, another till may have done the same.
   */
  comoSeVio(visto: T, campo: keyof T): T {
    const { titulo, nombre } = this.de
    const actual = this.porUuid(visto.idUuid)
    if (!actual) throw new ErrorRegistroBorrado(nombre(visto))
    if (actual[campo] !== visto[campo])
      throw new ErrorExplicado(`${titulo} (${nombre(actual)}): cambió mientras tanto. Revísalo otra vez.`)
    return actual
  }

  /** Changes it so, where `campo` is still as he saw it: what is done with a record once, with the money that moves with it. */
  cambiarUnaVez(visto: T, campo: keyof T, cambios: Partial<T>, ademas?: Parte): Promise<T> {
    return turnoDeCuentas(async () => {
      await this.carga
      const actual = this.comoSeVio(visto, campo)
      return this.guardar({ ...actual, ...cambios }, actual, ademas)
    })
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
      titulo: this.de.titulo,
      descripcion: uno ? this.de.nombre(primero) : `${this.de.nombre(primero)} y ${registros.length - 1} más`,
      ...(uno && { registro: primero.idUuid }),
      ...parte,
    })
  }
}

/** Several changes as one, for an operation that writes records of several kinds. */
export const unirPartes = (partes: readonly Parte[]): ParteOperacion => ({
  enEquipo: tx => {
    for (const parte of partes) if (parte) parte.enEquipo(tx)
  },
  filas: partes.flatMap(parte => (parte ? parte.filas : [])),
})
