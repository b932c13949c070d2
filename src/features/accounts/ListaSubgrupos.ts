import { columna, describir, type RegistroDe } from '#data/records/columna'
import type { Parte, ParteOperacion } from '#data/records/Registros'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaSubgrupos: ListaSubgrupos
  }
}

const COLUMNAS = {
  /** Whose account it parts (UUID): a customer's, a supplier's, a savings pot's. */
  cuenta: columna.referencia(),
  nombre: columna.texto(),
  /** Of a customer's: VAT comes on top of what is typed. */
  conIva: columna.siNo(),
  /** When that was chosen: what was typed later tells more. */
  ivaDesde: columna.texto('iva_desde'),
  /** Of a debt: by which day it is to be paid, as "2026-03-05". */
  vence: columna.texto(),
  /** A line that it has, or had (UUID). */
  renglon: columna.texto(),
}

/**
 * A subgroup that somebody made. Lines name theirs by themselves, so that all tills have it: this only keeps one that has no line
 * yet, or none any more.
 */
export type SubgrupoPropio = RegistroDe<typeof COLUMNAS>

type DatosSubgrupo = Partial<Pick<SubgrupoPropio, 'conIva' | 'ivaDesde' | 'vence'>>

interface RenglonDeSubgrupo {
  readonly id: string
  readonly grupo: string
  /** It was put away … */
  readonly guardado?: boolean
  /** … and its subgroup deleted after that. */
  readonly sinGrupo?: boolean
}

/** Whether the subgroup of which this is the last line is gone, on all tills. */
export const seElimino = ({ guardado, sinGrupo }: Omit<RenglonDeSubgrupo, 'id' | 'grupo'>): boolean =>
  guardado === true && sinGrupo === true

export class ListaSubgrupos extends RegistrosEquipo<SubgrupoPropio> {
  constructor() {
    super({
      tipo: 'subgrupo_cuenta',
      titulo: 'Subgrupo de cuenta',
      nombre: ({ nombre }) => nombre,
      sinNumero: true,
      claves: { cuenta: ({ cuenta }) => [cuenta] },
      ...describir(COLUMNAS),
    })
  }

  /** The one of that name, whatever its capitals. */
  llamado(cuenta: string, nombre: string): SubgrupoPropio | undefined {
    return this.por('cuenta', cuenta).find(uno => mismoNombre(uno.nombre, nombre))
  }

  /** Keeps the name, once. */
  async apartar(cuenta: string, nombre: string, datos: DatosSubgrupo = {}): Promise<void> {
    await this.carga
    await this.guardar(...this.conDatos(cuenta, nombre, datos))
  }

  /** The same as a part of the operation that changes its lines. */
  async alApartar(cuenta: string, nombre: string, datos: DatosSubgrupo): Promise<Parte> {
    await this.carga
    return this.cambio(...this.conDatos(cuenta, nombre, datos))
  }

  private conDatos(
    cuenta: string,
    nombre: string,
    datos: DatosSubgrupo,
  ): [nuevo: SubgrupoPropio, visto?: SubgrupoPropio] {
    const ya = this.llamado(cuenta, nombre)
    return [{ ...(ya ?? this.nuevo({ cuenta, nombre })), ...datos }, ya]
  }

  /**
   * Another till may delete it, give its lines to another subgroup, or this one another name: then the old one is gone here, too.
   * Where its lines were taken back it stays.
   */
  async seguirRenglones(cuenta: string, renglones: readonly RenglonDeSubgrupo[]): Promise<void> {
    await this.carga
    const grupos = new Map(renglones.map(({ id, grupo }) => [id, grupo]))
    for (const { idUuid } of this.por('cuenta', cuenta)) {
      const propio = this.porUuid(idUuid)
      const esSuyo = (grupo = '') => propio !== undefined && mismoNombre(grupo, propio.nombre)
      if (!propio) continue
      const ultimo = renglones.findLast(({ grupo }) => esSuyo(grupo))
      const eliminado = ultimo !== undefined && seElimino(ultimo)
      // One that was made anew since has no line yet.
      if (eliminado ? !propio.renglon : esSuyo(grupos.get(propio.renglon))) continue
      const suyo = eliminado ? undefined : renglones.find(({ grupo }) => esSuyo(grupo))
      try {
        if (suyo) await this.guardar({ ...propio, renglon: suyo.id }, propio)
        else if (grupos.has(propio.renglon)) await this.borrar([propio])
      } catch {
        // Nobody asked for it: the next reading tries again.
      }
    }
  }

  async soltarNombre(cuenta: string, nombre: string): Promise<void> {
    const propio = this.llamado(cuenta, nombre)
    if (propio) await this.borrar([propio])
  }

  /** What renames it, as a part of the operation that renames its lines. */
  async alRenombrar(cuenta: string, nombre: string, nuevo: string): Promise<ParteOperacion[]> {
    await this.carga
    const [propio, ya] = [this.llamado(cuenta, nombre), this.llamado(cuenta, nuevo)]
    // Where there is one of that name both become one: a second record would be there still once it is deleted.
    if (propio && ya && ya !== propio) return [this.baja([propio])]
    const parte = propio && this.cambio({ ...propio, nombre: nuevo }, propio)
    return parte ? [parte] : []
  }
}

export const mismoNombre = (uno: string, otro: string): boolean =>
  uno.trim().toLowerCase() === otro.trim().toLowerCase()

export const obtenerSubgrupos = (): ListaSubgrupos => obtener('ListaSubgrupos', () => new ListaSubgrupos())
