import fs from 'node:fs'
import path from 'node:path'
import Sqlite, { type Database } from 'better-sqlite3'
import { esDano } from '#platform/node/fallaDisco'

/** How a second start finds the one that is running. */
export interface EnUso {
  origen: string
  llave: string
  /** The process, for who has to end it. */
  proceso: number
}

/**
 * One host for each data folder. The system itself lets go of the lock when the process ends, however it ends,
 * so a crash never keeps a shop closed.
 */
export class Candado {
  private archivo: string
  private db?: Database

  constructor(carpeta: string) {
    this.archivo = path.join(carpeta, 'en-uso')
  }

  /** False when another host has it. */
  tomar(): boolean {
    try {
      return this.intentar()
    } catch (error) {
      if (!esDano(error)) throw error
      // Nobody holds a damaged file. It is emptied, not replaced: a host that starts now must find the same one.
      fs.truncateSync(`${this.archivo}.db`)
      return this.intentar()
    }
  }

  private intentar(): boolean {
    const db = new Sqlite(`${this.archivo}.db`, { timeout: 0 })
    try {
      // Also where the disk has no room left for a journal.
      db.pragma('journal_mode = MEMORY')
      db.exec('BEGIN EXCLUSIVE')
      this.db = db
      return true
    } catch (error) {
      db.close()
      if ((error as { code?: string }).code === 'SQLITE_BUSY') return false
      throw error
    }
  }

  soltar() {
    this.db?.close()
  }

  publicar(enUso: EnUso) {
    fs.rmSync(this.archivo, { force: true })
    fs.writeFileSync(this.archivo, JSON.stringify(enUso), { mode: 0o600 })
  }

  leer(): EnUso | undefined {
    try {
      return JSON.parse(fs.readFileSync(this.archivo, 'utf8')) as EnUso
    } catch {
      return undefined
    }
  }
}
