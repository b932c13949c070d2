import { createAtom, makeObservable, observable, reaction, runInAction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { enTurno } from '#data/database/enTurno'
import { buscarLocalId, cargarNumeros, type NumeroAsignado } from '#data/database/ids'
import { conSucursales } from '#data/ledger/existencias'
import type { BaseAbierta, FilaSql, Sentencia } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import { buscarOpcional } from '#registry'
import { alCambiarTabla, alReleerTablas, type CambiosTabla } from './Cambios'
import { type Claves, Coleccion, type Registro } from './Coleccion'
import { avisarCambio } from './enMasa'
import { guardarEnEquipo, guardarNumeros } from './operaciones'
import { TurnoLectura } from './TurnoLectura'

const numerosLeidos = new WeakMap<BaseAbierta, Promise<void>>()

/** Kinds whose numbers stand in their own rows: `id_map` is only asked for records without one. */
const conTabla = { articulo: 'articulo_cache', cliente: 'cliente_cache' }
/** Of a product that older programs stored twice, the row that is left has it. */
const ELIMINADOS = `SELECT 'articulo' tipo, localId id, serverId numero FROM articulo_cache e
  WHERE pendingDelete = 1 AND serverId > 0
    AND NOT EXISTS (SELECT 1 FROM articulo_cache v WHERE v.serverId = e.serverId AND v.pendingDelete = 0)`
/** There may be a million of these, and nobody asks for most: who reads one reads its number. */
const ALGUNOS = "'venta'"

/** Which record holds which number, before anything asks. */
function leerNumeros(base: BaseAbierta): Promise<void> {
  let leidos = numerosLeidos.get(base)
  if (!leidos) {
    const sinFila = Object.entries(conTabla)
      .map(([tipo, tabla]) => `(entityType = '${tipo}' AND localId NOT IN (SELECT localId FROM ${tabla}))`)
      .join(' OR ')
    const otros = [...Object.keys(conTabla).map(tipo => `'${tipo}'`), ALGUNOS]
    const sql = `SELECT rowid clave, entityType tipo, localId id, serverId numero FROM id_map
      WHERE rowid > ? AND (entityType NOT IN (${otros}) OR ${sinFila}) ORDER BY rowid`
    leidos = (async () => {
      for await (const filas of base.recorrer<NumeroAsignado>(sql, 0)) cargarNumeros(filas)
      // No list reads deleted products, and old sales name them by their number.
      cargarNumeros(await base.consultar<NumeroAsignado & FilaSql>(ELIMINADOS))
    })()
    numerosLeidos.set(base, leidos)
    leidos.catch(() => numerosLeidos.delete(base))
  }
  return leidos
}

/**
 * The records of one kind, decoded once, when somebody first asks for them, and kept in step with the database.
 * Screens read `todos`: it is a new list after each change, and its records never change.
 */
export abstract class ListaEnMemoria<T extends Registro> {
  protected leida = false
  private fallo: string | undefined
  private lectura: Promise<void> = Promise.resolve()
  /** Set while nobody has asked for it. */
  private leerAlPedir: (() => void) | undefined
  private porLeer = false
  private readonly turno = new TurnoLectura()
  private coleccion: Coleccion<T>
  private aviso = createAtom('ListaEnMemoria')
  private avisar = () => void this.aviso.reportChanged()
  private vuelta = 0
  private enEspera: (() => void)[] | undefined
  /** Rows of an older form are brought up to date once they have been read. */
  protected reparaciones: Sentencia[] = []
  /** Runs when the list closes. */
  protected soltar: (() => void)[] = []

  private tablas: string[] = []

  /** `tipo` is the kind of record whose numbers these are. */
  protected constructor(
    private tipo: string,
    private claves: Claves<T>,
  ) {
    this.coleccion = new Coleccion(claves)
    makeObservable<this, 'leida' | 'fallo'>(this, { leida: observable, fallo: observable })
    // Not left to the reaction: inside an action it waits for its end, and until then the list would say it is read.
    this.reiniciar()
    this.soltar.push(
      reaction(baseLocalAbierta, () => this.reiniciar()),
      alReleerTablas(tablas => {
        const suyas = this.tablas.filter(tabla => tablas.has(tabla))
        if (suyas.join() === 'libro_sumas') this.releerSumas()
        else if (suyas.length) this.releer()
      }),
    )
  }

  /** False until the database has been read, and while another business comes in. */
  get cargada(): boolean {
    this.pedir()
    return this.leida
  }

  /** In words, when the database couldn't be read. */
  get falla(): string | undefined {
    return this.fallo
  }

  /** Ends when the records of the open database are there. */
  get carga(): Promise<void> {
    this.turno.pedir()
    return this.precargar()
  }

  /** Reads it before anybody asks, and out of the way of what others are waiting for. */
  async precargar(): Promise<void> {
    this.leerAlPedir?.()
    let lectura: Promise<void>
    do {
      lectura = this.lectura
      await lectura
      // What is begun anew before it was done the first time has brought nothing yet.
    } while (!this.leida && lectura !== this.lectura)
  }

  get todos(): readonly T[] {
    return this.conocidas.todos
  }

  porUuid(uuid: string): T | undefined {
    return this.conocidas.porUuid(uuid.trim().toLowerCase())
  }

  /** Also right after the start. */
  async tiene(uuid: string): Promise<boolean> {
    await this.carga
    return this.porUuid(uuid) !== undefined
  }

  porNumero(numero: number): T | undefined {
    return this.conocidas.porUuid(buscarLocalId(this.tipo, numero) ?? '')
  }

  /** The first record with this code, in any case of letters. */
  porCodigo(codigo: string): T | undefined {
    return this.conocidas.por('codigo', codigo.trim().toUpperCase())[0]
  }

  /** Reads everything again. */
  recargar(): Promise<void> {
    this.reiniciar()
    return this.carga
  }

  private reiniciar() {
    const pedida = this.vuelta > 0 && !this.leerAlPedir
    runInAction(() => {
      this.coleccion = new Coleccion(this.claves)
      this.aviso.reportChanged()
      this.leida = false
      this.fallo = undefined
      this.vaciar()
    })
    this.vuelta++
    if (pedida) this.releer()
    else
      this.leerAlPedir = () => {
        this.leerAlPedir = undefined
        this.releer()
      }
  }

  /** What there is stays in sight until the new records are there. */
  private releer() {
    if (this.leerAlPedir) return
    const vuelta = ++this.vuelta
    this.lectura = this.leerTodo(vuelta)
  }

  /** The records are the same: there is another number of each here, as in another branch. */
  private releerSumas() {
    if (this.leerAlPedir) return
    const { vuelta } = this
    const leer = async () => {
      const base = baseLocalAbierta()
      if (base && vuelta === this.vuelta) await this.leerSumas(base)
    }
    const esperar = () => Promise.all([this.lectura, conSucursales()])
    this.lectura = esperar()
      .then(() => enTurno(leer))
      .catch(traza => this.anotarFalla(traza))
  }

  /** A view asks while it draws: reading begins right after. */
  private pedir() {
    this.turno.pedir()
    // Whoever looks up thousands of records asks as often.
    if (!this.leerAlPedir || this.porLeer) return
    this.porLeer = true
    queueMicrotask(() => {
      this.porLeer = false
      this.leerAlPedir?.()
    })
  }

  alCerrar() {
    this.vuelta++
    for (const soltar of this.soltar) soltar()
  }

  /** What a list keeps besides its records: gone with the business … */
  protected vaciar() {}
  /** … and there together with the records. */
  protected alPublicar() {}
  /**
   * The records a few at a time, made when asked for: by then another business may be open, and nobody asks.
   * `leidos` holds what came before.
   */
  protected abstract leerRegistros(base: BaseAbierta, leidos: Coleccion<T>): AsyncIterable<() => readonly T[]>

  /** For those that follow `libro_sumas`: puts right what changed in it, whatever it was. */
  protected async leerSumas(_base: BaseAbierta): Promise<void> {}

  /** Follows a table. What changes while the list is being read is made up for afterwards. */
  protected seguir(tabla: string, alCambiar: (cambios: CambiosTabla) => void) {
    this.tablas.push(tabla)
    this.soltar.push(
      alCambiarTabla(tabla, cambios => {
        this.enEspera?.push(() => alCambiar(cambios))
        if (this.leida) alCambiar(cambios)
      }),
    )
  }

  protected poner(registros: readonly T[]) {
    if (!registros.length) return
    this.coleccion.poner(registros)
    avisarCambio(this.avisar)
  }

  protected quitar(uuids: readonly string[]) {
    if (this.coleccion.quitar(uuids)) avisarCambio(this.avisar)
  }

  protected por(indice: string, clave: unknown): T[] {
    return this.conocidas.por(indice, clave)
  }

  /** Whoever looks something up is told when the list changes. */
  protected get conocidas(): Coleccion<T> {
    this.pedir()
    this.aviso.reportObserved()
    return this.coleccion
  }

  private async leerTodo(vuelta: number) {
    const base = baseLocalAbierta()
    if (!base || vuelta !== this.vuelta) return
    try {
      await leerNumeros(base)
      if (this.tablas.includes('libro_sumas')) await conSucursales()
      await enTurno(async () => {
        this.enEspera = []
      })
      const coleccion = new Coleccion(this.claves)
      this.turno.empezar()
      try {
        for await (const hacerRegistros of this.leerRegistros(base, coleccion)) {
          if (vuelta !== this.vuelta) return
          coleccion.poner(hacerRegistros())
          await this.turno.ceder()
          await ceder()
        }
      } finally {
        this.turno.terminar()
      }
      if (vuelta !== this.vuelta) return
      this.publicar(coleccion)
      void this.guardarLoLeido()
    } catch (traza) {
      if (vuelta === this.vuelta) this.anotarFalla(traza)
    } finally {
      if (vuelta === this.vuelta) this.enEspera = undefined
    }
  }

  /** Nobody waits for what reading brought to light; another time it would come to light again. */
  private async guardarLoLeido() {
    const sentencias = this.reparaciones.splice(0)
    try {
      if (sentencias.length)
        await guardarEnEquipo(tx => {
          for (const sentencia of sentencias) tx.sql(sentencia)
        })
      await guardarNumeros()
    } catch (traza) {
      anotar('No se pudo poner al día lo leído', traza)
    }
  }

  private publicar(coleccion: Coleccion<T>) {
    const cambios = this.enEspera ?? []
    this.enEspera = undefined
    runInAction(() => {
      this.coleccion = coleccion
      this.aviso.reportChanged()
      this.alPublicar()
      this.leida = true
      for (const cambio of cambios) cambio()
    })
  }

  private anotarFalla(traza: unknown) {
    const mensaje = 'No se pudieron leer los datos de este equipo.'
    anotar(mensaje, traza)
    runInAction(() => {
      this.fallo = `${mensaje} Cierra y vuelve a abrir el programa.`
    })
  }
}

const anotar = (mensaje: string, traza: unknown) =>
  buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Listas', mensaje, traza })
