import { makeObservable, observableRef, runInAction } from 'mobx'
import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { enTurno } from '#data/database/enTurno'
import { esUnico, uuidONulo } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { leerTexto, textoONulo } from '#data/database/valores'
import { alCambiarTabla, type Cambios, type CambiosTabla } from '#data/sync/Cambios'
import type { Registro } from '#data/sync/Coleccion'
import { cambioDeFila } from '#data/sync/filasPendientes'
import type { TablaNube } from '#data/sync/tablas'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { leerEntrada } from './leerEntrada'
import { MitadAparte } from './MitadAparte'
import {
  ErrorRegistroBorrado,
  type Json,
  type OpcionesRegistros,
  type ParteOperacion,
  Registros,
  unirPartes,
} from './Registros'

interface OpcionesNube<T> extends OpcionesRegistros<T> {
  /** The table of the cloud. */
  tabla: TablaNube
  /** Whether a row is one of these, where the table holds other things too … */
  es?: (campos: Json) => boolean
  /** … and the same as a condition in SQL, so that the others aren't even read. */
  donde?: string
  /** One of `indices.ts`, which has just these: in the order of `clave`, those after `desde`. */
  indice?: { readonly nombre: string; readonly clave: string; readonly desde: string }
  /** Lines of a record that change one by one, and may be thousands: each goes up by itself. */
  solas?: true
  /**
   * What the keys of the entries begin with that hold what the table has no column for: "crm.hoja". The columns that stand
   * there are those in `enEntrada({ … })`.
   */
  aparte?: string
  /** A few among thousands that people look at first: they are known before the others, see `adelantados`. */
  antes?: { readonly indice: string; readonly donde: string }
  /** Columns of long texts that no list shows: of a record that somebody opens `completar` reads them. */
  aPedido?: readonly string[]
}

const POR_VEZ = 500
/** More than these take as long as all. */
const PRIMEROS = 2000

/**
 * All records of one table of the cloud, whoever made them. What is saved here goes up when it can; only the columns
 * that changed do.
 *
 *     const proveedores = new RegistrosNube<Proveedor>({ tabla: 'proveedores', tipo: 'proveedor', nombre, ...describir(COLUMNAS) })
 */
export class RegistrosNube<T extends Registro> extends Registros<T> {
  private readonly mitad: MitadAparte | undefined
  /** Those that are here without what is `aPedido`. */
  private readonly incompletos = new Set<string>()
  /** While all are being read: those that are `antes`, as they stand now. */
  adelantados: readonly T[] | undefined
  private adelanto: Promise<void> | undefined
  private adelantoViejo = false

  constructor(private readonly nube: OpcionesNube<T>) {
    super(nube)
    this.mitad = nube.aparte ? new MitadAparte(nube.aparte, nube.camposAparte ?? {}) : undefined
    this.seguir('sync_hecho', cambios => this.alCambiarFilas(cambios))
    makeObservable(this, { adelantados: observableRef })
    if (nube.antes)
      this.soltar.push(alCambiarTabla('sync_hecho', () => void (this.adelantados && this.adelantar())))
  }

  /** Those of them that were here, and that somebody has deleted since. */
  async retirados(uuids: readonly string[]): Promise<ReadonlySet<string>> {
    const sql = `SELECT id FROM sync_hecho
      WHERE tabla = ? AND borradoEn IS NOT NULL AND id IN (SELECT value FROM json_each(?))`
    const filas = await baseLocalAbierta()?.consultar<{ id: string }>(sql, [
      this.nube.tabla,
      JSON.stringify(uuids),
    ])
    return new Set(filas?.map(({ id }) => id))
  }

  override cambio(registro: T, visto?: T): ParteOperacion | undefined {
    const { escribir, nombre } = this.nube
    const id = registro.idUuid
    const actual = this.porUuid(id)
    if (!actual && visto) throw new ErrorRegistroBorrado(nombre(visto))
    const base = visto ?? actual
    const { mitad } = this
    if (!mitad) return this.cambioDeFila(id, actual, base && escribir(base), escribir(registro))
    const [antes, ahora] = [base ?? this.hacer(id, {}), registro].map(uno => mitad.repartir(escribir(uno)))
    const partes = [
      this.cambioDeFila(id, actual, base && antes!.fila, ahora!.fila),
      mitad.cambio(id, antes!.aparte, ahora!.aparte),
    ]
    return partes.some(parte => parte) ? unirPartes(partes) : undefined
  }

  private cambioDeFila(id: string, actual: T | undefined, antes: Json | undefined, ahora: Json) {
    const { tabla, solas } = this.nube
    const [fila] = antes
      ? cambioDeFila({ tabla, id }, antes, ahora)
      : [
          esUnico(id)
            ? { tabla, id, campos: ahora, nueva: true as const }
            : // It may be there, deleted.
              { tabla, id, campos: { ...ahora, borrado_en: null } },
        ]
    if (!fila) return undefined
    const { campos } = fila
    if (solas) fila.sola = true
    return {
      // A row that is there already follows by itself.
      enEquipo: (tx: Cambios) => {
        if (!actual)
          tx.guardar('sync_hecho', {
            tabla,
            id,
            json: JSON.stringify({ ...campos, id }),
            idSucursal: textoONulo(campos.id_sucursal),
            updatedAt: isoLocal(),
          })
      },
      filas: [fila],
    }
  }

  override baja(registros: readonly T[]): ParteOperacion {
    const borrado_en = isoUtc()
    const { tabla, solas } = this.nube
    return {
      enEquipo: () => {},
      filas: [
        ...registros.map(({ idUuid }) => ({
          tabla,
          id: idUuid,
          campos: { borrado_en },
          ...(solas && { sola: solas }),
        })),
        ...(this.mitad?.baja(
          registros.map(({ idUuid }) => idUuid),
          borrado_en,
        ) ?? []),
      ],
    }
  }

  /**
   * For the operation of somebody who works on it: it stays, also where somebody else deletes it before he hears of that. Nothing
   * where it is gone already.
   */
  conservar(id: string): ParteOperacion | undefined {
    if (!this.porUuid(id)) return undefined
    const fila = { tabla: this.nube.tabla, id, campos: { borrado_en: null } }
    return { enEquipo: () => {}, filas: [fila, ...(this.mitad?.baja([id], null) ?? [])] }
  }

  protected override vaciar() {
    super.vaciar()
    this.adelantados = undefined
  }

  protected override alPublicar() {
    super.alPublicar()
    this.adelantados = undefined
  }

  /** One at a time: what changes while they are being read is read once more after it. */
  private adelantar(): Promise<void> {
    this.adelantoViejo = true
    this.adelanto ??= this.leerAdelantados()
      .catch(() => {})
      .finally(() => {
        this.adelanto = undefined
      })
    return this.adelanto
  }

  private async leerAdelantados() {
    while (this.adelantoViejo) {
      this.adelantoViejo = false
      await this.leerPrimeros()
    }
  }

  private async leerPrimeros() {
    const { tabla, antes } = this.nube
    const base = baseLocalAbierta()
    if (!antes || !base || this.leida) return
    const filas = await base.consultar(
      `SELECT id, ${this.texto} FROM sync_hecho INDEXED BY ${antes.indice}
       WHERE tabla = '${tabla}' AND ${antes.donde} AND borradoEn IS NULL ORDER BY id LIMIT ${PRIMEROS + 1}`,
    )
    const ids = filas.map(({ id }) => leerTexto(id))
    const caben = ids.length <= PRIMEROS
    const mitad = caben ? await this.mitad?.soloDe(base, ids) : undefined
    // By now all may be there, or another business.
    if (this.leida || base !== baseLocalAbierta()) return
    const leidos = caben ? filas.flatMap(fila => this.leerFila(fila, mitad) ?? []) : undefined
    runInAction(() => {
      this.adelantados = leidos
    })
  }

  private get texto(): string {
    const sinTextos = this.nube.aPedido?.map(columna => `'$.${columna}'`).join()
    return sinTextos ? `iif(json_valid(json), json_remove(json, ${sinTextos}), json) json` : 'json'
  }

  protected async *leerFilas(base: BaseAbierta) {
    const { tabla, donde = 'true', indice, aPedido } = this.nube
    // Whatever can't be read here is missed by nobody once all are there.
    await this.adelantar()
    if (this.mitad) yield* this.mitad.leer(base)
    const { clave, desde } = indice ?? { clave: 'id', desde: '' }
    const sql = `SELECT ${clave} clave, id, ${this.texto} FROM sync_hecho ${indice ? `INDEXED BY ${indice.nombre}` : ''}
      WHERE tabla = '${tabla}' AND ${clave} > ? AND borradoEn IS NULL AND ${donde} ORDER BY ${clave}`
    for await (const filas of base.recorrer(sql, desde))
      yield () => {
        const leidos = filas.flatMap(fila => this.leerFila(fila) ?? [])
        if (aPedido) for (const { idUuid } of leidos) this.incompletos.add(idUuid)
        return leidos
      }
  }

  /** Whether it lacks the texts that are only read when it is opened. */
  estaCompleto(uuid: string): boolean {
    void this.conocidas
    return !this.incompletos.has(uuid)
  }

  /** These records with all their texts. */
  async completar(registros: readonly T[]): Promise<T[]> {
    await this.carga
    const faltan = registros.map(({ idUuid }) => idUuid).filter(uuid => this.incompletos.has(uuid))
    for (let i = 0; i < faltan.length; i += POR_VEZ)
      // A change must not be undone by what was read before it.
      await enTurno(async () => {
        const filas = await exigirBase().consultar(
          `SELECT id, json FROM sync_hecho WHERE tabla = '${this.nube.tabla}' AND borradoEn IS NULL
           AND id IN (SELECT value FROM json_each(?))`,
          [JSON.stringify(faltan.slice(i, i + POR_VEZ))],
        )
        this.ponerEnteros(filas.flatMap(fila => this.leerFila(fila) ?? []))
      })
    return registros.map(registro => this.porUuid(registro.idUuid) ?? registro)
  }

  private ponerEnteros(registros: readonly T[]) {
    for (const { idUuid } of registros) this.incompletos.delete(idUuid)
    this.poner(registros)
  }

  private leerFila({ id, json }: FilaSql, mitad = this.mitad): T | undefined {
    const idUuid = uuidONulo(id) ?? leerTexto(id)
    const { es, tabla } = this.nube
    const fila = leerDocumento(tabla, id, json)
    const campos = fila && tabla === 'configuracion' ? leerEntrada(fila) : fila
    if (!campos || !(es?.(campos) ?? true)) return undefined
    return this.hacer(idUuid, mitad?.completar(idUuid, campos) ?? campos)
  }

  private alCambiarFilas(cambios: CambiosTabla) {
    this.alCambiarMitad(cambios)
    const { guardadas, borradas } = cambios
    const suyas = (filas: readonly FilaSql[]) => filas.filter(fila => fila.tabla === this.nube.tabla)
    const registros: T[] = []
    const muertas = suyas(borradas)
    for (const fila of suyas(guardadas)) {
      const registro = fila.borradoEn ? undefined : this.leerFila(fila)
      if (registro) registros.push(registro)
      else muertas.push(fila)
    }
    this.quitar(muertas.map(fila => leerTexto(fila.id)))
    this.ponerEnteros(registros)
  }

  private alCambiarMitad(cambios: CambiosTabla) {
    const { mitad } = this
    if (!mitad) return
    const conocidos = mitad.anotar(cambios).flatMap(id => this.porUuid(id) ?? [])
    this.poner(
      conocidos.map(uno => mitad.renovar(uno, this.hacer(uno.idUuid, mitad.completar(uno.idUuid, {})))),
    )
  }
}
