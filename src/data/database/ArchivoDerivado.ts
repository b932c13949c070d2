import { makeObservable, observable, reaction, runInAction, when } from 'mobx'
import {
  type BaseAbierta,
  ErrorBaseDanada,
  type EsquemaSqlite,
  type FilaSql,
  type Sentencia,
} from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { alCambiarTabla, type CambiosTabla } from '../sync/Cambios'
import { hayAlguien } from '../sync/hayAlguien'
import { baseLocalAbierta } from './BaseLocal'
import { nuevoUuid } from './ids'
import { isoLocal } from './tiempo'
import { leerTexto } from './valores'

/** Where records come from: a query up to its WHERE, with at least one condition, and what it calls `clave` and `fecha`. */
interface Fuente {
  readonly sql: string
  readonly clave: string
  /** By what it is read newest first, so that what happened lately needn't wait for the rest. What has none isn't read. */
  readonly fecha?: string
  /** The same query where SQLite must be told by which index the newest are found. */
  readonly sqlPorFecha?: string
}

export interface OpcionesDerivado<F, T extends string> {
  /** Its file, beside that of the business. */
  archivo: (deNegocio: string) => string
  /** What it makes besides its own table of progress. With another version all is made anew. */
  version: number
  crear: readonly string[]
  fuentes: Readonly<Record<T, Fuente>>
  /** Takes records in, also where they are there already. */
  poner: (filas: readonly F[]) => Sentencia[]
  /** Which records a change touches, in which sources. */
  tocados: (
    tabla: string,
    cambios: CambiosTabla,
  ) => readonly (readonly [fuente: T, claves: readonly unknown[]])[]
  /** The tables whose changes are followed, each with a query for the rows that were changed since a moment. */
  tablas: Readonly<Record<string, string>>
  /** What must have been read before anything can be taken in. */
  antes?: () => Promise<unknown> | undefined
  /** What to say where it fails: "la búsqueda de ventas". */
  nombre: string
}

/** So many records are taken in at a time. A sale waits for the lot before it: while somebody works they are small. */
const LOTE = 500
const LOTE_CON_ALGUIEN = 50
const PAUSA_MS = 1500
/** The first filling in a large shop takes longer than anybody waits for an answer. */
const PACIENCIA_MS = 3000
/** Where the time of day itself was changed, it may have gone back that far. */
const HOLGURA_MS = 2 * 3600_000
/** Sorts behind every date: nothing has been read. */
const NADA = '~'
/** Until when it has followed all changes. */
const VISTO = 'visto'
const paciencia = () => new Promise<void>(seguir => setTimeout(seguir, PACIENCIA_MS))

/** How far a source has been read: the last record, and its date where it has one. */
interface Lugar {
  readonly clave: string
  readonly fecha: string
}

const avance = (tabla: string, hasta: string): Sentencia => ({
  sql: 'INSERT OR REPLACE INTO avance (tabla, hasta) VALUES (?, ?)',
  args: [tabla, hasta],
})

/** One of an older version is begun anew. */
function esquemaDe({
  crear,
  version,
}: Pick<OpcionesDerivado<never, never>, 'crear' | 'version'>): EsquemaSqlite {
  const tablas = [...crear, 'CREATE TABLE avance (tabla TEXT PRIMARY KEY, hasta TEXT NOT NULL) WITHOUT ROWID']
  const hacer = tablas.map(sql => ({ sql }))
  const quitar = tablas.flatMap(sql => {
    const [, nombre] = /^CREATE (?:VIRTUAL )?TABLE (\w+)/.exec(sql) ?? []
    return nombre ? { sql: `DROP TABLE IF EXISTS ${nombre}` } : []
  })
  const pasos = Object.fromEntries(
    Array.from({ length: version - 1 }, (_, i) => [i + 2, i + 2 === version ? [...quitar, ...hacer] : []]),
  )
  return { version, renovable: true, crear: hacer, pasos }
}

/**
 * A file beside that of the business with what follows from it, for questions that would take long there. It fills by
 * itself, a little at a time, follows what changes, and is made anew where it is damaged, gone or of another time.
 */
export class ArchivoDerivado<F extends { clave: string }, T extends string = string> {
  private base: Promise<BaseAbierta> | undefined
  private de: BaseAbierta | undefined
  private porPoner = new Map<T, Set<string>>()
  private reloj: ReturnType<typeof setTimeout> | undefined
  private comienzo: ReturnType<typeof setTimeout> | undefined
  private completo: Promise<void> | undefined
  /** What was changed while nobody followed is known: from now on `VISTO` may go on. */
  private alCorriente = false
  /** Since when all is in it, where its sources have dates; empty once that is so since ever. */
  leidoDesde = NADA
  /** So many wait until it is full. */
  private esperan = 0
  private falla: unknown
  private trabajo: Promise<void> = Promise.resolve()
  private readonly esquema: EsquemaSqlite
  private readonly soltar: (() => void)[]

  constructor(private readonly opciones: OpcionesDerivado<F, T>) {
    this.esquema = esquemaDe(opciones)
    makeObservable(this, { leidoDesde: observable })
    this.soltar = [
      reaction(
        () => baseLocalAbierta(),
        base => this.cambiar(base),
        { fireImmediately: true },
      ),
      ...Object.keys(opciones.tablas).map(tabla =>
        alCambiarTabla(tabla, cambios => this.anotarTocados(tabla, cambios)),
      ),
    ]
  }

  /** Asks it, once what was saved until now is in it. */
  async consultar<R extends FilaSql>(sql: string, args: Sentencia['args'] = []): Promise<R[]> {
    const { de } = this
    if (!de) return []
    // Who asks right after the start hears of what was there before it.
    await Promise.race([this.empezar(de), paciencia()])
    await this.alDia()
    return this.leer(sql, args)
  }

  /** Asks it as it is, for whoever has waited for `lleno` already. */
  async leer<R extends FilaSql>(sql: string, args: Sentencia['args'] = []): Promise<R[]> {
    const { de } = this
    return de ? this.enArchivo(de, derivada => derivada.consultar<R>(sql, args)) : []
  }

  /** Ends when it holds all that there is, or all since a day (as ISO has it); fails where it doesn't. */
  async lleno(desde = ''): Promise<void> {
    const { de } = this
    if (de) {
      const basta = when(() => this.leidoDesde < desde)
      basta.catch(() => {})
      this.esperan++
      await Promise.race([this.empezar(de), basta]).finally(() => this.esperan--)
      basta.cancel()
    }
    await this.alDia()
    if (this.falla) throw this.falla
  }

  /** Ends when what was saved until now is in it. */
  async alDia(): Promise<void> {
    clearTimeout(this.reloj)
    this.reloj = undefined
    this.trabajo = this.trabajo.then(() => this.ponerAnotados()).catch(traza => this.noSePudo(traza))
    await this.trabajo
  }

  alCerrar() {
    clearTimeout(this.reloj)
    for (const soltar of this.soltar) soltar()
    this.cambiar(undefined)
  }

  private noSePudo(traza: unknown) {
    const mensaje = `No se pudo preparar ${this.opciones.nombre}.`
    buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Ventas', mensaje, traza })
  }

  private cambiar(base: BaseAbierta | undefined) {
    const anterior = this.base
    this.de = base
    this.base = undefined
    this.porPoner.clear()
    this.alCorriente = false
    this.anotarLeido(NADA)
    void anterior?.then(abierta => abierta.cerrar()).catch(() => {})
    this.completo = undefined
    clearTimeout(this.comienzo)
    if (base) this.comienzo = setTimeout(() => void this.empezar(base), PAUSA_MS)
  }

  private anotarLeido(desde: string) {
    runInAction(() => {
      this.leidoDesde = desde
    })
  }

  private empezar(de: BaseAbierta): Promise<void> {
    clearTimeout(this.comienzo)
    this.completo ??= this.completar(de)
    return this.completo
  }

  private abrir(de: BaseAbierta): Promise<BaseAbierta> {
    this.base ??= plataforma().bases.abrir(this.opciones.archivo(de.archivo), this.esquema)
    return this.base
  }

  private async enArchivo<R>(de: BaseAbierta, hacer: (derivada: BaseAbierta) => Promise<R>): Promise<R> {
    const abierta = this.abrir(de)
    try {
      return await hacer(await abierta)
    } catch (error) {
      if (!(error instanceof ErrorBaseDanada) || de !== this.de) throw error
      // Of several that notice it one is enough.
      if (this.base === abierta) {
        this.vaciar(de, abierta)
        this.completo = undefined
      }
      await Promise.race([this.empezar(de), paciencia()])
      return hacer(await this.abrir(de))
    }
  }

  private vaciar(de: BaseAbierta, abierta: Promise<BaseAbierta>) {
    const { bases } = plataforma()
    const archivo = this.opciones.archivo(de.archivo)
    this.base = abierta
      .then(derivada => derivada.cerrar())
      .catch(() => {})
      .then(() => bases.borrar(archivo))
      .then(() => bases.abrir(archivo, this.esquema))
  }

  private anotarTocados(tabla: string, cambios: CambiosTabla) {
    for (const [fuente, claves] of this.opciones.tocados(tabla, cambios)) this.anotar(fuente, claves)
  }

  private anotar(fuente: T, claves: readonly unknown[]) {
    if (!claves.length) return
    const pendientes = this.porPoner.get(fuente) ?? new Set()
    this.porPoner.set(fuente, pendientes)
    for (const clave of claves) pendientes.add(leerTexto(clave))
    this.reloj ??= setTimeout(() => void this.alDia(), PAUSA_MS)
  }

  private async ponerAnotados() {
    const { de } = this
    if (!de || !this.porPoner.size) return
    await this.opciones.antes?.()
    const visto = isoLocal(new Date(Date.now() - HOLGURA_MS))
    for (const [fuente, claves] of this.porPoner) {
      this.porPoner.delete(fuente)
      const { sql, clave } = this.opciones.fuentes[fuente]
      const filas = await de.consultar<F & FilaSql>(
        `${sql} AND ${clave} IN (SELECT value FROM json_each(?))`,
        [JSON.stringify([...claves])],
      )
      if (filas.length && de === this.de)
        await this.enArchivo(de, derivada => derivada.transaccion(this.opciones.poner(filas)))
    }
    if (this.alCorriente && de === this.de)
      await this.enArchivo(de, derivada => derivada.transaccion([avance(VISTO, visto)]))
  }

  /** Takes in what there was before it, and goes on where it was interrupted. */
  private async completar(de: BaseAbierta) {
    this.falla = undefined
    this.anotarLeido(NADA)
    try {
      await this.opciones.antes?.()
      await this.reconocer(de)
      await this.alcanzar(de)
      await this.llenar(de)
      if (de === this.de) this.anotarLeido('')
    } catch (traza) {
      if (de !== this.de) return
      this.noSePudo(traza)
      this.falla = traza
      // Whoever asks next tries again.
      this.completo = undefined
    }
  }

  /** What was changed while it wasn't open, or right before the power went. */
  private async alcanzar(de: BaseAbierta) {
    const visto = await this.leerAvance(de, VISTO)
    const ahora = isoLocal(new Date(Date.now() - HOLGURA_MS))
    if (visto === undefined)
      await this.enArchivo(de, derivada => derivada.transaccion([avance(VISTO, ahora)]))
    else
      for (const [tabla, cambiadas] of Object.entries(this.opciones.tablas)) {
        // A clock that was ahead says nothing of what came after it was put right.
        const guardadas = await de.consultar(cambiadas, [visto > ahora ? '' : visto])
        if (de === this.de) this.anotarTocados(tabla, { guardadas, borradas: [] })
      }
    this.alCorriente = true
  }

  private async llenar(de: BaseAbierta) {
    const hasta = new Map<T, Lugar>()
    for (const fuente of Object.keys(this.opciones.fuentes) as T[]) {
      const avanzado = await this.leerAvance(de, fuente)
      const [clave = '', fecha = this.opciones.fuentes[fuente].fecha ? NADA : ''] = (avanzado ?? '').split(
        '\n',
      )
      hasta.set(fuente, { clave, fecha })
    }
    while (hasta.size && de === this.de) {
      // All sources come down through the days together.
      const [fuente, lugar] = [...hasta].reduce((una, otra) => (otra[1].fecha > una[1].fecha ? otra : una))
      this.anotarLeido(lugar.fecha)
      const siguiente = await this.llenarDe(de, fuente, lugar)
      if (siguiente) hasta.set(fuente, siguiente)
      else hasta.delete(fuente)
      await ceder()
    }
  }

  /** The next records of a source, and how far it has come by them; nothing at its end. */
  private async llenarDe(de: BaseAbierta, fuente: T, lugar: Lugar): Promise<Lugar | undefined> {
    const { sql, clave, fecha, sqlPorFecha = sql } = this.opciones.fuentes[fuente]
    const cuantos = hayAlguien() && !this.esperan ? LOTE_CON_ALGUIEN : LOTE
    const filas = await de.consultar<F & FilaSql & Partial<Lugar>>(
      fecha
        ? `${sqlPorFecha} AND ${fecha} <= ? AND (${fecha}, ${clave}) < (?, ?) ORDER BY ${fecha} DESC, ${clave} DESC LIMIT ?`
        : `${sql} AND ${clave} > ? ORDER BY ${clave} LIMIT ?`,
      fecha ? [lugar.fecha, lugar.fecha, lugar.clave, cuantos] : [lugar.clave, cuantos],
    )
    const final = filas.at(-1)
    if (!final || de !== this.de) return undefined
    const hasta = fecha ? `${final.clave}\n${final.fecha}` : final.clave
    await this.enArchivo(de, derivada =>
      derivada.transaccion([...this.opciones.poner(filas), avance(fuente, hasta)]),
    )
    return { clave: final.clave, fecha: final.fecha ?? '' }
  }

  private async leerAvance(de: BaseAbierta, tabla: string): Promise<string | undefined> {
    const sql = 'SELECT hasta FROM avance WHERE tabla = ?'
    const [fila] = await this.enArchivo(de, derivada => derivada.consultar<{ hasta: string }>(sql, [tabla]))
    return fila?.hasta
  }

  /** Business and file bear the same mark: one that came back from a backup holds other records. */
  private async reconocer(de: BaseAbierta) {
    const clave = this.opciones.archivo('marca')
    const sql = 'SELECT valor FROM sync_estado WHERE clave = ?'
    const [fila] = await de.consultar<{ valor: string }>(sql, [clave])
    if (fila && fila.valor === (await this.leerAvance(de, clave))) return
    const marca = nuevoUuid()
    this.vaciar(de, this.abrir(de))
    await (await this.abrir(de)).transaccion([avance(clave, marca)])
    await de.ejecutar('INSERT OR REPLACE INTO sync_estado (clave, valor) VALUES (?, ?)', [clave, marca])
  }
}
