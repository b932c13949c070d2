import { asignarNumero, uuidONulo } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import { leerTexto, textoONulo } from '#data/database/valores'
import type { CambiosTabla } from '#data/sync/Cambios'
import type { Registro } from '#data/sync/Coleccion'
import { diferencias } from '#data/sync/diferencias'
import type { TablaNube } from '#data/sync/tablas'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { ErrorRegistroBorrado, type OpcionesRegistros, type ParteOperacion, Registros } from './Registros'

interface OpcionesNube<T> extends OpcionesRegistros<T> {
  /** The table of the cloud. */
  tabla: TablaNube
}

/**
 * All records of one table of the cloud, whoever made them. What is saved here goes up when it can; only the columns
 * that changed do.
 *
 *     const proveedores = new RegistrosNube<Proveedor>({ tabla: 'proveedores', tipo: 'proveedor', nombre, leer, escribir })
 */
export class RegistrosNube<T extends Registro> extends Registros<T> {
  constructor(private readonly nube: OpcionesNube<T>) {
    super(nube)
    this.seguir('sync_hecho', cambios => this.alCambiarFilas(cambios))
  }

  override cambio(registro: T, visto?: T): ParteOperacion | undefined {
    const { tabla, escribir, nombre } = this.nube
    const id = registro.idUuid
    const actual = this.porUuid(id)
    if (!actual && visto) throw new ErrorRegistroBorrado(nombre(visto))
    const base = visto ?? actual
    const campos = base ? diferencias(escribir(base), escribir(registro)) : escribir(registro)
    if (!Object.keys(campos).length) return undefined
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
      filas: [{ tabla, id, campos }],
    }
  }

  override baja(registros: readonly T[]): ParteOperacion {
    const borrado_en = isoUtc()
    const { tabla } = this.nube
    return {
      enEquipo: () => {},
      filas: registros.map(({ idUuid }) => ({ tabla, id: idUuid, campos: { borrado_en } })),
    }
  }

  protected async *leerRegistros(base: BaseAbierta) {
    const sql = `SELECT id clave, id, json FROM sync_hecho
      WHERE tabla = '${this.nube.tabla}' AND id > ? AND borradoEn IS NULL ORDER BY id`
    for await (const filas of base.recorrer(sql, ''))
      yield () => filas.flatMap(fila => this.leerFila(fila) ?? [])
  }

  private leerFila({ id, json }: FilaSql): T | undefined {
    const idUuid = uuidONulo(id) ?? leerTexto(id)
    const campos = leerDocumento(this.nube.tabla, id, json)
    return campos && this.nube.leer({ ...campos, id: idUuid }, asignarNumero(this.nube.tipo, idUuid))
  }

  private alCambiarFilas({ guardadas, borradas }: CambiosTabla) {
    const suyas = (filas: readonly FilaSql[]) => filas.filter(fila => fila.tabla === this.nube.tabla)
    const [vivas, muertas] = [[] as FilaSql[], suyas(borradas)]
    for (const fila of suyas(guardadas)) (fila.borradoEn ? muertas : vivas).push(fila)
    this.quitar(muertas.map(fila => leerTexto(fila.id)))
    this.poner(vivas.flatMap(fila => this.leerFila(fila) ?? []))
  }
}
