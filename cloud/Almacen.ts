/*
 * Wraps one SQLite connection in a few general methods that take SQL and its values; the queries
 * themselves belong to the callers. Creating an instance opens the database, makes the tables that
 * are not there yet and reads the signing secret, in this order. Reads and writes through these
 * methods share one store of prepared statements, and `junto` binds several of them into one
 * transaction. All calls are synchronous.
 */
import { randomBytes } from 'node:crypto'
import Database from 'better-sqlite3'
import { type Caracter, leerCaracter } from './temple'

/**
 * Runs at each start, but `IF NOT EXISTS` leaves a table as it is, so a column added here does not
 * reach a file made earlier. No foreign keys are declared: whoever deletes a business must clear
 * its rows elsewhere too. `filas` keeps one row for each key, and its index gives the changes of
 * one table in order of version, with the id settling ties.
 */
const esquema = `
CREATE TABLE IF NOT EXISTS ajustes (clave TEXT PRIMARY KEY, valor TEXT NOT NULL) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS cuentas (
  id TEXT PRIMARY KEY, correo TEXT NOT NULL UNIQUE COLLATE NOCASE, nombre TEXT NOT NULL,
  clave TEXT, pin TEXT, confirmada INTEGER NOT NULL DEFAULT 0, intentos_pin INTEGER NOT NULL DEFAULT 0,
  pin_bloqueado_hasta INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS negocios (
  id TEXT PRIMARY KEY, nombre TEXT NOT NULL, tipo TEXT NOT NULL DEFAULT '', version INTEGER NOT NULL DEFAULT 0,
  borrar_en TEXT, sin_nube INTEGER NOT NULL DEFAULT 0
) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS personal (
  id_negocio TEXT NOT NULL, id_cuenta TEXT NOT NULL, rol TEXT NOT NULL, permisos TEXT, creado_en TEXT NOT NULL,
  PRIMARY KEY (id_negocio, id_cuenta)
) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS personal_sucursales (
  id_negocio TEXT NOT NULL, id_cuenta TEXT NOT NULL, id_sucursal TEXT NOT NULL,
  PRIMARY KEY (id_negocio, id_cuenta, id_sucursal)
) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS sesiones (
  familia TEXT PRIMARY KEY, id_cuenta TEXT NOT NULL, id_negocio TEXT NOT NULL, refresh TEXT NOT NULL,
  refresh_anterior TEXT, metodo TEXT NOT NULL, id_dispositivo TEXT, nombre_equipo TEXT, origen TEXT NOT NULL,
  ip TEXT NOT NULL, iniciada_en INTEGER NOT NULL, actividad INTEGER NOT NULL
) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS filas (
  id_negocio TEXT NOT NULL, tabla TEXT NOT NULL, id TEXT NOT NULL, version INTEGER NOT NULL, json TEXT NOT NULL,
  PRIMARY KEY (id_negocio, tabla, id)
) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS filas_por_version ON filas (id_negocio, tabla, version, id);
CREATE TABLE IF NOT EXISTS medios (
  token TEXT PRIMARY KEY, id_negocio TEXT NOT NULL, tipo TEXT NOT NULL, contenido BLOB NOT NULL
) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS aceptados (
  id_cuenta TEXT NOT NULL, documento TEXT NOT NULL, fecha TEXT NOT NULL, PRIMARY KEY (id_cuenta, documento)
) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS facturacion (id_negocio TEXT PRIMARY KEY, json TEXT NOT NULL) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS facturas (
  uuid TEXT PRIMARY KEY, id_negocio TEXT NOT NULL, id_venta TEXT NOT NULL, estado TEXT NOT NULL, xml TEXT NOT NULL
);
CREATE TABLE IF NOT EXISTS terminales (id_negocio TEXT PRIMARY KEY, json TEXT NOT NULL) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS cobros (id INTEGER PRIMARY KEY, id_negocio TEXT NOT NULL, json TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS envios (id INTEGER PRIMARY KEY, id_negocio TEXT NOT NULL, json TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS operaciones (
  id_negocio TEXT NOT NULL, clave TEXT NOT NULL, pedido TEXT NOT NULL, respuesta TEXT NOT NULL,
  PRIMARY KEY (id_negocio, clave)
) WITHOUT ROWID;
`

type Valor = string | number | null | Uint8Array

/** Everything that the stand-in keeps, in one SQLite file. */
export class Almacen {
  private base: Database.Database
  /**
   * The key is the exact SQL text and nothing is ever dropped, so values belong in `?`; written
   * into the text, each new value would leave another statement here.
   */
  private hechas = new Map<string, Database.Statement>()
  /** Signs this cloud's tokens. */
  readonly secreto: string

  constructor(
    archivo = ':memory:',
    readonly caracter: Caracter = leerCaracter(),
  ) {
    this.base = new Database(archivo)
    this.base.pragma('journal_mode = WAL')
    this.base.exec(esquema)
    // The first start stores 32 random bytes as 64 hex digits. A later start on the same file
    // draws new ones, but `OR IGNORE` keeps the old row, so tokens signed before can still be
    // checked.
    this.hacer("INSERT OR IGNORE INTO ajustes VALUES ('secreto', ?)", randomBytes(32).toString('hex'))
    this.secreto = this.una<{ valor: string }>("SELECT valor FROM ajustes WHERE clave = 'secreto'")!.valor
  }

  todas<F>(sql: string, ...valores: Valor[]): F[] {
    return this.preparar(sql).all(...valores) as F[]
  }

  /**
   * Gives undefined when no row fits. `F` is only the caller's word for the shape; nothing checks
   * it when the program runs.
   */
  una<F>(sql: string, ...valores: Valor[]): F | undefined {
    return this.preparar(sql).get(...valores) as F | undefined
  }

  /** How many rows changed. */
  hacer(sql: string, ...valores: Valor[]): number {
    return this.preparar(sql).run(...valores).changes
  }

  /**
   * An error in `pasos` undoes all its changes and reaches the caller. The commit comes as soon as
   * `pasos` returns, so it must not leave work for later in a promise.
   */
  junto<T>(pasos: () => T): T {
    return this.base.transaction(pasos)()
  }

  cerrar() {
    this.base.close()
  }

  private preparar(sql: string) {
    const hecha = this.hechas.get(sql) ?? this.base.prepare(sql)
    this.hechas.set(sql, hecha)
    return hecha
  }
}
