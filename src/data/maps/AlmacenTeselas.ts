import type { BaseAbierta, EsquemaSqlite } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { obtener } from '#registry'
import { type Tesela, urlTesela } from './teselas'

declare module '#registry' {
  interface Servicios {
    AlmacenTeselas: AlmacenTeselas
  }
}

const ARCHIVO = '_mapas.db'
const MB = 1024 * 1024
export const MAXIMO_MAPAS = 200 * MB
/** What is fetched ahead leaves room for what somebody looks at. */
const LLENO = 190 * MB
const TRAS_PODAR = 160 * MB
const EN_MEMORIA = 320
/** Whose last look is older gets a new date: not every look is written. */
const MS_DE_USO = 86_400_000
const encabezados = { 'User-Agent': 'Tiendora/1.0 (mx.veltrano.tiendorapv; map-tiles)' }
const limites = { conexion: 15_000, recepcion: 30_000 }

const esquema: EsquemaSqlite = {
  version: 1,
  renovable: true,
  crear: [
    { sql: 'CREATE TABLE tesela (url TEXT PRIMARY KEY, bytes BLOB NOT NULL, usada INTEGER NOT NULL)' },
    { sql: 'CREATE INDEX idx_tesela_usada ON tesela (usada, length(bytes))' },
  ],
  pasos: {},
}

/** The squares that maps are made of: what was seen once is there without a network, for all businesses. */
export class AlmacenTeselas {
  private memoria = new Map<string, Uint8Array>()
  private abierta: Promise<BaseAbierta | undefined> | undefined
  private bytes: number | undefined

  /** Nothing where nobody has it, or can be asked. */
  async leer(tesela: Tesela, cancelar?: AbortSignal): Promise<Uint8Array | undefined> {
    const url = urlTesela(tesela)
    return (await this.guardada(url)) ?? (url ? this.traer(url, cancelar) : undefined)
  }

  async tiene(tesela: Tesela): Promise<boolean> {
    return (await this.guardada(urlTesela(tesela))) !== undefined
  }

  async tamano(): Promise<number> {
    if (this.bytes !== undefined) return this.bytes
    const sql = 'SELECT coalesce(sum(length(bytes)), 0) n FROM tesela'
    const medido = (await (await this.base())?.consultar<{ n: number }>(sql))?.[0]?.n ?? 0
    // Somebody else has measured it meanwhile, and added to it.
    this.bytes ??= medido
    return this.bytes
  }

  async lleno(): Promise<boolean> {
    return (await this.tamano()) >= LLENO
  }

  async vaciar(): Promise<void> {
    this.memoria.clear()
    const base = await this.base()
    await base?.ejecutar('DELETE FROM tesela')
    this.bytes = 0
    await base?.ejecutar('VACUUM').catch(() => {})
  }

  /** It can all be fetched again: a file that can't be read is begun anew. */
  private base(): Promise<BaseAbierta | undefined> {
    const { bases } = plataforma()
    this.abierta ??= bases
      .abrir(ARCHIVO, esquema)
      .catch(async () => {
        await bases.borrar(ARCHIVO)
        return bases.abrir(ARCHIVO, esquema)
      })
      .catch(() => undefined)
    return this.abierta
  }

  private async guardada(url: string): Promise<Uint8Array | undefined> {
    const cerca = this.memoria.get(url)
    if (cerca) {
      this.recordar(url, cerca)
      return cerca
    }
    const base = await this.base()
    const sql = 'SELECT bytes, usada FROM tesela WHERE url = ?'
    const [fila] =
      (await base?.consultar<{ bytes: Uint8Array; usada: number }>(sql, [url]).catch(() => [])) ?? []
    if (!fila) return undefined
    this.recordar(url, fila.bytes)
    if (Date.now() - fila.usada > MS_DE_USO)
      void base?.ejecutar('UPDATE tesela SET usada = ? WHERE url = ?', [Date.now(), url]).catch(() => {})
    return fila.bytes
  }

  private async traer(url: string, cancelar?: AbortSignal): Promise<Uint8Array | undefined> {
    const respuesta = await plataforma().http.pedir({ metodo: 'GET', url, encabezados, limites, cancelar })
    const { estado, cuerpo } = respuesta
    // The page of a hotel's network is no street.
    if (estado !== 200 || !cuerpo.length || !/^image\//.test(respuesta.encabezados['content-type'] ?? ''))
      return undefined
    this.recordar(url, cuerpo)
    await this.guardar(url, cuerpo).catch(() => {})
    return cuerpo
  }

  private async guardar(url: string, bytes: Uint8Array) {
    const base = await this.base()
    await this.tamano()
    await base?.ejecutar('INSERT OR REPLACE INTO tesela VALUES (?, ?, ?)', [url, bytes, Date.now()])
    // A map asks for twenty at once: what the others have added since counts, too.
    if (this.bytes !== undefined) this.bytes += bytes.length
    if ((await this.tamano()) > MAXIMO_MAPAS) await this.podar(base)
  }

  /** What nobody has looked at for longest goes. */
  private async podar(base: BaseAbierta | undefined) {
    await base?.ejecutar(
      `DELETE FROM tesela WHERE url IN (SELECT url FROM
        (SELECT url, sum(length(bytes)) OVER (ORDER BY usada DESC, url) suma FROM tesela) WHERE suma > ?)`,
      [TRAS_PODAR],
    )
    this.bytes = undefined
  }

  private recordar(url: string, bytes: Uint8Array) {
    this.memoria.delete(url)
    this.memoria.set(url, bytes)
    for (const vieja of this.memoria.keys()) {
      if (this.memoria.size <= EN_MEMORIA) break
      this.memoria.delete(vieja)
    }
  }
}

export const almacenTeselas = (): AlmacenTeselas => obtener('AlmacenTeselas', () => new AlmacenTeselas())
