import Sqlite, { type Database } from 'better-sqlite3'

/** Which version of its tables a file has. */
export const versionDe = (db: Database) => db.pragma('user_version', { simple: true }) as number

/** The same of a file that isn't open here. */
export function versionGuardada(ruta: string, readonly = true): number {
  const db = new Sqlite(ruta, { readonly })
  try {
    return versionDe(db)
  } catch (error) {
    // What a power cut left half written is undone first, which takes a connection that may write.
    if (readonly && /^SQLITE_(READONLY|CANTOPEN)/.test((error as { code?: string }).code ?? ''))
      return versionGuardada(ruta, false)
    throw error
  } finally {
    db.close()
  }
}
