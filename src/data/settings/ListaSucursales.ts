import { compareStructural, reaction } from 'mobx'
import { esUnico } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import type { Reparto } from '#data/ledger/existencias'
import { columna, describir } from '#data/records/columna'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { releerTablas } from '#data/sync/Cambios'
import type { Registro } from '#data/sync/Coleccion'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'

/** A branch of the business. */
export interface Sucursal extends Registro {
  readonly nombre: string
  readonly activa: boolean
}

declare module '#registry' {
  interface Servicios {
    ListaSucursales: ListaSucursales
  }
}

const COLUMNAS = {
  nombre: columna.texto(),
  activa: columna.siUsual(),
}

const LA_PRIMERA: Sucursal = { idUuid: MATRIZ, nombre: 'Matriz', activa: true }

/** The oldest sorts first. Those that the cloud made were there before any that was made on a till. */
const antiguedad = ({ idUuid }: Sucursal) =>
  idUuid === MATRIZ ? '0' : `${esUnico(idUuid) ? '2' : '1'}${idUuid}`

/** The branches of the business, and which of them this till stands in. */
export class ListaSucursales extends RegistrosNube<Sucursal> {
  /** What was sold there still says so. */
  private eliminadas = new Map<string, string>()

  constructor() {
    super({
      tabla: 'sucursales',
      tipo: 'sucursal',
      titulo: 'Sucursal',
      nombre: ({ nombre }) => nombre,
      ...describir(COLUMNAS),
    })
    this.soltar.push(
      // What is on hand here is another figure in another branch.
      reaction(
        () => (this.cargada ? this.reparto : undefined),
        (_, antes) => antes && releerTablas(new Set(['libro_sumas'])),
        { equals: compareStructural },
      ),
    )
  }

  /** All of them by name. Nobody has to add the first. */
  get sucursales(): readonly Sucursal[] {
    const { todos } = this
    return todos.length
      ? todos.toSorted((una, otra) => una.nombre.localeCompare(otra.nombre, 'es'))
      : [LA_PRIMERA]
  }

  get activas(): readonly Sucursal[] {
    return this.sucursales.filter(({ activa }) => activa)
  }

  /** Goods stay where they lie when a branch is closed: nobody should look for them in vain. */
  etiquetaDe({ nombre, activa }: Sucursal): string {
    return activa ? nombre : `${nombre} (inactiva)`
  }

  get primera(): Sucursal {
    return this.sucursales.reduce((una, otra) => (antiguedad(otra) < antiguedad(una) ? otra : una))
  }

  /** To the first one belongs what names no branch, or one that is gone. */
  duenaDe(idSucursal = ''): string {
    return (this.porUuid(idSucursal) ?? this.primera).idUuid
  }

  esDeAqui(idSucursal?: string): boolean {
    return this.duenaDe(idSucursal) === this.aqui.idUuid
  }

  /** The one that somebody chose for this till, as long as it is open. */
  get aqui(): Sucursal {
    const elegida = buscarOpcional('PreferenciasApp')?.sucursalOperativa.toLowerCase() || MATRIZ
    // A till that was set up anew knows its own branch before the cloud has told of any.
    if (!this.cargada || !this.todos.length) return { ...LA_PRIMERA, idUuid: elegida }
    const { activas, primera } = this
    return (
      activas.find(({ idUuid }) => idUuid === elegida) ?? (primera.activa ? primera : (activas[0] ?? primera))
    )
  }

  /** As people know it. */
  nombreDe(idSucursal = ''): string {
    return this.porUuid(idSucursal)?.nombre ?? this.eliminadas.get(idSucursal) ?? this.primera.nombre
  }

  /** What a record says of where it was made; in a business with one branch nobody asks. */
  lugarDe(idSucursal?: string): string {
    return this.todos.length > 1 ? this.nombreDe(idSucursal) : ''
  }

  /** What of all stock is in a branch. */
  repartoDe(idSucursal: string): Reparto {
    const { primera } = this
    if (idSucursal !== primera.idUuid && this.porUuid(idSucursal))
      return { todo: 0, parte: 1, sucursales: [idSucursal] }
    const otras = this.todos.flatMap(({ idUuid }) => (idUuid === primera.idUuid ? [] : idUuid))
    return { todo: 1, parte: -1, sucursales: otras.sort() }
  }

  get reparto(): Reparto {
    return this.repartoDe(this.aqui.idUuid)
  }

  protected override async *leerFilas(base: BaseAbierta) {
    const filas = await base.consultar<{ id: string; nombre: string | null }>(
      `SELECT id, iif(json_valid(json), json ->> '$.nombre', NULL) nombre FROM sync_hecho
       WHERE tabla = 'sucursales' AND borradoEn IS NOT NULL`,
    )
    this.eliminadas = new Map(filas.map(({ id, nombre }) => [id, nombre ?? '']))
    yield* super.leerFilas(base)
  }

  protected override quitar(uuids: readonly string[]) {
    for (const uuid of uuids) this.eliminadas.set(uuid, this.porUuid(uuid)?.nombre ?? '')
    super.quitar(uuids)
  }

  /** The first branch is written down with the first change that anybody makes: until then all tills know it by itself. */
  override cambio(sucursal: Sucursal, vista?: Sucursal): ParteOperacion | undefined {
    if (this.todos.length) return super.cambio(sucursal, vista)
    const partes = [sucursal.idUuid !== MATRIZ && super.cambio(LA_PRIMERA), super.cambio(sucursal)]
    return unirPartes(partes.flatMap(parte => parte || []))
  }
}
