import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { redondear2 } from '#data/database/valores'
import { alCambiarCuentas } from '#data/ledger/alCambiarCuentas'
import { leerEstadoCuenta, type MovimientoLibro } from '#data/ledger/leerLibro'
import { alCambiarTabla } from '#data/sync/Cambios'
import { avisoError } from '#ui/dialogs/avisos'
import type { ComprobanteNube } from './comprobantes'
import { mismoNombre, obtenerSubgrupos } from './ListaSubgrupos'

/** What a movement has beside its sum. */
export interface DetalleMovimiento {
  /** As its row has them now: the ledger keeps what was first noted. */
  readonly nota?: string
  readonly tipo?: string
  /** Empty for the usual subgroup of its kind. */
  readonly grupo: string
  /** As it was typed on the tape: such a line can be put right. */
  readonly captura: string
  readonly fuente: string
  /** By which day its subgroup is to be paid, as "2026-03-05". */
  readonly vence: string
  /** Of a purchase: what its invoice or receipt is called. */
  readonly papel?: string
  /** Papers that other tills have uploaded. */
  readonly comprobantes?: readonly ComprobanteNube[]
}

export interface MovimientoCuenta extends MovimientoLibro, Omit<DetalleMovimiento, 'nota' | 'tipo'> {}

export interface SubgrupoCuenta {
  readonly nombre: string
  /** The newest first. */
  readonly renglones: readonly MovimientoCuenta[]
  readonly total: number
  readonly vence: string
  /** The program fills it by itself: it has no other name, and nothing is typed into it. */
  readonly fijo: boolean
}

/** Its newest charges that come to what is still owed of it: the older ones are paid first. */
export function sinPagar({ renglones, total }: SubgrupoCuenta, deuda: number): readonly MovimientoCuenta[] {
  let queda = Math.min(total, deuda)
  return renglones.filter(({ cantidad }) => {
    const abierto = cantidad > 0 && queda > 0.009
    if (abierto) queda -= cantidad
    return abierto
  })
}

const SIN_DETALLE: DetalleMovimiento = { grupo: '', captura: '', fuente: '', vence: '' }

interface OpcionesCuenta {
  /** As the ledger calls it. */
  cuenta: string
  /** Whose it is (UUID). */
  de: string
  detalles: (ids: readonly string[]) => Promise<ReadonlyMap<string, DetalleMovimiento>>
  /** Where a movement belongs that names no subgroup. */
  grupoUsual: (movimiento: MovimientoLibro) => string
  /** Names of the subgroups that the program fills by itself: nobody's own may be called so. */
  reservados: readonly string[]
  /** Where a typed line goes as long as nobody has made a subgroup. */
  grupoInicial: string
}

/** All that made a balance what it is, in subgroups; it follows the books while its page is open. */
export class CuentaMovimientos {
  /** Nothing until they are read. */
  movimientos: readonly MovimientoCuenta[] | undefined
  /** They couldn't be read: what was there before may be old. */
  falla = false
  /** The subgroup that is looked at; empty for all. */
  elegido = ''
  readonly #soltar: (() => void)[]

  constructor(private readonly opciones: OpcionesCuenta) {
    makeAutoObservable<this, 'opciones'>(
      this,
      { movimientos: observableRef, opciones: false },
      { autoBind: true },
    )
    const { cuenta, de } = opciones
    // Its sum may stay the same where a line gets another name.
    this.#soltar = [
      alCambiarCuentas(cuenta, this.leer, de),
      ...['sync_hecho', 'registros_locales'].map(tabla => alCambiarTabla(tabla, () => void this.leer())),
    ]
    void this.leer()
  }

  async leer(): Promise<void> {
    const { cuenta, de, detalles } = this.opciones
    try {
      const leidos = await leerEstadoCuenta(cuenta, de)
      const suyos = await detalles(leidos.map(({ id }) => id))
      const movimientos = leidos.map(uno => ({ ...uno, ...(suyos.get(uno.id) ?? SIN_DETALLE) })).toReversed()
      runInAction(() => {
        this.movimientos = movimientos
        this.falla = false
      })
      await obtenerSubgrupos().seguirRenglones(
        de,
        movimientos.filter(({ anulado }) => !anulado),
      )
    } catch (error) {
      runInAction(() => {
        this.falla = true
      })
      void avisoError('No se pudo cargar la cinta', { error })
    }
  }

  /** Each keeps its place, wherever something moved last: in the order in which they began, those without lines at the end. */
  get subgrupos(): readonly SubgrupoCuenta[] {
    const propios = obtenerSubgrupos().por('cuenta', this.opciones.de)
    const porNombre = new Map<string, MovimientoCuenta[]>()
    for (const uno of this.movimientos?.toReversed() ?? []) {
      if (uno.anulado) continue
      const nombre = uno.grupo || this.opciones.grupoUsual(uno)
      const suyos = porNombre.get(nombre)
      if (suyos) suyos.push(uno)
      else porNombre.set(nombre, [uno])
    }
    for (const { nombre } of propios) if (!porNombre.has(nombre)) porNombre.set(nombre, [])
    return [...porNombre].map(([nombre, desdeElPrimero]) => {
      const renglones = desdeElPrimero.toReversed()
      return {
        nombre,
        renglones,
        total: redondear2(renglones.reduce((suma, { cantidad }) => suma + cantidad, 0)),
        vence:
          renglones.find(({ vence }) => vence)?.vence ??
          propios.find(uno => uno.nombre === nombre)?.vence ??
          '',
        fijo:
          renglones.length > 0 &&
          renglones.every(({ grupo }) => !grupo) &&
          nombre !== this.opciones.grupoInicial,
      }
    })
  }

  esReservado(nombre: string): boolean {
    return ['Resumen', ...this.opciones.reservados].some(uno => mismoNombre(uno, nombre))
  }

  get subgrupo(): SubgrupoCuenta | undefined {
    return this.subgrupos.find(({ nombre }) => nombre === this.elegido)
  }

  /** Into which a line can be typed. */
  get abiertos(): readonly string[] {
    return this.subgrupos.flatMap(({ nombre, fijo }) => (fijo ? [] : nombre))
  }

  /** Where the next one goes. */
  get destino(): string {
    const { abiertos, elegido } = this
    return abiertos.find(nombre => nombre === elegido) ?? abiertos[0] ?? this.opciones.grupoInicial
  }

  elegir(nombre: string) {
    this.elegido = nombre
  }

  alCerrar() {
    for (const soltar of this.#soltar) soltar()
  }
}
