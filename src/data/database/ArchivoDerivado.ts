import { makeObservable, observable, reaction, runInAction, when } from 'mobx'
import { leerEstado } from '#data/database/estadoSync'
import {
  type BaseAbierta,
  ErrorBaseDanada,
  type EsquemaSqlite,
  type FilaSql,
  type Sentencia,
} from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { plataforma } from '#platform/Plataforma'
import { sinPrisa } from '#platform/prisa'
import { buscarOpcional } from '#registry'
import { alCambiarTabla, alReleerTablas, type CambiosTabla } from '../sync/Cambios'
import { sinMasa } from '../sync/enMasa'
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
  readonly fecha: string
  /** The same query where SQLite must be told by which index the newest are found. */
  readonly sqlPorFecha?: string
}

interface OpcionesDerivado<F, T extends string> {
  /** Its file, beside that of the business. */
  archivo: (deNegocio: string) => string
  /** What it makes besides its own table of progress. With another version all is made anew. */
  version: number
  crear: readonly string[]
  fuentes: Readonly<Record<T, Fuente>>
  /** Takes records in, also where they are there already. `anteriores`: older than all before them, the newest first. */
  poner: (filas: readonly F[], anteriores: boolean) => Sentencia[]
  /** Which records a change touches, in which sources. */
  tocados: (
    tabla: string,
    cambios: CambiosTabla,
  ) => readonly (readonly [fuente: T, claves: readonly unknown[]])[]
  /** The tables whose changes are followed, each with a query for the rows that were changed since a moment. */
  tablas: Readonly<Record<string, string>>
  /** What it also follows from, and may be another the next time: then all is made anew. */
  segun?: () => string
  /** What must have been read before anything can be taken in. */
  antes?: () => Promise<unknown> | undefined
  /** What to say where it fails: "la búsqueda de ventas". */
  nombre: string
}

/** So many records are taken in at a time. A sale waits for the lot before it: while somebody works they are small. */
const LOTE = 500
const LOTE_CON_ALGUIEN = 50
/** So much is only changed by an import or on a new device: then all is read anew, what happened lately first. */
const MUCHAS = 5000
const PAUSA_MS = 1500
/** A full disk isn't emptied in a moment. */
const REINTENTO_MS = 30_000
/** The first filling in a large shop takes longer than anybody waits for an answer, counted from its start. */
const PACIENCIA_MS = 3000
/** Where the time of day itself was changed, it may have gone back that far. */
const HOLGURA_MS = 2 * 3600_000
const conHolgura = () => isoLocal(new Date(Date.now() - HOLGURA_MS))
/** Sorts behind every date: nothing has been read. */
const NADA = '~'
const SEGUN = 'segun'
/** Until when it has followed all changes. */
const VISTO = 'visto'
const paciencia = () => new Promise<void>(seguir => setTimeout(seguir, PACIENCIA_MS))

/** A way through a source, and how far it has come: the last record, and its date where it goes back by dates. */
interface Recorrido<T> {
  readonly fuente: T
  readonly nombre: string
  readonly haciaAtras?: true
  clave: string
  fecha: string
}

const porFecha = (fuente: string) => `${fuente} por fecha`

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
  private paciencia: Promise<void> | undefined
  /** What was changed while nobody followed is known: from now on `VISTO` may go on. */
  private alCorriente = false
  /** What `VISTO` says, or something later. */
  private visto = NADA
  /** Since when all is in it; empty once that is so since ever. */
  leidoDesde = NADA
  /** So many wait until it is full. */
  private esperan = 0
  /** So much was written that nobody told of each row. */
  private porReleer = false
  /** A reading ends where the next one has been asked for. */
  private lectura = 0
  private falla: unknown
  private trabajo: Promise<void> = Promise.resolve()
  private readonly esquema: EsquemaSqlite
  private readonly soltar: (() => void)[]

  constructor(private readonly opciones: OpcionesDerivado<F, T>) {
    this.esquema = esquemaDe(opciones)
    makeObservable(this, { leidoDesde: observable })
    // At once: a page asks in the same breath, while reactions still wait, and would be told that nothing was sold.
    this.cambiar(baseLocalAbierta())
    this.soltar = [
      reaction(
        () => baseLocalAbierta(),
        base => base !== this.de && this.cambiar(base),
        { fireImmediately: true },
      ),
      ...Object.keys(opciones.tablas).map(tabla =>
        alCambiarTabla(tabla, cambios => this.anotarTocados(tabla, cambios)),
      ),
      alReleerTablas(tablas => {
        if (!Object.keys(opciones.tablas).some(tabla => tablas.has(tabla))) return
        this.cuidarVisto()
        if (this.completo) this.releer()
      }),
    ]
  }

  /** Asks it, once what was saved until now is in it. */
  async consultar<R extends FilaSql>(sql: string, args: Sentencia['args'] = []): Promise<R[]> {
    const { de } = this
    if (!de) return []
    // Who asks right after the start hears of what was there before it.
    await Promise.race([this.empezar(de), this.paciencia])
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
      this.esperan++
      let lectura: Promise<void> | undefined
      do {
        lectura = this.empezar(de)
        const basta = when(() => this.leidoDesde < desde)
        basta.catch(() => {})
        await Promise.race([lectura, basta])
        basta.cancel()
      } while (this.porReleer || (this.completo && this.completo !== lectura))
      this.esperan--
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
    this.visto = NADA
    this.porReleer = false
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

  private releer() {
    this.porReleer = true
    this.lectura++
    this.anotarLeido(NADA)
    clearTimeout(this.comienzo)
    this.comienzo = setTimeout(() => this.de && void this.empezar(this.de), PAUSA_MS)
  }

  private empezar(de: BaseAbierta): Promise<void> {
    clearTimeout(this.comienzo)
    if (this.completo && !this.porReleer) return this.completo
    this.porReleer = false
    this.paciencia = paciencia()
    this.completo = this.completo?.then(() => this.completar(de, true)) ?? this.completar(de)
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
      await Promise.race([this.empezar(de), this.paciencia])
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
    this.dejarPendientes(fuente, claves, PAUSA_MS)
    this.cuidarVisto()
  }

  private dejarPendientes(fuente: T, claves: readonly unknown[], pausa: number) {
    const pendientes = this.porPoner.get(fuente) ?? new Set()
    this.porPoner.set(fuente, pendientes)
    for (const clave of claves) pendientes.add(leerTexto(clave))
    this.reloj ??= setTimeout(() => void this.alDia(), pausa)
  }

  /**
   * Where the clock has gone back, what is changed now looks older than what has been seen: if the power went before it is
   * taken in, nobody would ever look for it.
   */
  private cuidarVisto() {
    const { de, visto } = this
    if (!de || isoLocal() >= visto) return
    this.visto = conHolgura()
    // Nobody knows yet what was changed while it wasn't open.
    const hasta = visto === NADA ? this.leerVisto(de) : Promise.resolve(this.visto)
    void hasta
      .then(hasta => (de === this.de ? this.retroceder(de, hasta) : undefined))
      .catch(traza => de === this.de && this.noSePudo(traza))
  }

  private async retroceder(de: BaseAbierta, hasta: string) {
    this.visto = hasta
    const sql = 'UPDATE avance SET hasta = min(hasta, ?) WHERE tabla = ?'
    await this.enArchivo(de, derivada => derivada.transaccion([{ sql, args: [hasta, VISTO] }]))
  }

  /** Never later than the clock is now: it may have gone back since the reading began. */
  private marcarVisto(desde = NADA): Sentencia {
    this.visto = conHolgura()
    if (desde < this.visto) this.visto = desde
    return avance(VISTO, this.visto)
  }

  private async ponerLote(de: BaseAbierta, fuente: T, claves: readonly string[]) {
    const { sql, clave } = this.opciones.fuentes[fuente]
    const filas = await de.consultar<F & FilaSql>(`${sql} AND ${clave} IN (SELECT value FROM json_each(?))`, [
      JSON.stringify(claves),
    ])
    if (filas.length && de === this.de)
      await this.enArchivo(de, derivada => derivada.transaccion(this.opciones.poner(filas, false)))
  }

  private async ponerAnotados() {
    const { de } = this
    if (!de || !this.porPoner.size) return
    await this.opciones.antes?.()
    const visto = conHolgura()
    const fallas: unknown[] = []
    for (const [fuente, claves] of [...this.porPoner]) {
      this.porPoner.delete(fuente)
      const todas = [...claves]
      for (let i = 0; i < todas.length && de === this.de; i += LOTE) {
        const lote = todas.slice(i, i + LOTE)
        await ceder()
        await this.ponerLote(de, fuente, lote).catch(traza => {
          fallas.push(traza)
          if (de === this.de) this.dejarPendientes(fuente, lote, REINTENTO_MS)
        })
      }
    }
    if (fallas.length) throw fallas[0]
    if (this.alCorriente && !this.porReleer && de === this.de)
      await this.enArchivo(de, derivada => derivada.transaccion([this.marcarVisto(visto)]))
  }

  /** Takes in what there was before it, and goes on where it was interrupted. */
  private async completar(de: BaseAbierta, desdeElPrincipio = false) {
    const { lectura } = this
    this.falla = undefined
    this.anotarLeido(NADA)
    try {
      await this.opciones.antes?.()
      const esNuevo = await this.reconocer(de)
      if (desdeElPrincipio) await this.olvidarAvance(de)
      // What is read anew needs no list of what was changed: it could be all there is.
      if (!esNuevo && !(desdeElPrincipio && this.alCorriente)) await this.alcanzar(de)
      this.alCorriente = true
      await this.llenar(de)
      if (de === this.de && lectura === this.lectura) this.anotarLeido('')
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
    const desde = await this.leerVisto(de)
    await this.retroceder(de, desde)
    for (const [tabla, cambiadas] of Object.entries(this.opciones.tablas)) {
      const guardadas = await de.consultar(cambiadas, [desde])
      if (de === this.de) this.anotarTocados(tabla, { guardadas, borradas: [] })
    }
  }

  private async leerVisto(de: BaseAbierta): Promise<string> {
    const visto = (await this.leerAvance(de, VISTO)) ?? ''
    // A clock that was ahead says nothing of what came after it was put right.
    return visto > conHolgura() ? '' : visto
  }

  private async cambiaronMuchas(de: BaseAbierta): Promise<boolean> {
    const desde = await this.leerVisto(de)
    for (const cambiadas of Object.values(this.opciones.tablas)) {
      const sql = `SELECT count(*) cuantas FROM (${cambiadas} LIMIT ${MUCHAS})`
      const [fila] = await de.consultar<{ cuantas: number }>(sql, [desde])
      if (fila?.cuantas === MUCHAS) return true
    }
    return false
  }

  private async olvidarAvance(de: BaseAbierta) {
    const sql = 'DELETE FROM avance WHERE tabla = ? OR tabla = ?'
    const fuentes = Object.keys(this.opciones.fuentes)
    await this.enArchivo(de, derivada =>
      derivada.transaccion(fuentes.map(fuente => ({ sql, args: [fuente, porFecha(fuente)] }))),
    )
  }

  private async llenar(de: BaseAbierta) {
    const { lectura } = this
    const recorridos: Recorrido<T>[] = []
    for (const fuente of Object.keys(this.opciones.fuentes) as T[]) {
      // What came since the last time is found by its key: the clock may have been wrong meanwhile.
      const clave = (await this.leerAvance(de, fuente)) ?? (await this.marcarUltima(de, fuente))
      recorridos.push({ fuente, nombre: fuente, clave, fecha: NADA })
      const nombre = porFecha(fuente)
      const [ultima = '', fecha = NADA] = ((await this.leerAvance(de, nombre)) ?? '').split('\n')
      recorridos.push({ fuente, nombre, clave: ultima, fecha, haciaAtras: true })
    }
    while (recorridos.length && de === this.de && lectura === this.lectura) {
      // All sources come down through the days together.
      const uno = recorridos.reduce((primero, otro) => (otro.fecha > primero.fecha ? otro : primero))
      this.anotarLeido(uno.fecha)
      if (!(await this.avanzar(de, uno))) recorridos.splice(recorridos.indexOf(uno), 1)
      await ceder()
      // Whoever types in a search comes first, and whoever brings in a catalogue, unless somebody waits for this.
      if (!this.esperan) await sinPrisa()
      if (!this.esperan) await sinMasa()
    }
  }

  /** Beyond it is what comes from now on. */
  private async marcarUltima(de: BaseAbierta, fuente: T): Promise<string> {
    const { sql, clave } = this.opciones.fuentes[fuente]
    const [ultima] = await de.consultar<F & FilaSql>(`${sql} ORDER BY ${clave} DESC LIMIT 1`)
    const marca = ultima?.clave ?? ''
    await this.enArchivo(de, derivada => derivada.transaccion([avance(fuente, marca)]))
    return marca
  }

  /** Takes in the next records; false where there are none. */
  private async avanzar(de: BaseAbierta, uno: Recorrido<T>): Promise<boolean> {
    const { sql, clave, fecha, sqlPorFecha = sql } = this.opciones.fuentes[uno.fuente]
    const cuantos = hayAlguien() && !this.esperan ? LOTE_CON_ALGUIEN : LOTE
    const filas = await de.consultar<F & FilaSql & { fecha: string }>(
      uno.haciaAtras
        ? `${sqlPorFecha} AND ${fecha} <= ? AND (${fecha}, ${clave}) < (?, ?) ORDER BY ${fecha} DESC, ${clave} DESC LIMIT ?`
        : `${sql} AND ${clave} > ? ORDER BY ${clave} LIMIT ?`,
      uno.haciaAtras ? [uno.fecha, uno.fecha, uno.clave, cuantos] : [uno.clave, cuantos],
    )
    const final = filas.at(-1)
    if (!final || de !== this.de) return false
    uno.clave = final.clave
    if (uno.haciaAtras) uno.fecha = final.fecha
    const hasta = uno.haciaAtras ? `${uno.clave}\n${uno.fecha}` : uno.clave
    await this.enArchivo(de, derivada =>
      derivada.transaccion([
        ...this.opciones.poner(filas, uno.haciaAtras === true),
        avance(uno.nombre, hasta),
      ]),
    )
    return true
  }

  private async leerAvance(de: BaseAbierta, tabla: string): Promise<string | undefined> {
    const sql = 'SELECT hasta FROM avance WHERE tabla = ?'
    const [fila] = await this.enArchivo(de, derivada => derivada.consultar<{ hasta: string }>(sql, [tabla]))
    return fila?.hasta
  }

  /**
   * Business and file bear the same mark: one that came back from a backup holds other records. The answer is whether it
   * begins anew.
   */
  private async reconocer(de: BaseAbierta): Promise<boolean> {
    const clave = this.opciones.archivo('marca')
    // The file first: where it is damaged or gone, it is begun anew in that moment, and both get a new mark.
    const suya = await this.leerAvance(de, clave)
    const anotada = await leerEstado(de, clave)
    const segun = this.opciones.segun?.() ?? ''
    const esSuya =
      anotada !== undefined && anotada === suya && ((await this.leerAvance(de, SEGUN)) ?? '') === segun
    if (esSuya && !(await this.cambiaronMuchas(de))) return false
    const marca = nuevoUuid()
    this.vaciar(de, this.abrir(de))
    await (await this.abrir(de)).transaccion([avance(clave, marca), avance(SEGUN, segun), this.marcarVisto()])
    await de.ejecutar('INSERT OR REPLACE INTO sync_estado (clave, valor) VALUES (?, ?)', [clave, marca])
    return true
  }
}
