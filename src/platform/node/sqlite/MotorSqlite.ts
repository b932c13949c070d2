import fs from 'node:fs'
import path from 'node:path'
import Sqlite, { type Database, type Statement } from 'better-sqlite3'
import {
  type CopiaBase,
  ErrorBaseDanada,
  ErrorBaseNueva,
  ErrorFaltanPasos,
  type EsquemaSqlite,
  FILAS_POR_LOTE,
  type FilaSql,
  type Punto,
  type Recuperacion,
  type RespuestaSentencia,
  type ResultadoCopia,
  type Sentencia,
  type ValorSql,
} from '#platform/BaseSqlite'
import { esDano, fallaDisco } from '../fallaDisco'
import { acompanantes, borrarBase } from './archivosBase'
import { type Copiar, CopiasBases } from './CopiasBases'
import { copiarBase } from './copiarBase'
import { DiarioWal } from './DiarioWal'
import { conEmpacado } from './empacado'
import { leerTrasDano } from './leerTrasDano'
import { rescatarBase } from './rescatarBase'
import { versionDe, versionGuardada } from './versionGuardada'

const sentenciasGuardadas = 300
/** A page that is loaded again comes back within this time, also on a slow machine. */
const msParaVolver = 15_000
/** After so long without a write the log goes into the file: what lies there has copies, and the log is as short as can be. */
const msDeCalma = 3000

interface Conexion {
  archivo: string
  /** What the disk calls the file: another one may have taken its name. */
  nodo: number
  db: Database
  conDiario: boolean
  sentencias: Map<string, Statement>
  /** Its page has left: it ends soon, or belongs to the next one. */
  porCerrar?: NodeJS.Timeout
  /** Something stands in the write-ahead log. */
  porPasar?: NodeJS.Timeout
}

/**
 * The database files of one folder, through better-sqlite3. Every call runs to its end at once, so a
 * transaction can't be interrupted; the host runs this in a thread of its own.
 */
export class MotorSqlite {
  private conexiones = new Map<number, Conexion>()
  private siguiente = 1
  /** Away from the files, so that what happens to one folder doesn't happen to both. */
  private copiasBases: CopiasBases
  /** Something in an open file couldn't be read. */
  alDanarse: (archivo: string) => void = () => {}

  /** `durable: false` skips waiting for the disk, which only tests may do. `dias`: for so many there are copies. */
  constructor(
    private carpeta: string,
    private opciones: { durable: boolean; dias?: number } = { durable: true },
  ) {
    fs.mkdirSync(carpeta, { recursive: true, mode: 0o700 })
    this.copiasBases = new CopiasBases(`${carpeta}-copias`, opciones.dias)
  }

  abrir(archivo: string, esquema: EsquemaSqlite): number {
    try {
      const id = this.abrirAhora(archivo, esquema)
      this.copiasBases.anotar(archivo)
      return id
    } catch (error) {
      if (esDano(error)) throw new ErrorBaseDanada('Los datos de esta tienda están dañados.')
      throw fallaDisco(error)
    }
  }

  private abrirAhora(archivo: string, esquema: EsquemaSqlite): number {
    const abierta = this.retomar(archivo, esquema.version)
    if (abierta) return abierta
    const ruta = this.ruta(archivo)
    if (tamano(ruta) > 0) {
      if (!esquema.renovable && DiarioWal.leer(ruta)?.danado)
        throw new ErrorBaseDanada('Lo último que se guardó en esta tienda está dañado.')
      this.revisarVersion(ruta, esquema.version)
    } else {
      this.copiasBases.terminarMudanza(archivo)
      if (this.copiasBases.conoce(archivo))
        throw new ErrorBaseDanada('Los datos de esta tienda ya no están en este equipo.')
      if (!esquema.crear && tamano(ruta) === 0) throw new ErrorFaltanPasos('La base de datos es nueva')
    }
    const db = conEmpacado(new Sqlite(ruta))
    try {
      const esperar = this.opciones.durable && !esquema.renovable
      db.pragma(`synchronous = ${esperar ? 'FULL' : 'OFF'}`)
      const conDiario = db.pragma('journal_mode = WAL', { simple: true }) === 'wal' && !esquema.renovable
      db.pragma('fullfsync = ON')
      db.pragma('foreign_keys = OFF')
      const conexion: Conexion = { archivo, nodo: nodoDe(ruta), db, conDiario, sentencias: new Map() }
      this.prepararEsquema(conexion, esquema)
      if (this.opciones.durable && esquema.renovable) db.pragma('synchronous = NORMAL')
      const id = this.siguiente++
      this.conexiones.set(id, conexion)
      return id
    } catch (error) {
      db.close()
      throw error
    }
  }

  consultar(id: number, sql: string, args: readonly ValorSql[] = []): FilaSql[] {
    return this.ejecutar(id, sql, args).filas
  }

  /** The same rows one by one; until the last has been taken, nothing else may use this database. */
  *iterar(id: number, sql: string, args: readonly ValorSql[] = []): Iterable<FilaSql> {
    const conexion = this.conexion(id)
    try {
      const sentencia = preparar(conexion, sql)
      if (sentencia.reader) yield* sentencia.iterate(...enlazar(args)) as Iterable<FilaSql>
      else yield* this.consultar(id, sql, args)
    } catch (error) {
      throw this.falla(conexion, error)
    }
  }

  /** The same through a connection of its own, which sees what has been saved until now and keeps nobody from saving. */
  *iterarAparte(archivo: string, sql: string, args: readonly ValorSql[] = []): Iterable<FilaSql> {
    const db = conEmpacado(new Sqlite(this.ruta(archivo), { readonly: true, fileMustExist: true }))
    try {
      yield* db.prepare(sql).iterate(...enlazar(args)) as Iterable<FilaSql>
    } catch (error) {
      throw fallaDisco(error)
    } finally {
      db.close()
    }
  }

  /** The next rows of a walk through a long table, past what is damaged. */
  *lote(id: number, sql: string, desde: ValorSql, args: readonly ValorSql[] = []): Iterable<FilaSql> {
    const conexion = this.conexion(id)
    const sentencia = preparar(conexion, `${sql} LIMIT ?`)
    const leer = (clave: ValorSql, cuantas: number) =>
      sentencia.iterate(...enlazar([clave, ...args, cuantas])) as Iterable<FilaSql>
    yield* leerTrasDano(leer, desde, FILAS_POR_LOTE, () => this.alDanarse(conexion.archivo))
  }

  ejecutar(id: number, sql: string, args: readonly ValorSql[] = []): RespuestaSentencia {
    const conexion = this.conexion(id)
    try {
      const respuesta = correr(conexion, { sql, args })
      if (respuesta.cambios) this.pasarEnCalma(conexion)
      if (!conexion.db.inTransaction) return respuesta
    } catch (error) {
      throw this.falla(conexion, error)
    }
    conexion.db.exec('ROLLBACK')
    throw new Error('Una transacción se pide entera, con "transaccion"')
  }

  transaccion(id: number, pasos: readonly (Sentencia | Punto)[]): RespuestaSentencia[] {
    const conexion = this.conexion(id)
    this.pasarEnCalma(conexion)
    try {
      return conexion.db
        .transaction(() =>
          pasos.map(paso => ('punto' in paso ? punto(conexion, paso) : correr(conexion, paso))),
        )
        .immediate()
    } catch (error) {
      throw this.falla(conexion, error, true)
    }
  }

  cerrar(id: number): void {
    const conexion = this.conexiones.get(id)
    clearTimeout(conexion?.porCerrar)
    clearTimeout(conexion?.porPasar)
    conexion?.db.close()
    this.conexiones.delete(id)
  }

  /**
   * For a page that has left. Closing a file and opening it again makes a slow disk write ten times, one after the other,
   * so it stays open for the page that may follow at once.
   */
  soltar(id: number): void {
    const conexion = this.conexiones.get(id)
    if (conexion) conexion.porCerrar ??= setTimeout(() => this.cerrar(id), msParaVolver).unref()
  }

  private retomar(archivo: string, version: number): number | undefined {
    for (const [id, conexion] of this.sueltas(archivo)) {
      if (nodoDe(this.ruta(archivo)) === conexion.nodo && versionDe(conexion.db) === version) {
        clearTimeout(conexion.porCerrar)
        conexion.porCerrar = undefined
        return id
      }
      this.cerrar(id)
    }
    return undefined
  }

  private sueltas = (archivo: string) =>
    [...this.conexiones].filter(([, conexion]) => conexion.archivo === archivo && conexion.porCerrar)

  cerrarTodo(): void {
    for (const id of [...this.conexiones.keys()]) this.cerrar(id)
  }

  /** Names that begin with "_" are the program's own files, which this list leaves out. */
  listar(): { archivo: string; bytes: number }[] {
    return fs
      .readdirSync(this.carpeta, { withFileTypes: true })
      .filter(e => e.isFile() && !e.name.startsWith('_') && !acompanantes.some(fin => e.name.endsWith(fin)))
      .map(e => ({ archivo: e.name, bytes: tamano(path.join(this.carpeta, e.name)) }))
      .sort((a, b) => (a.archivo < b.archivo ? -1 : 1))
  }

  mover(origen: string, destino: string): boolean {
    const [de, a] = [this.rutaCerrada(origen), this.rutaCerrada(destino)]
    // Where data are missing that were there, they are looked for first.
    if (tamano(de) === 0 || tamano(a) > 0 || this.copiasBases.conoce(destino)) return false
    aUnArchivo(de)
    borrarBase(a)
    this.copiasBases.mudar(origen, destino, () => fs.renameSync(de, a))
    return true
  }

  /**
   * With its copies, and what was written of it when the power went out. The copies go first: where they are left alone, the file
   * counts as lost.
   */
  borrar(archivo: string): void {
    const ruta = this.rutaCerrada(archivo)
    this.copiasBases.olvidar(archivo)
    for (const una of [ruta, `${ruta}.tmp`]) borrarBase(una)
  }

  copias(archivo: string): CopiaBase[] {
    return this.copiasBases.listar(archivo)
  }

  async copiar(archivo: string, copiar: Copiar = copiarBase): Promise<ResultadoCopia> {
    try {
      return await this.copiasBases.copiar(archivo, this.ruta(archivo), copiar)
    } catch (error) {
      throw fallaDisco(error)
    }
  }

  async duplicar(origen: string, destino: string): Promise<void> {
    try {
      if (await copiarBase(this.ruta(origen), this.rutaCerrada(destino))) return
    } catch (error) {
      throw fallaDisco(error)
    }
    throw new ErrorBaseDanada('Una parte de los datos de esta tienda está dañada.')
  }

  reemplazar(origen: string, destino: string): void {
    const [de, a] = [this.rutaCerrada(origen), this.rutaCerrada(destino)]
    if (tamano(de) === 0) throw new Error(`Falta ${origen}: nada ocupa el lugar de ${destino}`)
    aUnArchivo(de)
    if (tamano(a) > 0) aUnArchivo(a)
    this.copiasBases.anotar(destino)
    this.copiasBases.apartar(destino, a)
    fs.renameSync(de, a)
    this.copiasBases.olvidar(origen)
  }

  recuperar(archivo: string): Recuperacion {
    const ruta = this.rutaCerrada(archivo)
    const [copia] = this.copiasBases.listar(archivo)
    const nueva = `${ruta}.tmp`
    borrarBase(nueva)
    try {
      const ultimoDudoso = DiarioWal.leer(ruta)?.sanar() === false
      const filas = rescatarBase(ruta, copia?.ruta, nueva)
      this.copiasBases.anotar(archivo)
      this.copiasBases.apartar(archivo, ruta)
      if (fs.existsSync(nueva)) fs.renameSync(nueva, ruta)
      // Nothing is left of it: what opens next is new, and the user knows.
      else {
        fs.rmSync(ruta, { force: true })
        this.copiasBases.olvidar(archivo)
      }
      return { ...filas, copia, ...(ultimoDudoso && { ultimoDudoso }) }
    } catch (error) {
      throw fallaDisco(error)
    } finally {
      borrarBase(nueva)
    }
  }

  private pasarEnCalma(conexion: Conexion) {
    if (!conexion.conDiario) return
    clearTimeout(conexion.porPasar)
    conexion.porPasar = setTimeout(() => this.pasarDiario(conexion), msDeCalma)
    // On a phone this engine runs in the browser, whose timers keep nothing alive.
    conexion.porPasar.unref?.()
  }

  private pasarDiario(conexion: Conexion) {
    const { db } = conexion
    let pasado = false
    try {
      // Nobody waits for whoever is reading a long report.
      db.pragma('busy_timeout = 0')
      try {
        pasado = Number(db.pragma('wal_checkpoint(TRUNCATE)', { simple: true })) === 0
      } finally {
        db.pragma('busy_timeout = 5000')
      }
    } catch (error) {
      if (esDano(error)) return this.alDanarse(conexion.archivo)
    }
    if (!pasado) this.pasarEnCalma(conexion)
  }

  private falla({ archivo }: Conexion, error: unknown, alGuardar = false): unknown {
    if (!esDano(error)) return fallaDisco(error)
    this.alDanarse(archivo)
    return alGuardar
      ? new ErrorBaseDanada('No se guardó: una parte de los datos de esta tienda está dañada.')
      : fallaDisco(error)
  }

  private conexion(id: number): Conexion {
    const conexion = this.conexiones.get(id)
    if (!conexion) throw new Error('La base de datos está cerrada')
    return conexion
  }

  private ruta(archivo: string): string {
    const valido = /^\w[\w.-]{0,150}$/.test(archivo) && !acompanantes.some(fin => archivo.endsWith(fin))
    if (!valido) throw new Error(`Nombre de base de datos no permitido: ${archivo}`)
    return path.join(this.carpeta, archivo)
  }

  private rutaCerrada(archivo: string): string {
    const ruta = this.ruta(archivo)
    for (const [id] of this.sueltas(archivo)) this.cerrar(id)
    if ([...this.conexiones.values()].some(c => c.archivo === archivo))
      throw new Error(`La base de datos ${archivo} está abierta`)
    return ruta
  }

  /** Through a connection that can't write, so that a newer file stays as it is, byte for byte. */
  private revisarVersion(ruta: string, version: number) {
    if (versionGuardada(ruta) > version)
      throw new ErrorBaseNueva('Estos datos son de una versión más nueva de Tiendora. Actualiza el programa.')
  }

  private prepararEsquema(conexion: Conexion, esquema: EsquemaSqlite) {
    const { db } = conexion
    db.transaction(() => {
      const actual = versionDe(db)
      if (actual === esquema.version) return
      if (actual === 0 && this.copiasBases.conoce(conexion.archivo))
        throw new ErrorBaseDanada('Los datos de esta tienda ya no están en su archivo.')
      const { crear, pasos = {} } = esquema
      if (!crear) throw new ErrorFaltanPasos('La base de datos es de una versión anterior')
      if (actual === 0) for (const s of crear) correr(conexion, s)
      else
        for (let v = actual + 1; v <= esquema.version; v++)
          for (const s of pasos[v] ?? []) correr(conexion, s)
      db.pragma(`user_version = ${Math.trunc(esquema.version)}`)
    }).immediate()
  }
}

function punto(conexion: Conexion, { punto: sentencias }: Punto): RespuestaSentencia {
  const suma: RespuestaSentencia = { cambios: 0, ultimoId: 0, filas: [] }
  try {
    // Inside an open transaction this is a savepoint.
    conexion.db.transaction(() => {
      for (const sentencia of sentencias) {
        const { cambios, ultimoId, filas } = correr(conexion, sentencia)
        suma.cambios += cambios
        suma.ultimoId = ultimoId || suma.ultimoId
        suma.filas.push(...filas)
      }
    })()
    return suma
  } catch (error) {
    // A full disk and the like end the whole transaction, not only the savepoint.
    if (!conexion.db.inTransaction) throw error
    return {
      cambios: 0,
      ultimoId: 0,
      filas: [],
      error: (fallaDisco(error) as Error).message,
    }
  }
}

function correr(conexion: Conexion, { sql, args = [], si, exigirCambio }: Sentencia): RespuestaSentencia {
  if (si && !preparar(conexion, si.sql).get(...enlazar(si.args)))
    return { cambios: 0, ultimoId: 0, filas: [] }
  const sentencia = preparar(conexion, sql)
  const respuesta: RespuestaSentencia = { cambios: 0, ultimoId: 0, filas: [] }
  if (sentencia.reader) {
    respuesta.filas = sentencia.all(...enlazar(args)) as FilaSql[]
    if (!sentencia.readonly) {
      const hecho = preparar(conexion, 'SELECT changes() cambios, last_insert_rowid() ultimoId').get()
      Object.assign(respuesta, hecho)
    }
  } else {
    const hecho = sentencia.run(...enlazar(args))
    respuesta.cambios = hecho.changes
    respuesta.ultimoId = Number(hecho.lastInsertRowid)
  }
  if (exigirCambio && respuesta.cambios === 0) throw new Error(exigirCambio)
  return respuesta
}

/** Whole numbers are bound as integers: as floating point, a text column would store "5.0". */
const enlazar = (args: readonly ValorSql[] = []) =>
  args.map(valor => (Number.isSafeInteger(valor) ? BigInt(valor as number) : valor))

function preparar({ db, sentencias }: Conexion, sql: string): Statement {
  let sentencia = sentencias.get(sql)
  if (sentencia) return sentencia
  // These two would reach files outside the folder.
  const inicio = sql.replace(/^(\s|;|--[^\n]*|\/\*[\s\S]*?\*\/)+/, '')
  if (/^(attach|vacuum[\s\S]*\binto)\b/i.test(inicio)) throw new Error('Sentencia SQL no permitida')
  sentencia = db.prepare(sql)
  if (sentencias.size >= sentenciasGuardadas) sentencias.delete(sentencias.keys().next().value!)
  sentencias.set(sql, sentencia)
  return sentencia
}

/** Back to a single file: what the write-ahead log still holds goes into it. */
function aUnArchivo(ruta: string) {
  const db = new Sqlite(ruta)
  try {
    db.pragma('journal_mode = DELETE')
  } finally {
    db.close()
  }
}

const nodoDe = (ruta: string) => fs.statSync(ruta, { throwIfNoEntry: false })?.ino ?? 0

const tamano = (ruta: string) => fs.statSync(ruta, { throwIfNoEntry: false })?.size ?? 0
