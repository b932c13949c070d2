/*
 * Keeps the records of one `tipo` as JSON rows in the table `registros_locales`, which other kinds
 * share. `cambio` and `baja` write nothing themselves: they return a part whose `enEquipo` does it
 * once it is given a transaction, and whose `filas` stay empty, so that nothing is queued for the
 * cloud. The list in memory follows the table: `leerFilas` fills it, and `alCambiarFilas` applies
 * what is reported afterwards, also what another list of the same `tipo` has saved.
 */
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal } from '#data/database/tiempo'
import { leerTexto } from '#data/database/valores'
import type { CambiosTabla } from '#data/sync/Cambios'
import type { Registro } from '#data/sync/Coleccion'
import { diferencias } from '#data/sync/diferencias'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { ErrorRegistroBorrado, type OpcionesRegistros, type ParteOperacion, Registros } from './Registros'

/** All records of a kind that lives on this device alone, with the same face as those of the cloud. */
export class RegistrosEquipo<T extends Registro> extends Registros<T> {
  constructor(opciones: OpcionesRegistros<T>) {
    super(opciones)
    this.seguir('registros_locales', cambios => this.alCambiarFilas(cambios))
  }

  override cambio(registro: T, visto?: T): ParteOperacion | undefined {
    const { tipo, escribir, nombre } = this.de
    const id = registro.idUuid
    const actual = this.porUuid(id)
    // Whoever passes `visto` had the record before him, so its absence means a deletion; without
    // `visto` it means a new record.
    if (!actual && visto) throw new ErrorRegistroBorrado(nombre(visto))
    const nuevo = escribir(registro)
    // Compared with what the caller saw, not with what is here now: if he saw "Ana" and "555" and
    // changes only the phone, a name that somebody else changed meanwhile isn't among the
    // differences and stays.
    const cambios = Object.entries(actual ? diferencias(escribir(visto ?? actual), nuevo) : {})
    // A new record has an empty list too, and must not end here.
    if (actual && !cambios.length) return undefined
    const updatedAt = isoLocal()
    return {
      enEquipo: tx =>
        actual
          ? // Only what changed: another change of the same record may still be on its way to the disk.
            tx.actualizarCon(
              'registros_locales',
              `UPDATE registros_locales SET json = json_set(json${', ?, json(?)'.repeat(cambios.length)}),
                 updatedAt = ? WHERE tipo = ? AND id = ?`,
              [
                ...cambios.flatMap(([campo, valor]) => [`$."${campo}"`, JSON.stringify(valor)]),
                updatedAt,
                tipo,
                id,
              ],
            )
          : tx.guardar('registros_locales', {
              tipo,
              id,
              json: JSON.stringify(nuevo),
              creadoEn: updatedAt,
              updatedAt,
            }),
      filas: [],
    }
  }

  override baja(registros: readonly T[]): ParteOperacion {
    return {
      enEquipo: tx => {
        // The row itself goes, where a record of the cloud only gets a `borrado_en`.
        for (const { idUuid } of registros) tx.borrar('registros_locales', { tipo: this.de.tipo, id: idUuid })
      },
      filas: [],
    }
  }

  protected async *leerFilas(base: BaseAbierta) {
    const sql = 'SELECT id clave, id, json FROM registros_locales WHERE id > ? AND tipo = ? ORDER BY id'
    for await (const filas of base.recorrer(sql, '', [this.de.tipo]))
      yield () => filas.flatMap(fila => this.leerFila(fila) ?? [])
  }

  private leerFila({ id, json }: FilaSql): T | undefined {
    const idUuid = leerTexto(id)
    const campos = leerDocumento('registros_locales', id, json)
    return campos && this.hacer(idUuid, campos)
  }

  private alCambiarFilas({ guardadas, borradas }: CambiosTabla) {
    // Changes of the other kinds in this table are reported here too.
    const suyas = (filas: readonly FilaSql[]) => filas.filter(fila => fila.tipo === this.de.tipo)
    this.quitar(suyas(borradas).map(fila => leerTexto(fila.id)))
    this.poner(suyas(guardadas).flatMap(fila => this.leerFila(fila) ?? []))
  }
}
