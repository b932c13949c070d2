import { uuidONulo } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { leerTexto, textoONulo } from '#data/database/valores'
import type { CambiosTabla } from '#data/sync/Cambios'
import type { Registro } from '#data/sync/Coleccion'
import { cambioDeFila } from '#data/sync/filasPendientes'
import type { TablaNube } from '#data/sync/tablas'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import {
  ErrorRegistroBorrado,
  type Json,
  type OpcionesRegistros,
  type ParteOperacion,
  Registros,
} from './Registros'

interface OpcionesNube<T> extends OpcionesRegistros<T> {
  /** The table of the cloud. */
  tabla: TablaNube
  /** Whether a row is one of these, where the table holds other things too … */
  es?: (campos: Json) => boolean
  /** … and the same as a condition in SQL, so that the others aren't even read. */
  donde?: string
  /** One of `indices.ts`, which has just these: in the order of `clave`, those after `desde`. */
  indice?: { readonly nombre: string; readonly clave: string; readonly desde: string }
  /** Lines of a record that change one by one, and may be thousands: each goes up by itself. */
  solas?: true
}

/** Nobody else can have made this record; one whose UUID follows from a name may be made on several stations. */
const esUnico = (uuid: string) => uuid[14] === '7'

/**
 * All records of one table of the cloud, whoever made them. What is saved here goes up when it can; only the columns
 * that changed do.
 *
 *     const proveedores = new RegistrosNube<Proveedor>({ tabla: 'proveedores', tipo: 'proveedor', nombre, ...describir(COLUMNAS) })
 */
export class RegistrosNube<T extends Registro> extends Registros<T> {
  constructor(private readonly nube: OpcionesNube<T>) {
    super(nube)
    this.seguir('sync_hecho', cambios => this.alCambiarFilas(cambios))
  }

  override cambio(registro: T, visto?: T): ParteOperacion | undefined {
    const { tabla, escribir, nombre, solas } = this.nube
    const id = registro.idUuid
    const actual = this.porUuid(id)
    if (!actual && visto) throw new ErrorRegistroBorrado(nombre(visto))
    const base = visto ?? actual
    const [fila] = base
      ? cambioDeFila({ tabla, id }, escribir(base), escribir(registro))
      : [
          esUnico(id)
            ? { tabla, id, campos: escribir(registro), nueva: true as const }
            : // It may be there, deleted.
              { tabla, id, campos: { ...escribir(registro), borrado_en: null } },
        ]
    if (!fila) return undefined
    const { campos } = fila
    if (solas) fila.sola = true
    return {
      // A row that is there already follows by itself.
      enEquipo: tx => {
        if (!actual)
          tx.guardar('sync_hecho', {
            tabla,
            id,
            json: JSON.stringify({ ...campos, id }),
            idSucursal: textoONulo(campos.id_sucursal),
            updatedAt: isoLocal(),
          })
      },
      filas: [fila],
    }
  }

  override baja(registros: readonly T[]): ParteOperacion {
    const borrado_en = isoUtc()
    const { tabla, solas } = this.nube
    return {
      enEquipo: () => {},
      filas: registros.map(({ idUuid }) => ({
        tabla,
        id: idUuid,
        campos: { borrado_en },
        ...(solas && { sola: solas }),
      })),
    }
  }

  protected async *leerFilas(base: BaseAbierta) {
    const { tabla, donde = 'true', indice } = this.nube
    const { clave, desde } = indice ?? { clave: 'id', desde: '' }
    const sql = `SELECT ${clave} clave, id, json FROM sync_hecho ${indice ? `INDEXED BY ${indice.nombre}` : ''}
      WHERE tabla = '${tabla}' AND ${clave} > ? AND borradoEn IS NULL AND ${donde} ORDER BY ${clave}`
    for await (const filas of base.recorrer(sql, desde))
      yield () => filas.flatMap(fila => this.leerFila(fila) ?? [])
  }

  private leerFila({ id, json }: FilaSql): T | undefined {
    const idUuid = uuidONulo(id) ?? leerTexto(id)
    const campos = leerDocumento(this.nube.tabla, id, json)
    const { es } = this.nube
    return campos && (es?.(campos) ?? true) ? this.hacer(idUuid, campos) : undefined
  }

  private alCambiarFilas({ guardadas, borradas }: CambiosTabla) {
    const suyas = (filas: readonly FilaSql[]) => filas.filter(fila => fila.tabla === this.nube.tabla)
    const registros: T[] = []
    const muertas = suyas(borradas)
    for (const fila of suyas(guardadas)) {
      const registro = fila.borradoEn ? undefined : this.leerFila(fila)
      if (registro) registros.push(registro)
      else muertas.push(fila)
    }
    this.quitar(muertas.map(fila => leerTexto(fila.id)))
    this.poner(registros)
  }
}
